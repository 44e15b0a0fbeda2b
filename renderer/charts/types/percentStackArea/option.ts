import type { SeriesOption } from '../../../platform/drawing';

/** The number at the beginning of a value. What has none takes no part. */
const numberIn = (value: unknown): number => Number.parseFloat(String(value)) || 0;

/**
 * The values at each category as percentages of their total. Where that is 0 they stay as they are. Where rises and falls
 * meet, it is all their lengths: of 300 and -400, the total of -100 would make the fall 400 %.
 */
export function toPercentages(series: readonly SeriesOption[]): SeriesOption[] {
  const totals = (series[0]?.data ?? []).map((_, place) => {
    const values = series.map(({ data }) => numberIn(data?.[place]));
    const sum = (numbers: number[]) => numbers.reduce((total, value) => total + value, 0);
    const isMixed = values.some((value) => value > 0) && values.some((value) => value < 0);
    return isMixed && sum(values) !== 0 ? sum(values.map(Math.abs)) : sum(values);
  });
  return series.map((one) => ({
    ...one,
    data: one.data?.map((value, place) =>
      totals[place] ? Math.round((numberIn(value) / totals[place]) * 10_000) / 100 : value,
    ),
  }));
}
