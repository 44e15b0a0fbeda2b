/** What agents may do on this device without asking, per conversation. */

import { quietAgentApi, refusalOf } from '../../../services/agent/quietApi';
import { feedback } from '../../../shell/core/feedback';
import { ownerNow } from '../../../shell/core/owner';
import { storage } from '../../../shell/core/storage';
import { i18n } from '../../../shell/core/translations';
import type { AccessSnapshot, AgentPage } from './pageStore';

type Mode = AccessSnapshot['mode'];

const normalizeMode = (mode: unknown): Mode => (mode === 'full' ? 'full' : 'default');
/** Each user's own: nobody grants anything for the next one, nor one server's agents for those of another. */
const lastModeKey = () => `ai_agent_last_access_mode:${ownerNow()}`;

export function restoreLastConversationAccessMode({ store }: AgentPage): void {
  store.setState({ access: { conversationId: '', mode: normalizeMode(storage.get(lastModeKey())), version: 0 } });
}

interface Authorization {
  mode?: string;
  version?: number;
}

/** What the server tells of a conversation that is no longer on show is dropped. */
function take({ store }: AgentPage, conversationId: string, { mode, version }: Authorization): AccessSnapshot {
  const access = { conversationId, mode: normalizeMode(mode), version: version || 0 };
  if (store.getState().selectedConversationId === conversationId) store.setState({ access });
  return access;
}

export async function readAccess(page: AgentPage, conversationId: string): Promise<AccessSnapshot | undefined> {
  try {
    return take(page, conversationId, await quietAgentApi.getConversationAuthorization(conversationId));
  } catch {
    return undefined; // the next change tells the state
  }
}

/** Fails, after it has told the user, when the server refuses; another window's choice then shows. */
export async function changeAccessMode(page: AgentPage, chosen: string, conversationId: string): Promise<void> {
  const { store } = page;
  const mode = normalizeMode(chosen);
  if (!conversationId) {
    storage.set(lastModeKey(), mode);
    store.setState({ access: { conversationId: '', mode, version: 0 } });
    return;
  }
  const { access } = store.getState();
  await save(page, { conversationId, mode, version: access.conversationId === conversationId ? access.version : 0 });
}

async function save(page: AgentPage, { conversationId, mode, version }: AccessSnapshot): Promise<void> {
  page.store.setState({ isUpdatingAccess: true });
  try {
    take(page, conversationId, await quietAgentApi.updateConversationAuthorization(conversationId, mode, version));
  } catch (failure) {
    const { error, current } = refusalOf<{ current: Authorization }>(failure);
    if (current) take(page, conversationId, current);
    feedback?.message.error(error || i18n.t('pages/dataApplication:aiAgent.accessFailed'));
    throw failure;
  } finally {
    page.store.setState({ isUpdatingAccess: false });
  }
}

/** A new conversation begins with the rights that the user has chosen for it. */
export async function applyAccessToNewConversation(page: AgentPage, conversationId: string, mode: Mode): Promise<void> {
  take(page, conversationId, {});
  const given = await readAccess(page, conversationId);
  if (mode === (given?.mode ?? 'default')) return;
  await save(page, { conversationId, mode, version: given?.version ?? 0 }).catch(() => {}); // the user has been told
}
