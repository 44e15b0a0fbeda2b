/*
 * Shows rows in a table with search conditions and, if the caller wants it, a panel beside the
 * table for the chosen row. The caller's load feeds one data layer, which the refresh event, the
 * repeated reading and the table share. The choice itself stays with the caller: a click is
 * reported through onSelect and comes back as selectedId.
 */
import { Button } from 'antd';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { Id } from '../../contracts/widget';
import { ModernListLayout } from '../../shell/ui/list/ModernListLayout';
import { useLocalTableData } from '../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../shell/ui/list/useModernListPage';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import { DynamicTable } from '../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../shell/ui/table/TableAction';
import { useFollowedRows } from '../parts/useFollowedRows';
import {
  EnvironmentSwitch,
  type PipelineView,
  usePipelineFrame,
  useRefreshEvent,
  useWpgsLiteContext,
} from './usePipelineFrame';
import './pipelines.css';

interface LiteListProps<Row extends { id: Id }> {
  view: PipelineView;
  load(): Promise<Row[]>;
  columns: DynamicColumn<Row>[];
  actions?: TableAction<Row>[];
  /** At the end of the title's row. */
  buttons?: ReactNode;
  /** Stands beside the list while a row is chosen. */
  detail?(row: Row, refresh: () => Promise<void>): ReactNode;
  /**
   * Needs detail to have an effect: without it no row is looked up or marked.
   */
  selectedId?: Id;
  onSelect?(id: Id): void;
  /** While it holds for a row, the list is read again and again. */
  isChanging?(row: Row): boolean;
}

/** A list of all that belongs to pipelines, or to the one that the address names. */
export function LiteList<Row extends { id: Id }>(props: LiteListProps<Row>) {
  const { view, load, columns, actions, buttons, detail, selectedId, onSelect, isChanging } = props;
  const { t } = useTranslation(['pages/wpgsLite', 'common']);
  const navigate = useNavigate();
  const { environment, pipeline, pathTo } = useWpgsLiteContext();
  const frame = usePipelineFrame(view);
  // The load function gets no arguments, so the subject is what tells the data layer which
  // environment and pipeline the rows belong to.
  const { dataLayer } = useLocalTableData<Row>(load, { subject: `${environment} ${pipeline}` });
  const { refresh, dataSource } = dataLayer;
  useRefreshEvent(refresh);
  // While isChanging holds for at least one row, a refresh follows five seconds after the rows
  // last changed. Without isChanging no timer is started.
  useFollowedRows(dataLayer, isChanging);
  // Each view has its own storage key for the visible columns. The empty view becomes 'list',
  // which gives 'data-pipelines-list-visible-columns-v1'.
  const list = useModernListPage({
    columns,
    queryConditions: useMemo(() => [{ key: 'search', label: t('search') }], [t]),
    storageKey: `data-pipelines-${view || 'list'}-visible-columns-v1`,
    actionColumnWidth: actions ? 150 : 0,
    dataLayer,
  });
  // The row is taken from the current rows at each render, so the panel shows the newly read one
  // and closes once the row is gone. The comparison is strict: a selectedId of '7' does not find a
  // row with the id 7.
  const selected = detail && dataSource.find(({ id }) => id === selectedId);
  return (
    <ModernListLayout
      {...frame}
      actions={
        <>
          {pipeline && <Button onClick={() => navigate(pathTo(view))}>{t('allPipelines')}</Button>}
          <EnvironmentSwitch />
          {buttons}
        </>
      }
      {...list.layoutProps}
    >
      <div className={selected ? 'yqt-data-beside' : 'yqt-lite-list'}>
        <DynamicTable
          {...list.tableProps}
          actions={actions}
          onRowClick={onSelect && (({ id }) => onSelect(id))}
          tableProps={{ rowClassName: ({ id }) => (selected?.id === id ? 'yqt-data-chosen' : '') }}
        />
        {selected && <aside>{detail(selected, refresh)}</aside>}
      </div>
    </ModernListLayout>
  );
}
