import { Empty, Spin } from 'antd';
import { type CSSProperties, type Key, type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { RowHeightMode } from '../../core/theme';
import { LoadFailed } from '../feedback/LoadFailed';
import { getLeafColumns, headerRows } from './columns';
import { GridHeader } from './GridHeader';
import { GridView } from './GridView';
import {
  type ColumnOrder,
  compareOf,
  fixedEdges,
  type GridColumn,
  type Orders,
  orderOf,
  ordersOf,
  sortedColumns,
  sortFieldOf,
  sortRows,
  toggleOrder,
} from './gridColumns';
import { headerHeight, tableStyles } from './tableStyles';
import { type RowSelection, useRowSelection } from './useRowSelection';
import './table.css';

export interface DataGridProps<Row extends object> {
  columns: GridColumn<Row>[];
  rows: readonly Row[];
  /** The field that identifies a row, or a function that does. */
  rowKey: string | ((row: Row) => Key);
  density: RowHeightMode;
  /** What the columns want together, if more than the sum of their widths. */
  width?: number;
  isLoading?: boolean;
  /** Only after a failure: it stands in the place of the rows that could not be read. */
  onRetry?(): unknown;
  /** What the rows answer, such as a page or a query: another one begins at its first row. */
  subject?: unknown;
  locale?: { emptyText?: ReactNode };
  rowSelection?: RowSelection<Row>;
  rowClassName?(row: Row, index: number): string;
  /** Opens a row, by a click or the Enter key. */
  onRowClick?(row: Row): void;
  onSort?(sorted: ColumnOrder[]): void;
  /** Gets the widths that the user has dragged, by column key. */
  onResize?(widths: Record<string, number>): void;
}

/** Header and rows of a table, with sorting, selection and fixed columns. */
export function DataGrid<Row extends object>(props: DataGridProps<Row>) {
  const { columns, rowKey, density, width = 0, isLoading = false, subject, locale, rowClassName, onSort } = props;
  const { t } = useTranslation('common');
  const keyOf = useCallback(
    (row: Row) => (typeof rowKey === 'function' ? rowKey(row) : ((row as Record<string, unknown>)[rowKey] as Key)),
    [rowKey],
  );
  const [ownOrders, setOwnOrders] = useState<Orders>();
  const dataLeaves = useMemo(() => getLeafColumns(columns), [columns]);
  const orders = ordersOf(dataLeaves, 'sortOrder') ?? ownOrders ?? ordersOf(dataLeaves, 'defaultSortOrder') ?? {};
  const ordersText = JSON.stringify(orders);
  const rows = useMemo(() => sortRows(props.rows, dataLeaves, orders), [props.rows, dataLeaves, ordersText]);
  const selection = useRowSelection(props.rowSelection, rows, keyOf);
  const all = useMemo(() => (selection.column ? [selection.column, ...columns] : columns), [selection.column, columns]);
  const leaves = useMemo(() => getLeafColumns(all), [all]);
  const edges = useMemo(() => fixedEdges(leaves), [leaves]);
  const rowHeight = Number(tableStyles(density).bodyRow.height);
  const headHeight = headerHeight(headerRows(columns));

  const latest = useRef(props.onRowClick);
  useEffect(() => {
    latest.current = props.onRowClick;
  });
  const openRow = useCallback((row: Row) => latest.current?.(row), []); // one and the same: rows need not be drawn anew

  function sort(column: GridColumn<Row>): void {
    const next = toggleOrder(dataLeaves, orders, column);
    setOwnOrders(next);
    onSort?.(
      sortedColumns(dataLeaves, next).map((sorted) => ({
        columnKey: sorted.key,
        field: sortFieldOf(sorted),
        order: orderOf(next, sorted),
        compare: compareOf(sorted),
      })),
    );
  }

  return (
    <div
      className="yqt-grid-frame"
      style={
        {
          '--yqt-header-height': `${headHeight}px`,
          '--yqt-grid-height': `${headHeight + rows.length * rowHeight}px`,
        } as CSSProperties
      }
    >
      <GridView<Row>
        header={<GridHeader columns={all} {...{ edges, orders }} onSort={sort} onResize={props.onResize} />}
        headerRows={headerRows(columns)}
        {...{ rows, keyOf, leaves, edges, density, rowHeight, width, isLoading, subject, rowClassName }}
        selectedKeys={selection.selectedKeys}
        onOpenRow={props.onRowClick && openRow}
      />
      {!isLoading && rows.length === 0 && (
        <div className="yqt-grid-note">
          {props.onRetry ? (
            <LoadFailed title={t('table.loadFailed')} onRetry={props.onRetry} />
          ) : (
            <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={locale?.emptyText} />
          )}
        </div>
      )}
      <Spin className="yqt-grid-note" spinning={isLoading} delay={rows.length ? 200 : 0} />
    </div>
  );
}
