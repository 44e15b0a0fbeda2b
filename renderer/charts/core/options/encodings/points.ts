import type { EncodedField } from '../../../../contracts/widget';
import { isRecord, listOf, type PlainRecord, recordOf } from '../../../../kernel/records';
import type { AxisOption, ChartOption, PointEvent, SeriesOption } from '../../../../platform/drawing';
import { type Mark, marksOf, type WidgetAnswers } from '../../base/mark';
import type { TypeTraits } from '../../definition/ChartDefinition';
import { change } from './changes';
import { colourOfRow, type EncodingContext, sizeOfRow } from './context';
import { getSeriesMeasureIndex, type Row } from './fields';
import { groupRows, summarizeRows } from './rows';
import type { ReadEncodings } from './settings';

/** All that a compiler works with. It changes the option through `change` alone. */
export interface EncodingJob {
  traits: Pick<TypeTraits, 'categoryAxis' | 'encoding'>;
  rowOf: WidgetAnswers['rowOf'];
  chartOptions: ChartOption;
  rows: readonly Row[];
  /** The last one is the category. */
  dimensions: readonly EncodedField[];
  measures: readonly EncodedField[];
  encodings: ReadEncodings;
  context: EncodingContext;
  /** What a drawn row shows of a measure, by their positions. */
  drawnValue?(measure: number, row: number): unknown;
  /** The rows behind each drawn one, taken together. */
  drawn?: readonly Row[];
  /** The same for several drawn rows at once. */
  summaryOf?(drawn: readonly number[]): Row;
  /** That of the widget, in pixels. */
  width?: number;
}

/** A point with the row behind it. */
export interface EncodedPoint extends PlainRecord {
  value?: unknown;
  name?: string;
  itemStyle?: PlainRecord;
  __visualEncodingRow?: Row;
}

/** What is said of a mark that no row stands behind, such as a region without data: its name. */
export const nameWithoutRow = ({ data, name }: PointEvent): string | undefined =>
  isRecord(data) && data.sourceIndex === null && Object.keys(recordOf(data.__visualEncodingRow)).length === 0
    ? String(data.shownName ?? name ?? '')
    : undefined;

export const seriesOf = ({ chartOptions }: Pick<EncodingJob, 'chartOptions'>): SeriesOption[] =>
  listOf<SeriesOption>(chartOptions.series);

export const pointOf = (point: unknown): EncodedPoint => (isRecord(point) ? { ...point } : { value: point });

/** Gives a point the colour and the size of its row. */
export function decoratePoint(point: unknown, row: Row, context: EncodingContext): EncodedPoint {
  const decorated: EncodedPoint = { ...pointOf(point), __visualEncodingRow: row };
  const color = colourOfRow(row, context);
  const symbolSize = sizeOfRow(row, context);
  if (color) decorated.itemStyle = { ...decorated.itemStyle, color };
  if (symbolSize !== undefined) decorated.symbolSize = symbolSize;
  return decorated;
}

/** A point that leaves its colour to a scale. */
export function withoutOwnColour({ itemStyle, ...point }: EncodedPoint): EncodedPoint {
  const { color: _, ...style } = itemStyle ?? {};
  return Object.keys(style).length > 0 ? { ...point, itemStyle: style } : point;
}

/** The names along the category axis. Settings may have turned a chart that stands upright by its type. */
export function getAxisCategories({
  traits: { categoryAxis },
  chartOptions,
}: Pick<EncodingJob, 'traits' | 'chartOptions'>) {
  const first = (key: string) => listOf<AxisOption>(chartOptions[key] as AxisOption)[0];
  const isTurned = categoryAxis === 'xAxis' && first('xAxis')?.type === 'value' && first('yAxis')?.type === 'category';
  return first(isTurned ? 'yAxis' : categoryAxis)?.data ?? [];
}

export type RowResolver = (mark: Mark) => Row;

/** The rows of each category in one, by its name. */
export function summariesOf({ rows, dimensions, encodings }: EncodingJob): Map<string, Row> {
  const category = dimensions.at(-1);
  const groups = groupRows(rows, category ? [category] : []);
  return new Map(groups.map((group) => [String(group.values[0] ?? ''), summarizeRows(group.rows, encodings)]));
}

/** Finds the row behind a point: the drawn one, else that of its category, else the one at its place. */
export function createMarkRowResolver(job: EncodingJob): RowResolver {
  const names = getAxisCategories(job);
  const summaries = summariesOf(job);
  return (mark) => {
    const row = job.rowOf(mark);
    if (row === undefined) {
      const { sourceIndexes } = recordOf(mark.data);
      return (Array.isArray(sourceIndexes) && job.summaryOf?.(sourceIndexes)) || {};
    }
    const drawn = job.drawn?.[row];
    if (drawn) return drawn;
    const name = isRecord(mark.data) ? mark.data.name : undefined;
    const candidates = [name, names[mark.dataIndex]];
    const known = candidates.find((candidate) => candidate !== undefined && summaries.has(String(candidate)));
    return summaries.get(String(known)) ?? rowAt(job, mark.dataIndex);
  };
}

export const rowAt = ({ drawn, rows }: EncodingJob, index: number): Row =>
  drawn?.[index] ?? rows[index] ?? rows[0] ?? {};

/** Decorates the points of the series, of all unless some are named, and notes which measure they show. */
export function decorateExistingSeries(
  job: EncodingJob,
  targets = seriesOf(job),
  resolve = createMarkRowResolver(job),
): void {
  const { chartOptions, context, measures, drawnValue } = job;
  const all = seriesOf(job);
  targets.forEach((series, position) => {
    if (!series.data) return;
    // Series by the values of a dimension share the one measure.
    const measureIndex = measures.length === 1 ? 0 : getSeriesMeasureIndex(series, position, targets, measures);
    const measure = measures[measureIndex];
    const data = marksOf(series, all.indexOf(series)).map((mark) => ({
      ...decoratePoint(mark.data, resolve(mark), context),
      ...(measure && {
        __visualEncodingMeasureField: measure,
        __visualEncodingMeasureValue: drawnValue?.(measureIndex, job.rowOf(mark) ?? -1),
      }),
    }));
    change(chartOptions, series, { data, ...(measure && { __visualEncodingMeasureIndex: measureIndex }) });
    if (series.type === 'line' && context.sizeField) change(chartOptions, series, { showSymbol: true });
  });
}
