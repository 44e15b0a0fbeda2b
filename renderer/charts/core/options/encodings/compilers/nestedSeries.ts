import { listOf, recordOf } from '../../../../../kernel/records';
import { change } from '../changes';
import { fitExtents, numberIn } from '../context';
import type { Row } from '../fields';
import { decoratePoint, type EncodedPoint, type EncodingJob, rowAt, seriesOf, summariesOf } from '../points';

/** The drawn rows of a node and of all below it. */
const drawnRowsOf = (node: unknown): number[] => {
  const { sourceIndex, children } = recordOf(node);
  return typeof sourceIndex === 'number' ? [sourceIndex] : listOf(children).flatMap(drawnRowsOf);
};

/** Nodes within nodes: their areas follow the size field itself. */
export function compileNestedSeries(job: EncodingJob): void {
  const { chartOptions, context } = job;
  const summaries = summariesOf(job);
  const rows = new Map<unknown, Row>();
  const read = (node: unknown, position: number): void => {
    const { name, children } = recordOf(node);
    const drawn = drawnRowsOf(node);
    // Below other nodes there may be others of the same name.
    const own = drawn.length > 0 ? job.summaryOf?.(drawn) : undefined;
    rows.set(node, own ?? summaries.get(String(name ?? '')) ?? rowAt(job, position));
    listOf(children).forEach(read);
  };
  const tops = seriesOf(job).flatMap((series) => series.data ?? []);
  tops.forEach(read);
  // What holds all others would make them look alike.
  const [top] = tops;
  const isAll = tops.length === 1 && listOf(recordOf(top).children).length > 0;
  fitExtents(
    context,
    [...rows].flatMap(([node, row]) => (isAll && node === top ? [] : [row])),
  );
  const decorate = (node: unknown): EncodedPoint => {
    const row = rows.get(node)!;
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
