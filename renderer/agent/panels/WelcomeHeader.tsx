/*
 * Greets the user while the chat holds no messages, and renders nothing as soon as there is one.
 * The selector asks only whether the list is empty.
 */
import { useTranslation } from 'react-i18next';
import { AILogo } from '../../shell/ui/icons/pictures';
import { useChatValue } from '../chat/conversationSwitch';

/** Greets while nothing has been said. */
export function WelcomeHeader() {
  const { t } = useTranslation('pages/dataApplication');
  const isEmpty = useChatValue((state) => state.messages.length === 0);
  if (!isEmpty) return null;
  return (
    <div className="chat-sdk-panel-welcome">
      <img src={AILogo} alt="AI" />
      <p>{t('aiAgent.panelGreeting')}</p>
    </div>
  );
}
