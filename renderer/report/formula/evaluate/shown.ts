import type { CellValue } from '../../../contracts/sheet';
import { plainText, roundTo, tidy } from '../../../kernel/numbers';
import { flat } from '../lists';
import { isList, plainNumber, type Value } from '../values';

const PLACES = 6;
const MAX_LENGTH = 1000;

/** What a cell shows of a value: the code of an error, a number with six decimals at most, the values of a list. */
export function shownValue(value: Value): CellValue {
  if (value === null || value === undefined) return '';
  if (value instanceof Error) return value.message;
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  if (isList(value)) return shownList(value);
  const number = typeof value === 'string' ? plainNumber(value) : value;
  if (number === undefined || Number.isInteger(number)) return value;
  const tidied = tidy(number);
  const decimals = plainText(tidied).split('.')[1] ?? '';
  if (decimals.length <= PLACES) return typeof value === 'number' ? tidied : value;
  const rounded = roundTo(tidied, PLACES);
  // Eight and a half hours are 8.5; only what goes on keeps all its places.
  return (plainText(rounded).split('.')[1] ?? '').length < PLACES ? rounded : rounded.toFixed(PLACES);
}

function shownList(list: readonly Value[]): CellValue {
  const values = flat(list);
  if (values.length === 1) return shownValue(values[0]);
  let text = '';
  for (const [place, value] of values.entries()) {
    text += (place ? ',' : '') + shownValue(value);
    if (text.length > MAX_LENGTH) return text.slice(0, MAX_LENGTH);
  }
  return text;
}
