import { isRecord } from '../../../kernel/records';
import { type Extent, extentOf } from '../../core/options/valueColours';

/** What the range of a dial follows: from 0 to a single value, from the smallest to the largest of several. */
export function rangeDataOf(values: readonly unknown[]): Extent | undefined {
  const extent = extentOf(values);
  return extent && values.length === 1 ? { min: 0, max: extent.max } : extent;
}

function numberOf(value: unknown, fallback: number): number {
  if (value === '' || value === null || value === undefined) return fallback;
  const number = Number(value);
  return Number.isFinite(number) ? number : fallback;
}

function endOf(mode: unknown, fixed: unknown, automatic: unknown, fallback: number): number | undefined {
  if (mode === 'fixed') return numberOf(fixed, fallback);
  return mode === 'auto' ? numberOf(automatic, fallback) : undefined;
}

/** The ends of a dial by its settings. An end that these leave open is missing. */
export function rangeOf(settings: unknown, data: Extent | undefined): Partial<Extent> {
  if (!isRecord(settings)) return {};
  const { isAutoMin, isAutoMax, min: fixedMin, max: fixedMax } = settings;
  const min = endOf(isAutoMin, fixedMin, data?.min, 0);
  const max = endOf(isAutoMax, fixedMax, data?.max, 100);
  if (min === undefined || max === undefined)
    return { ...(min !== undefined && { min }), ...(max !== undefined && { max }) };
  if (min === max) return { min, max: max + 1 };
  // A single value below zero.
  const runsBackwards = min > max && [isAutoMin, isAutoMax].includes('auto');
  return runsBackwards ? { min: max, max: min } : { min, max };
}
