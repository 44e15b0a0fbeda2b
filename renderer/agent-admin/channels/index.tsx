/*
 * Shows the list of channels and starts everything that can be done with one of them. Rows come
 * from a data layer filled by getChannelConfigs, and the operations that change a channel end by
 * calling its refresh, so that the table shows what the server holds. Each dialog hangs on a state
 * of its own: a row action puts the channel there, and closing sets it back to undefined.
 * Deleting, switching and logging out live together in `operations`, which the row actions and the
 * columns share.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../services/agent';
import { type ChannelConfig, getChannelDeleteConfirmation } from '../../services/agent/channels';
import { quietAgentApi } from '../../services/agent/quietApi';
import { failureText } from '../../shell/core/failures';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useConfirm, useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { useSingleRuns } from '../../shell/ui/hooks/useSingleRun';
import { ModernListLayout } from '../../shell/ui/list/ModernListLayout';
import { useLocalTableData } from '../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../shell/ui/list/useModernListPage';
import { DynamicTable } from '../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../shell/ui/table/TableAction';
import { PLATFORMS, SERVICE_USER, WECHAT } from '../bots/channel';
import { type IdentityCalls, IdentityDialog } from '../bots/IdentityDialog';
import { useTold } from '../parts/useTold';
import { ChannelEditor } from './ChannelEditor';
import { channelColumns, STATE_META } from './columns';
import { BindingCode, WechatLogin } from './wechat';

const { f_ai_channel_add, f_ai_channel_edit, f_ai_channel_delete } = PERMISSIONS.m_ai_channel;

/**
 * Turns the calls of the dialog, which knows a whole bot, into service calls that take its id. It
 * stands outside the component because it needs nothing from a render, and so it stays the same
 * object throughout.
 */
const identityCalls: IdentityCalls = {
  read: ({ id }) => quietAgentApi.getChannelIdentities(id),
  bind: ({ id }, binding) => quietAgentApi.bindChannelIdentity(id, binding),
  unbind: ({ id }, identity) => quietAgentApi.unbindChannelIdentity(id, identity),
  restore: ({ id }, identity) => quietAgentApi.restoreChannelIdentity(id, identity),
};

