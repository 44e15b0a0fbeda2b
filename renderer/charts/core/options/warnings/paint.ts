import { isRecord, listOf, type PlainRecord } from '../../../../kernel/records';
import type { ItemStyleOption, LabelOption, SeriesOption } from '../../../../platform/drawing';
import { marksOf } from '../../base/mark';
import { themeManager } from '../../theme/ThemeManager';
import { getSeriesMeasureIndex } from '../encodings/fields';
import { withStyle } from '../styles';
import type { OptionTarget } from '../target';
import { labelSplice, plainTemplate, richPart, templateValues } from '../templates';
import type { WarningEntry } from './summary';

/** The fields that a series shows, by their ids. Rules at a dimension count for all series. */
function shownBy({ dataHandler, definitions, chartOptions }: OptionTarget, series: SeriesOption, position: number) {
  const { bindMeasures, renderIndexs } = dataHandler;
  const { seriesShow } = definitions;
  const dimensions = renderIndexs.map(({ uuid }) => uuid);
  const measures = bindMeasures.map(({ uuid }) => uuid);
  // The other series are grounds, rests and shares.
  if (typeof seriesShow === 'number') return seriesShow === position ? [...dimensions, ...measures.slice(0, 1)] : [];
  const isGrouped = renderIndexs.length > 1 && measures.length === 1;
  if (seriesShow === 'all' || isGrouped) return [...dimensions, ...measures];
  const all = listOf<SeriesOption>(chartOptions.series);
  const measure = measures[getSeriesMeasureIndex(series, position, all, bindMeasures)];
  return measure ? [...dimensions, measure] : [];
}

/** The members of a point that change with a warning. */
type Mark = (point: PlainRecord, entry: WarningEntry, row: number, series: SeriesOption) => PlainRecord;

const SYMBOL_SIZE = 8;

/** Changes the points whose row a rule has found; of several rules the last one counts. The others stay as they were. */
function markPoints(widget: OptionTarget, found: Record<string, WarningEntry> | undefined, mark: Mark): void {
  const rules = Object.values(found ?? {}).map((entry) => ({ entry, rows: new Set(entry.seriesDataIndex) }));
  if (rules.length === 0) return;
  listOf<SeriesOption>(widget.chartOptions.series).forEach((series, position) => {
    if (!series.data) return;
    const fields = shownBy(widget, series, position);
    const own = rules.filter(({ entry }) => fields.includes(entry.warnitem.uuid));
    if (own.length === 0) return;
    const isLine = series.type === 'line';
    series.data = marksOf(series, position).map((point) => {
      const row = widget.rowOf(point);
      const rule = row === undefined ? undefined : own.findLast(({ rows }) => rows.has(row));
      if (row === undefined || !rule) return point.data;
      const marked = isRecord(point.data) ? point.data : { value: point.data };
      return { ...marked, ...(isLine && { symbolSize: SYMBOL_SIZE }), ...mark(marked, rule.entry, row, series) };
    });
    // A line without symbols shows those of the warned points alone.
    if (isLine && series.showSymbol === false) Object.assign(series, { showSymbol: true, symbolSize: 0 });
    if (isLine) series.showAllSymbol = true;
  });
}

/** Paints the points in the colours of their rules. */
export function warnColor(widget: OptionTarget, found: Record<string, WarningEntry> | undefined): void {
  markPoints(widget, found, (point, { warnitem }) => ({
    itemStyle: withStyle(point.itemStyle as ItemStyleOption | undefined, { color: warnitem.styleEffect?.color }),
  }));
}

/** Writes the texts of the rules at the points. */
export function warnLabel(widget: OptionTarget, found: Record<string, WarningEntry> | undefined): void {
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
