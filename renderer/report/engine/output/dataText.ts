import type { CellValue } from '../../../contracts/sheet';

/**
 * What a cell has as its text for a value of the data. Whoever has written it, it is never computed: one that begins like a
 * formula becomes the formula of a text.
 */
export const dataText = <Value extends CellValue | undefined>(value: Value): Value | string =>
  typeof value === 'string' && value.includes('=') && value.trimStart().startsWith('=')
    ? `="${value.replaceAll('"', '""')}"`
    : value;
