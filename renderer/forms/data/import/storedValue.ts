/** From a cell of a workbook to what the form would have stored, had somebody typed it there. */
import dayjs from 'dayjs';
import { plainDate, readDate } from '../../../kernel/dates';
import { isLongWhole, roundTo, tidy, typedNumber } from '../../../kernel/numbers';
import { recordOf } from '../../../kernel/records';
import type { DisplayNames } from '../../render/registry';
import type { FieldOption } from '../../render/schema/options';
import { writeStoredDate } from '../../render/values/storedDates';
import { isYesOrNo, type RecordField } from '../model/fields';

/** What doesn't fit: a key of the page's texts below "import.problem". */
export type CellProblem = 'option' | 'person' | 'department' | 'number' | 'date' | 'boolean' | 'error';
/**
 * Whoever gets this asks for the problem first; where there is none, the value holds, though it
 * may be undefined, as for an empty cell.
 */
export type StoredValue = { value: unknown; problem?: undefined } | { problem: CellProblem };

/**
 * Line breaks inside a cell separate entries too, and the blanks around a separator go with it:
 * "甲、乙; 丙" has three entries. A slash is no separator, since it leads down a tree.
 */
const SEPARATORS = /\s*[、,，;；\n]\s*/;
/**
 * Both lists are compared with text in lower case, so an entry with a capital would match nothing.
 * A cell with the number 1 arrives here as "1".
 */
const YES = ['是', '真', '√', 'true', 'yes', 'y', '1'];
const NO = ['否', '假', '×', 'false', 'no', 'n', '0'];
const LISTS = ['multiselect', 'checkboxes', 'transfer'];

/** Fields that no cell can fill. */
export const isImportable = ({ widget, isSystem, nestedList }: RecordField): boolean =>
  !isSystem && nestedList === undefined && !/upload|linkedform|^html$/i.test(widget);

/**
 * Each option stands before its children, so one search reaches every level.
 */
const flat = (options: readonly FieldOption[]): FieldOption[] =>
  options.flatMap((option) => [option, ...flat(option.children ?? [])]);

/**
 * A stored value wins over a label. A label that two options bear is refused, because nothing says
 * which one is meant.
 */
function choiceOf(options: readonly FieldOption[], text: string): StoredValue {
  const all = flat(options);
  const byValue = all.find(({ value }) => String(value) === text);
  const named = byValue ? [byValue] : all.filter(({ label }) => String(label) === text);
  return named.length === 1 ? { value: named[0]!.value } : { problem: 'option' };
}

/** The steps that lead to an entry of a tree: "华东 / 上海". */
function stepsFrom(options: readonly FieldOption[], [step, ...others]: readonly string[]): StoredValue {
  // Each step searches only the level it has reached, so equal names under different parents don't
  // clash.
  const chosen = options.find(({ value, label }) => [value, label].some((name) => String(name) === step));
  if (!chosen) return { problem: 'option' };
  // With no step left the empty list ends the recursion, and the values are put in front on the
  // way back: "华东 / 上海" gives the value of 华东, then that of 上海. The way may stop at an entry that
  // has children.
  const below = others.length ? stepsFrom(chosen.children ?? [], others) : { value: [] };
  return below.problem ? below : { value: [chosen.value, ...(below.value as unknown[])] };
}

/**
 * The names are keyed by id. An id in the cell is taken as it is; a name counts only if a single
 * id bears it, so namesakes are a problem.
 */
function idOf(names: Readonly<Record<string, string>> = {}, text: string, problem: CellProblem): StoredValue {
  if (Object.hasOwn(names, text)) return { value: text };
  const found = Object.keys(names).filter((id) => names[id] === text);
  return found.length === 1 ? { value: found[0] } : { problem };
}

/**
 * One entry that doesn't fit spoils the whole cell, and the first such problem is the one told.
 * Empty entries, as after a trailing comma, are dropped.
 */
function listFrom(text: string, read: (entry: string) => StoredValue): StoredValue {
  const entries = text.split(SEPARATORS).filter(Boolean).map(read);
  const wrong = entries.find(({ problem }) => problem);
  return wrong ?? { value: entries.map((entry) => 'value' in entry && entry.value) };
}

const PERCENT = /[%％]$/;

/** The text "15%" is what a cell of 15 % holds: 0.15. */
function numberFrom(cell: unknown): StoredValue {
  if (typeof cell === 'number') return { value: cell };
  const text = String(cell).trim();
  // The percent sign has to go before the digits are read; whether there was one is asked again of
  // the text below.
  const digits = typedNumber(text.replace(PERCENT, ''));
  // A number would lose the last digits of an id.
  if (digits === undefined || (isLongWhole(digits) && !Number.isSafeInteger(Number(digits)))) {
    return { problem: 'number' };
  }
  return { value: PERCENT.test(text) ? tidy(Number(digits) / 100) : Number(digits) };
}

/** What a workbook shows where it could compute nothing. */
const CELL_ERROR = /^#(?:N\/A|NULL!|DIV\/0!|VALUE!|REF!|NAME\?|NUM!|GETTING_DATA|SPILL!|CALC!|ERROR!)$/;

