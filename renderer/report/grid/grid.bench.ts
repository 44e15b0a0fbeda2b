import { bench, figure } from '../../../e2e/kit/bench';
import type { SheetRecord } from '../../contracts/sheet';
import { ledger, sheetOf } from './fixtures';
import { DataProxy } from './model/DataProxy';

const ROWS = 100_000;
const record: SheetRecord = JSON.parse(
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
const million = {
  ...sheetOf('Ledger', []),
  rowProvider: { ...ledger(1_000_000), rangeReduceIf: () => [1, 0, 25] },
} as SheetRecord;

bench('load 100,000 rows of 12 cells', {
  run: () => new DataProxy().setData(record).rows.totalHeight(),
  goal: 'at most 50 ms',
});
bench('load a provider of 1,000,000 rows', {
  run: () => new DataProxy().setData(million).rows.totalHeight(),
  goal: 'at most 5 ms',
});

const large = new DataProxy().setData(record);
large.change = () => undefined;
let typed = 0;
bench('one keystroke among 100,000 rows', {
  run: () => large.setCellText(50_000, 3, `typed ${typed++}`, 'input'),
  goal: 'at most 5 ms',
});
bench('undo and redo it', {
  run: () => large.undo() && large.redo(),
  goal: 'at most 10 ms',
});
bench('insert a row at the top, with 1,000 formulas', {
  run: () => large.insert('row', 1, 0),
  after: () => large.undo(),
  goal: 'at most 50 ms',
});

const tall = new DataProxy().setData(million);
for (let edit = 0; edit < 2000; edit++) tall.rows.setHeight(edit * 499, 40);
let pointer = 0;
bench('the row under the pointer at row 900,000, of 2,000 changed heights', {
  run: () => tall.getCellRowByY(100 + (pointer++ % 500), 22_500_000),
  goal: 'at most 0.02 ms',
});

figure('memory of a sheet over 1,000,000 rows on demand', {
  measure: () => {
    const before = process.memoryUsage().heapUsed;
    const sheets = Array.from({ length: 20 }, () => new DataProxy().setData(million));
    for (const sheet of sheets) sheet.rows.axis.at(22_500_000);
    return `${((process.memoryUsage().heapUsed - before) / sheets.length / 1e6).toFixed(2)} MB`;
  },
  goal: 'at most 10 MB',
});
