export { type Dialect, LEGACY, REPORT, SHEET_PREFIX } from './dialects';
export type { CellRef, FormulaNode } from './nodes';
export { parseFormulaText, sheetNames } from './parser';
