import type { DigitalEmployeeInfo } from './conversations';
import { type AgentHttp, agentPath, type Id, type Page, type ServerRecord, unwrapList } from './request';

export interface DigitalEmployee extends DigitalEmployeeInfo {
  id: Id;
  default_llm_model?: Id | null;
  welcome_text?: string;
  suggested_questions?: string[];
  status?: 'enabled' | 'disabled';
}

export interface Memory {
  id: Id;
  [field: string]: unknown;
}

/** Digital employees with their bots, embedded chats and links, and what agents remember of the user. */
export function peopleCalls(http: AgentHttp) {
  const employee = (id: Id, ...rest: Id[]) => agentPath('digital-employees', id, ...rest);
  const memory = (id: Id, ...rest: Id[]) => agentPath('memories', id, ...rest);
  const list = async <Item>(path: string, params?: Record<string, unknown>) =>
    unwrapList(await http.get<Item[] | Page<Item>>(path, { params }));

  return {
    getDigitalEmployeesForWorkbench: () => list<DigitalEmployee>(agentPath('digital-employees', 'workbench')),
    getDigitalEmployees: () => list<DigitalEmployee>(agentPath('digital-employees')),
    getDigitalEmployee: (id: Id) => http.get<DigitalEmployee>(employee(id)),
    createDigitalEmployee: (values: ServerRecord) => http.post<DigitalEmployee>(agentPath('digital-employees'), values),
    updateDigitalEmployee: (id: Id, values: ServerRecord) => http.put<DigitalEmployee>(employee(id), values),
    enableDigitalEmployee: (id: Id) => http.post<DigitalEmployee>(employee(id, 'enable')),
    disableDigitalEmployee: (id: Id) => http.post<DigitalEmployee>(employee(id, 'disable')),
    deleteDigitalEmployee: (id: Id) => http.delete<void>(employee(id)),

    createDigitalEmployeeChannel: (id: Id, values: ServerRecord) =>
      http.post<ServerRecord>(employee(id, 'channels'), values),
    updateDigitalEmployeeChannel: (id: Id, channelId: Id, values: ServerRecord) =>
      http.put<ServerRecord>(employee(id, 'channels', channelId), values),
    enableDigitalEmployeeChannel: (id: Id, channelId: Id) =>
      http.post<ServerRecord>(employee(id, 'channels', channelId, 'enable')),
    disableDigitalEmployeeChannel: (id: Id, channelId: Id) =>
      http.post<ServerRecord>(employee(id, 'channels', channelId, 'disable')),
    deleteDigitalEmployeeChannel: (id: Id, channelId: Id) => http.delete<void>(employee(id, 'channels', channelId)),
    getDigitalEmployeeChannelParticipants: (id: Id, channelId: Id) =>
      http.get<ServerRecord>(employee(id, 'channels', channelId, 'participants')),
    getDigitalEmployeeChannelIdentities: (id: Id, channelId: Id) =>
      http.get<ServerRecord>(employee(id, 'channels', channelId, 'identities')),
    bindDigitalEmployeeChannelIdentity: (id: Id, channelId: Id, values: ServerRecord) =>
      http.post<ServerRecord>(employee(id, 'channels', channelId, 'identities'), values),

    /** The answer holds the `client_secret`, which no later answer repeats. */
    createDigitalEmployeeEmbedApp: (id: Id, values: ServerRecord) =>
      http.post<ServerRecord>(employee(id, 'embed-apps'), values),
    updateDigitalEmployeeEmbedApp: (id: Id, appId: Id, values: ServerRecord) =>
      http.put<ServerRecord>(employee(id, 'embed-apps', appId), values),
    rotateDigitalEmployeeEmbedSecret: (id: Id, appId: Id) =>
      http.post<{ client_secret: string }>(employee(id, 'embed-apps', appId, 'rotate-secret')),
    deleteDigitalEmployeeEmbedApp: (id: Id, appId: Id) => http.delete<void>(employee(id, 'embed-apps', appId)),
    createDigitalEmployeePublicLink: (id: Id, values: ServerRecord) =>
      http.post<ServerRecord>(employee(id, 'public-links'), values),
    updateDigitalEmployeePublicLink: (id: Id, linkId: Id, values: ServerRecord) =>
      http.put<ServerRecord>(employee(id, 'public-links', linkId), values),
    deleteDigitalEmployeePublicLink: (id: Id, linkId: Id) => http.delete<void>(employee(id, 'public-links', linkId)),

    getMemories: (query?: ServerRecord) => list<Memory>(agentPath('memories'), query),
    createMemory: (values: ServerRecord) => http.post<Memory>(agentPath('memories'), values),
    updateMemory: (id: Id, values: ServerRecord) => http.patch<Memory>(memory(id), values),
    /** Keeps it for `restoreMemory` until it is purged. */
    deleteMemory: (id: Id) => http.delete<void>(memory(id)),
    restoreMemory: (id: Id) => http.post<Memory>(memory(id, 'restore')),
    purgeMemory: (id: Id) => http.delete<void>(memory(id, 'purge')),
    clearAllMemories: () => http.post<{ cleared: number }>(agentPath('memories', 'clear')),
  };
}
