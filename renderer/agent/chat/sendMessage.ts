/*
 * Turns a composed message into what the conversation shows and what the server gets, and tells
 * how the sending went. composeMessage builds both halves from the same selections. withNews wraps
 * a chat config so that its events also report the first sign of receipt and the conversation's
 * id. isRefused compares the id of the sent message with the end of the conversation, so it needs
 * the message that was appended.
 */
import { toResources } from '../composer/dataSelection';
import { enrichKnowledgeBaseMetadata } from '../composer/knowledgeSelection';
import { toAttachments } from '../composer/uploads';
import { extractPlainTextFromNode } from '../composer/WorkModeList';
import {
  buildConnectorIdNameMap,
  buildSkillIdNameMap,
  CONNECTOR_KEYS,
  connectorIdsOf,
  connectorMode,
  enrichSelectionMetadata,
  SKILL_KEYS,
  skillIdsOf,
  skillMode,
  type WorkModeGroup,
} from '../composer/workModes';
import type { ChatStreamManager } from '../core/ChatStreamManager';
import { eventKinds } from '../core/eventKinds';
import type { ChatConfig, Message, MessageMetadata, SendParams } from '../core/types';
import type { ComposedMessage } from './ChatPanelComposer';

export interface WorkModes {
  modes: readonly string[];
  workModeOptions: readonly WorkModeGroup[];
}

/** The server has never taken the message on show: nothing but an error came back. */
export function isRefused({ lastEvent, getSnapshot }: ChatStreamManager, sent: Message): boolean {
  // getSnapshot is called apart from its manager, so it must not depend on `this`. With fewer than
  // two messages, answer is undefined and the result is false.
  const [question, answer] = getSnapshot().messages.slice(-2);
  return !lastEvent && question?.id === sent.id && answer?.content_type === 'error' && !answer.step_id;
}

interface News {
  /** The server has the message. */
  onTaken(): void;
  /** Gets the id that the server gives to the conversation. */
  onNamed?(conversationId: string): void;
}

/** Tells of the message that is sent, also when its conversation is no longer on show. */
export function withNews(config: ChatConfig, { onTaken, onNamed = () => {} }: News): ChatConfig {
  let isTaken = false;
  let isNamed = false;
  return {
    ...config,
    onEvent(event, dispatch) {
      // An error without an event_id is no sign of receipt and leaves the flag down, so a later
      // event can still call onTaken. An error with an event_id counts.
      if (!isTaken && (event.type !== eventKinds.error || event.event_id !== undefined)) {
        isTaken = true;
        onTaken();
      }
      // A handler in the config takes over the dispatching; dispatching here as well would hand
      // the event on twice.
      if (config.onEvent) config.onEvent(event, dispatch);
      else dispatch(event);
      if (isNamed || event.type !== eventKinds.session || !event.conversation_id) return;
      isNamed = true;
      onNamed(String(event.conversation_id));
    },
  };
}

/** The user's message as the conversation shows it at once, and what the server gets of it. */
export function composeMessage(
  { text, files, data, knowledge }: ComposedMessage,
  { modes, workModeOptions }: WorkModes,
): { message: Message; params: SendParams } {
  const skillIds = skillIdsOf(modes);
  const connectorIds = connectorIdsOf(modes);
  const resources = data && toResources(data);
  // Spreading 0 or undefined adds nothing, so an empty selection leaves no key behind.
  const chosen: MessageMetadata = {
    ...(files.length && { attachments: toAttachments(files) }),
    ...(resources && { resources }),
    ...(knowledge.length && { knowledge_bases: knowledge.map(({ id, title }) => ({ id, name: title })) }),
    ...(skillIds.length && { skill_ids: skillIds }),
    ...(connectorIds.length && { connector_ids: connectorIds }),
  };
  // The keys are mode values, not bare ids, which is why the lookups below go through skillMode
  // and connectorMode. An id without an option gets an undefined name.
  const labels = new Map(
    workModeOptions
      .flatMap(({ options }) => options)
      .map(({ value, label }) => [value, extractPlainTextFromNode(label)]),
  );
  const withSkills = enrichSelectionMetadata(enrichKnowledgeBaseMetadata(chosen), SKILL_KEYS, (ids) =>
    buildSkillIdNameMap(ids.map((id) => ({ id, display_name: labels.get(skillMode(id)) }))),
  );
  const metadata = enrichSelectionMetadata(withSkills, CONNECTOR_KEYS, (ids) =>
    buildConnectorIdNameMap(ids.map((id) => ({ id, name: labels.get(connectorMode(id)) }))),
  );
  return {
    message: {
      id: `temp-${Date.now()}`,
      role: 'user',
      content: text,
      content_type: 'text',
      created_at: new Date().toISOString(),
      turn_id: '', // the server has not numbered it yet
      ...(Object.keys(metadata).length && { metadata }),
    },
    params: {
      message: text,
      fileIds: files.map(({ id }) => id),
      resources,
      knowledgeBaseIds: knowledge.map(({ id }) => id),
      skillIds,
      connectorIds,
    },
  };
}
