/*
 * Lists the announcements that the user has received and keeps track of which were read.
 * useTableData loads the rows, and its data layer feeds the list hook that supplies the props of
 * layout and table. A notice becomes read either by a click on its row or by the batch action on
 * ticked rows, and both routes reload the list after the server has accepted the mark.
 */
import { CheckOutlined } from '@ant-design/icons';
import { memo, useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import { getMyNotices, markNoticesRead, type ReceivedNotice } from '../../../services/notice';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { BatchAction } from '../../../shell/ui/list/BatchBar';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { StatusDot } from '../../../shell/ui/list/StatusTag';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { NoticeDetails } from './NoticeDetails';

/** The announcements that were published to the user. To open one is to read it. */
function MyNotice() {
  const { t } = useTranslation(['pages/notice', 'common']);
  const message = useMessage();
  const { dataLayer } = useTableData<ReceivedNotice>({ request: getMyNotices });
  const { refresh } = dataLayer;
  // The clicked row itself, so the details need no request of their own. Undefined means that the
  // dialog is closed.
  const [shown, show] = useState<ReceivedNotice>();

  const open = useCallback(
    (notice: ReceivedNotice) => {
      show(notice);
      // A notice that was read before sends nothing. For an unread one the reload waits for the
      // mark, since rows fetched earlier could still say unread. The dialog does not wait for
      // either.
      if (!notice.is_read) markNoticesRead([notice.id]).then(refresh, () => {}); // it stays unread, and the user has been told
    },
    [refresh],
  );
  const batchActions = useMemo<BatchAction<ReceivedNotice>[]>(
    () => [
      {
        key: 'read',
        label: t('biaojiyidu'),
        icon: <CheckOutlined />,
        // If the mark fails, the await throws before the selection is cleared, so the same rows
        // can be tried again.
        async onClick({ selectedRows, clearSelection }) {
          await markNoticesRead(selectedRows.map(({ id }) => id));
          message.success(t('yibiaoji'));
          clearSelection();
          void refresh();
        },
      },
    ],
    [t, message, refresh],
  );
  const list = useModernListPage({
    columns: useMemo(() => columns(t), [t]),
    storageKey: 'my-notice-visible-columns-v1',
    lockedKeys: ['title'],
    dataLayer,
    batchActions,
    // Rows that were read can't be ticked, so the batch action is only offered notices that it
    // would change.
    isSelectable: ({ is_read }) => !is_read,
  });
  return (
    <ModernListLayout title={t('wodegonggao')} {...list.layoutProps}>
      <DynamicTable
        {...list.tableProps}
        onRowClick={open}
        tableProps={{
          rowClassName: ({ is_read }) => (is_read ? 'yqt-notice-read' : 'yqt-notice-unread'),
          locale: { emptyText: t('meiyougonggao') },
        }}
      />
      <NoticeDetails notice={shown} closeModal={() => show(undefined)} />
    </ModernListLayout>
  );
}
export default memo(MyNotice);

/**
 * Defined below the component that uses it. That works because it is called during rendering, when
 * the module has been evaluated in full.
 */
const columns = (t: Say<['pages/notice', 'common']>): DynamicColumn<ReceivedNotice>[] => [
  {
    key: 'title',
    title: t('biaoti'),
    dataIndex: 'title',
    width: 420,
    render: (title) => <span className="yqt-notice-title">{title as string}</span>,
  },
  {
    key: 'is_read',
    title: t('zhuangtai'),
    dataIndex: 'is_read',
    width: 100,
    // The flag chooses both dot and text: a read notice has no dot type and an unread one has
    // 'info'.
    render: (isRead) => <StatusDot type={isRead ? undefined : 'info'}>{t(isRead ? 'yidu' : 'weidu')}</StatusDot>,
  },
  {
    key: 'create_time',
    title: t('fabushijian'),
    dataIndex: 'create_time',
    width: 160,
    render: (time) => formatTime(time as string),
  },
];
