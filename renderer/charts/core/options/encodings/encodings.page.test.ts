/*
 * Draws charts in a real page and checks what only shows there: complaints in the console, the
 * texts of marks and the places of legends and scales. Some tests compile sample options through
 * draw, which hands them to the drawing library. The others build a whole widget with ChartFactory
 * and feed it rows through update. What draw makes is cleared away after each test, while the
 * widgets are destroyed by the tests that made them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { deepCopy } from '../../../../kernel/records';
import { type ChartOption, createDrawing, type Drawing, type SeriesOption } from '../../../../platform/drawing';
import { ChartFactory } from '../../../types/ChartFactory';
import { chartshow } from '../../base/chartshow';
import { rowOfPoint } from '../../base/mark';
import type { LibraryChart } from '../../LibraryChart';
import { compileVisualEncodings } from './compile';
import type { EncodedPoint } from './points';
import { dimension, everything, measure, options, rows, traitsOf } from './samples';

/**
 * Holds one drawing at a time: a second call of draw within a test would replace the first, which
 * would then never be disposed.
 */
let drawing: Drawing | undefined;
afterEach(() => {
  drawing?.dispose();
  drawing = undefined;
  document.body.replaceChildren();
});

/**
 * Compiles into the given options themselves, so callers pass a copy of the shared samples. The
 * element has a fixed size and stands in the document before anything is drawn, as the layout
 * depends on it.
 */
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
  // Without animation the marks stand at their final places at once. The options come last, so an
  // animation setting of their own would win.
  drawing.setOption({ animation: false, ...chartOptions });
  return drawing;
}

/** Those that need a map or a plug-in of the library are left out. */
const kinds = ['Bar', 'StackBar', 'Line', 'Pie', 'ScatterPoint', 'PolarBar', 'Pareto', 'Gauge', 'Thermal', 'RectTree'];

test.each([...kinds, 'Bidirectional', 'PictorialBar', 'Parallel', 'HorizontalEvent'])(
  '%s is drawn without a complaint',
  (chartType) => {
    // The spies must be in place before the drawing, or its complaints would be missed.
    const complaints = [vi.spyOn(console, 'warn'), vi.spyOn(console, 'error')];
    draw(chartType, deepCopy(options[chartType]!));
    for (const complaint of complaints) expect(complaint).not.toHaveBeenCalled();
  },
);

// By day alone, January adds up three rows: sales 1 + 2 + 5 = 8 and cost 10 + 20 + 7 = 37. With
// the region as well, x keeps 1 + 2 = 3 and 10 + 20 = 30, and y has 5 and 7.
test.each([
  ['Bar', ['day'], ['day: 2024-01<br/>sales: 8<br/>cost: 37', 'day: 2024-02<br/>sales: 3<br/>cost: 40']],
  [
    'GroupBar',
    ['region', 'day'],
    [
      'region: x<br/>day: 2024-01<br/>sales: 3<br/>cost: 30',
      'region: x<br/>day: 2024-02<br/>sales: 3<br/>cost: 40',
      'region: y<br/>day: 2024-01<br/>sales: 5<br/>cost: 7',
    ],
  ],
])('%s: a mark tells the sums of its own rows', async (type, names, texts) => {
  const element = document.createElement('div');
  document.body.append(element);
  // The format joins the days of a month, so the 3rd and the 9th of January fall into one mark.
  const day = { field: 'day', type: 1, format: { date: 'yyyy-MM' } } as const;
  const widget = new ChartFactory().createChart(type, element, {
    dimensions: names.map((name) => (name === 'day' ? day : name)),
    measures: [{ field: 'sales', type: 2 }],
    extensions: { adHocRuntime: {} },
    visualEncodings: { version: 1, color: { fields: [measure('cost')] }, tooltip: { fields: [measure('cost')] } },
  }) as LibraryChart;
  const data = [
    ['x', '2024-01-03', 1, 10],
    ['x', '2024-01-09', 2, 20],
    ['y', '2024-01-09', 5, 7],
    ['x', '2024-02-09', 3, 40],
  ];
  await widget.update(null, { columns: ['region', 'day', 'sales', 'cost'], data });
  const { series, tooltip } = widget.chartOptions;
  const tell = tooltip!.formatter as (mark: { data: unknown }) => string;
  const marks = (series as SeriesOption[]).flatMap((one) => one.data as EncodedPoint[]);
  // Region y has no row in February, so a mark there without a value, or with zero, is left out
  // before the texts are compared.
  expect(marks.filter(({ value }) => Number(value)).map((point) => tell({ data: point }))).toEqual(texts);
  widget.destroy();
});

test('a mark with several values of a finer field names them or tells their number, in the colour of its series', async () => {
  // The expected texts hold Chinese words, so the language is set before the widget is made.
  chartshow.setLang('zh');
  const kind = { fields: [dimension('kind')] };
  const element = document.body.appendChild(document.createElement('div'));
  const widget = new ChartFactory().createChart('Bar', element, {
    dimensions: ['region'],
    measures: [{ field: 'sales', type: 2 }],
    extensions: { adHocRuntime: {} },
    visualEncodings: { version: 1, color: kind, label: kind, tooltip: kind },
  }) as LibraryChart;
  widget.setStyle({ width: '400px', height: '320px' });
  widget.ensureRuntimeInit();
  // One row with sales of 1 for each kind, so the sales of a region equal its number of rows: the
  // last region has 5 rows but only 4 different kinds, as a comes twice.
  const own = (region: string, ...kinds: string[]) => kinds.map((one) => [region, one, 1]);
  const data = [...own('东', 'a', 'b'), ...own('西', 'b'), ...own('南', 'a', 'b', 'c', 'd', 'a')];
  await widget.update(null, { columns: ['region', 'kind', 'sales'], data });
  const { tooltip, visualMap } = widget.chartOptions;
  const tell = tooltip!.formatter as (mark: { data: unknown }) => string;
  // The library has points of its own.
  const [drawn] = widget.drawing!.getOption().series as SeriesOption[];
  const marks = drawn!.data as EncodedPoint[];
  const labels = marks.map((point) => (drawn!.label!.formatter as typeof tell)({ data: point }));
  expect(labels).toEqual(['kind: a、b', 'kind: b', 'kind: 4 个值']);
  expect(marks.map((point) => [tell({ data: point }), Boolean(point.itemStyle?.color)])).toEqual([
    ['region: 东<br/>sales: 2<br/>kind: a、b', false],
    ['region: 西<br/>sales: 1<br/>kind: b', true],
    ['region: 南<br/>sales: 5<br/>kind: 4 个值', false],
  ]);
  // Only a mark with a single kind has a colour by name, so the scale names b alone.
  expect(visualMap).toMatchObject([{ categories: ['b'] }]);
  widget.destroy();
});

/**
 * Just the inner methods of the library that the next test calls; the drawing is cast to this to
 * reach them.
 */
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
        // The box is measured within its group, so the group's own offset is added to get its
        // place in the chart.
        return { top: group.y + y, bottom: group.y + y + height };
      }),
  );
  expect(boxes).toHaveLength(3);
  // The order follows the two types asked for above: the legend first, then the scales as the
  // chart lists them.
  const [legend, colour, size] = boxes;
  // Places are counted from the top, so a larger number lies lower. All three must fit into the
  // lowest 130 of 320 pixels, the legend above the colours and the colours above the sizes.
  expect(legend!.top).toBeGreaterThan(320 - 130);
  expect(colour!.top).toBeGreaterThan(legend!.bottom);
  expect(size!.top).toBeGreaterThan(colour!.bottom);
});
