import { getGradientPercentColor } from '../../../kernel/colour/LmColor';
import { isRecord, listOf, type PlainRecord } from '../../../kernel/records';
import { isTextOfKey } from '../base/texts';
import { themeManager } from '../theme/ThemeManager';
import { interpolateColor } from './gradients';
import type { OptionTarget } from './target';

interface ScaleColour {
  color: string;
  value?: number | string;
  isUse?: boolean;
}

/** A scale of colours from low to high values. */
export interface ColourScale {
  /** How many colours the scale has when it is cut into steps. */
  scaleNum: number;
  /**
   * The low end, the middle and the high end. The middle only counts when it is in use; an end in use has a value of its
   * own in place of the lowest or highest that is drawn.
   */
  list: ScaleColour[];
}

/** How values are coloured by their size, as the designer writes it. */
export interface RangeColours {
  /** The name of the kind: the author's own scale, or steps with a colour each. */
  type?: string;
  customColor?: ColourScale;
  rationColor?: { list?: ScaleColour[] };
  /** The author's own scale is cut into steps. */
  colorScale?: boolean;
  /** The colours of a ready-made gradient, which wins over all else. */
  colorGroup?: string[];
}

export interface Extent {
  min: number;
  max: number;
}

function colourAt([low, middle, high]: readonly ScaleColour[], { min, max }: Extent, value: number): string {
  const between = (from: ScaleColour, to: ScaleColour, start: number, end: number) =>
    interpolateColor(from.color, to.color, Math.min(Math.max((value - start) / (end - start || 1), 0), 1));
  if (!middle!.isUse) return between(low!, high!, min, max);
  const turn = Number(middle!.value);
  return value <= turn ? between(low!, middle!, min, turn) : between(middle!, high!, turn, max);
}

/** More than anybody tells apart: a mistyped number would hold the page up. */
const MOST_STEPS = 100;

/** The colours of the steps, from the lowest value to the highest. */
export function setCustomScalePanel({ scaleNum, list }: ColourScale, extent: Extent): string[] {
  const length = Math.min(scaleNum, MOST_STEPS);
  const step = (extent.max - extent.min) / length;
  return Array.from({ length }, (_, position) => {
    const isLast = position > 0 && position === length - 1;
    return colourAt(list, extent, isLast ? extent.max : extent.min + step * position);
  });
}

/** Steps with a colour each, by where they start. What lies below the first one belongs to it. */
function stepsOf(steps: readonly { color: string; value: number }[]): PlainRecord {
  const sorted = steps.toSorted((one, other) => one.value - other.value);
  const pieces = sorted.map(({ color, value }, position) => ({
    color,
    ...(position > 0 && { gte: value }),
    ...(position < sorted.length - 1 && { lt: sorted[position + 1]!.value }),
  }));
  return { type: 'piecewise', pieces };
}

/** A scale with a middle of its own is drawn from this many colours. */
const SMOOTH = 51;

function scaleOf({ customColor, colorScale }: RangeColours, drawn: Extent): PlainRecord {
  const { list = [], scaleNum = 0 } = customColor ?? {};
  const [low, middle, high] = list;
  if (!low || !middle || !high) return {};
  const extent = {
    min: low.isUse ? Number(low.value) : drawn.min,
    max: high.isUse ? Number(high.value) : drawn.max,
  };
  if (colorScale && scaleNum > 0) {
    const colours = setCustomScalePanel({ list, scaleNum }, extent);
    const step = (extent.max - extent.min) / colours.length;
    return stepsOf(colours.map((color, position) => ({ color, value: extent.min + step * position })));
  }
  const color = Array.from({ length: SMOOTH }, (_, position) =>
    colourAt(list, extent, extent.min + ((extent.max - extent.min) * position) / (SMOOTH - 1)),
  );
  return { ...rangeOf(extent), inRange: { color } };
}

const isRangeColours = (value: unknown): value is RangeColours =>
  isRecord(value) && ['customColor', 'rationColor', 'colorGroup'].some((key) => key in value);

