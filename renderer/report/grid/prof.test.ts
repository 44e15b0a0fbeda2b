/*
 * Times operations on one sheet of 100,000 rows and 12 columns and prints the results. It asserts
 * nothing, so it fails only when an operation throws. The timings share the sheet and run in
 * order, so later ones work on what earlier ones left.
 */
import { test } from 'vitest';
import { sheetOf } from './fixtures';
import { DataProxy } from './model/DataProxy';

test('prof', () => {
  const ROWS = 100000;
  const record = JSON.parse(
    JSON.stringify(
      sheetOf(
        'Orders',
        Array.from({ length: ROWS }, (_, row) =>
          Array.from({ length: 12 }, (__, column) =>
            column === 11 && row % 100 === 0
              ? `=SUM(A${row + 1}:K${row + 1})`
              : { text: `${row}:${column}`, styleRef: 0 },
          ),
        ),
      ),
    ),
  );
  const large = new DataProxy().setData(record);
  const t = (n: string, f: () => void) => {
    const a = [];
    for (let i = 0; i < 30; i++) {
      const s = performance.now();
      f();
      a.push(performance.now() - s);
    }
    // Of 30 sorted times, index 15 is the upper middle one, 0 the fastest and 29 the slowest.
    a.sort((x, y) => x - y);
    console.log(n, a[15]!.toFixed(2), a[0]!.toFixed(2), a[29]!.toFixed(2));
  };
  let n = 0;
  // The counter makes each typed text differ from the one before.
  t('type', () => large.setCellText(50000, 3, `typed ${n++}`, 'input'));
  t('copy', () => {
    const x = large.rows.state.copy();
    if (!x) throw 1;
  });
  t('getData', () => large.getData());
  t('change only', () => large.changeData(() => undefined));
  t('getCellOrNew', () =>
    large.changeData(() => {
      large.rows.getCellOrNew(5, 5).text = `${n++}`;
    }),
  );
  t('axis', () => {
    large.rows['resized']();
    large.rows.axis.total();
  });
  t('insert', () => {
    large.insert('row', 1, 0);
  });
});
