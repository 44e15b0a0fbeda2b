/*
 * Describes expanded sheets as plain records and typed arrays that can be posted to another
 * thread. `pack` walks the cell sources of a sheet, and each source leads to its filling, its
 * frames and their columns. Which columns of a frame travel is found by letting cells and keys
 * read from a recording frame. The maps keep what is already packed, by identity, across all
 * sheets given to one packer, so `transfer` has to be read after the last `pack`.
 */
import type { SheetRecord } from '../../contracts/sheet';
import type { Column } from '../../kernel/frame/Column';
import { originOf } from '../engine/data/origins';
import { ReadonlyDataFrame } from '../engine/data/store';
import { TREE_DEPTH, TREE_DESCENDANTS } from '../engine/data/tree';
import { CellSource, type Filling, type Keys } from '../engine/layouts/cell';
import { LargeRowProvider } from '../engine/provider/provider';
import {
  columnKey,
  type PackedColumn,
  type PackedFilling,
  type PackedFrame,
  type PackedSource,
  type RowDescription,
} from './description';
import type { PackedSheet } from './protocol';

/** Turns the sheets of a job into plain data. What they share they share in the message too. */
export class SheetPacker {
  /**
   * A set, since `postMessage` throws when one buffer stands twice in its transfer list.
   */
  readonly #buffers = new Set<ArrayBuffer>();
  readonly #frames = new Map<ReadonlyDataFrame, { packed: PackedFrame; recorded: ReadonlyDataFrame }>();
  readonly #columns = new Map<Column, PackedColumn>();
  /**
   * Keyed by the rows picked from, then by the rows picked, both compared as objects and not by
   * content.
   */
  readonly #picked = new Map<Int32Array, Map<Int32Array, Int32Array>>();

  /** What the message gives away instead of copying it. */
  get transfer(): ArrayBuffer[] {
    return [...this.#buffers];
  }

  pack(record: SheetRecord): SheetRecord | PackedSheet {
    const { rowProvider, ...plain } = record;
    const sheet = rowProvider instanceof LargeRowProvider ? rowProvider.sheet : undefined;
    if (!sheet) return record;
    const { model, headers, cells } = sheet.rows.settings;
    const { rows, styles, defaultRowHeight, conditionalFormats } = model;
    const { shapes, ...notes } = cells.notes;
    for (const list of [notes.latest, notes.former, notes.shapeOf, notes.itemOf]) this.#give(list);
    const packedRows: RowDescription = {
      rowCount: rowProvider!.rowCount,
      colCount: rowProvider!.colCount,
      model: { rows, styles, defaultRowHeight, conditionalFormats },
      headers,
      segments: sheet.segments.segments,
      grid: {
        ...notes,
        shapes: shapes.map(({ templateRow, sources }) => ({
          templateRow,
          sources: sources.map((source) => this.#source(source)),
        })),
      },
    };
    return { ...plain, packedRows };
  }

  #give<List extends Int32Array | Float64Array>(list: List): List {
    // The whole buffer goes, even where the list views a part of it. Once posted, every view of it
    // on this side has length 0.
    this.#buffers.add(list.buffer as ArrayBuffer);
    return list;
  }

  #source({ cell, templateRow, col, filling }: CellSource): PackedSource {
    return { cell, templateRow, col, ...(filling && { filling: this.#filling(filling, { cell, templateRow, col }) }) };
  }

  #filling(filling: Filling, { cell, templateRow, col }: Omit<PackedSource, 'filling'>): PackedFilling {
    const { frame, value, rowKeys, colKeys, ...plain } = filling;
    const { packed, recorded } = this.#frame(frame);
    // Such a cell asks for the columns that it shows or takes along when it is made.
    const { isNode } = new CellSource(cell, templateRow, col, { ...filling, frame: recorded });
    // Called for the note it leaves in the packed frame; the returned column isn't needed here.
    if (isNode) for (const name of [TREE_DEPTH, TREE_DESCENDANTS]) recorded.column(name);
    if (typeof plain.record === 'object') this.#give(plain.record.table);
    for (const run of plain.runs?.values() ?? []) this.#give(run);
    return {
      ...plain,
      frame: packed,
      value: value && this.#column(value),
      rowKeys: rowKeys && this.#keys(rowKeys),
      colKeys: colKeys && this.#keys(colKeys),
    };
  }

  #keys({ frame, ...keys }: Keys) {
    const { packed, recorded } = this.#frame(frame);
    for (const { field, source } of keys.dimensions) recorded.column(field, source);
    return { ...keys, frame: packed };
  }

  /** A frame that notes which of its columns are asked for. */
  #frame(frame: ReadonlyDataFrame) {
    let known = this.#frames.get(frame);
    if (!known) {
      const packed: PackedFrame = { rowCount: frame.rowCount, columns: new Map() };
      const recorded = new ReadonlyDataFrame(frame.rowCount, frame.fields, (field, source) => {
        const column = frame.column(field, source);
        // A column that isn't found is not noted, so the unpacked frame has none either.
        if (column) packed.columns.set(columnKey(field, source), this.#column(column));
        return column;
      });
      known = { packed, recorded };
      this.#frames.set(frame, known);
    }
    return known;
  }

  #column(column: Column): PackedColumn {
    // Naming is tried before copying, since a named column adds at most its row numbers to the
    // message.
    const packed = this.#columns.get(column) ?? this.#named(column) ?? { values: this.#values(column) };
    this.#columns.set(column, packed);
    return packed;
  }

  /** The dataset's column that a column shows, and which rows of it. */
  #named(column: Column): PackedColumn | undefined {
    let rows: Int32Array | undefined;
    let origin = originOf(column);
    // Goes inwards from the column shown to the dataset. Rows [4, 2] of a column that itself takes
    // rows [10, 11, 12, 13, 14] become [14, 12]. A chain that ends without a dataset gives
    // undefined, and the values are sent instead.
    while (origin && 'column' in origin) {
      rows = rows ? this.#pick(origin.rows, rows) : origin.rows;
      origin = originOf(origin.column);
    }
    return origin && { ...origin, ...(rows && { rows: this.#give(rows) }) };
  }

  /** The columns of a frame take the same rows. */
  #pick(from: Int32Array, rows: Int32Array): Int32Array {
    // Row -1 finds nothing in `from` and has to stay -1: a typed array would store undefined as 0,
    // which is the first row.
    const byRows = this.#picked.get(from) ?? new Map<Int32Array, Int32Array>();
    this.#picked.set(from, byRows);
    // A group without a first row stays without one.
    const picked = byRows.get(rows) ?? rows.map((row) => from[row] ?? -1);
    byRows.set(rows, picked);
    return picked;
  }

  #values({ values }: Column): readonly unknown[] | Float64Array {
    // The numbers are copied, so giving the copy away leaves the column intact. [1, 2.5] is
    // transferred, while [1, null] is cloned as a list; an empty column counts as numbers.
    return values.every((value) => typeof value === 'number')
      ? this.#give(Float64Array.from(values as number[]))
      : values;
  }
}
