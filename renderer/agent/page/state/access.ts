/** What agents may do on this device without asking, per conversation. */
import { feedback } from '../../../shell/core/feedback';
import { storage } from '../../../shell/core/storage';
import { i18n } from '../../../shell/core/translations';
import { quietAgentApi, refusalOf } from '../../composer/quietApi';
import { getStoredUserId } from '../../composer/uploads';
import type { AccessSnapshot, AgentPage } from './pageStore';

type Mode = AccessSnapshot['mode'];

const normalizeMode = (mode: unknown): Mode => (mode === 'full' ? 'full' : 'default');
/** Each user's own: nobody grants anything for the next one. */
const lastModeKey = () => `ai_agent_last_access_mode:${getStoredUserId()}`;

export function restoreLastConversationAccessMode({ store }: AgentPage): void {
  store.setState({ access: { conversationId: '', mode: normalizeMode(storage.get(lastModeKey())), version: 0 } });
}

/** Whatever is read or chosen for a conversation that is no longer on show is dropped. */
function isShown({ store }: AgentPage, conversationId: string): boolean {
  return store.getState().selectedConversationId === conversationId;
}

export async function readAccess(page: AgentPage, conversationId: string): Promise<void> {
  try {
    const { mode, version } = await quietAgentApi.getConversationAuthorization(conversationId);
    if (!isShown(page, conversationId)) return;
    page.store.setState({ access: { conversationId, mode: normalizeMode(mode), version: version || 0 } });
  } catch {
    // The next change tells the state.
  }
}

/** What another window has chosen meanwhile. */
interface Conflict {
  current: { mode?: string; version?: number };
}

/** Fails, after it has told the user, when the server refuses; another window's choice then shows. */
export async function changeAccessMode({ store }: AgentPage, chosen: string, conversationId: string): Promise<void> {
  const mode = normalizeMode(chosen);
  if (!conversationId) {
    storage.set(lastModeKey(), mode);
    store.setState({ access: { conversationId: '', mode, version: 0 } });
    return;
  }
  const { access } = store.getState();
  const version = access.conversationId === conversationId ? access.version : 0;
  const take = (answer: { mode?: string; version?: number }) =>
    store.setState({ access: { conversationId, mode: normalizeMode(answer.mode), version: answer.version || 0 } });
  store.setState({ isUpdatingAccess: true });
  try {
    take(await quietAgentApi.updateConversationAuthorization(conversationId, mode, version));
  } catch (failure) {
    const { error, current } = refusalOf<Conflict>(failure);
    if (current) take(current);
    feedback?.message.error(error || i18n.t('pages/dataApplication:aiAgent.accessFailed'));
    throw failure;
  } finally {
    store.setState({ isUpdatingAccess: false });
  }
}

/** A new conversation begins with the rights that the user has chosen for it. */
export async function applyAccessToNewConversation(page: AgentPage, conversationId: string): Promise<void> {
  const { mode } = page.store.getState().access;
  page.store.setState({ access: { conversationId, mode: 'default', version: 0 } });
  await readAccess(page, conversationId);
  if (mode !== page.store.getState().access.mode) {
    await changeAccessMode(page, mode, conversationId).catch(() => {}); // the user has been told
  }
}
