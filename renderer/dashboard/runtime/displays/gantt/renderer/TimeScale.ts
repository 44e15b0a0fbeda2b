import { addMonths, DAY, HOUR, startOfDay, startOfYear, textOfTime, type WallTime } from './time';

/** The ways to look at a plan, as they are saved. */
export const VIEW_MODE = {
  QUARTER_DAY: 'Quarter Day',
  HALF_DAY: 'Half Day',
  HOUR: 'Hour',
  DAY: 'Day',
  WEEK: 'Week',
  MONTH: 'Month',
  YEAR: 'Year',
} as const;

export type ViewMode = (typeof VIEW_MODE)[keyof typeof VIEW_MODE];

interface View {
  /** The time in a column; months and years have columns of their own. */
  step: number;
  /** Of a column, in pixels. */
  width: number;
  /** The range that is shown around the tasks. */
  widen(start: WallTime, end: WallTime): [WallTime, WallTime];
  /** In how many parts of a column bars move. */
  parts: number;
  isThick(column: Date): boolean;
  lower(column: Date): string;
  /** Stands over the column in which such a day, month or year begins. */
  upper?: 'day' | 'month' | 'year';
}

const byDays = (days: number) => (start: WallTime, end: WallTime) =>
  [start - days * DAY, end + days * DAY] as [WallTime, WallTime];
const byMonth = (start: WallTime, end: WallTime): [WallTime, WallTime] => [addMonths(start, -1), addMonths(end, 1)];

const never = () => false;
const hours: Pick<View, 'width' | 'parts' | 'isThick' | 'lower' | 'upper'> = {
  width: 38,
  parts: 1,
  isThick: never,
  lower: (column) => String(column.getUTCHours()).padStart(2, '0'),
  upper: 'day',
};

const VIEWS: Readonly<Record<ViewMode, View>> = {
  'Quarter Day': { ...hours, step: 6 * HOUR, widen: byDays(7) },
  'Half Day': { ...hours, step: 12 * HOUR, widen: byDays(7) },
  Hour: { ...hours, step: HOUR, widen: byDays(1) },
  Day: {
    step: DAY,
    width: 38,
    widen: byMonth,
    parts: 1,
    isThick: (column) => column.getUTCDate() === 1,
    lower: (column) => String(column.getUTCDate()),
    upper: 'month',
  },
  Week: {
    step: 7 * DAY,
    width: 140,
    widen: byMonth,
    parts: 7,
    isThick: (column) => column.getUTCDate() <= 7,
    lower: (column) => textOfTime(column.getTime(), { day: 'numeric', month: 'short' }, true),
    upper: 'month',
  },
  Month: {
    step: 30 * DAY,
    width: 120,
    widen: (start, end) => [startOfYear(start), addMonths(end, 12)],
    parts: 30,
    isThick: (column) => column.getUTCMonth() % 3 === 0,
    lower: (column) => textOfTime(column.getTime(), { month: 'short' }),
    upper: 'year',
  },
  Year: {
    step: 365 * DAY,
    width: 120,
    widen: (start, end) => [startOfYear(addMonths(start, -24)), addMonths(end, 24)],
    parts: 1,
    isThick: never,
    lower: (column) => String(column.getUTCFullYear()),
  },
};

export const viewModeOf = (mode: unknown): ViewMode =>
  Object.hasOwn(VIEWS, String(mode)) ? (mode as ViewMode) : 'Day';

/** Pages can't scroll much further, in pixels. What lies beyond is a mistake in a date. */
const WIDEST = 30_000_000;

const UPPER_TEXTS = {
  day: { day: 'numeric', month: 'short' },
  month: { month: 'long', year: 'numeric' },
  year: { year: 'numeric' },
} as const;

export interface Column {
  time: WallTime;
  x: number;
  width: number;
  isThick: boolean;
}

/** Where each moment of a plan stands, and the columns below. */
export class TimeScale {
  readonly start: WallTime;
  readonly #view: View;
  readonly #end: WallTime;

