import { type PlainRecord, recordsIn } from '../../../kernel/records';
import { DEFAULT_COLUMN_WIDTH } from '../draw/plan';
import { LEAST_COLUMN_WIDTH } from '../draw/resize';
import { matchesColumn } from '../model/columns';
import type { TableColumn } from '../model/contracts';

const NUMBER_COLUMN_WIDTH = 50;

export const isFitted = ({ widthType }: PlainRecord): boolean => ![1, 3].includes(Number(widthType));

const widthOr = (value: unknown, fallback: number) => {
  const width = value === undefined || value === null || value === '' ? Number.NaN : Number(value);
  return Math.max(LEAST_COLUMN_WIDTH, Number.isFinite(width) ? width : fallback);
};

interface WidthRequest {
  basic: PlainRecord;
  columns: readonly TableColumn[];
  /** 0 while the table has no place yet. */
  viewportWidth: number;
}

/** The width of each column in pixels. */
export function resolveColumnWidths({ basic, columns, viewportWidth }: WidthRequest): number[] {
  const own = widthOr(basic.fixedWidth, DEFAULT_COLUMN_WIDTH);
  const numbers = widthOr(basic.numberColumnsWidth, NUMBER_COLUMN_WIDTH);
  const available = Math.max(0, Number(viewportWidth) || 0);
  if (Number(basic.widthType) === 3) return customWidths(basic, columns, { own, numbers, available });
  const fixed = columns.map(({ isNumber }) => (isNumber ? numbers : own));
  if (!isFitted(basic)) return fixed;
  // On a phone: what would be too narrow to read is scrolled instead.
  const isTooNarrow = available / columns.length < Number(basic.leastWidth);
  const shared = isTooNarrow ? fixed : sharedWidths(columns, { own, numbers, available });
  return savedWidths(basic.widthCols, columns, { own, numbers, available }, shared) ?? shared;
}

interface Room {
  own: number;
  numbers: number;
  available: number;
}

/** Each column takes the last entry that names it; one without a width shares what the others leave. */
function customWidths(
  { customWidth }: PlainRecord,
  columns: readonly TableColumn[],
  { own, numbers, available }: Room,
) {
  const entries = recordsIn(customWidth);
  const widths = columns.map((column) => {
    if (column.isNumber) return numbers;
    const entry = entries.findLast(({ columns: named }) => matchesColumn(named, column));
    if (!entry) return own;
    return Number(entry.value) === 1 ? widthOr(entry.width, own) : null;
  });
  const taken = widths.reduce<number>((sum, width) => sum + (width ?? 0), 0);
  const open = widths.filter((width) => width === null).length;
  const automatic = available > taken ? Math.max(LEAST_COLUMN_WIDTH, (available - taken) / open) : own;
  return widths.map((width) => width ?? automatic);
}

/** Equal shares of the room, as far as there is some for everybody. */
function sharedWidths(columns: readonly TableColumn[], { own, numbers, available }: Room): number[] {
  const others = columns.filter(({ isNumber }) => !isNumber).length;
  const left = available - numbers * (columns.length - others);
  const share = left > 0 ? Math.max(LEAST_COLUMN_WIDTH, left / others) : own;
  return columns.map(({ isNumber }) => (isNumber ? numbers : share));
}

/** The shares that readers have dragged: of the viewport, or of a table that is wider than that. */
function savedWidths(saved: unknown, columns: readonly TableColumn[], room: Room, shared: readonly number[]) {
  const isSaved =
    Array.isArray(saved) && saved.length === columns.length && saved.some((width) => String(width).endsWith('%'));
  if (!isSaved || room.available <= 0) return undefined;
  const total = Math.max(
    room.available,
    shared.reduce((sum, width) => sum + width, 0),
  );
  const widths = columns.map(({ isNumber }, place) => {
    if (isNumber) return room.numbers;
    const width: unknown = saved[place];
    if (!String(width).endsWith('%')) return widthOr(width, room.own);
    const percent = Number.parseFloat(String(width));
    return Number.isFinite(percent) ? (total * percent) / 100 : room.own;
  });
  const sum = widths.reduce((all, width) => all + width, 0);
  return sum > 0 ? widths.map((width) => (width * total) / sum) : undefined;
}
