import { Pagination, Table, type TableProps } from 'antd';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { RowHeightMode } from '../../core/theme';
import { useElementSize } from '../hooks/useElementSize';
import { ListFilterBar } from '../list/ListFilterBar';
import type { QueryCondition } from '../list/queryCondition';
import { columnWidth, type DynamicColumn, getLeafColumns, headerRows, walkLeafColumns } from './columns';
import { ResizableTitleCell, type ResizableTitleCellProps } from './ResizableTitleCell';
import type { TableAction } from './TableAction';
import { HEADER_HEIGHT, tableStyles } from './tableStyles';
import { type InnerColumn, useTableColumns } from './useTableColumns';
import { type TablePaging, useTablePagination } from './useTablePagination';
import './table.css';

export interface DynamicTableProps<Row extends object> {
  columns: DynamicColumn<Row>[];
  dataSource: Row[];
  rowKey?: TableProps<Row>['rowKey'];
  loading?: boolean;
  actions?: TableAction<Row>[];
  actionColumnTitle?: ReactNode;
  actionColumnWidth?: number;
  pagination?: TablePaging | false;
  showPagination?: boolean;
  onChange?: TableProps<Row>['onChange'];
  rowSelection?: TableProps<Row>['rowSelection'];
  headerTitle?: ReactNode;
  topButtons?: ReactNode;
  /** With these two, the columns' `search` fields make up a search panel above the table. */
  onQuery?(values: Record<string, unknown>): void;
  onReset?(): void;
  tableScrollX?: number;
  enableColumnResize?: boolean;
  /** Height of the rows; "auto" lets them grow with their text. */
  density?: RowHeightMode;
  /** Widths that the user has dragged, by column key; without them the table keeps them itself. */
  columnWidths?: Record<string, number>;
  onColumnWidthsChange?(widths: Record<string, number>): void;
  tableProps?: Partial<TableProps<Row>>;
}

const FALLBACK_COLUMN_WIDTH = 160;
const ACTION_COLUMN_WIDTH = 160;
const SELECTION_WIDTH = 44;

/** The records table of the list pages. It fills the height that it is given and draws only the rows in view. */
export function DynamicTable<Row extends object>(props: DynamicTableProps<Row>) {
  const { columns, actions, dataSource, rowKey = 'id', loading, density = 'standard', rowSelection } = props;
  const { pagination, showPagination = true, headerTitle, topButtons, tableProps, onQuery, onReset } = props;
  const { t } = useTranslation('common');
  const [boxRef, box] = useElementSize<HTMLDivElement>();
  const [ownWidths, setOwnWidths] = useState<Record<string, number>>({});
  const widths = props.columnWidths ?? ownWidths;
  const setWidths = props.onColumnWidthsChange ?? setOwnWidths;

  const inner = useTableColumns({
    columns,
    actions,
    actionColumnTitle: props.actionColumnTitle ?? t('caozuo'),
    actionColumnWidth: props.actionColumnWidth ?? ACTION_COLUMN_WIDTH,
    enableEllipsis: density !== 'auto',
  });
  const sized = useMemo(
    () => inner.map((column) => sizeColumn(column, widths, props.enableColumnResize ? setWidths : undefined)),
    [inner, widths, props.enableColumnResize, setWidths],
  );
  const paging = useTablePagination(pagination);
  const conditions = useMemo(() => searchFields(columns), [columns]);
  const columnsWidth = getLeafColumns(sized).reduce((sum, { width }) => sum + Number(width), 0);
  const scrollX = Math.max(props.tableScrollX ?? 0, columnsWidth + (rowSelection ? SELECTION_WIDTH : 0));
  const { bodyRow } = tableStyles(density);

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
      <div className="yqt-table-box" ref={boxRef} style={{ '--yqt-row-height': `${bodyRow.height}px` } as object}>
        {box.height > 0 && (
          <Table<Row>
            virtual
            tableLayout="fixed"
            columns={sized}
            dataSource={dataSource}
            rowKey={rowKey}
            loading={loading}
            pagination={false}
            onChange={props.onChange}
            rowSelection={rowSelection && { columnWidth: SELECTION_WIDTH, fixed: true, ...rowSelection }}
            components={{ header: { cell: ResizableTitleCell } }}
            {...tableProps}
            scroll={{ x: Math.max(scrollX, box.width), y: Math.max(box.height - HEADER_HEIGHT * headerRows(sized), 1) }}
          />
        )}
      </div>
      {showPagination && paging && (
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

type SetWidths = (widths: Record<string, number>) => void;

/** Rows that are drawn one by one need the width of every column. */
function sizeColumn<Row extends object>(
  column: InnerColumn<Row>,
  widths: Record<string, number>,
  setWidths?: SetWidths,
): InnerColumn<Row> {
  if (column.children) {
    return { ...column, children: column.children.map((child) => sizeColumn(child, widths, setWidths)) };
  }
  const key = String(column.key ?? '');
  const width = widths[key] ?? columnWidth(column.width, FALLBACK_COLUMN_WIDTH);
  if (!setWidths || !key || !column.width || key === 'actions') return { ...column, width };
  const header: ResizableTitleCellProps = {
    width,
    onResizeWidth: (next) => setWidths({ ...widths, [key]: next }),
  };
  return { ...column, width, onHeaderCell: () => header };
}

function searchFields<Row extends object>(columns: DynamicColumn<Row>[]): QueryCondition[] {
  const fields: QueryCondition[] = [];
  walkLeafColumns(columns, ({ key, title, search }) => {
    if (search) fields.push({ key: String(key), label: title, ...search });
  });
  return fields;
}
