/** Reading and changing the user's conversations. Every change shows at once in all lists. */
import type { ConversationRecord } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { desktopBridge } from '../../../shell/core/bridge';
import { i18n } from '../../../shell/core/translations';
import { rememberConversation } from '../../chat/conversationSwitch';
import { recentConversations } from '../../chat/recentConversations';
import { forgetDraft } from '../../composer/drafts';
import { type ConversationItem, mapConversation } from '../../core/userEvents';
import { applyAccessToNewConversation, restoreLastConversationAccessMode } from './access';
import { type AgentPage, type ConversationPages, NO_PAGES, type PageState } from './pageStore';
import { bindNewConversation, restoreLastConversationWorkspace } from './workspace';

type Id = string | number;

export const CONVERSATION_INITIAL_SIZE = 20;
const LARGE_SIZE = 100;

const sizeOf = (list: string) => (list === 'all' ? LARGE_SIZE : CONVERSATION_INITIAL_SIZE);
const isSame = (one: Id | null | undefined, other: Id | null | undefined) => String(one) === String(other);

function setList({ store }: AgentPage, list: string, change: Partial<ConversationPages>): void {
  store.setState(({ lists }) => ({ lists: { ...lists, [list]: { ...NO_PAGES, ...lists[list], ...change } } }));
}

export function itemOf({ store }: AgentPage, conversation: ConversationRecord): ConversationItem {
  const digitalEmployeesById = new Map(store.getState().employees.map((employee) => [String(employee.id), employee]));
  const defaultTitle = i18n.t('pages/dataApplication:aiAgent.defaultConversationTitle');
  return mapConversation(conversation, { defaultTitle, digitalEmployeesById });
}

interface LoadOptions {
  page?: number;
  size?: number;
  /** Adds the page behind the list in place of beginning anew. */
  append?: boolean;
}

/** Settles with whether the list could be read; one that is read anew meanwhile takes the later answer. */
export async function loadConversations(
  agentPage: AgentPage,
  list: string,
  { page = 1, size = sizeOf(list), append = false }: LoadOptions = {},
): Promise<boolean> {
  const load = {};
  const shown = () => agentPage.store.getState().lists[list] ?? NO_PAGES;
  let isRead = true;
  setList(agentPage, list, { isLoading: true, load });
  try {
    const group = list === 'all' ? undefined : list;
    // Runs of tasks stand with their tasks; among the user's own conversations they would push these out of view.
    const own = list === 'none' && { exclude_client_source: 'automation' };
    const answer = await quietAgentApi.getConversations({ ...(group && { group }), ...own, count: size, page });
    if (shown().load !== load) return true; // it may still have what the user has deleted meanwhile
    const { results, count = 0, next_page } = Array.isArray(answer) ? { results: answer } : answer;
    const before = shown().items;
    const items = keepUnchanged(
      before,
      (results ?? []).map((entry) => itemOf(agentPage, entry)),
    );
    // A conversation that has moved up meanwhile comes again.
    const known = new Set(append ? before.map(({ id }) => id) : []);
    setList(agentPage, list, {
      items: append ? [...before, ...items.filter(({ id }) => !known.has(id))] : items,
      total: count,
      page: append ? page : Math.max(1, Math.ceil(size / sizeOf(list))),
      hasMore: Boolean(next_page),
    });
  } catch (error) {
    isRead = false;
    console.error(i18n.t('pages/dataApplication:aiAgent.loadConversationListFailed'), error);
  }
  if (shown().load === load) setList(agentPage, list, { isLoading: false });
  return isRead;
}

/** A row is drawn again only when its conversation has changed. */
function keepUnchanged(before: readonly ConversationItem[], items: readonly ConversationItem[]): ConversationItem[] {
  const known = new Map(before.map((item) => [item.id, item]));
  return items.map((item) => {
    const old = known.get(item.id);
    return old && JSON.stringify(old) === JSON.stringify(item) ? old : item;
  });
}

export function loadMoreConversations(agentPage: AgentPage, list: string): void {
  const { page, hasMore, isLoading } = agentPage.store.getState().lists[list] ?? NO_PAGES;
  if (hasMore && !isLoading) void loadConversations(agentPage, list, { page: page + 1, append: true });
}

/** Reads a list on to its end, unless a page can't be read or nobody wants the rest any more. */
export async function loadRemainingConversations(
  agentPage: AgentPage,
  list: string,
  signal?: AbortSignal,
): Promise<void> {
  for (let isRead = true; isRead; ) {
    await untilLoaded(agentPage, list);
    const { page, hasMore } = agentPage.store.getState().lists[list] ?? NO_PAGES;
    if (!hasMore || signal?.aborted) return;
    isRead = await loadConversations(agentPage, list, { page: page + 1, append: true });
  }
}

/** A list may just be read anew, as after a change. */
function untilLoaded({ store }: AgentPage, list: string): Promise<void> {
  return new Promise((resolve) => {
    const isLoading = () => store.getState().lists[list]?.isLoading === true;
    if (!isLoading()) return resolve();
    const stop = store.subscribe(() => {
      if (isLoading()) return;
      stop();
      resolve();
    });
  });
}

