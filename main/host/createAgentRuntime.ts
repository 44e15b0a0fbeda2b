import { join } from 'node:path';
import type { MessageChannel, Messages } from '../../bridge/channels';
import { AutomationScheduler } from '../agent/automation/AutomationScheduler';
import { TriggerOutbox, type TriggerOutboxRecord } from '../agent/automation/TriggerOutbox';
import type { Notify } from '../agent/contracts';
import { UserEventBus } from '../agent/events/UserEventBus';
import { EncryptedRecordStore } from '../agent/records/EncryptedRecordStore';
import { ProcessedFiles } from '../agent/records/ProcessedFiles';
import { LocalToolWorker } from '../agent/worker/LocalToolWorker';
import { runToolInProcess } from '../agent/worker/runTool';
import { Workspaces } from '../agent/workspace/Workspaces';
import { httpFetch } from '../platform/http';
import { KeyValueStore } from '../platform/keyValueStore';
import type { Platform } from '../platform/types';
import type { UserFiles } from '../platform/UserFiles';
import type { SecureStore } from './SecureStore';
import type { ServerManager } from './ServerManager';
import type { SettingsStore } from './SettingsStore';

export interface AgentRuntimeOptions {
  platform: Platform;
  servers: ServerManager;
  secrets: SecureStore;
  settings: SettingsStore;
  userFiles: UserFiles;
  clientVersion: string;
  /** Folders that may hold the client's "python" folder. */
  pythonHomes: string[];
  broadcast<Channel extends MessageChannel>(channel: Channel, payload: Messages[Channel]): void;
  /** Gives a text in the language of the pages. */
  say(text: string): string;
  /** Shows the windows, the one in which the user works on top. */
  bringForward(): void;
}

/** Joins the parts of the agent runtime with each other and with the host. */
export function createAgentRuntime(options: AgentRuntimeOptions) {
  const {
    platform,
    servers,
    secrets,
    settings,
    userFiles: files,
    clientVersion,
    pythonHomes,
    broadcast,
    say,
  } = options;
  const { userDataDir } = platform;
  const log = console;
  const notify: Notify = ({ title, body, onClick }) => platform.notify({ title: say(title), body: say(body), onClick });
  const openStore = (name: string) => new KeyValueStore(join(userDataDir, 'agent', `${name}.json`));
  const records = { openStore, encryption: platform };
  const processed = new ProcessedFiles(openStore('processed-files'));

  const tasks = { getTask: (taskId: string) => automationScheduler.getTask(taskId) };
  const workspaces = new Workspaces({
    store: openStore('workspaces'),
    userDataDir,
    servers,
    secrets,
    settings,
    tasks,
    files,
  });
  const automationScheduler = new AutomationScheduler({
    servers,
    secrets,
    settings,
    getTaskRoot: (taskId) => workspaces.getAutomationTaskRoot(taskId),
    outbox: new TriggerOutbox({
      store: new EncryptedRecordStore<TriggerOutboxRecord>({ ...records, name: 'trigger-outbox' }),
      processed,
      servers,
      secrets,
      fetch: httpFetch,
      log,
    }),
    processed,
    commands: openStore('running-commands'),
    files,
    clientVersion,
    fetch: httpFetch,
    notify,
    log,
  });

  const localToolWorker = new LocalToolWorker({
    userDataDir,
    clientVersion,
    servers,
    secrets,
    settings,
    http: httpFetch,
    records,
    workspaces,
    files,
    tasks: automationScheduler,
    pythonHomes,
    runTool: runToolInProcess,
    announceConfirmation: (change) => broadcast('agent:localToolConfirmationChanged', change),
    say,
  });

  const userEventBus = new UserEventBus({
    servers,
    secrets,
    fetch: httpFetch,
    broadcast,
    isInFront: (pageId) =>
      platform
        .getWindows()
        .find((window) => window.id === pageId)
        ?.isFocused() ?? false,
    bringForward: options.bringForward,
    notify,
    log,
  });
  return { workspaces, automationScheduler, localToolWorker, userEventBus };
}
