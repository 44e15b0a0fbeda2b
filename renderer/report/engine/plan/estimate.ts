import type { Rect } from '../../../contracts/sheet';
import { growsDown, growsRight } from '../analyze/groups';
import type { DataStore } from '../data/store';
import { rowsInRange } from '../layouts/layout';
import type { SheetModel } from '../read/model';
import type { RegionPlan } from '../records';

export interface ExecutionBudget {
  cells: number;
}

/** Larger sheets get their rows when somebody looks at them. */
export const DEFAULT_EXECUTION_BUDGET: ExecutionBudget = { cells: 100_000 };
/** Every region that can do without stored rows is then planned so. */
export const FORCE_VIRTUAL_BUDGET: ExecutionBudget = { cells: 0 };
const DEFAULT_ESTIMATED_CELL_BYTES = 180;

/** Of a report that is larger as a whole, each sheet may store its share: all are made before the first one shows. */
export function budgetOfSheets(cellCounts: readonly number[]): ExecutionBudget {
  const whole = cellCounts.reduce((sum, count) => sum + count, 0);
  const isLarge = shouldUseVirtualExecution(whole);
  return isLarge ? { cells: DEFAULT_EXECUTION_BUDGET.cells / cellCounts.length } : DEFAULT_EXECUTION_BUDGET;
}

export const shouldUseVirtualExecution = (cellCount: number, budget = DEFAULT_EXECUTION_BUDGET): boolean =>
  cellCount > budget.cells;

/** How large a region will be, as far as its template and the number of its records tell. */
export interface ExecutionEstimate {
  sourceRows: number;
  runtimeRows: number;
  runtimeCols: number;
  runtimeCells: number;
  dynamicTemplateCells: number;
  formulaCells: number;
  styledCells: number;
  mergeCount: number;
  estimatedBytes: number;
}

type EstimateInput = Partial<Omit<ExecutionEstimate, 'runtimeCells' | 'estimatedBytes'>> & {
  sourceRows: number;
  runtimeCols: number;
  estimatedCellBytes?: number;
};

export function createExecutionEstimate(input: EstimateInput): ExecutionEstimate {
  const { sourceRows, runtimeRows = sourceRows, runtimeCols, estimatedCellBytes } = input;
  const count = (value = 0) => Math.max(0, value);
  const runtimeCells = count(runtimeRows) * count(runtimeCols);
  return {
    sourceRows: count(sourceRows),
    runtimeRows: count(runtimeRows),
    runtimeCols: count(runtimeCols),
    runtimeCells,
    dynamicTemplateCells: count(input.dynamicTemplateCells),
    formulaCells: count(input.formulaCells),
    styledCells: count(input.styledCells),
    mergeCount: count(input.mergeCount),
    estimatedBytes: runtimeCells * (estimatedCellBytes || DEFAULT_ESTIMATED_CELL_BYTES),
  };
}

/** The records of all sources that a region reads. A source without data has none. */
export function getSourceRowCount(plan: RegionPlan, store: DataStore): number {
  const { join, sourceId, dimensions, measures, details } = plan;
  const fields = [...dimensions, ...measures, ...details].map(({ source }) => source);
  const sources = new Set([join?.mainSource, sourceId, ...fields].filter((source) => source !== undefined));
  return [...sources].reduce((sum, source) => sum + (store.has(source) ? store.get(source).rowCount : 0), 0);
}

export const cellsIn = (model: SheetModel, range: Rect) => rowsInRange(model, range).flatMap(({ cells }) => cells);

export function estimateExecution({ range }: RegionPlan, model: SheetModel, sourceRows: number): ExecutionEstimate {
  if (!range) return createExecutionEstimate({ sourceRows, runtimeCols: 0 });
  const cells = cellsIn(model, range);
  const dynamicTemplateCells = cells.filter((cell) => growsDown(cell) || growsRight(cell)).length;
  return createExecutionEstimate({
    sourceRows,
    runtimeCols: Math.max(1, dynamicTemplateCells || range.ec - range.sc + 1),
    dynamicTemplateCells,
    formulaCells: cells.filter(({ formula }) => formula).length,
    styledCells: cells.filter(({ styleRef }) => styleRef !== undefined).length,
    mergeCount: model.merges.length,
  });
}
