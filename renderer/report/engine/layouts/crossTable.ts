/*
 * Builds a cross table from the crossings of a down axis and an across axis. ColumnPlaces settles
 * the output columns first, then each template row becomes a shape whose cells draw on the down
 * keys, the across keys, the crossings or the region as a whole. Rows are written in three parts:
 * those above the repeating block, the block once for each down key, and those below. Merges come
 * last, because they read from the writer's coordinates where the template rows went.
 */
import type { Rect } from '../../../contracts/sheet';
import { holdsRange } from '../../../kernel/cells/addresses';
import { type Axis, type Crossings, crossRows } from '../data/crossing';
import { isRowDimension, type RegionRows } from '../data/regionRows';
import { buildDimensionMerges, runsOf } from '../merges/dimensions';
import { joinMerges } from '../merges/index';
import type { ModelRow, TemplateCell } from '../read/model';
import { rangeToRect } from '../read/validate';
import { ColumnPlaces } from './ColumnPlaces';
import { CellSource, type Filling, type Keys } from './cell';
import {
  type LayoutContext,
  onceSource,
  type RegionExpansion,
  RegionWriter,
  recordRows,
  repeats,
  rowsInRange,
} from './layout';

/**
 * One dimension runs down, another across, and each crossing shows the total of its records. What stands beside or below
 * the crossings shows the totals of a row, of a column, or of all.
 */
export function expandCrossTable(context: LayoutContext): RegionExpansion | undefined {
  const { model, rows, range, startRow, shift, cells } = context;
  // A cross table needs at least one dimension that doesn't run down the rows.
  if (rows.plan.dimensions.every(isRowDimension)) return undefined;
  const table = rows.crossings ?? crossRows(rows);
  const templateRows = rowsInRange(model, range);
  const inside = model.merges.filter((name) => holdsRange(range, rangeToRect(name)));
  const templateMerges = inside.map(rangeToRect);
  // Without any column key the repeated columns stand once, and are empty.
  const columns = new ColumnPlaces(templateRows, range, Math.max(1, table.across.frame.rowCount));

  // Two flags decide on the filling: whether the row repeats and whether the column does. Copies
  // are made cell by cell, so two repeated columns with three copies give places 1, 3, 5, 2, 4, 6,
  // which the sort puts in order.
  const shapeOf = (row: ModelRow, isRepeated: boolean) => ({
    templateRow: row.index,
    sources: row.cells
      .flatMap((cell) => {
        if (!columns.isRepeated(cell.col)) {
          const place = columns.place(cell.col) + shift;
          if (!isRepeated) return onceSource(cell, row.index, place, rows);
          return new CellSource(cell, row.index, place, rowFilling(rows, table));
        }
        return Array.from({ length: columns.copies }, (_, copy) => {
          const filling = isRepeated && !isAcross(cell) ? crossingFilling : columnFilling;
          return new CellSource(cell, row.index, columns.place(cell.col, copy) + shift, filling(rows, table, copy));
        });
      })
      .sort((left, right) => left.col - right.col),
  });

  // Several rows may repeat together for each key.
  const first = Math.max(0, templateRows.findIndex(repeats));
  const last = templateRows.findLastIndex(repeats);
  // Without a repeating row, last is -1 and first is 0, so end is 0 as well: the block is empty
  // and all rows are written once by the last loop.
  const end = last < 0 ? 0 : last + recordRows(templateRows, last).length;
  const writer = new RegionWriter(cells, startRow);
  for (const row of templateRows.slice(0, first)) writer.put(shapeOf(row, false));
  const shapes = templateRows.slice(first, end).map((row) => shapeOf(row, true));
  const records = table.down.frame.rowCount;
  writer.putRecords(shapes, records);
  for (const row of templateRows.slice(Math.max(first, end))) writer.put(shapeOf(row, false));

  // Adding first is right because each row above the block was written exactly once.
  const block = { top: range.sr + first, startRow: startRow + first, height: shapes.length, records };
  const place = (column: number, copy?: number) => columns.place(column, copy) + shift;
  const dimensionMerges = [
    ...buildDimensionMerges(
      {
        ...table.down,
        templateRows: [block.top, block.top + block.height - 1],
        startRow: block.startRow,
        place,
      },
      model.merges.map(rangeToRect),
    ),
    ...headerMerges(table.across, columns, templateMerges).map(({ row, sc, ec }) => {
      // The row must have been written by now, or there would be no span to read.
      const [outputRow] = writer.coordinates.span(row)!;
      return { sr: outputRow, sc: sc + shift, er: outputRow, ec: ec + shift };
    }),
  ];
  // A merge may be copied down and across at once: each of its row spans is paired with each of
  // its column spans.
  const carried = templateMerges.flatMap((merge) =>
    rowSpans(merge, block, writer).flatMap(([sr, er]) =>
      columnSpans(merge, columns).map(([sc, ec]) => ({ sr, sc: sc + shift, er, ec: ec + shift })),
    ),
  );
  return {
    nextRow: writer.nextRow,
    coordinates: writer.coordinates,
    columns: [...columns.templateColumns],
    merges: joinMerges(dimensionMerges, carried),
    consumedMerges: new Set(inside),
  };
}

