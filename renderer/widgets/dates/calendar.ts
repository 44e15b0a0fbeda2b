/** Months count from 0, and may lie outside a year: month 12 is January of the next one. */
export const daysInMonth = (year: number, month: number): number => new Date(year, month + 1, 0).getDate();

const DAYS_SHOWN = 42;

/** The six weeks from a Monday on that hold a month. */
export function daysAround(year: number, month: number): Date[] {
  const weekday = (new Date(year, month, 1).getDay() + 6) % 7;
  return Array.from({ length: DAYS_SHOWN }, (_, place) => new Date(year, month, 1 - weekday + place));
}

export const isSameMonth = (a: Date | null, b: Date | null): boolean =>
  a !== null && b !== null && a.getFullYear() === b.getFullYear() && a.getMonth() === b.getMonth();

export const isSameDay = (a: Date | null, b: Date | null): boolean =>
  isSameMonth(a, b) && a!.getDate() === b!.getDate();
