import type { CellNumberFormat } from '../../contracts/sheet';
import { formatDate, readShownDate } from '../../kernel/dates';
import { LETTERS, type NumberStyle, readQuantity, type UnitStyle, writeNumber } from '../../kernel/numberFormat';
import { isGiven } from '../../kernel/records';
import { addPrefix, addSuffix, each, NullText, removePrefix, removeSuffix } from '../../kernel/valueSteps';
import { displayLanguage } from '../../widgets/base/texts';
import './texts';

/** The units by their codes, from 1 on. */
const UNITS = { zh: ['千', '万', '百万', '亿'], en: ['K', '10K', 'M', '100M'] };

/** The unit of a code, in the language of the reader. */
export const unitStyle = (code: number): UnitStyle => (code ? { scale: code, units: UNITS[displayLanguage()] } : {});

/** What a text says behind the unit of a code, in whatever language that is. */
export function withoutUnit(text: string, code: number): string {
  const letters = code === 2 || code === 4 ? LETTERS.map((unit) => unit.text) : [];
  const known = [...Object.values(UNITS).map((units) => units[code - 1]), ...letters];
  const written = text.trimStart();
  const unit = known.find((name) => name && written.startsWith(name));
  return unit ? written.slice(unit.length) : text;
}

const GROUPS: Record<number, NumberStyle['group']> = { 1: 3, 2: 4 };
/** By how exactly a date was written. */
const DATE_PATTERNS = { year: 'yyyy', month: 'yyyy-MM', day: 'yyyy-MM-dd', time: 'yyyy-MM-dd HH:mm:ss' };

/** Unit, decimals and groups of digits in one step, as in English the decimals depend on the unit. */
const writeStyled = each((value, { multiplying, decimal, quantile, removeNextText: removed }: CellNumberFormat) => {
  const { scale, units } = unitStyle(Number(multiplying) || 0);
  const group = Number(quantile) ? (GROUPS[Number(quantile)] ?? 0) : undefined;
  return writeNumber(value, { scale, units, decimal: Number(decimal) || 0, group, removed });
});

const styled = (key: 'multiplying' | 'decimal' | 'quantile') => (value: unknown, code: unknown) =>
  writeStyled(value, { [key]: code });

/** Code 1 puts negative numbers in parentheses instead of behind a sign. */
const markNegative = each((value, code: unknown) => {
  const quantity = Number(code) === 1 ? readQuantity(String(value).replaceAll(',', '')) : undefined;
  return quantity && quantity.number < 0 ? `(${String(value).trim().slice(1)})` : value;
});

const WRITTEN_DATE = /^\d{4}([-/.])\d{1,2}(?:\1\d{1,2}(?: \d{1,2}:\d\d(?::\d\d)?)?)?$/;

/** The pattern that a date is written in: "2024/3/1 08:30" has "yyyy/M/d HH:mm". */
export function writtenPattern(value: unknown): string | undefined {
  let part = 0;
  return typeof value === 'string' && WRITTEN_DATE.test(value)
    ? value.replace(/\d+/g, ({ length }) => 'yMdHms'[part++]!.repeat(length))
    : undefined;
}

const isMidnight = (date: Date) => date.getHours() + date.getMinutes() + date.getSeconds() === 0;

/** The pattern that its author has chosen for a date. Without one it keeps the time that it has. */
export function datePattern(value: unknown, setting: CellNumberFormat['date']): string {
  const chosen = typeof setting === 'object' ? setting.value : setting;
  if (chosen) return chosen;
  const { date, precision = 'day' } = readShownDate(value) ?? {};
  if (precision !== 'time') return DATE_PATTERNS[precision];
  return isMidnight(date!) ? DATE_PATTERNS.day : (writtenPattern(value) ?? DATE_PATTERNS.time);
}

const DAY_SECONDS = 86_400;

/** Formulas compute with times as parts of days, and give long ones as texts. */
const daysIn = (value: unknown): number | undefined =>
  typeof value === 'number' || (typeof value === 'string' && /^-?\d+\.\d+$/.test(value)) ? Number(value) : undefined;

/** What a number is on the clock: 0.25 is six o'clock. Only patterns without a day show it. */
export function clockTime(value: unknown, pattern: string): Date | undefined {
  const days = daysIn(value);
  const isTime = days !== undefined && days >= 0 && (days === 0 || !Number.isInteger(days));
  return isTime && !/[yMdDeq]/.test(pattern)
    ? new Date(2000, 0, 1, 0, 0, Math.round((days % 1) * DAY_SECONDS))
    : undefined;
}

const writeDate = each((value, setting: CellNumberFormat['date']) => {
  const pattern = datePattern(value, setting);
  const date = readShownDate(value)?.date ?? clockTime(value, pattern);
  return date ? formatDate(date, pattern) : value;
});

