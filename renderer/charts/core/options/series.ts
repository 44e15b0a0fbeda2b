import { deepCopy, isMissing, isRecord, listOf, recordOf } from '../../../kernel/records';
import type { ChartOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import type { BoundField, DataBinding } from '../../contracts';
import { getColumnName } from '../base/texts';
import { reNameAggColumns } from '../data/columns';
import type { DataHandler } from '../data/DataHandler';
import type { OptionTarget } from './target';

/** Cuts the values of a chart to what its data limit leaves. */
export type ValueFilter = (values: readonly unknown[]) => unknown[] | undefined;

const STYLES = ['itemStyle', 'lineStyle', 'areaStyle', 'normal'];

/** What other series can have of the look of one: all but its name and its colour, by which it is known. */
export function sharedLook(series: unknown): SeriesOption {
  const { name: _name, id: _id, color: _color, ...shared } = recordOf(series);
  return Object.fromEntries(
    Object.entries(shared).map(([key, value]) => [key, STYLES.includes(key) ? sharedLook(value) : value]),
  );
}

/** One series for each bound measure, at most `maxColumns` of them; null and 0 are no limit. They are put into the option too. */
export function createSeriesData(
  dataConfig: DataBinding,
  chartOptions: ChartOption,
  dataHandler: DataHandler,
  maxColumns: number | null = 1000,
  filter?: ValueFilter,
): SeriesOption[] {
  const measures = reNameAggColumns(dataConfig.columns ?? []);
  const drawn = maxColumns ? measures.slice(0, maxColumns) : measures;
  const series = listOf<SeriesOption>(chartOptions.series);
  const built = drawn.map(({ uuid, newName }, position) => {
    const values = dataHandler.getDataByColumn(uuid);
    const own = series[position] ?? deepCopy(sharedLook(series[0]));
    // Saved settings of a series may leave its kind to the chart.
    return { type: 'bar', ...own, data: filter?.(values) ?? [...values], name: newName };
  });
  chartOptions.series = built;
  return built;
}

/** The measure whose values a series shows, where it shows one, with the format of these. */
export function measureOfSeries(
  { definitions: { seriesShow }, chartOptions, dataHandler }: OptionTarget,
  position: number,
): BoundField | undefined {
  const { bindMeasures } = dataHandler;
  const showsAll = listOf(chartOptions.series).length === bindMeasures.length;
  const place = typeof seriesShow !== 'number' ? (showsAll ? position : -1) : position === seriesShow ? 0 : -1;
  const measure = bindMeasures[place];
  return measure && dataHandler.shownField(measure);
}

const isGap = (point: unknown): boolean =>
  isRecord(point) ? isGap(point.value) : point === '-' || Number.isNaN(point) || isMissing(point);

/** So many dots are drawn for one that would be lost without them. */
const DOTS = 500;

/** Where points are dense, the library leaves out their dots. A point between two gaps has no line that would show it. */
export function showLonePoints({ chartOptions }: OptionTarget): void {
  for (const series of listOf<SeriesOption>(chartOptions.series)) {
    const { type, data = [], connectNulls, showAllSymbol } = series;
    if (type !== 'line' || connectNulls || showAllSymbol !== undefined) continue;
    const gaps = data.map(isGap);
    const lone = gaps.filter((isEmpty, at) => !isEmpty && gaps[at - 1] !== false && gaps[at + 1] !== false).length;
    if (lone * DOTS >= data.length && lone > 0) series.showAllSymbol = true;
  }
}

interface SeriesRequest {
  chartOptions: ChartOption;
  columns: readonly (BoundField & { newName?: string })[];
}

/** One series for each column, made from a type's template. @public */
export function setSeries({ chartOptions, columns }: SeriesRequest, template: SeriesOption): SeriesOption[] {
  const series = columns.map((column) => ({ ...deepCopy(template), name: column.newName ?? getColumnName(column) }));
  chartOptions.series = series;
  return series;
}

/** What a tooltip or a label says of a point. */
export const getDisplayValue = ({ value }: Pick<PointEvent, 'value'>): unknown => value ?? '-';
