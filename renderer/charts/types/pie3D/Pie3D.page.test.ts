/*
 * Draws whole 3D pies on a real page, through the factory and with rows of data, and looks at the
 * option that comes out. `draw` keeps each widget in a list that is emptied after every test,
 * since the places for solids are shared by the whole page and a widget left over would take one
 * from the next test.
 */
import { afterEach, expect, test } from 'vitest';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { ChartFactory } from '../ChartFactory';
import type { Pie3D } from './Pie3D';

const widgets: Pie3D[] = [];
afterEach(() => {
  // `splice(0)` empties the list as it hands the widgets out, so none is destroyed again after the
  // next test.
  for (const widget of widgets.splice(0)) widget.destroy();
  document.body.replaceChildren();
});

async function draw(rows: unknown[][], record: WidgetRecord = {}): Promise<Pie3D> {
  const fields = { dimensions: ['city'], measures: [{ name: 'sales', type: 2, format: { addSuffix: '元' } }] };
  const element = document.createElement('div');
  document.body.append(element);
  const widget = new ChartFactory().createChart('pie3D', element, { ...fields, ...record } as WidgetRecord) as Pie3D;
  widgets.push(widget);
  widget.setStyle({ width: '200px', height: '150px' });
  widget.ensureRuntimeInit();
  await widget.update(null, { columns: ['city', 'sales'], data: rows });
  return widget;
}

const seriesOf = ({ chartOptions }: Pie3D) => chartOptions.series as SeriesOption[];
const rows = [
  ['A', 10],
  ['B', 0],
  ['C', 30],
  ['D', 5],
  ['E', null],
  ['<F>', 5],
];

test('each solid is one slice: its row, its warning, what the tooltip says; parts without a size have none', async () => {
  chartshow.setLang('zh');
  const over = {
    conditions: [{ params: [{ type: 3, value: 25, data_type: 2 }] }],
    styleEffect: { type: 2, color: 'red' },
  };
  const widget = await draw(rows, {
    measures: [{ name: 'sales', type: 2, format: { addSuffix: '元' }, warn: [over] }],
  } as unknown as WidgetRecord);
  // The first one waits for the 3D part of the library.
  expect(widget.drawing).not.toBeNull();
  const series = seriesOf(widget);
  expect(series.map(({ type, name }) => [type, name])).toEqual(['A', 'C', 'D', '<F>'].map((name) => ['surface', name]));
  expect(series[1]!.itemStyle?.color).toBe('red');
  // B with 0 and E with null have no solid, so the place of a series is not the number of its row:
  // the second solid, C, is row 2.
  expect(series.map((_, seriesIndex) => widget.rowOf({ seriesIndex, dataIndex: 0 }))).toEqual([0, 2, 3, 5]);
  const say = widget.chartOptions.tooltip!.formatter as (point: PointEvent) => string;
  // The text comes from the slice, not from the point's own value, which is a place on the
  // surface.
  expect(say({ seriesIndex: 3, marker: '*', value: [1, 2, 3] } as unknown as PointEvent)).toBe('&lt;F&gt;<br/>*5元');
});

test('a merged slice tells how many it holds and stands for no row', async () => {
  const dataLimit = { show: true, dataTruncationLength: 2, overflowMode: 'merge' };
  const widget = await draw(rows, { extensions: { dataLimit } });
  const say = widget.chartOptions.tooltip!.formatter as (point: PointEvent) => string;
  // A limit of 2 keeps C and merges the other five: 10 + 0 + 5 + 0 + 5 makes 20.
  expect(say({ seriesIndex: 1 } as PointEvent)).toBe('其他<br/>20元<br/><span>已合并 5 个分类项</span>');
  expect(widget.rowOf({ seriesIndex: 1, dataIndex: 0 })).toBeUndefined();
});

test('nothing to share draws nothing', async () => {
  expect(seriesOf(await draw([['A', 0]]))).toEqual([]);
});

test('a page full of them draws the next one flat, and those that go leave their room', async () => {
  // This one stays throughout and holds one of the twelve places, so eleven of the next twelve are
  // solid and the last is flat. The second round gets the same only if `destroy` gave the places
  // back.
  await draw([['A', 1]]);
  let isLost = false;
  // Listens while the event is on its way down, because it does not bubble up from the canvas to
  // this element.
  document.body.firstElementChild!.addEventListener('webglcontextlost', () => (isLost = true), true);
  for (let times = 0; times < 2; times++) {
    const others: Pie3D[] = [];
    for (let count = 0; count < 12; count++) others.push(await draw([['A', 1]]));
    expect(others.map((widget) => seriesOf(widget)[0]!.type)).toEqual([...Array(11).fill('surface'), 'pie']);
    for (const widget of others) widget.destroy();
  }
  expect(isLost).toBe(false);
});
