import type { CellArea, CellValue, SheetCell, TypeName } from '../../../contracts/sheet';
import { isSameName } from '../../../kernel/cells/references';
import { type CellReference, formulas } from '../formulas';
import type { DataProxy } from './DataProxy';

type Resolver = (reference: CellReference) => SheetCell | null | undefined;

export const formulaOf = (text: unknown): string | undefined => {
  const trimmed = typeof text === 'string' ? text.trim() : '';
  return trimmed.startsWith('=') ? trimmed : undefined;
};

/** Cells of the sheet itself, and of the others in its workbook. */
function resolverOf(data: DataProxy): Resolver {
  return ({ sheetName, row, col }) => {
    if (!sheetName || isSameName(sheetName, data.name)) return data.getCell(row, col);
    return data.spreadsheet?.getSheetByName(sheetName)?.getCell(row, col);
  };
}

const inferType = (data: DataProxy, ri: number, ci: number, formula: string | undefined): TypeName | undefined =>
  (formula &&
    formulas.inferFormulaDataType(formula, {
      resolveReference: resolverOf(data),
      currentSheetName: data.name,
      seenReferences: new Set([`${data.name}!${ri},${ci}`]),
    })) ||
  undefined;

/** Whether an author has said himself what a cell is. A type that follows a formula is marked as such. */
export const hasChosenType = ({ dataType, _formulaDataType }: SheetCell): boolean =>
  dataType !== undefined && !_formulaDataType;

/** The cell with the type that its formula has now: cells that it names may have changed since it was typed. */
export function withFormulaType(data: DataProxy, ri: number, ci: number, cell: SheetCell): SheetCell {
  const formula = formulaOf(cell.text);
  if (!formula || hasChosenType(cell)) return cell;
  const dataType = inferType(data, ri, ci, formula);
  return dataType === cell.dataType ? cell : { ...cell, dataType };
}

/**
 * Keeps the type of a cell in step with what its formula gives. A type that an author or a template has set stays,
 * unless it is the one that the former formula had.
 */
export function syncFormulaDataType(
  data: DataProxy,
  ri: number,
  ci: number,
  text: CellValue,
  { previousCell, preserveUnknownType }: { previousCell?: SheetCell | null; preserveUnknownType?: boolean } = {},
): TypeName | undefined {
  const cell = data.getCell(ri, ci);
  const formula = formulaOf(text);
  const previous = formulaOf((previousCell ?? cell)?.text);
  if (!formula && !previous && !cell?._formulaDataType) return undefined;
  const type = inferType(data, ri, ci, formula);
  const current = cell?.dataType === 'string' ? 'text' : cell?.dataType;
  if (type) {
    if (cell?.dataType !== type || !cell._formulaDataType) {
      Object.assign(data.rows.getCellOrNew(ri, ci), { dataType: type, _formulaDataType: true });
    }
    return type;
  }
  if (preserveUnknownType && current) return undefined;
  if (cell?._formulaDataType || (current && previous !== formula && current === inferType(data, ri, ci, previous))) {
    const own = data.rows.getCellOrNew(ri, ci);
    delete own.dataType;
    delete own._formulaDataType;
  }
  return undefined;
}

/** Brings the formula cells of an area up to date; other cells, and types that were chosen, stay as they are. */
export function syncFormulaDataTypesInRange(data: DataProxy, range: CellArea): void {
  for (const { cells } of data.rows.iterateRange(range)) {
    for (const { row, col, cell } of cells) {
      if (formulaOf(cell.text) && !hasChosenType(cell)) syncFormulaDataType(data, row, col, cell.text);
    }
  }
}

/**
 * All formula cells of a workbook that was just opened. Types flow from sheet to sheet. Templates don't say who has set a
 * type: one that the formula wouldn't give is its author's.
 */
export function syncFormulaDataTypesInWorkbook(sheets: readonly DataProxy[]): void {
  for (const data of sheets) {
    data.changeData(() => {
      data.rows.each((ri) => {
        data.rows.eachCells(ri, (ci, cell) => {
          const formula = formulaOf(cell.text);
          const isOwn = formula && hasChosenType(cell) && inferType(data, ri, ci, formula) !== cell.dataType;
          if (formula && !isOwn) syncFormulaDataType(data, ri, ci, cell.text);
        });
      });
    });
  }
}
