/*
 * Lists the chat bots of one stored employee and lets the user create, edit, switch, delete and
 * link them to people. Each change goes to the server first, and `onChanged` then has the parent
 * supply a new employee record; the list is drawn from that record and keeps no copy of its own.
 * The drawer for a bot and the dialog for its people are opened by two separate states. Saving an
 * existing bot goes through `changeWhole`, which gets the means to read the bot again before it is
 * written.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, Empty, Form, Input, Switch } from 'antd';
import { useId, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { DigitalEmployee, DigitalEmployeeChannel } from '../../../services/agent/people';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { changeWhole } from '../../../shell/ui/saving/changeWhole';
import { ChannelFields } from '../../bots/ChannelFields';
import { botChange, buildEmployeeBotPayload, DINGTALK, normalizeValues, SERVICE_USER, WECOM } from '../../bots/channel';
import { type IdentityCalls, IdentityDialog } from '../../bots/IdentityDialog';
import { useBotEditor } from '../../bots/useBotEditor';
import { EditorDrawer } from '../../parts/EditorDrawer';
import { SecretInput } from '../../parts/SecretInput';
import { useTold } from '../../parts/useTold';

const PLATFORMS = [WECOM, DINGTALK];

interface ChannelsStepProps {
  employee: DigitalEmployee;
  /** Brings the employee's channels up to date. */
  onChanged(): Promise<unknown>;
}

/** The bots through which one digital employee answers on chat platforms. */
export function DigitalEmployeeChannelsStep({ employee, onChanged }: ChannelsStepProps) {
  const { t } = useTranslation(['pages/agentChannels', 'pages/digitalEmployees', 'common']);
  const told = useTold();
  const { id, channels = [] } = employee;
  // Runs are keyed by the bot's id as text, for switching and deleting alike. The switch looks up
  // the same key to show that its bot is busy, so the keys must be formed alike everywhere.
  const [working, run] = useSingleRuns();
  // Undefined means the editor is closed, an empty object opens it for a new bot, and an object
  // with a bot opens it for that one. A bare bot could not tell the first two apart.
  const [editing, setEditing] = useState<{ bot?: DigitalEmployeeChannel }>();
  const [peopleOf, setPeopleOf] = useState<DigitalEmployeeChannel>();
  // Kept as the same object until the employee's id changes, so that the dialog does not get new
  // calls with each rendering of the list.
  const identityCalls = useMemo<IdentityCalls>(
    () => ({
      // A bot in the service user mode has its participants read, any other its identities. The
      // label of the button in the list makes the same choice, and the two must stay in step.
      read: (bot) =>
        bot.identity_mode === SERVICE_USER
          ? quietAgentApi.getDigitalEmployeeChannelParticipants(id, bot.id)
          : quietAgentApi.getDigitalEmployeeChannelIdentities(id, bot.id),
      bind: (bot, binding) => quietAgentApi.bindDigitalEmployeeChannelIdentity(id, bot.id, binding),
      unbind: (bot, identity) => quietAgentApi.unbindDigitalEmployeeChannelIdentity(id, bot.id, identity),
      restore: (bot, identity) => quietAgentApi.restoreDigitalEmployeeChannelIdentity(id, bot.id, identity),
    }),
    [id],
  );

  // The switch shows `bot.enabled` from the record, not the click. It moves only when `onChanged`
  // has brought a record with the new state.
  const toggle = (bot: DigitalEmployeeChannel, isOn: boolean) =>
    run(String(bot.id), async () => {
      // The method is taken off its object and called without it, so neither of the two may depend
      // on `this`.
      const call = isOn ? quietAgentApi.enableDigitalEmployeeChannel : quietAgentApi.disableDigitalEmployeeChannel;
      await told(() => call(id, bot.id), { success: t(isOn ? 'messages.enabled' : 'messages.disabled') });
      await onChanged();
    });
  // The button that leads here is disabled while the bot is enabled, so a bot has to be switched
  // off before it can be deleted.
  const remove = (bot: DigitalEmployeeChannel) =>
    showConfirm({
      title: t('delete.title', { name: bot.name }),
      content: t('managed.deleteContent'),
      okText: t('delete.confirm'),
      type: 'error',
      // The run is returned, so the dialog receives a promise that covers both the deletion and
      // the reading that follows.
      onOk: () =>
        run(String(bot.id), async () => {
          await told(() => quietAgentApi.deleteDigitalEmployeeChannel(id, bot.id), { success: t('messages.deleted') });
          await onChanged();
        }),
    });

  return (
    <section className="yqt-employee-form">
      <Button icon={<PlusOutlined />} onClick={() => setEditing({})}>
        {t('newChannel')}
      </Button>
      {!channels.length && (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('pages/digitalEmployees:empty.channels')} />
      )}
      <ul className="yqt-employee-bots">
        {channels.map((bot) => (
          <li key={bot.id}>
            <div>
              <strong>{bot.name}</strong>
              <small>{t(`platforms.${bot.channel}`, { defaultValue: bot.channel })}</small>
            </div>
            <Switch
              checked={Boolean(bot.enabled)}
              loading={working.has(String(bot.id))}
              aria-label={`${t('columns.enabled')}: ${bot.name}`}
              onChange={(isOn) => void toggle(bot, isOn)}
            />
            <Button type="link" onClick={() => setEditing({ bot })}>
              {t('actions.edit')}
            </Button>
            <Button type="link" onClick={() => setPeopleOf(bot)}>
              {t(bot.identity_mode === SERVICE_USER ? 'actions.participants' : 'actions.identities')}
            </Button>
            <Button type="link" danger disabled={Boolean(bot.enabled)} onClick={() => remove(bot)}>
              {t('actions.delete')}
            </Button>
          </li>
        ))}
      </ul>
      <BotEditor
        open={editing !== undefined}
        employee={employee}
        bot={editing?.bot}
        onSaved={onChanged}
        onClose={() => setEditing(undefined)}
      />
      <IdentityDialog bot={peopleOf} calls={identityCalls} onClose={() => setPeopleOf(undefined)} />
    </section>
  );
}

