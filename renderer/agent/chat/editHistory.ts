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
        const isRemoved = ({ role }: Message, place: number) => place === 0 || (mode === 'truncate' && role === 'user');
        const removed = messages.slice(messages.findIndex(({ id }) => id === message.id)).filter(isRemoved);
        const turnId = await findTurn(conversationId, removed, messages);
        if (turnId) await quietAgentApi.editConversationHistory(conversationId, { turnId, mode });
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

/** The turn of the first of these messages that the server has; it never got those that failed on their way. */
async function findTurn(
  conversationId: string,
  wanted: readonly Message[],
  messages: readonly Message[],
): Promise<string | number | undefined> {
  const [first] = wanted;
  if (!first || first.turn_id) return first?.turn_id;
  const { messages: stored = [] } = await quietAgentApi.getConversation<Message>(conversationId);
  const turns = wanted.map((message) => message.turn_id || findStored(message, messages, stored)?.turn_id);
  return turns.find(Boolean);
}

/** A message that was only just sent doesn't know its turn: the stored one of the same words does. */
function findStored(message: Message, messages: readonly Message[], stored: readonly Message[]): Message | undefined {
  const isSame = ({ role, content }: Message) => role === 'user' && content === message.content;
  const copies = stored.filter(isSame);
  const sent = messages.filter(isSame);
  const isAnswered = (entry: Message) => entry.turn_id || messages[messages.indexOf(entry) + 1]?.step_id;
  const lost = sent.filter((entry) => !isAnswered(entry)).slice(0, Math.max(0, sent.length - copies.length));
  return lost.includes(message) ? undefined : copies[sent.filter((entry) => !lost.includes(entry)).indexOf(message)];
}
