/*
 * Lists the model providers, with the chosen one's details beside the table and an editor for
 * adding or changing one. Testing, switching on or off and deleting are defined once and shared by
 * the row actions, the switch in the table and the detail panel. Switching and deleting ask for
 * confirmation, and the list is then read again, as it is after the editor saves. The panel looks
 * up its provider in the rows by id, and so follows each refresh.
 */
import { PlusOutlined } from '@ant-design/icons';
import { Button, Switch } from 'antd';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import type { LLMProvider } from '../../../services/agent/models';
import { quietAgentApi } from '../../../services/agent/quietApi';
import type { Id } from '../../../services/agent/request';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { useTold } from '../../parts/useTold';
import type { TabProps } from '../tab';
import { ProviderDetail } from './ProviderDetail';
import { ProviderEditor } from './ProviderEditor';
import { providerTypeText } from './texts';

const { f_ai_llm_add, f_ai_llm_edit, f_ai_llm_delete, f_ai_llm_test } = PERMISSIONS.m_ai_llm;

export function ProvidersTab({ layout }: TabProps) {
  const { t } = useTranslation(['pages/aiModuleManage', 'common']);
  const message = useMessage();
  const told = useTold();
  const { hasFeature } = useFeaturePermission();
  // Without this permission the switch still shows the state but is disabled.
  const canEdit = hasFeature(f_ai_llm_edit);
  const { dataLayer } = useLocalTableData<LLMProvider>(() => agentApi.getLLMProviders());
  const { dataSource, refresh } = dataLayer;
  // Holds the id and not the provider, as an object kept here would go stale after a refresh.
  // Clicking the chosen row again clears it and hides the panel.
  const [selectedId, setSelectedId] = useState<Id>();
  // Gives undefined when the row is gone, for instance after its deletion, and the panel
  // disappears without further clearing.
  const selected = dataSource.find(({ id }) => id === selectedId);
  // Three cases in one value: undefined means closed, an empty object a new provider, and an
  // object with a provider that one's editing.
  const [editing, setEditing] = useState<{ provider?: LLMProvider }>();
  // The id of the provider under test. A ref changes at once, where state would still hold the old
  // value for a second click before the next render.
  const tested = useRef<Id>(undefined);

  // Memoised because the actions and columns below depend on it and would otherwise be rebuilt on
  // every render.
  const operations = useMemo(
    () => ({
      /** One after the other: each may take as long as a provider that doesn't answer. */
      async test({ id }: LLMProvider): Promise<void> {
        // Applies to the whole list: while one provider is being tested, a test of another is
        // ignored too.
        if (tested.current !== undefined) return;
        tested.current = id;
        // A duration of 0 keeps the message up until close is called.
        const close = message.loading(t('common:lianjieceshi'), 0);
        let answer: { message?: string } | undefined;
        await told(async () => {
          // The loading message must go whether the test succeeds or fails, hence finally. On
          // failure nothing is assigned, so answer stays undefined and no success is shown below.
          answer = await quietAgentApi.testLLMProvider(id).finally(close);
        });
        tested.current = undefined;
        if (answer) message.success(answer.message || t('common:caozuochenggong'));
      },
      // Takes the state wanted, not the present one: true asks to switch on, with a milder dialog
      // than for switching off.
      toggle({ id, name }: LLMProvider, is_active: boolean): void {
        const action = t(is_active ? 'common:qiyong' : 'common:jinyong');
        showConfirm({
          title: action,
          okText: action,
          content: t('confirmToggleProvider', { action, name }),
          type: is_active ? 'warning' : 'error',
          async onOk() {
            // Sends is_active alone, so the provider's other fields and its models aren't part of
            // the update.
            await told(() => quietAgentApi.partialUpdateLLMProvider(id, { is_active }), {
              success: t('common:gengxinchenggong'),
              failure: t('common:caozuoshibai'),
            });
            // The switch shows the row's value and doesn't flip by itself. It moves when the list
            // read here brings the new state, and stays put if the user cancels.
            await refresh();
          },
        });
      },
      remove({ id, name }: LLMProvider): void {
        showConfirm({
          title: t('shanchu'),
          content: t('queshanshanchu', { name }),
          type: 'error',
          async onOk() {
            await told(() => quietAgentApi.deleteLLMProvider(id), {
              success: t('common:shanchuchenggong'),
              failure: t('common:caozuoshibai'),
            });
            // Takes the deleted row out of the table, and with it the panel if that provider was
            // chosen.
            await refresh();
          },
        });
      },
    }),
    [t, message, told, refresh],
  );

  const actions = useMemo<TableAction<LLMProvider>[]>(
    () => [
      {
        key: 'edit',
        label: t('common:bianji'),
        permission: f_ai_llm_edit,
        // The editor gets the row as it is in the list, which becomes the known state that a save
        // is compared with.
        onClick: (provider) => setEditing({ provider }),
      },
      { key: 'test', label: t('test'), permission: f_ai_llm_test, onClick: operations.test },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        permission: f_ai_llm_delete,
        onClick: operations.remove,
      },
    ],
    [t, operations],
  );

  const list = useModernListPage({
    columns: useMemo<DynamicColumn<LLMProvider>[]>(
      () => [
        { key: 'name', title: t('columns.name'), dataIndex: 'name', width: 180, sorter: true },
        {
          key: 'provider_type',
          title: t('columns.type'),
          dataIndex: 'provider_type',
          width: 150,
          // The type is shown through providerTypeText, which leaves a value it doesn't know as it
          // stands.
          render: (type) => providerTypeText(type, t),
        },
        { key: 'base_url', title: t('columns.address'), dataIndex: 'base_url', width: 260 },
        {
          key: 'models',
          title: t('columns.models'),
          width: 90,
          // The column has no dataIndex, so the count comes from the row. A provider without
          // models shows 0.
          render: (_value, { models = [] }) => String(models.length),
        },
        {
          key: 'is_active',
          title: t('columns.active'),
          dataIndex: 'is_active',
          width: 90,
          // Only an explicit false counts as off: a provider whose is_active is missing appears
          // switched on.
          render: (isActive, provider) => (
            <Switch
              size="small"
              checked={isActive !== false}
              disabled={!canEdit}
              aria-label={t('columns.active')}
              onClick={(next, event) => {
                // Otherwise the click would go on to the row and open or close the detail panel as
                // well.
                event.stopPropagation();
                operations.toggle(provider, next);
              }}
            />
          ),
        },
      ],
      [t, canEdit, operations],
    ),
    queryConditions: useMemo(() => [{ key: 'name', label: t('columns.name') }], [t]),
    storageKey: 'ai-models-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 170,
    dataLayer,
  });

  return (
    <ModernListLayout
      {...layout}
      actions={
        hasFeature(f_ai_llm_add) && (
          <Button type="primary" icon={<PlusOutlined />} onClick={() => setEditing({})}>
            {t('newProvider')}
          </Button>
        )
      }
      {...list.layoutProps}
    >
      <div className="yqt-admin-beside">
        <DynamicTable
          {...list.tableProps}
          actions={actions}
          onRowClick={({ id }) => setSelectedId((shown) => (shown === id ? undefined : id))}
          tableProps={{ rowClassName: ({ id }) => (id === selectedId ? 'yqt-admin-chosen' : '') }}
        />
        {selected && <ProviderDetail provider={selected} onTest={operations.test} onDelete={operations.remove} />}
      </div>
      <ProviderEditor
        open={editing !== undefined}
        provider={editing?.provider}
        onSaved={refresh}
        onClose={() => setEditing(undefined)}
      />
    </ModernListLayout>
  );
}
