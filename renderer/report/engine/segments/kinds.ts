/*
 * Decides for each layout whether a region can be described by a segment, before any of its rows
 * are made. Each test first makes sure that it has the right plan, then hands firstRefusal a list
 * of reasons, so the order of the list settles which reason is reported when several apply. Most
 * lists end with the size, the number of records times the cells that each one fills. The tests
 * change nothing and don't depend on each other.
 */
import { growsDown, growsRight } from '../analyze/groups';
import { rowsInRange } from '../layouts/layout';
import { innerGroups } from '../layouts/nested';
import { tieredShape } from '../layouts/tiered';
import { cellsIn, DEFAULT_EXECUTION_BUDGET, type ExecutionBudget, shouldUseVirtualExecution } from '../plan/estimate';
import type { ModelRow, SheetModel } from '../read/model';
import type { RegionPlan } from '../records';
import {
  type CapabilityResult,
  checkVirtualOutputCapability,
  firstRefusal,
  isSpecial,
  isSpecialOrWide,
  mergesIn,
  refuse,
} from './capability';
import { collectSummaryDescriptors, hasOtherReferences } from './summaries';

/**
 * Which regions may be described instead of stored. The tests read the template and the number of records alone, and
 * answer with the first reason against it.
 */

const isReordered = ({ filter, headerFilter, tree, sort }: RegionPlan) =>
  Boolean(filter || headerFilter?.length || tree || sort?.length);

/**
 * Parses the formulas of the whole sheet, not just those of the region, since a formula elsewhere
 * may point into it. The pair puts that work off until the checks before it have passed.
 */
const references = (model: SheetModel, plan: RegionPlan): [string, () => boolean] => [
  'formula-reference',
  () => hasOtherReferences(model, plan),
];

/**
 * Each record repeats the whole block, so fixed texts count towards the size too: 10000 records of
 * a block with 6 cells make 60000.
 */
export function canUseBlockRepeatSegment(
  model: SheetModel,
  plan: RegionPlan,
  rowCount: number,
  budget: ExecutionBudget = DEFAULT_EXECUTION_BUDGET,
): CapabilityResult {
  const { range, layout } = plan;
  if (!range || layout !== 'blockRepeat') return refuse('unsupported-layout');
  const cells = cellsIn(model, range);
  return firstRefusal(
    () => checkVirtualOutputCapability(model, range),
    ['unsupported-plan-feature', () => isReordered(plan)],
    ['no-data', () => cells.length === 0 || rowCount === 0],
    ['unsupported-cell-feature', () => cells.some(isSpecialOrWide)],
    ['merge', () => mergesIn(model, range).length > 0],
    references(model, plan),
    ['below-threshold', () => !shouldUseVirtualExecution(rowCount * cells.length, budget)],
  );
}

export function canUseColumnsSegment(
  model: SheetModel,
  plan: RegionPlan,
  rowCount: number,
  budget: ExecutionBudget = DEFAULT_EXECUTION_BUDGET,
): CapabilityResult {
  const { range, layout } = plan;
  if (!range || layout !== 'columns') return refuse('unsupported-layout');
  // Takes the rows of the range over their full width, to find cells beside it. With a range of
  // B2:C3 a text in E2 has column 4, beyond 2, and refuses the region. Once that check has passed,
  // the cells counted for the size are those of the range alone.
  const cells = cellsIn(model, { ...range, sc: 0, ec: Number.POSITIVE_INFINITY });
  return firstRefusal(
    () => checkVirtualOutputCapability(model, range),
    ['unsupported-plan-feature', () => isReordered(plan)],
    ['no-data', () => cells.length === 0 || rowCount === 0],
    ['static-cells-outside-range', () => cells.some(({ col }) => col < range.sc || col > range.ec)],
    ['unsupported-cell-feature', () => cells.some(isSpecial)],
    ['merge', () => mergesIn(model, range).length > 0],
    references(model, plan),
    ['below-threshold', () => !shouldUseVirtualExecution(rowCount * cells.length, budget)],
  );
}

