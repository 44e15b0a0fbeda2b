/*
 * Settles for one region which operator carries it out, or gives the stored fallback together with
 * a reason. The rules run in a fixed order: the output range first, then a region with one child,
 * cross tables, the two special layouts, and last the plain detail list. The capability checks
 * answer with ok or a reason, and chosen turns that answer into a candidate. plan.ts copies
 * operator and reason into its decision for the region.
 */
import { isRowDimension } from '../data/regionRows';
import type { SheetModel } from '../read/model';
import type { RegionPlan } from '../records';
import { type CapabilityResult, checkVirtualOutputCapability } from '../segments/capability';
import {
  analyzeNestedVirtualCapability,
  canUseBlockRepeatSegment,
  canUseColumnsSegment,
  canUseCrossTableSegment,
  canUseGroupDetailSegment,
  findGroupDetailTemplateRow,
  hasTieredSummaryShape,
} from '../segments/kinds';
import { type ExecutionEstimate, FORCE_VIRTUAL_BUDGET, shouldUseVirtualExecution } from './estimate';

export const NESTED_GROUP_OPERATOR = 'nested-group';
export const CROSS_TABLE_OPERATOR = 'cross-table';
export const COLUMNS_OPERATOR = 'columns';
export const BLOCK_REPEAT_OPERATOR = 'block-repeat';
export const GROUP_DETAIL_OPERATOR = 'group-detail';
/** Rows are stored, or made one by one where the whole sheet is too large for that. */
export const LEGACY_OPERATOR = 'materialized';

export type Operator =
  | typeof NESTED_GROUP_OPERATOR
  | typeof CROSS_TABLE_OPERATOR
  | typeof COLUMNS_OPERATOR
  | typeof BLOCK_REPEAT_OPERATOR
  | typeof GROUP_DETAIL_OPERATOR
  | typeof LEGACY_OPERATOR;

export interface Candidate {
  operator: Operator;
  reason?: string;
}

const stored = (reason: string): Candidate => ({ operator: LEGACY_OPERATOR, reason });

/**
 * A reason travels only with the stored operator, so a reason in the decision marks a region that
 * fell back.
 */
const chosen = (operator: Operator, result: CapabilityResult): Candidate =>
  result.ok ? { operator } : stored(result.reason);

/**
 * A groupRepeat is refused with or without children, the other two layouts only when they have
 * some.
 */
const isUnsupportedVirtualLayout = ({ layout, children }: RegionPlan): boolean =>
  layout === 'groupRepeat' || (Boolean(children?.length) && (layout === 'columns' || layout === 'blockRepeat'));

/** How a region is carried out. The first rule that decides ends the choice, and none reads a row of data. */
export function chooseCandidate(
  model: SheetModel,
  plan: RegionPlan,
  sourceRows: number,
  estimate: ExecutionEstimate,
): Candidate {
  const { range, children, layout, tree, dimensions } = plan;
  if (!range) return stored('unsupported-layout');
  const output = checkVirtualOutputCapability(model, range);
  if (!output.ok) return stored(output.reason);

  // Regions with no child or with several skip this branch and go on to the rules below.
  if (children?.length === 1) {
    if (isUnsupportedVirtualLayout(plan) || tree) return stored('unsupported-layout');
    const capability = analyzeNestedVirtualCapability(model, plan);
    if (!capability.ok) return stored(capability.reason);
    if (model.conditionalFormats.length > 0) return stored('conditional-formats');
    // The default budget has to be exceeded: an estimate of exactly 100,000 cells is still stored.
    if (!shouldUseVirtualExecution(estimate.runtimeCells)) return stored('below-threshold');
    return { operator: NESTED_GROUP_OPERATOR };
  }
  // One such dimension is enough, and it is asked before the layout, so it also takes precedence
  // over columns and blockRepeat.
  if (dimensions.some((dimension) => !isRowDimension(dimension))) {
    // How many columns it has shows only when it is laid out, and a small one is stored after all.
    const size = { columns: estimate.runtimeCols, budget: FORCE_VIRTUAL_BUDGET };
    return chosen(CROSS_TABLE_OPERATOR, canUseCrossTableSegment(model, plan, sourceRows, size));
  }
  if (layout === 'columns') return chosen(COLUMNS_OPERATOR, canUseColumnsSegment(model, plan, sourceRows));
  if (layout === 'blockRepeat') {
    return chosen(BLOCK_REPEAT_OPERATOR, canUseBlockRepeatSegment(model, plan, sourceRows));
  }
  // The other two layouts have returned by now, so only groupRepeat can be caught here.
  if (isUnsupportedVirtualLayout(plan)) return stored('unsupported-layout');
  const detail = findGroupDetailTemplateRow(model, plan);
  if (!detail) return stored('unsupported-layout');
  // Asked before the detail check, so that subtotals are reported under a reason of their own.
  if (hasTieredSummaryShape(model, plan)) return stored('tiered-summary');
  return chosen(GROUP_DETAIL_OPERATOR, canUseGroupDetailSegment(detail, plan, model, { rowCount: sourceRows }));
}
