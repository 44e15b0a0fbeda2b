/*
 * Lists the published announcements for those who manage them, and lets them open, delete and
 * publish. One data layer holds the rows; deleting and publishing don't edit these but call its
 * refresh. Two dialogs hang below the table with separate states: openState for writing a new
 * announcement, shown for reading an existing one. The page is wrapped in a provider of shared
 * organisation data, because both the table and the writing dialog deal with departments and
 * members.
 */
import { NotificationOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { memo, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Say } from '../../../locales/texts';
import { deleteNotice, getNotices, type Notice } from '../../../services/notice';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useOpen } from '../../../shell/ui/hooks/useOpen';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { useTableData } from '../../../shell/ui/list/useTableData';
import { OrganisationNames } from '../../../shell/ui/organisation/OrganisationNames';
import { SharedDataProvider } from '../../../shell/ui/organisation/SharedDataProvider';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { IssueNotice } from './IssueNotice';
import { NoticeDetails } from './NoticeDetails';

/**
 * Adding and deleting are separate rights: the first decides whether the publish button is
 * rendered, the second is attached to the row action.
 */
const { f_notice_add, f_notice_del } = PERMISSIONS.m_notice;

/** Announcements to the people of the organisation, and to whom each went. */
function NoticeManagement() {
  const { t } = useTranslation(['pages/notice', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  const { dataLayer } = useTableData<Notice>({ request: getNotices });
  const { refresh } = dataLayer;
  const { openState, open, close } = useOpen();
  // The notice in the details dialog, or undefined while that dialog is closed. The row action
  // passes its row straight to the setter.
  const [shown, show] = useState<Notice>();
  const actions = useMemo<TableAction<Notice>[]>(
    () => [
      { key: 'open', label: t('common:chakan'), onClick: show },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        permission: f_notice_del,
        // Nothing is deleted by the click itself. The request is made in onOk, after the user has
        // confirmed the title shown.
        onClick: ({ id, title }) =>
          showDeleteConfirm({
            itemName: title,
            // The success message and the reload depend on the deletion having gone through. The
            // reload is not awaited, so onOk finishes without waiting for the new rows.
            async onOk() {
              await deleteNotice(id);
              message.success(t('common:shanchuchenggong'));
              void refresh();
            },
          }),
      },
    ],
    [t, message, refresh],
  );
  // Columns and query conditions are memoised on t, so the hook gets the same arrays on each
  // render until the translation function changes.
  const list = useModernListPage({
    columns: useMemo(() => noticeColumns(t), [t]),
    queryConditions: useMemo(() => [{ key: 'search', label: t('biaoti'), placeholder: t('common:qingshuru') }], [t]),
    storageKey: 'settings-announcements-visible-columns-v1',
    lockedKeys: ['title'],
    actionColumnWidth: 120,
    dataLayer,
  });
  return (
    <ModernListLayout
      title={t('gonggaoguanli')}
      actions={
        hasFeature(f_notice_add) && (
          <Button type="primary" icon={<NotificationOutlined />} onClick={open}>
            {t('fabugonggao')}
          </Button>
        )
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      <IssueNotice trigger={openState} closeModal={close} onPublished={() => void refresh()} />
      <NoticeDetails notice={shown} closeModal={() => show(undefined)} />
    </ModernListLayout>
  );
}

const noticeColumns = (t: Say<['pages/notice', 'common']>): DynamicColumn<Notice>[] => [
  { key: 'title', title: t('biaoti'), dataIndex: 'title', width: 280 },
  {
    key: 'receivers',
    title: t('jieshoufanwei'),
    width: 260,
    // This column has no dataIndex and reads the whole row instead. Two empty lists mean everyone,
    // shown as t('suoyouren'). With departments [3] and users [] only the department names appear;
    // with both filled, departments come first and members after them.
    render: (_value, { departments, users }) =>
      departments.length + users.length === 0 ? (
        t('suoyouren')
      ) : (
        <>
          {departments.length > 0 && <OrganisationNames kind="department" multiple value={departments} />}
          {users.length > 0 && <OrganisationNames kind="member" multiple value={users} />}
        </>
      ),
  },
  { key: 'creator', title: t('faburen'), dataIndex: 'creator', width: 110 },
  {
    key: 'create_time',
    title: t('fabushijian'),
    dataIndex: 'create_time',
    width: 150,
    render: (time) => formatTime(time as string),
  },
];

/**
 * The provider has to be an ancestor of NoticeManagement, so it sits in a component of its own
 * rather than in the markup that NoticeManagement returns.
 */
const Page = () => (
  <SharedDataProvider>
    <NoticeManagement />
  </SharedDataProvider>
);
export default memo(Page);
