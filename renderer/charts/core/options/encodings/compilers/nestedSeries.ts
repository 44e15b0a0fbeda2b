import { isRecord } from '../../../../../kernel/records';
import { change } from '../changes';
import { fitExtents, numberIn } from '../context';
import { decoratePoint, type EncodedPoint, type EncodingJob, rowAt, seriesOf, summariesOf } from '../points';

/** Nodes within nodes: their areas follow the size field itself. */
export function compileNestedSeries(job: EncodingJob): void {
  const { chartOptions, context } = job;
  const summaries = summariesOf(job);
  fitExtents(context, [...summaries.values()]);
  const decorate = (node: unknown, position: number): EncodedPoint => {
    const row = summaries.get(String(isRecord(node) ? node.name : '')) ?? rowAt(job, position);
    const point = decoratePoint(node, row, context);
    const size = context.sizeField ? numberIn(row, context.sizeField) : Number.NaN;
    if (Number.isFinite(size)) point.value = size;
    if (Array.isArray(point.children)) point.children = point.children.map(decorate);
    return point;
  };
  for (const series of seriesOf(job)) {
    if (series.data) change(chartOptions, series, { data: series.data.map(decorate) });
  }
}
