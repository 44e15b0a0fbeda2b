/*
 * Measures printing, saving and paging on large generated ledgers. The sheets, layouts and pager
 * are built once while the module loads, so the timed functions work on finished data. The PDF and
 * workbook cases come with a baseline that does the bare drawing or writing of the same content,
 * which their goals refer to; the two paging cases have a fixed time as goal.
 */
import { ledgerSheet } from '../../../e2e/gallery/sampleSheets';
import { bench } from '../../../e2e/kit/bench';
import type { SheetRecord } from '../../contracts/sheet';
import { newWorkbook, workbookFile } from '../../platform/workbook';
import { DataProxy } from '../grid/model/DataProxy';
import { PagePainter } from './pages/pagePictures';
import { layOutRun, printSheets } from './pages/print';
import { countedLines, splitRows } from './pages/split';
import { SheetPager } from './toolbar/paging/SheetPager';
import { writeWorkbook } from './workbook/write';

const COLUMNS = 10;
const PRINTED_PAGES = 10;
const FILE_ROWS = 40_000;

/**
 * Entries in "more" win over the generated sheet and the equal column widths.
 */
const ledger = (rows: number, more: Partial<SheetRecord> = {}): DataProxy =>
  new DataProxy('Ledger').setData({
    ...ledgerSheet(rows),
    cols: {
      len: COLUMNS,
      ...Object.fromEntries(Array.from({ length: COLUMNS }, (_, column) => [column, { width: 70 }])),
    },
    ...more,
  });

// ---- paper

const printed = ledger(40 * PRINTED_PAGES);
const { layouts, paper } = layOutRun([printed]);
/**
 * Shares the layout of the printed sheet, so the baseline draws the pages of that same sheet.
 */
const painter = new PagePainter(layouts, paper, () => []);

bench(`PDF of ${painter.total} pages`, {
  run: () => printSheets([printed], undefined, { mode: 'pdfBlobUrl', parameters: () => [] }),
  baseline: async () => {
    for (let page = 1; page <= painter.total; page++) await painter.paint(page);
    return undefined;
  },
  goal: 'at most 1.3 times drawing and encoding alone',
});

// ---- files

const file = ledger(FILE_ROWS);
const templates = () => ({ TOTAL_PAGE: 1, CUR_PAGE: 1, $PARAM: [] });

bench(`workbook of ${FILE_ROWS * COLUMNS} cells with their looks`, {
  run: () => writeWorkbook([file], { templates }),
  baseline: async () => {
    const workbook = await newWorkbook();
    const sheet = workbook.addWorksheet('Ledger');
    // Keeps the order of the sheet's styles, because styleRef picks from this list by position;
    // "#112233" becomes "FF112233", opaque.
    const styles = file.styles.map(({ color }) => ({ font: { size: 9, color: { argb: `FF${color?.slice(1)}` } } }));
    for (let row = 0; row < FILE_ROWS; row++) {
      // Rows and cells of the written sheet count from 1, those of the ledger from 0.
      const line = sheet.getRow(row + 1);
      for (let column = 0; column < COLUMNS; column++) {
        const { text, styleRef = 0 } = file.getCell(row, column) ?? {};
        const cell = line.getCell(column + 1);
        cell.value = text as string;
        cell.style = styles[styleRef] as never;
      }
    }
    return workbookFile(workbook);
  },
  goal: 'at most twice the writer alone',
});

// ---- pages on the screen

const million = ledger(1_000_000, { _sheetPaging: { type: 1, count: 50 } });
const pager = SheetPager.of(million)!;
let next = 1;
bench('another page of 1,000,000 rows', {
  run: () => {
    // Jumps far ahead, so that neighbouring pages don't follow one another. With 20,000 pages the
    // runs show 5001, then 10000; the remainder keeps next + 1 between 1 and the total.
    next = (next + 4999) % pager.total;
    pager.show(next + 1);
  },
  goal: 'at most 50 ms',
});
bench('the pages of 1,000,000 rows', { run: () => splitRows(countedLines, 1_000_000, 50), goal: 'at most 5 ms' });
