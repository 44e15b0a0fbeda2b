import { ColumnHeightOutlined, ReloadOutlined } from '@ant-design/icons';
import { Button, Dropdown, Tooltip } from 'antd';
import { type Key, type ReactNode, useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AVAILABLE_DENSITIES, normalizeDensity } from '../../core/theme';
import { useSingleRun } from '../hooks/useSingleRun';
import {
  type DynamicColumn,
  filterColumnsByKeys,
  getColumnsScrollX,
  getLeafColumns,
  normalizeVisibleColumnKeys,
} from '../table/columns';
import { ColumnSettingsPopover } from './ColumnSettingsPopover';
import { FloatingBatchBar } from './FloatingBatchBar';
import { ListFilterBar } from './ListFilterBar';
import {
  getStoredListDensity,
  getStoredVisibleKeys,
  getStoredWidths,
  safeSetJSON,
  storeListDensity,
} from './listSettings';
import type { QueryCondition } from './queryCondition';
import type { ListDataLayer } from './useTableData';

const DEFAULT_MIN_VISIBLE_COUNT = 1;
const DEFAULT_FALLBACK_COLUMN_WIDTH = 160;
const DEFAULT_LOCKED_KEYS: Key[] = [];

/** What a batch action gets. After it has worked, it calls `clearSelection` and `refresh`. */
export interface BatchActionContext<Row extends object> {
  selectedRowKeys: Key[];
  selectedRows: Row[];
  clearSelection(): void;
  refresh(): Promise<void>;
}

export interface BatchAction<Row extends object> {
  key: string;
  label: ReactNode;
  icon?: ReactNode;
  danger?: boolean;
  /** The button is busy until what it returns has settled; whoever fails tells the user why. */
  onClick(context: BatchActionContext<Row>): unknown;
}

interface ModernListPageOptions<Row extends object> {
  columns: DynamicColumn<Row>[];
  defaultVisibleKeys?: Key[];
  /** Where this device keeps the user's choice of columns, such as "system-audit-log-visible-columns-v1". */
  storageKey?: string;
  /** Columns that always show. */
  lockedKeys?: Key[];
  queryConditions?: QueryCondition[];
  actionColumnWidth?: number;
  dataLayer: ListDataLayer<Row>;
  /** With at least one, rows can be selected, and a bar offers the actions for them. */
  batchActions?: BatchAction<Row>[];
  rowKey?: string;
}

const NO_CONDITIONS: QueryCondition[] = [];

/**
 * Joins columns, filters, data and the user's settings into a list page:
 *
 *   <ModernListLayout title={t('tuisongrenwu')} {...list.layoutProps}>
 *     <DynamicTable {...list.tableProps} actions={actions} />
 *   </ModernListLayout>
 *
 * `renderer/shell/frame/messages` is a whole page made this way.
 */
