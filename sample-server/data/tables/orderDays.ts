import { dayText } from '../../store/tables';

export const ORDER_DAYS = 365;

/**
 * The days of a year of orders, the newest first. This month has the orders of a whole one from its first day on, closer
 * together than later: a line by month would end in a fall otherwise.
 */
export function orderDays(now: Date): string[] {
  const monthDays = new Date(now.getFullYear(), now.getMonth() + 1, 0).getDate();
  const toCome = monthDays - now.getDate();
  return Array.from({ length: ORDER_DAYS }, (_, age) =>
    dayText(now, age < monthDays ? -Math.floor((age * now.getDate()) / monthDays) : toCome - age),
  );
}
