/*
 * Tells whether a sheet gets its rows from a provider: its cells must exceed the budget, by
 * default 100,000, and its paging must leave the sheet whole.
 */
import type { SheetPaging } from '../../../contracts/sheet';
import { shouldUseVirtualExecution } from '../plan/estimate';
import { GROUP_PAGING, normalizeGroupPaging } from '../read/paging';

const NO_PAGING = 0;
const ROW_PAGING = 1;

/** Whether pages are cut from the rows of the whole sheet, as they come. */
export function keepsSheetWhole(paging: SheetPaging | undefined): boolean {
  if (!paging || paging.inline === true) return true;
  const { type } = normalizeGroupPaging(paging);
  const wholeTypes = [NO_PAGING, ROW_PAGING, GROUP_PAGING];
  // Number lets a type written as the text 1 match too.
  return type === undefined || type === null || type === 'preview' || wholeTypes.includes(Number(type));
}

export const needsRowProvider = (
  cellCount: number,
  paging: SheetPaging | undefined,
  budget?: { cells: number },
): boolean => shouldUseVirtualExecution(cellCount, budget) && keepsSheetWhole(paging);