  constructor(
    readonly mode: ViewMode,
    tasks: readonly { start: WallTime; end: WallTime }[],
    today: WallTime,
  ) {
    this.#view = VIEWS[mode];
    const { step, width, widen } = this.#view;
    const reach = (WIDEST / width / 2) * step;
    let [first, last] = tasks.length > 0 ? [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY] : [today, today];
    for (const { start, end } of tasks) {
      first = Math.min(first, start);
      last = Math.max(last, end);
    }
    const [from, to] = widen(startOfDay(first), startOfDay(last));
    this.start = Math.max(from, startOfDay(today - reach));
    this.#end = Math.min(to, startOfDay(today + reach));
  }

  get columnWidth(): number {
    return this.#view.width;
  }

  /** Of all columns, with the one that begins at the end of the range. */
  get width(): number {
    const index = this.#columnAt(this.xOf(this.#end));
    const { x, width } = this.#column(this.#column(index).time < this.#end ? index + 1 : index);
    return x + width;
  }

  xOf(time: WallTime): number {
    const { step, width } = this.#view;
    if (this.mode !== 'Year') return ((time - this.start) * width) / step;
    const begin = startOfYear(time);
    const share = (time - begin) / (addMonths(begin, 12) - begin);
    return (yearOf(time) - yearOf(this.start) + share) * width;
  }

  timeOf(x: number): WallTime {
    const { step, width } = this.#view;
    if (this.mode !== 'Year') return Math.round(this.start + (x / width) * step);
    const begin = addMonths(this.start, 12 * Math.floor(x / width));
    const share = (x / width) % 1;
    return Math.round(begin + share * (addMonths(begin, 12) - begin));
  }

  /** The columns that stand between two places. */
  columnsBetween(from: number, to: number): Column[] {
    const columns: Column[] = [];
    for (let index = this.#columnAt(Math.max(0, from)); ; index++) {
      const column = this.#column(index);
      if (column.x > to) return columns;
      columns.push(column);
    }
  }

  #columnAt(x: number): number {
    if (this.mode !== 'Month') return Math.floor(x / this.#view.width);
    const time = new Date(this.timeOf(x));
    return (time.getUTCFullYear() - yearOf(this.start)) * 12 + time.getUTCMonth();
  }

  #column(index: number): Column {
    const { step, width, isThick } = this.#view;
    const months = this.mode === 'Month' ? 1 : this.mode === 'Year' ? 12 : 0;
    const time = months ? addMonths(this.start, index * months) : this.start + index * step;
    const x = this.xOf(time);
    const own = this.mode === 'Month' ? this.xOf(addMonths(time, 1)) - x : width;
    return { time, x, width: own, isThick: isThick(new Date(time)) };
  }

  /** The names of a column, and of the longer time to which it belongs: whether that begins here. */
  labelsOf({ time }: Column): { lower: string; upper?: string; isBegin?: boolean } {
    const { lower, upper, step } = this.#view;
    const names = { lower: lower(new Date(time)) };
    if (!upper) return names;
    const before = time - (this.mode === 'Month' ? DAY : step);
    return {
      ...names,
      upper: textOfTime(time, UPPER_TEXTS[upper]),
      isBegin: periodOf(time, upper) !== periodOf(before, upper),
    };
  }

  /** By how much a bar moves when it was dragged so far. */
  snap(distance: number): number {
    const unit = this.#view.width / this.#view.parts;
    const rest = distance % unit;
    return distance - rest + (rest >= unit / 2 ? unit : 0);
  }
}

const yearOf = (time: WallTime): number => new Date(time).getUTCFullYear();

/** A number that changes with each new day, month or year. */
function periodOf(time: WallTime, period: 'day' | 'month' | 'year'): number {
  if (period === 'day') return startOfDay(time);
  const date = new Date(time);
  return date.getUTCFullYear() * 12 + (period === 'month' ? date.getUTCMonth() : 0);
}
