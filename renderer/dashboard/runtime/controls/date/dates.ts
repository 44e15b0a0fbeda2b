import type { TextKey } from '../../../../charts/core/definition/Block';
import type { FilterEffect } from '../../../../contracts/dashboard';
import { endOf, formatDate, readDate, startOf } from '../../../../kernel/dates';
import { dateUtils, rangeDate } from '../../../../kernel/relativeDates';

/** Years, months or days. */
export type DateType = 'year' | 'month' | 'date';

/** Both ends as texts; an open one is empty. */
export type DateTexts = readonly [start: string, end: string];

export const NO_DATES: DateTexts = ['', ''];

const RELATIVE = 2;
const FIXED = 3;

const FORMATS: Readonly<Record<DateType, string>> = { year: 'yyyy', month: 'yyyy-MM', date: 'yyyy-MM-dd' };

/** The text of a date, as exact as asked for; empty for what is no date. */
export function dateText(value: unknown, type: DateType = 'date'): string {
  const read = readDate(value);
  return read ? formatDate(read.date, FORMATS[type]) : '';
}

/** Whether the default of a control is named by its distance from today. */
export const isRelative = ({ setDefault }: FilterEffect): boolean => Number(setDefault) === RELATIVE;

const textsOf = (range: readonly unknown[] | undefined, type?: DateType): DateTexts =>
  range ? [dateText(range[0], type), dateText(range[1], type)] : NO_DATES;

/** The default of a control for one date. Older ones name a range, of which it is the first day. */
export function getDateValue(effect: FilterEffect): string {
  const { setDefault, dynamicDefault, customDefult } = effect;
  if (isRelative(effect)) return dateText(dateUtils(dynamicDefault) ?? rangeDate(dynamicDefault)?.[0]);
  return Number(setDefault) === FIXED ? dateText(customDefult) : '';
}

/** The default of a control for two dates. */
export function getRangeDate(effect: FilterEffect, type: DateType): DateTexts {
  const { setDefault, dynamicDefault, customStartDefult, customEndDefult } = effect;
  if (isRelative(effect)) return textsOf(rangeDate(dynamicDefault), type);
  return Number(setDefault) === FIXED ? textsOf([customStartDefult, customEndDefult], type) : NO_DATES;
}

/** The first and the last moment of the year, the month or the day that holds a date, in the pattern of the author. */
export function processDate(text: string, type: DateType, pattern = 'yyyy-MM-dd'): DateTexts {
  const date = readDate(text)?.date;
  const precision = type === 'date' ? 'day' : type;
  return date ? [formatDate(startOf(date, precision), pattern), formatDate(endOf(date, precision), pattern)] : NO_DATES;
}

/** The days that can be picked. */
export function boundsOf({ range, dynamic, start, end }: FilterEffect): { min?: string; max?: string } {
  const ends = Number(range) === RELATIVE ? rangeDate(dynamic) : Number(range) === FIXED ? [start, end] : undefined;
  const [min, max] = textsOf(ends);
  return { ...(min && { min }), ...(max && { max }) };
}

/** The ranges that are named by their distance from today, in the order in which designers offer them. */
export const PRESETS: readonly { key: TextKey; code: number }[] = [
  { key: 'jinri', code: 23 },
  { key: 'zuori', code: 24 },
  { key: 'benzhou', code: 17 },
  { key: 'shangzhou', code: 18 },
  { key: 'xiazhou', code: 19 },
  { key: 'jinqitian', code: 20 },
  { key: 'jin15tian', code: 21 },
  { key: 'jin30tian', code: 22 },
  { key: 'benyue', code: 7 },
  { key: 'shanggeyue', code: 8 },
  { key: 'xiageyue', code: 9 },
  { key: 'bennian', code: 14 },
  { key: 'qunian', code: 15 },
  { key: 'mingnian', code: 16 },
];

/** The presets of these codes, in their order. Unknown codes are left out. */
export function presetsOf(codes: unknown): typeof PRESETS {
  const wanted = Array.isArray(codes) ? codes : [];
  return wanted.flatMap((code) => PRESETS.find((preset) => preset.code === Number(code)) ?? []);
}

/** The ends of a preset range, as of today. */
export const presetDates = (code: number): DateTexts => textsOf(rangeDate(code));
