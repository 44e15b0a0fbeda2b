/*
 * Draws funnel widgets of a fixed size from one small reply and compares the series that would go
 * to the drawing library. The helper draw builds the widget from a partial record and hands back
 * its finished series, so the tests can read the order of the stages and the text, place and look
 * of their labels as plain data.
 */
import { expect, test } from 'vitest';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import { themeManager } from '../../core/theme/ThemeManager';
import { widgetsOfSize } from '../testWidgets';
import type { Funnel } from './Funnel';

/**
 * The row with null has to drop out. The last stage is larger than the one before it, so sorting
 * by value would show, and its long name outgrows the stage.
 */
const reply = {
  columns: ['stage', 'count'],
  data: [
    ['visit', 100],
    ['lost', null],
    ['order', 40],
    ['returned weeks later', 60],
  ],
};
const over = (value: number, styleEffect: object) => ({
  conditions: [{ params: [{ type: 3, value, data_type: 2 }] }],
  styleEffect,
});

let widget: Funnel;
const make = widgetsOfSize(400, 300);

async function draw(record: object, warn: object[] = []): Promise<SeriesOption> {
  const measures = [{ name: 'count', type: 2, aggregate: 'sumEmpty', warn }];
  widget = await make<Funnel>(
    'Funnel',
    {
      dimensions: ['stage'],
      measures,
      ...record,
    } as WidgetRecord,
    reply,
  );
  return widget.chartOptions.series as SeriesOption;
}

test('the stages keep their order, and warnings reach each one that meets them', async () => {
  // The values 100 and 60 meet both conditions and 40 meets neither; one effect gives a colour,
  // the other a label.
  const warn = [over(50, { type: 2, color: '#ff0000' }), over(50, { type: 1, label: '<p>!</p>' })];
  // Saved settings may be those of a list of series.
  const series = await draw({ chartConfig: { series: [{ gap: 3 }] } }, warn);
  const stages = series.data as SeriesOption[];
  expect([series.sort, series.gap, stages.map(({ name }) => name)]).toEqual([
    'none',
    3,
    ['visit', 'order', 'returned weeks later'],
  ]);
  expect(stages.map(({ itemStyle, label }) => [itemStyle?.color, label?.formatter])).toEqual([
    ['#ff0000', '{A|!}'],
    [undefined, undefined],
    ['#ff0000', '{A|!}'],
  ]);
});

test('a label tells how many of the first stage came this far', async () => {
  const series = await draw({ extensions: { labelStyle: { show: true, valueType: 3 } } });
  // The event brings a percent of 20, which must give way to 40 / 100, the share of the first
  // stage.
  const point = { name: 'order', value: 40, dataIndex: 1, percent: 20 } as PointEvent;
  expect((series.label!.formatter as (point: PointEvent) => string)(point)).toBe('order 40.00%');
});

// In a widget 400 wide the funnel takes 83%, which is 332. Halfway down, its stages are about 235,
// 171 and 107 wide, and the last label is longer than its 107.
test('a label that its stage has no room for stands beside it', async () => {
  const series = await draw({ extensions: { labelStyle: { show: true, valueType: 4 } } });
  const labels = (series.data as SeriesOption[]).map(({ label }) => [label!.position, label!.color]);
  const { chartTextColor } = themeManager.tokens;
  expect(labels).toEqual([
    [undefined, '#FFFFFF'],
    [undefined, '#FFFFFF'],
    ['left', chartTextColor],
  ]);
});

// The last stage leaves about 113 on its right, too little for its label, and this sends the two
// shorter labels inside. The long one fits in neither place, so it stays outside and is cut off.
test('a label for which there is no room outside stands inside its stage', async () => {
  const labelStyle = { show: true, valueType: 4, position: 'outside', color: '#333333' };
  const series = await draw({ extensions: { labelStyle } });
  const labels = (series.data as SeriesOption[]).map(({ label }) => [label!.position, label!.color, label!.overflow]);
  expect(labels).toEqual([
    ['inside', '#FFFFFF', undefined],
    ['inside', '#FFFFFF', undefined],
    [undefined, undefined, 'truncate'],
  ]);
});

test('place, shape and pointer look', async () => {
  const series = await draw({
    extensions: {
      chartStyle: { series: { top: 10, left: '5%', width: 'wide' } },
      funnelStyle: { series: { minSize: '8', gap: '6' } },
      activeStyle: { borderColor: { mode: 'auto' }, textStyle: { fontSize: 20 } },
    },
  });
  // The bare 10 becomes a percentage, while 'wide' is no size and leaves the width at its default.
  expect(series).toMatchObject({ top: '10%', left: '5%', width: '83%', minSize: '8%', maxSize: '100%', gap: 6 });
  const { surfaceBg } = themeManager.tokens;
  expect(series.emphasis).toEqual({ itemStyle: { borderColor: surfaceBg }, label: { fontSize: 20 } });
});
