/**
 * The one table of what host and pages say to each other. A channel is named by its group and its action; the host's
 * handlers, the page's `DesktopBridge` and the tests take their types from here.
 */
import type {
  ArtifactContent,
  ArtifactSaveResult,
  AutomationRunSummary,
  AutomationStatus,
  AutomationTask,
  Bounds,
  CacheStats,
  ConnectionTest,
  DeviceIdentity,
  FileBeginning,
  FileContent,
  LocalSpace,
  LocalSpaceTreeChange,
  LocalSpaceTreeNode,
  LocalToolConfirmation,
  LocalToolConfirmationChange,
  LoginPayload,
  OpenDialogOptions,
  Outcome,
  SaveDialogOptions,
  SaveResult,
  ServerEntry,
  Settings,
  UpdateInfo,
  UploadProgress,
  UserEvent,
  UserEventSnapshot,
  WorkspaceBindingStatus,
} from './records';

/** Requests of a page to the host. */
export interface Requests {
  'window:minimize': () => void;
  'window:maximize': () => void;
  'window:close': () => void;
  'window:isMaximized': () => boolean;
  'window:goBack': () => void;
  'window:goForward': () => void;
  'window:reload': () => void;
  'window:clearCacheAndReload': () => void;
  'window:openDevTools': () => void;
  'window:openLogin': () => void;
  'window:loginCompleted': (payload: LoginPayload) => true;
  'window:quit': () => void;
  /** A frameless window is moved and sized by its page. */
  'window:setBounds': (bounds: Partial<Bounds>) => void;
  /** What the page's own `window.open` can't do by itself: routes and "blob:" pages get windows of the host's. */
  'window:open': (address: string, features: string) => void;

  'auth:getToken': () => string | undefined;
  'auth:setToken': (token: string, persist?: boolean) => void;
  'auth:isTokenPersistent': () => boolean;
  'auth:removeToken': () => void;
  'auth:getStaffToken': () => string | undefined;
  'auth:setStaffToken': (token: string) => void;
  'auth:removeStaffToken': () => void;

  'file:showSaveDialog': (options: SaveDialogOptions) => string | undefined;
  'file:showOpenDialog': (options: OpenDialogOptions) => string[] | undefined;
  'file:writeFile': (path: string, content: FileContent) => void;
  'file:readFile': (path: string) => string;

  'server:getList': () => ServerEntry[];
  'server:add': (entry: { name: string; url: string }) => ServerEntry;
  'server:update': (id: string, fields: Partial<Omit<ServerEntry, 'id'>>) => void;
  'server:remove': (id: string) => void;
  'server:setActive': (id: string) => void;
  'server:getActive': () => ServerEntry | undefined;
  'server:testConnect': (address: string) => ConnectionTest;

  'shell:openExternal': (address: string) => void;

  'platform:getOS': () => string;
  'platform:getVersion': () => string;

  'cache:get': (key: string) => unknown;
  'cache:set': (key: string, value: unknown) => void;
  'cache:remove': (key: string) => void;
  'cache:clear': () => void;
  'cache:getStats': () => CacheStats;

  'network:getStatus': () => boolean;
  'network:forceCheck': () => boolean;

  'version:checkForUpdates': () => UpdateInfo;

  'settings:getAll': () => Settings;
  'settings:get': (key: string) => unknown;
  'settings:set': (key: string, value: unknown) => void;
  'settings:getLocalSpaces': () => LocalSpace[];
  'settings:setLocalSpaces': (spaces: LocalSpace[]) => LocalSpace[];

  'agent:getPendingLocalToolConfirmations': () => LocalToolConfirmation[];
  'agent:decideLocalToolConfirmation': (
    invocationId: string,
    decision: string,
    grantForConversation?: boolean,
  ) => Outcome;
  'agent:saveLocalArtifact': (artifactId: string, suggestedName?: string) => ArtifactSaveResult;
  'agent:readLocalArtifact': (artifactId: string) => ArtifactContent;
  /** Opens the folder in which the file lies. */
  'agent:showLocalArtifact': (artifactId: string) => Outcome;
  'agent:getDeviceName': () => string;
  /** A page sends the first message of a conversation. It binds its folder as soon as it knows its id. */
  'agent:beginConversation': () => void;
  'agent:bindConversationWorkspace': (conversationId: string, path?: string, userId?: string) => WorkspaceBindingStatus;
  'agent:getConversationWorkspaceBinding': (conversationId: string, userId?: string) => WorkspaceBindingStatus;
  'agent:inheritAutomationConversationSettings': (
    conversationId: string,
    taskId: string | number,
    userId?: string,
  ) => Outcome<{ access_mode: string; workspace: WorkspaceBindingStatus }>;
  'agent:getUserEventSnapshot': () => UserEventSnapshot | null;
  /** Tells the host which conversation the page shows; an empty text clears it. */
  'agent:setActiveConversation': (conversationId: string) => void;

  'print:exportPdf': (html: string, title: string) => SaveResult;

  'automation:getStatus': () => AutomationStatus;
  'automation:listTasks': () => AutomationTask[];
  'automation:getWorkspaceBindingStatus': (taskId: string | number) => WorkspaceBindingStatus;
  'automation:bindWorkspace': (taskId: string | number, path?: string) => Outcome;
  'automation:runTask': (taskId: string | number, task?: AutomationTask) => Outcome<{ summary: AutomationRunSummary }>;

