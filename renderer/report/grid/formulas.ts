import type { CellValue, SheetCell, TypeName } from '../../contracts/sheet';
import type { SheetWorkbook } from './contracts';
import type { DataProxy } from './model/DataProxy';

export interface CellReference {
  sheetName?: string | null;
  row: number;
  col: number;
}

/** What the sheet asks of the formula library. */
export interface FormulaLibrary {
  /** The type of a formula's result; nothing where it can be any. */
  inferFormulaDataType(
    formula: string,
    options: {
      resolveReference(reference: CellReference): SheetCell | null | undefined;
      currentSheetName: string;
      /** Cells that the formula must not lead back to: "Sales!3,1". */
      seenReferences: Set<string>;
    },
  ): TypeName | null | undefined;
  /** What a formula cell shows. */
  renderFormulaCell(sheet: DataProxy, cell: SheetCell, row: number, col: number, text: string): CellValue;
  invalidateFormulaCache(owner: DataProxy | SheetWorkbook): void;
}

/** Without the library formulas show as they are written. It puts itself in place when it is loaded. */
export const formulas: FormulaLibrary = {
  inferFormulaDataType: () => undefined,
  renderFormulaCell: (_sheet, _cell, _row, _col, text) => text,
  invalidateFormulaCache: () => undefined,
};

export const registerFormulaLibrary = (library: FormulaLibrary): void => void Object.assign(formulas, library);
