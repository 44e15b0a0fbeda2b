/*
 * Draws a card for each waiting `action_review` interaction and sends the user's consent or
 * refusal to the chat manager. `useInteractions` supplies the interactions with their position and
 * total, and `ReviewPanel` splits the payload into heading, text and arguments. Progress and
 * failure come back on the interaction itself, as `submitting` and `submitError`, so the panel
 * keeps nothing but the button last pressed.
 */
import { AuditOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChatContext } from '../../core/ChatProvider';
import type { InteractionAction } from '../../core/types';
import { ToolArguments } from './ToolArguments';
import { useTimeLeft } from './useTimeLeft';
import { type InteractionPanelProps, useInteractions } from './useWaitingItems';
import { WaitingCard } from './WaitingCard';

/** What the agent wants to do and have looked at first. */
export function InlineActionReview() {
  return useInteractions('action_review').map(({ key, ...panel }) => <ReviewPanel key={key} {...panel} />);
}

export function ReviewPanel({ interaction, position, total }: InteractionPanelProps) {
  const { t } = useTranslation('components/agentChat');
  const { manager } = useChatContext();
  const [pressed, setPressed] = useState<InteractionAction>();
  const secondsLeft = useTimeLeft(interaction.expires_at);
  // What is left after these three fields goes to `ToolArguments`, so an unforeseen field still
  // shows. Without a payload `subject` is `{}`, and `ToolArguments` then draws nothing.
  const { title, description, questions: _questions, ...subject } = interaction.payload ?? {};

  function respond(action: InteractionAction) {
    if (interaction.submitting) return;
    setPressed(action);
    // A failure stands in the panel, as `submitError`.
    manager.respondInteraction(interaction, { action, answers: {} }).catch(() => {});
  }
  // `pressed` outlives a failed answer, so `submitting` has to agree before a button spins.
  const busy = (action: InteractionAction) => Boolean(interaction.submitting) && pressed === action;

  return (
    <WaitingCard
      icon={<AuditOutlined aria-hidden />}
      title={title ? String(title) : t('qingshenhe')}
      position={position}
      total={total}
      secondsLeft={secondsLeft}
      error={interaction.submitError}
      actions={
        <>
          <Button type="primary" loading={busy('submitted')} onClick={() => respond('submitted')}>
            {t('tongyi')}
          </Button>
          <Button type="text" danger loading={busy('declined')} onClick={() => respond('declined')}>
            {t('jujue')}
          </Button>
        </>
      }
    >
      {description ? <p className="chat-sdk-waiting-text">{String(description)}</p> : null}
      <ToolArguments input={subject} />
    </WaitingCard>
  );
}
