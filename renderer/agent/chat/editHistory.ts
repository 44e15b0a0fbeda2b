import type { TFunction } from 'i18next';
import { quietAgentApi } from '../../services/agent/quietApi';
import { failureText } from '../../shell/core/failures';
import { feedback } from '../../shell/core/feedback';
import type { Message } from '../core/types';

export type HistoryEdit = 'truncate' | 'delete_turn';

interface EditRequest {
  conversationId: string;
  message: Message;
  mode: HistoryEdit;
  messages: readonly Message[];
  t: TFunction<'pages/dataApplication'>;
  onDone(): void;
  afterClose(): void;
}

/** Drops a turn, or that turn and all after it, once the user has confirmed. The dialog stays when it fails. */
export function editHistory({ conversationId, message, mode, messages, t, onDone, afterClose }: EditRequest): void {
  const texts = mode === 'truncate' ? 'aiAgent.truncateHistory' : 'aiAgent.deleteTurn';
  const dialog = feedback?.modal.confirm({
    title: t(`${texts}Title`),
    content: t(`${texts}Confirm`),
    okText: t(`${texts}Action`),
    okButtonProps: { danger: true },
    cancelText: t('common:quxiao'),
    centered: true,
    afterClose,
    async onOk() {
      try {
        const turnId = await findTurn(conversationId, message, messages);
        await quietAgentApi.editConversationHistory(conversationId, { turnId, mode });
      } catch (error) {
        feedback?.message.error(await failureText(error, t('aiAgent.editHistoryFailed')));
        throw error;
      }
      onDone();
      feedback?.message.success(t(`${texts}Success`));
    },
  });
  // Awaited, the dialog takes a failure as "stay open".
  void Promise.resolve(dialog);
}

/** A message that was only just sent doesn't know its turn: the stored one of the same words does. */
async function findTurn(
  conversationId: string,
  message: Message,
  messages: readonly Message[],
): Promise<string | number> {
  if (message.turn_id) return message.turn_id;
  const isSame = ({ role, content }: Message) => role === 'user' && content === message.content;
  const place = messages.filter(isSame).findIndex(({ id }) => id === message.id);
  const stored = await quietAgentApi.getConversation<Message>(conversationId);
  return (stored.messages ?? []).filter(isSame)[place]?.turn_id ?? '';
}
