/** Column records of the list pages, and the rules by which the user's choice of columns is kept. */
import type { Key } from 'react';
import type { QueryCondition } from '../list/queryCondition';
import { type GridColumn, sortFieldOf } from './gridColumns';

export interface DynamicColumn<Row extends object>
  extends Omit<GridColumn<Row>, 'width' | 'children' | 'isResizable' | 'isSized'> {
  /** Column choice and stored widths go by it. */
  key?: Key;
  width?: number | string;
  /** The leaf columns of a group. */
  children?: DynamicColumn<Row>[];
  /** The field with which the table's own search panel asks for this column. */
  search?: Partial<QueryCondition>;
}

type ColumnLike = { key?: Key; width?: unknown; children?: ColumnLike[] };

const childrenOf = <Column extends ColumnLike>(column: Column) => column.children as Column[] | undefined;

export function walkLeafColumns<Column extends ColumnLike>(
  columns: readonly Column[],
  visit: (column: Column, path: string) => void,
  parent: readonly number[] = [],
): void {
  for (const [index, column] of columns.entries()) {
    const path = [...parent, index];
    const children = childrenOf(column);
    if (children) walkLeafColumns(children, visit, path);
    else visit(column, path.join('.'));
  }
}

export function getLeafColumns<Column extends ColumnLike>(columns: readonly Column[]): Column[] {
  const leaves: Column[] = [];
  walkLeafColumns(columns, (column) => leaves.push(column));
  return leaves;
}

/** How many rows the header takes. */
export function headerRows(columns: readonly ColumnLike[]): number {
  return 1 + Math.max(0, ...columns.map(({ children }) => (children ? headerRows(children) : 0)));
}

/** Groups stay with their remaining leaves. A leaf without a key is known by its place, such as "1.0". */
export function filterColumnsByKeys<Column extends ColumnLike>(
  columns: readonly Column[],
  visibleKeys: ReadonlySet<string>,
  parent: readonly number[] = [],
): Column[] {
  return columns.flatMap((column, index) => {
    const path = [...parent, index];
    const children = childrenOf(column);
    if (!children) return visibleKeys.has(String(column.key ?? path.join('.'))) ? [column] : [];
    const left = filterColumnsByKeys(children, visibleKeys, path);
    return left.length ? [{ ...column, children: left }] : [];
  });
}

/** The columns with the marks of an order that the list has from the start: "-create_time,name". */
export function withOrdering<Row extends object>(
  columns: DynamicColumn<Row>[],
  ordering: unknown,
): DynamicColumn<Row>[] {
  if (!ordering) return columns;
  const fields = String(ordering).split(',');
  return columns.map((column) => {
    if (column.children) return { ...column, children: withOrdering(column.children, ordering) };
    const field = sortFieldOf(column as GridColumn<Row>);
    if (fields.includes(field)) return { ...column, defaultSortOrder: 'ascend' };
    return fields.includes(`-${field}`) ? { ...column, defaultSortOrder: 'descend' } : column;
  });
}

interface VisibleKeys {
  requestedKeys?: readonly Key[];
  allKeys: readonly Key[];
  defaultVisibleKeys?: readonly Key[];
  lockedKeys?: readonly Key[];
  minVisibleCount?: number;
  fallbackToDefault?: boolean;
}

/** The keys to show, in column order. A choice that leaves too few gives way to the defaults, then to the first columns. */
export function normalizeVisibleColumnKeys({
  requestedKeys = [],
  allKeys,
  defaultVisibleKeys = [],
  lockedKeys = [],
  minVisibleCount = 1,
  fallbackToDefault = true,
}: VisibleKeys): string[] {
  const all = allKeys.map(String);
  const pick = (keys: readonly Key[]) => {
    const wanted = new Set([...keys, ...lockedKeys].map(String));
    return all.filter((key) => wanted.has(key));
  };
  const requested = pick(requestedKeys);
  if (!fallbackToDefault || requested.length >= minVisibleCount) return requested;
  const defaults = pick(defaultVisibleKeys);
  return defaults.length >= minVisibleCount ? defaults : pick(all.slice(0, minVisibleCount));
}

interface ScrollWidth {
  columns?: readonly ColumnLike[];
  fallbackColumnWidth?: number;
  extraScrollWidth?: number;
}

export function getColumnsScrollX({ columns = [], fallbackColumnWidth = 160, extraScrollWidth = 64 }: ScrollWidth) {
  const widths = getLeafColumns(columns).map(({ width }) => columnWidth(width, fallbackColumnWidth));
  return widths.reduce((sum, width) => sum + width, extraScrollWidth);
}

export function columnWidth(width: unknown, fallback: number): number {
  return typeof width === 'number' && Number.isFinite(width) && width > 0 ? width : fallback;
}
