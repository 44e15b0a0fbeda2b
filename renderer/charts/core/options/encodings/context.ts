import type { ColourSettings, EncodedField, SizeSettings, VisualEncodings } from '../../../../contracts/widget';
import { amountOf } from '../../../../kernel/numbers';
import { paletteColours } from '../../theme/palettes';
import { themeManager } from '../../theme/ThemeManager';
import { interpolateColor } from '../gradients';
import { PalettePlaces } from '../nameColours';
import { identifiersOf, isMeasure, type Row, valueIn } from './fields';

export type Extent = [min: number, max: number];

/** What the colours and sizes of one application are taken from. */
export interface EncodingContext {
  colorField?: EncodedField;
  colorSettings: ColourSettings;
  colorExtent: Extent;
  /** The colour of each distinct value, as text. */
  colorMap: Map<string, string>;
  sizeField?: EncodedField;
  sizeSettings: SizeSettings;
  sizeExtent: Extent;
  palette: readonly string[];
  /** What a compiler has done itself: placed a scale, or left it out where it would explain nothing; and the same of texts. */
  hasEncodingVisualMap: boolean;
  hasEncodingLabels: boolean;
  hasEncodingTooltip: boolean;
}

/** The colours of a name; those of the theme when there is no such name. */
const paletteOf = (name: string): readonly string[] => paletteColours(name) ?? themeManager.tokens.colorPalette;

export const numberIn = (row: Row, field: EncodedField): number => amountOf(valueIn(row, field)) ?? Number.NaN;

/** The smallest and the largest number of a field. */
export function extentOf(rows: readonly Row[], field: EncodedField | undefined): Extent {
  let [min, max] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const row of field ? rows : []) {
    const value = numberIn(row, field!);
    if (!Number.isFinite(value)) continue;
    min = Math.min(min, value);
    max = Math.max(max, value);
  }
  return min <= max ? [min, max] : [0, 0];
}

export function buildContext(
  rows: readonly Row[],
  { color, size }: VisualEncodings,
  places = new PalettePlaces(),
): EncodingContext {
  const [colorField] = color.fields;
  const [sizeField] = size.fields;
  const palette = paletteOf(color.palette);
  const names = colorField ? rows.map((row) => String(valueIn(row, colorField) ?? '')) : [];
  const placeOf = places.take(`colour by ${colorField && identifiersOf(colorField)[0]}`, names, palette.length);
  const inOrder = [...new Set(names)].sort((one, other) => placeOf.get(one)! - placeOf.get(other)!);
  const colorMap = new Map(inOrder.map((name) => [name, palette[placeOf.get(name)! % palette.length]!]));
  return {
    colorField,
    colorSettings: color,
    colorExtent: extentOf(rows, colorField),
    colorMap,
    sizeField,
    sizeSettings: size,
    sizeExtent: extentOf(rows, sizeField),
    palette,
    hasEncodingVisualMap: false,
    hasEncodingLabels: false,
    hasEncodingTooltip: false,
  };
}

/** Lets the scales reach from the smallest to the largest value of these rows. */
export function fitExtents(context: EncodingContext, rows: readonly Row[]): void {
  context.colorExtent = extentOf(rows, context.colorField);
  context.sizeExtent = extentOf(rows, context.sizeField);
}

/** One value stands for all rows: it has its label in a place of its own, and a scale would explain nothing. */
export function describeOneValue(context: EncodingContext, rows: readonly Row[]): void {
  fitExtents(context, rows);
  context.hasEncodingLabels = true;
  context.hasEncodingVisualMap = true;
}

/** Whether colours stand for numbers, not for single values. */
export const isContinuous = ({ colorField, colorSettings }: EncodingContext): boolean =>
  Boolean(colorField) && (isMeasure(colorField!) || ['continuous', 'steps'].includes(colorSettings.mode));

const ratioOf = (value: number, [min, max]: Extent) => (min === max ? 0.5 : (value - min) / (max - min));

export function colorForValue(value: number, extent: Extent, { mode, steps, minColor, maxColor }: ColourSettings) {
  let ratio = ratioOf(value, extent);
  if (mode === 'steps') {
    const last = Math.max(2, steps || 5) - 1;
    ratio = Math.round(ratio * last) / last;
  }
  return interpolateColor(minColor, maxColor, Math.min(Math.max(ratio, 0), 1));
}

/** As many colours that a scale leaves no seam between two steps. */
const SEAMLESS = 101;

/** The colours of a scale, from its smallest to its largest value. */
export function scaleColours(settings: ColourSettings): string[] {
  if (settings.mode !== 'steps') return [settings.minColor || '#e6f4ff', settings.maxColor || '#0958d9'];
  return Array.from({ length: SEAMLESS }, (_, place) => colorForValue(place, [0, SEAMLESS - 1], settings));
}

const SCALES: Readonly<Record<string, (ratio: number) => number>> = {
  sqrt: Math.sqrt,
  log: (ratio) => Math.log10(1 + 9 * ratio),
};

/** The smallest and the largest mark, in pixels. */
export function sizeRange({ min, max }: SizeSettings): Extent {
  const least = min || 8;
  return [least, Math.max(least, max || 40)];
}

export function sizeForValue(value: number, extent: Extent, settings: SizeSettings): number {
  const [least, most] = sizeRange(settings);
  const ratio = Math.min(Math.max(ratioOf(value, extent), 0), 1);
  const scaled = Object.hasOwn(SCALES, settings.scale) ? SCALES[settings.scale]!(ratio) : ratio;
  return least + scaled * (most - least);
}

/** The colour of a row; nothing without a colour field, and for a mark with several of its values. */
export function colourOfRow(row: Row, context: EncodingContext): string | undefined {
  const { colorField, colorExtent, colorSettings, colorMap } = context;
  if (!colorField) return undefined;
  const value = isContinuous(context) ? numberIn(row, colorField) : Number.NaN;
  if (Number.isFinite(value)) return colorForValue(value, colorExtent, colorSettings);
  return colorMap.get(String(valueIn(row, colorField) ?? ''));
}

/** The size of a row's mark; nothing without a size. */
export function sizeOfRow(row: Row, { sizeField, sizeExtent, sizeSettings }: EncodingContext): number | undefined {
  const value = sizeField ? numberIn(row, sizeField) : Number.NaN;
  return Number.isFinite(value) ? sizeForValue(value, sizeExtent, sizeSettings) : undefined;
}
