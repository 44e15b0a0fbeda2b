import { isAbsent, isGiven, isRecord, listOf, mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import type { AxisOption, LegendOption, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../base/html';
import { themeManager } from '../theme/ThemeManager';
import { lengthOf, shorten } from './categoryLabels';
import type { OptionTarget } from './target';

/** The designer writes 0 where no distance is meant. */
const isDistance = (value: unknown) => isGiven(value) && value !== 0 && value !== '0';

interface LegendSettings extends LegendOption {
  left?: unknown;
  top?: unknown;
  right?: unknown;
  bottom?: unknown;
  /** The side, or the position, that the legend is anchored to, and its distance from there. */
  OffsetStartX?: unknown;
  OffsetStartY?: unknown;
  leftDistance?: unknown;
  topDistance?: unknown;
}

interface Direction {
  start: 'left' | 'top';
  end: 'right' | 'bottom';
  anchor: 'OffsetStartX' | 'OffsetStartY';
  distance: 'leftDistance' | 'topDistance';
}

const DIRECTIONS: Direction[] = [
  { start: 'left', end: 'right', anchor: 'OffsetStartX', distance: 'leftDistance' },
  { start: 'top', end: 'bottom', anchor: 'OffsetStartY', distance: 'topDistance' },
];

/** Turns anchors and distances into the members that the drawing library knows. */
export function applyLegendPosition(
  legend: LegendSettings | null | undefined,
  settings: LegendSettings | null | undefined,
): void {
  if (!legend || !settings) return;
  const given = { ...settings };
  for (const { start, end, anchor, distance } of DIRECTIONS) {
    const side = [given[anchor], given[start]].find((side) => !isAbsent(side)) ?? (!isAbsent(given[end]) ? end : start);
    for (const key of [start, end, anchor, distance]) delete legend[key];
    if (isDistance(given[distance])) legend[side === end ? end : start] = given[distance];
    else if (!isAbsent(given[anchor]) || !isAbsent(given[start]) || isAbsent(given[end])) legend[start] = side;
    else legend[end] = given[end];
  }
}

/** Lays legend settings over others. A side that they name takes the place of the opposite one, too. */
export function mergeLegend(own: unknown, settings: unknown): unknown {
  if (!isRecord(own) || !isRecord(settings)) return mergeRecords(own, settings);
  const free = { ...own };
  for (const { start, end, anchor } of DIRECTIONS) {
    const sides = [start, end, anchor];
    if (sides.some((side) => !isAbsent(settings[side]))) for (const side of sides) delete free[side];
  }
  return mergeRecords(free, settings);
}

export const normalizeLegendPosition = (legend: LegendSettings): void => applyLegendPosition(legend, legend);

/** What a legend takes, in pixels: a line of entries, and beside a name its icon. */
const LINE = 40;
const BESIDE_NAME = 44;
const LETTER = 12;
const WIDEST = 160;
const LEAST_LETTERS = 4;
/** What the labels over the highest marks take. */
const ABOVE = 20;

/** What the buttons that turn the pages of a legend take. */
const PAGER = 60;

/** The library cuts what pages of a legend show to the height of a line, which is too low for Chinese letters. */
const LINE_HEIGHT = 1.4;

type TextLegend = LegendOption & { textStyle?: PlainRecord };

const fontSizeOf = ({ textStyle }: TextLegend) => Number(textStyle?.fontSize) || LETTER;

/** Entries beyond the first line, or column, come with a press: they would lie over the drawing. */
export function pageLegends({ chartOptions }: OptionTarget): void {
  for (const legend of listOf<TextLegend>(chartOptions.legend)) {
    legend.type ??= 'scroll';
    legend.textStyle = { lineHeight: Math.round(fontSizeOf(legend) * LINE_HEIGHT), ...legend.textStyle };
  }
}

/** Long names end early, so that none lies over the drawing. The whole name shows when it is pointed at. */
export function shortenLegends(target: OptionTarget): void {
  for (const legend of listOf<TextLegend>(target.chartOptions.legend)) {
    if (legend.formatter) continue;
    const size = fontSizeOf(legend);
    // Asked for at every layout, so that the names follow the size of the widget.
    const shown = (name: string) => {
      const width = legend.orient === 'vertical' ? WIDEST : target.size.width - PAGER;
      return shorten(name, Math.max(LEAST_LETTERS, (width - BESIDE_NAME) / size));
    };
    const formatter = ({ name }: { name: string }) => (shown(name) === name ? '' : escapeHtml(name));
    Object.assign(legend, { formatter: shown, tooltip: { show: true, formatter } });
  }
}

export const isAtBottom = ({ top, bottom }: LegendSettings) => top === 'bottom' || !isAbsent(bottom);

const widthFor = (names: readonly unknown[]) =>
  Math.min(Math.max(0, ...names.map((name) => lengthOf(String(name ?? '')))) * LETTER + BESIDE_NAME, WIDEST);

/** From the edge, where that is given in pixels. */
const offsetOf = ({ left, right }: LegendSettings) => Number(right ?? left) || 0;

const sideOf = ({ left, right }: LegendSettings) => (left === 'right' || !isAbsent(right) ? 'right' : 'left');

/** What a funnel leaves on its other side, of the width of the widget. */
const BESIDE_FUNNEL = 0.13;

/** Pies and funnels stand beside a legend that names their parts, unless their author has placed them. */
function fitParts({ chartOptions: { legend, series }, extensions, size }: OptionTarget): void {
  const upright = listOf<LegendSettings>(legend).find(({ show, orient }) => show !== false && orient === 'vertical');
  if (!upright) return;
  const placed = recordOf(recordOf(extensions?.chartStyle).series);
  for (const one of listOf<SeriesOption>(series)) {
    const room = offsetOf(upright) + widthFor((one.data ?? []).map((part) => isRecord(part) && part.name));
    if (one.type === 'pie' && listOf(one.center)[0] === '50%') one[sideOf(upright)] = room;
    if (one.type !== 'funnel' || 'left' in placed || 'width' in placed) continue;
    const other = size.width * BESIDE_FUNNEL;
    Object.assign(one, {
      left: sideOf(upright) === 'left' ? room : other,
      width: Math.max(0, size.width - room - other),
    });
  }
}

/** Gives the drawing the room that its legend leaves, where the author left a margin open, or as the theme has it. */
export function fitLegends(target: OptionTarget): void {
  const { chartOptions } = target;
  fitParts(target);
  const [grid = {}, ...otherGrids] = listOf<PlainRecord>(chartOptions.grid);
  if (!chartOptions.xAxis || otherGrids.length > 0) return;
  const width = widthFor(listOf<SeriesOption>(chartOptions.series).map(({ name }) => name));
  const margins: PlainRecord = listOf<AxisOption>(chartOptions.yAxis).some(({ name }) => name) ? {} : { top: ABOVE };
  for (const legend of listOf<LegendSettings>(chartOptions.legend)) {
    const { show, orient } = legend;
    if (show === false) continue;
    if (orient === 'vertical') margins[sideOf(legend)] = offsetOf(legend) + width;
    else if (isAtBottom(legend)) margins.bottom = LINE;
    else delete margins.top;
  }
  const { gridTop: top, gridBottom: bottom, gridLeft: left, gridRight: right } = themeManager.tokens;
  const themed: PlainRecord = { top, bottom, left, right };
  const chosen = Object.entries(grid).filter(([key, value]) => value !== themed[key]);
  chartOptions.grid = { ...grid, ...margins, ...Object.fromEntries(chosen) };
}
