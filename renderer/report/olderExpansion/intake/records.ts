import { Column } from '../../../kernel/frame/Column';
import { compileFilter } from '../../engine/data/filter';
import { performJoin } from '../../engine/data/join';
import { isRowDimension } from '../../engine/data/regionRows';
import { type DataStore, ReadonlyDataFrame } from '../../engine/data/store';
import type { RegionPlan } from '../../engine/records';
import { findColumn } from './datasets';

const JOINS = [undefined, '', 'left', 'inner', 'full'];
const NO_ROWS = new ReadonlyDataFrame(0, [], () => undefined);

const frameOf = (data: DataStore, source: string): ReadonlyDataFrame => (data.has(source) ? data.get(source) : NO_ROWS);

/** The records of a group: those of its dataset, of a join, or of several datasets side by side. */
export const recordsOf = (plan: RegionPlan, data: DataStore): ReadonlyDataFrame =>
  joinedRecords(plan, data).withPeriods(data.dates);

function joinedRecords({ join, sourceId, ...plan }: RegionPlan, data: DataStore): ReadonlyDataFrame {
  if (join) {
    if (!JOINS.includes(join.joinType)) throw new Error(`不支持的连接类型: ${join.joinType}`);
    return performJoin(join, frameOf(data, join.mainSource), data);
  }
  const [down, across] = [plan.dimensions.filter(isRowDimension), plan.dimensions.filter((d) => !isRowDimension(d))];
  const sources = new Set([...down, ...plan.measures, ...plan.details, ...across].map(({ source }) => source));
  return sources.size > 1 ? sideBySide([...sources], data) : frameOf(data, sourceId);
}

/** Row by row, without any key: the first row of each dataset, the second, and so on. A shorter one ends earlier. */
function sideBySide(sources: readonly string[], data: DataStore): ReadonlyDataFrame {
  const frames = sources.map((source) => frameOf(data, source));
  const size = Math.max(...frames.map(({ rowCount }) => rowCount));
  const fields = [...new Set(frames.flatMap((frame) => frame.fields))];
  return new ReadonlyDataFrame(size, fields, (field, source) => {
    const named = source === undefined ? frames : frames.filter((_, place) => sources[place] === source);
    const owner = named.find((frame) => frame.column(field));
    const column = owner?.column(field);
    return column && Column.of(size, (row) => (row < owner!.rowCount ? column.at(row) : null));
  });
}

/** A frame of these rows alone, which stand in their order. What is known of the whole one holds on where none is left out. */
export const onlyRows = (frame: ReadonlyDataFrame, rows: readonly number[]): ReadonlyDataFrame =>
  rows.length === frame.rowCount ? frame : frame.take(Int32Array.from(rows));

/** Of some rows those that pass the author's filter, and each of the reader's. */
export function passingRows(
  frame: ReadonlyDataFrame,
  rows: readonly number[],
  { filter, headerFilter = [] }: Pick<RegionPlan, 'filter' | 'headerFilter'>,
): readonly number[] {
  const tests = [filter, ...headerFilter].flatMap((entry) => {
    const test =
      entry &&
      compileFilter<number>(entry, (name) => {
        const column = findColumn(frame, name);
        return (row) => column?.at(row);
      });
    return test ?? [];
  });
  return tests.length === 0 ? rows : rows.filter((row) => tests.every((test) => test(row)));
}
