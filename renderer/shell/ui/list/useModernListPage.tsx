/*
 * Takes a data layer, columns and filter fields, and returns props for the table and for the
 * layout around it. Rows and their handlers come from the data layer; visible columns, widths and
 * density start from what the device has stored. Query and reset pass through here on their way to
 * the data layer and raise a counter, which together with the layer's own subject names what the
 * list is about. The selection is tied to that name and falls away when it changes.
 */
import { ColumnHeightOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, Tooltip } from 'antd';
import { type Key, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useFeaturePermission } from '../../core/featurePermissions';
import { AVAILABLE_DENSITIES, normalizeDensity } from '../../core/theme';
import { ChoiceMenu } from '../menu/ChoiceMenu';
import { getColumnsScrollX, withOrdering } from '../table/columns';
import { type BatchAction, BatchBar } from './BatchBar';
import { ColumnSettingsPopover } from './ColumnSettingsPopover';
import { ListFilterBar } from './ListFilterBar';
import { getStoredListDensity, storeListDensity } from './listSettings';
import type { QueryCondition } from './queryCondition';
import { type ListColumns, useListColumns } from './useListColumns';
import type { ListDataLayer } from './useTableData';

const DEFAULT_FALLBACK_COLUMN_WIDTH = 160;

interface ModernListPageOptions<Row extends object> extends ListColumns<Row> {
  queryConditions?: QueryCondition[];
  actionColumnWidth?: number;
  dataLayer: ListDataLayer<Row>;
  /** With at least one that the user may use, rows can be selected, and a bar offers the actions for them. */
  batchActions?: BatchAction<Row>[];
  /** Whether a row has a check box. */
  isSelectable?(row: Row): boolean;
  /**
   * The field that identifies a row, "id" by default. The selection compares rows by it, so its
   * values must be unique and stay the same from one reading to the next.
   */
  rowKey?: string;
}

/**
 * One shared array: a literal `[]` as the default would be new at each draw and undo the memo that
 * depends on it.
 */
const NO_CONDITIONS: QueryCondition[] = [];
const NO_ROWS: never[] = [];

/**
 * Joins columns, filters, data and the user's settings into a list page:
 *
 *   <ModernListLayout title={t('tuisongrenwu')} {...list.layoutProps}>
 *     <DynamicTable {...list.tableProps} actions={actions} />
 *   </ModernListLayout>
 *
 * `renderer/shell/frame/messages` is a whole page made this way. Columns, conditions and actions come from `useMemo`: the
 * cells are drawn anew only with them.
 */
