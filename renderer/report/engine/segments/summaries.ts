import type { Reducer } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { type CellRef, parseFormulaText, REPORT } from '../../formula/syntax/index';
import type { ModelRow, SheetModel } from '../read/model';
import type { RegionPlan } from '../records';
import { parseFormulaAst } from '../references/parse';
import { ACCEPTED, type CapabilityResult, refuse } from './capability';

/** A formula that is one total over one cell of the template, such as `=SUM(D3)`. */
export interface Summary {
  ref: CellRef;
  reducer: Reducer;
}

const REDUCERS = new Set<string>(['SUM', 'COUNT', 'COUNTA', 'AVG', 'AVERAGE', 'MIN', 'MAX'] satisfies Reducer[]);

export const normalizeSummaryOperation = (name: string): Reducer | undefined => {
  const reducer = name.toUpperCase();
  return REDUCERS.has(reducer) ? (reducer as Reducer) : undefined;
};

/** The total that a formula is, or why it is none. */
export function readSummary(formula: string): Summary | string {
  const node = parseFormulaText(formula, REPORT, true);
  const [argument, another] = node?.kind === 'function' ? node.args : [];
  if (node?.kind !== 'function' || another || argument?.kind !== 'reference' || argument.sheetName !== undefined) {
    return 'unsupported-summary-formula';
  }
  const reducer = normalizeSummaryOperation(node.name);
  if (!reducer) return 'unsupported-summary-function';
  if (argument.mark !== undefined || argument.qualifiers.length > 0) return 'unsupported-summary-selector';
  return { ref: argument.ref, reducer };
}

/** Whether all formulas of a region are totals over its row of data. */
export function collectSummaryDescriptors(rows: readonly ModelRow[], detail: ModelRow): CapabilityResult {
  for (const { index, cells } of rows) {
    for (const { formula } of cells) {
      if (!formula) continue;
      if (index === detail.index) return refuse('detail-formula');
      const summary = readSummary(formula);
      if (typeof summary === 'string') return refuse(summary);
      const isDetail = detail.cells.some(({ col, binding }) => binding?.field && col === summary.ref.col);
      if (summary.ref.row !== detail.index || !isDetail) return refuse('summary-reference-outside-detail');
    }
  }
  return ACCEPTED;
}

/** Whether any formula of the sheet does more with the cells of a region than add them up. */
export function hasOtherReferences({ rows }: SheetModel, { range }: RegionPlan): boolean {
  const isInside = ({ row, col }: CellRef) => range !== null && holdsCell(range, row, col);
  const isOther = (formula: string) => {
    const { refs } = parseFormulaAst(formula);
    const meetsRegion = refs.some(({ ref, last }) => isInside(ref) || (last && isInside(last)));
    return meetsRegion && typeof readSummary(formula) === 'string';
  };
  return rows.some(({ cells }) => cells.some(({ formula }) => formula && isOther(formula)));
}
