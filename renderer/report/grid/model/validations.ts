/*
 * Finds the rule that holds for a cell and tells whether a value satisfies it. Of overlapping
 * ranges the first in the list counts.
 */
import type { CellValue } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { holdsCell, parseRange } from '../../../kernel/cells/addresses';
import { readDate } from '../../../kernel/dates';
import { askedAmount } from '../../../kernel/numbers';

/** What may stand in the cells of a range. */
export interface Validation extends Json {
  range: string;
  type: 'list' | 'number' | 'date' | 'text';
  /** Of a list. */
  values?: CellValue[];
  required?: boolean;
}

export const findValidation = (
  validations: readonly Json[] | undefined,
  ri: number,
  ci: number,
): Validation | undefined =>
  (validations as Validation[] | undefined)?.find(({ range }) => {
    // A range that is no text or can't be parsed holds no cell, so its rule is passed over.
    const area = typeof range === 'string' ? parseRange(range) : undefined;
    return area !== undefined && holdsCell(area, ri, ci);
  });

export function isValid({ type, values = [], required }: Validation, value: CellValue): boolean {
  const text = String(value ?? '').trim();
  // A formula shows whether its result fits.
  if (text.startsWith('=')) return true;
  // Blanks alone count as empty, and so do null and undefined.
  if (text === '') return !required;
  if (type === 'list') return values.some((each) => String(each) === text);
  if (type === 'number') return askedAmount(text) !== undefined;
  // Any other type, such as text, takes every value.
  return type !== 'date' || readDate(text) !== undefined;
}
