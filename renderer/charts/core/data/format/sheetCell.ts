import { FieldType } from '../../../../contracts/widget';
import { readShownDate } from '../../../../kernel/dates';
import { dateFormatCode, numberFormatCode } from '../../../../kernel/workbookFormat';
import { sheetDate } from '../../../../platform/workbook';
import type { BoundField } from '../../../contracts';
import { affixesOf, createFormatter, fieldType, numberStyle } from './format';

/** A value as a spreadsheet takes it, so that people can go on computing with it. */
export interface SheetCell {
  value: string | number | boolean | Date | null;
  /** How it shows there. */
  numFmt?: string;
}

/** The cells of a field: numbers and dates stay such, and carry the format that the author gave them. */
export function sheetCells(field: BoundField): (value: unknown) => SheetCell {
  const { format } = field;
  const formatted = createFormatter(field);
  const text = (value: unknown): SheetCell => {
    const shown = formatted ? formatted(value) : value;
    return typeof shown === 'number' || typeof shown === 'boolean'
      ? { value: shown }
      : { value: shown === null || shown === undefined ? null : String(shown) };
  };
  if (fieldType(field) === FieldType.number) {
    const style = (format && numberStyle(format)) ?? {};
    const affixes = affixesOf(format);
    return (value) => {
      const number = typeof value === 'string' && value.trim() ? Number(value) : value;
      if (typeof number !== 'number' || !Number.isFinite(number)) return text(value);
      return { value: number, numFmt: numberFormatCode(number, style, affixes) };
    };
  }
  if (fieldType(field) !== FieldType.date) return text;
  const pattern = format?.date || format?.dateFormat;
  return (value) => {
    const read = readShownDate(value);
    if (!read || read.precision === 'year') return text(value);
    const code = dateFormatCode(pattern || PATTERNS[read.precision]);
    return code ? { value: sheetDate(read.date), numFmt: code } : text(value);
  };
}

const PATTERNS = { month: 'yyyy-MM', day: 'yyyy-MM-dd', time: 'yyyy-MM-dd HH:mm:ss' };
