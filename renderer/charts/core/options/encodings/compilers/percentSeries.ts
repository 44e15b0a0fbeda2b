import { isRecord, listOf } from '../../../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../../../platform/drawing';
import { change } from '../changes';
import type { EncodingJob } from '../points';
import { compileMarks } from '../variableBars';

const valueIn = (point: unknown): number => {
  const value = isRecord(point) ? point.value : point;
  return Number(Array.isArray(value) ? value[1] : value) || 0;
};

/** Shares of a whole: the marks are decorated first, since only then each has a record of its own. */
export function compilePercentSeries(job: EncodingJob): void {
  compileMarks(job);
  normalizePercentSeries(job.chartOptions);
}

/** Turns the values of stacked series into their shares at each place, in percent. */
export function normalizePercentSeries(chartOptions: ChartOption): void {
  const all = listOf<SeriesOption>(chartOptions.series);
  const places = Math.max(0, ...all.map(({ data }) => data?.length ?? 0));
  const totals = Array.from({ length: places }, (_, place) =>
    all.reduce((total, { data }) => total + valueIn(data?.[place]), 0),
  );
  for (const series of all) {
    if (!series.data) continue;
    const data = series.data.map((point, place) => {
      if (!isRecord(point) || totals[place] === 0) return point;
      const raw = valueIn(point);
      const share = Math.round((raw / totals[place]!) * 10_000) / 100;
      const value = Array.isArray(point.value) ? point.value.with(1, share) : share;
      return { ...point, value, __visualEncodingRawValue: raw };
    });
    change(chartOptions, series, { data });
  }
}
