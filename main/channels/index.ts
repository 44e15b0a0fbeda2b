import type { CacheManager } from '../host/CacheManager';
import type { ChildWindows } from '../host/ChildWindows';
import type { FileAccess } from '../host/FileAccess';
import type { LocalSpaces } from '../host/LocalSpaces';
import type { NetworkMonitor } from '../host/NetworkMonitor';
import type { SecureStore } from '../host/SecureStore';
import type { ServerManager } from '../host/ServerManager';
import type { SettingsStore } from '../host/SettingsStore';
import type { VersionChecker } from '../host/VersionChecker';
import type { Platform } from '../platform/types';
import { type AgentServices, registerAgentIpc } from './agent';
import { registerAuthIpc } from './auth';
import { type AutomationServices, registerAutomationIpc } from './automation';
import type { Broadcast } from './broadcast';
import { registerCacheIpc } from './cache';
import { registerDeviceIpc } from './device';
import { registerFileIpc } from './file';
import { registerLocalSpaceIpc } from './localSpace';
import { registerNetworkIpc } from './network';
import { registerPlatformIpc } from './platform';
import { registerPrintIpc } from './print';
import { RequestTable } from './RequestTable';
import { registerServerIpc } from './server';
import { registerSettingsIpc } from './settings';
import { registerShellIpc } from './shell';
import { registerVersionIpc } from './version';
import { registerWindowIpc, type WindowCallbacks } from './window';

export interface Host {
  platform: Platform;
  broadcast: Broadcast;
  secrets: SecureStore;
  files: FileAccess;
  servers: ServerManager;
  children: ChildWindows;
  versions: VersionChecker;
  cache: CacheManager;
  network: NetworkMonitor;
  settings: SettingsStore;
  spaces: LocalSpaces;
  agent: AgentServices & AutomationServices;
  /** Gives a text in the language of the pages. */
  say: (text: string) => string;
}

/** Registers every channel group. The notification group has no requests: the host raises its notices by itself. */
export function registerAllIpc(host: Host, windows: WindowCallbacks): RequestTable {
  const requests = new RequestTable(host.say);
  const { handle } = requests;
  registerWindowIpc(handle, windows);
  registerAuthIpc(handle, host.secrets);
  registerFileIpc(handle, host.files);
  registerServerIpc(handle, host.servers);
  registerShellIpc(handle, host.platform, host.children);
  registerPlatformIpc(handle, host.versions);
  registerCacheIpc(handle, host.cache);
  registerNetworkIpc(handle, host.network);
  registerVersionIpc(handle, host.versions);
  registerSettingsIpc(handle, host.settings, host.spaces, host.broadcast);
  registerAgentIpc(handle, host.agent, host.settings, host.platform);
  registerPrintIpc(handle, host);
  registerAutomationIpc(handle, host.agent);
  registerLocalSpaceIpc(handle, host.platform, host.spaces);
  registerDeviceIpc(handle, host.secrets, host.settings);
  return requests;
}
