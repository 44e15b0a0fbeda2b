/*
 * Times the bar charts against plain drawings of the same rows. Each measure call gets a chart
 * type, its rows, and a hand-written option to compare with. Small charts have a goal in
 * milliseconds, the large one a ratio.
 */
import type { ChartOption, SeriesOption } from '../../platform/drawing';
import { listOf, measure, valueAt } from './benchWidgets';

const rows = listOf(100, (row) => [`${row}`, ...listOf(3, (series) => valueAt(row, series))]);
/**
 * The name is the first cell of a row, so the values of series 0 are in cell 1. `more` comes last
 * and adds the stack.
 */
const optionOf = (more: SeriesOption = {}): ChartOption => ({
  xAxis: { type: 'category', data: rows.map(([name]) => name) },
  yAxis: { type: 'value' },
  series: listOf(3, (series) => ({ type: 'bar', data: rows.map((row) => row[series + 1]), ...more })),
});
const few = { goal: 'at most 10 ms longer' }; // of so few marks nobody feels a ratio
measure('100 categories of 3 measures, side by side', 'StackLineBar', rows, optionOf(), few);
measure('the same in stacks', 'GroupMergeBar', rows, optionOf({ stack: 'a' }), few);
measure('the same as shares', 'PercentStackBar', rows, optionOf({ stack: 'a' }), few);

const [groups, members] = [200, 10];
/**
 * Rows run group by group: row 23 is member M3 of G2.
 */
const cells = listOf(groups * members, (row) => [
  `G${Math.floor(row / members)}`,
  `M${row % members}`,
  valueAt(row, row % members),
]);
/**
 * Finds the cells again by the same order, one series per member: group 2 and member 3 lead to 2 *
 * 10 + 3 = 23.
 */
const grouped: ChartOption = {
  xAxis: { type: 'category', data: listOf(groups, (group) => `G${group}`) },
  yAxis: { type: 'value' },
  series: listOf(members, (member) => ({
    type: 'bar',
    stack: 'a',
    data: listOf(groups, (group) => cells[group * members + member]![2]),
  })),
};
const goal = 'at most twice as long';
measure('200 groups of 10 members on each other', 'GroupStackBar', cells, grouped, { dimensions: 2, goal });
