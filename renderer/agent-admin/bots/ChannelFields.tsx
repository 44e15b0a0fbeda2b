/*
 * Shows the form fields of a bot and swaps those of the platform as the chosen channel changes. It
 * holds no values itself: it watches channel and identity_mode in the surrounding antd form, so it
 * has to be rendered inside one that uses the names of BotForm. By antd's default, fields that
 * disappear on a change of platform keep their values in that form's store, and
 * buildPlatformConfig later picks by channel what is sent.
 */
import { Form, Input, Select, Switch } from 'antd';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../services/agent';
import type { BotValues } from '../../services/agent/channels';
import type { Id } from '../../services/agent/request';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { UserSelect } from '../parts/UserSelect';
import { DINGTALK, IDENTITY_MODES, SERVICE_USER, WECHAT, WECOM } from './channel';

interface ChannelFieldsProps {
  /**
   * The channels on offer, as the ids in channel.ts; each needs a text under platforms in the
   * translations.
   */
  platforms: readonly string[];
  /** The stored bot, if there is one. */
  bot?: Partial<BotValues>;
  /** Somebody else decides as whom the bot acts. */
  isManaged?: boolean;
}

/** The fields that every bot has, and those of its platform. */
export function ChannelFields({ platforms, bot, isManaged = false }: ChannelFieldsProps) {
  const { t } = useTranslation('pages/agentChannels');
  // No form is passed, so the nearest Form above is watched. The value is undefined until the
  // field is registered.
  const platform = Form.useWatch<string>('channel');
  // Only service_user brings up the picker of a user. A user is required there, except in a
  // managed bot, where the picker is disabled and nobody could fill it in.
  const mode = Form.useWatch<string>('identity_mode');
  const { value: connectors, loading } = useLoaded('connectors', () => agentApi.getAvailableConnectors());
  // While the connectors are not there yet the list is empty and the select shows its loading
  // state. The ids become the values of connection_id.
  const connections = (connectors ?? []).map(({ id, name }) => ({ value: id as Id, label: String(name) }));
  // True for any platform but those two, an undefined one included. buildPlatformConfig splits in
  // the same way: what is neither WeChat nor WeCom gets a card_template_id, and DingTalk alone
  // adds card_content_key and robot_code.
  const isCard = platform !== WECOM && platform !== WECHAT;
  return (
    <>
      <div className="yqt-admin-columns">
        <Form.Item
          name="name"
          label={t('columns.name')}
          rules={[{ required: true, whitespace: true, message: t('required.name') }]}
        >
          <Input maxLength={50} autoFocus />
        </Form.Item>
        <Form.Item name="channel" label={t('columns.channel')}>
          <Select options={platforms.map((value) => ({ value, label: t(`platforms.${value}`) }))} />
        </Form.Item>
        <Form.Item name="identity_mode" label={t('columns.identityMode')} tooltip={t('identityModeHint')}>
          <Select
            disabled={isManaged}
            options={IDENTITY_MODES.map((value) => ({ value, label: t(`modes.${value}`) }))}
          />
        </Form.Item>
        {mode === SERVICE_USER && (
          <Form.Item
            name="service_user"
            label={t('serviceUser')}
            rules={[{ required: !isManaged, message: t('required.serviceUser') }]}
          >
            <UserSelect name={bot?.service_user_name} disabled={isManaged} />
          </Form.Item>
        )}
        <Form.Item name="connection_id" label={t('connection')}>
          <Select allowClear loading={loading} options={connections} />
        </Form.Item>
      </div>
      {platform === WECOM && (
        <Form.Item name="welcome_text" label={t('welcomeText')}>
          <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} maxLength={500} />
        </Form.Item>
      )}
      {platform === WECHAT && (
        <>
          <Form.Item name="allow_strangers" label={t('allowStrangers')} valuePropName="checked">
            <Switch />
          </Form.Item>
          <Form.Item name="reject_text" label={t('rejectText')}>
            <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} maxLength={500} />
          </Form.Item>
          <Form.Item name="typing_enabled" label={t('typing')} valuePropName="checked">
            <Switch />
          </Form.Item>
        </>
      )}
      {isCard && (
        <div className="yqt-admin-columns">
          <Form.Item name="card_template_id" label={t('cardTemplate')}>
            <Input />
          </Form.Item>
          {platform === DINGTALK && (
            <>
              <Form.Item name="card_content_key" label={t('cardContentKey')}>
                <Input placeholder="content" />
              </Form.Item>
              <Form.Item name="robot_code" label={t('robotCode')}>
                <Input />
              </Form.Item>
            </>
          )}
        </div>
      )}
      {platform !== WECHAT && (
        <Form.Item name="media_host_allowlist" label={t('mediaHosts')} extra={t('mediaHostsHint')}>
          <Input.TextArea autoSize={{ minRows: 2, maxRows: 6 }} placeholder="files.example.com" />
        </Form.Item>
      )}
    </>
  );
}
