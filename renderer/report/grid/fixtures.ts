import type { CellBatch, RowProvider, RowRecord, SheetCell, SheetRecord } from '../../contracts/sheet';
import { isRecord } from '../../kernel/records';
import { DataProxy } from './model/DataProxy';

/** A record of texts and cells: a row for each list, "" for no cell. */
export const sheetOf = (
  name: string,
  rows: readonly (readonly unknown[])[],
  more: Partial<SheetRecord> = {},
): SheetRecord => ({
  name,
  styles: [],
  merges: [],
  rows: {
    len: rows.length,
    ...rows.map((texts) => ({
      cells: Object.fromEntries(
        texts.flatMap((text, ci) => (text === '' ? [] : [[ci, (isRecord(text) ? text : { text }) as SheetCell]])),
      ),
    })),
  },
  cols: { len: rows.reduce((most, texts) => Math.max(most, texts.length), 0) },
  ...more,
});

interface Ledger extends RowProvider {
  /** How often it ended. */
  destroyed: number;
}

/** Rows that are made when somebody asks, as the engine's provider does; every `tall`th is 60 pixels high. */
export function ledger(rowCount: number, { tall = 0, hidden = (_row: number): boolean => false } = {}): Ledger {
  const isTall = (row: number) => tall > 0 && row % tall === 0;
  const heightOf = (row: number, height: number) => (hidden(row) ? 0 : isTall(row) ? 60 : height);
  const getRow = (row: number): RowRecord | undefined =>
    row < 0 || row >= rowCount
      ? undefined
      : {
          cells: { 0: { text: row }, 1: { text: `text ${row}` }, 2: { text: `=A${row + 1}*2` } },
          ...(isTall(row) && { height: 60 }),
          ...(hidden(row) && { hide: true }),
        };
  const provider: Ledger = {
    rowCount,
    colCount: 3,
    destroyed: 0,
    getRow,
    getTemplateRow: (row) => (isTall(row) ? 1 : 2),
    getRowHeight: heightOf,
    isRowHidden: hidden,
    sumHeight: (first, end, height) => {
      let sum = 0;
      for (let row = first; row < end; row++) sum += heightOf(row, height);
      return sum;
    },
    rangeReduceIf: () => undefined,
    *iterateRange({ sr, sc, er, ec }) {
      for (let first = sr; first <= er; first += 1000) {
        const range = { sr: first, sc, er: Math.min(er, first + 999), ec };
        const cells: CellBatch['cells'] = [];
        for (let row = range.sr; row <= range.er; row++) {
          for (const [col, cell] of Object.entries(getRow(row)?.cells ?? {})) {
            if (Number(col) >= sc && Number(col) <= ec) cells.push({ row, col: Number(col), cell });
          }
        }
        yield { range, cells };
      }
    },
    maxCell: () => [rowCount - 1, 2],
    fork: () => ledger(rowCount, { tall, hidden }),
    destroy: () => {
      provider.destroyed++;
    },
  };
  return provider;
}

/** Sheets that know each other, as in a workbook. */
export function workbookOf(...records: readonly Partial<SheetRecord>[]) {
  const datas: DataProxy[] = [];
  const getSheetIndexByName = (name: string) =>
    datas.findIndex((data) => data.name.toLowerCase() === name.toLowerCase());
  const workbook = { datas, getSheetIndexByName, getSheetByName: (name: string) => datas[getSheetIndexByName(name)] };
  for (const [index, record] of records.entries()) {
    datas.push(new DataProxy(record.name, index, {}, workbook).setData(record));
  }
  return workbook;
}

/** The same numbers in every run. */
export function randomFrom(seed: number) {
  let state = seed;
  return (below: number) => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return Math.floor((state / 2147483648) * below);
  };
}
