import type { ChartOption, SeriesOption } from '../contracts/chartOption';
import { listOf } from '../kernel/records';

/** Bars as the library has laid them out. */
interface Bars {
  subType: string;
  coordinateSystem?: { type: string; getBaseAxis(): { getExtent(): [start: number, end: number] } };
  getData(): { count(): number; getItemModel(bar: number): { option: { label?: unknown } } };
}

/** Of more parts, or series, nobody finds one by its name. Fewer cost no time, however small the drawing is. */
const MOST_NAMED = 1000;

/** Stacks have two more, for all members that are too small to have one. */
const MOST_SERIES = MOST_NAMED + 2;

const KINDS = ['bar', 'pictorialBar'];
/** Of more bars in one pixel nobody can tell to which of them a text belongs. */
const MOST_IN_PIXEL = 2;

/** The library copies the settings of the series to the bar under the pointer. */
const UNLABELLED = { label: { show: false }, emphasis: { label: { show: false } } };

/**
 * Leaves out the labels of very many bars: to look for room for a hundred thousand halts the page for seconds. Those of
 * single bars, such as warnings, stay. It is asked anew at each zoom, which so brings the others back.
 */
export function limitBarLabels(model: { eachSeries(visit: (series: Bars) => void): void }): void {
  model.eachSeries((series) => {
    const { subType, coordinateSystem } = series;
    if (!KINDS.includes(subType) || coordinateSystem?.type !== 'cartesian2d') return;
    const [start, end] = coordinateSystem.getBaseAxis().getExtent();
    const bars = series.getData();
    if (bars.count() <= Math.max(MOST_NAMED, Math.abs(end - start) * MOST_IN_PIXEL)) return;
    const settingsOf = bars.getItemModel.bind(bars);
    bars.getItemModel = (bar) => {
      const settings = settingsOf(bar);
      if (!settings.option?.label) settings.option = { ...settings.option, ...UNLABELLED };
      return settings;
    };
  });
}

const WITH_PARTS = ['pie', 'funnel'];
/** Of a slice, in degrees, to be found nevertheless: the largest of 20,000 customers may have a third of the pie. */
const LEAST_ANGLE = 3;

/** Of the points of a river, many belong to one stream. */
const partsOf = ({ type = '', data = [] }: SeriesOption): number =>
  type === 'themeRiver'
    ? new Set(data.map((point) => listOf(point)[2])).size
    : WITH_PARTS.includes(type)
      ? data.length
      : 0;

const hasTooMany = (series: SeriesOption) => partsOf(series) > MOST_NAMED;

const withoutLabels = (series: SeriesOption): SeriesOption =>
  series.type === 'pie'
    ? { ...series, minShowLabelAngle: LEAST_ANGLE }
    : { ...series, ...UNLABELLED, labelLine: { show: false }, labelLayout: undefined };

/**
 * Leaves out the labels and the legend of very many parts, whose names the library looks for one by one: those of 20,000
 * halt the page for ten seconds, and of 100,000 for minutes. Large slices keep their labels, and tooltips tell the others.
 */
export function withoutLostNames(option: ChartOption): ChartOption {
  const all = listOf<SeriesOption>(option.series);
  const isCrowded = all.length > MOST_SERIES;
  if (!isCrowded && !all.some(hasTooMany)) return option;
  const series = all.map((one) => (isCrowded || hasTooMany(one) ? withoutLabels(one) : one));
  return { ...option, series, legend: undefined };
}
