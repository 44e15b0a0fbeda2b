import { type AgentHttp, agentPath, type Id, type Page, type ServerRecord, unwrapList } from './request';

/** How a bot behaves on its platform; each platform has some of these. */
export interface PlatformConfig {
  welcome_text?: string;
  card_template_id?: string;
  card_content_key?: string;
  robot_code?: string;
  /** The hosts from which media may be taken. */
  media_host_allowlist?: string[];
  allow_strangers?: boolean;
  reject_text?: string;
  typing_enabled?: boolean;
}

/** What the bots of agents and those of digital employees have in common. */
export interface BotValues {
  name: string;
  channel: string;
  connection_id?: Id | null;
  identity_mode?: string;
  /** As whom all act in the mode "service_user". */
  service_user?: Id | null;
  service_user_name?: string;
  platform_config?: PlatformConfig;
  /** What the bot's tools may do. */
  tool_policy?: ServerRecord;
  enabled?: boolean;
}

export interface ChannelValues extends BotValues {
  agent?: Id;
  llm_model?: Id | null;
}

export interface ChannelConfig extends ChannelValues {
  id: Id;
  connection_state?: string;
  last_error_summary?: string;
  secret_configured?: boolean;
  managed_by_digital_employee?: boolean;
  digital_employee?: { id?: Id; name?: string; default_llm_model?: Id | null; service_user?: Id | null } | null;
}

/** A person of the platform, and who that is here. */
export interface ChannelIdentity {
  id: Id;
  platform_user_name?: string;
  user_name?: string;
  /** Set once it is blocked or unbound. */
  revoked_at?: string | null;
}

export interface PlatformUser {
  id: Id;
  name?: string;
}

export interface IdentityAnswer {
  results?: ChannelIdentity[];
  platform_users?: PlatformUser[];
  /** Why the platform's users could not be read. */
  platform_users_error?: string;
}

export interface IdentityBinding {
  platform_user_id: Id;
  user: Id;
}

export interface WechatLogin {
  state: 'waiting' | 'scanned' | 'connected' | 'expired';
  code?: string;
  expires_in?: number;
}

/** Bots through which agents answer on other platforms. */
export function channelCalls(http: AgentHttp) {
  const channel = (id: Id, ...rest: Id[]) => agentPath('channels', id, ...rest);

  return {
    getChannelConfigs: async () =>
      unwrapList(await http.get<ChannelConfig[] | Page<ChannelConfig>>(agentPath('channels'))),
    createChannelConfig: (values: ChannelValues) =>
      http.post<ChannelConfig>(agentPath('channels'), values, { listedAt: agentPath('channels') }),
    updateChannelConfig: (id: Id, values: ChannelValues) => http.put<ChannelConfig>(channel(id), values),
    enableChannelConfig: (id: Id) => http.post<ChannelConfig>(channel(id, 'enable')),
    disableChannelConfig: (id: Id) => http.post<ChannelConfig>(channel(id, 'disable')),
    /** Without `force` the server may ask for a confirmation: see `getChannelDeleteConfirmation`. */
    deleteChannelConfig: (id: Id, { force = false } = {}) =>
      http.delete<void>(channel(id), { params: force ? { force: true } : {}, skipErrorMessage: true }),
    getChannelDeleteConfirmation,

    getChannelIdentities: (id: Id) => http.get<IdentityAnswer | ChannelIdentity[]>(channel(id, 'identities')),
    bindChannelIdentity: (id: Id, values: IdentityBinding) =>
      http.post<ServerRecord>(channel(id, 'identities'), values),
    unbindChannelIdentity: (id: Id, identityId: Id) =>
      http.post<ServerRecord>(channel(id, 'identities', identityId, 'unbind')),
    restoreChannelIdentity: (id: Id, identityId: Id) =>
      http.post<ServerRecord>(channel(id, 'identities', identityId, 'restore')),

    startWechatLogin: (id: Id) => http.post<WechatLogin>(channel(id, 'wechat', 'login')),
    getWechatLoginStatus: (id: Id) => http.get<WechatLogin>(channel(id, 'wechat', 'login')),
    cancelWechatLogin: (id: Id) => http.delete<void>(channel(id, 'wechat', 'login')),
    wechatLogout: (id: Id) => http.post<ServerRecord>(channel(id, 'wechat', 'logout')),
    createWechatBindingCode: (id: Id) =>
      http.post<{ code: string; expires_in?: number }>(channel(id, 'wechat', 'binding-code')),
  };
}

/** The server's explanation when a delete needs the user's confirmation; undefined for any other failure. */
export function getChannelDeleteConfirmation(failure: unknown): { message: string } | undefined {
  const { response } = (failure ?? {}) as { response?: { data?: unknown } };
  const { code, message, error } = (response?.data ?? failure ?? {}) as Record<string, unknown>;
  return code === 'CONFIRMATION_REQUIRED' ? { message: String(message ?? error ?? '') } : undefined;
}
