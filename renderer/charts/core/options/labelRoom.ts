import { LETTERS, writeDecimals } from '../../../kernel/numberFormat';
import { roundTo } from '../../../kernel/numbers';
import { isRecord, listOf } from '../../../kernel/records';
import type { AxisOption, LabelOption, PlacedBar, PointEvent, SeriesOption } from '../../../platform/drawing';
import { chartshow } from '../base/chartshow';
import { themeManager } from '../theme/ThemeManager';
import { lengthOf } from './categoryLabels';
import { measureOfSeries } from './series';
import type { OptionTarget } from './target';

interface PlacedLabel {
  seriesIndex?: number;
  dataIndex?: number;
  /** The mark that the label belongs to, which may still be growing. */
  rect: DOMRect;
  labelRect: DOMRect;
}

/** The library can't leave out a label once it knows its place, but put it where nobody sees it. */
export const AWAY = { x: -9999, labelLinePoints: [0, 1, 2].map(() => [-9999, 0]) };

/** Of what its mark is too small for: a name over others would be taken for theirs. */
export const withinMark = ({ rect, labelRect }: PlacedLabel): object =>
  labelRect.width > rect.width || labelRect.height > rect.height ? AWAY : { hideOverlap: true };

const isShown = (label: LabelOption | undefined) => label?.show || label?.normal?.show;

const hasOwnLabel = (point: unknown) => isRecord(point) && isShown(point.label as LabelOption | undefined);

/** Kinds whose labels stand at their marks, and would cover each other. */
const POINTS = ['scatter', 'effectScatter'];
const CROWDED = ['bar', 'pictorialBar', 'line', ...POINTS];

/**
 * Of labels that would cover each other, or a bar beside their own, some are left out, unless the author wants all of
 * them. Those of single points, such as warnings, always show. A label wider than its bar would run into the texts of the
 * value axis: it moves into the plot instead.
 */
export function layOutLabels(target: OptionTarget): void {
  const { chartOptions, extensions } = target;
  const hideOverlap = !extensions.labelStyle?.showAll;
  const isTurned = listOf<AxisOption>(chartOptions.yAxis)[0]?.type === 'category';
  const keepsOffAxis = !isTurned && listOf(chartOptions.grid).length <= 1;
  listOf<SeriesOption>(chartOptions.series).forEach((series, position) => {
    const { type = '', label, data = [], labelLayout } = series;
    if (!CROWDED.includes(type) || !(isShown(label) || data.some(hasOwnLabel))) return;
    series.label = withRim(label, type === 'bar' ? 'inside' : 'top');
    // Of many points the library leaves out some, with their labels.
    if (type === 'line' && !hideOverlap) series.showAllSymbol = true;
    if (typeof labelLayout === 'function') return;
    const layout: { hideOverlap: boolean } = { hideOverlap, ...(labelLayout as object | undefined) };
    const isLevelBar = type === 'bar' && isTurned && !series.stack && isInsideInItsColour(label);
    const isUprightBar = type === 'bar' && !isTurned && Boolean(chartOptions.xAxis);
    if (isUprightBar && layout.hideOverlap) series.label = fitText(target, series.label, position);
    series.labelLayout = (placed: PlacedLabel) => {
      const { dataIndex = -1, rect, labelRect } = placed;
      const isOwn = hasOwnLabel(data[dataIndex]);
      if (isUprightBar && layout.hideOverlap && !isOwn && coversBars(target, placed, label?.position)) return AWAY;
      const own = isOwn ? { ...layout, hideOverlap: false } : layout;
      if (isLevelBar) return { ...own, ...beyondBar(target, placed) };
      if (POINTS.includes(type)) return { ...own, dx: stepInside(target, placed) };
      const plot = type === 'bar' && keepsOffAxis ? target.plotRect() : undefined;
      const left = rect.x + (rect.width - labelRect.width) / 2;
      return plot ? { ...own, dx: Math.max(0, plot.x - left) } : own;
    };
  });
}

/** Whether a label stands within its mark and has a colour that suits its place, wherever that is. */
const isInsideInItsColour = ({ position, color }: LabelOption = {}) =>
  /^inside/.test(String(position)) && (color === undefined || color === 'inherit');

const GAP = 4;

/** The place of a label that its level bar is too short for. */
function beyondBar(target: OptionTarget, placed: PlacedLabel): object | undefined {
  const bar = barOf(target.barsAround(placed.dataIndex ?? -1), placed);
  if (!bar || placed.labelRect.width + 2 * GAP <= bar.rect.width) return undefined;
  const { x, y, width, height } = bar.rect;
  return {
    x: bar.isToLeft ? x - GAP : x + width + GAP,
    y: y + height / 2,
    align: bar.isToLeft ? 'right' : 'left',
    verticalAlign: 'middle',
  };
}

