import { isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { resolveColor } from '../../core/theme/resolveColor';
import { isMaterializedBlackTextColor } from '../../core/theme/textDefaults';
import type { ThemeTokens } from '../../core/theme/tokens';

const isAutoGaugeColor = (colour: unknown): boolean =>
  colour === 'auto' || (isRecord(colour) && colour.mode === 'auto');

/** Leaves the colour to the theme: also the black that an earlier version stored where the theme should have chosen. */
const followsTheme = (colour: unknown): boolean =>
  colour === undefined ||
  colour === null ||
  colour === '' ||
  isAutoGaugeColor(colour) ||
  isMaterializedBlackTextColor(colour);

/** The colour of a part: the configured one, else the one that it has by now, unless these follow the theme. */
export function resolveGaugeColor(current: unknown, configured: unknown, fallback: unknown): unknown {
  if (configured === undefined || configured === null || configured === '') {
    return followsTheme(current) ? fallback : current;
  }
  if (followsTheme(configured)) return fallback;
  const isGradient = isRecord(configured) && Array.isArray(configured.colorStops);
  return isGradient ? configured : resolveColor(configured, undefined, fallback) || fallback;
}

/** Where the colours of a dial stand, with what the theme gives them. */
const PARTS: readonly [path: readonly string[], token: keyof ThemeTokens][] = [
  [['pointer', 'itemStyle'], 'gaugeForeColor'],
  [['progress', 'itemStyle'], 'gaugeForeColor'],
  [['anchor', 'itemStyle'], 'gaugeForeColor'],
  [['axisTick', 'lineStyle'], 'axisLineColor'],
  [['splitLine', 'lineStyle'], 'axisLineColor'],
  [['axisLabel'], 'chartTextColor'],
  [['title'], 'chartTextColor'],
  [['detail'], 'textColorPrimary'],
];

const inside = (record: unknown, path: readonly string[]): PlainRecord =>
  path.reduce<PlainRecord>((own, key) => recordOf(own[key]), recordOf(record));

function withColour(record: PlainRecord, [key, ...rest]: readonly string[], color: unknown): PlainRecord {
  if (key === undefined) return { ...record, color };
  const below = recordOf(record[key]);
  return { ...record, [key]: withColour(below, rest, color) };
}

/** What moves on a dial. */
const MOVING = ['pointer', 'progress'];

/**
 * Gives the parts of the first dial the colours of the theme, where its author set none. What moves has that of the value,
 * where a field gives it one.
 */
export function syncGaugeThemeColors(chartOptions: ChartOption, chartConfig: ChartConfig, tokens: ThemeTokens): void {
  const [dial, ...others] = listOf<SeriesOption>(chartOptions.series);
  const [configured] = listOf<SeriesOption>(chartConfig.series);
  if (!dial) return;
  const ofValue = inside(dial.data?.[0], ['itemStyle']).color;
  const coloured = PARTS.reduce<SeriesOption>((series, [path, token]) => {
    const own = MOVING.includes(path[0]!) ? ofValue : undefined;
    const color = own ?? resolveGaugeColor(inside(series, path).color, inside(configured, path).color, tokens[token]);
    return withColour(series, path, color);
  }, dial);
  chartOptions.series = [coloured, ...others];
}
