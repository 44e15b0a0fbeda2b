import type { RawData } from '../../../contracts/reportTemplate';
import type {
  CellBatch,
  CellValue,
  FormulaBinding,
  Rect,
  ReportDataset,
  SheetCell,
  SheetRecord,
} from '../../../contracts/sheet';
import { reduceValues } from '../../../kernel/cells/reduceValues';
import { isSameName } from '../../../kernel/cells/references';
import { ownValue } from '../../../kernel/records';
import type { FormulaSheet, FormulaWorkbook } from '../../formula/contracts';
import { formulaDatasetsOf } from '../../formula/datasets';
import { formulaTextOf, renderFormulaCell } from '../../formula/evaluate/evaluate';
import type { GridCells } from '../cells';
import { type CellSource, FilledCell } from '../layouts/cell';
import { dataText } from '../output/dataText';
import type { SegmentReader } from '../segments/VirtualSegment';

/** What a formula cell will show; nothing for other cells, and for a formula that can't be computed yet. */
export type FormulaValue = (row: number, col: number) => CellValue;

/**
 * The sheets of a report while it is expanded. The grid computes formulas when it shows them, but the styles that follow
 * their values are settled before that.
 */
export class ReportFormulas implements FormulaWorkbook {
  readonly datas: FormulaSheet[] = [];
  readonly formulaDatasets: FormulaWorkbook['formulaDatasets'];
  readonly formulaDatasetRevision = 1;

  constructor(datasets: readonly ReportDataset[]) {
    this.formulaDatasets = formulaDatasetsOf(datasets, this.formulaDatasetRevision);
  }

  /** `names` are those that datasets have outside the report, by the ones that they have in it. */
  static over(rawData: RawData, names: Readonly<Record<string, string>> = {}): ReportFormulas {
    const datasets = Object.entries(rawData).map(([name, data]) => ({ name, oname: ownValue(names, name), data }));
    return new ReportFormulas(datasets);
  }

  getSheetIndexByName(name: string): number {
    return this.datas.findIndex((data) => isSameName(data.name, name));
  }

  getSheetByName(name: string): FormulaSheet | undefined {
    return this.datas[this.getSheetIndexByName(name)];
  }

  /** Adds the next sheet. Its formulas may name sheets that come later: nobody asks for values before all are there. */
  add(sheet: SheetCells): FormulaValue {
    const added: FormulaSheet = { ...formulaSheet(sheet), spreadsheet: this };
    this.datas.push(added);
    return (row, col) => {
      const cell = added.reader.getCell(row, col);
      const formula = cell && formulaTextOf(cell);
      if (!formula) return undefined;
      const shown = renderFormulaCell(added, cell, row, col, formula);
      // One that nobody can compute shows its own text.
      return shown === formula ? undefined : shown;
    };
  }
}

/** The cells of a sheet, wherever they are kept. */
interface SheetCells {
  name: string;
  rowCount: number;
  colCount: number;
  /** Those of a row between two columns. */
  cellsOf(row: number, first: number, last: number): Iterable<readonly [col: number, cell: SheetCell]>;
  reduce?: NonNullable<FormulaSheet['rowProvider']>['reduce'];
}

function formulaSheet({ name, rowCount, colCount, cellsOf, reduce }: SheetCells): FormulaSheet {
  const getCell = (row: number, col: number) => {
    for (const [, cell] of cellsOf(row, col, col)) return cell;
    return undefined;
  };
  function* iterateRange({ sr, sc, er, ec }: Rect): Iterable<CellBatch> {
    for (let row = sr; row <= Math.min(er, rowCount - 1); row++) {
      const cells = Array.from(cellsOf(row, sc, ec), ([col, cell]) => ({ row, col, cell }));
      if (cells.length > 0) yield { range: { sr: row, sc, er: row, ec }, cells };
    }
  }
  return {
    name,
    reader: { rowCount, colCount, getCell, iterateRange },
    rowProvider: { reduce },
    getCellTextOrDefault: (row, col) => String(getCell(row, col)?.text ?? ''),
  };
}

/** The cells of a grid as formulas read them: without styles, since these may need their values. */
export function gridCells(
  name: string,
  cells: GridCells,
  { bind, segments }: { bind(cell: FilledCell): FormulaBinding; segments: SegmentReader },
): SheetCells {
  const read = (source: CellSource, row: number, item: number): SheetCell => {
    const { formula } = source.cell;
    if (formula === undefined) {
      const text = source.textOf(source.recordOf(item));
      return { text: source.showsData ? dataText(text) : text };
    }
    return {
      text: formula,
      // Of a formula that is computed already nobody asks for it.
      get formulaBinding() {
        return bind(new FilledCell(source, row, item));
      },
    };
  };
  return {
    name,
    rowCount: cells.rowCount,
    colCount: cells.colCount,
    *cellsOf(row, first, last) {
      const seen = new Set<number>();
      for (const [{ sources }, item] of cells.shapesOf(row)) {
        for (const source of sources) {
          const { col } = source;
          if (col < first || col > last || seen.has(col)) continue;
          seen.add(col);
          yield [col, read(source, row, item)];
        }
      }
    },
    reduce: (handle, reducer) =>
      reduceValues(handle.kind === 'instanceSet' ? segments.iterateValues(handle) : [], reducer),
  };
}

/** The cells of a sheet whose rows are stored. */
export const storedCells = ({ name, rows, cols }: Pick<SheetRecord, 'name' | 'rows' | 'cols'>): SheetCells => ({
  name,
  rowCount: rows.len,
  colCount: cols.len,
  *cellsOf(row, first, last) {
    const { cells = {} } = rows[row] ?? {};
    if (first === last) {
      if (cells[first]) yield [first, cells[first]];
      return;
    }
    for (const [col, cell] of Object.entries(cells)) {
      if (Number(col) >= first && Number(col) <= last) yield [Number(col), cell];
    }
  },
});
