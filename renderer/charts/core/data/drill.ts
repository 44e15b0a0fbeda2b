import type { DataFrame } from '../../../kernel/frame/DataFrame';
import { Series } from '../../../kernel/frame/Series';
import type { BoundField, DrillRequest } from '../../contracts';
import { levelsOf } from './columns';

/** One step down the levels of a dimension. */
export interface DrillStep {
  /** Position of the dimension among the bound ones. */
  index: number;
  /** The value that was clicked. */
  config: DrillRequest;
  /** Position of the level that was reached. */
  depth: number;
  /** That level; nothing when the clicked one was the last. */
  drill?: BoundField;
}

/** Finds the level that a request names, and the one below it. */
export function getDrillIndex(
  dimensions: readonly BoundField[],
  request: DrillRequest,
): Omit<DrillStep, 'config'> | undefined {
  for (const [index, dimension] of dimensions.entries()) {
    const levels = dimension.drill ?? [];
    const level = levels.findIndex(({ name }) => name === request.name);
    if (level >= 0) return { index, depth: level + 1, drill: levels[level + 1] };
  }
  return undefined;
}

/** The level to draw of each drilled dimension, and the values that lead there. */
export function analyseDrillDepths(steps: readonly DrillStep[]) {
  const dict: Record<number, BoundField> = {};
  const values = new Map<string, DrillRequest>();
  for (const { index, drill, config } of steps) {
    if (drill) dict[index] = drill;
    values.set(config.name, config);
  }
  return { dict, configList: [...values.values()] };
}

/** The rows along a drill path. A step on a column that the frame lacks leaves none. */
export function filter_by_drill(df: DataFrame, path: readonly DrillRequest[]): DataFrame {
  const steps = path.map(({ uuid, name, value }) => ({
    cells: (df.column(uuid ?? '') ?? df.column(name))?.$data,
    value,
  }));
  const mask = Array.from({ length: df.size }, (_, row) =>
    steps.every(({ cells, value }) => cells && String(cells[row]) === String(value)),
  );
  return df.query(new Series(mask));
}

export const isLastLevel = ({ index, depth }: DrillStep, dimensions: readonly BoundField[]): boolean =>
  depth >= levelsOf(dimensions[index]!).length - 1;
