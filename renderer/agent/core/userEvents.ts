import type { UserEvent, UserEventSnapshot } from '../../../bridge/records';
import type { ConversationRecord, DigitalEmployeeInfo } from '../../services/agent';

/** What happens in a user's conversations, as the sidebar shows it. Never changed in place. */
export interface UserEventState {
  conversations: ReadonlyMap<string, ConversationActivity>;
  generatedAt: string;
}

export interface ConversationActivity {
  /** Empty when no run is active, like its status. */
  runId: string;
  runStatus: string;
  unread: boolean;
  /** Questions and approvals that wait for the user. */
  interactions: ReadonlyMap<string, UserEvent>;
  /** Tool calls on this device that wait for the user. */
  localInvocations: ReadonlyMap<string, UserEvent>;
}

export interface ConversationSignal {
  type: 'pending' | 'running' | 'unread';
  count: number;
}

const ACTIVE_RUN_STATUSES = ['queued', 'running', 'waiting'];

export const EMPTY_USER_EVENT_STATE: UserEventState = { conversations: new Map(), generatedAt: '' };

const emptyConversation: ConversationActivity = {
  runId: '',
  runStatus: '',
  unread: false,
  interactions: new Map(),
  localInvocations: new Map(),
};

const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value));

/** A change that changes nothing gives the very same state. */
export function updateConversation(
  state: UserEventState,
  conversationId: string | number | undefined | null,
  updater: (activity: ConversationActivity) => ConversationActivity,
): UserEventState {
  const id = textOf(conversationId);
  if (!id) return state;
  const activity = state.conversations.get(id) ?? emptyConversation;
  const updated = updater(activity);
  if (updated === activity) return state;
  return { ...state, conversations: new Map(state.conversations).set(id, updated) };
}

export function applyUserEvent(state: UserEventState = EMPTY_USER_EVENT_STATE, event: UserEvent): UserEventState {
  return updateConversation(state, event.conversation_id, (activity) => applyTo(activity, event));
}

function applyTo(activity: ConversationActivity, event: UserEvent): ConversationActivity {
  const interaction = textOf(event.interaction_id || event.approval_id);
  const invocation = textOf(event.invocation_id);
  switch (event.type) {
    case 'run_status': {
      const status = textOf(event.status);
      if (ACTIVE_RUN_STATUSES.includes(status)) {
        return change(activity, { runId: textOf(event.run_id), runStatus: status });
      }
      return change(activity, { runId: '', runStatus: '', unread: activity.unread || status === 'completed' });
    }
    case 'interaction_pending':
      return change(activity, { interactions: withEntry(activity.interactions, interaction, event) });
    case 'interaction_resolved':
      return change(activity, { interactions: withoutEntry(activity.interactions, interaction) });
    case 'local_invocation_awaiting':
      return change(activity, { localInvocations: withEntry(activity.localInvocations, invocation, event) });
    case 'local_invocation_resolved':
      return change(activity, { localInvocations: withoutEntry(activity.localInvocations, invocation) });
    case 'conversation_touch':
      return change(activity, { unread: true });
    default:
      return activity;
  }
}

function change(activity: ConversationActivity, patch: Partial<ConversationActivity>): ConversationActivity {
  const changed = { ...activity, ...patch };
  const names = Object.keys(patch) as (keyof ConversationActivity)[];
  return names.some((name) => changed[name] !== activity[name]) ? changed : activity;
}

function withEntry(entries: ReadonlyMap<string, UserEvent>, id: string, event: UserEvent) {
  return id ? new Map(entries).set(id, { ...event }) : entries;
}

function withoutEntry(entries: ReadonlyMap<string, UserEvent>, id: string) {
  return entries.has(id) ? new Map([...entries].filter(([key]) => key !== id)) : entries;
}

/** Runs and waiting items are as the snapshot says; what the user has not read yet stays unread. */
export function applyUserEventSnapshot(
  state: UserEventState = EMPTY_USER_EVENT_STATE,
  snapshot: Partial<UserEventSnapshot> | null | undefined,
): UserEventState {
  const lists = [snapshot?.runs, snapshot?.interactions, snapshot?.local_invocations];
  const events = lists.flatMap((list): UserEvent[] => (Array.isArray(list) ? list : []));
  const start: UserEventState = { conversations: new Map(), generatedAt: textOf(snapshot?.generated_at) };
  const unread = [...state.conversations].flatMap(([id, activity]) => (activity.unread ? [id] : []));
  return unread.reduce(
    (marked, id) => updateConversation(marked, id, (activity) => change(activity, { unread: true })),
    events.reduce(applyUserEvent, start),
  );
}

export function getConversationSignal(
  state: UserEventState,
  conversationId: string | number,
): ConversationSignal | undefined {
  const activity = state.conversations.get(String(conversationId));
  if (!activity) return undefined;
  const count = activity.interactions.size + activity.localInvocations.size;
  if (count) return { type: 'pending', count };
  if (activity.runStatus) return { type: 'running', count: 0 };
  return activity.unread ? { type: 'unread', count: 0 } : undefined;
}

/** What waited before and waits no longer. */
export function getResolvedInteractionIds(
  previous?: ReadonlyMap<string, UserEvent>,
  current?: ReadonlyMap<string, UserEvent>,
): { interactionId: string; kind: string }[] {
  return [...(previous ?? [])]
    .filter(([id]) => !current?.has(id))
    .map(([interactionId, event]) => ({ interactionId, kind: textOf(event.kind) }));
}

/** A conversation as the sidebar lists it. */
export interface ConversationItem {
  id: string | number;
  title: string;
  updatedAt: string;
  preview: string;
  groupId?: string | number;
  isPinned: boolean;
  clientSource: string;
  clientName: string;
  digitalEmployee?: DigitalEmployeeInfo;
}

export function mapConversation(
  conversation: ConversationRecord,
  {
    defaultTitle = '',
    digitalEmployeesById,
  }: { defaultTitle?: string; digitalEmployeesById?: ReadonlyMap<string, DigitalEmployeeInfo> } = {},
): ConversationItem {
  const snapshot = conversation.digital_employee_info ?? undefined;
  const known = snapshot && digitalEmployeesById?.get(textOf(snapshot.id));
  return {
    id: conversation.id,
    title: conversation.title || defaultTitle,
    updatedAt: conversation.update_time || conversation.create_time || '',
    preview: conversation.title || '',
    groupId: conversation.group || undefined,
    isPinned: Boolean(conversation.is_pinned),
    clientSource: conversation.client_source || 'server',
    clientName: conversation.client_name || '',
    digitalEmployee: known ? { ...known, ...snapshot, avatar: snapshot.avatar || known.avatar || '' } : snapshot,
  };
}

/** The conversations in which something runs, as a text that changes whenever a run has begun or ended. */
export const runningConversations = ({ conversations }: UserEventState): string =>
  Array.from(conversations)
    .filter(([, activity]) => activity.runId)
    .map(([id]) => id)
    .join();
