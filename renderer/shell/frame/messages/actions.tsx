/*
 * Keeps the opened message and supplies the table's row and batch actions. Both ways of reading go
 * through markRead, which waits for the server to accept the mark and then starts reading the list
 * and the unread number again.
 */
import { CheckOutlined } from '@ant-design/icons';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { MESSAGE_COUNT_EVENT, type MessageRecord, setMessageBatchRead } from '../../../services/message';
import { useMessage } from '../../ui/feedback/ContextHolderProvier';
import type { BatchAction } from '../../ui/list/BatchBar';
import type { TableAction } from '../../ui/table/TableAction';
import { readUnreadCount } from './unreadCount';

/** What the user can do with messages. */
export function useMessageActions(refresh: () => Promise<void>) {
  const { t } = useTranslation('pages/message');
  const notice = useMessage();
  const [opened, setOpened] = useState<MessageRecord>();

  const markRead = useCallback(
    async (messages: MessageRecord[]) => {
      await setMessageBatchRead({ ids: messages.map(({ id }) => id) });
      // Neither reading is awaited, so the callers go on as soon as the mark is accepted. The
      // event goes out after the new number has arrived, and not at all when that reading fails.
      void refresh();
      void readUnreadCount().then((isRead) => isRead && window.dispatchEvent(new Event(MESSAGE_COUNT_EVENT)));
    },
    [refresh],
  );

  const actions = useMemo<TableAction<MessageRecord>[]>(
    () => [
      {
        key: 'open',
        label: t('chakan'),
        onClick(message) {
          // The record is held here, apart from the list, so the dialog keeps its text when the
          // refreshed unread list no longer has the row.
          setOpened(message);
          if (!message.is_read) markRead([message]).catch(() => {}); // it stays unread, and the user has been told
        },
      },
    ],
    [t, markRead],
  );

  const batchActions: BatchAction<MessageRecord>[] = [
    {
      key: 'read',
      label: t('biaojiweiyidu'),
      icon: <CheckOutlined />,
      async onClick({ selectedRows, clearSelection }) {
        // A refusal rejects here, which skips the success notice and leaves the selection for
        // another try.
        await markRead(selectedRows);
        notice.success(t('yiduchenggong'));
        clearSelection();
      },
    },
  ];

  return { opened, close: () => setOpened(undefined), actions, batchActions };
}
