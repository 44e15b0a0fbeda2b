/*
 * Maps the codes and words for a data type to one type name, and otherwise gives neutral answers:
 * no type is inferred, and a cell's text is rendered as it came.
 */
import type { CellValue, SheetCell, TypeName } from '../../../contracts/sheet';
import type { DataProxy } from './DataProxy';

// Stands in for renderer/report/formula until that has them.
export const invalidateFormulaCache = (_owner: unknown): void => undefined;
/**
 * Keys are compared as lower-case text, so 1, '1' and 'Date' all give 'date'; null becomes 'null',
 * which has no entry, and gives undefined.
 */
export const normalizeFormulaDataType = (value: unknown): TypeName | undefined =>
  ({ 1: 'date', 2: 'number', 3: 'text', string: 'text', text: 'text', number: 'number', date: 'date' })[
    String(value).toLowerCase()
  ] as TypeName | undefined;
export const inferFormulaDataType = (
  _formula: string,
  _options: {
    resolveReference?(reference: { sheetName?: string; row: number; col: number }): unknown;
    currentSheetName?: string;
    seenReferences?: Set<string>;
  },
): TypeName | undefined => undefined;
export const renderFormulaCell = (
  _sheet: DataProxy,
  _cell: SheetCell,
  _row: number,
  _col: number,
  text: string,
): CellValue => text;
