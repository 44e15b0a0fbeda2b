/*
 * Supplies two sheets: an order that the report engine lays out at import, with a watermark added,
 * and a ledger whose rows are computed on demand. The ledger's cells depend on nothing but their
 * row and column, so a row can be dropped and made again with the same content. That lets a sheet
 * of a million rows keep no more than 2000 of them.
 */
import type { ReportV2Config } from '../../renderer/contracts/reportTemplate';
import type { CellBatch, RowProvider, RowRecord, SheetRecord } from '../../renderer/contracts/sheet';
import { processReportToSpreadData } from '../../renderer/report/engine/index';
import { orderForm as orderReport } from '../../sample-server/data/reports/orderForm';

/** Sheets as the report engine hands them out, for the gallery, the tests of the grid and its measurements. */

const { config } = orderReport.setting as { config: ReportV2Config };
/**
 * Takes the first sheet of the report and drops any others.
 */
const [order] = processReportToSpreadData(config, {}, {});

/** An order with merged cells, frozen panes, a diagonal header, pictures, rich text and controls. */
export const orderForm: SheetRecord = {
  ...order!,
  waterMask: {
    open: 1,
    text: '样例',
    fontsize: 16,
    color: '#e8e8e8',
    offsetX: 160,
    offsetY: 80,
    rotate: -20,
    fontstyle: [],
  },
};

const LINE: [style: 'thin', color: string] = ['thin', '#8c8c8c'];
const border = { top: LINE, right: LINE, bottom: LINE, left: LINE };

const CITIES = ['上海', '杭州', '南京', '广州', '深圳', '成都', '北京', '天津'];
const LEDGER_COLUMNS = 50;
/**
 * When this many rows are kept, the next new one empties the map and starts it afresh. A record is
 * thus the same object only until then, and changes made to it do not last.
 */
const KEPT_ROWS = 2000;

/** Rows that are made when somebody asks for them, as those of very large reports are. */
function ledgerRows(rowCount: number): RowProvider {
  const kept = new Map<number, RowRecord>();
  const getRow = (row: number): RowRecord | undefined => {
    if (row < 0 || row >= rowCount) return undefined;
    let record = kept.get(row);
    if (!record) {
      const cells: RowRecord['cells'] = {
        0: { text: row + 1, styleRef: row % 12 },
        1: { text: CITIES[row % CITIES.length], styleRef: row % 12 },
      };
      for (let column = 2; column < LEDGER_COLUMNS; column++) {
        // Row 2000, column 10 gives 14130 % 9973 = 4157 in style 2010 % 12 = 6.
        cells[column] = { text: (row * 7 + column * 13) % 9973, styleRef: (row + column) % 12 };
      }
      record = { cells };
      if (kept.size >= KEPT_ROWS) kept.clear();
      kept.set(row, record);
    }
    return record;
  };
  return {
    rowCount,
    colCount: LEDGER_COLUMNS,
    getRow,
    getTemplateRow: () => 1,
    // Rows are equally high, so a division replaces a walk. From row 10 to 20 with distance 95 and
    // height 20, four rows are passed and the result is [15, 80, 20]; with distance 1000 the count
    // stops at 9, giving [20, 180, 20].
    rangeReduceIf: (first, end, distance, height) => {
      const count = Math.min(Math.floor(distance / height), Math.max(end - first - 1, 0));
      return [first + count + 1, count * height, height];
    },
    *iterateRange({ sr, sc, er, ec }) {
      // Yields at most 1000 rows at a time: rows 0 to 2499 come as 0–999, 1000–1999 and 2000–2499.
      for (let first = sr; first <= Math.min(er, rowCount - 1); first += 1000) {
        const range = { sr: first, sc, er: Math.min(er, first + 999), ec };
        const cells: CellBatch['cells'] = [];
        for (let row = range.sr; row <= range.er; row++) {
          for (let col = sc; col <= Math.min(ec, LEDGER_COLUMNS - 1); col++) {
            cells.push({ row, col, cell: getRow(row)!.cells[col]! });
          }
        }
        yield { range, cells };
      }
    },
    // The fork has its own empty map, so destroying one provider leaves the other's rows alone.
    fork: () => ledgerRows(rowCount),
    destroy: () => kept.clear(),
  };
}

/**
 * Four fills and three colours share no factor, so the twelve styles are all different pairs;
 * style 7 takes the last fill and the second colour.
 */
const FILLS = ['#ffffff', '#f6ffed', '#e6f4ff', '#fffbe6'];
const COLORS = ['#262626', '#0958d9', '#a8071a'];

/** 50 columns in twelve styles, with as many rows as you like. */
export const ledgerSheet = (rowCount = 1_000_000): SheetRecord => ({
  name: '流水',
  styles: Array.from({ length: 12 }, (_, index) => ({
    bgcolor: FILLS[index % 4],
    color: COLORS[index % 3],
    font: { size: 12, bold: index % 5 === 0 },
    border,
  })),
  merges: [],
  freeze: 'B1',
  rows: { len: rowCount },
  cols: { len: LEDGER_COLUMNS, 0: { width: 80 } },
  rowProvider: ledgerRows(rowCount),
});
