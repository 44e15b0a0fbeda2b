/*
 * Shows the indicators of one folder as a paged table and keeps their vector status current. The
 * rows come from useTableData; while one of them has status 2, a timer asks for the same page
 * again and lays the answers over the loaded rows by id. The merged rows replace the data source
 * given to the list page, so the table draws what the poll has found. Edits and the follow-up of a
 * delete go to the parent through callbacks.
 */
import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import { type CaliberItem, deleteCaliberItem, getCaliberItems } from '../../services/caliber';
import { PERMISSIONS } from '../../shell/core/permissions';
import { showDeleteConfirm } from '../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { ModernListLayout } from '../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../shell/ui/list/useModernListPage';
import { useTableData } from '../../shell/ui/list/useTableData';
import { DynamicTable } from '../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../shell/ui/table/TableAction';
import { indicatorColumns } from './columns';

interface IndicatorListProps {
  folder?: Id;
  /** Another number reads the list again. */
  version: number;
  onEdit(item: CaliberItem): void;
  /** What users should know before they delete an indicator. */
  noteOn(id: Id): string | undefined;
  onDeleted(): unknown;
}

const POLL_MS = 5000;
const { f_caliber_edit, f_caliber_del } = PERMISSIONS.m_caliber;

/** The indicators of a folder. While one is being turned into a vector, the list follows that by itself. */
export function IndicatorList({ folder, version, onEdit, noteOn, onDeleted }: IndicatorListProps) {
  const { t } = useTranslation(['caliber', 'common']);
  const message = useMessage();
  const { dataLayer, queryParams } = useTableData<CaliberItem>({
    request: getCaliberItems as never,
    fixedParams: useMemo(() => ({ folder }), [folder]),
    enabled: folder !== undefined,
  });
  const { dataSource, pagination, refresh } = dataLayer;
  // Keeps the version seen at mount, so that the effect below asks for no refresh on its first
  // run. The ref is never moved on: with 0 at mount, versions 1, 2 and so on each refresh, and the
  // parent has to count upwards.
  const first = useRef(version);
  useEffect(() => {
    if (version !== first.current) void refresh();
  }, [version]);

  const [fresh, setFresh] = useState<ReadonlyMap<Id, CaliberItem>>(new Map());
  const rows = useMemo(
    () =>
      dataSource.map((item) => {
        // A polled copy wins if its update_time is the same or later, so a row that was reloaded
        // after the poll is not set back. The times are compared as strings, and a missing one
        // counts as the oldest. Polled items that are not among the loaded rows are ignored, so a
        // poll neither adds nor removes rows.
        const newer = fresh.get(item.id);
        return newer && (newer.update_time ?? '') >= (item.update_time ?? '') ? newer : item;
      }),
    [dataSource, fresh],
  );
  // Judged by the merged rows, so the poll that brings the last other status also ends the
  // polling.
  const isWorking = rows.some(({ embedding_status: status }) => status === 2);
  const { current, pageSize } = pagination;
  useEffect(() => {
    if (!isWorking) return undefined;
    const timer = setInterval(() => {
      // The folder and the page come after queryParams, so they win over entries of the same name
      // there.
      const query = { ...queryParams, folder, p: current, count: pageSize };
      getCaliberItems(query as never).then(
        ({ results }) => setFresh(new Map(results.map((item) => [item.id, item]))),
        () => {}, // the next one may succeed
      );
    }, POLL_MS);
    return () => clearInterval(timer);
  }, [isWorking, folder, current, pageSize, queryParams]);

  const list = useModernListPage<CaliberItem>({
    columns: useMemo(() => indicatorColumns(t), [t]),
    defaultVisibleKeys: ['indicator_name', 'definition', 'target_tables', 'aliases', 'embedding_status'],
    lockedKeys: ['indicator_name'],
    storageKey: 'data-indicators-visible-columns-v1',
    actionColumnWidth: 150,
    queryConditions: useMemo(() => [{ key: 'search', label: t('search'), type: 'input' as const }], [t]),
    dataLayer: useMemo(() => ({ ...dataLayer, dataSource: rows }), [dataLayer, rows]),
  });
  const actions = useMemo(
    (): TableAction<CaliberItem>[] => [
      { key: 'edit', label: t('edit'), permission: f_caliber_edit, onClick: onEdit },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        permission: f_caliber_del,
        onClick: ({ id, indicator_name }) =>
          showDeleteConfirm({
            itemName: indicator_name,
            content: noteOn(id),
            async onOk() {
              // A failed delete throws here, before the success message and before the parent is
              // told to read again.
              await deleteCaliberItem(id);
              message.success(t('common:shanchuchenggong'));
              await onDeleted();
            },
          }),
      },
    ],
    [t, message, onEdit, noteOn, onDeleted],
  );
  return (
    <ModernListLayout variant="embedded" {...list.layoutProps}>
      <DynamicTable<CaliberItem> {...list.tableProps} actions={actions} onRowClick={onEdit} />
    </ModernListLayout>
  );
}
