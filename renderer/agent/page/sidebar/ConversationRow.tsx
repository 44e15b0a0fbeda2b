import { MoreOutlined, PushpinFilled } from '@ant-design/icons';
import { Dropdown } from 'antd';
import { memo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { ConversationItem } from '../../core/userEvents';
import { ConversationEmployeeAvatar } from '../../views/ConversationEmployeeAvatar';
import { formatTime } from '../../views/message/time';
import { useConversationSignal } from '../state/useUserEvents';
import { RenameInput } from './RenameInput';
import { useConversationMenu } from './useConversationMenu';

interface ConversationRowProps {
  conversation: ConversationItem;
  isActive: boolean;
  /** Where there is room for it. */
  showsTime?: boolean;
  onOpen(id: string): void;
  onRename(id: ConversationItem['id'], title: string): void;
}

export const ConversationRow = memo(function ConversationRow({
  conversation,
  isActive,
  showsTime,
  onOpen,
  onRename,
}: ConversationRowProps) {
  const { t, i18n } = useTranslation('pages/dataApplication');
  const [isRenaming, setRenaming] = useState(false);
  const row = useRef<HTMLButtonElement>(null);
  const { id, title, updatedAt, isPinned, digitalEmployee } = conversation;
  const menu = useConversationMenu(conversation, () => setRenaming(true));

  if (isRenaming) {
    return (
      <li className="chat-sdk-row renaming">
        <RenameInput
          name={title}
          label={t('aiAgent.rename')}
          onRename={(name) => onRename(id, name)}
          onEnd={() => {
            setRenaming(false);
            requestAnimationFrame(() => row.current?.focus());
          }}
        />
      </li>
    );
  }
  return (
    <Dropdown menu={menu} trigger={['contextMenu']}>
      <li className="chat-sdk-row">
        <button
          ref={row}
          type="button"
          className="chat-sdk-row-main"
          aria-current={isActive || undefined}
          title={title}
          onClick={() => onOpen(String(id))}
          onDoubleClick={() => setRenaming(true)}
        >
          <ConversationEmployeeAvatar employee={digitalEmployee} />
          <span className="chat-sdk-row-title">{title}</span>
          {isPinned && <PushpinFilled className="chat-sdk-row-pin" aria-label={t('aiAgent.pinned')} />}
          <Signal conversationId={id} />
          {showsTime && <time>{formatTime(updatedAt, i18n.language)}</time>}
        </button>
        <Dropdown menu={menu} trigger={['click']} placement="bottomRight">
          <button type="button" className="chat-sdk-row-more" aria-label={t('common:gengduo')}>
            <MoreOutlined rotate={90} />
          </button>
        </Dropdown>
      </li>
    </Dropdown>
  );
});

const SIGNAL_TEXTS = { running: 'Running', unread: 'Unread' };

function Signal({ conversationId }: { conversationId: string | number }) {
  const { t } = useTranslation('pages/dataApplication');
  const { type, count } = useConversationSignal(conversationId);
  if (!type) return null;
  const text =
    type === 'pending' ? t('aiAgent.conversationPending', { count }) : t(`aiAgent.conversation${SIGNAL_TEXTS[type]}`);
  return (
    <span className={`chat-sdk-signal ${type}`} role="img" title={text} aria-label={text}>
      {count > 1 && count}
    </span>
  );
}
