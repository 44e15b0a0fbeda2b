import { Column } from '../../../kernel/frame/Column';
import { crossRows } from '../data/crossing';
import { isRowDimension, type RegionRows } from '../data/regionRows';
import { compareTexts } from '../data/sort';
import { ReadonlyDataFrame } from '../data/store';
import type { FieldRef } from '../records';

const NO_RECORD = -1;

/**
 * The rows that tables side by side have in common: for each value of their first dimension as many as the longest of
 * them needs, so that every number stands on the row of its value.
 */
export class SharedRows {
  readonly #places = new Map<string, { start: number; length: number }>();
  readonly #count: number;

  constructor(lengths: ReadonlyMap<string, number>) {
    let start = 0;
    for (const [value, length] of lengths) {
      this.#places.set(value, { start, length });
      start += length;
    }
    this.#count = start;
  }

  /** The record of each shared row; negative where a table has fewer than others. */
  recordsOf(frame: ReadonlyDataFrame, { field, source }: FieldRef): Int32Array {
    const records = new Int32Array(this.#count).fill(NO_RECORD);
    const { codes, texts } = frame.column(field, source)!.codes;
    const next = texts.map((text) => this.#places.get(text)?.start ?? 0);
    for (let record = 0; record < frame.rowCount; record++) records[next[codes[record]!]!++] = record;
    return records;
  }

  /** A table's rows with the gaps. Each value is named once, also where the table has nothing for it. */
  spread(frame: ReadonlyDataFrame, dimension: FieldRef): ReadonlyDataFrame {
    const records = this.recordsOf(frame, dimension);
    const names = new Array<string>(this.#count);
    for (const [value, { start, length }] of this.#places)
      names.fill(value, start, start + (dimension.merge ? length : 1));
    return new ReadonlyDataFrame(this.#count, frame.fields, (field, source) => {
      const column = frame.column(field, source);
      if (!column) return undefined;
      const isShared = field === dimension.field;
      return Column.of(this.#count, (row) => {
        const record = records[row]!;
        return record === NO_RECORD ? (isShared ? names[row] : undefined) : column.at(record);
      });
    });
  }
}

/** The dimension that a table goes by first, if its rows have such a field at all. */
const firstDimension = ({ plan, sourceRows }: RegionRows): FieldRef | undefined => {
  const dimension = plan.dimensions.find(isRowDimension);
  return dimension && sourceRows.column(dimension.field, dimension.source) ? dimension : undefined;
};

const listedRows = (rows: RegionRows): ReadonlyDataFrame =>
  rows.plan.dimensions.every(isRowDimension) ? rows.shown : crossRows(rows).down.frame;

/** Whether tables over the same template rows go by the same dimension. */
export const canShareRows = (regions: readonly RegionRows[]): boolean =>
  regions.length > 1 &&
  regions.every(
    (rows) =>
      rows.plan.layout === 'expand' &&
      !rows.plan.children &&
      !rows.plan.tree &&
      !rows.plan.isImplicitList &&
      firstDimension(rows) !== undefined &&
      firstDimension(rows)?.field === firstDimension(regions[0]!)?.field,
  );

export function shareRows(regions: readonly RegionRows[]): SharedRows {
  const lengths = new Map<string, number>();
  for (const rows of regions) {
    const { field, source } = firstDimension(rows)!;
    const { codes, texts } = listedRows(rows).column(field, source)!.codes;
    const counts = new Map<string, number>();
    for (const code of codes) counts.set(texts[code]!, (counts.get(texts[code]!) ?? 0) + 1);
    for (const [text, count] of counts) lengths.set(text, Math.max(lengths.get(text) ?? 0, count));
  }
  const { sort } = firstDimension(regions[0]!)!;
  // What only a later table has would stand at the end. A sort of its own leaves the first table its order.
  if (regions[0]!.plan.sort) return new SharedRows(lengths);
  const ordered = [...lengths].sort(([left], [right]) => compareTexts(left, right) * (sort === 'desc' ? -1 : 1));
  return new SharedRows(new Map(ordered));
}

/** The region's rows among those that it shares with its neighbours. */
export function withSharedRows(rows: RegionRows, shared: SharedRows): RegionRows {
  const dimension = firstDimension(rows)!;
  if (rows.plan.dimensions.every(isRowDimension)) return { ...rows, shown: shared.spread(rows.shown, dimension) };
  const { down, table, ...crossings } = crossRows(rows);
  const records = shared.recordsOf(down.frame, dimension);
  const width = crossings.across.frame.rowCount;
  const spread = new Int32Array(records.length * width).fill(NO_RECORD);
  records.forEach((record, row) => {
    if (record !== NO_RECORD) spread.set(table.subarray(record * width, (record + 1) * width), row * width);
  });
  const frame = shared.spread(down.frame, dimension);
  return { ...rows, crossings: { ...crossings, down: { ...down, frame }, table: spread } };
}
