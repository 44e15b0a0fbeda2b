/*
 * Shows one conversation as a row that opens on click, becomes a name field on double click, and
 * offers the same menu by right click and by the button at its end. The caller decides which row
 * is active and what opening does, while renaming and the signal come from hooks within the row.
 * The row keeps no title of its own, so a new name appears when the conversation passed in
 * changes.
 */
import { PushpinFilled } from '@ant-design/icons';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import { RenameInput } from '../../../shell/ui/resource/RenameInput';
import type { ConversationItem } from '../../core/userEvents';
import { ConversationEmployeeAvatar } from '../../views/ConversationEmployeeAvatar';
import { formatTime } from '../../views/message/time';
import { handleRenameConversation } from '../state/conversations';
import { useAgentPage } from '../state/pageStore';
import { tellFailure } from '../state/tellFailure';
import { useConversationSignal } from '../state/useUserEvents';
import { RowMenu } from './RowMenu';
import { useConversationMenu } from './useConversationMenu';
import { useRenaming } from './useRenaming';

interface ConversationRowProps {
  conversation: ConversationItem;
  isActive: boolean;
  /** Where there is room for it. */
  showsTime?: boolean;
  /**
   * Gets the id as a string, even where the conversation has a number.
   */
  onOpen(id: string): void;
}

/**
 * Memoised by shallow comparison, so an onOpen or conversation object created anew at each render
 * would make every row render again.
 */
export const ConversationRow = memo(function ConversationRow({
  conversation,
  isActive,
  showsTime,
  onOpen,
}: ConversationRowProps) {
  const { t, i18n } = useTranslation('pages/dataApplication');
  const page = useAgentPage();
  const { isRenaming, begin, end, home } = useRenaming<HTMLButtonElement>();
  const { id, title, updatedAt, isPinned, digitalEmployee } = conversation;
  // Built before the early return below, since hooks must run in the same order at every render.
  const menu = useConversationMenu(conversation, begin);

  if (isRenaming) {
    return (
      <li className="chat-sdk-row renaming">
        <RenameInput
          name={title}
          label={t('aiAgent.rename')}
          onRename={(name) => void handleRenameConversation(page, id, name).catch(tellFailure)}
          onEnd={end}
        />
      </li>
    );
  }
  return (
    <ChoiceMenu menu={menu} trigger={['contextMenu']}>
      <li className="chat-sdk-row">
        <button
          ref={home}
          type="button"
          className="chat-sdk-row-main"
          aria-current={isActive || undefined}
          title={title}
          onClick={() => onOpen(String(id))}
          onDoubleClick={begin}
        >
          <ConversationEmployeeAvatar employee={digitalEmployee} />
          <span className="chat-sdk-row-title">{title}</span>
          {isPinned && <PushpinFilled className="chat-sdk-row-pin" aria-label={t('aiAgent.pinned')} />}
          <Signal conversationId={id} />
          {showsTime && <time>{formatTime(updatedAt, i18n.language)}</time>}
        </button>
        <RowMenu menu={menu} />
      </li>
    </ChoiceMenu>
  );
});

/**
 * Endings of translation keys: 'unread' leads to aiAgent.conversationUnread. 'pending' isn't here
 * because its text also takes the count.
 */
const SIGNAL_TEXTS = { running: 'Running', unread: 'Unread' } as const;

function Signal({ conversationId }: { conversationId: string | number }) {
  const { t } = useTranslation('pages/dataApplication');
  const { type, count } = useConversationSignal(conversationId);
  if (!type) return null;
  const text =
    type === 'pending' ? t('aiAgent.conversationPending', { count }) : t(`aiAgent.conversation${SIGNAL_TEXTS[type]}`);
  // The number shows from 2 up; a count of 1 leaves the bare mark. The label carries the meaning
  // for screen readers, as the role makes this an image.
  return (
    <span className={`chat-sdk-signal ${type}`} role="img" title={text} aria-label={text}>
      {count > 1 && count}
    </span>
  );
}
