import type { Rect } from '../../../contracts/sheet';
import { textOf } from '../../../kernel/frame/Column';
import type { CellRef } from '../../formula/syntax/index';
import type { ReadonlyDataFrame } from '../data/store';
import { type CellSource, type Keys, keyValues } from '../layouts/cell';
import {
  type InstanceSet,
  instanceAt,
  lowerBound,
  type OutputCell,
  type RuntimeIndexes,
  rangesOf,
  singleCell,
} from './instances';

/** The formula cell for which references are chosen. */
export interface FormulaPlace extends OutputCell {
  source: CellSource;
  item: number;
}

const NONE: readonly Rect[] = [];

/** The one cell that a plain reference means where one value is wanted; nothing when several fit as well. */
export function chooseDefaultScalar(
  indexes: RuntimeIndexes,
  ref: CellRef,
  place: FormulaPlace,
): OutputCell | undefined {
  const instances = indexes.near(ref, place);
  if (!instances) return undefined;
  const onRow = instances.onRow(place.row);
  return (
    singleCell(sameScope(instances, place)) ??
    chooseDeclaredGroupScalar(indexes, instances, ref, place) ??
    closingCell(instances, place) ??
    singleCell(declaredGroup(instances, place)) ??
    (onRow.length === 1 ? onRow[0] : singleCell(instances.all()))
  );
}

/** The cells that a plain reference means where many values are wanted: the nearest that belong to the formula. */
export function chooseDefaultSet(indexes: RuntimeIndexes, ref: CellRef, place: FormulaPlace): readonly Rect[] {
  const instances = indexes.near(ref, place);
  if (!instances) return NONE;
  const { row, col, source } = place;
  const peers = indexes.near({ row: source.templateRow, col: source.cell.col }, place);
  const choices: (() => readonly Rect[])[] = [
    () => sameScope(instances, place),
    () => declaredGroup(instances, place),
    () => asRanges([closingCell(instances, place) ?? []].flat()),
    () => {
      // A formula that repeats along its row covers what stands between it and its copy before.
      const before = Math.max(-1, ...(peers?.onRow(row) ?? []).map((peer) => peer.col).filter((other) => other < col));
      return asRanges(instances.onRow(row).filter((cell) => cell.col > before && cell.col < col));
    },
    () => asRanges(instances.onRow(row)),
    // A total that stands once is about everything, also where subtotals stand between its cells.
    () => (peers?.rows.length === 1 ? NONE : instances.blockAbove(row)),
    () => instances.all(),
  ];
  for (const choose of choices) {
    const ranges = choose();
    if (ranges.length > 0) return ranges;
  }
  return NONE;
}

/**
 * A range of the template with the cells that it doesn't have, so that the fifth row is the fifth. Nothing where its columns
 * were multiplied.
 */
export function chooseWholeRange(indexes: RuntimeIndexes, range: Rect, place: FormulaPlace): Rect[] | undefined {
  const inRange = indexes.within(range);
  const shifts = new Set(inRange.flatMap((ref) => chooseDefaultSet(indexes, ref, place).map(({ sc }) => sc - ref.col)));
  if (shifts.size > 1) return undefined;
  const [shift = 0] = shifts;
  const [sc, ec] = [range.sc + shift, range.ec + shift];
  const found: Rect[] = [];
  // A cell that is missing stands in the rows of its neighbours, and an empty row between those around it.
  let next = range.sr;
  for (const ref of indexes.rowsWithin(range)) {
    const rows = chooseDefaultSet(indexes, ref, place);
    const [first] = rows;
    const last = found.at(-1);
    const empty = ref.row - next;
    if (first && empty > 0 && (!last || first.sr - last.er - 1 === empty)) {
      found.push({ sr: Math.max(first.sr - empty, 0), er: first.sr - 1, sc, ec });
    }
    found.push(...rows.map(({ sr, er }) => ({ sr, er, sc, ec })));
    next = ref.row + 1;
  }
  const last = found.at(-1);
  if (!last) return undefined;
  last.er += range.er - next + 1;
  return joined(found);
}

/** Ranges of the same columns from top to bottom, those that touch as one. */
function joined(ranges: readonly Rect[]): Rect[] {
  const result: Rect[] = [];
  for (const range of ranges.toSorted((one, other) => one.sr - other.sr)) {
    const last = result.at(-1);
    if (last && range.sr <= last.er + 1) last.er = Math.max(last.er, range.er);
    else result.push({ ...range });
  }
  return result;
}

