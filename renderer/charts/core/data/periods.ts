import { type DatePrecision, formatDate, readShownDate } from '../../../kernel/dates';
import type { BoundField } from '../../contracts';
import { fieldType } from './format/format';

/** How much of a written date says which year, month or day it is. */
const LENGTHS = { year: 4, month: 7, day: 10 } as const;
/** In the time of the reader: what names a zone may belong to the day before. */
const LOCAL_DAY = /^\d{4}-\d\d-\d\d(?:[T ][\d:.]+)?$/;

/** The shortest time that a pattern tells apart; nothing for hours and quarters: no date stands for all of one. */
function precisionOf(pattern: string): Exclude<DatePrecision, 'time'> | undefined {
  if (/[hHmsSq]/.test(pattern)) return undefined;
  if (/[de]/i.test(pattern)) return 'day';
  if (pattern.includes('M')) return 'month';
  return /y/i.test(pattern) ? 'year' : undefined;
}

/**
 * What the values of a field are grouped by, where that is not the values themselves: a dimension that shows months has
 * one group for each month, however exact its dates are.
 */
export function periodOf(field: BoundField): ((value: unknown) => unknown) | undefined {
  const pattern = field.format?.date || field.format?.dateFormat;
  const precision = pattern && fieldType(field) === 1 ? precisionOf(pattern) : undefined;
  if (!precision) return undefined;
  const length = LENGTHS[precision];
  return (value) => {
    if (typeof value === 'string' && LOCAL_DAY.test(value)) return value.slice(0, length);
    const read = readShownDate(value);
    return read ? formatDate(read.date, 'yyyy-MM-dd'.slice(0, length)) : value;
  };
}