export function useModernListPage<Row extends object>(options: ModernListPageOptions<Row>) {
  const { columns, storageKey, lockedKeys = DEFAULT_LOCKED_KEYS, dataLayer, rowKey = 'id', batchActions } = options;
  const { queryConditions = NO_CONDITIONS, actionColumnWidth = 0 } = options;
  const { t } = useTranslation('common');
  const [density, setDensity] = useState(getStoredListDensity);
  const [chosenKeys, setChosenKeys] = useState(() => getStoredVisibleKeys(storageKey));
  const widthsKey = storageKey && `${storageKey}-widths`;
  const [columnWidths, setColumnWidths] = useState(() => getStoredWidths(widthsKey));
  const [chosenRows, setChosenRows] = useState<Row[]>([]);
  const [queryCount, setQueryCount] = useState(0);

  const leaves = useMemo(() => getLeafColumns(columns), [columns]);
  const allKeys = leaves.map(({ key }) => String(key));
  const defaultVisibleKeys = options.defaultVisibleKeys ?? allKeys;
  const normalize = (requestedKeys: readonly Key[]) =>
    normalizeVisibleColumnKeys({
      requestedKeys,
      allKeys,
      defaultVisibleKeys,
      lockedKeys,
      minVisibleCount: DEFAULT_MIN_VISIBLE_COUNT,
    });
  const visibleKeys = normalize(chosenKeys ?? defaultVisibleKeys);
  const visibleText = visibleKeys.join();
  const visibleColumns = useMemo(() => filterColumnsByKeys(columns, new Set(visibleKeys)), [columns, visibleText]);

  function chooseColumns(keys: string[]): void {
    const next = normalize(keys);
    setChosenKeys(next);
    safeSetJSON(storageKey, next);
  }

  function chooseDensity(value: string): void {
    const next = normalizeDensity(value);
    setDensity(next);
    storeListDensity(next);
  }

  const keepWidths = useCallback(
    (widths: Record<string, number>) => {
      setColumnWidths(widths);
      safeSetJSON(widthsKey, widths);
    },
    [widthsKey],
  );

  const clearSelection = () => setChosenRows([]);
  const { dataSource, loading, pagination, handlePageChange, handleTableChange, handleQuery, handleReset } = dataLayer;
  const keyOf = useCallback((row: Row) => (row as Record<string, unknown>)[rowKey] as Key, [rowKey]);
  // As they were read last: an action may depend on what has changed since they were chosen.
  const selectedRows = useMemo(() => {
    const latest = new Map(dataSource.map((row) => [keyOf(row), row]));
    return chosenRows.map((row) => latest.get(keyOf(row)) ?? row);
  }, [chosenRows, dataSource, keyOf]);

  const toolbarExtra = (
    <>
      <Tooltip title={t('shuaxin')}>
        <Button
          type="text"
          icon={<ReloadOutlined />}
          aria-label={t('shuaxin')}
          onClick={() => void dataLayer.refresh()}
        />
      </Tooltip>
      <Dropdown
        trigger={['click']}
        menu={{
          selectable: true,
          selectedKeys: [density],
          items: AVAILABLE_DENSITIES.map((key) => ({ key, label: t(`midu.${key}`) })),
          onClick: ({ key }) => chooseDensity(key),
        }}
      >
        <Button type="text" icon={<ColumnHeightOutlined />} aria-label={t('midu.mingcheng')} />
      </Dropdown>
      <ColumnSettingsPopover
        value={visibleKeys}
        options={leaves.map(({ key, title }) => ({
          value: String(key),
          label: title,
          disabled: lockedKeys.map(String).includes(String(key)),
        }))}
        buttonText={null}
        buttonProps={{ 'aria-label': t('table.columnSettings') }}
        onChange={chooseColumns}
        onReset={() => {
          chooseColumns(defaultVisibleKeys.map(String));
          keepWidths({});
        }}
      />
    </>
  );

  const filterHandlers = useMemo(() => {
    const countQuery = () => setQueryCount((count) => count + 1);
    return {
      onQuery(values: Record<string, unknown>) {
        countQuery();
        handleQuery(values);
      },
      onReset() {
        countQuery();
        handleReset();
      },
    };
  }, [handleQuery, handleReset]);
  const listFilterBarProps = { queryConditions, ...filterHandlers };
  const batchToolbar = batchActions && (
    <FloatingBatchBar visible={selectedRows.length > 0}>
      <span>{t('yixuanzetiao', { total: selectedRows.length })}</span>
      {batchActions.map((action) => (
        <BatchButton
          key={action.key}
          action={action}
          context={{
            selectedRowKeys: selectedRows.map(keyOf),
            selectedRows,
            clearSelection,
            refresh: dataLayer.refresh,
          }}
        />
      ))}
      <Button type="text" onClick={clearSelection}>
        {t('quxiaoxuanze')}
      </Button>
    </FloatingBatchBar>
  );

  return {
    tableProps: {
      columns: visibleColumns,
      dataSource,
      loading,
      onRetry: dataLayer.hasFailed ? dataLayer.refresh : undefined,
      rowKey,
      density,
      pagination: { ...pagination, onChange: handlePageChange },
      onChange: handleTableChange,
      subject: queryCount,
      tableScrollX: getColumnsScrollX({
        columns: visibleColumns,
        fallbackColumnWidth: DEFAULT_FALLBACK_COLUMN_WIDTH,
        extraScrollWidth: actionColumnWidth,
      }),
      ...(actionColumnWidth > 0 && { actionColumnWidth }),
      enableColumnResize: true,
      columnWidths,
      onColumnWidthsChange: keepWidths,
      ...(batchActions?.length && {
        rowSelection: { selectedRows, onChange: setChosenRows },
      }),
    },
    listFilterBarProps,
    toolbarExtra,
    layoutProps: {
      filterBar: queryConditions.length > 0 && <ListFilterBar {...listFilterBarProps} />,
      toolbarExtra,
      batchToolbar,
      density,
    },
    density,
    selectedRows,
    clearSelection,
  };
}

interface BatchButtonProps<Row extends object> {
  action: BatchAction<Row>;
  context: BatchActionContext<Row>;
}

function BatchButton<Row extends object>({ action, context }: BatchButtonProps<Row>) {
  const [busy, run] = useSingleRun(async () => {
    try {
      await action.onClick(context);
    } catch {
      // the selection stays, so that the user can try again
    }
  });
  return (
    <Button type="text" icon={action.icon} danger={action.danger} loading={busy} onClick={() => void run()}>
      {action.label}
    </Button>
  );
}
