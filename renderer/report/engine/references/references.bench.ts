/*
 * Expands a grouped sheet with a formula beside each record and times that against a baseline.
 * Sheet and data are built before the function to be timed is returned, so their cost stays out of
 * it.
 */
import { bench } from '../../../../e2e/kit/bench';
import { by, countCells, expand, sketch, sum } from '../fixtures/sketch';

/** Records in groups of a hundred, with a formula beside each. All of them are read. */
function onEachRow(formula: string, count = 100_000): () => number {
  const sheet = sketch(
    {
      A1: by('group', 'down', { merge: true }),
      B1: by('number'),
      C1: sum('amount'),
      D1: { formula, expansion: 'down' },
    },
    { groups: [{ range: 'A1:D1' }] },
  );
  const data = Array.from({ length: count }, (_, row) => [`Group ${Math.floor(row / 100)}`, row % 100, row % 97]);
  return () => countCells(expand(sheet, { columnarRows: true, columns: ['group', 'number', 'amount'], data }));
}

bench('100,000 references to the value before', {
  run: onEachRow('=C1[B1:-1]'),
  baseline: onEachRow('=C1'),
  rounds: 5,
  goal: 'at most 3 times as long as plain ones',
});

const KINDS = [
  '=C1',
  '=$C1',
  '=&B1',
  '=C1[!9]',
  '=SUM(C1[!0])',
  '=SUM(C1[B1])',
  '=C1[A1:-1,B1:+0]',
  '=SUM(C1{A1=$A1})',
];
for (const formula of KINDS) {
  // Work that grows with the rows takes about twice as long as on half of them; work that grows
  // with their square takes four times as long and misses the goal.
  bench(`${formula} on 100,000 rows`, {
    run: onEachRow(formula),
    baseline: onEachRow(formula, 50_000),
    rounds: 3,
    goal: 'at most 2.5 times as long as on 50,000',
  });
}
