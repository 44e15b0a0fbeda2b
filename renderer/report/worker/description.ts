import type { SheetCell } from '../../contracts/sheet';
import type { GridNotes, RowShape } from '../engine/cells';
import type { CellSource, Filling, Keys } from '../engine/layouts/cell';
import type { RowSettings } from '../engine/output/rows';
import type { VirtualSegment } from '../engine/segments/VirtualSegment';
import type { PackedRows } from './protocol';

/** The inside of packed rows: what the engine holds in objects of its own, as plain records. */

/** A column of a dataset is only named, since the page has it; all others bring their values. */
export type PackedColumn =
  { dataset: string; field: string; rows?: Int32Array } | { values: readonly unknown[] | Float64Array };

/** The columns that cells read of a frame, by field and source. */
export interface PackedFrame {
  rowCount: number;
  columns: Map<string, PackedColumn>;
}

type PackedKeys = Omit<Keys, 'frame'> & { frame: PackedFrame };

export type PackedFilling = Omit<Filling, 'frame' | 'value' | 'rowKeys' | 'colKeys'> & {
  frame: PackedFrame;
  value?: PackedColumn;
  rowKeys?: PackedKeys;
  colKeys?: PackedKeys;
};

export type PackedSource = Pick<CellSource, 'cell' | 'templateRow' | 'col'> & { filling?: PackedFilling };

export interface RowDescription extends PackedRows {
  model: RowSettings['model'];
  headers: ReadonlyMap<string, Partial<SheetCell>>;
  segments: readonly VirtualSegment[];
  grid: Omit<GridNotes, 'shapes'> & { shapes: (Omit<RowShape, 'sources'> & { sources: PackedSource[] })[] };
}

export const columnKey = (field: string, source?: string): string =>
  source === undefined ? field : `${field}\0${source}`;
