import type { QueryParam } from '../../contracts/query';
import { endOf, formatDate, longPeriodBounds, plainDate, readDate, startOf } from '../../kernel/dates';
import { dateUtils } from '../../kernel/relativeDates';
import {
  type ControlKind,
  DATASET_PARAMETER,
  isChoice,
  isTextRange,
  kindOf,
  patternOf,
  STYLE_TYPE,
  takesSeveral,
} from '../records';
import { lastMoment } from './conditions';
import { type Option, optionOf } from './options';
import { dateText, isEmptyValue, readValue } from './values';

export interface InitialValue {
  value: unknown;
  source: 'default' | 'address';
}

/** What a parameter begins with: what the page's address says of it, else its author's default. */
export function initialValue(
  kind: ControlKind,
  param: QueryParam,
  options: readonly Option[],
  now: Date,
): InitialValue {
  const { urlQueryValue } = param;
  if (!isEmptyValue(urlQueryValue)) {
    const value = readValue(kind, addressValue(kind, param, options), param);
    // A text that is no date says nothing about one.
    if (isChoice(kind) || !isEmptyValue(value)) return { value, source: 'address' };
  }
  return { value: defaultValue(kind, param, options, now), source: 'default' };
}

/** Several values stand in an address with commas between them, which a single value may have too. */
function addressValue(
  kind: ControlKind,
  { type, urlQueryValue: given }: QueryParam,
  options: readonly Option[],
): unknown {
  const meant = (text: string) => (optionOf(options, text) ?? options.find(({ name }) => name === text))?.value;
  if (typeof given !== 'string') return given;
  if (takesSeveral(kind)) {
    const whole = meant(given);
    if (whole !== undefined) return [whole];
    const texts = given.split(',');
    // An hour is written as its first and its last minute, and has more. Datasets know only the dates.
    const isPeriod = longPeriodBounds(given) && Number(type) !== DATASET_PARAMETER;
    if (isPeriod && !texts.some(meant)) return [given];
    return texts.map((text) => meant(text) ?? text);
  }
  if (isChoice(kind)) return meant(given) ?? given;
  if (kind === STYLE_TYPE.DATE_PICKER) return longPeriodBounds(given)?.[0] ?? given;
  const start = given.split(',', 1)[0]!;
  if (isTextRange(kind)) return [start, lastOf(given)];
  if (kind !== STYLE_TYPE.DATE_RANGE) return given;
  return [start, endIn(given)];
}

/** A quarter is written as all of its months. */
const lastOf = (text: string): string => text.slice(text.lastIndexOf(',') + 1);

/** A click on March means all of it. */
function endIn(text: string): Date | undefined {
  const last = readDate(plainDate(lastMoment(lastOf(text))));
  return last && endOf(last.date, last.precision);
}

/** Two dates to which the address gives one and the same month are its ends. */
export function withEnds(params: readonly QueryParam[]): QueryParam[] {
  const dates = params.filter(
    (param) => kindOf(param) === STYLE_TYPE.DATE_PICKER && typeof param.urlQueryValue === 'string',
  );
  return params.map((param) => {
    const same = dates.filter(({ urlQueryValue }) => urlQueryValue === param.urlQueryValue);
    if (same.length !== 2 || !same.includes(param)) return param;
    const given = String(param.urlQueryValue);
    const end = endIn(given);
    return end ? { ...param, urlQueryValue: same[0] === param ? given.split(',', 1)[0] : end } : param;
  });
}

const FIRST = 1;
const ALL = 2;
const CUSTOM = 3;

function defaultValue(kind: ControlKind, param: QueryParam, options: readonly Option[], now: Date): unknown {
  const { startValue, endValue, customDefaultValue = '' } = param;
  const code = Number(param.defaultValue);
  const custom = code === CUSTOM ? String(customDefaultValue) : '';
  switch (kind) {
    case STYLE_TYPE.NUMBER_RANGE:
    case STYLE_TYPE.TEXT_RANGE:
      return readValue(kind, [startValue, endValue], param);
    case STYLE_TYPE.INPUT:
      return custom;
    case STYLE_TYPE.DATE_PICKER:
      return defaultDate(param, param.defaultValue, param.defaultValue, now) ?? dateText(custom, param);
    case STYLE_TYPE.DATE_RANGE: {
      const { dateStartDefaultValue, dateEndDefaultValue, dateStartDValue, dateEndDValue } = param;
      const start = defaultDate(param, dateStartDefaultValue, dateStartDValue, now);
      const end = defaultDate(param, dateEndDefaultValue, dateEndDValue, now, true);
      return start === undefined || end === undefined ? readValue(kind, custom.split(','), param) : [start, end];
    }
  }
  if (code === FIRST && options[0]) return readValue(kind, options[0].value, param);
  // Of the choice of all, which has no value, an author writes the name.
  const meant = (text: string) => (options.some(({ name, value }) => name === text && value === '') ? '' : text);
  if (!takesSeveral(kind)) return meant(custom);
  return readValue(kind, code === ALL ? options.map(({ value }) => value) : custom.split(',').map(meant), param);
}

const RELATIVE = 2;
const FIXED = 3;

/** Nothing for a parameter that has no default date. */
function defaultDate(param: QueryParam, code: unknown, fixed: unknown, now: Date, isEnd = false): string | undefined {
  const type = Number(param.dateDefaultValueType);
  if (type === FIXED) return dateText(fixed, param);
  if (type !== RELATIVE) return undefined;
  const date = dateUtils(code, now) ?? startOf(now, 'day');
  return formatDate(isEnd ? endOf(date, 'day') : date, patternOf(param));
}
