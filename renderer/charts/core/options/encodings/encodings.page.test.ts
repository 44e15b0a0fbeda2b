import { afterEach, expect, test, vi } from 'vitest';
import { deepCopy } from '../../../../kernel/records';
import { type ChartOption, createDrawing, type Drawing } from '../../../../platform/drawing';
import { rowOfPoint } from '../../base/mark';
import { compileVisualEncodings } from './compile';
import { dimension, everything, measure, options, rows, traitsOf } from './samples';

let drawing: Drawing | undefined;
afterEach(() => {
  drawing?.dispose();
  document.body.replaceChildren();
});

function draw(chartType: string, chartOptions: ChartOption): Drawing {
  const element = document.createElement('div');
  element.style.cssText = 'width: 400px; height: 320px';
  document.body.append(element);
  compileVisualEncodings({
    traits: traitsOf(chartType),
    rowOf: rowOfPoint,
    chartOptions,
    visualEncodings: { version: 1, ...everything },
    dimensions: [dimension('city')],
    measures: [measure('sales'), measure('cost')],
    data: rows,
  });
  drawing = createDrawing(element, {});
  drawing.setOption({ animation: false, ...chartOptions });
  return drawing;
}

/** Those that need a map or a plug-in of the library are left out. */
const kinds = ['Bar', 'StackBar', 'Line', 'Pie', 'ScatterPoint', 'PolarBar', 'Pareto', 'Gauge', 'Thermal', 'RectTree'];

test.each([...kinds, 'Bidirectional', 'PictorialBar', 'Parallel', 'HorizontalEvent'])(
  '%s is drawn without a complaint',
  (chartType) => {
    const complaints = [vi.spyOn(console, 'warn'), vi.spyOn(console, 'error')];
    draw(chartType, deepCopy(options[chartType]!));
    for (const complaint of complaints) expect(complaint).not.toHaveBeenCalled();
  },
);

interface Views {
  getModel(): { queryComponents(condition: { mainType: string }): object[] };
  getViewOfComponentModel(model: object): { group: { getBoundingRect(): DOMRect; y: number } };
}

test('a legend at the bottom, the two scales and the plot stand apart', () => {
  const option: ChartOption = { ...deepCopy(options.Bar), grid: {}, legend: { bottom: 0 } };
  const views = draw('Bar', option) as unknown as Views;
  const boxes = ['legend', 'visualMap'].flatMap((mainType) =>
    views
      .getModel()
      .queryComponents({ mainType })
      .map((model) => {
        const { group } = views.getViewOfComponentModel(model);
        const { y, height } = group.getBoundingRect();
        return { top: group.y + y, bottom: group.y + y + height };
      }),
  );
  expect(boxes).toHaveLength(3);
  const [legend, colour, size] = boxes;
  expect(legend!.top).toBeGreaterThan(320 - 130);
  expect(colour!.top).toBeGreaterThan(legend!.bottom);
  expect(size!.top).toBeGreaterThan(colour!.bottom);
});
