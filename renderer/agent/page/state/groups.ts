/** Groups of conversations. Pinned ones stand first, and `sort_order` is always the place in the list. */

import type { ConversationGroup } from '../../../services/agent';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { i18n } from '../../../shell/core/translations';
import { refreshConversations } from './conversations';
import type { AgentPage } from './pageStore';

type Id = string | number;

/**
 * Builds new objects, so neither the list passed in nor the groups in it are changed. The first
 * place is 0.
 */
const numbered = (groups: ConversationGroup[]) => groups.map((group, place) => ({ ...group, sort_order: place }));

/** A pinned group goes to the top, one no longer pinned just below those that stay pinned. */
export function togglePinned(groups: readonly ConversationGroup[], id: Id): ConversationGroup[] {
  const group = groups.find((entry) => entry.id === id);
  if (!group) return [...groups];
  const others = groups.filter((entry) => entry !== group);
  // Counted without the group itself. With A, B and C pinned, unpinning A counts two, so A is put
  // in at index 2, right after B and C. Newly pinned groups go in at 0.
  const place = group.is_pinned ? others.filter((entry) => entry.is_pinned).length : 0;
  return numbered(others.toSpliced(place, 0, { ...group, is_pinned: !group.is_pinned }));
}

/** The dragged group takes the other one's place, as far as the pinned ones stay first. */
export function moveGroup(groups: readonly ConversationGroup[], id: Id, overId: Id): ConversationGroup[] {
  const place = groups.findIndex((entry) => entry.id === overId);
  const group = groups.find((entry) => entry.id === id);
  if (!group || place < 0) return [...groups];
  // The place comes from the list before the group was taken out, so a group dragged down lands
  // behind its target and one dragged up lands before it. In A, B, C, moving A over C gives B, C,
  // A; moving C over A gives C, A, B.
  const moved = groups.filter((entry) => entry !== group).toSpliced(place, 0, group);
  // Filtering keeps the order within both halves. With P and Q pinned and X and Y not, Y dropped
  // on P first gives Y, P, Q, X and then P, Q, Y, X.
  return numbered([...moved.filter((entry) => entry.is_pinned), ...moved.filter((entry) => !entry.is_pinned)]);
}

export async function loadGroups({ store }: AgentPage): Promise<void> {
  const groups = await quietAgentApi.getConversationGroups().catch(() => undefined);
  // A failed request or an answer that is no list leaves the groups already shown in place.
  if (Array.isArray(groups)) store.setState({ groupList: groups });
}

/** Shows the new order at once; it goes back when the server refuses it. */
async function saveOrder({ store }: AgentPage, groupList: ConversationGroup[], failure: string): Promise<void> {
  const before = store.getState().groupList;
  store.setState({ groupList });
  try {
    await quietAgentApi.reorderConversationGroups(
      groupList.map(({ id, sort_order, is_pinned }) => ({ id, sort_order, is_pinned })),
    );
  } catch (error) {
    store.setState({ groupList: before });
    console.error(failure, error);
  }
}

export function handlePinGroup(page: AgentPage, { id, is_pinned }: ConversationGroup): Promise<void> {
  // The flag is the state before the click: a group that is pinned now is about to be unpinned.
  const failure = i18n.t(`pages/dataApplication:aiAgent.${is_pinned ? 'unpinFailed' : 'pinFailed'}`);
  return saveOrder(page, togglePinned(page.store.getState().groupList, id), failure);
}

export function handleMoveGroup(page: AgentPage, id: Id, overId: Id): Promise<void> {
  const failure = i18n.t('pages/dataApplication:aiAgent.reorderFailed');
  return saveOrder(page, moveGroup(page.store.getState().groupList, id, overId), failure);
}

export async function handleRenameGroup({ store }: AgentPage, id: Id, name: string): Promise<void> {
  try {
    await quietAgentApi.updateConversationGroup(id, { name });
    // The list is taken from the store after the answer, so changes made during the request are
    // kept.
    store.setState(({ groupList }) => ({
      groupList: groupList.map((group) => (group.id === id ? { ...group, name } : group)),
    }));
  } catch (error) {
    console.error(i18n.t('pages/dataApplication:aiAgent.renameGroupFailed'), error);
  }
}

export async function createGroup(page: AgentPage, name: string): Promise<ConversationGroup> {
  const group = await quietAgentApi.createConversationGroup({ name });
  // A failed creation rejects to the caller before this, whereas a failed reload is swallowed and
  // the new group is still returned.
  await loadGroups(page);
  return group;
}

/** Its conversations stay, without a group. */
export async function deleteGroup(page: AgentPage, id: Id): Promise<void> {
  await quietAgentApi.deleteConversationGroup(id);
  const { groupList, selectedGroupId } = page.store.getState();
  // Compared as strings, since the selected id is held as a string while the given one may be a
  // number.
  const isShown = String(selectedGroupId) === String(id);
  page.store.setState({
    groupList: groupList.filter((group) => group.id !== id),
    ...(isShown && { selectedGroupId: null, view: 'chat' }),
  });
  await refreshConversations(page, 'none');
}
