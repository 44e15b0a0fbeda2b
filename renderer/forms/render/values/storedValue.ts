/** From what people write, in a workbook, an address or a setting, to what a form stores when they type it there. */
import dayjs, { type Dayjs } from 'dayjs';
import { plainDate, readDate } from '../../../kernel/dates';
import { isLongWhole, roundTo, tidy, typedNumber } from '../../../kernel/numbers';
import { recordOf } from '../../../kernel/records';
import { readTyped } from '../../../shell/ui/form/typedDates';
import type { DisplayNames } from '../registry';
import { type FieldOption, flatOptions } from '../schema/options';
import {
  comparedFormatOf,
  isPercent,
  isPeriod,
  isTimeOfDay,
  isYesOrNo,
  organisationKindOf,
  peopleOf,
  storedFormatOf,
  type ValueKind,
} from './kind';
import { readStoredDate, storedPattern, writeStoredDate } from './storedDates';

/** What doesn't fit: a key of the texts of the records page below "import.problem". */
export type CellProblem = 'option' | 'person' | 'department' | 'number' | 'date' | 'boolean' | 'error';
export type StoredValue = { value: unknown; problem?: undefined } | { problem: CellProblem };

const YES = ['是', '真', '√', 'true', 'yes', 'y', '1'];
const NO = ['否', '假', '×', 'false', 'no', 'n', '0'];
const LISTS = ['multiselect', 'checkboxes', 'transfer'];

const namesOf = ({ value, label }: FieldOption): string[] => [String(value), String(label)];

const STEP = /^\s*\/\s*/;

/** The values that lead to an entry of a tree: "华东 / 上海". Names may have the sign between them, too. */
function stepsFrom(options: readonly FieldOption[], way: string): unknown[] | undefined {
  const end = options.find((option) => namesOf(option).includes(way));
  if (end) return [end.value];
  for (const option of options) {
    const name = namesOf(option).find((own) => way.startsWith(own) && STEP.test(way.slice(own.length)));
    const rest = name !== undefined && stepsFrom(option.children ?? [], way.slice(name.length).replace(STEP, ''));
    if (rest) return [option.value, ...rest];
  }
  return undefined;
}

function choiceOf(options: readonly FieldOption[], text: string): StoredValue {
  const all = flatOptions(options);
  const byValue = all.find(({ value }) => String(value) === text);
  const named = byValue ? [byValue] : all.filter(({ label }) => String(label) === text);
  if (named.length === 1) return { value: named[0]!.value };
  // Of two entries with one name the way tells which is meant.
  const steps = all.length > options.length ? stepsFrom(options, text) : undefined;
  return steps && steps.length > 1 ? { value: steps.at(-1) } : { problem: 'option' };
}

function idOf(names: Readonly<Record<string, string>>, text: string, problem: CellProblem): StoredValue {
  if (Object.hasOwn(names, text)) return { value: text };
  const found = Object.keys(names).filter((id) => names[id] === text);
  return found.length === 1 ? { value: found[0] } : { problem };
}

const SIGN = /(\s*[、,，;；\n]\s*)/;
const cut = (text: string): string[] => text.split(SIGN).filter((part, place) => place % 2 === 0 && part);

/** What a text gives whose names aren't known yet: it may hold the stored values themselves. */
export const asGiven = (kind: ValueKind, text: string): string | string[] =>
  kind.field.type === 'array' || isList(kind) ? cut(text) : text;

type Names = readonly FieldOption[] | Readonly<Record<string, string>>;
const longest = new WeakMap<Names, number>();

/** How many parts the longest of these names has that are themselves parted by such signs. */
function mostParts(names: Names): number {
  const known = longest.get(names);
  if (known !== undefined) return known;
  const labels = Array.isArray(names) ? flatOptions(names).map(({ label }) => String(label)) : Object.values(names);
  const most = labels.reduce((parts, label) => Math.max(parts, label.split(SIGN).length), 1);
  longest.set(names, most);
  return most;
}

/** Several names in one text: whole ones come first, then it is cut where a sign stands. */
function listFrom(text: string, names: Names, read: (entry: string) => StoredValue): StoredValue {
  const parts = text.split(SIGN);
  const most = mostParts(names);
  const found: unknown[] = [];
  for (let start = 0; start < parts.length; ) {
    const readTo = (end: number) => read(parts.slice(start, end).join(''));
    let end = Math.min(start + most, parts.length);
    let entry = readTo(end);
    while (entry.problem && end > start + 1) {
      end -= 2; // a name with the sign before it
      entry = readTo(end);
    }
    if (entry.problem && parts[start] !== '') return entry;
    if (!entry.problem) found.push(entry.value);
    start = end + 1;
  }
  return { value: found };
}

const PERCENT = /[%％]$/;

/** The text "15%" is what a cell of 15 % holds: 0.15. */
function numberFrom(cell: unknown): StoredValue {
  if (typeof cell === 'number') return { value: cell };
  const text = String(cell).trim();
  const digits = typedNumber(text.replace(PERCENT, ''));
  // A number would lose the last digits of an id.
  if (digits === undefined || (isLongWhole(digits) && !Number.isSafeInteger(Number(digits)))) {
    return { problem: 'number' };
  }
  return { value: PERCENT.test(text) ? tidy(Number(digits) / 100) : Number(digits) };
}

/** A cell of 35 % holds 0.35, and whoever types "35" means as much. */
function percentageFrom(cell: unknown): StoredValue {
  const number = numberFrom(cell);
  if (number.problem) return number;
  const isShare = typeof cell === 'number' ? cell <= 1 : PERCENT.test(String(cell).trim());
  return { value: `${isShare ? tidy(Number(number.value) * 100) : number.value}%` };
}