const barOf = (bars: readonly PlacedBar[], { seriesIndex, dataIndex }: PlacedLabel) =>
  bars.find((bar) => bar.seriesIndex === seriesIndex && bar.dataIndex === dataIndex);

/** How far a label moves that would end beyond the widget: to the other side of its point. */
function stepInside({ size }: OptionTarget, { rect, labelRect }: PlacedLabel): number {
  const gap = labelRect.x - rect.x - rect.width;
  const isCut = gap >= 0 && labelRect.x + labelRect.width > size.width;
  return isCut ? -(labelRect.width + rect.width + 2 * gap) : 0;
}

/** Labels beside their marks have a rim in the colour of the ground, so that lines may cross them. */
function withRim(label: LabelOption = {}, usual: string): LabelOption {
  if (/^(inside|center)/.test(String(label.position ?? usual))) return label;
  return { textBorderColor: themeManager.tokens.surfaceBg, textBorderWidth: 2, ...label };
}

const middleOf = ({ x, width }: PlacedBar['rect']) => x + width / 2;

/** Whether a label lies over a bar that stands beside its own. */
function coversBars(target: OptionTarget, placed: PlacedLabel, position: unknown): boolean {
  const { dataIndex = -1, rect, labelRect } = placed;
  if (labelRect.width <= rect.width) return false;
  const bars = target.barsAround(dataIndex);
  const own = barOf(bars, placed)?.rect;
  if (!own) return false;
  const edgeOf = ({ y, height }: PlacedBar['rect']) =>
    /top/i.test(String(position)) ? y : /bottom/i.test(String(position)) ? y + height : y + height / 2;
  const top = labelRect.y + edgeOf(own) - edgeOf(rect);
  const left = middleOf(own) - labelRect.width / 2;
  return bars.some(({ rect: other }) => {
    const isBeside = Math.abs(middleOf(other) - middleOf(own)) > 1;
    const isWithin = other.x < left + labelRect.width && other.x + other.width > left;
    return isBeside && isWithin && other.y < top + labelRect.height && other.y + other.height > top;
  });
}

/** From the middle of one bar of a series to that of the next one beside it: a bar with its gap. */
function roomOfBar(target: OptionTarget, position: number): number {
  const bars = target.barsAround(0);
  const own = bars.find(({ seriesIndex }) => seriesIndex === position);
  if (!own) return Number.POSITIVE_INFINITY;
  const distances = bars.map(({ rect }) => Math.abs(middleOf(rect) - middleOf(own.rect)));
  return Math.min(...distances.filter((distance) => distance > 1));
}

/** The units in which readers take in large numbers at a glance. */
const largeUnits = () =>
  chartshow.getLang() === 'en'
    ? LETTERS.slice(1)
    : [
        { text: chartshow.t('wan'), size: 1e4 },
        { text: chartshow.t('yi2'), size: 1e8 },
      ];

/** A number in the largest unit that it reaches, with as many digits as are read at a glance, or as have room. */
function shortNumber(value: number, hasRoom: (text: string) => boolean): string {
  const { text, size } = largeUnits().findLast((unit) => Math.abs(value) >= unit.size)!;
  const count = roundTo(value / size, 6);
  const [exact, rounded] = [1, 0].map((places) => writeDecimals(count, places) + text);
  return Math.abs(count) < 10 || (Math.abs(count) < 100 && hasRoom(exact!)) ? exact! : rounded!;
}

/** Writes the value of a bar shorter where it is wider than the bar and its gap. */
function fitText(target: OptionTarget, label: LabelOption, position: number): LabelOption {
  const { formatter, normal } = label;
  if (typeof formatter === 'string' || normal) return label;
  const { dataHandler } = target;
  const measure = measureOfSeries(target, position) ?? dataHandler.bindMeasures[0];
  const size = Number.parseFloat(String(label.fontSize)) || themeManager.tokens.chartTextSize;
  // All labels of a series are written in one go, and its bars are equally wide.
  let room: number | undefined;
  const roomNow = () => {
    if (room === undefined) queueMicrotask(() => (room = undefined));
    room ??= roomOfBar(target, position);
    return room;
  };
  return {
    ...label,
    formatter: (point: PointEvent) => {
      const value = listOf(point.value).at(-1);
      const text = String((typeof formatter === 'function' ? formatter(point) : value) ?? '');
      const hasRoom = (one: string) => Math.max(...one.split('\n').map(lengthOf)) * size <= roomNow();
      if (typeof value !== 'number' || hasRoom(text)) return text;
      // A fall is drawn by its length, and written with its sign.
      const written = [value, -value].find((one) =>
        [one, measure && dataHandler.formatValue(measure, one)].map(String).includes(text),
      );
      const isLarge = written !== undefined && Math.abs(written) >= largeUnits()[0]!.size;
      return isLarge ? shortNumber(written, hasRoom) : text;
    },
  };
}
