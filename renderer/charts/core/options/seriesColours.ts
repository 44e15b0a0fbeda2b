import { isRecord, type PlainRecord } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import { resolveColor } from '../theme/resolveColor';
import { themeManager } from '../theme/ThemeManager';
import { gradientBetween, parseGradientColor, resolveColorStops } from './gradients';

/** The colour that an author chose for one series: a colour, or a record with it and with what names the series. */
export type SeriesColour = unknown;

const isDefined = (value: unknown) => value !== undefined;

/** The colours of single series, in whichever form a record has them. */
export function _normalizeSeriesColorItems(settings: unknown): SeriesColour[] {
  if (Array.isArray(settings)) return settings;
  if (!isRecord(settings)) return [];
  if (Array.isArray(settings.newColor)) return settings.newColor;
  if (Array.isArray(settings.color)) return settings.color.map((color) => ({ color }));
  return ['color', 'from', 'to', 'startColor', 'endColor'].some((key) => isDefined(settings[key])) ? [settings] : [];
}

const colourOf = (item: SeriesColour): unknown => (isRecord(item) && isDefined(item.color) ? item.color : item);

const seriesColorNames = (item: SeriesColour): string[] =>
  isRecord(item)
    ? [item.columsName, item.name, item.seriesName].filter(
        (name): name is string => typeof name === 'string' && name !== '',
      )
    : [];

/** Measures without a name of their own were saved as "度量一", "度量二" and so on. */
export const isLegacyMeasurePlaceholder = (name: unknown): boolean =>
  typeof name === 'string' && /^度量[一二三四五六七八九十]$/.test(name);

/** The colour of a series: the one that names it, else the one at its position. */
export function _findSeriesColorItem(
  items: readonly SeriesColour[],
  series: SeriesOption,
  position: number,
): SeriesColour | null {
  const named = items.find((item) => series.name !== undefined && seriesColorNames(item).includes(series.name));
  if (named) return named;
  const placed = items.find((item) => isRecord(item) && item.seriesIndex === position);
  if (placed) return placed;
  const item = items[position];
  if (item === undefined || item === null || (isRecord(item) && isDefined(item.seriesIndex))) return null;
  const names = seriesColorNames(item);
  return names.length === 0 || names.some(isLegacyMeasurePlaceholder) ? item : null;
}

/** Kinds whose marks have names, and colours, of their own. */
export const NAMED_MARKS: readonly string[] = ['pie', 'funnel', 'liquidFill'];

/**
 * The colours of the marks in one series, in their order. One that names a mark belongs to that alone, wherever sorting
 * has put it. All others go by the places of the names, which are their positions unless `places` says more.
 */
export function findMarkColours(
  items: readonly SeriesColour[],
  names: readonly unknown[],
  places: ReadonlyMap<unknown, number> = new Map(),
): (SeriesColour | null)[] {
  const known = new Set(names);
  const placed = items.map((item) => (seriesColorNames(item).some((name) => known.has(name)) ? null : item));
  return names.map((name, position) => {
    const own = items.find((item) => seriesColorNames(item).includes(name as string));
    return own ?? _findSeriesColorItem(placed, {}, places.get(name) ?? position);
  });
}

const firstOf = (record: PlainRecord, keys: readonly string[]) => keys.map((key) => record[key]).find(Boolean);

/** The gradient between two end colours, where a record has them. */
function betweenEnds(value: unknown) {
  if (!isRecord(value)) return undefined;
  const from = firstOf(value, ['from', 'start', 'startColor', 'fromColor']);
  const to = firstOf(value, ['to', 'end', 'endColor', 'toColor']);
  return from && to ? gradientBetween(String(resolveColor(from)), String(resolveColor(to))) : undefined;
}

/** A colour as the drawing library takes it; null leaves the series to the palette. */
export function _resolveSeriesColorValue(item: SeriesColour | null, position: number): unknown {
  if (item === null || item === undefined) return null;
  const { mode, tokens } = themeManager;
  const fallback = tokens.colorPalette?.[position % tokens.colorPalette.length] ?? null;
  let colour = colourOf(item);
  if (colour === '') return fallback;
  if (isRecord(colour)) {
    if (colour.type === 'linear' || Array.isArray(colour.colorStops)) return colour;
    // Of an adaptive setting all its colours count, below.
    if (!colour.mode) colour = colour.color || colour.value || colour;
  }
  const gradient = betweenEnds(colour) ?? betweenEnds(item);
  if (gradient) return gradient;
  if (isRecord(item) && Array.isArray(item.colorStops) && item.colorStops.length > 0) {
    return parseGradientColor(resolveColorStops(item));
  }
  if (isRecord(colour) && colour.mode === 'auto') return null;
  const resolved = resolveColor(colour, mode) || fallback;
  return resolved?.includes('linear-gradient') ? parseGradientColor(resolveColorStops(resolved)) : resolved;
}