interface BotEditorProps {
  open: boolean;
  employee: DigitalEmployee;
  bot?: DigitalEmployeeChannel;
  onSaved(): Promise<unknown>;
  onClose(): void;
}

/**
 * Edits a new bot when `bot` is absent, otherwise the given one. It stays mounted while closed;
 * `open` tells `useBotEditor` when it is in use.
 */
function BotEditor({ open, employee, bot, onSaved, onClose }: BotEditorProps) {
  const { t } = useTranslation('pages/agentChannels');
  const { drawer, formProps } = useBotEditor({
    open,
    bot,
    valuesOf: normalizeValues,
    // A new bot has no earlier state to compare with and is simply created. An existing one is
    // passed on with the record the editor was opened with, as the base from which changes are
    // told.
    async save(values) {
      const payload = buildEmployeeBotPayload(values, bot);
      if (!bot) return quietAgentApi.createDigitalEmployeeChannel(employee.id, payload);
      const shared = botChange(t);
      return changeWhole({
        record: `bot ${bot.id}`,
        known: bot,
        payload,
        // A record read from the server takes the same way as the form's values, normalised and
        // then built into a payload. Only so can the two be compared field by field without
        // differences of form alone.
        payloadOf: (one) => buildEmployeeBotPayload(normalizeValues(one), one),
        // The bot is looked up in the employee's record, as that is where the list comes from too.
        // The result is undefined when the bot is no longer among them.
        async read() {
          const { channels = [] } = await quietAgentApi.getDigitalEmployee(employee.id);
          return channels.find(({ id }) => id === bot.id);
        },
        // These `values` are the ones `changeWhole` decides to write, not those of the form in the
        // outer function, whose name they hide.
        write: (values) => quietAgentApi.updateDigitalEmployeeChannel(employee.id, bot.id, values),
        nameOf: { ...shared.nameOf, external_app_id: t('botId'), bot_secret: t('botSecret') },
        join: shared.join,
      });
    },
    onSaved,
    onClose,
  });
  // Watched rather than read once, so that the two fields for WECOM appear and vanish as soon as
  // another platform is picked in the form.
  const platform = Form.useWatch('channel', formProps.form);
  return (
    <EditorDrawer {...drawer} size={640}>
      {/* Its own name keeps its labels from leading to the fields of the employee below. */}
      <Form {...formProps} name={useId()}>
        <ChannelFields platforms={PLATFORMS} bot={bot} />
        {platform === WECOM && (
          <div className="yqt-admin-columns">
            <Form.Item name="external_app_id" label={t('botId')}>
              <Input />
            </Form.Item>
            <Form.Item name="bot_secret" label={t('botSecret')}>
              <SecretInput isStored={Boolean(bot?.has_bot_secret)} />
            </Form.Item>
          </div>
        )}
        <Form.Item name="enabled" label={t('columns.enabled')} valuePropName="checked">
          <Switch />
        </Form.Item>
      </Form>
    </EditorDrawer>
  );
}
