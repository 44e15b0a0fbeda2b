import type { CellStyle } from '../../../contracts/sheet';
import { readShownDate } from '../../../kernel/dates';
import { dateFormatCode, numberFormatCode, quoted } from '../../../kernel/workbookFormat';
import { serialOfDay } from '../../formula/serials';
import { baseFormats, clockTime, datePattern, replaceEmpty, unitStyle, writtenPattern } from '../../grid/formats';

type Format = CellStyle['format'];

/** Formats that cells name by a word. */
const NAMED = new Map(baseFormats.map(({ key, workbookCode }) => [key, workbookCode]));

/** Files have no code for settings that cut a text. */
const isCut = (format: Format) => typeof format === 'object' && Boolean(format.removePreText || format.removeNextText);

/** A number with the code by which it shows; nothing where its format makes a text of it. */
export function numberCell(value: number, format: Format): { value: number; numFmt?: string } | undefined {
  if (!Number.isFinite(value) || isCut(format) || format === 'text') return undefined;
  if (typeof format === 'object' && format.date) return undefined;
  const code = buildNumericNumFmt(value, format);
  const empty = typeof format === 'object' ? replaceEmpty(0, format.replaceNullText) : undefined;
  if (empty === undefined) return { value, numFmt: code };
  const [positive = 'General', negative = `-${positive}`] = code?.split(';') ?? [];
  return { value, numFmt: [positive, negative, quoted(empty)].join(';') };
}

/** The code of a numeric format; nothing for one that leaves numbers as they are. */
export function buildNumericNumFmt(value: number, format: Format): string | undefined {
  if (typeof format === 'string') {
    const code = NAMED.get(format);
    return Number.isInteger(value) ? code?.replace('.##########', '') : code;
  }
  if (!format) return undefined;
  const { multiplying, decimal, quantile, minus, addPreText: prefix, addNextText: suffix } = format;
  const style = {
    ...unitStyle(Number(multiplying) || 0),
    decimal: Number(decimal) || 0,
    group: Number(quantile) ? (3 as const) : (0 as const),
  };
  const whole = numberFormatCode(value, style, { prefix, suffix });
  if (Number(minus) !== 1) return whole;
  const core = numberFormatCode(value, style) ?? (Number.isInteger(value) ? '0' : '0.##########');
  const positive = whole ?? core;
  return `${positive};${positive.replace(core, () => `(${core})`)}`;
}

/** A date as files keep it, the number of its day, with its code; nothing for a value or pattern that they don't know. */
export function dateCell(value: unknown, format: Format): { value: number; numFmt: string } | undefined {
  const read = readShownDate(value);
  const settings = typeof format === 'object' ? format : undefined;
  if (!read && settings?.date && !isCut(format)) {
    const clock = datePattern(value, settings.date);
    const code = clockTime(value, clock) && dateFormatCode(clock);
    return code ? { value: Number(value), numFmt: code } : undefined;
  }
  // A year alone is a number.
  if (!read || isCut(format) || (read.precision === 'year' && !settings?.date)) return undefined;
  const pattern = (!settings && writtenPattern(value)) || datePattern(value, settings?.date);
  const numFmt = dateFormatCode(pattern, { prefix: settings?.addPreText, suffix: settings?.addNextText });
  const days = dayNumber(read.date);
  return numFmt && days >= 1 ? { value: days, numFmt } : undefined;
}

/** Files know no day before 1900, and a 29th of February in that year. */
function dayNumber(date: Date): number {
  const day = serialOfDay(date.getFullYear(), date.getMonth() + 1, date.getDate());
  const time = ((date.getHours() * 60 + date.getMinutes()) * 60 + date.getSeconds()) / 86_400;
  return time + (day < 61 ? day - 1 : day);
}
