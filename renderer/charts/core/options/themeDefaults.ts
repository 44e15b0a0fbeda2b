import { applyChartPaletteDefaults, applyChartTextDefaults } from '../theme/textDefaults';
import { withRightAxis } from './rightAxis';
import type { OptionTarget } from './target';

/** The palette of the dashboard's theme; colours that an author chose for single series come after it. */
export const applyThemePalette = ({ themeRuntime, appearance, chartOptions }: OptionTarget): void =>
  applyChartPaletteDefaults(chartOptions, themeRuntime?.resolveWidgetAppearance(appearance).chart.palette);

/** The text colours and fonts of the dashboard's theme, where the author set none. */
export function applyThemeTexts(target: OptionTarget): void {
  const { themeRuntime, appearance, chartOptions, chartConfig, definitions, axisSettings } = target;
  if (!themeRuntime) return;
  const settings = { ...withRightAxis(chartConfig, definitions), ...axisSettings };
  applyChartTextDefaults(chartOptions, themeRuntime.resolveWidgetTokens(appearance), settings);
}