/** The cell that belongs to the formula's own place: its group's, its row's, or what all cells above agree in. */
export function chooseContextInstance(
  indexes: RuntimeIndexes,
  ref: CellRef,
  place: FormulaPlace,
): OutputCell | undefined {
  const instances = indexes.near(ref, place);
  const ofGroup = instances && chooseDeclaredGroupScalar(indexes, instances, ref, place);
  if (ofGroup) return ofGroup;
  const onRow = instances?.onRow(place.row) ?? [];
  const below = { row: place.row, col: ref.col };
  // A row of another kind may have the value in the same column, as a subtotal has its group's name.
  if (onRow.length === 0 && textOf(indexes.valueAt(below)) !== '') return below;
  if (!instances) return undefined;
  const chosen =
    singleCell(sameScope(instances, place)) ?? (onRow.length === 1 ? onRow[0] : singleCell(instances.all()));
  if (chosen) return chosen;
  return indexes.agreed(instances.blockAbove(place.row));
}

const asRanges = (cells: readonly OutputCell[]): Rect[] =>
  cells.map(({ row, col }) => ({ sr: row, sc: col, er: row, ec: col }));

/** Of a row that closes groups: the instances in the rows of its own group. */
function declaredGroup(instances: InstanceSet, { row, source, item }: FormulaPlace): readonly Rect[] {
  const closes = source.filling?.closes;
  const isOwnRow = instances.places[0]!.source.templateRow === source.templateRow;
  return closes && !isOwnRow ? instances.between(closes.starts[item]!, row) : NONE;
}

/** Of a row that closes groups: the cell below the group in which the formula stands. */
function closingCell({ places }: InstanceSet, { row }: FormulaPlace): OutputCell | undefined {
  const [closing] = places;
  return closing!.source.filling?.closes && instanceAt(closing!, row);
}

/** Below a group, the cell of its dimension means the value that the group is about. */
function chooseDeclaredGroupScalar(
  indexes: RuntimeIndexes,
  instances: InstanceSet,
  ref: CellRef,
  place: FormulaPlace,
): OutputCell | undefined {
  if (indexes.namesCopy(ref, place)) return instances.onRow(place.row)[0] ?? instances.cells[0];
  if (!place.source.filling?.closes?.columns.includes(ref.col)) return undefined;
  const [first] = declaredGroup(instances, place);
  return first && { row: first.sr, col: first.sc };
}

/** The instances with the same row and column keys as the formula, as far as both have any. */
function sameScope(set: InstanceSet, { source, item }: FormulaPlace): readonly Rect[] {
  const { filling: own } = source;
  if (!own?.rowKeys && !own?.colKeys && !own?.keyedByItem) return NONE;
  return set.forColumn(source, sharesKeys).flatMap((instances) => {
    const { rows, items } = instances;
    const { filling, col } = instances.source;
    const rowKeys = own.rowKeys && filling?.rowKeys;
    if (!rowKeys && !own.keyedByItem) return rangesOf(instances);
    const record = rowKeys ? findRecord(rowKeys, own.rowKeys!, item) : item;
    const found = record === undefined ? -1 : lowerBound(items, record);
    return items[found] === record ? [{ sr: rows[found]!, sc: col, er: rows[found]!, ec: col }] : [];
  });
}

/** Whether two columns of a sheet have keys in common: those of a cross table, or the items of a report in columns. */
function sharesKeys({ filling: one }: CellSource, { filling: other }: CellSource): boolean {
  if (one?.keyedByItem && other?.keyedByItem) return one.plan === other.plan;
  const colKeys = one?.colKeys && other?.colKeys;
  if (colKeys) return findRecord(colKeys, one.colKeys!, 0) === colKeys.record;
  return Boolean(one?.rowKeys && other?.rowKeys);
}

const recordsByKey = new WeakMap<ReadonlyDataFrame, Map<string, number>>();

/** The record of one table's keys that has the values of another's: tables over the same dimensions know each other. */
function findRecord(keys: Keys, own: Keys, item: number): number | undefined {
  if (keys.frame === own.frame) return own.record ?? item;
  let records = recordsByKey.get(keys.frame);
  if (!records) {
    records = new Map();
    for (let record = keys.frame.rowCount - 1; record >= 0; record--) {
      records.set(keyText(keyValues({ ...keys, record }, record)), record);
    }
    recordsByKey.set(keys.frame, records);
  }
  return records.get(keyText(keyValues(own, item)));
}

const keyText = (values: readonly unknown[]) => values.map(textOf).join('\0');
