/*
 * Checks that chart types written by a host page get the shared behaviour of the base classes.
 * `Slices` sorts and merges its rows, so places in the drawing differ from rows in the data, while
 * `Steps` defines little more than its series. `draw` makes a widget through `ChartFactory` and
 * feeds it the reply below. The tests then press points, call the formatters and highlight by
 * value.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PointEvent, SeriesOption } from '../../platform/drawing';
import type { WidgetRecord } from '../contracts';
import { chartshow } from '../core/base/chartshow';
import { CartesianChart, type Limit } from '../core/CartesianChart';
import { chartAction, type LinkedData } from '../core/draw/highlight';
import { LibraryChart } from '../core/LibraryChart';
import { setCustomLabel } from '../core/options/labels';
import { setCustomTooltip } from '../core/options/tooltip';
import { ChartFactory } from './ChartFactory';

/** Types as host pages bring them along. */

/** The largest slice first, and the small ones in one. */
class Slices extends LibraryChart {
  definition(): void {
    Object.assign(this.definitions, { indexCount: 1, columnCount: 1, seriesShow: 0, categoryAxis: 'none' });
  }

  _transOption(): void {
    Object.assign(this.chartOptions, { animation: false, tooltip: {} });
  }

  _transData(): void {
    const [city, sales] = [this.dataHandler.renderIndexs[0]!, this.dataHandler.bindMeasures[0]!];
    const names = this.dataHandler.getDataByColumn(city.uuid);
    // `sourceIndex` keeps the row number from before the sort, the one link from a slice back to
    // its row.
    const slices = this.dataHandler.getDataByColumn(sales.uuid).map((value, sourceIndex) => {
      return { name: names[sourceIndex], value: Number(value), sourceIndex };
    });
    // B 30, C 20 and A 10 remain in this order, from rows 2, 3 and 0.
    const large = slices.filter(({ value }) => value > 2).sort((one, other) => other.value - one.value);
    // Sums up tiny 1 and small 2, hence the 3. No single row belongs to it, so its `sourceIndex`
    // is null.
    const data = [...large, { name: 'Other', value: 3, sourceIndex: null }];
    this.chartOptions.series = [{ type: 'pie', radius: '90%', label: { show: true, position: 'inside' }, data }];
    setCustomTooltip({ that: this });
    setCustomLabel({ that: this });
  }
}

class Steps extends CartesianChart {
  definition(): void {
    const defaultOption = { xAxis: { type: 'category' }, yAxis: { type: 'value' } };
    Object.assign(this.definitions, { indexCount: 1, columnCount: [1, -1], defaultOption });
  }

  protected buildSeries(limit: Limit): SeriesOption[] {
    return this.dataHandler.bindMeasures.map(({ uuid, name }) => {
      // `limit` applies the data limit: in the second test it leaves three of the five values.
      return { type: 'line', step: 'end', name, data: limit(this.dataHandler.getDataByColumn(uuid)) };
    });
  }
}

const reply = {
  columns: ['city', 'sales'],
  data: [
    ['A', 10],
    ['tiny', 1],
    ['B', 30],
    ['C', 20],
    ['small', 2],
  ],
};
const template = (body: string) => `自定义**/*<p>${body}</p>`;
/**
 * The first dollar sign is escaped, so `place('x')` gives the literal text `${x}` for the chart to
 * fill in.
 */
const place = (name: string) => `\${${name}}`;

let element: HTMLElement;
let widget: LibraryChart;
beforeEach(() => {
  chartshow.setLang('zh');
  element = document.createElement('div');
  document.body.append(element);
});
afterEach(() => {
  // `draw` sets `widget`, so each test has to call it.
  widget.destroy();
  element.remove();
});

async function draw(module: typeof Slices | typeof Steps, record: WidgetRecord): Promise<LibraryChart> {
  // The class name serves as the type, both for registering and for creating.
  const factory = new ChartFactory([{ type: module.name, module }]);
  // `record` comes last, so its measures replace the default one as a whole.
  const full = { dimensions: ['city'], measures: [{ name: 'sales', type: 2 } as const], ...record };
  widget = factory.createChart(module.name, element, full) as LibraryChart;
  widget.setStyle({ width: '400px', height: '300px' });
  widget.ensureRuntimeInit();
  // Awaited, because the tests read the series that the update builds.
  await widget.update(null, reply);
  return widget;
}

