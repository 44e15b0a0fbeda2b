import { getGradientPercentColor } from '../../../kernel/colour/LmColor';
import { isRecord, listOf } from '../../../kernel/records';
import type { ChartOption, LabelOption, SeriesOption } from '../../../platform/drawing';
import { lengthOf } from '../../core/options/categoryLabels';
import { themeManager } from '../../core/theme/ThemeManager';

/** The value of a point, in whichever form it is. */
export function heightOf(point: unknown): number {
  const value = isRecord(point) ? point.value : point;
  return Number(Array.isArray(value) ? value[1] : value) || 0;
}

interface SolidLook {
  stack: boolean;
  /** In percent of a category. */
  barWidthPct?: number;
  barCategoryGap: number;
}

/** What the drawing library answers about the point that is drawn. */
interface DrawingApi {
  value(dimension: number): number;
  coord(point: number[]): [x: number, y: number];
  size(extent: number[]): [width: number, height: number];
  visual(key: 'color'): unknown;
  currentSeriesIndices(): number[];
}

/** As of other bars without a width of their own, in pixels. */
const WIDEST = 40;
const DEEPEST = 12;
/** In pixels. Of thinner bars nobody sees sides, or to which one a text belongs; there may be a hundred thousand. */
const THINNEST = 0.5;
/** How much of another colour the sides have, in percent. */
const SHADES = { top: ['#ffffff', 30], side: ['#000000', 25] } as const;

interface Stops {
  colorStops?: { color: string }[];
}

/** Of a gradient, the sides take the colour of its end. */
function shadeOf(colour: unknown, [other, percent]: readonly [string, number]): string {
  const own = typeof colour === 'string' ? colour : ((colour as Stops | null)?.colorStops?.at(-1)?.color ?? '#888888');
  const ends = [
    { percent: 0, color: own },
    { percent: 100, color: other },
  ];
  return String(getGradientPercentColor(ends, percent));
}

const polygon = (points: number[][], fill: unknown) => ({ type: 'polygon', shape: { points }, style: { fill } });

interface Labelled {
  dataIndex: number;
  seriesIndex: number;
  /** How far the top and the side reach beyond the front. */
  depth: number;
  /** In pixels, where a wider text would run into a taller bar beside its own. */
  room: number;
}

const BEHIND: readonly unknown[] = ['top', 'right'];

/** The label of a bar, which the library keeps apart from others as it does with its own. */
function labelOf({ label, name }: SeriesOption, point: unknown, { dataIndex, seriesIndex, depth, room }: Labelled) {
  const own: LabelOption = { ...label, ...(isRecord(point) ? (point.label as LabelOption) : {}) };
  if (!own.show) return {};
  const {
    formatter,
    position = 'top',
    distance,
    rotate,
    color,
    fontSize,
    fontFamily,
    fontWeight,
    fontStyle,
    rich,
  } = own;
  const value = heightOf(point);
  const event = { seriesIndex, seriesName: name, dataIndex, data: point, value };
  const text = String((typeof formatter === 'function' ? formatter(event) : value) ?? '');
  const { chartTextColor, textColorPrimary, surfaceBg, chartTextFamily, chartTextSize } = themeManager.tokens;
  const font = {
    fontSize: fontSize ?? chartTextSize,
    fontFamily: fontFamily ?? chartTextFamily,
    fontWeight,
    fontStyle,
  };
  if (lengthOf(text) * Number.parseFloat(String(font.fontSize)) > room) return {};
  const ink = { fill: color ?? chartTextColor ?? textColorPrimary, stroke: surfaceBg, lineWidth: 2 };
  return {
    textContent: { type: 'text', style: { text, ...ink, ...font, rich }, z2: 20 },
    textConfig: {
      position: position === 'outside' ? 'top' : position,
      distance: Number(distance ?? 5) + (BEHIND.includes(position) ? depth : 0),
      rotation: (Number(rotate ?? 0) * Math.PI) / 180,
    },
  };
}

/** Draws the bars of one series: a front, a top and a side in three shades of its colour. */
export function makeRenderItem(option: ChartOption, position: number, look: SolidLook) {
  const { stack, barWidthPct, barCategoryGap } = look;
  return ({ dataIndex }: { dataIndex: number }, api: DrawingApi) => {
    const [category, value] = [api.value(0), api.value(1)];
    const all = listOf<SeriesOption>(option.series);
    // The legend may have switched some off.
    const shown = api.currentSeriesIndices();
    const columns = stack ? 1 : shown.length;
    const band = api.size([1, 0])[0];
    const slot = barWidthPct ? (band * barWidthPct) / 100 : (band * (1 - barCategoryGap / 100)) / columns;
    const width = barWidthPct ? slot : Math.min(slot * 0.9, WIDEST);
    const step = Math.min(slot, width / 0.9);
    const depth = Math.min(width * 0.3, DEEPEST);

    const below = stack ? shown.filter((index) => index < position) : [];
    const base = below.reduce((sum, index) => sum + heightOf(all[index]?.data?.[dataIndex]), 0);
    const [middle, from] = api.coord([category, base]);
    const to = api.coord([category, base + value])[1];
    const left = middle + step * ((stack ? 0 : shown.indexOf(position)) - columns / 2) + (step - width) / 2;
    const [right, top, bottom] = [left + width - depth, Math.min(from, to), Math.max(from, to)];
    const colour = api.visual('color');
    const series = all[position] ?? {};
    const topOf = (index = -1) => Math.max(0, heightOf(all[index]?.data?.[dataIndex]));
    const place = shown.indexOf(position);
    const isLower = !stack && [place - 1, place + 1].some((beside) => topOf(shown[beside]) > topOf(position));
    const leavesOut = isLower && (series.labelLayout as { hideOverlap?: boolean } | undefined)?.hideOverlap;
    const room = leavesOut ? 2 * step - width : Number.POSITIVE_INFINITY;
    const front = polygon(
      [
        [left, top],
        [right, top],
        [right, bottom],
        [left, bottom],
      ],
      colour,
    );
    if (band < THINNEST) return front;
    return {
      type: 'group',
      children: [
        { ...front, ...labelOf(series, series.data?.[dataIndex], { dataIndex, seriesIndex: position, depth, room }) },
        polygon(
          [
            [left, top],
            [left + depth, top - depth],
            [right + depth, top - depth],
            [right, top],
          ],
          shadeOf(colour, SHADES.top),
        ),
        polygon(
          [
            [right, top],
            [right + depth, top - depth],
            [right + depth, bottom - depth],
            [right, bottom],
          ],
          shadeOf(colour, SHADES.side),
        ),
      ],
    };
  };
}
