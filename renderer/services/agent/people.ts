/*
 * Builds the calls for digital employees, for the channels, embedded apps and public links below
 * them, and for memories. The helpers `employee` and `memory` make the paths, so whatever belongs
 * to an employee is addressed by the employee's id followed by its own. Lists are unwrapped to
 * plain arrays, while other answers are handed on as the client returns them. A visitor's way in
 * differs: `openPublicLink` needs no employee id, only the link and a session name, and gets an
 * access token back.
 */
import { changedRecord } from '../../shell/core/service';
import type { BotValues, ChannelIdentity, IdentityAnswer, IdentityBinding } from './channels';
import type { DigitalEmployeeInfo } from './conversations';
import { type AgentHttp, agentPath, type Id, type Page, type ServerRecord, unwrapList } from './request';

export interface DigitalEmployeeValues {
  name: string;
  nickname?: string;
  employee_no?: string;
  avatar?: string;
  position?: string;
  display_category?: string;
  capability_tags?: string[];
  description?: string;
  /** These four shape how the employee works and speaks. */
  role?: string;
  goal?: string;
  persona?: string;
  instructions?: string;
  /**
   * `null` and absent differ in a JSON body: `null` is sent as a value, while an undefined member
   * is dropped.
   */
  default_llm_model?: Id | null;
  welcome_text?: string;
  suggested_questions?: string[];
  default_tools_enabled?: boolean;
  knowledge_bases?: Id[];
  skills?: Id[];
  connectors?: Id[];
}

/**
 * What is read back: the editable values plus what the server adds. Channels, embedded apps and
 * links are nested here, and there is no separate call in this module that lists them.
 */
export interface DigitalEmployee extends DigitalEmployeeInfo, DigitalEmployeeValues {
  id: Id;
  name: string;
  agent?: Id;
  status?: 'enabled' | 'disabled';
  output_mode?: string;
  channels?: DigitalEmployeeChannel[];
  embed_apps?: DigitalEmployeeEmbedApp[];
  public_links?: DigitalEmployeePublicLink[];
}

export interface DigitalEmployeeChannelValues extends BotValues {
  external_app_id?: string;
  /** "***" keeps the stored one. */
  bot_secret?: string;
}

/**
 * The reading side leaves the secret out and tells with `has_bot_secret` whether one is stored. A
 * form filled from this record therefore has no secret to send back.
 */
export interface DigitalEmployeeChannel extends Omit<DigitalEmployeeChannelValues, 'bot_secret'> {
  id: Id;
  has_bot_secret?: boolean;
}

export interface EmbedAppValues {
  name: string;
  /** As whom its conversations run. */
  service_user?: Id;
  allowed_origins: string[];
  /**
   * In seconds, so an hour is 3600.
   */
  token_ttl_seconds: number;
  output_mode?: string;
  is_active?: boolean;
}

/**
 * Has no `client_secret`: only the answers to creating an app and to rotating its secret are typed
 * with one.
 */
export interface DigitalEmployeeEmbedApp extends EmbedAppValues {
  id: Id;
  service_user_name?: string;
  client_id: string;
}

export interface PublicLinkValues {
  name: string;
  service_user?: Id;
  is_active?: boolean;
}

export interface DigitalEmployeePublicLink extends PublicLinkValues {
  id: Id;
  service_user_name?: string;
  url?: string;
}

export interface EmployeeAccess {
  access_token: string;
  employee?: DigitalEmployeeInfo;
}

export interface MemoryValues {
  content: string;
  category?: string;
}

export interface Memory extends MemoryValues {
  id: Id;
  /** Deleted ones can be restored until they are purged. */
  deleted_at?: string | null;
  update_time?: string;
}

