/*
 * Creates the drawing of a widget and routes its events back: clicks go to the widget's handler,
 * while legend choices and slider windows are stored on the widget, so that they outlast the
 * drawing.
 */
import { createDrawing, type Drawing, type DrawingTheme, type PointEvent } from '../../../platform/drawing';
import { themeManager } from '../theme/ThemeManager';
import type { ClickHost } from './host';

export const themeOf = ({ themeRuntime, appearance }: ClickHost): DrawingTheme =>
  themeRuntime ? themeRuntime.toChartLibTheme(appearance) : themeManager.getChartTheme();

/** A drawing for the widget, in its theme and with its clicks. */
export function createInstance(widget: ClickHost, element: HTMLElement): Drawing {
  const instance = createDrawing(element, themeOf(widget));
  instance.on('click', (point) => widget.onPointClick(point as unknown as PointEvent));
  instance.on('legendselectchanged', (event) => {
    widget.legendChoice = (event as { selected: Record<string, boolean> }).selected;
  });
  instance.on('datazoom', (event) => followSliders(widget, event as ZoomEvent));
  return instance;
}

interface SliderMove {
  dataZoomId?: string;
  start?: number;
  end?: number;
}
type ZoomEvent = SliderMove & { batch?: SliderMove[] };

/** Later drawings start with the windows that the user has chosen. */
function followSliders({ dataZoom }: ClickHost, event: ZoomEvent): void {
  // An event carries either several moves in a batch or a single one in its own fields.
  for (const { dataZoomId, start, end } of event.batch ?? [event]) {
    const slider = dataZoom.find(({ id }) => id === dataZoomId);
    // Moves of unknown sliders, or without a percentage, leave the stored window as it is.
    if (!slider || start === undefined) continue;
    // Changes the widget's own slider object. The values are cleared so that an earlier window
    // given by them can't compete with the new percentages.
    Object.assign(slider, { start, end, startValue: undefined, endValue: undefined });
  }
}
