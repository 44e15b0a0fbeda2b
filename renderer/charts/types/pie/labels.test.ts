/*
 * Calls the layout function that `hideLostLabels` puts on a pie series and checks for each case
 * whether the label stays.
 */
import { expect, test } from 'vitest';
import type { ChartOption, LegendOption } from '../../../platform/drawing';
import { hideLostLabels } from './labels';

const top = { top: 0 };
test.each<[string, LegendOption, string | undefined, number[], boolean]>([
  ['stays', top, '北京分公司', [40, 70], true],
  ['is short', top, '北京', [40, 24], true],
  ['has no text', top, undefined, [40, 0], true],
  ['would be dots', top, '北京', [40, 12], false],
  ['lies over the legend', top, '北京分公司', [4, 70], false],
  ['has a legend below', { bottom: 0 }, '北京分公司', [4, 70], true],
  ['has no legend', { show: false }, '北京分公司', [4, 70], true],
])('a label that %s', (_, legend, text, [y, width], isShown) => {
  const option: ChartOption = { legend, series: [{ type: 'pie' }] };
  hideLostLabels(option);
  // A label that stays gets no x; one that is left out is told by having one. With the legend on
  // top, a y of 4 lies within its 24.
  const [{ labelLayout }] = option.series as [{ labelLayout(label: object): { x?: number } }];
  expect(labelLayout({ text, labelRect: { y, width } }).x === undefined).toBe(isShown);
});
