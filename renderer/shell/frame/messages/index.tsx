/*
 * Puts the message list together: the view switch picks the fixed query parameters, the table data
 * is requested with them, and the actions get the data layer's refresh so that a mark reloads the
 * list. Every request for the list also reads the unread number, which comes back through the
 * shared store instead of the list's reply.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Link } from 'react-router';
import { getMessageList, type MessageQuery, type MessageRecord } from '../../../services/message';
import { ModernListLayout } from '../../ui/list/ModernListLayout';
import { useModernListPage } from '../../ui/list/useModernListPage';
import { useTableData } from '../../ui/list/useTableData';
import { DynamicTable } from '../../ui/table/DynamicTable';
import { useMessageActions } from './actions';
import { messageColumns } from './columns';
import { messageFilters } from './filters';
import { MessageDialog } from './MessageDialog';
import { readUnreadCount, useUnreadCount } from './unreadCount';
import { ViewSwitch } from './ViewSwitch';
import './messages.css';

/**
 * Both objects are made once, outside the component, so fixedParams changes its identity when the
 * view is switched and not at each render.
 */
const ALL = {};
const UNREAD = { is_read: false };

/** The number above the list is as fresh as the list. */
function requestMessages(query: MessageQuery) {
  // Not awaited: the list need not wait for the number, and a failed reading resolves to false
  // instead of rejecting.
  void readUnreadCount();
  return getMessageList(query);
}

/** The logged-in user's messages; without a title it is a part of another page. */
export default function MyMessage({ hideTitle = false }: { hideTitle?: boolean }) {
  const { t } = useTranslation('pages/message');
  // The page starts with the unread messages.
  const [showsAll, setShowsAll] = useState(false);
  const { dataLayer } = useTableData<MessageRecord>({ request: requestMessages, fixedParams: showsAll ? ALL : UNREAD });
  const unreadCount = useUnreadCount();
  const { opened, close, actions, batchActions } = useMessageActions(dataLayer.refresh);
  // The content column is missing from the default keys, so it starts hidden, and the title is
  // locked. Columns and conditions are memoised on t and are rebuilt when the translation function
  // changes.
  const list = useModernListPage({
    columns: useMemo(() => messageColumns(t), [t]),
    queryConditions: useMemo(() => messageFilters(t), [t]),
    defaultVisibleKeys: ['title', 'type', 'sender', 'create_time'],
    storageKey: 'message-list-visible-columns-v1',
    lockedKeys: ['title'],
    actionColumnWidth: 90,
    dataLayer,
    batchActions,
  });
  return (
    <ModernListLayout
      title={hideTitle ? undefined : t('shenhexiaoxi')}
      actions={
        <>
          <ViewSwitch {...{ showsAll, unreadCount }} onSwitch={() => setShowsAll(!showsAll)} />
          <Link to="/notices">{t('gonggao')}</Link>
        </>
      }
      {...list.layoutProps}
    >
      <DynamicTable
        {...list.tableProps}
        actions={actions}
        tableProps={{
          rowClassName: ({ is_read }) => (is_read ? 'is_read' : ''),
          locale: { emptyText: t('meiyouxiaoxi') },
        }}
      />
      <MessageDialog message={opened} onClose={close} />
    </ModernListLayout>
  );
}