/** The bots through which agents answer on chat platforms. */
export default function AgentChannels() {
  const { t } = useTranslation(['pages/agentChannels', 'common']);
  const message = useMessage();
  const confirm = useConfirm();
  const told = useTold();
  const { hasFeature } = useFeaturePermission();
  const canEdit = hasFeature(f_ai_channel_edit);
  // Undefined until the agents have arrived, which is why both users of it below fall back to an
  // empty list.
  const { value: agents } = useLoaded('agents', () => agentApi.getSelectableAgentConfigs());
  const { dataLayer } = useLocalTableData<ChannelConfig>(() => agentApi.getChannelConfigs(), {
    choices: ['channel', 'connection_state'],
  });
  const { refresh } = dataLayer;
  // Holds the ids of the channels whose switch is under way, as strings. The columns look them up
  // to show the spinner.
  const [switching, run] = useSingleRuns();
  // Three cases: undefined keeps the editor closed, an empty object opens it for a new channel,
  // and one with a channel opens it for that channel.
  const [editing, setEditing] = useState<{ channel?: ChannelConfig }>();
  // Shared by the actions 'identities' and 'participants', which open the same dialog.
  const [peopleOf, setPeopleOf] = useState<ChannelConfig>();
  const [loginOf, setLoginOf] = useState<ChannelConfig>();
  const [codeOf, setCodeOf] = useState<ChannelConfig>();

  // `remove` and `askForced` call each other. That works although askForced is defined further
  // down, because remove runs only after a question has been answered, when the whole block has
  // been evaluated.
  const operations = useMemo(() => {
    /** The question stays when the server refuses, so that the user can try again. */
    async function remove(channel: ChannelConfig, force: boolean): Promise<void> {
      // Take a first deletion that the server wants confirmed: the attempt with force false fails,
      // a confirmation is found, and askForced leads to a second attempt with force true. Should
      // that fail too, it ends in the error message.
      try {
        await quietAgentApi.deleteChannelConfig(channel.id, { force });
      } catch (failure) {
        // A forced attempt doesn't look for a confirmation again, or a repeated refusal would ask
        // the same question in a circle.
        const confirmation = force ? undefined : getChannelDeleteConfirmation(failure);
        // Returning instead of throwing lets the first question close as if it had succeeded. It
        // also skips the success message and the refresh below, since nothing has been deleted
        // yet.
        if (confirmation) return void setTimeout(() => askForced(channel, confirmation.message)); // once this one closes
        message.error(await failureText(failure, t('delete.failed')));
        // Passed on so that the dialog learns of the failure, and so that the success message
        // below isn't reached.
        throw failure;
      }
      message.success(t('messages.deleted'));
      await refresh();
    }
    // Gives both questions the same look, and hands `onOk` over as a promise so that the dialog
    // can wait for the deletion.
    const ask = (title: string, content: string, okText: string, onOk: () => Promise<void>) =>
      confirm({ title, content, okText, cancelText: t('common:quxiao'), okButtonProps: { danger: true }, onOk });
    // Prefers the reason that came with the refusal. The general text stands in where that reason
    // is empty.
    const askForced = (channel: ChannelConfig, reason: string) =>
      ask(
        t('delete.forceTitle', { name: channel.name }),
        reason || t('delete.forceContent'),
        t('delete.forceConfirm'),
        () => remove(channel, true),
      );
    return {
      askDelete: (channel: ChannelConfig) =>
        ask(t('delete.title', { name: channel.name }), t('delete.content'), t('delete.confirm'), () =>
          remove(channel, false),
        ),
      // The list is read again afterwards because the switch in the table shows the `enabled` of
      // its row, which this call doesn't touch.
      async toggle({ id }: ChannelConfig, isOn: boolean): Promise<void> {
        await told(() => (isOn ? quietAgentApi.enableChannelConfig(id) : quietAgentApi.disableChannelConfig(id)), {
          success: t(isOn ? 'messages.enabled' : 'messages.disabled'),
        });
        await refresh();
      },
      logout: ({ id, name }: ChannelConfig) =>
        showConfirm({
          title: t('wechat.logoutTitle', { name }),
          content: t('wechat.logoutContent'),
          okText: t('actions.logout'),
          type: 'error',
          // The row must be read again here: whether the logout action is offered depends on its
          // `secret_configured`.
          async onOk() {
            await told(() => quietAgentApi.wechatLogout(id), { success: t('messages.loggedOut') });
            await refresh();
          },
        }),
    };
  }, [t, message, confirm, told, refresh]);

  // What a row offers follows from its platform and its identity mode. A WeChat channel in service
  // user mode, for example, has the login and the participants, but neither a binding code nor the
  // identities.
  const actions = useMemo<TableAction<ChannelConfig>[]>(() => {
    const isWechat = ({ channel }: ChannelConfig) => channel === WECHAT;
    const isServiceUser = ({ identity_mode }: ChannelConfig) => identity_mode === SERVICE_USER;
    const edit = { permission: f_ai_channel_edit };
    return [
      { ...edit, key: 'edit', label: t('actions.edit'), onClick: (channel) => setEditing({ channel }) },
      {
        ...edit,
        key: 'wechat-login',
        label: t('wechat.scanLogin'),
        hidden: (channel) => !isWechat(channel),
        onClick: setLoginOf,
      },
      {
        ...edit,
        key: 'wechat-binding-code',
        label: t('wechat.generateBindingCode'),
        // People bind themselves with this code, so it is left out where the channel works as a
        // service user, just as the identities are.
        hidden: (channel) => !isWechat(channel) || isServiceUser(channel),
        onClick: setCodeOf,
      },
      { ...edit, key: 'identities', label: t('actions.identities'), hidden: isServiceUser, onClick: setPeopleOf },
      {
        ...edit,
        key: 'participants',
        label: t('actions.participants'),
        // The exact opposite of the condition for 'identities', so that a channel shows one of the
        // two and not both.
        hidden: (channel) => !isServiceUser(channel),
        onClick: setPeopleOf,
      },
      {
        ...edit,
        key: 'wechat-logout',
        label: t('actions.logout'),
        danger: true,
        // Offered once a secret is stored for the channel, whatever its connection state is.
        hidden: (channel) => !isWechat(channel) || !channel.secret_configured,
        onClick: operations.logout,
      },
      {
        key: 'delete',
        label: t('actions.delete'),
        danger: true,
        permission: f_ai_channel_delete,
        // A channel that is switched on has to be switched off before it can be deleted.
        disabled: ({ enabled }) => Boolean(enabled),
        onClick: operations.askDelete,
      },
    ];
  }, [t, operations]);

  const list = useModernListPage({
    columns: useMemo(
      () =>
        channelColumns({
          t,
          agents: agents ?? [],
          canEdit,
          switching,
          // The key has to be the same string that the column looks up in `switching`. With the
          // bare number the spinner would not find its row.
          onToggle: (channel, isOn) => void run(String(channel.id), () => operations.toggle(channel, isOn)),
        }),
      [t, agents, canEdit, switching, operations],
    ),
    queryConditions: useMemo(
      () => [
        { key: 'name', label: t('columns.name') },
        {
          key: 'channel',
          label: t('columns.channel'),
          type: 'select' as const,
          options: PLATFORMS.map((value) => ({ value, label: t(`platforms.${value}`) })),
        },
        {
          key: 'connection_state',
          label: t('columns.status'),
          type: 'select' as const,
          options: Object.keys(STATE_META).map((value) => ({ value, label: t(`states.${value}`) })),
        },
      ],
      [t],
    ),
    storageKey: 'ai-channels-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 190,
    dataLayer,
  });

  // The dialogs stay mounted beside the table and open by what they are given. Saving in the
  // editor and a finished WeChat login both call refresh, as they change rows that the table
  // already shows.
  return (
    <ModernListLayout
      title={t('title')}
      actions={
        hasFeature(f_ai_channel_add) && (
          <Button type="primary" icon={<PlusOutlined />} onClick={() => setEditing({})}>
            {t('newChannel')}
          </Button>
        )
      }
      {...list.layoutProps}
    >
      <DynamicTable {...list.tableProps} actions={actions} />
      <ChannelEditor
        open={editing !== undefined}
        channel={editing?.channel}
        agents={agents ?? []}
        onSaved={refresh}
        onClose={() => setEditing(undefined)}
      />
      <IdentityDialog bot={peopleOf} calls={identityCalls} onClose={() => setPeopleOf(undefined)} />
      <WechatLogin channel={loginOf} onConnected={refresh} onClose={() => setLoginOf(undefined)} />
      <BindingCode channel={codeOf} onClose={() => setCodeOf(undefined)} />
    </ModernListLayout>
  );
}
