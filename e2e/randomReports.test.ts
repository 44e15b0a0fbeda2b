/*
 * Lays out random report templates, expands them with random rows and compares the sums in the
 * resulting sheet with a plain calculation. The names that belong to a sum are read back from the
 * sheet itself, so a random sort may put the groups in any order. Data rows, subtotals and cross
 * columns all go through the same comparison: the fewer names stand to the left, the more rows the
 * sum takes in.
 */
import { expect, test } from 'vitest';
import type { CellValue } from '../renderer/contracts/sheet';
import { cellName } from '../renderer/kernel/cells/addresses';
import { by, expand, sketch, sum } from '../renderer/report/engine/fixtures/sketch';
import { begin, chance, dice, figureOf, isNear, keptRows, pick, randomQuestion } from './kit/plainFigures';

const [TOTAL, AMOUNT] = ['合计', '金额'];

/** The sums of a report with random groups, totals, filters and sorts that aren't as they should be. */
function mistakesIn(run: number): string[] {
  begin(run);
  // The template has no counterpart to a control, so the question must not keep one either.
  const question = { ...randomQuestion({ dimensions: 1 + dice(3), measures: 1 }), control: undefined };
  const { data, dimensions, nameIn, least } = question;
  const names = dimensions.map(({ name }) => name);
  // The dimension that runs to the right leaves the list, so names holds just those that run down,
  // and at least one remains.
  const across = names.length > 1 && chance(2) ? names.pop() : undefined;
  const bind = (name: string, growth: 'down' | 'right') => ({
    ...by(name, growth),
    ...(name === '日期' && { styleRef: 0 }),
  });
  // Below the data stands a total for each level, the innermost first; a cross table has one for each column.
  const levels = across ? [0] : names.map((_, level) => names.length - 1 - level);
  const column = names.length;
  // With two names and no cross dimension, row 1 holds the names in columns 0 and 1 and the sum in
  // column 2. Row 2 then has 合计 in column 1, and row 3 has it in column 0. Row 0 is used by a
  // cross table alone, for its heads.
  const cells = Object.fromEntries([
    ...(across ? [[cellName(0, column), bind(across, 'right')]] : []),
    ...names.map((name, place) => [cellName(1, place), bind(name, 'down')]),
    [cellName(1, column), sum(AMOUNT, across ? 'both' : 'down')],
    ...levels.flatMap((level, line) => [
      [cellName(2 + line, level), TOTAL],
      [cellName(2 + line, column), sum(AMOUNT, across ? 'right' : 'none')],
    ]),
  ]);
  const groups = [
    {
      range: `${cellName(across ? 0 : 1, 0)}:${cellName(1 + levels.length, column)}`,
      ...(least !== undefined && { filter: { field: AMOUNT, operator: 'gt', value: least } }),
      ...(chance(3) && { sort: [{ field: pick([...names, AMOUNT]), direction: pick(['asc', 'desc'] as const) }] }),
    },
  ];
  const styles = dimensions.flatMap(({ format }) => (format ? [{ format: { date: String(format.date) } }] : []));
  const rawRows = { columnarRows: true as const, columns: data.columns, data: data.data as CellValue[][] };
  const { rows, cols } = expand(sketch(cells, { styles, groups }), rawRows);

  const kept = keptRows(question);
  const textAt = (row: number, place: number) => rows[row]?.cells[place]?.text ?? null;
  const mistakes: string[] = [];
  let last: string[] = [];
  for (let row = 1; row < rows.len && kept.length > 0; row++) {
    const total = names.findIndex((_, place) => textAt(row, place) === TOTAL);
    // Read names pass through nameIn like those of the plain rows, so that empty cells and dates
    // compare in the same form.
    if (total < 0) last = names.map((name, place) => nameIn({ [name]: textAt(row, place) as string }, name));
    // A total takes its names from the last data row above it. 合计 in column 1 after 华东, 上海 leaves
    // 华东; in column 0 it leaves no name, so all rows count.
    const left = total < 0 ? last : last.slice(0, total);
    for (let place = column; place < cols.len; place++) {
      const head = across && nameIn({ [across]: textAt(0, place) as string }, across);
      const own = kept.filter(
        (one) =>
          left.every((name, level) => nameIn(one, names[level]!) === name) && (!across || nameIn(one, across) === head),
      );
      const expected = figureOf(own, { field: AMOUNT, aggregate: 'sum' });
      const shown = textAt(row, place);
      if (!isNear(shown, expected))
        mistakes.push(`${left} | ${head}: ${shown} for ${expected} ${JSON.stringify({ run, names, across, groups })}`);
    }
  }
  return mistakes;
}

test('reports add up what a plain calculation does, and so do their totals', () => {
  // Mistakes of all 600 runs end up in one list, so a failure shows every run concerned.
  const runs = Array.from({ length: 600 }, (_, run) => run + 1);
  expect(runs.flatMap(mistakesIn)).toEqual([]);
});
