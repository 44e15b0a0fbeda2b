import { isAbsent, recordOf } from '../../../kernel/records';

const numberOf = (value: unknown): number => Number(value) || 0;

/** What an empty and a full ball stand for. Values up to 1 are parts of a ball; beyond that the largest one fills it. */
export function resolveRange(range: unknown, values: readonly unknown[]): { min: number; max: number } {
  const largest = values.reduce<number>(
    (one, other) => Math.max(one, numberOf(other)),
    values.length > 0 ? -Infinity : 1,
  );
  const { isAutoMin, min: fixedMin, isAutoMax, max: fixedMax } = recordOf(range);
  const min = isAutoMin === 'fixed' && !isAbsent(fixedMin) ? numberOf(fixedMin) : 0;
  const max = isAutoMax === 'fixed' && !isAbsent(fixedMax) ? Number(fixedMax) : Math.max(1, largest);
  return { min, max: max > min ? max : min + 1 };
}

/** How full the ball is for each value, from 0 to 1. */
export function normalizeSeriesData(values: readonly unknown[], range: unknown): number[] {
  const { min, max } = resolveRange(range, values);
  return values.map((value) => {
    const level = (Number(value) - min) / (max - min);
    return Number.isFinite(level) ? Math.min(Math.max(level, 0), 1) : 0;
  });
}
