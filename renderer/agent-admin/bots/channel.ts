/** The form of a bot, for the page of all bots and for those of one digital employee. */

import { type Join, joinRecords, joinValues } from '../../kernel/join';
import type { Say } from '../../locales/texts';
import type { BotValues, ChannelConfig, ChannelValues, PlatformConfig } from '../../services/agent/channels';
import type { DigitalEmployeeChannel, DigitalEmployeeChannelValues } from '../../services/agent/people';
import type { Id } from '../../services/agent/request';
import { linesOf, trimmed } from '../parts/lines';
import { STORED_SECRET } from '../parts/SecretInput';

export const WECOM = 'wecom_aibot';
export const DINGTALK = 'dingtalk_bot';
/** Logs in by a scanned code, and belongs to agents only. */
export const WECHAT = 'wechat_ilink_bot';

export const PLATFORMS = [WECOM, DINGTALK, WECHAT];

/** All act as one user of the organisation, or each person as the one bound to him. */
export const SERVICE_USER = 'service_user';
export const IDENTITY_MODES = [SERVICE_USER, 'user_binding'];

export interface BotForm {
  name: string;
  channel: string;
  connection_id?: Id;
  identity_mode: string;
  service_user?: Id;
  enabled: boolean;
  welcome_text: string;
  card_template_id: string;
  card_content_key: string;
  robot_code: string;
  /** A host on each line. */
  media_host_allowlist: string;
  allow_strangers: boolean;
  reject_text: string;
  typing_enabled: boolean;
}

export interface ChannelForm extends BotForm {
  agent?: Id;
  llm_model?: Id;
}

export interface EmployeeBotForm extends BotForm {
  external_app_id: string;
  /** "***" stands for the stored one. */
  bot_secret: string;
}

const CONTENT_KEY = 'content';

function normalizeBot(bot: Partial<BotValues>): BotForm {
  const { platform_config: config = {}, channel = WECOM } = bot;
  return {
    name: bot.name ?? '',
    channel,
    connection_id: bot.connection_id ?? undefined,
    identity_mode: bot.identity_mode || SERVICE_USER,
    service_user: bot.service_user ?? undefined,
    enabled: bot.enabled === true,
    welcome_text: config.welcome_text ?? '',
    card_template_id: config.card_template_id ?? '',
    card_content_key: config.card_content_key || CONTENT_KEY,
    robot_code: config.robot_code ?? '',
    media_host_allowlist: (config.media_host_allowlist ?? []).join('\n'),
    // For a bot of another platform too: the form shows them when somebody chooses WeChat.
    allow_strangers: config.allow_strangers === true,
    reject_text: config.reject_text ?? '',
    typing_enabled: config.typing_enabled !== false,
  };
}

/** What the form holds for a bot of an agent. One that a digital employee owns has that one's model and user. */
export function normalizeConfigValues(channel: Partial<ChannelConfig> = {}): ChannelForm {
  const form = {
    ...normalizeBot(channel),
    agent: channel.agent ?? undefined,
    llm_model: channel.llm_model ?? undefined,
  };
  if (!channel.managed_by_digital_employee) return form;
  const { default_llm_model, service_user } = channel.digital_employee ?? {};
  return {
    ...form,
    llm_model: default_llm_model ?? undefined,
    identity_mode: SERVICE_USER,
    service_user: service_user ?? undefined,
  };
}

/** A new bot of an employee starts switched on. */
export const normalizeValues = (bot: Partial<DigitalEmployeeChannel> = { enabled: true }): EmployeeBotForm => ({
  ...normalizeBot(bot),
  external_app_id: bot.external_app_id ?? '',
  bot_secret: bot.has_bot_secret ? STORED_SECRET : '',
});

const FORM_MEMBERS: readonly string[] = [
  'welcome_text',
  'card_template_id',
  'card_content_key',
  'robot_code',
  'media_host_allowlist',
  'allow_strangers',
  'reject_text',
  'typing_enabled',
] satisfies (keyof PlatformConfig)[];

/** What the bot's platform knows of it. What a stored bot has beside that stays as it is. */
export function buildPlatformConfig(form: BotForm, stored?: Partial<BotValues>): PlatformConfig {
  const hosts = linesOf(form.media_host_allowlist, /[\n,，]/);
  const unknown = stored?.channel === form.channel ? Object.entries(stored.platform_config ?? {}) : [];
  const kept = Object.fromEntries(unknown.filter(([name]) => !FORM_MEMBERS.includes(name)));
  if (form.channel === WECHAT) {
    return {
      ...kept,
      allow_strangers: form.allow_strangers,
      reject_text: trimmed(form.reject_text),
      typing_enabled: form.typing_enabled,
    };
  }
  const shared = { ...kept, ...(hosts.length && { media_host_allowlist: hosts }) };
  if (form.channel === WECOM) return { ...shared, welcome_text: trimmed(form.welcome_text) };
  return {
    ...shared,
    card_template_id: trimmed(form.card_template_id),
    ...(form.channel === DINGTALK && {
      card_content_key: trimmed(form.card_content_key) || CONTENT_KEY,
      robot_code: trimmed(form.robot_code),
    }),
  };
}

type Translate = Say<'pages/agentChannels'>;

/** What users call the settings of a bot, and how those of two people are joined. */
export function botChange(t: Translate) {
  const ofPlatform: { [Name in keyof PlatformConfig]?: string } = {
    welcome_text: t('welcomeText'),
    card_template_id: t('cardTemplate'),
    card_content_key: t('cardContentKey'),
    robot_code: t('robotCode'),
    media_host_allowlist: t('mediaHosts'),
    allow_strangers: t('allowStrangers'),
    reject_text: t('rejectText'),
    typing_enabled: t('typing'),
  };
  const platform_config = joinRecords<PlatformConfig>({
    members: { media_host_allowlist: joinValues },
    nameOf: (name) => ofPlatform[name as keyof PlatformConfig],
  }) as Join<PlatformConfig | undefined>;
  return {
    nameOf: {
      name: t('columns.name'),
      channel: t('columns.channel'),
      connection_id: t('connection'),
      identity_mode: t('columns.identityMode'),
      service_user: t('serviceUser'),
      enabled: t('columns.enabled'),
    },
    join: { platform_config },
  };
}

function buildBot(form: BotForm, stored?: Partial<BotValues>): BotValues {
  const identity_mode = form.identity_mode || SERVICE_USER;
  return {
    name: trimmed(form.name),
    channel: form.channel,
    platform_config: buildPlatformConfig(form, stored),
    connection_id: form.connection_id ?? null,
    tool_policy: stored?.tool_policy ?? {}, // it keeps the bot's tools in bounds
    identity_mode,
    service_user: identity_mode === SERVICE_USER ? (form.service_user ?? null) : null,
  };
}

/** A new bot of an agent is switched on from the list, once it is complete. */
export const buildChannelPayload = (form: ChannelForm, stored?: ChannelConfig): ChannelValues => ({
  ...buildBot(form, stored),
  agent: form.agent,
  llm_model: form.llm_model ?? null,
  enabled: stored ? Boolean(form.enabled) : false,
});

export const buildEmployeeBotPayload = (
  form: EmployeeBotForm,
  stored?: DigitalEmployeeChannel,
): DigitalEmployeeChannelValues => ({
  ...buildBot(form, stored),
  enabled: form.enabled === true,
  ...(form.channel === WECOM && {
    external_app_id: trimmed(form.external_app_id),
    // An emptied field gives the stored secret back.
    bot_secret: form.bot_secret || (stored?.has_bot_secret ? STORED_SECRET : ''),
  }),
});