/** Reads again what is shown, as far down as it was read. */
export async function refreshConversations(agentPage: AgentPage, only?: string): Promise<void> {
  const { lists } = agentPage.store.getState();
  const shown = Object.keys(lists).filter((list) => !only || list === only);
  await Promise.all(
    shown.map((list) => {
      const pages = Math.max(1, lists[list]?.page ?? 1);
      return loadConversations(agentPage, list, { size: pages * sizeOf(list) });
    }),
  );
}

function patch({ store }: AgentPage, id: Id, change: Partial<ConversationItem>): void {
  store.setState(({ lists, openedConversation }) => {
    const changed = Object.entries(lists).map(([list, pages]) => {
      const items = pages.items.map((item) => (isSame(item.id, id) ? { ...item, ...change } : item));
      return [list, { ...pages, items }];
    });
    return {
      lists: Object.fromEntries(changed),
      openedConversation: isSame(openedConversation?.id, id)
        ? ({ ...openedConversation, ...change } as ConversationItem)
        : openedConversation,
    };
  });
}

export async function handleRenameConversation(agentPage: AgentPage, id: Id, title: string): Promise<void> {
  const before = findConversation(agentPage.store.getState(), id)?.title;
  patch(agentPage, id, { title });
  try {
    await quietAgentApi.updateConversationTitle(id, title);
  } catch (error) {
    if (before !== undefined) patch(agentPage, id, { title: before });
    throw error;
  }
}

export async function handlePinConversation(agentPage: AgentPage, id: Id, isPinned: boolean): Promise<void> {
  await quietAgentApi.patchConversation(id, { is_pinned: !isPinned });
  patch(agentPage, id, { isPinned: !isPinned });
  await refreshConversations(agentPage);
}

export async function moveConversations(agentPage: AgentPage, ids: Id[], group: Id | null): Promise<void> {
  await quietAgentApi.bulkMoveConversations(ids, group);
  for (const id of ids) patch(agentPage, id, { groupId: group ?? undefined });
  await refreshConversations(agentPage);
}

export interface StartOptions {
  /** Else the conversation joins the group that was shown last. */
  clearGroup?: boolean;
}

/** Leaves the conversation on show for a new one. Its run goes on in the background. */
export function leaveConversation(agentPage: AgentPage, { clearGroup = true }: StartOptions = {}): void {
  const { manager, store } = agentPage;
  rememberConversation(manager.getSnapshot());
  manager.detach();
  store.setState({ selectedConversationId: null, view: 'chat', ...(clearGroup && { selectedGroupId: null }) });
  prepareNewConversation(agentPage);
}

/** It begins with the folder and the rights that the user chose for the last one, not with those of another conversation. */
export function prepareNewConversation(agentPage: AgentPage): void {
  agentPage.store.setState({ workspace: { conversationId: '', path: '' } });
  void restoreLastConversationWorkspace(agentPage);
  restoreLastConversationAccessMode(agentPage);
}

/**
 * Keeps what is chosen for a new conversation until it has its id, and then lets it hold, wherever the user is by then.
 */
export function beginConversation(agentPage: AgentPage): (conversationId: string) => void {
  const { manager, store } = agentPage;
  const { workspace, access, selectedGroupId } = store.getState();
  void desktopBridge()?.agent.beginConversation();
  return (id) => {
    if (manager.getSnapshot().conversationId === id) store.setState({ selectedConversationId: id });
    void bindNewConversation(agentPage, id, workspace.path);
    void applyAccessToNewConversation(agentPage, id, access.mode);
    if (selectedGroupId) void moveConversations(agentPage, [id], selectedGroupId).catch(() => {});
    else void refreshConversations(agentPage, 'none');
  };
}

export async function handleDeleteConversation(agentPage: AgentPage, id: Id): Promise<void> {
  await quietAgentApi.deleteConversation(id);
  await leaveDeleted(agentPage, [id]);
}

export async function deleteConversations(agentPage: AgentPage, ids: Id[]): Promise<void> {
  await quietAgentApi.bulkDeleteConversations(ids);
  await leaveDeleted(agentPage, ids);
}

/** Their runs end with them, and the chat shows none of them any more. */
async function leaveDeleted(agentPage: AgentPage, ids: Id[]): Promise<void> {
  const { manager, store } = agentPage;
  for (const id of ids) {
    manager.abortConversation(id);
    recentConversations.forget(String(id));
    forgetDraft(id);
  }
  const isDeleted = (id: Id | null) => ids.some((entry) => isSame(entry, id));
  if (isDeleted(manager.getSnapshot().conversationId)) manager.clearMessages();
  if (isDeleted(store.getState().selectedConversationId)) {
    store.setState({ selectedConversationId: null });
    prepareNewConversation(agentPage);
  }
  await refreshConversations(agentPage);
}

export function findConversation(
  { lists, openedConversation }: Pick<PageState, 'lists' | 'openedConversation'>,
  id: Id | null,
): ConversationItem | undefined {
  const items = Object.values(lists).flatMap((pages) => pages.items);
  const listed = items.find((item) => isSame(item.id, id));
  return listed ?? (isSame(openedConversation?.id, id) ? openedConversation : undefined);
}
