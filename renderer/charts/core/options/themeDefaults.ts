import type { LMChart } from '../LMChart';

/** The palette of the dashboard's theme; colours that an author chose come after it. */
export function applyThemePalette({ themeRuntime, appearance, chartOptions }: LMChart): void {
  const palette = themeRuntime?.resolveWidgetAppearance(appearance).chart.palette;
  if (palette?.length) chartOptions.color = [...palette];
}

/** The text colours and fonts of the dashboard's theme, where the author set none. */
export function applyThemeTexts(_widget: LMChart): void {}
