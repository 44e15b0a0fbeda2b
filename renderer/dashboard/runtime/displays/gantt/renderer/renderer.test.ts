/*
 * Checks how raw records become tasks and how the time scale places them, without drawing
 * anything. Records go through `prepareTasks`, and the resulting tasks feed a `TimeScale`. A fixed
 * present moment keeps the results independent of the day on which the tests run.
 */
import { afterEach, expect, test } from 'vitest';
import { TimeScale, type ViewMode } from './TimeScale';
import { prepareTasks, type TaskRecord } from './tasks';
import { dateOf, wallTimeOf } from './time';

const zone = process.env.TZ;
afterEach(() => {
  process.env.TZ = zone;
});

/**
 * Months count from 0, so this is 5 March 2026 at 15:00. The record without dates starts at that
 * day's midnight.
 */
const now = new Date(2026, 2, 5, 15);
/**
 * Wall times hold the clock reading in their UTC fields, so the ISO text shows it without a zone
 * shift. Midnight is cut off: a bare date means the start of that day.
 */
const textOf = (time: number) => new Date(time).toISOString().slice(0, 16).replace('T00:00', '');
const spanOf = (record: Partial<TaskRecord>) => {
  const [{ start, end, isInvalid }] = prepareTasks([{ name: 'a', ...record }], now) as [
    ReturnType<typeof prepareTasks>[0],
  ];
  return [textOf(start), textOf(end), isInvalid];
};

// A sound end at midnight gains a day, so 8 October becomes the 9th. The single day is valid
// because its filled end, not the midnight before 08:00, is compared with the start. Invalid tasks
// keep a readable start and get two days plus the filled last one: 1 October leads to the 4th.
// With only an end, the start is two days before it.
test.each([
  ['its last day in full', { start: '2023-10-01', end: '2023-10-08' }, ['2023-10-01', '2023-10-09', false]],
  ['a single day', { start: '2023-10-01 08:00', end: '2023-10-01' }, ['2023-10-01T08:00', '2023-10-02', false]],
  ['an end eleven years later', { start: '2023-10-01', end: '2034-10-01' }, ['2023-10-01', '2023-10-04', true]],
  ['an end before its start', { start: '2023-10-05', end: '2023-10-01' }, ['2023-10-05', '2023-10-08', true]],
  ['a start that is no date', { start: 'soon', end: '2023-10-08' }, ['2023-10-06', '2023-10-09', true]],
  ['no date at all', {}, ['2026-03-05', '2026-03-08', true]],
])('a task with %s', (_, record, expected) => {
  expect(spanOf(record)).toEqual(expected);
});

test('progress stays between nothing and all, and texts name the tasks before', () => {
  const [first, second, third] = prepareTasks([
    { name: 'a', progress: 140, dependencies: ' a, , b ' },
    { name: 'b', progress: '-3' },
    { name: 'c', progress: 'much' },
  ]);
  expect([first!.progress, second!.progress, third!.progress]).toEqual([100, 0, undefined]);
  expect(first!.dependencies).toEqual(['a', 'b']);
});

const scaleOf = (mode: ViewMode, start: string, end: string) => {
  const tasks = prepareTasks([{ name: 'a', start, end }]);
  return { scale: new TimeScale(mode, tasks, wallTimeOf(now)), task: tasks[0]! };
};

// September's 30 days lie before the task. Its end, 9 October, is filled to the 10th, and a month
// later is 10 November, the last column.
test('days reach a month beyond the tasks, and each stands under its date', () => {
  const { scale, task } = scaleOf('Day', '2023-10-01', '2023-10-09');
  expect(textOf(scale.start)).toBe('2023-09-01');
  expect(scale.xOf(task.start) / scale.columnWidth).toBe(30);
  const columns = scale.columnsBetween(0, scale.width - 1);
  expect(textOf(columns.at(-1)!.time)).toBe('2023-11-10');
  expect(columns.filter(({ isThick }) => isThick).map(({ time }) => textOf(time))).toEqual([
    '2023-09-01',
    '2023-10-01',
    '2023-11-01',
  ]);
});

// The range holds both 29 February and 31 March 2024, when clocks in Berlin go forward. Positions
// are checked in both directions, and the end also survives the way through a local `Date`.
test.each<ViewMode>(['Hour', 'Quarter Day', 'Half Day', 'Day', 'Week', 'Month', 'Year'])(
  'in the view "%s" a bar begins at its column, also in summer time and after a leap day',
  (mode) => {
    process.env.TZ = 'Europe/Berlin';
    const { scale, task } = scaleOf(mode, '2024-02-20', '2024-04-20');
    for (const column of scale.columnsBetween(scale.xOf(task.start), scale.xOf(task.end))) {
      expect(scale.xOf(column.time)).toBeCloseTo(column.x);
      expect(scale.timeOf(column.x)).toBe(column.time);
      expect(scale.xOf(wallTimeOf(dateOf(task.end)))).toBeCloseTo(scale.xOf(task.end));
    }
  },
);

// Four pixels a day: 31, 29, 31 and 30 days from January to April 2024. The first three take 364
// pixels, so the fourth still begins within 400.
test('months are as wide as they are long', () => {
  const { scale } = scaleOf('Month', '2024-01-15', '2024-03-15');
  expect(scale.columnsBetween(0, 400).map(({ width }) => width)).toEqual([124, 116, 124, 120]);
});

// About 17.5 million hours lie between the year 26 and 2026; at two pixels each, their columns
// would already exceed this bound.
test('a date from long ago leaves a plan of hours that can be scrolled', () => {
  const { scale } = scaleOf('Hour', '0026-03-04', '0026-03-05');
  expect(scale.width).toBeLessThan(33_000_000);
});

// Steps are 20 pixels wide, and a distance halfway between two steps goes to the higher one: 30
// becomes 40, but -30 becomes -20.
test.each([
  [30, 40],
  [10, 20],
  [9, 0],
  [-30, -20],
])('a bar that was dragged by %i pixels in the week view moves by %i', (distance, moved) => {
  expect(scaleOf('Week', '2024-01-01', '2024-01-08').scale.snap(distance)).toBe(moved);
});
