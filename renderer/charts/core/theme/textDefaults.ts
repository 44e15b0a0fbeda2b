import { isRecord, listOf, type PlainRecord, recordOf } from '../../../kernel/records';
import type { ChartOption, LabelOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { withStyle } from '../options/styles';
import { resolveColor } from './resolveColor';
import type { ThemeTokens } from './tokens';

const CHART_TEXT_STYLE_KEYS = ['color', 'fontFamily', 'fontSize', 'fontWeight', 'fontStyle'] as const;

type TextDefaults = Partial<Record<(typeof CHART_TEXT_STYLE_KEYS)[number], unknown>>;

const BLACK = /^(#0{3}|#0{6}|#0{6}ff|black|rgba?\(0,0,0(,1(\.0)?)?\))$/i;

/** The black that an earlier version stored where the theme should have chosen. */
export const isMaterializedBlackTextColor = (colour: unknown): boolean =>
  typeof colour === 'string' && BLACK.test(colour.replace(/\s/g, ''));

const isAutoTextColor = (colour: unknown): boolean => isRecord(colour) && colour.mode === 'auto';

/** The colour that the author fixed, else the theme's. */
export const resolveThemeTextColor = <Fallback>(configured: unknown, fallback: Fallback): string | Fallback =>
  resolveColor(configured, undefined, fallback) || fallback;

const resolveExplicitTextValue = (configured: unknown, fallback: unknown): unknown =>
  configured === undefined || configured === null || configured === '' || configured === 'auto' ? fallback : configured;

/** What the author set of a text; a record of its own inside the settings wins over what stands beside it. */
function getExplicitTextStyle(config: unknown, nestedKey?: string): TextDefaults {
  if (!isRecord(config)) return {};
  const own = Object.fromEntries(CHART_TEXT_STYLE_KEYS.filter((key) => key in config).map((key) => [key, config[key]]));
  return nestedKey ? { ...own, ...getExplicitTextStyle(config[nestedKey]) } : own;
}

/** Where the author said nothing the theme's texts count, also over what older versions stored in the option. */
function applyResolvedTextFields(target: unknown, defaults: TextDefaults, explicit: TextDefaults): void {
  if (!isRecord(target)) return;
  for (const key of CHART_TEXT_STYLE_KEYS) {
    const fallback = defaults[key];
    if (key in explicit) {
      const resolve = key === 'color' ? resolveThemeTextColor : resolveExplicitTextValue;
      target[key] = resolve(explicit[key], fallback);
    } else if (fallback !== undefined) target[key] = fallback;
  }
}

function applyMissingTextFields(target: unknown, defaults: TextDefaults): void {
  if (!isRecord(target)) return;
  for (const key of CHART_TEXT_STYLE_KEYS) target[key] ??= defaults[key];
}

/** A single settings record holds for the first of several axes or components. */
const getIndexedConfig = (config: unknown, position: number): PlainRecord => {
  const entry = listOf(config)[position];
  return recordOf(entry);
};

const inside = (value: unknown, key: string): unknown => (isRecord(value) ? value[key] : undefined);

function applyAxisTexts(axes: unknown, defaults: TextDefaults, explicitAxes: unknown, isPolar: boolean): void {
  listOf(axes).forEach((axis, position) => {
    if (!isRecord(axis)) return;
    const explicit = getIndexedConfig(explicitAxes, position);
    const pointerLabel = inside(axis.axisPointer, 'label');
    applyResolvedTextFields(axis.axisLabel, defaults, getExplicitTextStyle(explicit.axisLabel, 'textStyle'));
    const explicitStyle = getExplicitTextStyle(inside(explicit.axisLabel, 'textStyle'));
    applyResolvedTextFields(inside(axis.axisLabel, 'textStyle'), defaults, explicitStyle);
    if (isPolar) {
      applyMissingTextFields(axis.nameTextStyle, defaults);
      applyMissingTextFields(pointerLabel, defaults);
    } else {
      applyResolvedTextFields(axis.nameTextStyle, defaults, getExplicitTextStyle(explicit.nameTextStyle));
      const explicitPointer = getExplicitTextStyle(inside(explicit.axisPointer, 'label'), 'textStyle');
      applyResolvedTextFields(pointerLabel, defaults, explicitPointer);
    }
  });
}

function applyComponentTexts(components: unknown, defaults: TextDefaults, explicitComponents: unknown): void {
  listOf(components).forEach((component, position) => {
    if (!isRecord(component)) return;
    const explicit = getIndexedConfig(explicitComponents, position);
    if (!isRecord(component.textStyle)) component.textStyle = {};
    applyResolvedTextFields(component.textStyle, defaults, getExplicitTextStyle(explicit.textStyle ?? explicit));
  });
}

/** The places in which a label may keep its colour, by the age of the record. */
const labelPlaces = ({ label }: SeriesOption) => [label, label?.normal, label?.textStyle, label?.normal?.textStyle];

function setLabelColour(series: SeriesOption, color: unknown): void {
  const label: LabelOption = withStyle(series.label, { color });
  for (const place of [label, label.normal]) if (place?.textStyle) place.textStyle = { ...place.textStyle, color };
  series.label = label;
}

const configuredLabelColour = ({ extensions }: ChartConfig) => inside(extensions?.labelStyle?.textStyle, 'color');

function applyPieAutoLabelColor(series: SeriesOption, chartConfig: ChartConfig, color: unknown): void {
  const configured = configuredLabelColour(chartConfig);
  const older = inside(series.itemStyle?.normal?.label, 'color');
  const drawn = [...labelPlaces(series).map((place) => place?.color), older];
  const isStoredBlack = configured === undefined && drawn.some(isMaterializedBlackTextColor);
  if (![configured, ...drawn].some(isAutoTextColor) && !isStoredBlack) return;
  setLabelColour(series, color);
  const olderLabel = series.itemStyle?.normal?.label;
  if (isRecord(olderLabel)) olderLabel.color = color;
}

function applySankeyThemeLabelColor(series: SeriesOption, chartConfig: ChartConfig, fallback: unknown): void {
  const configured = configuredLabelColour(chartConfig);
  const current = labelPlaces(series).find((place) => place?.color)?.color;
  const color = resolveThemeTextColor(configured ?? current, fallback);
  if (color) setLabelColour(series, color);
}

/** Gives the texts of a chart the colours and fonts of the theme, wherever its author chose none. */
export function applyChartTextDefaults(option: ChartOption, tokens: ThemeTokens, chartConfig: ChartConfig): void {
  const defaults: TextDefaults = {
    color: tokens.chartTextColor,
    fontFamily: tokens.chartTextFamily,
    fontSize: tokens.chartTextSize,
    fontWeight: tokens.chartTextWeight,
    fontStyle: tokens.chartTextStyle,
  };
  for (const key of ['xAxis', 'yAxis']) applyAxisTexts(option[key], defaults, chartConfig[key], false);
  for (const key of ['angleAxis', 'radiusAxis']) applyAxisTexts(option[key], defaults, chartConfig[key], true);
  // Tooltips stand on a ground of their own, with their own colour.
  for (const key of ['legend', 'visualMap', 'dataZoom']) applyComponentTexts(option[key], defaults, chartConfig[key]);
  for (const series of listOf<SeriesOption>(option.series)) {
    if (series.type === 'pie') applyPieAutoLabelColor(series, chartConfig, defaults.color);
    if (series.type === 'sankey') applySankeyThemeLabelColor(series, chartConfig, defaults.color);
  }
}

/** The palette of the theme, in place of what an older option still carries. */
export function applyChartPaletteDefaults(option: ChartOption, palette: readonly string[] | undefined): void {
  if (palette?.length) option.color = [...palette];
}
