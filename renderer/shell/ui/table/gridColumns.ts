/** The columns as the grid draws them: where header cells and fixed columns stand, and how columns sort. */
import type { CSSProperties, Key, ReactNode, TdHTMLAttributes } from 'react';

type FieldPath = string | number | readonly (string | number)[];
type NameIn<Row> = keyof Row & (string | number);
/** A field of the row, or the way to one inside it. */
type FieldOf<Row> = NameIn<Row> | readonly [NameIn<Row>, ...(string | number)[]];

export type SortOrder = 'ascend' | 'descend' | null;
type Compare<Row> = (a: Row, b: Row) => number;

/** True asks the page to sort, a function sorts here. Columns with `multiple` sort together, the highest first. */
export type Sorter<Row> = boolean | Compare<Row> | { compare?: Compare<Row>; multiple: number };

export interface GridColumn<Row extends object> {
  key?: Key;
  title?: ReactNode;
  dataIndex?: FieldOf<Row>;
  width?: number;
  /** The user can drag the column's edge. */
  isResizable?: boolean;
  /** The user has dragged it: it takes no spare room. */
  isSized?: boolean;
  fixed?: 'left' | 'right';
  align?: 'left' | 'center' | 'right';
  className?: string;
  /** Cuts long text off; false lets it wrap. */
  ellipsis?: boolean;
  sorter?: Sorter<Row>;
  /** What the server calls the field, where its order needs another name than the column's `dataIndex` or `key`. */
  sortField?: string;
  /** With it the page keeps the order, without it the table does. */
  sortOrder?: SortOrder;
  defaultSortOrder?: SortOrder;
  render?(value: unknown, record: Row, index: number): ReactNode;
  /** Attributes of a cell. `rowSpan` and `colSpan` merge cells; those that lie under a merged one say 0. */
  onCell?(record: Row, index: number): TdHTMLAttributes<HTMLTableCellElement>;
  /** The leaf columns of a group. */
  children?: GridColumn<Row>[];
}

/** One sorted column in the table's change event. */
export interface ColumnOrder {
  columnKey?: Key;
  field?: FieldPath;
  order?: SortOrder;
  /** The column's own comparison, for a list that is sorted on the page. */
  compare?: (a: never, b: never) => number;
}

/** A field's name for the server: the way into a record is written "user__name". */
export const fieldName = (path: FieldPath): string => [path].flat().join('__');

export function sortFieldOf<Row extends object>({ sortField, dataIndex, key = '' }: GridColumn<Row>): string {
  return sortField ?? fieldName(dataIndex ?? (key as string));
}

export interface HeaderCell<Row extends object> {
  column: GridColumn<Row>;
  /** The place of its first leaf among all leaves. */
  leaf: number;
  colSpan: number;
  rowSpan: number;
}

/** The cells of each row of the header. */
export function headerCells<Row extends object>(
  columns: readonly GridColumn<Row>[],
  rows: number,
): HeaderCell<Row>[][] {
  const cells: HeaderCell<Row>[][] = Array.from({ length: rows }, () => []);
  let leaf = 0;
  const place = (column: GridColumn<Row>, row: number): number => {
    const cell = { column, leaf, colSpan: 1, rowSpan: column.children ? 1 : rows - row };
    cells[row]?.push(cell);
    if (column.children) cell.colSpan = column.children.reduce((sum, child) => sum + place(child, row + 1), 0);
    else leaf += 1;
    return cell.colSpan;
  };
  for (const column of columns) place(column, 0);
  return cells;
}

/** How far from their edge the fixed columns stay: beside those further out. */
export function fixedEdges<Row extends object>(leaves: readonly GridColumn<Row>[]): (CSSProperties | undefined)[] {
  const edges: (CSSProperties | undefined)[] = leaves.map(() => undefined);
  const fix = (side: 'left' | 'right', places: number[]) => {
    let offset = 0;
    for (const place of places) {
      const column = leaves[place];
      if (column?.fixed !== side) continue;
      edges[place] = { '--yqt-edge': `${offset}px` } as CSSProperties;
      offset += Number(column.width);
    }
  };
  const places = leaves.map((_column, place) => place);
  fix('left', places);
  fix('right', places.toReversed());
  return edges;
}

export const totalWidth = <Row extends object>(leaves: readonly GridColumn<Row>[]): number =>
  leaves.reduce((sum, { width = 0 }) => sum + width, 0);

/** In little room long texts are cut down to this share of their column's width, then the columns scroll sideways. */
export const LEAST_SHARE = 0.6;

/** A time, a number or a state is of no use without its end: columns that need no more than this are never cut. */
const SHORT_TEXT = 120;

/**
 * The widths as drawn, undefined for the column that takes the rest. Columns that are neither fixed nor sized by the
 * user share the room that is left, and what is missing. `needed` has the widths that their texts need, by place.
 */
