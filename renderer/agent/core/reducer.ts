import { mergeHtmlBiArtifacts } from './artifacts';
import { type ChatEventKind, eventKinds } from './eventKinds';
import { fileLinksOf, mergeFileLinks } from './fileLinks';
import { buildTaskSkillQuestionInteraction, isApproval, mergePendingInteraction, waitingItemKey } from './interactions';
import { FAILURE, OWN_TEXTS } from './ownTexts';
import { appendPiece, finishTimeline, settleTimeline, settleToolNode, startToolNode } from './timeline';
import { getTimelineAnswerText, splitTimelineForDisplay } from './timelineDisplay';
import {
  findHandoff,
  finishTool,
  handoffTarget,
  isToolOfCall,
  isToolRunning,
  markHandoff,
  settleTool,
  startTool,
} from './toolRecords';
import { _friendlyErrorMessage, textMember } from './transport';
import type {
  ApprovalItem,
  ChatLocale,
  ChatState,
  ChatStreamEvent,
  InteractionItem,
  Message,
  TimelineNode,
  ToolRecord,
  WaitingItem,
} from './types';

export interface ReducerOptions {
  /** Shows the notice of a failed step folded at first. */
  autoCollapse?: boolean;
  locale?: ChatLocale;
}

export const EMPTY_CHAT_STATE: ChatState = {
  conversationId: null,
  messages: [],
  isStreaming: false,
  activeRunId: null,
  pendingInteractions: [],
  collapsedIds: new Set(),
};

/** Folds one event into the conversation. Records that the event doesn't touch stay the same objects. */
export function sseEventReducer(state: ChatState, event: ChatStreamEvent, options: ReducerOptions = {}): ChatState {
  const next = reduce(state, event, options);
  // Waiting items name the run that they belong to, which need not be the one being received.
  const namesRun = event.run_id && next.isStreaming && !WAITING_KINDS.includes(event.type);
  return namesRun && next.activeRunId !== event.run_id ? { ...next, activeRunId: String(event.run_id) } : next;
}

const WAITING_KINDS: readonly string[] = [
  eventKinds.confirmationRequired,
  eventKinds.interactionRequired,
  eventKinds.interactionResolved,
];

function reduce(state: ChatState, event: ChatStreamEvent, options: ReducerOptions): ChatState {
  const kind = event.type as ChatEventKind; // newer servers know more of them
  switch (kind) {
    case eventKinds.session:
      return event.conversation_id ? { ...state, conversationId: String(event.conversation_id) } : state;
    case eventKinds.agentPending:
      return announceAgent(state, event, options);
    case eventKinds.agentStart:
      return startStep(state, event, options);
    case eventKinds.agentChunk:
      return growStep(state, event);
    case eventKinds.agentEnd:
    case eventKinds.subAgentDone:
      return endStep(state, event);
    case eventKinds.toolStart:
      return beginTool(state, event);
    case eventKinds.toolResult:
      return endTool(state, event);
    case eventKinds.handoff:
      return markHandedOver(state, event, 'done');
    case eventKinds.messageFiles:
      return changeStep(state, event, (message) => ({
        file_links: mergeFileLinks(fileLinksOf(message), event.file_links),
      }));
    case eventKinds.messageArtifacts:
      return changeStep(state, event, (message) => ({
        html_bi_artifacts: mergeHtmlBiArtifacts(message.html_bi_artifacts, event.html_bi_artifacts),
      }));
    case eventKinds.confirmationRequired:
      return withWaiting(state, toApproval(state, event));
    case eventKinds.interactionRequired:
      return requireInteraction(state, event);
    case eventKinds.interactionResolved:
      return resolveInteraction(state, event);
    case eventKinds.error:
      return showError(state, event, options);
    case eventKinds.done:
      return endRun(state, event);
    case eventKinds.heartbeat:
      return state;
    default:
      kind satisfies never;
      return state;
  }
}

const isNotice = (message: Message) => Boolean(message.is_thinking_notice || message.is_pending_agent_notice);

export function withoutNotices(messages: readonly Message[]): readonly Message[] {
  return messages.some(isNotice) ? messages.filter((message) => !isNotice(message)) : messages;
}

