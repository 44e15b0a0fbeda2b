export { type Dialect, LEGACY, REPORT } from './dialects';
export type { CellRef, FormulaNode } from './nodes';
export { parseFormulaText } from './parser';
