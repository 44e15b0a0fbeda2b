import { afterEach, beforeEach } from 'vitest';
import type { WidgetRecord } from '../contracts';
import { chartshow } from '../core/base/chartshow';
import type { LibraryChart } from '../core/LibraryChart';
import type { LMChart } from '../core/LMChart';
import { ChartFactory } from './ChartFactory';

/** Gives the tests of a file a way to draw widgets of this size, which are gone after each test. */
export function widgetsOfSize(width: number, height: number) {
  let element: HTMLElement;
  const drawn: LMChart[] = [];
  beforeEach(() => {
    chartshow.setLang('zh');
    element = document.createElement('div');
    document.body.append(element);
  });
  afterEach(() => {
    for (const widget of drawn.splice(0)) widget.destroy();
    element.remove();
  });
  return async <Widget extends LMChart>(type: string, record: WidgetRecord, data: unknown): Promise<Widget> => {
    const widget = new ChartFactory().createChart(type, element, record) as LMChart;
    drawn.push(widget);
    widget.setStyle({ width: `${width}px`, height: `${height}px` });
    widget.ensureRuntimeInit();
    await widget.update(null, data);
    return widget as Widget;
  };
}

/** The texts of a drawing, with the places where they stand. */
export const drawnTexts = (widget: LMChart) =>
  (widget as LibraryChart)
    .drawing!.getZr()
    .storage.getDisplayList(true)
    .flatMap((element) => {
      const { text } = element.style as { text?: string };
      const box = element.getBoundingRect().clone();
      box.applyTransform(element.getComputedTransform());
      return text ? [{ text, box }] : [];
    });
