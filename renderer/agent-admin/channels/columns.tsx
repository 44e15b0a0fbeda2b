/*
 * Builds the columns of the channel table from what the caller hands over: translations, the
 * agents, the right to edit and the set of running switches. It keeps no state and calls no
 * service, so a flipped switch goes straight back through onToggle. STATE_META decides which
 * connection states are known and the tone of their dot, and the page reads its keys again for the
 * choices of its status filter.
 */
import { RobotOutlined } from '@ant-design/icons';
import { Switch, Tag, Tooltip } from 'antd';
import type { Say, TextIn } from '../../locales/texts';
import type { ChannelConfig } from '../../services/agent/channels';
import type { SelectableAgent } from '../../services/agent/models';
import { StatusDot } from '../../shell/ui/list/StatusTag';
import type { DynamicColumn } from '../../shell/ui/table/columns';
import { IDENTITY_MODES } from '../bots/channel';

type State = TextIn<'pages/agentChannels', 'states'>;

/** How a connection stands, with the tone of its dot. */
export const STATE_META: Record<State, string> = {
  connected: 'success',
  connecting: 'running',
  disconnected: 'idle',
  login_required: 'warning',
  error: 'error',
};

interface ColumnOptions {
  t: Say<'pages/agentChannels'>;
  agents: readonly SelectableAgent[];
  canEdit: boolean;
  /** Ids of the channels that are being switched. */
  switching: ReadonlySet<string>;
  /**
   * Gets the whole row and the wanted position, not the present one.
   */
  onToggle(channel: ChannelConfig, isOn: boolean): void;
}

export function channelColumns(options: ColumnOptions): DynamicColumn<ChannelConfig>[] {
  const { t, agents, canEdit, switching, onToggle } = options;
  return [
    {
      key: 'name',
      title: t('columns.name'),
      dataIndex: 'name',
      width: 210,
      sorter: true,
      render: (name, { managed_by_digital_employee, digital_employee }) => (
        <>
          {name as string}
          {managed_by_digital_employee && (
            <Tag icon={<RobotOutlined />} title={t('managed.title')} style={{ marginInlineStart: 8 }}>
              {digital_employee?.name}
            </Tag>
          )}
        </>
      ),
    },
    {
      key: 'channel',
      title: t('columns.channel'),
      dataIndex: 'channel',
      width: 140,
      sorter: true,
      // A platform without a translation is shown by its raw value instead of the translation key.
      render: (channel) =>
        t(`platforms.${channel as TextIn<'pages/agentChannels', 'platforms'>}`, { defaultValue: String(channel) }),
    },
    {
      key: 'status',
      title: t('columns.status'),
      dataIndex: 'connection_state',
      width: 200,
      render: (value, { last_error_summary: reason }) => {
        // The row may carry a state that has no entry here, or none at all. Both become
        // 'disconnected': null turns into the string 'null', which is no key of STATE_META.
        // Object.hasOwn also keeps inherited names such as 'toString' from passing as states.
        const state = Object.hasOwn(STATE_META, String(value)) ? (value as State) : 'disconnected';
        return (
          <>
            <StatusDot type={STATE_META[state]}>{t(`states.${state}`)}</StatusDot>
            {reason && (
              <Tooltip title={reason}>
                <div className="yqt-admin-error">{reason}</div>
              </Tooltip>
            )}
          </>
        );
      },
    },
    {
      key: 'agent',
      title: t('columns.agent'),
      dataIndex: 'agent',
      width: 130,
      // Ids are compared as strings, so that 7 and '7' meet. A dash stands for a channel without
      // an agent, for an agent that is not in the list, and for the time before the agents are
      // loaded.
      render: (agent) => agents.find(({ id }) => String(id) === String(agent))?.name ?? '-',
    },
    {
      key: 'identity_mode',
      title: t('columns.identityMode'),
      dataIndex: 'identity_mode',
      width: 130,
      // A mode that is not listed is shown as it came, and null or undefined leaves the cell
      // empty.
      render: (mode) =>
        IDENTITY_MODES.includes(String(mode))
          ? t(`modes.${mode as TextIn<'pages/agentChannels', 'modes'>}`)
          : String(mode ?? ''),
    },
    {
      key: 'enabled',
      title: t('columns.enabled'),
      dataIndex: 'enabled',
      width: 80,
      // The position comes from the row, so it follows the reloaded list and not the click itself.
      // While the channel's id is in `switching`, the spinner also blocks further clicks.
      render: (enabled, channel) => (
        <Switch
          size="small"
          checked={Boolean(enabled)}
          disabled={!canEdit}
          loading={switching.has(String(channel.id))}
          aria-label={t('columns.enabled')}
          onChange={(isOn) => onToggle(channel, isOn)}
        />
      ),
    },
  ];
}
