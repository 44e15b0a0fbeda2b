import { startOf } from '../../kernel/dates';
import { type DateValue, parseDate } from './dateText';

/** What can't be chosen. */
export interface DateBounds {
  min?: DateValue;
  max?: DateValue;
  /** True for days that can't be chosen. Months and years stay open. */
  disabledDate?: ((date: Date) => boolean) | null;
}

const FULL = 'YYYY-MM-DD HH:mm:ss';

/** The days that a picker offers. */
export class OfferedDays {
  private readonly min: Date | null;
  private readonly max: Date | null;
  private readonly isRefused: (day: Date) => boolean;

  constructor({ min, max, disabledDate }: DateBounds) {
    this.min = parseDate(min, FULL);
    this.max = parseDate(max, FULL);
    this.isRefused = (day) => Boolean(disabledDate?.(day));
  }

  has(day: Date): boolean {
    if (this.min && day < startOf(this.min, 'day')) return false;
    return !(this.max && day > this.max) && !this.isRefused(day);
  }

  /** Whether the bounds leave a day from the first on and before the second. Months are not refused for their days. */
  hasSome(from: Date, end: Date): boolean {
    return !(this.min && end <= this.min) && !(this.max && from > this.max);
  }

  hasMonth(year: number, month: number): boolean {
    return this.hasSome(new Date(year, month, 1), new Date(year, month + 1, 1));
  }

  /** The nearest moment within the bounds, which may begin or end in the middle of a day. */
  clamp(date: Date): Date {
    if (this.min && date < this.min) return this.min;
    return this.max && date > this.max ? this.max : date;
  }
}
