import { FieldType } from '../../../contracts/widget';
import { textOf } from '../../../kernel/frame/Column';
import type { DataFrame } from '../../../kernel/frame/DataFrame';
import { Series } from '../../../kernel/frame/Series';
import { plainDay } from '../../../kernel/periods';
import type { BoundField, DrillRequest } from '../../contracts';
import { getColumnName } from '../base/texts';
import { levelsOf, sourceColumn } from './columns';
import { fieldType } from './format/format';
import { periodOf } from './periods';

/** One step down the levels of a dimension. */
export interface DrillStep {
  /** Position of the dimension among the bound ones. */
  index: number;
  /** The level of which a value was clicked, and that value. */
  level: BoundField;
  config: DrillRequest;
  /** Position of the level that was reached. */
  depth: number;
  /** That level; nothing when the clicked one was the last. */
  drill?: BoundField;
}

/** Tables name a level as their header does, and say in `realname` which field that is. */
const isMeant = (level: BoundField, { name, realname }: DrillRequest) =>
  realname === undefined
    ? [level.name, getColumnName(level)].includes(name)
    : [level.field, level.uuid, level.name].includes(realname);

/** Finds the level that a request names, and the one below it. */
export function getDrillIndex(dimensions: readonly BoundField[], config: DrillRequest): DrillStep | undefined {
  for (const [index, { drill: levels = [] }] of dimensions.entries()) {
    const place = levels.findIndex((level) => isMeant(level, config));
    if (place >= 0) return { index, level: levels[place]!, config, depth: place + 1, drill: levels[place + 1] };
  }
  return undefined;
}

/** The rows of a dataset that hold a clicked value; none when the dataset lacks the column. */
export function filter_by_drill(df: DataFrame, { level, config }: DrillStep): DataFrame {
  const column = sourceColumn(level, df.$columns);
  const wanted = textOf(config.value);
  const cells = column === undefined ? [] : df.getColumnData(column);
  const isDate = fieldType(level) === FieldType.date;
  const period = periodOf(level) ?? ((day: unknown) => day);
  const isWanted = (cell: unknown) => textOf(cell) === wanted || (isDate && textOf(period(plainDay(cell))) === wanted);
  return df.query(new Series(cells.map(isWanted)));
}

/** Goes down from value to value, as far as there are levels and rows. */
export function followPath(df: DataFrame, dimensions: readonly BoundField[], requests: readonly DrillRequest[]) {
  const steps: DrillStep[] = [];
  let rows = df;
  for (const request of requests) {
    const step = getDrillIndex(dimensions, request);
    const below = step?.drill && filter_by_drill(rows, step);
    if (!below?.size) break;
    steps.push(step!);
    rows = below;
  }
  return { steps, rows };
}

export const isLastLevel = ({ index, depth }: DrillStep, dimensions: readonly BoundField[]): boolean =>
  depth >= levelsOf(dimensions[index]!).length - 1;
