/*
 * Draws whole widgets from records and rows and checks what comes out: the options of the progress
 * bars, and the elements of the text variant. Each test calls draw, which also stores the widget
 * in a shared variable, so that variable belongs to the latest draw.
 */
import { expect, test } from 'vitest';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import type { LMChart } from '../../core/LMChart';
import { widgetsOfSize } from '../testWidgets';

let widget: LMChart;
const make = widgetsOfSize(400, 200);

/**
 * Each row must follow the order line, done, goal, because the records name their fields by these
 * columns.
 */
async function draw(type: string, record: object, data: unknown[][]): Promise<LMChart> {
  widget = await make<LMChart>(type, record as WidgetRecord, { columns: ['line', 'done', 'goal'], data });
  return widget;
}

const field = (name: string, more = {}) => ({ name, type: 2, aggregate: 'sumEmpty', ...more });
const lines = [
  ['A', 30, 120],
  ['B', null, 50],
];

test('each bar stands over its target, and tells its share', async () => {
  const { chartOptions, pointText } = await draw(
    'ProgressBar',
    { dimensions: ['line'], measures: [field('done'), field('goal')], extensions: { customStyle: { valueType: 1 } } },
    lines,
  );
  // The value series comes first and the track second, the order in which ProgressBar builds them.
  const [bar, track] = chartOptions.series as [SeriesOption, SeriesOption];
  expect([bar.name, track.name, track.data]).toEqual(['done', 'goal', [120, 50]]);
  // The largest number is 120, so bars under 48 count as short. Both 30 and null, taken as 0, get
  // their label behind the bar.
  const behind = { position: 'right' };
  expect(bar.data).toEqual([
    { value: 30, label: behind },
    { value: null, label: behind },
  ]);
  // The method was taken off its object, so the widget is passed as this. The share is 30 / 120,
  // and the kind set in the older customStyle still takes effect.
  expect(pointText!.call(widget, { dataIndex: 0, seriesIndex: 0 } as PointEvent)).toBe('25%');
});

// With goal as the only measure it is the value, and its largest number, 120, becomes the target
// of both rows.
test('without targets the largest value fills the track', async () => {
  const { chartOptions } = await draw('ProgressBar', { dimensions: ['line'], measures: [field('goal')] }, lines);
  expect((chartOptions.series as SeriesOption[]).map(({ data }) => data)).toEqual([
    [120, 50],
    [120, 120],
  ]);
});

test('a bar among texts wears the last rule that its value meets, and no markup of its author', async () => {
  const rule = (value: number, color: string) => ({
    conditions: [{ params: [{ type: 3, value, data_type: 2 }] }],
    styleEffect: {
      tableWarn: {
        textStyle: { isOpen: true, value: { color } },
        decimal: { isOpen: true, value: 2 },
        suffix: { isOpen: true, value: '<b>!' },
      },
    },
  });
  // The value 12345.6 is to meet the first two rules and not the third, so the second colour is
  // expected.
  const warn = [rule(1, 'rgb(1, 1, 1)'), rule(2, 'rgb(2, 2, 2)'), rule(1e9, 'rgb(3, 3, 3)')];
  await draw(
    'textProgressBar',
    {
      measures: [field('done', { warn, format: { thousandSeparator: true } }), field('goal')],
      chartConfig: { mainValue: { showMainValue: true } },
    },
    [['A', 12_345.6, 10_000]],
  );
  // Finding '<b>!' in textContent shows that the suffix was put in as text; as markup its tag
  // would be missing there. The two decimals come from the rule.
  const value = widget.targetEl.el.querySelector<HTMLElement>('.lmdashboard-progress_value span')!;
  expect([value.textContent, value.style.color]).toEqual(['12345.60<b>!', 'rgb(2, 2, 2)']);
  // The spoken text tells the true share, 12345.6 / 10000 or 123.46%, while the width of the fill
  // stops at 100%.
  const bar = widget.targetEl.el.querySelector('[role=progressbar]')!;
  expect(bar.getAttribute('aria-valuetext')).toBe('123.46%');
  expect(widget.targetEl.el.querySelector<HTMLElement>('.lmdashboard-progress_fill')!.style.width).toBe('100%');
});
