import type { CellNumberFormat, CellStyle } from '../../../contracts/sheet';
import { readDate } from '../../../kernel/dates';
import { dateFormatCode, numberFormatCode } from '../../../kernel/workbookFormat';
import { sheetDate } from '../../../platform/workbook';
import { baseFormats, DATE_PATTERN, UNITS } from '../../grid/formats';

type Format = CellStyle['format'];

/** Formats that cells name by a word. */
const NAMED = new Map(baseFormats.map(({ key, workbookCode }) => [key, workbookCode]));

/** Settings that change the text of a number, for which files have no code. */
const OF_TEXTS = ['removePreText', 'removeNextText'] as const;

/** Whether a number stays one in the file, and only its format tells how it shows. */
export const keepsNumber = (format: Format): boolean =>
  typeof format === 'string'
    ? format !== 'text'
    : !format || (!format.date && OF_TEXTS.every((setting) => !format[setting]));

/** The code of a numeric format; nothing for one that leaves numbers as they are. */
export function buildNumericNumFmt(value: number, format: Format): string | undefined {
  if (typeof format === 'string') {
    const code = NAMED.get(format);
    return Number.isInteger(value) ? code?.replace('.##########', '') : code;
  }
  if (!format) return undefined;
  const { multiplying, decimal, quantile, minus, addPreText: prefix, addNextText: suffix } = format;
  const style = {
    scale: Number(multiplying) || 0,
    units: UNITS,
    decimal: Number(decimal) || 0,
    group: Number(quantile) ? (3 as const) : (0 as const),
  };
  const whole = numberFormatCode(value, style, { prefix, suffix });
  if (Number(minus) !== 1) return whole;
  const core = numberFormatCode(value, style) ?? (Number.isInteger(value) ? '0' : '0.##########');
  const positive = whole ?? core;
  return `${positive};${positive.replace(core, () => `(${core})`)}`;
}

/** A date as files keep it, with its code; nothing for a value or pattern that they don't know. */
export function dateCell(value: unknown, format: Format): { value: Date; numFmt: string } | undefined {
  const read = readDate(value)?.date;
  const { date } = (typeof format === 'object' ? format : {}) as CellNumberFormat;
  const numFmt = dateFormatCode((typeof date === 'object' ? date.value : date) || DATE_PATTERN);
  if (!read || !numFmt) return undefined;
  // Milliseconds count from midnight in London, and show the same everywhere.
  return { value: typeof value === 'number' ? read : sheetDate(read), numFmt };
}