export function useModernListPage<Row extends object>(options: ModernListPageOptions<Row>) {
  const { dataLayer, rowKey = 'id', batchActions, isSelectable } = options;
  const { queryConditions = NO_CONDITIONS, actionColumnWidth = 0 } = options;
  const { dataSource, loading, hasFailed, pagination, initialValues, refresh } = dataLayer;
  const { handlePageChange, handleTableChange, handleQuery, handleReset } = dataLayer;
  const { t } = useTranslation('common');
  const { filterActions } = useFeaturePermission();
  const [density, setDensity] = useState(getStoredListDensity);
  const [queryCount, setQueryCount] = useState(0);
  const { visibleColumns, columnWidths, keepWidths, chooser } = useListColumns(options);
  const keyOf = useCallback((row: Row) => (row as Record<string, unknown>)[rowKey] as Key, [rowKey]);
  // Where the layer's subject is 7, the first query turns "0 7" into "1 7"; turning a page or
  // sorting doesn't raise the count.
  const subject = `${queryCount} ${dataLayer.subject}`;
  const { selectedRows, clearSelection, setSelectedRows } = useSelectedRows(dataLayer, keyOf, subject);

  function chooseDensity(value: string): void {
    const next = normalizeDensity(value);
    setDensity(next);
    storeListDensity(next);
  }

  const toolbarExtra = (
    <>
      <Tooltip title={t('shuaxin')}>
        <Button type="text" icon={<ReloadOutlined />} aria-label={t('shuaxin')} onClick={() => void refresh()} />
      </Tooltip>
      <ChoiceMenu
        menu={{
          selectable: true,
          selectedKeys: [density],
          items: AVAILABLE_DENSITIES.map((key) => ({ key, label: t(`midu.${key}`) })),
          onClick: ({ key }) => chooseDensity(key),
        }}
      >
        <Button type="text" icon={<ColumnHeightOutlined />} aria-label={t('midu.mingcheng')} />
      </ChoiceMenu>
      <ColumnSettingsPopover {...chooser} buttonText={null} buttonProps={{ 'aria-label': t('table.columnSettings') }} />
    </>
  );

  const listFilterBarProps = useMemo(() => {
    const countQuery = () => setQueryCount((count) => count + 1);
    return {
      queryConditions,
      initialValues,
      onQuery(values: Record<string, unknown>) {
        // Counted even if the values are the same as before, so asking again also drops the
        // selection.
        countQuery();
        handleQuery(values);
      },
      onReset() {
        countQuery();
        handleReset();
      },
    };
  }, [queryConditions, initialValues, handleQuery, handleReset]);

  const allowedActions = filterActions(batchActions);
  const context = { selectedRowKeys: selectedRows.map(keyOf), selectedRows, clearSelection, refresh };
  const canSelect = allowedActions.length > 0;

  // Marks the order that the list opens with on its columns, so that the header agrees with the
  // first request.
  const ordering = initialValues?.ordering;
  const columns = useMemo(() => withOrdering(visibleColumns, ordering), [visibleColumns, ordering]);
  // In the dependencies `dataLayer` stands for all that is taken out of it, from the rows to the
  // handlers. It must be a new object whenever one of them changes, or the table keeps the old
  // ones.
  const tableProps = useMemo(
    () => ({
      columns,
      dataSource,
      loading,
      onRetry: hasFailed ? refresh : undefined,
      rowKey,
      density,
      pagination: { ...pagination, onChange: handlePageChange },
      onChange: handleTableChange,
      subject,
      tableScrollX: getColumnsScrollX({
        columns: visibleColumns,
        fallbackColumnWidth: DEFAULT_FALLBACK_COLUMN_WIDTH,
        extraScrollWidth: actionColumnWidth,
      }),
      ...(actionColumnWidth > 0 && { actionColumnWidth }),
      enableColumnResize: true,
      columnWidths,
      onColumnWidthsChange: keepWidths,
      ...(canSelect && { rowSelection: { selectedRows, onChange: setSelectedRows, isSelectable } }),
    }),
    [
      columns,
      dataLayer,
      rowKey,
      density,
      subject,
      actionColumnWidth,
      columnWidths,
      keepWidths,
      canSelect,
      selectedRows,
      setSelectedRows,
      isSelectable,
    ],
  );

  return {
    tableProps,
    listFilterBarProps,
    toolbarExtra,
    layoutProps: {
      filterBar: queryConditions.length > 0 && <ListFilterBar {...listFilterBarProps} />,
      toolbarExtra,
      batchToolbar: canSelect && <BatchBar actions={allowedActions} context={context} />,
      density,
    },
    density,
    selectedRows,
    clearSelection,
  };
}

/** The chosen rows, also those of other pages. Another query lets them go: nobody would see what an action still hits. */
function useSelectedRows<Row extends object>(
  { dataSource, part }: ListDataLayer<Row>,
  keyOf: (row: Row) => Key,
  subject: string,
) {
  const [chosen, setChosen] = useState<{ subject: string; rows: Row[] }>({ subject, rows: NO_ROWS });
  // Compared while drawing, not in an effect, so a choice made for an older subject isn't shown
  // even for one draw.
  const chosenRows = chosen.subject === subject ? chosen.rows : NO_ROWS;
  // Replaces the whole choice, so the caller has to pass the rows of other pages along with those
  // in view.
  const setSelectedRows = useCallback((rows: Row[]) => setChosen({ subject, rows }), [subject]);
  // An action may end after a new query and still hold the older function. Begun under "0 7" and
  // ended under "1 7", it leaves rows chosen under "1 7" alone.
  const clearSelection = useCallback(
    () => setChosen((shown) => (shown.subject === subject ? { subject, rows: NO_ROWS } : shown)),
    [subject],
  );
  // A row that somebody has deleted meanwhile is no longer chosen.
  const shown = useRef({ dataSource, part });
  useEffect(() => {
    const before = shown.current;
    // Noted before the early return, so that the next run compares with the rows shown last and
    // not with older ones.
    shown.current = { dataSource, part };
    // Only two readings of the same part can be compared; after a change of part, rows that merely
    // went out of view would count as deleted.
    if (part === undefined || before.part !== part || before.dataSource === dataSource) return;
    const left = new Set(dataSource.map(keyOf));
    // With rows 1, 2, 3 before and 1, 3 now, 2 is gone. A chosen row 40 from another page stays,
    // since it wasn't in view before.
    const gone = new Set(before.dataSource.map(keyOf).filter((key) => !left.has(key)));
    if (gone.size) setChosen(({ rows, ...of }) => ({ ...of, rows: rows.filter((row) => !gone.has(keyOf(row))) }));
  }, [dataSource, part, keyOf]);

  // As they were read last: an action may depend on what has changed since they were chosen.
  const selectedRows = useMemo(() => {
    // Chosen rows that aren't among the current ones keep the copy taken when they were chosen.
    const latest = new Map(dataSource.map((row) => [keyOf(row), row]));
    return chosenRows.map((row) => latest.get(keyOf(row)) ?? row);
  }, [chosenRows, dataSource, keyOf]);
  return { selectedRows, clearSelection, setSelectedRows };
}
