import { isRecord, listOf, type PlainRecord } from '../../../../kernel/records';
import type { AxisOption, ItemStyleOption, LabelOption, SeriesOption } from '../../../../platform/drawing';
import type { LMChart } from '../../LMChart';
import { themeManager } from '../../theme/ThemeManager';
import { getSeriesMeasureIndex } from '../encodings/fields';
import { withStyle } from '../styles';
import { labelSplice, plainTemplate, richPart, templateValues } from '../templates';
import type { WarningEntry } from './summary';

/** Kinds whose marks show several measures at once: any of these may warn of them. */
const POINTS = ['ScatterPoint', 'Bubble'];

/** Kinds that show their one measure with a single series; the others are grounds, rests and shares. */
const SHOWN_SERIES: Readonly<Record<string, number>> = {
  Pie: 0,
  RosePie: 0,
  Funnel: 0,
  PictorialBar: 0,
  Pareto: 0,
  ProgressBar: 0,
  FallBar: 1,
};

type RowOf = (point: unknown, index: number) => number;

/** A point that was sorted or merged says which row it stands for. */
const rowOfPoint: RowOf = (point, index) =>
  isRecord(point) && point.sourceIndex !== undefined ? Number(point.sourceIndex ?? -1) : index;

/** In grouped charts a series is a value of the inner dimension, and the category one of the outer. */
function groupedRow({ dataHandler, chartOptions }: LMChart, { name }: SeriesOption): RowOf {
  const shown = dataHandler.renderIndexs.map(({ uuid }) => dataHandler.getFormatDataByColumn(uuid).map(String));
  const [outer = [], inner = []] = shown;
  const axes = [...listOf<AxisOption>(chartOptions.xAxis), ...listOf<AxisOption>(chartOptions.yAxis)];
  const categories = axes.find(({ type, data }) => type === 'category' && data)?.data ?? [];
  return (point, index) => {
    const category = String((isRecord(point) && point.name) || categories[index]);
    return outer.findIndex((value, row) => value === category && inner[row] === name);
  };
}

/** The fields that a series shows, by their ids, and the rows of its points. Rules at a dimension count for all series. */
function shownBy(widget: LMChart, series: SeriesOption, position: number): { fields: string[]; rowOf: RowOf } {
  const { dataHandler, definitions, chartOptions } = widget;
  const { bindMeasures, renderIndexs } = dataHandler;
  const dimensions = renderIndexs.map(({ uuid }) => uuid);
  const measures = bindMeasures.map(({ uuid }) => uuid);
  const single = SHOWN_SERIES[definitions.type];
  if (single !== undefined && single !== position) return { fields: [], rowOf: rowOfPoint };
  if (single !== undefined || POINTS.includes(definitions.type)) {
    return { fields: [...dimensions, ...measures], rowOf: rowOfPoint };
  }
  const isGrouped = renderIndexs.length > 1 && bindMeasures.length === 1;
  if (isGrouped) return { fields: [...dimensions, ...measures], rowOf: groupedRow(widget, series) };
  const all = listOf<SeriesOption>(chartOptions.series);
  const measure = measures[getSeriesMeasureIndex(series, position, all, bindMeasures)];
  return { fields: measure ? [...dimensions, measure] : [], rowOf: rowOfPoint };
}

/** The members of a point that change with a warning. */
type Mark = (point: PlainRecord, entry: WarningEntry, row: number, series: SeriesOption) => PlainRecord;

const SYMBOL_SIZE = 8;

/** Changes the points whose row a rule has found; of several rules the last one counts. The others stay as they were. */
function markPoints(widget: LMChart, found: Record<string, WarningEntry> | undefined, mark: Mark): void {
  const rules = Object.values(found ?? {}).map((entry) => ({ entry, rows: new Set(entry.seriesDataIndex) }));
  if (rules.length === 0) return;
  listOf<SeriesOption>(widget.chartOptions.series).forEach((series, position) => {
    if (!series.data) return;
    const { fields, rowOf } = shownBy(widget, series, position);
    const own = rules.filter(({ entry }) => fields.includes(entry.warnitem.uuid));
    if (own.length === 0) return;
    const isLine = series.type === 'line';
    series.data = series.data.map((point, index) => {
      const row = rowOf(point, index);
      const rule = own.findLast(({ rows }) => rows.has(row));
      if (!rule) return point;
      const marked = isRecord(point) ? point : { value: point };
      return { ...marked, ...(isLine && { symbolSize: SYMBOL_SIZE }), ...mark(marked, rule.entry, row, series) };
    });
    // A line without symbols shows those of the warned points alone.
    if (isLine && series.showSymbol === false) Object.assign(series, { showSymbol: true, symbolSize: 0 });
    if (isLine) series.showAllSymbol = true;
  });
}

/** Paints the points in the colours of their rules. */
export function warnColor(widget: LMChart, found: Record<string, WarningEntry> | undefined): void {
  markPoints(widget, found, (point, { warnitem }) => ({
    itemStyle: withStyle(point.itemStyle as ItemStyleOption | undefined, { color: warnitem.styleEffect?.color }),
  }));
}

/** Writes the texts of the rules at the points. */
export function warnLabel(widget: LMChart, found: Record<string, WarningEntry> | undefined): void {
  const { dataHandler } = widget;
  const rich = { A: { color: themeManager.tokens.errorColor, fontWeight: 'bold' } };
  markPoints(widget, found, (point, { warnitem }, row, series) => {
    const txt = plainTemplate(warnitem.styleEffect?.label ?? '');
    const text = labelSplice({ txt, data: templateValues(txt, dataHandler), index: row });
    const label: LabelOption = { show: true, formatter: text && `{A|${richPart(text)}}`, rich };
    // Inside a bar most colours of texts can't be read.
    if (series.type === 'bar' && !series.label?.position) label.position = 'outside';
    return { label: withStyle(point.label as LabelOption | undefined, label) };
  });
}
