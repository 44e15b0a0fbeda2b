import type { QueryParam } from '../../contracts/query';
import { formatDate } from '../../kernel/dates';
import { isRecord, listOf } from '../../kernel/records';
import { parseDate } from '../../widgets/dates/dateText';
import { type ControlKind, isTextRange, patternOf, STYLE_TYPE, takesSeveral } from '../records';

/** From one text to another; an open end is empty. */
export type Range = readonly [start: string, end: string];

const NO_RANGE: Range = ['', ''];

const isRange = (kind: ControlKind) => isTextRange(kind) || kind === STYLE_TYPE.DATE_RANGE;

/** What a control of a kind holds while nothing is chosen. */
export function emptyValue(kind: ControlKind): unknown {
  if (takesSeveral(kind)) return [];
  return isRange(kind) ? NO_RANGE : '';
}

export function isEmptyValue(value: unknown): boolean {
  if (Array.isArray(value)) return value.every((entry) => entry === '');
  return value === '' || value === null || value === undefined;
}

export function isSameValue(one: unknown, other: unknown): boolean {
  if (!Array.isArray(one) || !Array.isArray(other)) return String(one) === String(other);
  return one.length === other.length && one.every((entry, place) => String(entry) === String(other[place]));
}

const textOf = (value: unknown): string => (value === null || value === undefined ? '' : String(value));

/** A date as its parameter writes it; empty for what is none. */
export function dateText(value: unknown, param: QueryParam): string {
  const pattern = patternOf(param);
  const date = typeof value === 'string' || value instanceof Date ? parseDate(value, pattern) : null;
  return date ? formatDate(date, pattern) : '';
}

/** A value from outside in the form in which a control of a kind holds it. */
export function readValue(kind: ControlKind, value: unknown, param: QueryParam): unknown {
  if (takesSeveral(kind)) return listOf(value).filter((entry) => !isEmptyValue(entry));
  if (isRange(kind)) {
    const [start, end] = isRecord(value) ? [value.start, value.end] : Array.isArray(value) ? value : [];
    const read = kind === STYLE_TYPE.DATE_RANGE ? (entry: unknown) => dateText(entry, param) : textOf;
    return [read(start), read(end)];
  }
  if (kind === STYLE_TYPE.DATE_PICKER) return dateText(value, param);
  return Array.isArray(value) ? (value[0] ?? '') : (value ?? '');
}
