/*
 * Draws the notices for a run that was stopped and for one that failed. Both pass the stored text
 * through `ownText`, so the conversation's own wording appears in the user's language and other
 * text as it came. Neither keeps state: whether the error is folded is up to the parent.
 */
import { PauseCircleOutlined } from '@ant-design/icons';
import { useTranslation } from 'react-i18next';
import { DEFAULT_CANCEL_REASON } from '../../core/ChatStreamManager';
import { OWN_TEXTS } from '../../core/ownTexts';
import { getErrorSummary } from './messageInfo';
import { ownText } from './ownText';

/** The user has stopped the run. */
export function CancelledNotice({ reason = DEFAULT_CANCEL_REASON }: { reason?: string }) {
  const { t } = useTranslation('components/agentChat');
  return (
    <div className="chat-sdk-notice cancelled">
      <PauseCircleOutlined aria-hidden />
      <strong>{t(reason === OWN_TEXTS.stopUnheard ? 'tingzhiweisongda' : 'yitingzhishengcheng')}</strong>
      <span>{ownText(reason, t)}</span>
    </div>
  );
}

interface ErrorNoticeProps {
  content: string;
  /**
   * Folded, the notice shows only the summary by kind of failure; unfolded, the full text.
   */
  isCollapsed?: boolean;
  /**
   * Without it the button is disabled and has no arrow.
   */
  onToggleCollapse?(): void;
}

/** The run has failed: what it means, and on request what the server said. */
export function ErrorNotice({ content, isCollapsed = false, onToggleCollapse }: ErrorNoticeProps) {
  const { t } = useTranslation('components/agentChat');
  return (
    <button
      type="button"
      className="chat-sdk-notice error"
      aria-expanded={!isCollapsed}
      disabled={!onToggleCollapse}
      onClick={onToggleCollapse}
    >
      <span aria-hidden>{'\u26a0\ufe0f'}</span>
      <span className="chat-sdk-notice-text">{isCollapsed ? getErrorSummary(content, t) : ownText(content, t)}</span>
      {onToggleCollapse && <span aria-hidden>{isCollapsed ? '▸' : '▾'}</span>}
    </button>
  );
}
