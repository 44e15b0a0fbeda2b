import { isRecord, listOf, mergeRecords } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { OptionTarget } from './target';

const FADED = 0.3;
const FAINT = { itemStyle: { opacity: FADED } };
/** Kinds of series whose marks keep their colour elsewhere. */
const FAINT_MARKS: Readonly<Record<string, Readonly<Record<string, object>>>> = {
  parallel: { lineStyle: { opacity: FADED } },
  treemap: { itemStyle: { colorAlpha: FADED } },
};

/** The point of a line until the pointer is there. */
const UNSEEN = { itemStyle: { opacity: 0 }, emphasis: { itemStyle: { opacity: 1 } } };
/** Of more points each one can't be found. */
const MOST_PRESSED = 1000;

/** The rows that have the chosen values; none where their fields aren't drawn. */
function chosenRows({ linkedValues = [], dataHandler }: OptionTarget): ReadonlySet<number> {
  const known = dataHandler.renderIndexs.flatMap(({ name, uuid }) => {
    const own = linkedValues.find((one) => one.name === name);
    return own ? { value: String(own.value), values: dataHandler.getDataByColumn(uuid) } : [];
  });
  const isChosen = (row: number) => known.every(({ value, values }) => String(values[row]) === value);
  const count = known[0]?.values.length ?? 0;
  return new Set([...Array(count).keys()].filter(isChosen));
}

/** Lets the marks stand out that a reader has chosen for linked widgets. */
export function markChosen(widget: OptionTarget): void {
  const rows = chosenRows(widget);
  if (rows.size === 0) return;
  const { chartOptions } = widget;
  const mark = (series: SeriesOption, seriesIndex: number): SeriesOption => {
    const partsOf = (point: unknown): unknown[] => (isRecord(point) ? listOf(point.children) : []);
    /** Nothing for marks that stand for no row. One that holds others is chosen with them. */
    const isChosen = (point: unknown, dataIndex: number): boolean | undefined => {
      const parts = partsOf(point).map(isChosen);
      if (parts.length > 0) return parts.find(Boolean) ?? parts.find((part) => part !== undefined);
      const row = widget.rowOf({ seriesIndex, seriesName: series.name, dataIndex, data: point });
      return row === undefined ? undefined : rows.has(row);
    };
    const { type = '', data = [], silent, label } = series;
    // Words with a style of their own would not be drawn.
    const isFixed = silent || type === 'wordCloud';
    if (isFixed || !data.some((point, place) => isChosen(point, place) !== undefined)) return series;
    const hasLabels = label?.show || data.some((point) => isRecord(point) && point.label);
    if (type === 'line' && !hasLabels) {
      // A line stays whole, with a single point on it. The others can still be pressed.
      const hidden = data.length > MOST_PRESSED ? { symbol: 'none' } : UNSEEN;
      const point = (own: unknown, place: number) => ({
        ...(isRecord(own) ? own : { value: own }),
        ...(isChosen(own, place) ? { symbol: 'circle', symbolSize: 12 } : hidden),
      });
      return { ...series, data: data.map(point), showSymbol: true, showAllSymbol: true };
    }
    const fade = (point: unknown, place: number): unknown => {
      const parts = partsOf(point);
      const whole = parts.length > 0 ? { ...(point as object), children: parts.map(fade) } : point;
      if (isChosen(point, place) !== false) return whole;
      return mergeRecords(isRecord(whole) ? whole : { value: whole }, FAINT_MARKS[type] ?? FAINT);
    };
    return { ...series, data: data.map(fade) };
  };
  chartOptions.series = listOf<SeriesOption>(chartOptions.series).map(mark);
}