/** Of the agent itself, not of a helper, whose step is folded. */
export const isOwnAnswer = (message: Message): boolean => message.role === 'agent' && ownershipOf(message) !== 'helper';

/** Step ids need only be unique within a run, and a run comes after the user's last message. */
function findStep(messages: readonly Message[], stepId: string | undefined): number {
  for (let index = messages.length - 1; index >= 0; index -= 1) {
    const message = messages[index]!;
    if (message.role === 'user') break;
    if (isNotice(message)) continue;
    const isMeant = stepId ? message.step_id === stepId : isOwnAnswer(message);
    if (isMeant) return index;
  }
  return -1;
}

/** `base` and a number, or the next one that no message has. */
export function freeId(messages: readonly Message[], base: string, from: number): { id: string; number: number } {
  let number = from;
  while (messages.some((message) => message.id === `${base}-${number}`)) number += 1;
  return { id: `${base}-${number}`, number };
}

/** A copy of the messages without placeholders, and in it the message of the event's step, new when it has none. */
function openStep(state: ChatState, event: ChatStreamEvent): { messages: Message[]; index: number } {
  // Most events only grow the last message: nothing may be searched through for them.
  const last = state.messages.at(-1);
  const isLast = Boolean(last && event.step_id && last.step_id === event.step_id && !isNotice(last));
  const messages = isLast ? state.messages.slice() : withoutNotices(state.messages).slice();
  const found = isLast ? messages.length - 1 : findStep(messages, event.step_id);
  if (found >= 0) return { messages, index: found };
  const id = event.step_id ? `step-${event.step_id}` : freeId(messages, 'step', Date.now()).id;
  messages.push({
    id: messages.some((message) => message.id === id) ? freeId(messages, id, 2).id : id,
    role: 'agent',
    content: '',
    content_type: 'text',
    agent_name: event.agent_display_name || event.agent_name || '',
    step_id: event.step_id ?? null,
    step_index: event.step_index ?? null,
    parent_step_id: event.parent_step_id ?? null,
    created_at: new Date().toISOString(),
    tools: [],
    timeline: [],
    metadata: {},
  });
  return { messages, index: messages.length - 1 };
}

function changeStep(
  state: ChatState,
  event: ChatStreamEvent,
  change: (message: Message) => Partial<Message>,
): ChatState {
  const { messages, index } = openStep(state, event);
  const message = messages[index]!;
  messages[index] = { ...message, ...change(message) };
  return { ...state, messages };
}

/** Brings the tool call behind which a sub-agent works up to date, in an own copy of the messages. */
function changeParentTool(
  messages: Message[],
  stepId: string | undefined,
  change: (tool: ToolRecord) => ToolRecord,
): void {
  if (!stepId) return;
  for (let index = messages.length - 1; index >= 0; index -= 1) {
    const message = messages[index]!;
    if (message.role === 'user') return;
    if (!message.tools?.some((tool) => tool.sub_step_id === stepId)) continue;
    messages[index] = {
      ...message,
      tools: message.tools.map((tool) => (tool.sub_step_id === stepId ? change(tool) : tool)),
    };
    return;
  }
}

function announceAgent(state: ChatState, event: ChatStreamEvent, { locale }: ReducerOptions): ChatState {
  const messages = withoutNotices(state.messages);
  const { id, number } = freeId(messages, 'agent-pending', Date.now());
  const placeholder: Message = {
    id,
    role: 'agent',
    content: '',
    content_type: 'text',
    agent_name: event.agent_display_name || event.agent_name || '',
    metadata: {},
    step_id: `pending-${number}`,
    step_index: null,
    parent_step_id: null,
    is_loading: true,
    is_streaming: false,
    is_pending_agent_notice: true,
    tools: [],
    status_text: event.message || locale?.running || OWN_TEXTS.running,
    created_at: new Date().toISOString(),
  };
  return { ...state, messages: [...messages, placeholder] };
}

