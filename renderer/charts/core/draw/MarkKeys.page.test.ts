/*
 * Drives drawn widgets with real key presses in a browser page. The tests follow the focus from
 * the drawing to the action buttons and back, and read what the live region says.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { widgetsOfSize } from '../../types/testWidgets';
import type { LMChart } from '../LMChart';
import type { LinkedData } from './highlight';

const make = widgetsOfSize(500, 300);
const rows = [
  ['华东', 10, 4],
  ['华南', 20, 5],
  ['华北', 30, 6],
];
/**
 * Two actions for one click, so that Enter has to offer buttons instead of acting at once.
 */
const click = { dataPoint: ['crossFilter', { type: 'navigate', url: '/a' }] };

/**
 * A pie gets one measure, while a bar chart gets two and so has a second series for ArrowDown to
 * reach.
 */
async function draw(type: string, interactions: object): Promise<LMChart> {
  const measures = ['销售额', '数量'].map((name) => ({ name, type: 2, aggregate: 'sumEmpty' }));
  const record = { dimensions: ['大区'], measures: type === 'Pie' ? measures.slice(0, 1) : measures, interactions };
  return make(type, record as never, { columns: ['大区', '销售额', '数量'], data: rows });
}

// The first arrow only lands on mark 0, so two steps right reach the second region. For bars,
// ArrowDown keeps the mark and changes the series, and the last step leads to 数量 of 华南, 5.
test.each([
  ['Pie', '{ArrowRight}{ArrowRight}', '华南', /华南.*20/],
  ['Pie', '{End}', '华北', /华北.*30/],
  ['Bar', '{ArrowRight}{ArrowDown}{ArrowRight}', '华南', /华南, .*数量.* 5/],
])('keys choose a mark of %s, say it, and press it', async (type, keys, region, heard) => {
  const widget = await draw(type, { click });
  const chosen: unknown[] = [];
  widget.on('selectData', ({ indexs }: LinkedData) => chosen.push(indexs[0]!.value));
  await userEvent.tab();
  const drawing = document.activeElement;
  expect(drawing).toBe(widget.controlEl.el);
  await userEvent.keyboard(keys);
  expect(widget.rootEl.el.querySelector('[aria-live]')!.textContent).toMatch(heard);

  await userEvent.keyboard('{Enter}');
  expect(document.activeElement!.matches('button.lmdashboard_chartbtn')).toBe(true);
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(drawing);
  // The first Enter opens the buttons again and the second presses the focused one. A single
  // region in chosen also proves that Escape selected nothing.
  await userEvent.keyboard('{Enter}{Enter}');
  expect([chosen, document.activeElement]).toEqual([[region], drawing]);
});

test.each(['Label', 'Richtext'])('a %s that leads somewhere is a link', async (type) => {
  const penetrate = vi.fn();
  const record = {
    chartConfig: { chartBasic: { txt: '<p>大区</p>' } },
    measures: [{ name: '销售额', type: 2, aggregate: 'sumEmpty' }],
    interactions: { click: { dataPoint: [{ type: 'navigate', url: '/a' }] } },
    parent: { penetrateManager: { penetrate } },
  };
  await make(type, record as never, { columns: ['销售额'], data: [[10]] });
  await userEvent.tab();
  expect(document.activeElement!.role).toBe('link');
  await userEvent.keyboard('{Enter}');
  expect(penetrate).toHaveBeenCalledOnce();
});

test('a chart without clicks is no stop', async () => {
  const widget = await draw('Pie', {});
  expect(widget.controlEl.el.tabIndex).toBe(-1);
});
