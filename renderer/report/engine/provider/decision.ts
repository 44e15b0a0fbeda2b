import type { SheetPaging } from '../../../contracts/sheet';
import { GROUP_PAGING, normalizeGroupPaging } from '../read/paging';

export interface ExecutionBudget {
  cells: number;
}

/** Larger sheets get their rows when somebody looks at them. */
const DEFAULT_EXECUTION_BUDGET: ExecutionBudget = { cells: 100_000 };

const NO_PAGING = 0;
const ROW_PAGING = 1;

/** Whether pages are cut from the rows of the whole sheet, as they come. */
function keepsSheetWhole(paging: SheetPaging | undefined): boolean {
  if (!paging || paging.inline === true) return true;
  const { type } = normalizeGroupPaging(paging);
  const wholeTypes = [NO_PAGING, ROW_PAGING, GROUP_PAGING];
  return type === undefined || type === null || type === 'preview' || wholeTypes.includes(Number(type));
}

export const needsRowProvider = (
  cellCount: number,
  paging: SheetPaging | undefined,
  budget = DEFAULT_EXECUTION_BUDGET,
): boolean => cellCount > budget.cells && keepsSheetWhole(paging);