/** A press as the library tells of it. */
const pointAt = (dataIndex: number): PointEvent => {
  const [{ data }] = widget.chartOptions.series as [SeriesOption];
  const point = data![dataIndex] as { name: string; value: number };
  // The item is given both spread out and as `data`, so `sourceIndex` and an `itemStyle` can be
  // read from either.
  return { ...point, seriesIndex: 0, dataIndex, data: point };
};

test('click, tooltip, label, warning and highlight of a sorted pie mean the same row', async () => {
  const warn = [
    {
      conditions: [{ params: [{ type: 3, value: 25, data_type: 2 as const }] }],
      styleEffect: { type: 2, color: '#ff0000' },
    },
  ];
  await draw(Slices, {
    measures: [{ name: 'sales', type: 2, warn }],
    extensions: { seriesLabels: { labelFormatter: template(`${place('sales(求和)')}!`) } },
    chartConfig: { tooltip: { formatterContent: template(place('sales(求和)')) } },
    interactions: { click: { dataPoint: 'crossFilter' } },
  });
  const chosen: unknown[] = [];
  widget.on('selectData', ({ indexs }: LinkedData) => chosen.push(indexs[0]!.value));
  const texts: unknown[] = [];
  // Here `place` is the index of a slice and hides the helper of that name.
  for (const place of [0, 1, 2, 3]) {
    const point = pointAt(place);
    widget.onPointClick(point);
    // Presses the button that the click may bring up; where there is none, the loop goes on.
    element.querySelector<HTMLElement>('.lmdashboard_chartbtn')?.click();
    const { label } = (widget.chartOptions.series as [SeriesOption])[0];
    const { formatter } = widget.chartOptions.tooltip!;
    const [shown, said] = [label!.formatter, formatter].map((write) => (write as (point: PointEvent) => string)(point));
    // Each tag becomes a space, which is why the expected texts can hold two in a row.
    texts.push([shown, said!.replace(/<[^>]*>/g, ' ').trim()]);
  }
  // Four presses give three choices, since 'Other' has no row to select.
  expect(chosen).toEqual(['B', 'C', 'A']);
  expect(texts).toEqual([
    ['30!', 'city:B  30'],
    ['20!', 'city:C  20'],
    ['10!', 'city:A  10'],
    ['Other', 'Other:3'],
  ]);
  // Of the values 30, 20, 10 and 3, the rule with 25 colours the first one alone.
  const colours = [0, 1, 2, 3].map((place) => (pointAt(place).itemStyle as { color: string } | undefined)?.color);
  expect(colours).toEqual(['#ff0000', undefined, undefined, undefined]);
  const dispatch = vi.spyOn(widget.drawing!, 'dispatchAction');
  chartAction({ indexs: [{ name: 'city', value: 'C' }] }, widget);
  // City C is row 3 of the reply but slice 1 after the sort.
  expect(dispatch).toHaveBeenCalledWith({ type: 'highlight', seriesIndex: 0, dataIndex: 1 });
});

test('a type of a few lines has limit, label texts, highlight and the panels of all widgets', async () => {
  const colums_label = [{ name: 'sales', show: true, labelFormatter: template(`${place('sales(求和)')}!`) }];
  await draw(Steps, {
    extensions: { dataLimit: { show: true, dataTruncationLength: 3 }, seriesLabels: { colums_label } },
  });
  const [{ data, label }] = widget.chartOptions.series as [SeriesOption];
  // The limit leaves rows 0 to 2. Nothing is sorted here, so index 2 is row 2, that of city B with
  // 30, both for the label and for the highlight below.
  expect([data, (label!.formatter as (point: object) => string)({ dataIndex: 2 })]).toEqual([[10, 1, 30], '30!']);
  chartAction({ indexs: [{ name: 'city', value: 'B' }] }, widget);
  expect(widget.activeConfig).toEqual({ oldseriesIndex: 0, olddataIndex: 2 });
  expect([widget.getOption().type, widget.getJsonEventConfig()]).toEqual(['Steps', undefined]);
});
