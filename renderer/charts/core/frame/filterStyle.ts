import { deepCopy, isRecord, mergeRecords, recordOf } from '../../../kernel/records';
import type { StyleRecord } from '../../../widgets/base/styles';
import type { ChartConfig, FilterModule, TextStyle, ThemeFont } from '../../contracts';
import { resolveColorForDom } from '../theme/domStyles';
import { cssLength, cssRadius } from './cssValues';

/** How a filter control looks. */
export interface FilterStyle {
  backgroundColor?: unknown;
  normalBackgroundColor?: unknown;
  borderWidth?: unknown;
  borderColor?: unknown;
  borderRadius?: unknown;
  activeColor?: unknown;
  activeTextColor?: unknown;
  activeBgColor?: unknown;
  color?: unknown;
  /** The font of the control, under its newer and its older name. */
  filterTextStyle?: TextStyle;
  TextStyle?: TextStyle;
  /** Of what stands in a field, where a theme has another ground there. */
  inputTextColor?: unknown;
}

const fontOf = ({ filterTextStyle, TextStyle }: FilterStyle): TextStyle =>
  [filterTextStyle, TextStyle].find(isRecord) ?? {};

const textStyleOf = ({ family, size, weight, italic, underline, color }: ThemeFont = {}): TextStyle => ({
  color,
  fontFamily: family,
  fontSize: size,
  fontWeight: weight,
  fontStyle: italic ? 'italic' : 'normal',
  textDecoration: underline ? 'underline' : 'none',
});

/** The theme's look of filter controls. */
export const toThemeFilterStyle = (filter: FilterModule): FilterStyle => ({
  backgroundColor: filter.inputBackground,
  normalBackgroundColor: filter.inputBackground,
  borderWidth: filter.border?.width,
  borderColor: filter.border?.color,
  borderRadius: filter.radius,
  activeColor: filter.selectedTextColor,
  activeTextColor: filter.selectedTextColor,
  activeBgColor: filter.selectedBackground,
  color: filter.themeColor,
  filterTextStyle: textStyleOf(filter.titleFont),
  TextStyle: textStyleOf(filter.titleFont),
  inputTextColor: filter.inputTextColor,
});

/** A control's own look over that of its theme. A colour that its author chose holds for all its texts. */
export function layOverFilterStyle(themed: FilterStyle, own: FilterStyle): FilterStyle {
  const style = mergeRecords(themed, own);
  if (resolveColorForDom(fontOf(own).color)) delete style.inputTextColor;
  return style;
}

/** The settings of a filter control with the theme's style below its own. */
export function resolveThemeFilterChartConfig(chartConfig: ChartConfig, filter: FilterModule): ChartConfig {
  const entries = Object.entries(recordOf(chartConfig.filterStyle));
  const own: FilterStyle = Object.fromEntries(entries.filter(([, value]) => !isRecord(value) || value.mode !== 'auto'));
  const style = layOverFilterStyle(toThemeFilterStyle(filter), own);
  // Older records have one colour where there are two now.
  if (own.activeColor && !own.activeTextColor) style.activeTextColor = deepCopy(own.activeColor);
  if (own.backgroundColor && !own.normalBackgroundColor) style.normalBackgroundColor = deepCopy(own.backgroundColor);
  return { ...deepCopy(chartConfig), filterStyle: style };
}

/** Corners that are alike are one size: a button in a row has two of them, and takes no list. */
function radiusOf(radius: unknown): string {
  const corners = cssRadius(radius);
  const [first = '', ...others] = corners.split(' ');
  return others.every((corner) => corner === first) ? first : corners;
}

/** The custom properties that style a filter control and its popup. */
export function getFilterThemeCSSVariables(style: FilterStyle): Record<string, string> {
  const text = resolveColorForDom(fontOf(style).color);
  const inputText = resolveColorForDom(style.inputTextColor) || text;
  const shared = {
    bg: resolveColorForDom(style.backgroundColor) || resolveColorForDom(style.normalBackgroundColor),
    border: resolveColorForDom(style.borderColor),
    radius: radiusOf(style.borderRadius),
  };
  return {
    ...named('--lm-filter-control-', {
      ...shared,
      text,
      'input-text': inputText,
      'border-width': cssLength(style.borderWidth),
      'active-bg': resolveColorForDom(style.activeBgColor),
      'active-text': resolveColorForDom(style.activeTextColor) || resolveColorForDom(style.activeColor),
      accent: resolveColorForDom(style.color) || resolveColorForDom(style.activeColor),
    }),
    ...named('--lm-filter-popup-', { ...shared, text: inputText }),
  };
}

const named = (prefix: string, values: Record<string, string>): Record<string, string> =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [prefix + name, value]));

/** The styles of the popup of a filter control, which hangs outside it and has the class "lm-theme-filter-popup". */
export const getFilterPopupThemeStyles = ({ option }: { option: { chartConfig: ChartConfig } }): StyleRecord =>
  getFilterThemeCSSVariables((option.chartConfig.filterStyle ?? {}) as FilterStyle);
