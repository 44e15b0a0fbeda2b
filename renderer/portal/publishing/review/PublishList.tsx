/*
 * Lists either the waiting applications or the published items, depending on whether the path ends
 * in /pending. A click on a record leads to the review dialog, a question about withdrawing, or a
 * preview, according to the record's type and the user's permissions. Two pieces of state hold the
 * record under review and the one in preview, and each opens its own dialog. Changes go to the
 * server first, and the table is then read again.
 */
import { EyeOutlined, RollbackOutlined } from '@ant-design/icons';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useLocation } from 'react-router';
import { publishRequest } from '../../../services/frame';
import {
  getPublishRecordDetail,
  markPendingRecordAsRead,
  type PublishRecord,
  removePublishRecord,
} from '../../../services/publishing';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { usePeople } from '../../../shell/ui/organisation/people';
import { usePublishPendingCount } from '../../../shell/ui/page/PublishPendingCount';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { publishColumns, publishFilters } from './columns';
import { PreviewModal } from './PreviewModal';
import { ReviewDialog } from './ReviewDialog';
import { tellRefusal } from './tellRefusal';
import '../publishing.css';

const { f_publish_approve, f_publish_withdraw } = PERMISSIONS.m_publish;
/**
 * Constants outside the component, so that the table gets the same filter object at each render.
 */
const PENDING = { status: 'pending' };
const PUBLISHED = { status: 'published' };
/**
 * The record types that the review dialog answers: there 0 asks to publish, and 1 is treated as a
 * request to withdraw. Other types take the second path in open.
 */
const APPLICATIONS = [0, 1];

/** Applications that wait for a reviewer, or what is published: the tab says which. */
export default function PublishList() {
  const { t } = useTranslation(['pages/publishManage', 'common']);
  const message = useMessage();
  const isPending = useLocation().pathname.endsWith('/pending');
  const { hasFeature } = useFeaturePermission();
  const [canApprove, canWithdraw] = [f_publish_approve, f_publish_withdraw].map((feature) => hasFeature(feature));
  const count = usePublishPendingCount();
  const { dataLayer } = useTableData<PublishRecord>({
    request: (query) => publishRequest<PublishRecord>(query),
    fixedParams: isPending ? PENDING : PUBLISHED,
  });
  const { refresh } = dataLayer;
  // An answered application changes both the number of pending ones and the table, so both are
  // read again. Neither is waited for.
  function readAgain(): void {
    void count.refresh();
    void refresh();
  }
  const [reviewed, setReviewed] = useState<PublishRecord>();
  const [previewed, setPreviewed] = useState<PublishRecord>();
  const { people } = usePeople();

  const operations = useMemo(() => {
    function withdraw(record: PublishRecord): void {
      showConfirm({
        title: t('quxiaofabu', { name: record.instance_name }),
        content: t('quxiaofabutishi'),
        async onOk() {
          try {
            await removePublishRecord({ id: record.id });
          } catch (failure) {
            // The table is read again after a failure too, so that a record which is already gone
            // disappears. The return keeps the success message from following.
            void refresh(); // a colleague may have been faster
            return tellRefusal(message, t('quxiaofabushibai'), failure);
          }
          message.success(t('quxiaofabuchenggong'));
          await refresh();
        },
      });
    }
    // Marking is waited for before anything opens, but its failure is swallowed, so it can't keep
    // a reviewer from the application.
    async function open(record: PublishRecord): Promise<void> {
      // Whoever has read it shows only to other reviewers: they can do their work without it.
      if (isPending && !record.is_read)
        await markPendingRecordAsRead(record).then(
          () => void refresh(),
          () => {},
        );
      // Applications open from the row as it is. Someone who may not approve gets the preview
      // instead of the review dialog.
      if (APPLICATIONS.includes(record.type)) return canApprove ? setReviewed(record) : setPreviewed(record);
      // Other records are fetched anew, so that the question or preview rests on their present
      // state. If that fails, nothing opens.
      const current = await getPublishRecordDetail(record).catch(() => undefined); // the user has been told
      if (!current) return;
      // With the right to withdraw, a click asks whether to do so; for these users the preview is
      // reached through its own action.
      if (canWithdraw) withdraw(current);
      else setPreviewed(current);
    }
    // The memo keeps both functions the same between renders, and the columns and actions that
    // depend on them as well.
    return { withdraw, open };
  }, [t, message, isPending, canApprove, canWithdraw, refresh]);

  const columns = useMemo(
    () => publishColumns(t, isPending, (record) => void operations.open(record)),
    [t, isPending, operations],
  );
  const queryConditions = useMemo(() => publishFilters(t, people), [t, people]);
  const actions = useMemo<TableAction<PublishRecord>[]>(
    () => [
      { key: 'preview', label: t('yulan'), icon: <EyeOutlined />, onClick: setPreviewed },
      {
        key: 'withdraw',
        label: t('chehui'),
        icon: <RollbackOutlined />,
        permission: f_publish_withdraw,
        // The permission alone isn't enough: a pending application has nothing published to
        // withdraw, so its rows offer the preview only.
        hidden: () => isPending,
        onClick: operations.withdraw,
      },
    ],
    [t, isPending, operations],
  );
  const list = useModernListPage({
    columns,
    queryConditions,
    storageKey: 'publish-manage-visible-columns-v1',
    lockedKeys: ['instance_name'],
    actionColumnWidth: isPending ? 90 : 190,
    dataLayer,
  });

  return (
    <ModernListLayout variant="embedded" {...list.layoutProps}>
      <DynamicTable {...list.tableProps} actions={actions} />
      {reviewed && (
        <ReviewDialog
          key={reviewed.id}
          record={reviewed}
          onCancel={() => setReviewed(undefined)}
          onRefused={readAgain}
          onDone={() => {
            // Only an accepted answer closes the dialog. After a refused one just the data are
            // read again, and the dialog stays open because it holds its own record.
            setReviewed(undefined);
            readAgain();
          }}
        />
      )}
      <PreviewModal visible={previewed !== undefined} record={previewed} onCancel={() => setPreviewed(undefined)} />
    </ModernListLayout>
  );
}
