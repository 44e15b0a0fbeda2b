import type { SeriesOption } from '../../../platform/drawing';

/** The number at the beginning of a value. What has none takes no part. */
const numberIn = (value: unknown): number => Number.parseFloat(String(value)) || 0;

/** The values at each category as percentages of their total. Where that is 0 they stay as they are. */
export function toPercentages(series: readonly SeriesOption[]): SeriesOption[] {
  const totals = (series[0]?.data ?? []).map((_, place) =>
    series.reduce((total, { data }) => total + numberIn(data?.[place]), 0),
  );
  return series.map((one) => ({
    ...one,
    data: one.data?.map((value, place) =>
      totals[place] ? Math.round((numberIn(value) / totals[place]) * 10_000) / 100 : value,
    ),
  }));
}
