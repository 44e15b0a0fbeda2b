import { Pagination } from 'antd';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useFeaturePermission } from '../../core/featurePermissions';
import type { RowHeightMode } from '../../core/theme';
import { ListFilterBar } from '../list/ListFilterBar';
import type { QueryCondition } from '../list/queryCondition';
import { columnWidth, type DynamicColumn, getLeafColumns, walkLeafColumns } from './columns';
import { DataGrid, type DataGridProps } from './DataGrid';
import type { ColumnOrder, GridColumn } from './gridColumns';
import type { TableAction } from './TableAction';
import type { RowSelection } from './useRowSelection';
import { useTableColumns } from './useTableColumns';
import { type TablePaging, useTablePagination } from './useTablePagination';
import './table.css';

/** The change event. The server or the page sorts by `sorters`, the most important first. */
export type TableChange = (
  pagination: TablePaging | false,
  filters: Record<string, never>,
  sorters: ColumnOrder[],
  extra: { action: 'sort' },
) => void;

export interface DynamicTableProps<Row extends object> {
  columns: DynamicColumn<Row>[];
  dataSource: Row[];
  rowKey?: DataGridProps<Row>['rowKey'];
  loading?: boolean;
  /** Only after a failure: the table then says that its rows could not be read, and offers this. */
  onRetry?(): unknown;
  actions?: TableAction<Row>[];
  actionColumnTitle?: ReactNode;
  actionColumnWidth?: number;
  pagination?: TablePaging | false;
  showPagination?: boolean;
  onChange?: TableChange;
  /** Opens a row: a click on it, or the Enter key; buttons and links in the row keep theirs. */
  onRowClick?(row: Row): void;
  rowSelection?: RowSelection<Row>;
  headerTitle?: ReactNode;
  topButtons?: ReactNode;
  /** With these two, the columns' `search` fields make up a search panel above the table. */
  onQuery?(values: Record<string, unknown>): void;
  onReset?(): void;
  tableScrollX?: number;
  enableColumnResize?: boolean;
  /** Height of the rows; "auto" lets them grow with their text. */
  density?: RowHeightMode;
  /** What the rows answer, such as a query: another one begins at its first row, as another page does. */
  subject?: unknown;
  /** Widths that the user has dragged, by column key; without them the table keeps them itself. */
  columnWidths?: Record<string, number>;
  onColumnWidthsChange?(widths: Record<string, number>): void;
  /** Further properties of the inner table. */
  tableProps?: Pick<DataGridProps<Row>, 'rowClassName' | 'locale'>;
}

const FALLBACK_COLUMN_WIDTH = 160;
const ACTION_COLUMN_WIDTH = 160;

/** The records table of the list pages. It fills the height that it is given and draws only the rows in view. */
export function DynamicTable<Row extends object>(props: DynamicTableProps<Row>) {
  const { columns, dataSource, rowKey = 'id', loading, density = 'standard' } = props;
  const { pagination = false, showPagination = true, headerTitle, topButtons, onQuery, onReset, onChange } = props;
  const { t } = useTranslation('common');
  const [ownWidths, setOwnWidths] = useState<Record<string, number>>({});
  const widths = props.columnWidths ?? ownWidths;
  const setWidths = props.onColumnWidthsChange ?? setOwnWidths;

  const { filterActions } = useFeaturePermission();
  const actions = useMemo(() => filterActions(props.actions), [filterActions, props.actions]);
  const inner = useTableColumns({
    columns,
    actions,
    actionColumnTitle: props.actionColumnTitle ?? t('caozuo'),
    actionColumnWidth: props.actionColumnWidth ?? ACTION_COLUMN_WIDTH,
    enableEllipsis: density !== 'auto',
  });
  const sized = useMemo(
    () => inner.map((column) => sizeColumn(column, widths, props.enableColumnResize)),
    [inner, widths, props.enableColumnResize],
  );
  const paging = useTablePagination(pagination);
  const conditions = useMemo(() => searchFields(columns), [columns]);
  const isCounted = !props.onRetry || Boolean(paging?.total);
  const isSized = getLeafColumns(sized).some((column) => column.isSized);

  return (
    <div className="yqt-table" data-row-height={density}>
      {onQuery && conditions.length > 0 && (
        <ListFilterBar queryConditions={conditions} onQuery={onQuery} onReset={() => onReset?.()} />
      )}
      {(headerTitle || topButtons) && (
        <header className="yqt-table-toolbar">
          <h2>{headerTitle}</h2>
          <div>{topButtons}</div>
        </header>
      )}
      <DataGrid<Row>
        columns={sized}
        rows={dataSource}
        rowKey={rowKey}
        density={density}
        width={isSized ? undefined : props.tableScrollX}
        isLoading={loading}
        onRetry={props.onRetry}
        subject={`${paging?.current} ${props.subject}`}
        rowSelection={props.rowSelection}
        onRowClick={props.onRowClick}
        onSort={(sorters) => onChange?.(pagination, {}, sorters, { action: 'sort' })}
        onResize={(resized) => setWidths({ ...widths, ...resized })}
        {...props.tableProps}
      />
      {showPagination && paging && isCounted && (
        <Pagination
          className="yqt-table-paging"
          size="small"
          showTotal={(total) => t('gongduoshaotiao', { total })}
          {...paging}
        />
      )}
    </div>
  );
}

function sizeColumn<Row extends object>(
  { children, ...column }: DynamicColumn<Row>,
  widths: Record<string, number>,
  enableResize = false,
): GridColumn<Row> {
  if (children) {
    const inherited = children.map((child) => ({ fixed: column.fixed, ...child }));
    return { ...column, width: undefined, children: inherited.map((child) => sizeColumn(child, widths, enableResize)) };
  }
  const key = String(column.key ?? '');
  return {
    ...column,
    width: widths[key] ?? columnWidth(column.width, FALLBACK_COLUMN_WIDTH),
    isSized: key in widths,
    isResizable: enableResize && key !== '' && Boolean(column.width) && key !== 'actions',
  };
}

function searchFields<Row extends object>(columns: DynamicColumn<Row>[]): QueryCondition[] {
  const fields: QueryCondition[] = [];
  walkLeafColumns(columns, ({ key, title, search }) => {
    if (search) fields.push({ key: String(key), label: title, ...search });
  });
  return fields;
}
