import { lightTokens } from '../../../charts/core/theme/tokens';
import { isRecord, type PlainRecord, safeEntries } from '../../../kernel/records';

/** Where a colour stands, and what to take when it names none. */
export interface ColourPlace {
  key?: string;
  /** The key of the section around it. */
  pkey?: string;
  themeToken?: string;
  fallbackColor?: unknown;
  emptyFallback?: unknown;
}

export const TRANSPARENT = '#00000000';

export function getFallbackColor({ themeToken, fallbackColor, key = '', pkey }: ColourPlace): string {
  const token = themeToken && (lightTokens as PlainRecord)[themeToken];
  if (typeof token === 'string') return token;
  if (typeof fallbackColor === 'string') return fallbackColor;
  const name = key.toLowerCase();
  if (name.includes('background')) return pkey === 'style' ? TRANSPARENT : lightTokens.surfaceBg;
  if (name.includes('border')) return lightTokens.surfaceBorderColor;
  return name.includes('shadow') ? lightTokens.surfaceShadowColor : lightTokens.textColorPrimary;
}

const COLOUR_MODES: readonly unknown[] = ['auto', 'manual', 'fixed'];

const COLOUR_KEYS = ['mode', 'light', 'dark', 'color'];

/** What holds rows, parameters and fields, not looks. A row may well have a column "mode". */
const NO_LOOKS: readonly (string | undefined)[] = ['data', 'dataConfig', 'paramsConfig', 'relations'];

const isColourRecord = (value: unknown): value is PlainRecord => isRecord(value) && COLOUR_MODES.includes(value.mode);

/** Whether a colour follows the theme. */
export const isAutoColour = (value: unknown): boolean => isRecord(value) && value.mode === 'auto';

/** A colour of any form as one CSS colour. */
export function normalizeLegacyColor(colour: unknown, place: ColourPlace = {}): unknown {
  if (typeof colour === 'string' && colour !== '') return colour.includes('var(') ? getFallbackColor(place) : colour;
  if (!isColourRecord(colour)) return place.emptyFallback ?? '';
  return (!isAutoColour(colour) && (colour.light || colour.dark || colour.color)) || getFallbackColor(place);
}

const SERIES_COLOURS: readonly unknown[] = ['newColor', 'seriesColors'];

interface TreePlace {
  key?: string;
  pkey?: string;
  /** In the nearest list. */
  index: number;
}

function normalize(value: unknown, place: TreePlace): unknown {
  if (NO_LOOKS.includes(place.key)) return value;
  if (Array.isArray(value)) return value.map((entry, index) => normalize(entry, { ...place, index }));
  if (!isRecord(value)) return value;
  // Fields that stand for colours have a mode too, and more beside it.
  if (isColourRecord(value) && Object.keys(value).every((key) => COLOUR_KEYS.includes(key))) {
    // One that follows the theme goes on to do so.
    if (isAutoColour(value)) return { mode: 'auto' };
    const isOfSeries = place.key === 'color' && SERIES_COLOURS.includes(place.pkey);
    const palette = lightTokens.colorPalette10;
    return normalizeLegacyColor(value, {
      ...place,
      ...(isOfSeries && { fallbackColor: palette[place.index % palette.length] }),
    });
  }
  const entries = safeEntries(value).filter(([key]) => key !== 'colorStopsDark');
  return Object.fromEntries(
    entries.map(([key, entry]) => [key, normalize(entry, { key, pkey: place.key, index: place.index })]),
  );
}

/** A copy of any value in which colours that an author fixed are plain ones. It shares stored rows with the value. */
export const normalizeColorConfigTree = <Value>(value: Value, key?: string): Value =>
  normalize(value, { key, index: 0 }) as Value;

/** The series whose colour an author chose, each with its place. */
export const serializeExplicitSeriesColors = (items: unknown): PlainRecord[] =>
  (Array.isArray(items) ? items : []).flatMap((item, position) => {
    const isChosen = isRecord(item) && item.color !== undefined && item.color !== null && item.color !== '';
    return isChosen && !isAutoColour(item.color) ? [{ ...item, seriesIndex: item.seriesIndex ?? position }] : [];
  });
