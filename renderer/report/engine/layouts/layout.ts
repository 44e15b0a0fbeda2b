import type { ColumnsPaging, Rect } from '../../../contracts/sheet';
import { growsDown } from '../analyze/groups';
import type { GridCells, RowShape } from '../cells';
import { groupBy, totalsOf, valuesOf } from '../data/group';
import type { RegionRows } from '../data/regionRows';
import type { DataStore, ReadonlyDataFrame } from '../data/store';
import { CoordinateMap } from '../merges/CoordinateMap';
import type { ModelRow, SheetModel, TemplateCell } from '../read/model';
import type { RegionPlan } from '../records';
import { CellSource } from './cell';

/** What a layout gets to expand one region. */
export interface LayoutContext {
  model: SheetModel;
  store: DataStore;
  rows: RegionRows;
  range: Rect;
  startRow: number;
  /** How far its columns stand to the right of the template's, because something left of it has grown. */
  shift: number;
  cells: GridCells;
}

/** What a layout has made of a region. Merges and columns are those of the output. */
export interface RegionExpansion {
  nextRow: number;
  coordinates: CoordinateMap;
  /** For a region that has grown sideways: the template column of each of its output columns. */
  columns?: number[];
  merges: Rect[];
  /** Merges of the template that need no carrying over any more. */
  consumedMerges?: ReadonlySet<string>;
  /** How the preview finds the pages of a report in columns. */
  columnsPaging?: ColumnsPaging;
  /** The first and the last row of each group, for paging by groups. */
  groups?: [first: number, last: number][];
}

/** Gives nothing for a region that it doesn't lay out. */
export type Layout = (context: LayoutContext) => RegionExpansion | undefined;

/** Writes the rows of a region one below the other, and notes where each template row went. */
export class RegionWriter {
  readonly coordinates = new CoordinateMap();

  constructor(
    readonly cells: GridCells,
    public nextRow: number,
  ) {}

  put(shape: RowShape, item?: number): void {
    this.cells.putRow(this.nextRow, shape, item);
    this.coordinates.add(shape.templateRow, this.nextRow);
    this.nextRow++;
  }

  /** All shapes once for each record. */
  putRecords(shapes: readonly RowShape[], records: number): void {
    if (records === 0) return;
    const first = this.nextRow;
    this.cells.putRows(first, shapes, records);
    this.nextRow += shapes.length * records;
    const [single, another] = shapes;
    if (single && !another) this.coordinates.add(single.templateRow, first, this.nextRow - 1);
    else {
      for (let row = first; row < this.nextRow; row++) {
        this.coordinates.add(shapes[(row - first) % shapes.length]!.templateRow, row);
      }
    }
  }
}

/** The template rows of a range with their cells inside it, also those that the template has no record of. */
export function rowsInRange({ rows }: SheetModel, { sr, sc, er, ec }: Rect): ModelRow[] {
  const byIndex = new Map(rows.map((row) => [row.index, row]));
  return Array.from({ length: er - sr + 1 }, (_, place) => ({
    index: sr + place,
    cells: (byIndex.get(sr + place)?.cells ?? [])
      .filter(({ col }) => col >= sc && col <= ec)
      .sort((left, right) => left.col - right.col),
  }));
}

/** Whether a row holds data that run down: it repeats. */
export const repeats = ({ cells }: ModelRow): boolean => cells.some((cell) => cell.binding && growsDown(cell));

/** It shows nothing of its own, though it may have a style. */
export const isBlank = ({ text, formula, binding }: TemplateCell) => !text && !formula && !binding;

/**
 * The rows that stand together for each record: one with data that run down, and those that its cells reach over. A
 * dimension that reaches further than the others asks for something else, to stand once for all lines that have its value.
 */
export function recordRows(rows: readonly ModelRow[], first: number): readonly ModelRow[] {
  const data = rows[first]!.cells.filter((cell) => cell.binding && growsDown(cell));
  const heights = (cells: readonly TemplateCell[]) => cells.map(({ rowSpan = 1 }) => rowSpan);
  const values = data.filter(({ binding }) => binding!.role !== 'dimension');
  const height = values.length > 0 ? Math.max(...heights(values)) : Math.min(...heights(data));
  return rows.slice(first, first + height);
}

/** The place of a template cell that stands once: a bound one shows what all rows together give. */
export function totalSource(
  cell: TemplateCell,
  templateRow: number,
  col: number,
  { frame, plan, aggregate }: { frame: ReadonlyDataFrame; plan?: RegionPlan; aggregate: string },
): CellSource {
  if (!cell.binding?.field) return new CellSource(cell, templateRow, col);
  const measure = { ...cell.binding, aggregate: cell.binding.aggregate || aggregate };
  const total = totalsOf(frame, groupBy(frame, []), [], [measure]);
  return new CellSource(cell, templateRow, col, { frame: total, plan, value: valuesOf(total, measure), record: 0 });
}

/** The same within a region, whose measures are summed where they don't say otherwise. */
export const onceSource = (
  cell: TemplateCell,
  row: number,
  col: number,
  { plan, sourceRows }: RegionRows,
): CellSource =>
  totalSource(cell, row, col, {
    frame: sourceRows,
    plan,
    aggregate: cell.binding?.role === 'measure' ? 'sum' : 'first',
  });
