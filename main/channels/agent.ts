/*
 * Registers the handlers of the `agent:` channels, which pass the requests of pages on to the tool
 * worker, the workspaces, the event bus and the settings. The sending window matters in two of
 * them: it owns the save dialog, and its id marks whose active conversation changes. That mark is
 * cleared when the window closes.
 */
import type { UserEventBus } from '../agent/events/UserEventBus';
import type { LocalToolWorker } from '../agent/worker/LocalToolWorker';
import type { Workspaces } from '../agent/workspace/Workspaces';
import type { SettingsStore } from '../host/SettingsStore';
import type { ClientWindow, Platform } from '../platform/types';
import type { Handle } from './RequestTable';

export interface AgentServices {
  localToolWorker: Pick<
    LocalToolWorker,
    'getPendingConfirmations' | 'decideConfirmation' | 'saveLocalArtifact' | 'readLocalArtifact' | 'showLocalArtifact'
  >;
  workspaces: Pick<
    Workspaces,
    | 'beginConversation'
    | 'bindConversation'
    | 'getConversationWorkspaceBinding'
    | 'inheritAutomationConversationSettings'
  >;
  userEventBus: Pick<UserEventBus, 'getSnapshot' | 'setActiveConversation' | 'clearActiveConversation'>;
}

export function registerAgentIpc(
  handle: Handle,
  { localToolWorker, workspaces, userEventBus }: AgentServices,
  settings: Pick<SettingsStore, 'getClientDeviceName'>,
  platform: Pick<Platform, 'showSaveDialog' | 'showInFolder'>,
): void {
  // Windows that already have a `closed` listener, held weakly so that this set keeps none of them
  // in memory.
  const pages = new WeakSet<ClientWindow>();

  handle('agent:getPendingLocalToolConfirmations', () => localToolWorker.getPendingConfirmations());
  handle('agent:decideLocalToolConfirmation', (_sender, invocationId, decision, grantForConversation) =>
    localToolWorker.decideConfirmation(invocationId, decision, grantForConversation),
  );
  // The worker gets the dialog as a callback bound to the asking window, so it needs no knowledge
  // of windows.
  handle('agent:saveLocalArtifact', (sender, artifactId, suggestedName) =>
    localToolWorker.saveLocalArtifact(artifactId, suggestedName, (options) => platform.showSaveDialog(sender, options)),
  );
  handle('agent:readLocalArtifact', (_sender, artifactId) => localToolWorker.readLocalArtifact(artifactId));
  handle('agent:showLocalArtifact', (_sender, artifactId) =>
    localToolWorker.showLocalArtifact(artifactId, (file) => platform.showInFolder(file)),
  );
  handle('agent:getDeviceName', () => settings.getClientDeviceName());
  // Has to come before the bind request, or an early tool call finds nothing to wait for and takes
  // the default folder.
  handle('agent:beginConversation', () => workspaces.beginConversation());
  handle('agent:bindConversationWorkspace', async (_sender, conversationId, path, userId) => {
    // Bound first, so the status returned is the new one. If binding fails, the page gets that
    // error instead of a status.
    await workspaces.bindConversation(conversationId, path, userId);
    return workspaces.getConversationWorkspaceBinding(conversationId, userId);
  });
  handle('agent:getConversationWorkspaceBinding', (_sender, conversationId, userId) =>
    workspaces.getConversationWorkspaceBinding(conversationId, userId),
  );
  handle('agent:inheritAutomationConversationSettings', (_sender, conversationId, taskId, userId) =>
    workspaces.inheritAutomationConversationSettings(conversationId, taskId, userId),
  );
  handle('agent:getUserEventSnapshot', () => userEventBus.getSnapshot());
  handle('agent:setActiveConversation', (sender, conversationId) => {
    userEventBus.setActiveConversation(sender.id, conversationId);
    // The conversation may change many times in one window, but the listener is added once: three
    // changes make three updates and one listener.
    if (pages.has(sender)) return;
    pages.add(sender);
    sender.on('closed', () => userEventBus.clearActiveConversation(sender.id));
  });
}
