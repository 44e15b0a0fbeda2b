import type { Draft } from '../composer/drafts';
import { useChatContext } from '../core/ChatProvider';
import { CONNECTION_LOST } from '../core/reducer';
import type { ChatConfig, SendParams } from '../core/types';
import type { ComposedMessage } from './ChatPanelComposer';
import { useChatValue } from './conversationSwitch';
import { isTaken, noteBegun, timesAsked } from './lostAnswers';
import { composeMessage, isRefused, type WorkModes, withNews } from './sendMessage';

interface DeliveryOptions {
  draft: Draft;
  /** The conversation is still being read. */
  isPending: boolean;
  workModes: WorkModes;
  /** What goes with every message. */
  choices: Pick<SendParams, 'agentId' | 'agentName' | 'llmModelId' | 'thinkingEnabled' | 'scope'>;
  /** Adds what the host knows only when a message goes out. */
  completeSend?: ChatConfig['prepareRequestBody'];
  /** Called when the message begins a conversation. What it returns gets the id. */
  onConversationBegun?(): (conversationId: string) => void;
}

/** Sends what was composed; false when that can't be now. A message that doesn't arrive comes back to its draft. */
export function useDelivery(options: DeliveryOptions): (composed: ComposedMessage | undefined) => boolean {
  const { draft, completeSend } = options;
  const { manager, config } = useChatContext();
  const conversationId = useChatValue((state) => state.conversationId);

  return (composed) => {
    const text = composed?.text.trim();
    if (!composed || !text || manager.getSnapshot().isStreaming || options.isPending) return false;
    const { message, params } = composeMessage({ ...composed, text }, options.workModes);
    const before = timesAsked(manager.getSnapshot().messages, text);
    manager.appendMessage(message);
    const sent: SendParams = {
      ...params,
      ...options.choices,
      conversationId: conversationId ?? draft.content.conversationId,
    };
    const onBegun = sent.conversationId ? undefined : options.onConversationBegun?.();
    const onNamed = (id: string) => {
      noteBegun(id);
      onBegun?.(id);
    };
    const lost = draft.content.asked?.text === text ? draft.content.asked : undefined;
    const written = draft.send({ text, before, at: new Date().toISOString() }, composed.files);
    const prepareRequestBody: ChatConfig['prepareRequestBody'] = async (body, send) => {
      // Back in the composer, the message is looked for, and comes from there if the server has it after all.
      if (lost && (await isTaken(lost, sent.conversationId))) throw new Error(CONNECTION_LOST);
      return (await (completeSend ?? config.prepareRequestBody)?.(body, send)) ?? body;
    };
    const news = withNews({ ...config, prepareRequestBody }, { onTaken: () => draft.settle(written), onNamed });
    void manager.connect(sent, news).then(() => {
      if (!isRefused(manager, message) && !draft.isOnItsWay(written)) return;
      const isOnShow = manager.getSnapshot().messages.includes(message);
      draft.fail(written, isOnShow);
    });
    return true;
  };
}
