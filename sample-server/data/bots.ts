/** The bots through which agents answer on chat platforms, those of digital employees among them. */
const bot = (
  id: string,
  name: string,
  channel: string,
  connection_state: string,
  { platform_config = {}, ...more }: Record<string, unknown> = {},
) => ({
  id,
  name,
  channel,
  agent: 'agent-2',
  llm_model: 'model-2',
  connection_id: null,
  identity_mode: 'service_user',
  service_user: 102,
  platform_config,
  tool_policy: { denied_tools: ['Bash'], max_rows: 500 },
  enabled: connection_state !== 'disconnected',
  connection_state,
  last_error_summary: '',
  secret_configured: false,
  employee: null as string | null,
  ...more,
});

/**
 * Spread into the options of a bot, this replaces the default service user 102: the bot then acts
 * for the person bound to it, so there is no fixed account to name.
 */
const byUser = { identity_mode: 'user_binding', service_user: null };

/**
 * Unless a bot says otherwise, enabled follows from its connection state: only 'disconnected'
 * turns it off, so channel-5 and channel-7 are off while the ones in error or waiting for a login
 * stay on. The ids are the keys of identities below, and the first bot refers to a connector by
 * id.
 */
export const channels = [
  bot('channel-1', '销售群机器人', 'wecom_aibot', 'connected', {
    connection_id: 'connector-1',
    platform_config: { welcome_text: '想看哪个大区的数据？', media_host_allowlist: ['files.yunling.example'] },
  }),
  bot('channel-2', '报销小助手', 'dingtalk_bot', 'error', {
    ...byUser,
    platform_config: { card_template_id: 'tpl-88', card_content_key: 'body', robot_code: 'ding-yl-1' },
    last_error_summary: '卡片模板 tpl-88 不存在或没有权限，请在开放平台检查模板编号后重试',
  }),
  bot('channel-3', '经销商微信客服', 'wechat_ilink_bot', 'login_required', {
    ...byUser,
    platform_config: { allow_strangers: true, reject_text: '请先联系客户经理开通。', typing_enabled: true },
  }),
  bot('channel-4', '门店微信助手', 'wechat_ilink_bot', 'connecting', { secret_configured: true }),
  // People are bound to it, so that the server asks before it goes for good.
  bot('channel-5', '旧版通知机器人', 'dingtalk_bot', 'disconnected', byUser),
  bot('channel-6', '小岭（企业微信）', 'wecom_aibot', 'connected', {
    employee: 'de-1',
    external_app_id: 'bot-xiaoling',
    bot_secret: 'sample-secret',
    platform_config: { welcome_text: '您好，我是小岭。' },
  }),
  bot('channel-7', '小岭（钉钉）', 'dingtalk_bot', 'disconnected', {
    employee: 'de-1',
    platform_config: { card_template_id: 'tpl-12', card_content_key: 'content', robot_code: 'ding-yl-2' },
  }),
];

/**
 * Who is bound to which bot, keyed by channel id. Channels without bindings have no entry, so a
 * lookup can give undefined despite the type. A binding that was withdrawn stays in the list with
 * revoked_at set, so anything that counts active bindings has to skip it. The same platform user
 * may appear under several channels, as wx-01 does under channel-1 and channel-6.
 */
export const identities: Record<string, { id: string; platform_user_id: string; user: number; revoked_at?: string }[]> =
  {
    'channel-1': [
      { id: 'identity-1', platform_user_id: 'wx-01', user: 103 },
      { id: 'identity-2', platform_user_id: '', user: 109, revoked_at: '2026-01-05T08:00:00.000Z' },
    ],
    'channel-2': [{ id: 'identity-3', platform_user_id: 'wx-02', user: 106 }],
    'channel-5': [{ id: 'identity-4', platform_user_id: 'wx-03', user: 107 }],
    'channel-6': [{ id: 'identity-5', platform_user_id: 'wx-01', user: 103 }],
  };

/**
 * The people as the chat platforms know them; platform_user_id in identities points here. wx-04 is
 * bound to no channel, which leaves one person free to be bound.
 */
export const platformUsers = [
  { id: 'wx-01', name: '陈浩' },
  { id: 'wx-02', name: '刘伟' },
  { id: 'wx-03', name: '孙丽' },
  { id: 'wx-04', name: '经销商 李想' },
];

/**
 * Pages on other sites that embed a digital employee. An allowed origin is scheme, host and, where
 * it is not the default, port, without a path, as in the second entry. Tokens last an hour for the
 * first and half an hour for the second. The service user of the second is missing from the
 * accounts, so its name has to come from formerColleagues.
 */
export const embedApps = [
  {
    id: 'embed-1',
    employee: 'de-1',
    name: '经销商门户',
    service_user: 102,
    allowed_origins: ['https://portal.yunling.example'],
    token_ttl_seconds: 3600,
    output_mode: 'full',
    is_active: true,
    client_id: 'yl-embed-001',
  },
  {
    id: 'embed-2',
    employee: 'de-2',
    name: '费用系统',
    service_user: 190, // has left the company
    allowed_origins: ['https://expenses.yunling.example:8443'],
    token_ttl_seconds: 1800,
    output_mode: 'answer_only',
    is_active: true,
    client_id: 'yl-embed-002',
  },
];

/**
 * Uses the same digital employee and service user as the first embedded app.
 */
export const publicLinks = [{ id: 'link-1', employee: 'de-1', name: '展会二维码', service_user: 102, is_active: true }];

/** Execution users who are no longer among the accounts. */
export const formerColleagues: Record<number, string> = { 190: '高远' };