export function drawnWidths<Row extends object>(
  leaves: readonly GridColumn<Row>[],
  room: number,
  needed: readonly number[] = [],
): (number | undefined)[] {
  const spare = room - totalWidth(leaves);
  if (spare < 0) return narrowWidths(leaves, room, needed);
  if (spare === 0) return leaves.map(({ width }) => width);
  const moving = leaves.filter(({ fixed }) => !fixed);
  const elastic = moving.filter(({ isSized }) => !isSized);
  const takers = elastic.length ? elastic : [moving.at(-1) ?? leaves.at(-1)];
  const growth = 1 + spare / totalWidth(elastic);
  return leaves.map((column) => {
    const { width = 0 } = column;
    if (!takers.includes(column)) return width;
    return column === takers.at(-1) ? undefined : Math.floor(width * growth);
  });
}

/** First goes what no text needs, then the longest texts are cut. Where all that would not do, they stay whole and scroll. */
function narrowWidths<Row extends object>(
  leaves: readonly GridColumn<Row>[],
  room: number,
  needed: readonly number[],
): number[] {
  const limits = leaves.map(({ width = 0, fixed, isSized }, place) => {
    if (fixed || isSized) return { width, whole: width, least: width };
    const whole = Math.min(width, needed[place] ?? width);
    return { width, whole, least: whole > SHORT_TEXT ? Math.min(whole, Math.ceil(width * LEAST_SHARE)) : whole };
  });
  const sum = (widths: readonly number[]) => widths.reduce((total, width) => total + width, 0);
  const whole = limits.map((limit) => limit.whole);
  const spare = room - sum(whole);
  if (spare >= 0) {
    const share = spare / (totalWidth(leaves) - sum(whole));
    return limits.map((limit) => Math.floor(limit.whole + share * (limit.width - limit.whole)));
  }
  const cutAt = (longest: number) => limits.map((limit) => Math.max(limit.least, Math.min(limit.whole, longest)));
  if (sum(cutAt(0)) > room) return whole;
  let longest = Math.max(...whole);
  while (sum(cutAt(longest)) > room) longest -= 1;
  return cutAt(longest);
}

export function fieldOf(row: object, path: FieldPath | undefined): unknown {
  if (path === undefined) return undefined;
  const keys = typeof path === 'object' ? path : [path];
  return keys.reduce<unknown>((value, key) => (value as Record<string, unknown> | null | undefined)?.[key], row);
}

export function spanOf<Row extends object>({ onCell }: GridColumn<Row>, row: Row, index: number) {
  const { rowSpan = 1, colSpan = 1 } = onCell?.(row, index) ?? {};
  return { rowSpan, colSpan };
}

export type Orders = Record<string, SortOrder | undefined>;

const idOf = <Row extends object>({ key, dataIndex }: GridColumn<Row>) => String(key ?? dataIndex);
const rankOf = <Row extends object>({ sorter }: GridColumn<Row>) => (typeof sorter === 'object' ? sorter.multiple : 0);

/** The orders that the columns themselves ask for, by `sortOrder` or `defaultSortOrder`. */
export function ordersOf<Row extends object>(
  leaves: readonly GridColumn<Row>[],
  from: 'sortOrder' | 'defaultSortOrder',
): Orders | undefined {
  const given = leaves.filter((column) => column[from] !== undefined);
  return given.length ? Object.fromEntries(given.map((column) => [idOf(column), column[from]])) : undefined;
}

export function orderOf<Row extends object>(orders: Orders, column: GridColumn<Row>): SortOrder {
  return (column.sorter && orders[idOf(column)]) || null;
}

const NEXT_ORDER = { none: 'ascend', ascend: 'descend', descend: null } as const;

/** The orders after a click on the column's header. */
export function toggleOrder<Row extends object>(
  leaves: readonly GridColumn<Row>[],
  orders: Orders,
  column: GridColumn<Row>,
): Orders {
  const staying = rankOf(column) ? leaves.filter(rankOf) : [];
  const kept = Object.fromEntries(staying.map((other) => [idOf(other), orderOf(orders, other)]));
  return { ...kept, [idOf(column)]: NEXT_ORDER[orderOf(orders, column) ?? 'none'] };
}

/** The sorted columns, the most important first. */
export function sortedColumns<Row extends object>(
  leaves: readonly GridColumn<Row>[],
  orders: Orders,
): GridColumn<Row>[] {
  return leaves.filter((column) => orderOf(orders, column)).sort((a, b) => rankOf(b) - rankOf(a));
}

export function compareOf<Row extends object>({ sorter }: GridColumn<Row>): Compare<Row> | undefined {
  const compare = typeof sorter === 'object' ? sorter.compare : sorter;
  return typeof compare === 'function' ? compare : undefined;
}

/** Sorts by those columns that can compare rows themselves. */
export function sortRows<Row extends object>(
  rows: readonly Row[],
  leaves: readonly GridColumn<Row>[],
  orders: Orders,
): readonly Row[] {
  const compares = sortedColumns(leaves, orders).flatMap((column) => {
    const compare = compareOf(column);
    if (!compare) return [];
    return [orderOf(orders, column) === 'descend' ? (a: Row, b: Row) => compare(b, a) : compare];
  });
  if (!compares.length) return rows;
  return rows.toSorted((a, b) => compares.reduce((result, compare) => result || compare(a, b), 0));
}