function timeFrom(text: string, format: string): StoredValue {
  const read = readDate(/^\d{1,2}:\d{2}/.test(text) ? `2000-01-01 ${text}` : text);
  return read?.precision === 'time' ? { value: writeStoredDate(dayjs(read.date), format) } : { problem: 'date' };
}

const MOST_COUNTED: Readonly<Record<string, number>> = { quarter: 4, week: 53 };

/** "2026年第2季度", "Q2 2026" and "2026-2" are the second quarter; "2026-02" and "2026年2月" are months. */
function countedFrom(text: string, format: string): string | undefined {
  if (text.includes('月') || readDate(text)?.precision === 'time') return undefined;
  const numbers = text.match(/\d+/g) ?? [];
  const year = numbers.find((number) => number.length === 4);
  const count = numbers.find((number) => /^[1-9]\d?$/.test(number));
  const isCounted = numbers.length === 2 && Number(count) <= (MOST_COUNTED[format] ?? 0);
  return year && isCounted ? `${year}-${count}` : undefined;
}

function dateFrom(text: string, format: string): StoredValue {
  const counted = countedFrom(text, format);
  if (counted) return { value: counted };
  const read = readDate(text) ?? readDate(plainDate(text));
  return read ? { value: writeStoredDate(dayjs(read.date), format) } : { problem: 'date' };
}

const momentFrom = (kind: ValueKind, text: string, format: string): StoredValue =>
  (isTimeOfDay(kind) ? timeFrom : dateFrom)(text, format);

const isList = ({ field, widget }: ValueKind): boolean =>
  field.props?.multiple === true || LISTS.includes(widget.toLowerCase());

/** People, departments and choices by their name, as far as it is known who or what there is. */
function namedReader(kind: ValueKind, names: DisplayNames): ((text: string) => StoredValue) | undefined {
  const { options } = kind;
  const people = peopleOf(kind, names);
  const problem = organisationKindOf(kind) === 'member' ? 'person' : 'department';
  if (people) return (name) => idOf(people, name, problem);
  return options.length > 0 ? (name) => choiceOf(options, name) : undefined;
}

/** Nothing for fields that hold the text itself. */
export function readWritten(kind: ValueKind, cell: unknown, names: DisplayNames): StoredValue | undefined {
  const { field, options, dataType } = kind;
  const widget = kind.widget.toLowerCase();
  const text = String(cell ?? '').trim();
  if (widget === 'cascader' && options.length > 0) {
    const wayOf = (way: string): StoredValue => {
      const value = stepsFrom(options, way);
      return value ? { value } : { problem: 'option' };
    };
    return isList(kind) ? listFrom(text, options, wayOf) : wayOf(text);
  }
  const read = namedReader(kind, names);
  if (read) return isList(kind) ? listFrom(text, peopleOf(kind, names) ?? options, read) : read(text);
  if (isList(kind)) return { value: cut(text) };
  if (isYesOrNo(kind)) {
    const answer = text.toLowerCase();
    if (YES.includes(answer)) return { value: true };
    return NO.includes(answer) ? { value: false } : { problem: 'boolean' };
  }
  if (isPeriod(kind)) {
    const ends = text.split(/\s*(?:~|至|到|—|–| - )\s*/).map((end) => momentFrom(kind, end, storedFormatOf(kind)));
    const wrong = ends.find(({ problem }) => problem);
    if (wrong || ends.length !== 2) return wrong ?? { problem: 'date' };
    return { value: ends.map((end) => 'value' in end && end.value) };
  }
  if (isPercent(kind)) return percentageFrom(cell);
  if (dataType === 'number') {
    const { precision } = recordOf(field.props);
    const number = numberFrom(cell);
    return number.problem || typeof precision !== 'number'
      ? number
      : { value: roundTo(Number(number.value), precision) };
  }
  return dataType === 'date' ? momentFrom(kind, text, storedFormatOf(kind)) : undefined;
}

/** What somebody has typed for a date that is stored in this format, also for a week or a quarter. */
export function readTypedDate(text: string, format = 'date'): Dayjs | undefined {
  const counted = countedFrom(text, format);
  if (counted) return readStoredDate(counted, format);
  return readTyped(text, format in MOST_COUNTED ? 'YYYY-MM' : storedPattern(format));
}

/** What a workbook shows where it could compute nothing. */
const CELL_ERROR = /^#(?:N\/A|NULL!|DIV\/0!|VALUE!|REF!|NAME\?|NUM!|GETTING_DATA|SPILL!|CALC!|ERROR!)$/;

export function toStoredValue(kind: ValueKind, cell: unknown, names: DisplayNames): StoredValue {
  const text = String(cell ?? '').trim();
  if (text === '') return { value: undefined };
  if (CELL_ERROR.test(text)) return { problem: 'error' };
  const stored = readWritten(kind, cell, names);
  if (stored) return stored;
  if (kind.widget.toLowerCase() !== 'richtext') return { value: text };
  const safe = text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');
  return { value: `<p>${safe.replace(/\n/g, '<br>')}</p>` };
}

/**
 * What rules and filters compare the values of a field with, in whatever way it was written: a single entry of a list, one
 * end of a period, and of a moment the day, unless a time was written too.
 */
export function toComparedValue(kind: ValueKind, written: unknown, names: DisplayNames = {}): StoredValue {
  const text = String(written ?? '').trim();
  const read = namedReader(kind, names);
  if (read) return read(text);
  if (kind.dataType === 'date') {
    const isExact = readDate(text)?.precision === 'time';
    return momentFrom(kind, text, isExact ? storedFormatOf(kind) : comparedFormatOf(kind));
  }
  return (!isList(kind) && readWritten(kind, written, names)) || { value: written };
}