export const isAcross = ({ binding, expansion }: TemplateCell) =>
  binding?.role === 'dimension' && expansion === 'right';

const keysOf = ({ dimensions, frame }: Axis, record?: number): Keys => ({ dimensions, frame, record });

type Fill = (rows: RegionRows, table: Crossings, copy: number) => Filling;

const rowFilling = ({ plan }: RegionRows, { down }: Crossings): Filling => ({
  frame: down.frame,
  plan,
  rowKeys: keysOf(down),
});

const columnFilling: Fill = ({ plan }, { across }, copy) => {
  // Without column keys there is still one copy, and record -1 leaves its bound cells empty.
  const record = copy < across.frame.rowCount ? copy : -1;
  return { frame: across.frame, plan, record, colKeys: record < 0 ? undefined : keysOf(across, record) };
};

/**
 * CellSource.recordOf looks up the record at item * width + place. With three column keys, the
 * second copy in the row of item 2 reads entry 2 * 3 + 1 = 7, and a negative entry there means no
 * record.
 */
const crossingFilling: Fill = (rows, { down, across, frame, table }, copy) => {
  const width = across.frame.rowCount;
  if (copy >= width) return { frame, plan: rows.plan, record: -1 };
  return {
    frame,
    plan: rows.plan,
    record: { table, width, place: copy },
    rowKeys: keysOf(down),
    colKeys: keysOf(across, copy),
  };
};

/** An outer column dimension that asks for it stands once over all columns of its value. */
function headerMerges({ dimensions, frame }: Axis, columns: ColumnPlaces, merges: readonly Rect[]) {
  const [first, last] = columns.block;
  return dimensions.flatMap(({ row, col, merge }, level) => {
    const end = merges.find(({ sr, sc }) => sr === row && sc === col)?.ec ?? col;
    // The merged cell has to fill the whole block from its first to its last column, otherwise the
    // other columns of the copies between would be covered.
    if (!merge || col !== first || end !== last) return [];
    // The outer dimensions go along, so that equal values below different outer ones can be told
    // apart. With one repeated column at place 1 and keys X, X, Y, the run 0 to 1 gives columns 1
    // to 2, and the single Y needs no merge.
    return [...runsOf(frame, dimensions.slice(0, level + 1))]
      .filter(([from, to]) => from < to)
      .map(([from, to]) => ({ row, sc: columns.place(col, from), ec: columns.place(end, to) }));
  });
}

type Span = readonly [first: number, last: number];
interface Block {
  top: number;
  startRow: number;
  height: number;
  records: number;
}

/** A merge among the rows that repeat stands in each of their copies; any other reaches as far as its rows went. */
function rowSpans({ sr, er }: Rect, { top, startRow, height, records }: Block, { coordinates }: RegionWriter): Span[] {
  // With no records this gives an empty list, so a merge inside the block disappears together with
  // its rows.
  if (sr >= top && er < top + height) {
    return Array.from({ length: records }, (_, record) => {
      // With top 5, startRow 8 and height 2, record 3 gives 8 + 6 - 5 = 9, so a merge of template
      // rows 5 to 6 covers output rows 14 to 15.
      const start = startRow + record * height - top;
      return [start + sr, start + er] as const;
    });
  }
  const [first, last] = [coordinates.span(sr), coordinates.span(er)];
  // A merge is dropped when its first or last row has no place in the output.
  return first && last ? [[first[0], last[1]]] : [];
}

/** A merge inside the repeated columns stands in each copy; one that reaches beyond them ends in the last. */
export function columnSpans({ sc, ec }: Rect, columns: ColumnPlaces): Span[] {
  if (columns.isRepeated(sc) && columns.isRepeated(ec)) {
    return Array.from(
      { length: columns.copies },
      (_, copy) => [columns.place(sc, copy), columns.place(ec, copy)] as const,
    );
  }
  // With template columns 0 to 3, a block of 1 and 2 and three copies, a merge of 0 to 2 reaches
  // output column 1 + 2 * 2 + 1 = 6, and one of 2 to 3 runs from 2 to 7.
  return [[columns.place(sc), columns.place(ec, columns.isRepeated(ec) ? columns.copies - 1 : 0)]];
}