/**
 * A bare time gets a day put before it, so "9:30" is read as "2000-01-01 9:30". A text that names
 * a day but no time is a problem.
 */
function timeFrom(text: string, format: unknown): StoredValue {
  const read = readDate(/^\d{1,2}:\d{2}/.test(text) ? `2000-01-01 ${text}` : text);
  return read?.precision === 'time' ? { value: writeStoredDate(dayjs(read.date), format) } : { problem: 'date' };
}

/**
 * Other formats have the limit 0, which no count can meet as counts begin at 1.
 */
const MOST_COUNTED: Readonly<Record<string, number>> = { quarter: 4, week: 53 };

/** "2026年第2季度", "Q2 2026" and "2026-2" are the second quarter; "2026-02" is a month. */
function countedFrom(text: string, format: unknown): string | undefined {
  // For a quarter "2026年第2季度" yields 2026 and 2, and 2 is within 4: "2026-2". In "2026-02" the
  // leading zero keeps "02" from being a count, the comparison with NaN fails, and the text is
  // left to the reading of dates. A third number, as in a full date, rules a count out as well.
  const numbers = text.match(/\d+/g) ?? [];
  const year = numbers.find((number) => number.length === 4);
  const count = numbers.find((number) => /^[1-9]\d?$/.test(number));
  const isCounted = numbers.length === 2 && Number(count) <= (MOST_COUNTED[String(format)] ?? 0);
  return year && isCounted ? `${year}-${count}` : undefined;
}

function dateFrom(text: string, format: unknown): StoredValue {
  // Counts go first, since "2026-2" could also be read as a month.
  const counted = countedFrom(text, format);
  if (counted) return { value: counted };
  const read = readDate(text) ?? readDate(plainDate(text));
  return read ? { value: writeStoredDate(dayjs(read.date), format) } : { problem: 'date' };
}

/**
 * The first branch that fits decides, so their order matters: pickers, then options, then yes or
 * no, times and ranges, and only then the plain data types.
 */
export function toStoredValue(
  { field, widget, dataType, options }: RecordField,
  cell: unknown,
  names: DisplayNames,
): StoredValue {
  const text = String(cell ?? '').trim();
  // An empty cell is no problem; convertRows then writes nothing for it.
  if (text === '') return { value: undefined };
  // Asked before any widget, or a text field would store "#N/A" as its content.
  if (CELL_ERROR.test(text)) return { problem: 'error' };
  const kind = widget.toLowerCase();
  const isList = field.props?.multiple === true || LISTS.includes(kind);
  // Lets one reader of a single entry serve both kinds of field; a list splits the text before it
  // reads.
  const each = (read: (entry: string) => StoredValue) => (isList ? listFrom(text, read) : read(text));
  if (kind === 'employeepicker') return each((name) => idOf(names.userMap, name, 'person'));
  if (kind === 'departmentpicker') return each((name) => idOf(names.deptNameMap, name, 'department'));
  if (kind === 'cascader') return each((way) => stepsFrom(options, way.split(/\s*\/\s*/)));
  if (options.length > 0) return each((label) => choiceOf(options, label));
  if (isList) return { value: text.split(SEPARATORS).filter(Boolean) };
  if (isYesOrNo({ field, widget })) {
    const answer = text.toLowerCase();
    if (YES.includes(answer)) return { value: true };
    return NO.includes(answer) ? { value: false } : { problem: 'boolean' };
  }
  const isTime = kind.startsWith('time');
  const format = isTime ? (field.props?.format ?? field.format ?? 'time') : field.format;
  const readEnd = (end: string) => (isTime ? timeFrom : dateFrom)(end, format);
  if (field.type === 'range' || kind.endsWith('range')) {
    // A plain hyphen divides only with blanks around it, so "2026-01-01 - 2026-01-31" has two ends
    // and the hyphens within the dates stay.
    const ends = text.split(/\s*(?:~|至|到|—|–| - )\s*/).map(readEnd);
    const wrong = ends.find(({ problem }) => problem);
    if (wrong || ends.length !== 2) return wrong ?? { problem: 'date' };
    return { value: ends.map((end) => 'value' in end && end.value) };
  }
  if (kind === 'percentslider') {
    const number = numberFrom(cell);
    if (number.problem) return number;
    // A cell of 35 % holds 0.35.
    const isShare = PERCENT.test(text) || (typeof cell === 'number' && cell <= 1);
    // The number 0.35 and the text "35%" both become "35%", and so does a cell with 35. The number
    // 1 counts as a whole: "100%".
    return { value: `${isShare ? tidy(Number(number.value) * 100) : number.value}%` };
  }
  if (dataType === 'number') {
    const { precision } = recordOf(field.props);
    const number = numberFrom(cell);
    return number.problem || typeof precision !== 'number'
      ? number
      : { value: roundTo(Number(number.value), precision) };
  }
  if (dataType === 'date') return readEnd(text);
  if (kind !== 'richtext') return { value: text };
  // The ampersand goes first, or it would be replaced again in what the two angle brackets have
  // just become.
  const safe = text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');
  return { value: `<p>${safe.replace(/\n/g, '<br>')}</p>` };
}
