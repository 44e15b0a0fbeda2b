import { themeManager } from '../theme/ThemeManager';
import type { FrameHost } from './host';

/** Gives an element of the widget, or one that hangs elsewhere, the values of its theme. */
export function applyThemeCSS({ rootEl, themeRuntime, appearance }: FrameHost, element = rootEl.el): void {
  if (themeRuntime) themeRuntime.applyWidgetCSS(element, appearance);
  else themeManager.applyCSS(element);
}
