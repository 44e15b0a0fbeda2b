/** A cell as a formula names it; rows and columns from 0. */
export interface CellRef {
  row: number;
  col: number;
}

interface Placed {
  /** Where the node stands in the text. */
  start: number;
  end: number;
}

/** The text behind an address that chooses among its cells: "[A3:-1]" or "{B3>5}", with its brackets. */
export type Qualifier = string;

export type FormulaNode = Placed &
  (
    | { kind: 'literal'; value: number | string | boolean }
    /** "#REF!" and the like, written where a reference was lost. */
    | { kind: 'error'; value: string }
    /** A mark is a "$" or "&" that stands only before the column. */
    | {
        kind: 'reference';
        ref: CellRef;
        mark?: string;
        sheetName?: string;
        lastSheetName?: string;
        qualifiers: Qualifier[];
      }
    /** Whole columns reach from row 0 to infinity, and whole rows likewise. `lastSheetName` ends a span of sheets. */
    | { kind: 'range'; first: CellRef; last: CellRef; sheetName?: string; lastSheetName?: string }
    | { kind: 'array'; rows: FormulaNode[][] }
    | { kind: 'function'; name: string; args: FormulaNode[] }
    | { kind: 'binary'; operator: string; left: FormulaNode; right: FormulaNode }
    | { kind: 'unary'; operator: string; argument: FormulaNode }
    /** A word that is no function, or nothing between two commas. */
    | { kind: 'name'; name: string }
    | { kind: 'empty' }
    | { kind: 'invalid'; message: string }
  );
