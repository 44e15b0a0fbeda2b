import type { ReportDataset, RowProvider, SheetCell, SheetReader } from '../../contracts/sheet';
import type { Language } from './evaluate/compile';

/** A sheet as formulas see it: that of the grid, a page of it, an older table. */
export interface FormulaSheet {
  name: string;
  reader: Pick<SheetReader, 'rowCount' | 'colCount' | 'getCell' | 'iterateRange'>;
  rowProvider?: Pick<RowProvider, 'reduce'>;
  /** Tells whether any row was changed since it came from the provider. */
  rows?: { readonly hasStored: boolean };
  spreadsheet?: FormulaWorkbook;
  getCellTextOrDefault(row: number, column: number): string;
}

/** Names count without regard to case. */
export interface FormulaWorkbook {
  datas: FormulaSheet[];
  formulaDatasets?: ReportDataset[];
  formulaDatasetRevision?: number;
  /** Without one it is that of reports. */
  formulaLanguage?: Language;
  getSheetByName(name: string): FormulaSheet | undefined;
  getSheetIndexByName(name: string): number;
}

/** The cell that is computed. */
export type CurrentCell = { row: number; col: number } & Pick<SheetCell, 'formulaBinding'>;

/** Gives the value of a cell without text. */
export type ValueGetter = (row: number, column: number, reference: string) => unknown;