  'localSpace:listTree': (path: string, depth?: number) => LocalSpaceTreeNode;
  'localSpace:readBeginning': (path: string) => FileBeginning | undefined;
  /** Encoded in base 64; undefined for a file that is too large to be shown. */
  'localSpace:readFile': (path: string) => string | undefined;
  'localSpace:openFile': (path: string) => void;

  'device:getIdentity': () => DeviceIdentity;
}

/** Messages of the host to its windows. */
export interface Messages {
  'window:maximizedChanged': boolean;
  'server:changed': ServerEntry;
  'network:statusChanged': boolean;
  'network:uploadProgress': UploadProgress;
  'app:update-available': UpdateInfo;
  'auth:login-completed': LoginPayload;
  'settings:localSpacesChanged': undefined;
  'localSpace:treeChanged': LocalSpaceTreeChange;
  'agent:localToolConfirmationChanged': LocalToolConfirmationChange;
  'agent:userEvent': UserEvent;
  'agent:userEventSnapshot': UserEventSnapshot | null;
  /** The server no longer takes the login with which the host listens; a page's next call tells whether it has ended. */
  'agent:loginRefused': undefined;
  'agent:openConversation': { conversation_id: string };
}

export type RequestChannel = keyof Requests;
export type MessageChannel = keyof Messages;

/** Every request channel, by group, in the order in which the host registers the groups. */
export const requestChannels = {
  window: [
    'minimize',
    'maximize',
    'close',
    'isMaximized',
    'goBack',
    'goForward',
    'reload',
    'clearCacheAndReload',
    'openDevTools',
    'openLogin',
    'loginCompleted',
    'quit',
    'setBounds',
    'open',
  ],
  auth: [
    'getToken',
    'setToken',
    'isTokenPersistent',
    'removeToken',
    'getStaffToken',
    'setStaffToken',
    'removeStaffToken',
  ],
  file: ['showSaveDialog', 'showOpenDialog', 'writeFile', 'readFile'],
  server: ['getList', 'add', 'update', 'remove', 'setActive', 'getActive', 'testConnect'],
  shell: ['openExternal'],
  notification: [],
  platform: ['getOS', 'getVersion'],
  cache: ['get', 'set', 'remove', 'clear', 'getStats'],
  network: ['getStatus', 'forceCheck'],
  version: ['checkForUpdates'],
  settings: ['getAll', 'get', 'set', 'getLocalSpaces', 'setLocalSpaces'],
  agent: [
    'getPendingLocalToolConfirmations',
    'decideLocalToolConfirmation',
    'saveLocalArtifact',
    'readLocalArtifact',
    'showLocalArtifact',
    'getDeviceName',
    'beginConversation',
    'bindConversationWorkspace',
    'getConversationWorkspaceBinding',
    'inheritAutomationConversationSettings',
    'getUserEventSnapshot',
    'setActiveConversation',
  ],
  print: ['exportPdf'],
  automation: ['getStatus', 'listTasks', 'getWorkspaceBindingStatus', 'bindWorkspace', 'runTask'],
  localSpace: ['listTree', 'readBeginning', 'readFile', 'openFile'],
  device: ['getIdentity'],
} as const satisfies { [Group in ChannelGroup]: readonly Action<Group>[] };

export type ChannelGroup =
  | 'window'
  | 'auth'
  | 'file'
  | 'server'
  | 'shell'
  | 'notification'
  | 'platform'
  | 'cache'
  | 'network'
  | 'version'
  | 'settings'
  | 'agent'
  | 'print'
  | 'automation'
  | 'localSpace'
  | 'device';

export type Action<Group extends string> = RequestChannel extends infer Channel
  ? Channel extends `${Group}:${infer Name}`
    ? Name
    : never
  : never;

// Fails to compile when a channel of `Requests` stands in no group above.
type Listed = {
  [Group in ChannelGroup]: `${Group}:${(typeof requestChannels)[Group][number]}`;
}[ChannelGroup];
type Forgotten = Exclude<RequestChannel, Listed>;
const forgotten: [Forgotten] extends [never] ? true : Forgotten = true;
void forgotten;

/** Subscriptions of the page object: group, operation, and the message it listens to. */
export const subscriptions = {
  window: { onMaximizedChange: 'window:maximizedChanged' },
  auth: { onLoginCompleted: 'auth:login-completed' },
  server: { onChanged: 'server:changed' },
  network: { onStatusChange: 'network:statusChanged', onUploadProgress: 'network:uploadProgress' },
  app: { onUpdateAvailable: 'app:update-available' },
  settings: { onLocalSpacesChanged: 'settings:localSpacesChanged' },
  localSpace: { onTreeChanged: 'localSpace:treeChanged' },
  agent: {
    onLocalToolConfirmationChanged: 'agent:localToolConfirmationChanged',
    onUserEvent: 'agent:userEvent',
    onUserEventSnapshot: 'agent:userEventSnapshot',
    onLoginRefused: 'agent:loginRefused',
    onOpenConversation: 'agent:openConversation',
  },
} as const satisfies Record<string, Record<string, MessageChannel>>;

// Fails to compile when pages have no operation for a message.
type MessagesOf<Group> = Group extends unknown ? Group[keyof Group] : never;
type Unheard = Exclude<MessageChannel, MessagesOf<(typeof subscriptions)[keyof typeof subscriptions]>>;
const unheard: [Unheard] extends [never] ? true : Unheard = true;
void unheard;
