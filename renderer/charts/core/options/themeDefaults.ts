import type { LMChart } from '../LMChart';
import { applyChartPaletteDefaults, applyChartTextDefaults } from '../theme/textDefaults';

/** The palette of the dashboard's theme; colours that an author chose for single series come after it. */
export const applyThemePalette = ({ themeRuntime, appearance, chartOptions }: LMChart): void =>
  applyChartPaletteDefaults(chartOptions, themeRuntime?.resolveWidgetAppearance(appearance).chart.palette);

/** The text colours and fonts of the dashboard's theme, where the author set none. */
export function applyThemeTexts({ themeRuntime, appearance, chartOptions, chartConfig }: LMChart): void {
  if (!themeRuntime) return;
  applyChartTextDefaults(chartOptions, themeRuntime.resolveWidgetTokens(appearance), chartConfig);
}
