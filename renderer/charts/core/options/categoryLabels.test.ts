/*
 * Checks how category names are wrapped, cut apart from their neighbours and fitted to an axis.
 * Room is counted in letters by drawn width, a Chinese one being 1.
 */
import { expect, test } from 'vitest';
import type { AxisOption, ChartOption } from '../../../platform/drawing';
import { cutNames, fitCategoryLabels, wrapName } from './categoryLabels';
import type { OptionTarget } from './target';

// `Guangzhou` is nine times 0.52, so 4.68 wide: it stays whole because a single word may pass the
// room of 4 by 0.9.
test.each([
  ['广州', 4, '广州'],
  ['北京市朝阳区', 4, '北京市\n朝阳区'],
  ['北京市朝阳区望京街道办事处', 4, '北京市朝\n阳区望…'],
  ['Very long name', 4, 'Very\nlong n…'],
  ['Business customers', 4, 'Business\ncusto…'],
  ['Guangzhou', 4, 'Guangzhou'],
  ['Incomprehensibilities', 4, 'Incompr\nehensi…'],
])('%s in %s letters', (name, room, label) => {
  expect(wrapName(name, room)).toBe(label);
});

test('the names on an axis follow the width of the widget, and what its author set stays', () => {
  const names = ['华东销售大区', '2024-01-01', '华南销售大区'];
  const size = { width: 260, height: 100 };
  let band = 70;
  // The settings stand in both places, because the interval is looked up in `chartConfig` and the
  // rest of the label on the drawn axis.
  const fit = (own: AxisOption = {}, count = 3) => {
    const xAxis = { type: 'category', data: Array.from({ length: count }, (_, at) => names[at] ?? ''), ...own };
    const chartOptions: ChartOption = { xAxis };
    fitCategoryLabels({
      chartOptions,
      chartConfig: { xAxis: own },
      size,
      bandOn: () => band,
    } as unknown as OptionTarget);
    return xAxis.axisLabel as { formatter?: unknown; interval?: unknown };
  };
  const { formatter, interval } = fit();
  const shown = () => names.map(formatter as (name: string) => string);
  const seen = () => [0, 1, 2, 3].filter((index) => (interval as (index: number) => boolean)(index));
  expect(seen()).toEqual([0, 1, 2, 3]);
  // The functions from the first fit stay in use: they ask for band and width at each call, so
  // changing these variables is enough.
  band = 30;
  expect(seen()).toEqual([0, 3]);
  band = 70;
  expect(shown()).toEqual(['华东销\n售大区', '2024-01-01', '华南销\n售大区']);
  [size.width, band] = [600, 200];
  expect(shown()).toEqual(names);
  // One name above the limit of 40 leaves the interval to the library.
  expect(fit({}, 41).interval).toBe('auto');
  expect(fit({ axisLabel: { rotate: 45, interval: 2 } })).toEqual({ rotate: 45, interval: 2 });
});

// Cut at the end, both Chinese names would read `华东大\n区上…`, so the next way keeps their last
// letters.
test.each<[string, string[], number, 1 | 2, string[]]>([
  [
    'in one line',
    ['A rather long name, north', 'A rather long name, south'],
    8,
    1,
    ['A rather…e, north', 'A rather…, south'],
  ],
  ['in two lines', ['华东大区上海分公司', '华东大区上海办事处'], 3, 2, ['华东大\n…公司', '华东大\n…事处']],
])('names that begin alike stay different %s', (_, names, room, lines, labels) => {
  expect([...cutNames(names, room, lines).values()]).toEqual(labels);
});

// Cuts at the end and in the middle both leave these equal, so the last way starts where `n` and
// `s` differ.
test('names that also end alike show where they part', () => {
  const names = ['The shop in the north of the town', 'The shop in the south of the town'];
  expect([...cutNames(names, 8, 1).values()]).toEqual(['…north of the to…', '…south of the to…']);
});
