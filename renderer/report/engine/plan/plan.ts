import type { Rect } from '../../../contracts/sheet';
import type { DataStore } from '../data/store';
import type { SheetModel } from '../read/model';
import type { RegionPlan } from '../records';
import type { VirtualSegment } from '../segments/VirtualSegment';
import { chooseCandidate, LEGACY_OPERATOR, type Operator } from './choose';
import { type ExecutionEstimate, estimateExecution, getSourceRowCount } from './estimate';

/** How a region was to be carried out, how it was, and what came of it. */
export interface OperatorDecision {
  regionIndex: number;
  regionId: string;
  range: Rect | null;
  candidateOperator: Operator;
  selectedOperator: Operator;
  estimate: ExecutionEstimate;
  /** Why the region has no segment; nothing while a virtual operator stands. */
  fallbackReason?: string;
  actualRuntimeCells: number;
  virtualRowCount: number;
}

/** What a region has become, by its place among the plans. */
export interface RegionResult {
  regionIndex: number;
  size: number;
  segment: VirtualSegment | undefined;
  /** Why it has no segment, where its data have decided that. */
  reason?: string;
}

export interface PhysicalExecutionPlan {
  decisions: readonly OperatorDecision[];
  getDecision(regionIndex: number): OperatorDecision | undefined;
  recordResult(regions: readonly RegionResult[]): void;
}

/** Decides for each region of a sheet how it is carried out, before any of its rows is read. */
export function createPhysicalExecutionPlan(
  model: SheetModel,
  plans: readonly RegionPlan[],
  store: DataStore,
): PhysicalExecutionPlan {
  const decisions = plans.map((plan, regionIndex): OperatorDecision => {
    const sourceRows = getSourceRowCount(plan, store);
    const estimate = estimateExecution(plan, model, sourceRows);
    const { operator, reason } = chooseCandidate(model, plan, sourceRows, estimate);
    return {
      regionIndex,
      regionId: `region-${regionIndex}`,
      range: plan.range,
      candidateOperator: operator,
      selectedOperator: operator,
      estimate,
      fallbackReason: reason,
      actualRuntimeCells: 0,
      virtualRowCount: 0,
    };
  });
  return {
    decisions,
    getDecision: (regionIndex) => decisions[regionIndex],
    recordResult(regions) {
      for (const { regionIndex, size, segment, reason } of regions) {
        const decision = decisions[regionIndex]!;
        decision.actualRuntimeCells = size;
        decision.virtualRowCount = segment?.rowCount ?? 0;
        if (segment || decision.selectedOperator === LEGACY_OPERATOR) continue;
        decision.selectedOperator = LEGACY_OPERATOR;
        decision.fallbackReason = reason ?? 'selected-operator-produced-no-segment';
      }
    },
  };
}
