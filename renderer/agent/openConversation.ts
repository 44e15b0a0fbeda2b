/** A click on the desktop notice of a waiting operation leads to its conversation, whatever page is on show. */
import { desktopBridge } from '../shell/core/bridge';

const bridge = desktopBridge();
if (bridge?.window.kind === 'main') {
  bridge.agent.onOpenConversation(({ conversation_id }) => {
    location.hash = `#/workspace/agent?${new URLSearchParams({ conversation: conversation_id })}`;
  });
}
