import { createDrawing, type Drawing, type PointEvent } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';
import { themeManager } from '../theme/ThemeManager';
import { chart_event } from './clickDialog';

/** A drawing for the widget, in its theme and with its clicks. Every new one gets both, also after a theme switch. */
export function createInstance(widget: LMChart, element: HTMLElement): Drawing {
  const { themeRuntime, appearance } = widget;
  const instance = createDrawing(
    element,
    themeRuntime ? themeRuntime.toChartLibTheme(appearance) : themeManager.getChartThemeName(),
  );
  instance.on('click', (point) => chart_event.createBtn(widget, point as unknown as PointEvent));
  return instance;
}
