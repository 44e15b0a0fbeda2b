/*
 * Checks the way of a bot from the stored record to the form and back to the payload, for bots of
 * agents and of digital employees. The forms come from a normalize function and go into a build
 * function, so a member lost in either half shows up.
 */
import { expect, test } from 'vitest';
import type { ChannelConfig } from '../../services/agent/channels';
import {
  buildChannelPayload,
  buildEmployeeBotPayload,
  buildPlatformConfig,
  normalizeConfigValues,
  normalizeValues,
} from './channel';

const common = {
  id: 'c',
  name: '机器人',
  agent: 'agent-2',
  llm_model: null,
  connection_id: 5,
  identity_mode: 'service_user',
  service_user: 102,
  tool_policy: { denied_tools: ['Bash'] },
  enabled: true,
};
/**
 * One record for each platform. The first carries agent_id, which the form does not know and which
 * must come through unchanged.
 */
const stored: ChannelConfig[] = [
  {
    ...common,
    channel: 'wecom_aibot',
    platform_config: { welcome_text: '您好', media_host_allowlist: ['a.example'], agent_id: 7 } as object,
  },
  {
    ...common,
    channel: 'dingtalk_bot',
    identity_mode: 'user_binding',
    service_user: null,
    platform_config: { card_template_id: 't', card_content_key: 'body', robot_code: 'r' },
  },
  {
    ...common,
    channel: 'wechat_ilink_bot',
    platform_config: { allow_strangers: true, reject_text: '请先登记', typing_enabled: false },
  },
];

test.each(stored)('a change of $channel changes nothing else', (channel) => {
  // The id is taken out, as the payload does not have one.
  const { id: _id, ...record } = channel;
  const form = { ...normalizeConfigValues(channel), name: ' 新名称 ' };
  expect(buildChannelPayload(form, channel)).toEqual({ ...record, name: '新名称' });
});

test.each([
  ['wecom_aibot', { media_host_allowlist: ['a.example', 'b.example', 'c.example'], welcome_text: '' }],
  ['wechat_ilink_bot', { allow_strangers: false, reject_text: '', typing_enabled: true }],
  [
    'dingtalk_bot',
    {
      media_host_allowlist: ['a.example', 'b.example', 'c.example'],
      card_template_id: '',
      card_content_key: 'content',
      robot_code: '',
    },
  ],
])('what %s gets of a form with all fields', (channel, expected) => {
  // Covers newline, comma and full-width comma as separators, together with an empty line, spaces
  // and a trailing separator; three hosts must remain.
  const hosts = 'a.example\n\n b.example ,c.example，';
  // A content key of one space is trimmed to nothing and falls back to 'content'.
  const form = { ...normalizeConfigValues({ channel }), card_content_key: ' ', media_host_allowlist: hosts };
  expect(buildPlatformConfig(form)).toEqual(expected);
});

test('a new bot starts off, one of an employee as told, and stored secrets stay', () => {
  // Without a stored bot the switch in the form is ignored, so enabled: true is sent as false.
  expect(buildChannelPayload({ ...normalizeConfigValues(), enabled: true })).toMatchObject({
    enabled: false,
    tool_policy: {},
    platform_config: { welcome_text: '' },
  });
  const bot = { id: 1, name: 'b', channel: 'wecom_aibot', has_bot_secret: true, identity_mode: 'user_binding' };
  const form = normalizeValues(bot);
  expect(form.bot_secret).toBe('***');
  // The emptied secret goes back as '***', and service_user 5 becomes null because the mode is
  // user_binding.
  expect(buildEmployeeBotPayload({ ...form, bot_secret: '', service_user: 5 }, bot)).toMatchObject({
    bot_secret: '***',
    service_user: null,
  });
  expect(buildEmployeeBotPayload({ ...form, channel: 'dingtalk_bot' }, bot)).not.toHaveProperty('bot_secret');
  // Without an argument the default switches the new bot on; the stored one has no enabled and
  // reads as false.
  expect([normalizeValues().enabled, normalizeValues(bot).enabled]).toEqual([true, false]);
  // The switches that show when the platform is changed to WeChat stand as they are sent.
  expect(normalizeConfigValues()).toMatchObject({ allow_strangers: false, typing_enabled: true });
});

test('a bot of a digital employee has that one’s model and user', () => {
  const managed = {
    ...common,
    channel: 'wecom_aibot',
    identity_mode: 'user_binding',
    managed_by_digital_employee: true,
    digital_employee: { default_llm_model: 9, service_user: 103 },
  };
  // The employee's 9 and 103 win over the bot's own null and 102, and the mode user_binding gives
  // way.
  expect(normalizeConfigValues(managed)).toMatchObject({
    llm_model: 9,
    identity_mode: 'service_user',
    service_user: 103,
  });
});
