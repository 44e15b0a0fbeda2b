import { i18n } from '../../shell/core/translations';
import { CHAT_TEXTS } from '../chat/ChatTexts';
import { AIAgent } from './AIAgent';

// With its texts at hand, the page shows in one step.
await i18n.loadNamespaces(CHAT_TEXTS);

export default function AgentPage() {
  return <AIAgent />;
}
