/*
 * Measures how long large or numerous display widgets take. The tree map and the Sankey go through
 * the shared measure(), which gets the rows together with a hand-written option of the same data.
 * The last group times 30 small widgets from creation to layout and destroys them after use.
 */
import { afterAll, describe } from 'vitest';
import { bench } from '../../../e2e/kit/bench';
import type { WidgetRecord } from '../contracts';
import type { LMChart } from '../core/LMChart';
import { listOf, measure, valueAt } from './benchWidgets';
import { ChartFactory } from './ChartFactory';

const leaves = listOf(5000, (row) => [`${row}`, valueAt(row)]);
measure(
  'a tree map of 5000 areas',
  'RectTree',
  leaves,
  { series: [{ type: 'treemap', leafDepth: 1, data: leaves.map(([name, value]) => ({ name, value })) }] },
  { goal: 'at most 1.3 times as long' },
);

/**
 * Row 237 flows from "from 23" to "to 37". There are 100 names on either end, which makes the 200
 * nodes, and no pair of nodes occurs twice.
 */
const flows = listOf(1000, (row) => [`to ${row % 100}`, `from ${Math.floor(row / 10)}`, valueAt(row)]);
const names = [...new Set(flows.flat())];
measure(
  '1000 flows between 200 nodes',
  'Sankey',
  flows,
  {
    series: [
      {
        type: 'sankey',
        lineStyle: { color: 'gradient' },
        data: names.map((name) => ({ name })),
        links: flows.map(([target, source, value]) => ({ source, target, value })),
      },
    ],
  },
  { dimensions: 2, goal: 'at most 1.3 times as long' },
);

describe('display widgets', () => {
  let shown: LMChart[] = [];
  // The list is emptied after the widgets are destroyed, so a further call, such as the one in
  // afterAll, destroys nothing twice.
  const clear = () => {
    for (const widget of shown) widget.destroy();
    shown = [];
  };
  afterAll(clear);
  bench('30 cards, counters and texts appear', {
    async run() {
      shown = listOf(30, (place) => {
        const box = document.body.appendChild(document.createElement('div'));
        // The remainder deals the types out in turn, ten widgets of each.
        const type = ['IndicatorCard', 'FlipNumber', 'Richtext'][place % 3]!;
        // biome-ignore lint/suspicious/noTemplateCurlyInString: how authors write the place of a value
        const chartConfig = type === 'Richtext' ? { chartBasic: { txt: '<p>Sales: ${sales}</p>' } } : {};
        const widget = new ChartFactory().createChart(type, box, { measures: ['sales'], chartConfig } as WidgetRecord)!;
        widget.setStyle({ width: '200px', height: '100px' });
        widget.ensureRuntimeInit();
        return widget;
      });
      await Promise.all(shown.map((widget) => widget.update(null, { columns: ['sales'], data: [[1234.5]] })));
      // Reading a rectangle makes the browser lay out the page at once, so the layout falls within
      // the measured time.
      document.body.getBoundingClientRect();
    },
    after: clear,
    goal: 'at most 100 ms',
  });
});
