/*
 * Shows the approvals among the waiting items as one labelled group of cards, and passes each
 * decision on to the chat manager. `InlineConfirmation` picks the approvals and hands every panel
 * the two manager calls it needs. The panel sends a decision through `respondConfirmation` and
 * gives up an item through `expirePendingConfirmation`. Whether an answer is under way, and why it
 * failed, is read from the item and not from local state.
 */
import { SafetyCertificateOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatContext } from '../../core/ChatProvider';
import type { ChatStreamManager } from '../../core/ChatStreamManager';
import { isApproval, waitingItemKey } from '../../core/interactions';
import type { ApprovalItem } from '../../core/types';
import { useToolName } from '../message/toolNames';
import { ToolArguments } from './ToolArguments';
import { useTimeLeft } from './useTimeLeft';
import { useWaitingItems } from './useWaitingItems';
import { WaitingCard } from './WaitingCard';

/** The tool calls that wait on the server for the user's consent. */
export function InlineConfirmation() {
  const { t } = useTranslation('components/agentChat');
  const { manager } = useChatContext();
  // Filtered before counting, so `position` and `total` speak of approvals alone: with two
  // approvals and one question waiting, the total is 2.
  const approvals = useWaitingItems().filter(isApproval);
  if (!approvals.length) return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: no form
    <div role="group" aria-label={t('daiquerencaozuo')}>
      {approvals.map((confirmation, position) => (
        <ConfirmationPanel
          key={waitingItemKey(confirmation)}
          confirmation={confirmation}
          position={position}
          total={approvals.length}
          respondConfirmation={(approval, decision) => manager.respondConfirmation(approval, decision)}
          expirePendingConfirmation={(key) => manager.expirePendingConfirmation(key)}
        />
      ))}
    </div>
  );
}

/**
 * The panel takes the two calls as props and does not reach for the context, so it can be drawn
 * with any pair of functions of the same shape.
 */
interface ConfirmationPanelProps extends Pick<ChatStreamManager, 'respondConfirmation' | 'expirePendingConfirmation'> {
  confirmation: ApprovalItem;
  position: number;
  total: number;
}

export function ConfirmationPanel({
  confirmation,
  position,
  total,
  respondConfirmation,
  expirePendingConfirmation,
}: ConfirmationPanelProps) {
  const { t } = useTranslation('components/agentChat');
  const toolName = useToolName();
  // Holds the button's name, not the decision: "approved" and "conversation" both send `approved`
  // and differ in `grant_for_conversation`, so the decision alone could not tell which button
  // spins.
  const [pressed, setPressed] = useState('');
  const { submitting = false, submitError, tool_name, tool_display_name, tool_input, field_titles } = confirmation;
  // While an answer is on its way the server decides whether it came in time.
  const expire = () => !submitting && expirePendingConfirmation(waitingItemKey(confirmation));
  const secondsLeft = useTimeLeft(confirmation.expires_at, expire);

  function decide(decision: 'approved' | 'rejected', forConversation = false) {
    // A second press while the first answer is on its way is dropped, so one item does not get two
    // decisions from here.
    if (submitting) return;
    setPressed(forConversation ? 'conversation' : decision);
    // A failure stands in the panel, as `submitError`.
    respondConfirmation(confirmation, { decision, grant_for_conversation: forConversation }).catch(() => {});
  }
  // Once the item is no longer `submitting`, no button spins, even though `pressed` keeps its last
  // name.
  const busy = (name: string) => submitting && pressed === name;

  return (
    <WaitingCard
      icon={<SafetyCertificateOutlined aria-hidden />}
      title={t('qingquerencaozuo', { name: toolName({ name: tool_name, display_name: tool_display_name }) })}
      position={position}
      total={total}
      secondsLeft={secondsLeft}
      error={submitError}
      actions={
        <>
          <Button type="primary" loading={busy('approved')} onClick={() => decide('approved')}>
            {t('yunxu')}
          </Button>
          <Button loading={busy('conversation')} onClick={() => decide('approved', true)}>
            {t('benhuihuayunxu')}
          </Button>
          <Button type="text" danger loading={busy('rejected')} onClick={() => decide('rejected')}>
            {t('jujue')}
          </Button>
        </>
      }
    >
      <ToolArguments input={tool_input} fieldTitles={field_titles as Record<string, string> | undefined} />
    </WaitingCard>
  );
}
