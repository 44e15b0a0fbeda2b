import type { LMChart } from '../LMChart';
import { themeManager } from '../theme/ThemeManager';

/** Gives an element of the widget, or one that hangs elsewhere, the values of its theme. */
export function applyThemeCSS({ rootEl, themeRuntime, appearance }: LMChart, element = rootEl.el): void {
  if (themeRuntime) themeRuntime.applyWidgetCSS(element, appearance);
  else themeManager.applyCSS(element);
}
