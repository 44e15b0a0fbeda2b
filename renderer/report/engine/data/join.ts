import { Column } from '../../../kernel/frame/Column';
import { groupRows } from '../../../kernel/frame/Groupby';
import type { JoinModel, KeyPair } from '../read/model';
import type { FieldRef } from '../records';
import { type DataStore, ReadonlyDataFrame } from './store';

const NO_ROW = -1;

/** The rows of a group's main source, with those of its relations beside them. A source without data changes nothing. */
export function performJoin(
  { joinType, relations }: JoinModel,
  main: ReadonlyDataFrame,
  store: DataStore,
): ReadonlyDataFrame {
  return relations.reduce((rows, { source, on, onFields }) => {
    const pairs = joinPairs(onFields, on);
    if (!source || pairs.length === 0 || !store.has(source)) return rows;
    return joinFrames(rows, store.get(source), { source, pairs, joinType });
  }, main);
}

const joinPairs = (onFields: readonly KeyPair[] | undefined, on: KeyPair | undefined): KeyPair[] =>
  (onFields?.length ? onFields : on ? [on] : []).filter(({ local, foreign }) => local && foreign);

interface Relation {
  source: string;
  pairs: readonly KeyPair[];
  joinType?: string;
}

function joinFrames(
  main: ReadonlyDataFrame,
  related: ReadonlyDataFrame,
  { source, pairs, joinType }: Relation,
): ReadonlyDataFrame {
  // Keys are values by their text, and null meets null: coded side by side, equal keys fall into one group.
  const size = main.rowCount + related.rowCount;
  const keys = pairs.map(({ local, foreign }) =>
    append(size, [main.rowCount, main.find(local)], related.find(foreign)),
  );
  const { of, count } = groupRows(
    keys.map((key) => key.codes),
    size,
  );

  // The related rows of each key, one key after the other.
  const starts = new Int32Array(count + 1);
  for (let row = main.rowCount; row < size; row++) starts[of[row]! + 1]!++;
  for (let key = 0; key < count; key++) starts[key + 1]! += starts[key]!;
  const filed = starts.slice();
  const rowsByKey = new Int32Array(related.rowCount);
  for (let row = 0; row < related.rowCount; row++) rowsByKey[filed[of[main.rowCount + row]!]!++] = row;

  const left: number[] = [];
  const right: number[] = [];
  const add = (mainRow: number, relatedRow: number) => {
    left.push(mainRow);
    right.push(relatedRow);
  };
  const isMatched = new Uint8Array(count);
  for (let row = 0; row < main.rowCount; row++) {
    const key = of[row]!;
    isMatched[key] = 1;
    for (let place = starts[key]!; place < starts[key + 1]!; place++) add(row, rowsByKey[place]!);
    if (starts[key] === starts[key + 1] && joinType !== 'inner') add(row, NO_ROW);
  }
  if (joinType === 'full') {
    for (let row = 0; row < related.rowCount; row++) if (!isMatched[of[main.rowCount + row]!]) add(NO_ROW, row);
  }
  const shared = pairs.filter(({ local, foreign }) => local === foreign).map(({ local }) => local);
  return sideBySide([main, Int32Array.from(left)], [related, Int32Array.from(right)], source, shared);
}

type Chosen = [frame: ReadonlyDataFrame, rows: Int32Array];

/**
 * Where both sides have a field, its bare name is that of the main row. A cell that is bound to one source reads that
 * one alone, or else a budget without orders would count among the orders; only keys have the same value on both sides.
 */
function sideBySide(
  [main, left]: Chosen,
  [related, right]: Chosen,
  relatedSource: string,
  sharedKeys: readonly string[],
): ReadonlyDataFrame {
  const at = (column: Column | undefined, row: number) => (column && row !== NO_ROW ? column.at(row) : undefined);
  const fields = [...new Set([...main.fields, ...related.fields])];
  return new ReadonlyDataFrame(left.length, fields, (field, source) => {
    const there = related.column(field);
    if (source === relatedSource && there) return Column.of(right.length, (row) => at(there, right[row]!));
    const here = main.column(field, source);
    if (!here && !there) return undefined;
    const isOfMain = here !== undefined && source !== undefined && !sharedKeys.includes(field);
    return Column.of(left.length, (row) => {
      const value = at(here, left[row]!);
      return value === undefined && !isOfMain ? at(there, right[row]!) : value;
    });
  });
}

/** Names the source of each row, where a region has rows of several ones. */
export const SOURCE_OF = '__source_of';

/**
 * The rows of all sources that a region binds, one source after the other. None is combined with another. Of `separate`
 * fields each source has its own, which cells bound to it show.
 */
export function unionAllSources(
  fields: readonly Pick<FieldRef, 'source'>[],
  mainSource: string,
  main: ReadonlyDataFrame,
  store: DataStore,
  separate: ReadonlySet<string> = new Set(),
): ReadonlyDataFrame {
  const others = new Set(fields.map(({ source }) => source).filter((source) => source && source !== mainSource));
  const known = [...others].filter((source) => store.has(source));
  if (known.length === 0) return main;
  const owners = new Array<string>(main.rowCount).fill(mainSource);
  const rows = known.reduce((before, source) => {
    const next = store.get(source);
    const size = before.rowCount + next.rowCount;
    for (let row = 0; row < next.rowCount; row++) owners.push(source);
    return new ReadonlyDataFrame(size, [...new Set([...before.fields, ...next.fields])], (field) => {
      const [first, second] = [before.column(field), next.column(field)];
      return first || second ? append(size, [before.rowCount, first], second) : undefined;
    });
  }, main);
  return new ReadonlyDataFrame(rows.rowCount, rows.fields, (field, source) => {
    if (field === SOURCE_OF) return Column.of(owners.length, (row) => owners[row]);
    const column = rows.column(field);
    if (!column || source === undefined || !separate.has(field)) return column;
    return Column.of(owners.length, (row) => (owners[row] === source ? column.at(row) : undefined));
  });
}

/** One column after another; where one is missing, its rows have no value. */
const append = (size: number, [length, first]: [number, Column | undefined], second: Column | undefined): Column =>
  Column.of(size, (row) => (row < length ? first?.at(row) : second?.at(row - length)));
