/*
 * Checks how partitioned charts group their rows, measure their labels and place their panels. The
 * expected numbers are worked out for small inputs, so a changed constant in the layout shows up
 * here. The larger layouts are checked by geometry instead: boxes are built from the grids and
 * compared in pairs.
 */
import { expect, test } from 'vitest';
import { buildPartitionHierarchyData } from './hierarchy';
import { placePanels } from './panelPlaces';
import {
  buildPartitionAxes,
  buildPartitionPanelTitles,
  estimateLabelExtent,
  getPartitionFieldValues,
  resolveAxisNameGap,
  verticalAxisName,
} from './panels';
import { partitionRows } from './partition';

// Only the outer dimension becomes a level, while the inner one gives the categories. The last "A"
// opens a group of its own because "B" lies between.
test('equal names that are no neighbours stay apart', () => {
  const { hierarchyLevels, categories } = buildPartitionHierarchyData({
    dimensionValues: [
      ['A', 'A', 'B', 'A'],
      ['x', 'y', 'x', 'z'],
    ],
  });
  expect(hierarchyLevels[0]!.map(({ name, start, end }) => [name, start, end])).toEqual([
    ['A', 0, 1],
    ['B', 2, 2],
    ['A', 3, 3],
  ]);
  expect(categories).toEqual(['x', 'y', 'x', 'z']);
});

// A hidden label still takes its margin of 8.
test.each([
  ['abcdefghij', {}, 26],
  ['abcdefghij', { rotate: 90 }, 88.4],
  // As wide as high.
  ['十个汉字十个汉字十个', { rotate: 90 }, 134],
  ['a', { show: false }, 8],
])('the labels %s with %j take %d pixels', (name, label, extent) => {
  expect(estimateLabelExtent([name], { fontSize: 12, margin: 8, ...label })).toBeCloseTo(extent);
});

// Three panels share 360 - 10 - 10 - 2 * 10 = 320 pixels, 106.67 each; with the gap of 10 the
// second starts at 126.67.
test('places of panels', () => {
  const { grid } = buildPartitionAxes({ count: 3, height: 360, top: 10, bottom: 10, gap: 10 });
  expect(grid.map(({ top }) => Math.round(Number(top) * 100) / 100)).toEqual([10, 126.67, 243.33]);
  const panels = [{ partitionLabel: 'A' }, { partitionLabel: 'B' }, { partitionLabel: '' }];
  // Only "A" gets a title, at 20, the middle of a grid from 10 to 30. The grid of "B" has its top
  // in percent, and the third panel has neither a label nor a place.
  const titles = buildPartitionPanelTitles({
    panels,
    grids: [{ top: '10', height: 20 }, { top: '10%', height: 20 }, {}],
  });
  expect(titles.map(({ top }) => top)).toEqual([20]);
});

// The second number wins even when it is 0. Without it the axis's own gap holds up to 48, which is
// also the result when both are missing.
test.each([
  [[50, undefined], 48],
  [[40, undefined], 40],
  [[40, 0], 0],
  [[undefined, undefined], 48],
])('the gap of an axis name: %j', ([own, extension], gap) => {
  expect(resolveAxisNameGap(own, extension)).toBe(gap);
});

// The dots count as one of the three lines.
test('names from top to bottom', () => {
  expect([verticalAxisName('Sales', 3), verticalAxisName('ab'), verticalAxisName('')]).toEqual([
    'S\na\n...',
    'a\nb',
    '',
  ]);
});

test('values of a field in rows and in tables', () => {
  expect(getPartitionFieldValues([{ a: 1 }, [2], null, { b: 3 }], { name: 'a' })).toEqual([
    1,
    undefined,
    undefined,
    undefined,
  ]);
  // A row in a list is read at the place of its column, a row in a record by the name of the
  // field.
  const table = { columns: [{ o_name: 'x' }, { o_name: 'a' }], data: [[1, 2], { a: 3 }] };
  expect(getPartitionFieldValues(table, { name: 'a' })).toEqual([2, 3]);
});

const all = (values: readonly unknown[]) => [...values];

// In order of appearance the categories would be A x, B x, A y; nesting moves A y forward. A panel
// holds undefined where it has no row for a category, so that the places match across panels.
test('panels share their categories, with those of one outer value beside each other', () => {
  const { panels, dimensionRows, rowsOf } = partitionRows({
    partitions: [['N', 'N', 'S', 'S']],
    dimensions: [
      ['A', 'B', 'A', 'B'],
      ['x', 'x', 'y', 'x'],
    ],
    measureCount: 2,
    limit: all,
  });
  expect(panels.map(({ partitionLabel }) => partitionLabel)).toEqual(['N', 'S']);
  expect(dimensionRows).toEqual([
    ['A', 'x'],
    ['A', 'y'],
    ['B', 'x'],
  ]);
  expect(rowsOf).toEqual([
    [0, undefined, 1],
    [undefined, 2, 3],
  ]);
  const outer = [
    ['A', 'B', 'A'],
    ['x', 'x', 'y'],
  ];
  // Without partitions there is a single panel, and its rows are nested all the same.
  expect(partitionRows({ partitions: [], dimensions: outer, measureCount: 1, limit: all }).rowsOf).toEqual([[0, 2, 1]]);
});

test.each([
  [5, 300],
  [12, 300],
  [12, 900],
  [40, 300],
])('%i panels in %i pixels lie in the drawing and not on each other', (count, height) => {
  const size = { width: 480, height };
  const titles = Array.from({ length: count }, (_, place) => `P${place}`);
  const request = {
    titles,
    isSplit: true,
    size,
    categories: ['x'],
    axisLabel: {},
    levels: 1,
    top: 30,
    bottom: 4,
    right: 16,
  };
  for (const isLevel of [false, true]) {
    const { grids } = placePanels({ ...request, isLevel });
    const boxes = grids.map(({ top, height: own, left, width, right }) => {
      const [x, y] = [Number(left), Number(top)];
      // Panels in a single column carry a right margin instead of a width.
      return {
        x,
        y,
        right: width === undefined ? size.width - Number(right) : x + Number(width),
        bottom: y + Number(own),
      };
    });
    // Each pair is compared once, and boxes that merely touch don't count as overlapping.
    const overlaps = boxes.flatMap((one, place) =>
      boxes
        .slice(place + 1)
        .filter((other) => one.x < other.right && other.x < one.right && one.y < other.bottom && other.y < one.bottom),
    );
    expect(overlaps).toEqual([]);
    // Forty upright panels get at most three columns, as 464 / 150 rounds down to 3, which leaves
    // 14 rows; for that count only the overlap is checked.
    if (count <= 12) expect(Math.max(...boxes.map(({ bottom }) => bottom))).toBeLessThan(height);
  }
});

test('panels give way to long labels of their values', () => {
  const request = {
    isSplit: true,
    isLevel: false,
    size: { width: 900, height: 300 },
    categories: ['x'],
    axisLabel: {},
  };
  const leftOf = (valueExtent: number) => {
    const margins = { levels: 0, top: 30, bottom: 4, right: 16 };
    return Number(placePanels({ ...request, ...margins, titles: ['A', 'B'], valueExtent }).grids[0]!.left);
  };
  // The labels take 100 in one case and the least width of 44 in the other, since 20 is below it:
  // 100 - 44 = 56. The upper bound, a quarter of 900, is not reached.
  expect(leftOf(100) - leftOf(20)).toBe(56);
});
