/*
 * Shows the user's connectors grouped by type, each with its two settings and links to its tools
 * and resources. The manager loads the groups, stores changes and owns the state of the dialog and
 * the drawer. ConnectorInstance keeps no state: it draws one connector and reports clicks upwards.
 * A changed setting travels up as a patch, is sent to the server, and comes back down with the
 * reloaded groups.
 */
import { Button, Empty, Spin, Switch, Tag } from 'antd';
import { type ComponentProps, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import type { Connector, ConnectorUserSetting } from '../../../services/agent/connectors';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { Labelled } from '../../parts/Labelled';
import { useTold } from '../../parts/useTold';
import { hasResources, ResourceDrawer } from '../ResourceDrawer';
import { ToolActions, type ToolSource } from '../ToolActions';
import { useConnectorTypes } from '../useConnectorTypes';
import '../connectors.css';

/** The connectors that the user's agents can work with. */
export function ConnectorManager() {
  const { t } = useTranslation(['pages/connectors', 'common']);
  const told = useTold();
  const types = useConnectorTypes();
  const { value: groups, hasFailed, reload } = useLoaded('mine', () => agentApi.getMyConnectors());
  // The ids of the connectors being stored, as strings. Both switches of a connector share one id,
  // so they show the spinner together.
  const [storing, run] = useSingleRuns();
  const [source, setSource] = useState<ToolSource>();
  // Takes its type from the drawer's own property, so that the two can't drift apart.
  const [opened, setOpened] = useState<ComponentProps<typeof ResourceDrawer>['connector']>();

  // The patch holds only the setting that was flipped, for example {auto_approve: true}, and the
  // other one is not sent.
  const change = ({ id }: Connector, patch: ConnectorUserSetting) =>
    run(String(id), async () => {
      await told(() => quietAgentApi.updateConnectorUserSetting(id, patch), { failure: t('saveFailed') });
      // The switches read their position from the loaded groups, so they move only once these have
      // been read again.
      await reload();
    });

  // Comes before the check for groups: after a failed first load there are none, and the spinner
  // would turn for good.
  if (hasFailed) return <LoadFailed title={t('loadFailed')} onRetry={reload} />;
  if (!groups) return <Spin className="yqt-connector-spin" />;
  // A type may come without connectors. Such groups are dropped, and if none is left the empty
  // notice takes the place of the list.
  const filled = groups.filter(({ connectors }) => connectors.length > 0);
  if (!filled.length) return <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('noConnectors')} />;
  return (
    <>
      {filled.map(({ type, connectors }) => (
        <section key={type} className="yqt-connector-group">
          <header>
            <h2>{types.get(type)?.name ?? type}</h2>
            <Tag>{t('instanceCount', { count: connectors.length })}</Tag>
            <span>{types.get(type)?.description}</span>
          </header>
          <ul className="yqt-connector-instances">
            {connectors.map((connector) => (
              <ConnectorInstance
                key={connector.id}
                connector={connector}
                isStoring={storing.has(String(connector.id))}
                onChange={(patch) => void change(connector, patch)}
                onShowTools={() =>
                  setSource({
                    key: String(connector.id),
                    name: connector.name ?? type,
                    // Asks the instance alone, without the fallback to its type that the catalogue
                    // has, so a failure here reaches the dialog.
                    read: () => quietAgentApi.listConnectorTools(connector.id),
                  })
                }
                onShowResources={
                  hasResources(type) ? () => setOpened({ id: connector.id, name: connector.name, type }) : undefined
                }
              />
            ))}
          </ul>
        </section>
      ))}
      <ToolActions source={source} onClose={() => setSource(undefined)} />
      <ResourceDrawer connector={opened} onClose={() => setOpened(undefined)} />
    </>
  );
}

interface ConnectorInstanceProps {
  connector: Connector;
  isStoring: boolean;
  /**
   * Gets just the changed setting, not the complete set.
   */
  onChange(patch: ConnectorUserSetting): void;
  onShowTools(): void;
  /** Absent for a kind without any. */
  onShowResources?(): void;
}

function ConnectorInstance({ connector, isStoring, onChange, onShowTools, onShowResources }: ConnectorInstanceProps) {
  const { t } = useTranslation('pages/connectors');
  // A connector for which the user has set nothing comes without `user_setting`, and the empty
  // object lets the defaults below apply.
  const { name, description, user_setting = {} } = connector;
  // Without a setting, a connector is on and asks before it acts. {auto_approve: true} alone
  // therefore means on and approved automatically.
  const { is_enabled = true, auto_approve = false } = user_setting;
  // Switching the connector off locks the automatic approval but leaves its position visible, so
  // the stored choice can still be seen.
  return (
    <li aria-busy={isStoring}>
      <strong>{name}</strong>
      {description && <span>{description}</span>}
      <Labelled isInline label={t('setting.enabled')}>
        <Switch
          size="small"
          checked={is_enabled}
          loading={isStoring}
          onChange={(isOn) => onChange({ is_enabled: isOn })}
        />
      </Labelled>
      <Labelled isInline label={t('setting.autoApprove')}>
        <Switch
          size="small"
          checked={auto_approve}
          disabled={!is_enabled}
          loading={isStoring}
          onChange={(isOn) => onChange({ auto_approve: isOn })}
        />
      </Labelled>
      <div>
        <Button type="link" onClick={onShowTools}>
          {t('showActions')}
        </Button>
        {onShowResources && (
          <Button type="link" onClick={onShowResources}>
            {t('showResources')}
          </Button>
        )}
      </div>
    </li>
  );
}