function startStep(state: ChatState, event: ChatStreamEvent, { locale }: ReducerOptions): ChatState {
  const { messages, index } = openStep(state, event);
  const message = messages[index]!;
  messages[index] = {
    ...message,
    role: 'agent',
    is_loading: !message.timeline?.length,
    is_streaming: Boolean(message.timeline?.length),
    status_text: event.message || locale?.running || OWN_TEXTS.running,
    output_policy: event.output_policy ?? message.output_policy,
  };
  changeParentTool(messages, event.step_id, (tool) => ({ ...tool, sub_status: 'running' }));
  return { ...state, messages };
}

const GROWING = {
  role: 'agent',
  is_loading: false,
  is_streaming: true,
  status_text: '',
  answer_content: undefined,
} as const;

function growStep(state: ChatState, event: ChatStreamEvent): ChatState {
  const piece = event.content;
  if (!piece) return state;
  const { messages, index } = openStep(state, event);
  const message = messages[index]!;
  const isAnswer = !event.kind || event.kind === 'text';
  messages[index] = {
    ...message,
    ...GROWING,
    is_reasoning: !isAnswer,
    content: isAnswer ? message.content + piece : message.content,
    timeline: appendPiece(liveTimeline(message), isAnswer ? 'text' : 'reasoning', piece),
  };
  return { ...state, messages };
}

/** A step that had ended goes on: which part of it is the answer is open again. */
function liveTimeline({ is_streaming, timeline = [] }: Message): TimelineNode[] {
  if (is_streaming || !timeline.some((node) => node.phase)) return timeline;
  return timeline.map(({ phase: _phase, ...node }) => node);
}

function endStep(state: ChatState, event: ChatStreamEvent): ChatState {
  if (findStep(state.messages, event.step_id) < 0 && !event.content) return state;
  const { messages, index } = openStep(state, event);
  const message = messages[index]!;
  const live = message.timeline ?? [];
  const content = event.content || message.content;
  const ended = event.content ? readFinalText(event.content, live) : { answer: getTimelineAnswerText(live) };
  const answer = event.answer_content || ended.answer;
  messages[index] = {
    ...message,
    content,
    content_type: event.content_type ?? message.content_type,
    segments: event.segments ?? message.segments,
    citations: event.citations ?? message.citations,
    answer_content: event.content || answer !== content ? answer || undefined : undefined,
    timeline: event.timeline?.length ? settleTimeline(live, event.timeline) : finishTimeline(ended.timeline ?? live),
    is_loading: false,
    is_streaming: false,
    is_reasoning: false,
    status_text: '',
  };
  changeParentTool(messages, event.step_id, (tool) =>
    tool.sub_status === 'running' ? { ...tool, sub_status: 'done' } : tool,
  );
  return { ...state, messages };
}

/** A final text may begin with all that was written on the way to the answer. */
function readFinalText(content: string, timeline: TimelineNode[]): { answer: string; timeline?: TimelineNode[] } {
  const process = splitTimelineForDisplay(timeline)
    .processNodes.map((node) => (node.kind === 'text' ? (node.content ?? '') : ''))
    .join('')
    .trimEnd();
  const answer = content.startsWith(process) ? content.slice(process.length).trimStart() : content;
  if (answer) return { answer };
  // The agent's last deed was a call. What it wrote before is the answer then, and must not stand there twice.
  const phaseOf = ({ kind }: TimelineNode) => (kind === 'text' ? 'answer' : 'process');
  return { answer: content, timeline: timeline.map((node) => ({ ...node, phase: phaseOf(node) })) };
}

function beginTool(state: ChatState, event: ChatStreamEvent): ChatState {
  const { messages, index } = openStep(state, event);
  const message = messages[index]!;
  const timeline = startToolNode(liveTimeline(message), event);
  // A call without ids of its own is known by its node's.
  const call = event.call_id || event.activity_id ? event : { ...event, call_id: timeline.at(-1)?.tool_call_id };
  messages[index] = {
    ...message,
    ...GROWING,
    is_reasoning: false,
    tools: startTool(message.tools ?? [], call),
    timeline,
  };
  changeParentTool(messages, event.step_id, (tool) => ({ ...tool, sub_tools: startTool(tool.sub_tools ?? [], call) }));
  return { ...state, messages };
}

