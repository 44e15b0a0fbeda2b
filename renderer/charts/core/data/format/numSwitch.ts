import { PERCENT, readQuantity, separateGroups, unitFor, writeDecimals } from '../../../../kernel/numberFormat';
import { plainText, roundTo } from '../../../../kernel/numbers';
import { unitStyle } from './steps';

/** The number format of legends and labels. The newer keys fill in for the codes. */
export interface NumberSwitch {
  /** Unit: 1 thousand, 2 ten thousand, 3 million, 4 hundred million, 5 percent. */
  rateValue?: number | string | null;
  scale?: string | null;
  percentage?: boolean;
  /** Groups of digits: 1 three, 2 four. */
  score?: number | string | null;
  thousandSeparator?: boolean;
  /** Here a count of decimals, unlike in the format of a field. */
  decimal?: number | string | null;
}

const isSet = (setting: unknown) => ![undefined, null, '', 'null', 'undefined'].includes(setting as string);

/** Writes a number with unit, decimals and groups of digits; a format that asks for none of them changes nothing. */
export function numSwitch(value: unknown, format: NumberSwitch): unknown {
  const quantity = readQuantity(value);
  if (!quantity) return value;
  const unitGiven = isSet(format.rateValue) ? format.rateValue : format.scale || (format.percentage ? PERCENT : 0);
  const wanted = isSet(format.decimal) ? Number(format.decimal) || 0 : undefined;
  const { text, size, places } = unitFor(quantity.number, unitStyle(unitGiven), wanted);
  const score = Number(isSet(format.score) ? format.score : format.thousandSeparator ? 1 : 0);

  let { number, unit, digits } = quantity;
  if (text) {
    // All digits stay but the last ones, which binary arithmetic makes up.
    number = text === '%' ? roundTo(number * 100, 4) : Number((number / size).toPrecision(15));
    unit = text;
  }
  const isGrouped = (score === 1 || score === 2) && number !== 0;
  if (number === quantity.number && places === undefined && !isGrouped) return value;
  if (places !== undefined) digits = writeDecimals(number, places);
  else if (number !== quantity.number) digits = plainText(number);
  return (isGrouped ? separateGroups(digits, score === 1 ? 3 : 4) : digits) + unit;
}
