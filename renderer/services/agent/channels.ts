import { type AgentHttp, agentPath, type Id, type Page, type ServerRecord, unwrapList } from './request';

export interface ChannelConfig {
  id: Id;
  name: string;
  channel: string;
  enabled?: boolean;
  [field: string]: unknown;
}

/** Bots through which agents answer on other platforms. */
export function channelCalls(http: AgentHttp) {
  const channel = (id: Id, ...rest: Id[]) => agentPath('channels', id, ...rest);

  return {
    getChannelConfigs: async () =>
      unwrapList(await http.get<ChannelConfig[] | Page<ChannelConfig>>(agentPath('channels'))),
    createChannelConfig: (values: ServerRecord) => http.post<ChannelConfig>(agentPath('channels'), values),
    updateChannelConfig: (id: Id, values: ServerRecord) => http.put<ChannelConfig>(channel(id), values),
    enableChannelConfig: (id: Id) => http.post<ChannelConfig>(channel(id, 'enable')),
    disableChannelConfig: (id: Id) => http.post<ChannelConfig>(channel(id, 'disable')),
    /** Without `force` the server may ask for a confirmation: see `getChannelDeleteConfirmation`. */
    deleteChannelConfig: (id: Id, { force = false } = {}) =>
      http.delete<void>(channel(id), { params: force ? { force: true } : {}, skipErrorMessage: true }),
    getChannelDeleteConfirmation,

    getChannelIdentities: (id: Id) => http.get<ServerRecord>(channel(id, 'identities')),
    bindChannelIdentity: (id: Id, values: ServerRecord) => http.post<ServerRecord>(channel(id, 'identities'), values),
    unbindChannelIdentity: (id: Id, identityId: Id) =>
      http.post<ServerRecord>(channel(id, 'identities', identityId, 'unbind')),
    restoreChannelIdentity: (id: Id, identityId: Id) =>
      http.post<ServerRecord>(channel(id, 'identities', identityId, 'restore')),

    startWechatLogin: (id: Id) => http.post<ServerRecord>(channel(id, 'wechat', 'login')),
    getWechatLoginStatus: (id: Id) => http.get<ServerRecord>(channel(id, 'wechat', 'login')),
    cancelWechatLogin: (id: Id) => http.delete<void>(channel(id, 'wechat', 'login')),
    wechatLogout: (id: Id) => http.post<ServerRecord>(channel(id, 'wechat', 'logout')),
    createWechatBindingCode: (id: Id) => http.post<ServerRecord>(channel(id, 'wechat', 'binding-code')),
  };
}

/** The server's explanation when a delete needs the user's confirmation; undefined for any other failure. */
export function getChannelDeleteConfirmation(failure: unknown): { message: string } | undefined {
  const { response } = (failure ?? {}) as { response?: { data?: unknown } };
  const { code, message, error } = (response?.data ?? failure ?? {}) as Record<string, unknown>;
  return code === 'CONFIRMATION_REQUIRED' ? { message: String(message ?? error ?? '') } : undefined;
}