function endTool(state: ChatState, event: ChatStreamEvent): ChatState {
  const messages = state.messages.slice();
  const settle = (tools: ToolRecord[]) =>
    tools.map((tool) => (isToolOfCall(tool, event) ? settleTool(tool, event) : tool));
  const isHolder = (message: Message) => Boolean(message.tools?.some((tool) => isToolOfCall(tool, event)));
  const own = findStep(messages, event.step_id);
  const index = own >= 0 && isHolder(messages[own]!) ? own : messages.findLastIndex(isHolder);
  const holder = messages[index];
  if (!holder) return state;
  const patch = event.activity_id ? { activity_id: event.activity_id } : {};
  messages[index] = {
    ...holder,
    tools: settle(holder.tools ?? []),
    timeline: settleToolNode(holder.timeline ?? [], event, patch),
  };
  changeParentTool(messages, holder.step_id ?? undefined, (tool) => ({
    ...tool,
    sub_tools: settle(tool.sub_tools ?? []),
  }));
  return { ...state, messages };
}

function markHandedOver(state: ChatState, event: ChatStreamEvent, status: 'done' | 'error'): ChatState {
  const index = event.manager_step_id ? findStep(state.messages, event.manager_step_id) : -1;
  const manager = state.messages[index];
  const position = findHandoff(manager?.tools ?? [], event.handoff_id);
  const tool = manager?.tools?.[position];
  if (!manager || !tool) return state;
  const target = handoffTarget(tool, event);
  const messages = state.messages.slice();
  messages[index] = {
    ...manager,
    tools: manager.tools?.with(position, markHandoff(tool, event, status)),
    timeline: settleToolNode(manager.timeline ?? [], tool, {}),
    is_loading: false,
    is_streaming: false,
    status_text: target ? `已接管：${target}` : '已进入专家接管',
  };
  return { ...state, messages };
}

function withWaiting(state: ChatState, item: ApprovalItem | InteractionItem): ChatState {
  const pendingInteractions = mergePendingInteraction(state.pendingInteractions, item);
  return pendingInteractions === state.pendingInteractions ? state : { ...state, pendingInteractions };
}

/** What the call is about stays known when the server only tells again that it waits. */
function toApproval(state: ChatState, { type: _type, event_id: _id, ...record }: ChatStreamEvent): ApprovalItem {
  const approval: ApprovalItem = { ...record, kind: 'approval' };
  const isKnown = (item: WaitingItem) => isApproval(item) && waitingItemKey(item) === waitingItemKey(approval);
  const known = state.pendingInteractions.find(isKnown) as ApprovalItem | undefined;
  return { ...approval, tool_input: record.tool_input ?? record.arguments_preview ?? known?.tool_input ?? {} };
}

function requireInteraction(state: ChatState, event: ChatStreamEvent): ChatState {
  const { type: _type, event_id: _id, ...record } = event;
  if (record.status && record.status !== 'pending') return resolveInteraction(state, event);
  const kind = record.kind === 'action_review' ? 'action_review' : 'question';
  return withWaiting(state, { ...record, interaction_id: String(record.interaction_id ?? ''), kind });
}

function resolveInteraction(state: ChatState, event: ChatStreamEvent): ChatState {
  const key = String(event.interaction_id ?? event.approval_id ?? '');
  const waiting = state.pendingInteractions.filter(
    (item) => waitingItemKey(item) !== key || isApproval(item) !== (event.kind === 'approval'),
  );
  return waiting.length === state.pendingInteractions.length ? state : { ...state, pendingInteractions: waiting };
}

function showError(state: ChatState, event: ChatStreamEvent, options: ReducerOptions): ChatState {
  const raw = event.message || event.error || OWN_TEXTS.unknownError;
  const index = event.step_id ? findStep(state.messages, event.step_id) : -1;
  const message = state.messages[index];
  if (message?.role !== 'agent') return showNotice(state, event, raw, options);

  const policy = message.output_policy || message.metadata?.output_policy;
  const isHandoff = Boolean(event.handoff_id || event.manager_step_id || policy === 'handoff');
  const text = isHandoff
    ? options.locale?.handoffErrorMessage || OWN_TEXTS.handoffFailed
    : errorText(_friendlyErrorMessage(raw), options);
  const messages = state.messages.slice();
  messages[index] = {
    ...finishMessage(message),
    content: message.content || text,
    content_type: isHandoff ? message.content_type || 'text' : 'error',
    metadata: { ...message.metadata, error_message: raw, ...(event.error_code && { error_code: event.error_code }) },
  };
  changeParentTool(messages, event.step_id, (tool) =>
    tool.sub_status === 'running' ? { ...tool, sub_status: 'error' } : tool,
  );
  const next = { ...state, messages };
  if (isHandoff) return markHandedOver(next, event, 'error');
  if (options.autoCollapse === false) return next;
  return { ...next, collapsedIds: new Set(state.collapsedIds).add(message.id) };
}

