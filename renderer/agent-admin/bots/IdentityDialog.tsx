/*
 * Lists the platform people of one bot and lets an admin bind, unbind, block or restore them. The
 * outer dialog only decides on opening and title; the inner part is mounted while there is a bot
 * and keyed by its id, so a half-filled form does not pass from one bot to the next. Server access
 * goes through the calls that the parent hands in, and after a successful bind or a confirmed
 * change the list is read again instead of being patched here.
 */
import { Alert, Button, Form, Input, Select, Spin } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type {
  BotValues,
  ChannelIdentity,
  IdentityAnswer,
  IdentityBinding,
  PlatformUser,
} from '../../services/agent/channels';
import type { Id } from '../../services/agent/request';
import { BasicModal } from '../../shell/ui/dialog/BasicModal';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../shell/ui/hooks/useSingleRun';
import { StatusTag } from '../../shell/ui/list/StatusTag';
import { HeldFields } from '../../shell/ui/saving/HeldFields';
import { UserSelect } from '../parts/UserSelect';
import { useTold } from '../parts/useTold';
import { SERVICE_USER } from './channel';
import './bots.css';

export type Bot = BotValues & { id: Id };

/** The server calls for the people of one bot. They stay quiet: the dialog tells what went wrong. */
export interface IdentityCalls {
  /**
   * Answers with the bare list, or with an object that can also carry the platform's users and an
   * error about them; Identities brings both to one shape.
   */
  read(bot: Bot): Promise<IdentityAnswer | ChannelIdentity[]>;
  bind(bot: Bot, binding: IdentityBinding): Promise<unknown>;
  /**
   * Serves blocking as well as unbinding; the dialog differs only in its words.
   */
  unbind(bot: Bot, identity: Id): Promise<unknown>;
  restore(bot: Bot, identity: Id): Promise<unknown>;
}

interface IdentityDialogProps {
  /** The dialog is open while there is one. */
  bot?: Bot;
  /** Keep it the same object between renders. */
  calls: IdentityCalls;
  onClose(): void;
}

const NO_USERS: PlatformUser[] = [];

/** Who of the platform talks to the bot, and as whom. */
export function IdentityDialog({ bot, calls, onClose }: IdentityDialogProps) {
  const { t } = useTranslation('pages/agentChannels');
  const isParticipants = bot?.identity_mode === SERVICE_USER;
  return (
    <BasicModal
      open={bot !== undefined}
      title={t(isParticipants ? 'actions.participants' : 'actions.identities')}
      width={640}
      showFooter={false}
      onCancel={onClose}
    >
      {bot && <Identities key={bot.id} bot={bot} calls={calls} />}
    </BasicModal>
  );
}

function Identities({ bot, calls }: { bot: Bot; calls: IdentityCalls }) {
  const { t } = useTranslation('pages/agentChannels');
  const told = useTold();
  const [form] = Form.useForm<IdentityBinding>();
  const { value, loading, reload } = useLoaded(bot.id, () => calls.read(bot));
  // A bare list [a, b] becomes { results: [a, b] }, and nothing loaded yet becomes {}, so the
  // defaults below apply.
  const answer = useMemo<IdentityAnswer>(() => (Array.isArray(value) ? { results: value } : (value ?? {})), [value]);
  // With no platform users the form falls back from a select to a plain input for the id. An error
  // about them is shown as a warning above the form, which stays usable.
  const { results = [], platform_users = NO_USERS, platform_users_error } = answer;
  const isServiceUser = bot.identity_mode === SERVICE_USER;

  const [isBinding, bind] = useSingleRun(async () => {
    // A failed validation rejects; the run ends here without a message of its own, since the form
    // marks its fields itself.
    const values = await form.validateFields().catch(() => undefined);
    if (!values) return;
    // When the call does not go through, the entered values stay in the form for another try.
    if (!(await told(() => calls.bind(bot, values), { success: t('messages.identityBound') }))) return;
    form.resetFields();
    // Awaited, so the run, and with it the hold on the fields, lasts until the list is read again.
    await reload();
  });

  function change({ id, revoked_at }: ChannelIdentity): void {
    // Picks the words only; the call below depends on revoked_at alone. A revoked identity is
    // restored in either mode, one in force is blocked for a service-user bot and unbound
    // otherwise, with keys such as identities.blockConfirm.
    const action = revoked_at ? 'restore' : isServiceUser ? 'block' : 'unbind';
    showConfirm({
      title: t(`identities.${action}Confirm`),
      okText: t(`identities.${action}`),
      type: revoked_at ? 'warning' : 'error',
      async onOk() {
        await told(() => (revoked_at ? calls.restore(bot, id) : calls.unbind(bot, id)));
        // Runs whatever told gave back, so the list shows the state on the server after a failed
        // change too.
        await reload();
      },
    });
  }

  return (
    <div className="yqt-bot-people">
      {platform_users_error && <Alert type="warning" showIcon title={platform_users_error} />}
      <Form form={form} layout="vertical" onFinish={() => void bind()}>
        <HeldFields isHeld={isBinding}>
          <Form.Item
            name="platform_user_id"
            label={t(platform_users.length ? 'identities.platformUser' : 'identities.platformUserId')}
            rules={[{ required: true, message: t('required.platformUser') }]}
          >
            {platform_users.length ? (
              <Select
                showSearch={{ optionFilterProp: 'label' }}
                options={platform_users.map(({ id, name }) => ({ value: id, label: name || String(id) }))}
              />
            ) : (
              <Input />
            )}
          </Form.Item>
          <Form.Item
            name="user"
            label={t('identities.internalUser')}
            rules={[{ required: true, message: t('required.user') }]}
          >
            <UserSelect />
          </Form.Item>
        </HeldFields>
        <Button type="primary" htmlType="submit" loading={isBinding}>
          {t('identities.bind')}
        </Button>
      </Form>
      <Spin spinning={loading}>
        <ul>
          {results.map((identity) => (
            <li key={identity.id}>
              <div>
                <strong>{identity.platform_user_name || t('identities.platformUserUnavailable')}</strong>
                <small>
                  {t('identities.internalUser')} {identity.user_name || '-'}
                </small>
              </div>
              <StatusTag type={identity.revoked_at ? undefined : 'success'}>
                {t(identity.revoked_at ? 'identities.blocked' : 'identities.active')}
              </StatusTag>
              <Button type="link" danger={!identity.revoked_at} onClick={() => change(identity)}>
                {t(identity.revoked_at ? 'identities.restore' : `identities.${isServiceUser ? 'block' : 'unbind'}`)}
              </Button>
            </li>
          ))}
          {!results.length && !loading && <li className="yqt-admin-note">{t('identities.nobody')}</li>}
        </ul>
      </Spin>
    </div>
  );
}
