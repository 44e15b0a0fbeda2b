/*
 * Lists what the platform has to offer as connectors and lets those with the right switch entries
 * on or off for agents. Switching goes through a question, then the activation call, then a
 * refresh of the list. Two further states each hold the entry whose tools or resources are being
 * shown. The tools are read by readEntryTools, which falls back from the instance to its type and
 * takes its calls as a parameter, so that it runs without the page.
 */
import { Switch } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../../services/agent';
import type { CatalogEntry, ConnectorTools } from '../../../services/agent/connectors';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useSingleRuns } from '../../../shell/ui/hooks/useSingleRun';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import type { Query } from '../../../shell/ui/list/useTableData';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { useTold } from '../../parts/useTold';
import { hasResources, ResourceDrawer } from '../ResourceDrawer';
import { ToolActions } from '../ToolActions';
import { useConnectorTypes } from '../useConnectorTypes';

const { f_ai_connector_edit } = PERMISSIONS.m_ai_connector;

/** The tools of an entry. What its own instance can't tell, its type can, unless the list is built for each instance. */
export async function readEntryTools(
  { connector_id, ai_enabled, connector_type }: CatalogEntry,
  {
    listConnectorTools,
    describeConnectorTypeTools,
  }: Pick<typeof quietAgentApi, 'listConnectorTools' | 'describeConnectorTypeTools'> = quietAgentApi,
): Promise<ConnectorTools> {
  // An entry that has no connector yet, or is off, isn't asked for its own tools; the description
  // of its type answers at once.
  if (!connector_id || !ai_enabled) return describeConnectorTypeTools(connector_type);
  try {
    return await listConnectorTools(connector_id);
  } catch (failure) {
    // Should this call fail as well, its own failure reaches the caller instead of the first one.
    const ofType = await describeConnectorTypeTools(connector_type);
    // A dynamic type can't speak for a single instance, so the first failure is worth more than a
    // list that may not fit.
    if (ofType.dynamic) throw failure;
    return ofType;
  }
}

/**
 * The name is searched without regard to case or outer spaces, so ' CRM ' finds 'My crm'. The type
 * has to be equal. A condition that is missing or empty lets every entry through.
 */
const matches = ({ resource, connector_type }: CatalogEntry, { name, type }: Query) =>
  resource.name.toLowerCase().includes(
    String(name ?? '')
      .trim()
      .toLowerCase(),
  ) &&
  (!type || connector_type === type);

/** What of the platform agents may use as connectors. */
export default function ConnectorManagement() {
  const { t } = useTranslation(['pages/connectors', 'common']);
  const told = useTold();
  const { hasFeature } = useFeaturePermission();
  const canEdit = hasFeature(f_ai_connector_edit);
  const types = useConnectorTypes();
  // Hands `matches` over, so that the conditions of the list are judged by the function above.
  const { dataLayer } = useLocalTableData<CatalogEntry>(() => agentApi.getConnectorCatalog(), { matches });
  const { refresh } = dataLayer;
  const [switching, run] = useSingleRuns();
  const [shown, setShown] = useState<CatalogEntry>();
  const [opened, setOpened] = useState<CatalogEntry>();

  // Only asks at first. Nothing is sent and no spinner shows until the user agrees, and a refusal
  // leaves the switch as it was, since its position comes from the entry.
  const toggle = useMemo(
    () => (entry: CatalogEntry, isOn: boolean) =>
      showConfirm({
        title: t(isOn ? 'confirmEnableTitle' : 'confirmDisableTitle'),
        content: t(isOn ? 'confirmEnableContent' : 'confirmDisableContent', { name: entry.resource.name }),
        okText: t(isOn ? 'enable' : 'disable'),
        type: isOn ? 'warning' : 'error',
        // Keyed by `catalog_key`, as the column is, because an entry may have no connector id to
        // go by.
        onOk: () =>
          run(entry.catalog_key, async () => {
            // The activation names the resource by type, kind and id for the same reason: an entry
            // can be switched on before it has a connector.
            const { connector_type, resource_kind, resource } = entry;
            const activation = { connector_type, resource_kind, resource_id: resource.id, is_active: isOn };
            await told(() => quietAgentApi.setConnectorActivation(activation), {
              success: t(isOn ? 'enabled' : 'disabled'),
              failure: t('toggleFailed'),
            });
            // Reads the entries again, as both the switch and the row actions depend on what they
            // carry.
            await refresh();
          }),
      }),
    [t, told, refresh],
  );
  const actions = useMemo<TableAction<CatalogEntry>[]>(
    () => [
      { key: 'actions', label: t('showActions'), onClick: setShown },
      {
        key: 'resources',
        label: t('showResources'),
        // Needs an existing connector, and a type for which ResourceDrawer has a drawer.
        hidden: ({ connector_id, connector_type }) => !connector_id || !hasResources(connector_type),
        onClick: setOpened,
      },
    ],
    [t],
  );
  const list = useModernListPage({
    columns: useMemo<DynamicColumn<CatalogEntry>[]>(
      () => [
        {
          key: 'name',
          title: t('columns.name'),
          dataIndex: 'resource',
          width: 260,
          // The column's value is the whole resource object, so the name has to be taken out for
          // display.
          render: (_value, { resource }) => resource.name,
        },
        {
          key: 'connector_type',
          title: t('columns.type'),
          dataIndex: 'connector_type',
          width: 180,
          sorter: true,
          // Shows the raw type as long as its name isn't known.
          render: (type) => types.get(String(type))?.name ?? String(type),
        },
        {
          key: 'ai_enabled',
          title: t('columns.enabled'),
          dataIndex: 'ai_enabled',
          width: 130,
          // The label carries the resource's name, so that a screen reader can tell the switches
          // of the rows apart.
          render: (isOn, entry) => (
            <Switch
              size="small"
              checked={Boolean(isOn)}
              disabled={!canEdit}
              loading={switching.has(entry.catalog_key)}
              aria-label={`${t('columns.enabled')}: ${entry.resource.name}`}
              onChange={(next) => toggle(entry, next)}
            />
          ),
        },
      ],
      [t, types, canEdit, switching, toggle],
    ),
    queryConditions: useMemo(
      () => [
        { key: 'name', label: t('columns.name') },
        {
          key: 'type',
          label: t('columns.type'),
          type: 'select' as const,
          options: [...types].map(([value, { name }]) => ({ value, label: name })),
        },
      ],
      [t, types],
    ),
    storageKey: 'ai-connectors-visible-columns-v1',
    lockedKeys: ['name'],
    rowKey: 'catalog_key',
    actionColumnWidth: 180,
    dataLayer,
  });
  // Becomes undefined along with `shown`, which closes the dialog. The key is the catalogue's,
  // because two entries without a connector would otherwise share one.
  const source = useMemo(
    () => shown && { key: shown.catalog_key, name: shown.resource.name, read: () => readEntryTools(shown) },
    [shown],
  );
  // The drawer gets a connector only if the opened entry has an id, and the type passed along
  // picks which drawer opens.
  return (
    <ModernListLayout title={t('title')} {...list.layoutProps}>
      <DynamicTable {...list.tableProps} actions={actions} />
      <ToolActions source={source} onClose={() => setShown(undefined)} />
      <ResourceDrawer
        connector={
          opened?.connector_id
            ? { id: opened.connector_id, name: opened.resource.name, type: opened.connector_type }
            : undefined
        }
        onClose={() => setOpened(undefined)}
      />
    </ModernListLayout>
  );
}
