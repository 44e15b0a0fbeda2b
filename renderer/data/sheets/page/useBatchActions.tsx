/*
 * Builds the actions a list offers for its selected rows: export, copy and delete. Rights decide
 * which of them are hidden. A folder in the selection disables export and copy, while delete takes
 * folders along with sheets. Copy and delete share one course: send the request, report success,
 * clear the selection, and refresh the list whatever happened. Export is handed over to the
 * function the caller passes in.
 */
import { DeleteOutlined, DownloadOutlined } from '@ant-design/icons';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { copyDataAssetTable } from '../../../services/datasheet';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { BatchAction } from '../../../shell/ui/list/BatchBar';
import { isFolder, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { idOf, removeNodes } from './sheetTree';
import type { SheetRights } from './useSheetRights';

/**
 * Folders are dropped: two sheets and a folder give two ids.
 */
const idsIn = (nodes: ResourceNode[]) => nodes.filter((node) => !isFolder(node)).map(idOf);
const hasFolders = (nodes: ResourceNode[]) => nodes.some(isFolder);

/** What can be done with many data sheets at once. */
export function useBatchActions(
  { canAdd, canDelete, canExport }: SheetRights,
  exportSheets: (ids: Id[]) => Promise<void>,
): BatchAction<ResourceNode>[] {
  const { t } = useTranslation(['pages/dataApplication', 'pages/dataAsset', 'common']);
  const message = useMessage();
  // The actions are built anew when a right, `t`, `message` or `exportSheets` changes, so a caller
  // that passes a new `exportSheets` at each render gets a new list each time.
  return useMemo(
    () => [
      {
        key: 'export',
        label: t('daochu'),
        icon: <DownloadOutlined />,
        hidden: () => !canExport,
        disabled: hasFolders,
        onClick: ({ selectedRows }) => exportSheets(idsIn(selectedRows)),
      },
      {
        key: 'copy',
        label: t('common:fuzhi'),
        hidden: () => !canAdd,
        disabled: hasFolders,
        async onClick({ selectedRows, clearSelection, refresh }) {
          try {
            await copyDataAssetTable({ ids: idsIn(selectedRows) });
            message.success(t('fuzhichenggong', { count: selectedRows.length }));
            // Reached only after success, so rows whose copying failed stay selected.
            clearSelection();
          } finally {
            // Nothing catches the failure here: after the refresh it goes on to whoever called
            // `onClick`.
            await refresh();
          }
        },
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        icon: <DeleteOutlined />,
        danger: true,
        hidden: () => !canDelete,
        onClick: ({ selectedRows, clearSelection, refresh }) =>
          showDeleteConfirm({
            itemName: t('pages/dataAsset:shujuzichan'),
            content: t('shifouquerenshanchu_piliang', { count: selectedRows.length }),
            async onOk() {
              try {
                // Sheets go first in one call, then the folders one by one. If the second folder
                // fails, the sheets and the first folder are already deleted.
                await removeNodes(selectedRows);
                message.success(t('common:shanchuchenggong'));
                clearSelection();
              } finally {
                await refresh(); // some may be gone also after a failure
              }
            },
          }),
      },
    ],
    [t, message, exportSheets, canAdd, canDelete, canExport],
  );
}