/** Digital employees with their bots, embedded chats and links, and what agents remember of the user. */
export function peopleCalls(http: AgentHttp) {
  // `employee(7, 'channels', 3)` gives "/api/agents/digital-employees/7/channels/3/". The pieces
  // are joined in the order given, so the employee's id has to come before that of the channel,
  // app or link.
  const employee = (id: Id, ...rest: Id[]) => agentPath('digital-employees', id, ...rest);
  const memory = (id: Id, ...rest: Id[]) => agentPath('memories', id, ...rest);
  // Takes a bare array or a page and returns the array. `Item` is only the caller's claim about
  // the records; nothing checks it at run time.
  const list = async <Item>(path: string, params?: Record<string, unknown>) =>
    unwrapList(await http.get<Item[] | Page<Item>>(path, { params }));

  return {
    getDigitalEmployeesForWorkbench: () => list<DigitalEmployee>(agentPath('digital-employees', 'workbench')),
    getDigitalEmployees: () => list<DigitalEmployee>(agentPath('digital-employees')),
    getDigitalEmployee: (id: Id) => http.get<DigitalEmployee>(employee(id)),
    createDigitalEmployee: (values: DigitalEmployeeValues) =>
      http.post<DigitalEmployee>(agentPath('digital-employees'), values, { listedAt: agentPath('digital-employees') }),
    // The PUT has already started when `changedRecord` receives its promise. The second argument
    // is a function, so the record is read again only if `changedRecord` calls it. PUT stands for
    // the whole record in HTTP, so pass the full values and not just the changed field.
    updateDigitalEmployee: (id: Id, values: DigitalEmployeeValues) =>
      changedRecord(http.put<DigitalEmployee>(employee(id), values), () => http.get<DigitalEmployee>(employee(id))),
    enableDigitalEmployee: (id: Id) => http.post<DigitalEmployee>(employee(id, 'enable')),
    disableDigitalEmployee: (id: Id) => http.post<DigitalEmployee>(employee(id, 'disable')),
    deleteDigitalEmployee: (id: Id) => http.delete<void>(employee(id)),

    // `listedAt` is the employee's own path and not ".../channels/", because channels are listed
    // inside the employee's record. Embedded apps and public links are created the same way.
    createDigitalEmployeeChannel: (id: Id, values: DigitalEmployeeChannelValues) =>
      http.post<DigitalEmployeeChannel>(employee(id, 'channels'), values, { listedAt: employee(id) }),
    updateDigitalEmployeeChannel: (id: Id, channelId: Id, values: DigitalEmployeeChannelValues) =>
      http.put<DigitalEmployeeChannel>(employee(id, 'channels', channelId), values),
    enableDigitalEmployeeChannel: (id: Id, channelId: Id) =>
      http.post<ServerRecord>(employee(id, 'channels', channelId, 'enable')),
    disableDigitalEmployeeChannel: (id: Id, channelId: Id) =>
      http.post<ServerRecord>(employee(id, 'channels', channelId, 'disable')),
    deleteDigitalEmployeeChannel: (id: Id, channelId: Id) => http.delete<void>(employee(id, 'channels', channelId)),
    // The answer may be an object or a bare array and is not unwrapped here, so the caller has to
    // tell the two apart. The same holds for the identities below.
    getDigitalEmployeeChannelParticipants: (id: Id, channelId: Id) =>
      http.get<IdentityAnswer | ChannelIdentity[]>(employee(id, 'channels', channelId, 'participants')),
    getDigitalEmployeeChannelIdentities: (id: Id, channelId: Id) =>
      http.get<IdentityAnswer | ChannelIdentity[]>(employee(id, 'channels', channelId, 'identities')),
    bindDigitalEmployeeChannelIdentity: (id: Id, channelId: Id, values: IdentityBinding) =>
      http.post<ServerRecord>(employee(id, 'channels', channelId, 'identities'), values),
    // Unbinding is a POST to an action below the identity and not a DELETE;
    // `restoreDigitalEmployeeChannelIdentity` takes the same three ids.
    unbindDigitalEmployeeChannelIdentity: (id: Id, channelId: Id, identityId: Id) =>
      http.post<ServerRecord>(employee(id, 'channels', channelId, 'identities', identityId, 'unbind')),
    restoreDigitalEmployeeChannelIdentity: (id: Id, channelId: Id, identityId: Id) =>
      http.post<ServerRecord>(employee(id, 'channels', channelId, 'identities', identityId, 'restore')),

    /** For a visitor without a login. Each `session` is a conversation of its own. */
    openPublicLink: (link: Id, session: string) =>
      http.post<EmployeeAccess>(agentPath('embed', 'token'), { public_link: link, external_session_id: session }),

    /** The answer holds the `client_secret`, which no later one repeats: an app found after a lost answer has none. */
    createDigitalEmployeeEmbedApp: (id: Id, values: EmbedAppValues) =>
      http.post<DigitalEmployeeEmbedApp & { client_secret?: string }>(employee(id, 'embed-apps'), values, {
        listedAt: employee(id),
      }),
    updateDigitalEmployeeEmbedApp: (id: Id, appId: Id, values: EmbedAppValues) =>
      http.put<ServerRecord>(employee(id, 'embed-apps', appId), values),
    // The answer is where the caller gets the new secret, since the app's record has no member for
    // it.
    rotateDigitalEmployeeEmbedSecret: (id: Id, appId: Id) =>
      http.post<{ client_secret: string }>(employee(id, 'embed-apps', appId, 'rotate-secret')),
    deleteDigitalEmployeeEmbedApp: (id: Id, appId: Id) => http.delete<void>(employee(id, 'embed-apps', appId)),
    // The answer is typed as a loose record; the typed `url` is found in the employee's
    // `public_links`.
    createDigitalEmployeePublicLink: (id: Id, values: PublicLinkValues) =>
      http.post<ServerRecord>(employee(id, 'public-links'), values, { listedAt: employee(id) }),
    updateDigitalEmployeePublicLink: (id: Id, linkId: Id, values: PublicLinkValues) =>
      http.put<ServerRecord>(employee(id, 'public-links', linkId), values),
    deleteDigitalEmployeePublicLink: (id: Id, linkId: Id) => http.delete<void>(employee(id, 'public-links', linkId)),

    getMemories: (query?: ServerRecord) => list<Memory>(agentPath('memories'), query),
    createMemory: (values: MemoryValues) =>
      http.post<Memory>(agentPath('memories'), values, { listedAt: agentPath('memories') }),
    // A PATCH, unlike the PUT that updates employees, channels, apps and links.
    updateMemory: (id: Id, values: MemoryValues) => http.patch<Memory>(memory(id), values),
    /** Keeps it for `restoreMemory` until it is purged. */
    deleteMemory: (id: Id) => http.delete<void>(memory(id)),
    restoreMemory: (id: Id) => http.post<Memory>(memory(id, 'restore')),
    // Differs from `deleteMemory` only by the "purge" at the end of the path, but what it removes
    // can't be brought back with `restoreMemory`.
    purgeMemory: (id: Id) => http.delete<void>(memory(id, 'purge')),
    // Answers with the number of memories cleared, not with the memories.
    clearAllMemories: () => http.post<{ cleared: number }>(agentPath('memories', 'clear')),
  };
}
