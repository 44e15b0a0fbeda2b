/*
 * Shows the table bases of one connector in a drawer, where they can be added, refreshed and
 * deleted. The drawer mounts Resources for the connector, and Resources loads the list. The three
 * changes go through act, which shows the outcome as a message and turns a failure into false.
 * Adding reads the whole list again, while refreshing and deleting change the loaded list in place
 * after the server has answered.
 */
import { DeleteOutlined, PlusOutlined, ReloadOutlined } from '@ant-design/icons';
import { Alert, Button, Drawer, Empty, Spin, Tag } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import type { TextKey } from '../../locales/texts';
import type { BitableResource } from '../../services/agent/connectors';
import { quietAgentApi } from '../../services/agent/quietApi';
import { failureText } from '../../shell/core/failures';
import { showDeleteConfirm } from '../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { LoadFailed } from '../../shell/ui/feedback/LoadFailed';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../shell/ui/form/FormModal';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { useSingleRuns } from '../../shell/ui/hooks/useSingleRun';
import { formatTime } from '../../shell/ui/list/formatTime';
import type { ConnectorDrawerProps } from './KingdeeFieldsDrawer';
import './connectors.css';

/** The table bases of an office application that agents may read. */
export function FeishuBitableResourcesDrawer({ open, connector, onClose }: ConnectorDrawerProps) {
  const { t } = useTranslation('components/connectorResources');
  return (
    <Drawer
      open={open}
      size={640}
      title={`${t('bitable.title')} ${connector?.name ?? ''}`}
      destroyOnHidden
      onClose={onClose}
    >
      {connector && <Resources key={connector.id} connector={connector.id} />}
    </Drawer>
  );
}

/**
 * Limits the messages that act takes to keys of this namespace, so a misspelt one fails at compile
 * time.
 */
type Text = TextKey<'components/connectorResources'>;

/**
 * The values of the add form; the key must match the name of the field in `fields` below.
 */
interface NewBase {
  app_token: string;
}

/**
 * Mounted with the connector's id as its key, so another connector starts with a fresh list and
 * fresh busy marks instead of inheriting those of the one before.
 */
function Resources({ connector }: { connector: Id }) {
  const { t } = useTranslation(['components/connectorResources', 'common']);
  const message = useMessage();
  const { value: resources, hasFailed, reload, update } = useLoaded(connector, quietAgentApi.getFeishuBitableResources);
  // The busy marks are kept per base under String(resource_id). The buttons look them up with the
  // same conversion, so a numeric id 7 and its mark '7' meet.
  const [busy, run] = useSingleRuns();

  /** One base at a time, each for itself; the list keeps what it has when it fails. */
  async function act(done: Text, failed: Text, action: () => Promise<unknown>): Promise<boolean> {
    // The success message waits for the whole action, including what it does to the list. A
    // rejected call ends here as false and isn't thrown on, so the callers need no catch of their
    // own.
    try {
      await action();
      message.success(t(done));
      return true;
    } catch (failure) {
      message.error(await failureText(failure, t(failed)));
      return false;
    }
  }
  const adding = useBasicModal({
    // The reading of the list belongs to the action, so the success message comes after it. The
    // token is trimmed before it is sent: ' abc ' goes out as 'abc'.
    onOk: ({ app_token }: NewBase) =>
      act('bitableAdded', 'bitableAddFailed', async () => {
        await quietAgentApi.addFeishuBitableResource(connector, app_token.trim());
        await reload();
      }),
  });
  const refresh = ({ resource_id }: BitableResource) =>
    run(String(resource_id), () =>
      act('bitableRefreshed', 'bitableRefreshFailed', async () => {
        // The answer takes the place of the entry with the same id, so the order and the other
        // bases stay. If the call fails, the update isn't reached and the old entry remains.
        const fresh = await quietAgentApi.refreshFeishuBitableResource(connector, resource_id);
        update((list) => list.map((one) => (one.resource_id === resource_id ? fresh : one)));
      }),
    );
  // Nothing is sent before the user confirms. The id and the name are taken when the dialog opens,
  // so a later change of the list doesn't alter what is deleted.
  const remove = ({ resource_id, name }: BitableResource) =>
    showDeleteConfirm({
      itemName: name,
      // Runs under the same key as a refresh of this base, so its row shows as busy during either.
      // The entry leaves the list only after the server has deleted it; a failed deletion leaves
      // it visible.
      onOk: () =>
        run(String(resource_id), () =>
          act('bitableDeleted', 'bitableDeleteFailed', async () => {
            await quietAgentApi.deleteFeishuBitableResource(connector, resource_id);
            update((list) => list.filter((one) => one.resource_id !== resource_id));
          }),
        ),
    });

  // The whitespace rule refuses a token of spaces alone, which `required` would let through and
  // the trimming would then turn into an empty one. The list is built anew only when the language
  // function changes.
  const fields = useMemo(
    (): SettingsField<NewBase>[] => [
      {
        name: 'app_token',
        label: t('bitable.token'),
        rules: [{ required: true, whitespace: true, message: t('bitable.tokenMissing') }],
      },
    ],
    [t],
  );
  // The three states of the list exclude one another on the first reading: a failure offers a
  // retry, no answer yet shows the spinner, and an empty list shows the empty picture. Entries
  // that are already loaded stay visible beside a failure.
  return (
    <div className="yqt-resource-drawer">
      <Alert type="info" showIcon title={t('bitable.hint')} />
      <header>
        <Button type="primary" icon={<PlusOutlined />} onClick={adding.show}>
          {t('bitable.add')}
        </Button>
      </header>
      {hasFailed && <LoadFailed title={t('bitable.readFailed')} onRetry={reload} />}
      {!resources && !hasFailed && <Spin className="yqt-data-spin" />}
      {resources?.length === 0 && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('bitable.none')} />}
      <ul>
        {resources?.map((resource) => (
          <li key={resource.resource_id}>
            <div>
              <strong>{resource.name || resource.app_token || resource.resource_id}</strong>
              <small>
                {[resource.app_token, formatTime(resource.refreshed_at ?? resource.created_at)]
                  .filter(Boolean)
                  .join(' · ')}
              </small>
              <span>
                {resource.tables?.map(({ table_id, name }) => (
                  <Tag key={table_id}>{name}</Tag>
                ))}
              </span>
              {resource.error && <em>{resource.error}</em>}
            </div>
            <Button
              icon={<ReloadOutlined />}
              loading={busy.has(String(resource.resource_id))}
              aria-label={`${t('common:shuaxin')} ${resource.name ?? ''}`}
              onClick={() => void refresh(resource)}
            />
            <Button
              danger
              icon={<DeleteOutlined />}
              disabled={busy.has(String(resource.resource_id))}
              aria-label={`${t('common:shanchu')} ${resource.name ?? ''}`}
              onClick={() => remove(resource)}
            />
          </li>
        ))}
      </ul>
      <FormModal title={t('bitable.add')} fields={fields} {...adding.modalProps} />
    </div>
  );
}
