import type { Id } from '../../contracts/widget';
import { AxisGeometry } from '../../dashboard/table/draw/geometry';
import { fitFrozenColumns } from '../../dashboard/table/draw/plan';
import { LEAST_COLUMN_WIDTH } from '../../dashboard/table/draw/resize';
import { matchesColumn } from '../../dashboard/table/model/columns';
import type { TableModel } from '../../dashboard/table/model/contracts';
import { resolveColumnWidths } from '../../dashboard/table/view/widths';
import { type PlainRecord, recordOf, recordsIn } from '../../kernel/records';

const sumOf = (sizes: readonly number[]) => sizes.reduce((sum, size) => sum + size, 0);

const isShare = (width: unknown) => String(width).trim().endsWith('%');

/** A width as scripts write it: pixels, or a share of the view. */
export function ownWidth(width: unknown, view: number): number | undefined {
  const number = Number.parseFloat(String(width));
  if (!Number.isFinite(number)) return undefined;
  return isShare(width) ? (view * number) / 100 : number;
}

interface WidthRequest {
  /** The settings of a dashboard's table. */
  basic: PlainRecord;
  columns: TableModel['columns'];
  /** Of the view, and of what the scroll bar leaves of it. */
  view: number;
  room: number;
  /** By the place of a column, as scripts write them. */
  widthCols: unknown;
  /** What the reader has dragged: shares of a fitted table, else pixels. It counts more than all else. */
  dragged?: readonly Id[];
}

/** The width of each column in pixels. */
export function columnWidths({ basic, columns, view, room, widthCols, dragged }: WidthRequest): number[] {
  const settings = dragged ? { ...basic, widthCols: dragged } : basic;
  const widths = shareRest(
    resolveColumnWidths({ basic: settings, columns, viewportWidth: room }),
    settings,
    columns,
    room,
  );
  if (dragged) return widths.map((width, place) => (isShare(dragged[place]) ? width : Number(dragged[place])));
  const own = recordOf(Array.isArray(widthCols) ? { ...widthCols } : widthCols);
  return widths.map((width, place) => ownWidth(own[place], view) ?? width);
}

/** Columns of so many percent share in these parts what those of so many pixels leave. */
function shareRest(
  widths: number[],
  { customWidth }: PlainRecord,
  columns: TableModel['columns'],
  room: number,
): number[] {
  const rules = recordsIn(customWidth).filter(({ value }) => Number(value) === 1);
  const parts = columns.map((column) => {
    const width = column.isNumber
      ? undefined
      : rules.findLast(({ columns: named }) => matchesColumn(named, column))?.width;
    return isShare(width) ? Number.parseFloat(String(width)) || 0 : undefined;
  });
  const whole = sumOf(parts.map((part) => part ?? 0));
  if (whole <= 0) return widths;
  const left = room - sumOf(widths.filter((_, place) => parts[place] === undefined));
  if (left < 1) return widths.map(() => Math.max(LEAST_COLUMN_WIDTH, room / widths.length));
  return widths.map((width, place) => {
    const part = parts[place];
    return part === undefined ? width : Math.max(LEAST_COLUMN_WIDTH, (left * part) / whole);
  });
}

/** Widths as they are kept when a reader has dragged one. */
export const draggedWidths = (widths: readonly number[], isFitted: boolean): Id[] => {
  const whole = sumOf(widths);
  return isFitted ? widths.map((width) => `${(width * 100) / whole}%`) : [...widths];
};

/** As many of the leading columns as leave room for the others. */
export const frozenColumns = (widths: readonly number[], wanted: number, view: number): number =>
  fitFrozenColumns(AxisGeometry.of(widths), wanted, view);