/** A number of days as hours, which may be more than a day has. */
function writeDuration(value: unknown): string {
  const days = daysIn(value);
  if (days === undefined) return plain(value);
  const seconds = Math.round(Math.abs(days) * DAY_SECONDS);
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60];
  return (days < 0 ? '-' : '') + parts.map((part, place) => String(part).padStart(place && 2, '0')).join(':');
}

const plain = (value: unknown) => String(value ?? '');
const number = (value: unknown) => plain(writeNumber(value, { decimal: 2, group: 3 }));
/** An empty cell stays empty. */
const money = (sign: string) => (value: unknown) => number(value) && sign + number(value);

export interface FormatEntry {
  key: string;
  title: string;
  /** "Date" tells the pattern of a date from the display format of the same key. */
  type: 'string' | 'number' | 'date' | 'Date';
  label?: string;
  /** How workbooks write a number in it. One that leaves numbers as they are has none. */
  workbookCode?: string;
  render(value: unknown, setting?: unknown): unknown;
}

/** The cell formats, in the order in which those of a style are applied. */
export const baseFormats: readonly FormatEntry[] = [
  { key: 'normal', title: '常规', type: 'string', render: plain },
  { key: 'text', title: '文本', type: 'string', render: plain },
  { key: 'number', title: '数值', type: 'number', label: '1,000.12', workbookCode: '#,##0.00', render: number },
  {
    key: 'percent',
    title: '百分比',
    type: 'number',
    label: '10.12%',
    workbookCode: '0.##########"%"',
    render: (value) => plain(value) && `${plain(value)}%`,
  },
  { key: 'rmb', title: '人民币', type: 'number', label: '￥10.00', workbookCode: '"￥"#,##0.00', render: money('￥') },
  { key: 'usd', title: '美元', type: 'number', label: '$10.00', workbookCode: '"$"#,##0.00', render: money('$') },
  { key: 'eur', title: '欧元', type: 'number', label: '€10.00', workbookCode: '"€"#,##0.00', render: money('€') },
  { key: 'date', title: '日期', type: 'date', label: '26/09/2008', render: plain },
  { key: 'time', title: '时间', type: 'date', label: '15:59:00', render: plain },
  { key: 'datetime', title: '日期时间', type: 'date', label: '26/09/2008 15:59:00', render: plain },
  {
    key: 'duration',
    title: '持续时间',
    type: 'date',
    label: '24:01:00',
    workbookCode: '[h]:mm:ss',
    render: writeDuration,
  },
  { key: 'quantile', title: '数值', type: 'number', render: styled('quantile') },
  { key: 'multiplying', title: '数值', type: 'number', render: styled('multiplying') },
  { key: 'decimal', title: '数值', type: 'number', render: styled('decimal') },
  { key: 'removePreText', title: '文本', type: 'string', render: removePrefix },
  { key: 'removeNextText', title: '文本', type: 'string', render: removeSuffix },
  { key: 'addPreText', title: '文本', type: 'string', render: addPrefix },
  { key: 'addNextText', title: '文本', type: 'string', render: addSuffix },
  { key: 'date', title: '日期', type: 'Date', render: writeDate },
  {
    key: 'replaceNullText',
    title: '空值替换',
    type: 'string',
    render: (value, setting?: CellNumberFormat['replaceNullText']) => replaceEmpty(value, setting) ?? value,
  },
  { key: 'minus', title: '负数', type: 'number', render: markNegative },
];

/** What shows in place of an empty value or 0; nothing where the value shows itself. */
export function replaceEmpty(value: unknown, setting: CellNumberFormat['replaceNullText']): unknown {
  if (setting === undefined) return undefined;
  const [isOn, text] = typeof setting === 'string' ? [setting !== '', setting] : [setting.type, setting.value];
  const replaced = NullText(value, isOn, text);
  return replaced === value ? undefined : replaced;
}

/** What stands around a number goes on with the text that this has got. */
const TEXT_STEPS = ['removePreText', 'removeNextText', 'addPreText', 'addNextText'] as const;
/** Of two entries of one key the first counts. */
const renderers = new Map(baseFormats.toReversed().map(({ key, render }) => [key, render]));

/** What a cell shows of a value. Numbers in a cell of texts stay as they are written. */
export function formatValue(
  value: unknown,
  format: string | CellNumberFormat | undefined,
  kind?: 'text' | 'number' | 'date',
): unknown {
  if (typeof format === 'string') return renderers.get(format)?.(value) ?? value;
  if (!format) return value;
  const replaced = replaceEmpty(value, format.replaceNullText);
  if (replaced !== undefined) return replaced;
  const dated = format.date || kind === 'date' ? writeDate(value, format.date) : value;
  const written = kind === 'text' ? dated : markNegative(writeStyled(dated, format), format.minus);
  return TEXT_STEPS.reduce(
    (shown, key) => (isGiven(format[key]) ? renderers.get(key)!(shown, format[key]) : shown),
    written,
  );
}
