/*
 * Shows the tool calls that wait for consent on this device, limited to the conversation on show.
 * The items come from `localToolConfirmationState`, the page's mirror of the host, while the
 * conversation's id comes from the chat manager. A panel sends its decision through that same
 * state and does not remove the item itself: the card goes when the mirror drops the item. A
 * refused or failed decision is thrown, and the panel keeps its text as its own error.
 */
import { LaptopOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import type { LocalToolConfirmation } from '../../../../bridge/records';
import { shownFileName } from '../../../kernel/hiddenCharacters';
import { formatFileSize } from '../../../shell/ui/files/fileEntries';
import { useChatContext } from '../../core/ChatProvider';
import { formatTime } from '../message/time';
import { useToolName } from '../message/toolNames';
import { localToolConfirmationState } from './LocalToolConfirmationState';
import { LocalToolArguments } from './ToolArguments';
import { useTimeLeft } from './useTimeLeft';
import { WaitingCard } from './WaitingCard';

/** The tool calls of this conversation that wait on this device. */
export function InlineLocalToolConfirmation() {
  const { t } = useTranslation('components/agentChat');
  const { manager } = useChatContext();
  // The snapshot here is the id alone, so messages that stream in do not draw this list anew while
  // the id stays the same.
  const conversationId = useSyncExternalStore(manager.subscribe, () => manager.getSnapshot().conversationId);
  const { items } = useSyncExternalStore(localToolConfirmationState.subscribe, localToolConfirmationState.getSnapshot);
  // A missing id counts as an empty one on both sides, so a call without a conversation shows
  // while the chat has no id yet.
  const own = items.filter((item) => String(item.conversation_id ?? '') === String(conversationId ?? ''));
  if (!own.length) return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: no form
    <div role="group" aria-label={t('daiquerenbendicaozuo')}>
      {own.map((item) => (
        <LocalToolConfirmationPanel key={item.invocation_id} item={item} />
      ))}
    </div>
  );
}

/**
 * The folder for writing is named just where it differs from the working folder, and the file to
 * be replaced just where `replaces` is set.
 */
export function LocalToolConfirmationPanel({ item }: { item: LocalToolConfirmation }) {
  const { t, i18n } = useTranslation('components/agentChat');
  const { replaces } = item;
  const toolName = useToolName();
  const secondsLeft = useTimeLeft(item.expires_at);
  const [pressed, setPressed] = useState('');
  const [error, setError] = useState('');
  // Busy through the host's status or through a press in this panel, whichever is known first.
  const isBusy = item.status === 'submitting' || Boolean(pressed);
  // The pressed button spins. If the item is `submitting` without a press here, all three are
  // disabled; after a press the others stay enabled, but `decide` returns early for them.
  const button = (name: string) => ({ loading: pressed === name, disabled: isBusy && !pressed });

  async function decide(decision: 'confirmed' | 'rejected', forConversation = false) {
    if (isBusy) return;
    setPressed(forConversation ? 'conversation' : decision);
    setError('');
    try {
      await localToolConfirmationState.decide(item.invocation_id, decision, forConversation);
    } catch (failure) {
      setError(failure instanceof Error ? failure.message : String(failure));
    }
    // Reached after success and failure alike. After a failure the buttons work again, so the user
    // can retry with the error in view.
    setPressed('');
  }

  return (
    <WaitingCard
      icon={<LaptopOutlined aria-hidden />}
      title={t('yunxuzaibenjizhixing', { name: toolName({ name: item.tool_name }) })}
      secondsLeft={secondsLeft}
      error={error}
      actions={
        <>
          <Button type="primary" {...button('confirmed')} onClick={() => void decide('confirmed')}>
            {t('yunxu')}
          </Button>
          <Button {...button('conversation')} onClick={() => void decide('confirmed', true)}>
            {t('benhuihuayunxu')}
          </Button>
          <Button type="text" danger {...button('rejected')} onClick={() => void decide('rejected')}>
            {t('jujue')}
          </Button>
        </>
      }
    >
      <p className="chat-sdk-waiting-folder">{t('zaimuluzhong', { folder: item.cwd })}</p>
      {item.write_root !== item.cwd && (
        <p className="chat-sdk-waiting-folder">{t('xierumulu', { folder: item.write_root })}</p>
      )}
      {replaces && (
        <p className="chat-sdk-waiting-folder replaces">
          {t('jiangtihuan', {
            name: shownFileName(replaces.name),
            size: formatFileSize(replaces.size),
            time: formatTime(new Date(replaces.mtime).toISOString(), i18n.language),
          })}
        </p>
      )}
      <LocalToolArguments item={item} />
    </WaitingCard>
  );
}