/** The members of a scale of the drawing library that the author's colouring sets. */
function rangeColoursOf(colours: RangeColours, extent: Extent): PlainRecord {
  const { type, colorGroup, rationColor } = colours;
  if (colorGroup?.length) return { inRange: { color: colorGroup } };
  if (!isTextOfKey(type, 'dingliang')) return scaleOf(colours, extent);
  const steps = (rationColor?.list ?? []).filter(({ isUse }) => isUse !== false);
  return steps.length > 0 ? stepsOf(steps.map(({ color, value }) => ({ color, value: Number(value) }))) : {};
}

/** The smallest and the largest number, found one by one: a list may be too long to hand it over in one call. */
export function extentOf(values: readonly unknown[]): Extent | undefined {
  let [min, max] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const value of values) {
    const number = value === null || value === '' ? Number.NaN : Number(value);
    if (!Number.isFinite(number)) continue;
    min = Math.min(min, number);
    max = Math.max(max, number);
  }
  return min <= max ? { min, max } : undefined;
}

function extentOfMeasure({ dataHandler }: OptionTarget): Extent | undefined {
  const [measure] = dataHandler.bindMeasures;
  return measure && extentOf(dataHandler.getDataByColumn(measure.uuid));
}

/** The library draws nothing for a range without extent. */
const rangeOf = ({ min, max }: Extent): Extent =>
  min === max ? { min: Math.min(0, min), max: Math.max(1, max) } : { min, max };

/** The parts of a scale from its low to its high end, each with where it ends, from 0 to 1. */
export function bandsOf(colours: unknown, extent: Extent): [end: number, color: string][] {
  if (!isRangeColours(colours)) return [];
  const { inRange, pieces } = rangeColoursOf(colours, extent) as {
    inRange?: { color: string[] };
    pieces?: { color: string; lt?: number }[];
  };
  const size = extent.max - extent.min;
  const even = inRange?.color.map((color, place, { length }) => [(place + 1) / length, color] as [number, string]);
  return even ?? pieces?.map(({ color, lt }) => [lt === undefined ? 1 : (lt - extent.min) / size, color]) ?? [];
}

const visualMapOf = (extent: Extent): PlainRecord => ({
  show: themeManager.tokens.visualMapShow,
  type: 'continuous',
  ...rangeOf(extent),
  seriesIndex: 0,
});

/** Colours the points by their value where an author mixed a scale for them. */
export function visualMapFn({ that, extent = extentOfMeasure(that) }: { that: OptionTarget; extent?: Extent }): void {
  const settings = that.extensions.seriesColors;
  const colours = isRecord(settings) ? settings.newColor : undefined;
  if (!isRangeColours(colours) || !extent) return;
  that.chartOptions.visualMap = { ...visualMapOf(extent), ...rangeColoursOf(colours, extent) };
}

interface ValueColours {
  that: OptionTarget;
  visualMap?: unknown;
  /** Of the values that are drawn, where these are not all of the measure. */
  extent?: Extent;
}

/**
 * Colours the points of the first series by their value, from pale to the theme's colour unless settings say more.
 * @public
 */
export function setvisualMap({ that, visualMap, extent = extentOfMeasure(that) }: ValueColours): void {
  if (!extent) return;
  const { primaryColor, surfaceBg } = themeManager.tokens;
  // Mixed with the ground, not transparent: the grid must not shine through the bars.
  const pale = getGradientPercentColor(
    [
      { percent: 0, color: surfaceBg },
      { percent: 100, color: primaryColor },
    ],
    45,
  );
  const [own] = listOf(visualMap ?? that.chartOptions.visualMap).filter(isRecord);
  that.chartOptions.visualMap = {
    ...visualMapOf(extent),
    inRange: { color: [pale, primaryColor] },
    ...(isRangeColours(own) ? rangeColoursOf(own, extent) : own),
  };
  visualMapFn({ that, extent });
  // Colours of the author's own say nothing of whether the scale is shown.
  if (own?.show !== undefined) Object.assign(that.chartOptions.visualMap as PlainRecord, { show: own.show });
}