function errorText(readable: string, { locale }: ReducerOptions): string {
  return locale?.errorMessage?.(readable) || FAILURE + readable;
}

/** The answer was cut off on the way; on the server the run may have gone on. */
export const CONNECTION_LOST = OWN_TEXTS.connectionLost;

/** A gateway answers for a server that is down, with a page of its own. */
const isPage = (text: string) => /^\s*<(!doctype|html)\b/i.test(text);

/** An error that belongs to no step, such as a refused send, stands in the conversation as a message of its own. */
function showNotice(state: ChatState, event: ChatStreamEvent, raw: string, { locale }: ReducerOptions): ChatState {
  const messages = withoutNotices(state.messages);
  const readable = isPage(raw) ? OWN_TEXTS.serverFailed : _friendlyErrorMessage(textMember(raw, 'detail') ?? raw);
  const notice: Message = {
    id: freeId(messages, 'error', Date.now()).id,
    role: 'assistant',
    content: locale?.errorMessage?.(readable) || readable,
    content_type: 'error',
    created_at: new Date().toISOString(),
    metadata: { error_message: raw, ...(event.error_code && { error_code: event.error_code }) },
  };
  return { ...state, messages: [...messages, notice] };
}

function endRun(state: ChatState, event: ChatStreamEvent): ChatState {
  const ended = finalizeTransientRunState(state);
  const { metadata } = event;
  if (!metadata && !event.final_step_id) return ended;
  const messages = ended.messages.slice();
  const named = event.final_step_id ? findStep(messages, event.final_step_id) : -1;
  const index =
    named >= 0 ? named : messages.findLastIndex((message) => message.role === 'user' || isOwnAnswer(message));
  const final = messages[index];
  if (final && final.role !== 'user') {
    const final_step_id = event.final_step_id ?? final.metadata?.final_step_id;
    messages[index] = { ...final, metadata: { ...final.metadata, ...metadata, final_step_id } };
  }
  const questions = buildTaskSkillQuestionInteraction(event, state, metadata?.task_skill_confirmation);
  const next = { ...ended, messages };
  return questions ? withWaiting(next, questions) : next;
}

/** A message of a run that has stopped: nothing of it goes on. */
function finishMessage(message: Message): Message {
  return {
    ...message,
    is_loading: false,
    is_streaming: false,
    is_reasoning: false,
    ...(message.tools && { tools: message.tools.map(finishTool) }),
    ...(message.timeline && { timeline: finishTimeline(message.timeline) }),
  };
}

/** An expert who took over gives the answer itself, whoever called him; a helper works for the agent that does. */
export function ownershipOf({ metadata, output_policy, parent_step_id }: Message): 'expert' | 'helper' | undefined {
  const policy = metadata?.final_output_policy || output_policy || metadata?.output_policy;
  if (policy === 'handoff') return 'expert';
  return metadata?.is_sub_agent || parent_step_id ? 'helper' : undefined;
}

/** The last that was said to the user or by him. Helpers stand behind the agent that called them and has gone on since. */
export const lastSaid = (messages: readonly Message[]): Message | undefined =>
  messages.findLast((message) => ownershipOf(message) !== 'helper');

export const isMessageActive = (message: Message) =>
  Boolean(message.is_loading || message.is_streaming || message.is_reasoning);

/** The state of a run that has stopped, whatever the reason. */
export function finalizeTransientRunState(state: ChatState): ChatState {
  const messages = withoutNotices(state.messages).map((message) =>
    isMessageActive(message) || message.tools?.some(isToolRunning) ? finishMessage(message) : message,
  );
  return { ...state, messages, isStreaming: false, activeRunId: null };
}