/**
 * The width depends on the data, so the caller passes the number of output columns instead of
 * having template cells counted. Paging, merges and cell styles aren't looked at here; an ok says
 * nothing about them.
 */
export function canUseCrossTableSegment(
  model: SheetModel,
  plan: RegionPlan,
  rowCount: number,
  { columns, budget = DEFAULT_EXECUTION_BUDGET }: { columns: number; budget?: ExecutionBudget },
): CapabilityResult {
  const { range, layout } = plan;
  if (!range || layout !== 'expand') return refuse('unsupported-layout');
  return firstRefusal(
    ['sibling-groups', () => Boolean(plan.children?.length)],
    ['unsupported-plan-feature', () => plan.tree !== undefined],
    ['no-data', () => rowCount === 0],
    references(model, plan),
    ['below-threshold', () => !shouldUseVirtualExecution(rowCount * columns, budget)],
  );
}

/** The row of a region that stands once for each record. */
export const findGroupDetailTemplateRow = (model: SheetModel, { range }: RegionPlan): ModelRow | undefined =>
  range
    ? rowsInRange(model, range).find(({ cells }) => cells.some((cell) => cell.binding && growsDown(cell)))
    : undefined;

/**
 * Only the detail row is repeated, so its cells alone make up the size, and a merge is a hindrance
 * only where it crosses that row. Formulas in the other rows may stay if they are totals over a
 * bound column of the detail row. A sort is no reason against the region here, as it is for blocks
 * and columns.
 */
export function canUseGroupDetailSegment(
  detail: ModelRow,
  plan: RegionPlan,
  model: SheetModel,
  { rowCount, budget }: { rowCount: number; budget?: ExecutionBudget },
): CapabilityResult {
  const { range, layout, filter, tree } = plan;
  if (!range) return refuse('missing-range');
  const { cells } = detail;
  // A formula in the detail row would also fail as an unsupported cell feature; its own check
  // comes first so that the reason is the more exact one.
  return firstRefusal(
    ['sibling-groups', () => Boolean(plan.children?.length)],
    ['unsupported-layout', () => layout === 'blockRepeat' || layout === 'columns'],
    ['filter', () => filter !== undefined],
    ['tree', () => tree !== undefined],
    ['merge', () => mergesIn(model, range).some(({ sr, er }) => sr <= detail.index && er >= detail.index)],
    ['no-data', () => rowCount === 0],
    ['empty-template-row', () => cells.length === 0],
    ['detail-formula', () => cells.some(({ formula }) => formula)],
    ['unsupported-cell-feature', () => cells.some(isSpecial)],
    ['right-expansion', () => cells.some(growsRight)],
    ['no-down-binding', () => !cells.some((cell) => cell.binding && growsDown(cell))],
    () => checkVirtualOutputCapability(model, range),
    ['below-threshold', () => !shouldUseVirtualExecution(rowCount * cells.length, budget)],
    () => collectSummaryDescriptors(rowsInRange(model, range), detail),
    references(model, plan),
  );
}

export const hasTieredSummaryShape = (model: SheetModel, plan: RegionPlan): boolean =>
  tieredShape(model, plan) !== undefined;

/** One group within another one, whose formulas add up its cells. */
export function analyzeNestedVirtualCapability(model: SheetModel, plan: RegionPlan): CapabilityResult {
  const [child] = innerGroups(plan);
  // The range is tested first because without one no formula counts as pointing into the region.
  // The size isn't tested here, so an ok doesn't mean that the region is large enough.
  return firstRefusal(
    ['missing-range', () => plan.range === null],
    ['no-down-binding', () => child === undefined],
    ['unsupported-layout', () => Boolean(child?.children?.length)],
    ['filter', () => Boolean(child?.filter || child?.headerFilter?.length)],
    references(model, plan),
  );
}
