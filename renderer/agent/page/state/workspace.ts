/** The folder in which local tools of a conversation work. */
import { OWN_LOCAL_SPACE } from '../../../../bridge/records';
import { desktopBridge } from '../../../shell/core/bridge';
import { feedback } from '../../../shell/core/feedback';
import { folderName } from '../../../shell/core/localSpaces';
import { ownerNow } from '../../../shell/core/owner';
import { getPageServer } from '../../../shell/core/serverAddress';
import { storage } from '../../../shell/core/storage';
import { bindDesktopUploadConversation, getStoredUserId } from '../../composer/uploads';
import type { AgentPage } from './pageStore';

export const ADD_LOCAL_SPACE_VALUE = '__add_local_space__';

const lastWorkspaceKey = () => `ai_agent_last_workspace:${ownerNow()}`;

const OWN_SPACE_SERVER = 'ai_agent_own_space_server';

/**
 * Whether this server's agents may work in the client's own space unasked. Those of the first server do, and leave files of
 * its company there, which are not for the agents of another.
 */
function hasOwnSpace(): boolean {
  const server = getPageServer()?.id ?? '';
  const first = storage.get(OWN_SPACE_SERVER) ?? server;
  storage.set(OWN_SPACE_SERVER, first);
  return first === server;
}

/** Rises with each choice of the user, so that a folder that is still being looked up doesn't replace it. */
let choices = 0;

/**
 * The folder last used, while it still belongs to a local space. Who has never chosen one finds the files of agents in the
 * client's own space; an empty choice holds too.
 */
export async function restoreLastConversationWorkspace({ store }: AgentPage): Promise<void> {
  const last = storage.get(lastWorkspaceKey());
  const settings = desktopBridge()?.settings;
  if (last === '' || !settings) return;
  const restore = ++choices;
  const spaces = await settings.getLocalSpaces().catch(() => []);
  const path = last ?? (hasOwnSpace() ? spaces.find(({ id }) => id === OWN_LOCAL_SPACE)?.path : undefined);
  const isNew = !store.getState().selectedConversationId;
  if (restore !== choices || !isNew || !path || !spaces.some((space) => isInside(path, space.path))) return;
  store.setState({ workspace: { conversationId: '', path } });
}

const isInside = (path: string, folder: string) =>
  path === folder || path.startsWith(/[\\/]$/.test(folder) ? folder : folder + (folder.includes('\\') ? '\\' : '/'));

export async function readWorkspace({ store }: AgentPage, conversationId: string): Promise<void> {
  const agent = desktopBridge()?.agent;
  if (!agent) return;
  const before = store.getState().workspace;
  const hasOwnChoice = before.conversationId === conversationId && before.path;
  try {
    const binding = await agent.getConversationWorkspaceBinding(conversationId, getStoredUserId());
    const { selectedConversationId } = store.getState();
    if (selectedConversationId !== conversationId || (!binding.mode && hasOwnChoice)) return;
    const path = binding.mode === 'selected' && binding.available ? binding.path : '';
    store.setState({ workspace: { conversationId, path } });
  } catch {
    // The choice stays empty, and tools get a folder of their own.
  }
}

export async function chooseWorkspace(page: AgentPage, value: string): Promise<void> {
  if (value === ADD_LOCAL_SPACE_VALUE) return chooseConversationWorkspace(page);
  const { store } = page;
  const { selectedConversationId: conversationId, workspace } = store.getState();
  choices += 1;
  store.setState({ workspace: { conversationId: conversationId ?? '', path: value } });
  if (conversationId) {
    try {
      await bindDesktopUploadConversation(conversationId, value);
    } catch (error) {
      store.setState({ workspace });
      feedback?.message.error(error instanceof Error ? error.message : String(error));
      return;
    }
  }
  storage.set(lastWorkspaceKey(), value);
}

/** Any folder of this computer; one outside the local spaces becomes one. */
async function chooseConversationWorkspace(page: AgentPage): Promise<void> {
  const { file, settings } = desktopBridge() ?? {};
  if (!file || !settings) return;
  const [path] = (await file.showOpenDialog({ properties: ['openDirectory'] })) ?? [];
  if (!path) return;
  const spaces = await settings.getLocalSpaces();
  if (!spaces.some((space) => isInside(path, space.path))) {
    await settings.setLocalSpaces([...spaces, { id: `local-${Date.now()}`, name: folderName(path), path }]);
  }
  await chooseWorkspace(page, path);
}

/** The folder chosen beforehand becomes that of the conversation that has just begun. */
export async function bindNewConversation({ store }: AgentPage, conversationId: string, path: string): Promise<void> {
  if (store.getState().selectedConversationId === conversationId) {
    store.setState({ workspace: { conversationId, path } });
  }
  try {
    await bindDesktopUploadConversation(conversationId, path);
  } catch (error) {
    feedback?.message.error(error instanceof Error ? error.message : String(error));
  }
}
