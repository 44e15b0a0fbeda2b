/*
 * Lists the backups and restores one of them after a confirmation. A restore goes through three
 * stages: it is started, then watched until its outcome is known, then reported. That it is
 * running is kept in the shared store rather than in this component, so it outlasts a change of
 * page and disables the action in every row meanwhile.
 */
import { memo, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import { type Backup, getBackups, getRestoreStatus, restoreBackup } from '../../../services/serverConsole';
import { useAppStore } from '../../../shell/core/store';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage, useModal } from '../../../shell/ui/feedback/ContextHolderProvier';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { consoleTabs } from '../frame/consoleTabs';
import { inConsole } from '../frame/inConsole';
import { startRestore, watchRestore } from './restore';

/**
 * The loading message is shown and taken away by this key.
 */
const PROGRESS = 'restore';

/** The server's backups, each with all of its data. One of them can take the place of what is there now. */
function AdministeredBackupRestore() {
  const { t } = useTranslation(['pages/backups', 'common']);
  const message = useMessage();
  const modal = useModal();
  const { dataLayer } = useLocalTableData<Backup>(() => getBackups());
  const { refresh } = dataLayer;
  const isRestoring = useAppStore((state) => state.serverConsole.isRestoring);

  const actions = useMemo<TableAction<Backup>[]>(() => {
    // Never runs twice at once from the table, since the flag set in its first line disables the
    // action. Each way out either clears that flag or finds it cleared already.
    async function restore(backup_name: string): Promise<void> {
      consoleTabs.set({ isRestoring: true });
      // A start that went unanswered still counts as one when the server's status says the restore
      // is running or pending.
      if (!(await startRestore(() => restoreBackup({ backup_name }), getRestoreStatus))) {
        return consoleTabs.set({ isRestoring: false }); // the HTTP client has told the user
      }
      // With a duration of 0 the message has no time limit and stays until it is destroyed below.
      message.loading({ content: t('running'), key: PROGRESS, duration: 0 });
      // Also when the operator looks at other pages meanwhile.
      const isStopped = () => !consoleTabs.get().isRestoring;
      // Asks the server every three seconds for up to about half an hour. It also ends early when
      // the flag in the store is cleared, as the reset at logout does.
      const outcome = await watchRestore({ read: getRestoreStatus, isStopped });
      message.destroy(PROGRESS);
      // Checked before the flag is cleared here, because afterwards it would always hold. A
      // stopped watch reports nothing, as its "unknown" says nothing about the restore.
      if (isStopped()) return;
      consoleTabs.set({ isRestoring: false });
      if (outcome.state === 'success') {
        modal.success({ title: t('doneTitle'), content: t('doneText') });
        void refresh();
      } else if (outcome.state === 'failed') {
        // The server's own message goes first; the general text stands in when it is missing or
        // empty.
        message.error(outcome.message || t('failed'));
      } else {
        // The time ran out without a final state. The restore may still succeed, so this is a
        // warning and not an error.
        modal.warning({ title: t('unknownTitle'), content: t('unknownText') });
      }
    }
    return [
      {
        key: 'restore',
        label: t('restore'),
        danger: true,
        disabled: isRestoring,
        onClick: ({ backup_name }) =>
          showConfirm({
            title: t('confirmTitle'),
            content: t('confirmText', { name: backup_name }),
            type: 'error',
            // Not awaited, so the question closes at once instead of staying open for as long as
            // the restore takes.
            onOk: () => void restore(backup_name),
          }),
      },
    ];
  }, [t, message, modal, refresh, isRestoring]);

  const list = useModernListPage({
    columns: useMemo(() => backupColumns(t), [t]),
    rowKey: 'backup_name',
    storageKey: 'administered-backups-visible-columns-v1',
    actionColumnWidth: 90,
    dataLayer,
  });
  return (
    <ModernListLayout title={t('title')} {...list.layoutProps}>
      <DynamicTable {...list.tableProps} actions={actions} />
    </ModernListLayout>
  );
}

/**
 * Decimal, not 1024³: a size of 2,500,000,000 bytes shows as "2.5 GB".
 */
const GIGABYTE = 1e9;

const backupColumns = (t: Say<['pages/backups', 'common']>): DynamicColumn<Backup>[] => [
  { key: 'backup_name', title: t('name'), dataIndex: 'backup_name', width: 320 },
  {
    key: 'size',
    title: t('size'),
    dataIndex: 'size',
    width: 120,
    sorter: true,
    render: (size) => `${(Number(size) / GIGABYTE).toFixed(1)} GB`,
  },
  {
    key: 'create_time',
    title: t('created'),
    dataIndex: 'create_time',
    width: 160,
    sorter: true,
    render: (time) => formatTime(time as string),
  },
];
export default memo(inConsole(AdministeredBackupRestore));
