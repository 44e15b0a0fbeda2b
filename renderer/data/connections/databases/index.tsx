import { ApiOutlined, DatabaseOutlined, DeleteOutlined, EditOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getSheetTemplates } from '../../../services/datasheet';
import {
  type DatabaseConnection,
  deleteConnection,
  getConnection,
  getConnections,
  testConnection,
} from '../../../services/datasource';
import { failureText } from '../../../shell/core/failures';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import { breadcrumbOf } from '../../../shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../../shell/ui/resource/ResourceLayout';
import { type ResourceNode, ROOT_KEY } from '../../../shell/ui/resource/resourceNode';
import { useResourceActions } from '../../../shell/ui/resource/useResourceActions';
import { useResourceTreeState } from '../../../shell/ui/resource/useResourceTreeState';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { templateGroups } from '../../sheets/imports/templates';
import { ConnectionEditor } from './ConnectionEditor';
import { connectionColumns } from './columns';
import { DatabaseDetail } from './DatabaseDetail';
import { DatabaseIcon } from './DatabaseIcon';
import { storedTestRequest } from './request';
import './databases.css';

const { f_connection_add, f_connection_edit, f_connection_del, f_connection_test } = PERMISSIONS.m_connection;

const keyOf = ({ id, name }: DatabaseConnection) => String(id ?? name);
const connectionOf = (node: ResourceNode | undefined) => node?.connection as DatabaseConnection | undefined;

async function loadTree(): Promise<ResourceNode> {
  const children = (await getConnections()).map((connection) => ({
    key: keyOf(connection),
    id: connection.id,
    title: connection.name,
    type: 'connection',
    connection,
  }));
  return { key: ROOT_KEY, type: ROOT_KEY, title: '', children };
}

/** The databases from which the platform reads. */
export default function DataConnection() {
  const { t } = useTranslation(['pages/dataConnection', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  const resources = useResourceTreeState({ load: loadTree, rootTitle: t('dataConnectionManage.suoyoushujukulianjie') });
  const { selectedNode, refreshAll, setSelectedKeys } = resources;
  const selected = connectionOf(selectedNode);
  const detail = useLoaded(selected?.id, getConnection);
  const softwares = useSoftwares();
  /** Null for a new one. */
  const [edited, setEdited] = useState<DatabaseConnection | null>();
  const [isOpen, setOpen] = useState(false);

  const edit = useCallback(async (id: DatabaseConnection['id']) => {
    try {
      setEdited(await getConnection(id)); // as it is now, not as the list has it
      setOpen(true);
    } catch {
      // the HTTP client has told the user
    }
  }, []);

  const actions = useResourceActions({
    resources,
    async remove({ key, id = key }) {
      try {
        await deleteConnection(id);
      } catch (failure) {
        message.error(await failureText(failure, t('common:shanchushibai')));
        throw failure;
      }
    },
    allows: () => hasFeature(f_connection_del),
    more: (node) =>
      node.key !== ROOT_KEY && hasFeature(f_connection_edit)
        ? [{ key: 'edit', label: t('common:bianji'), icon: <EditOutlined />, onClick: ({ id }) => void edit(id!) }]
        : [],
  });
  const { handleTableDelete: remove } = actions.contentsProps;

  const iconOf = (node: ResourceNode) =>
    node.key === ROOT_KEY ? (
      <DatabaseOutlined className="yqt-database-icon" />
    ) : (
      <DatabaseIcon type={connectionOf(node)?.ds_type} />
    );

  async function saved(): Promise<void> {
    setOpen(false);
    await Promise.all([refreshAll(), detail.reload()]);
  }

  return (
    <>
      <ResourceLayout
        onRetry={resources.onRetry}
        leftHeader={<SearchFilter placeholder={t('search')} onSearch={resources.setSearch} />}
        leftActions={
          hasFeature(f_connection_add) && (
            <Button
              block
              type="primary"
              icon={<PlusOutlined />}
              onClick={() => {
                setEdited(null);
                setOpen(true);
              }}
            >
              {t('newConnection')}
            </Button>
          )
        }
        tree={
          <CommonTree {...resources.treeProps} {...actions.treeProps} iconOf={iconOf} emptyText={t('noConnections')} />
        }
        header={
          selected && {
            breadcrumb: breadcrumbOf(resources),
            icon: <DatabaseIcon type={selected.ds_type} size={24} />,
            title: selected.name,
            actions: (
              <>
                {hasFeature(f_connection_test) && <TestStored connection={detail.value} />}
                {hasFeature(f_connection_edit) && (
                  <Button icon={<EditOutlined />} onClick={() => void edit(selected.id)}>
                    {t('common:bianji')}
                  </Button>
                )}
                {hasFeature(f_connection_del) && (
                  <Button danger icon={<DeleteOutlined />} onClick={() => selectedNode && remove?.(selectedNode)}>
                    {t('common:shanchu')}
                  </Button>
                )}
              </>
            ),
          }
        }
      >
        {selected ? (
          <DatabaseDetail connection={detail.value} hasFailed={detail.hasFailed} onRetry={() => void detail.reload()} />
        ) : (
          <DataConnectionList
            nodes={resources.tree[0]?.children}
            onOpen={(connection) => setSelectedKeys([keyOf(connection)])}
            onEdit={({ id }) => edit(id)}
            onDelete={(node) => remove?.(node)}
            onRefresh={refreshAll}
          />
        )}
      </ResourceLayout>
      <ConnectionEditor
        open={isOpen}
        stored={edited ?? undefined}
        softwares={softwares}
        onSaved={saved}
        onCancel={() => setOpen(false)}
      />
    </>
  );
}

/** Tests the connection as it is stored: the server takes its own password. */
function TestStored({ connection }: { connection?: DatabaseConnection }) {
  const { t } = useTranslation('pages/dataConnection');
  const message = useMessage();
  const [busy, test] = useSingleRun(async () => {
    if (!connection) return;
    try {
      await testConnection(storedTestRequest(connection));
      message.success(t('lianjieceshichenggong'));
    } catch (failure) {
      message.error(await failureText(failure, t('lianjieceshishibai')));
    }
  });
  return (
    <Button icon={<ApiOutlined />} loading={busy} disabled={!connection} onClick={() => void test()}>
      {t('test')}
    </Button>
  );
}

/** The software for which there are templates: users mean one of these when they name theirs. */
function useSoftwares(): string[] {
  const [softwares, setSoftwares] = useState<string[]>([]);
  useEffect(() => {
    getSheetTemplates().then(
      ({ datadicts }) => setSoftwares(templateGroups(datadicts).map(({ title }) => title)),
      () => {}, // they are only suggestions
    );
  }, []);
  return softwares;
}

interface ListProps {
  nodes?: ResourceNode[];
  onOpen(connection: DatabaseConnection): void;
  onEdit(connection: DatabaseConnection): unknown;
  onDelete(node: ResourceNode): void;
  onRefresh(): Promise<void>;
}

const NO_NODES: ResourceNode[] = [];

function DataConnectionList({ nodes = NO_NODES, onOpen, onEdit, onDelete, onRefresh }: ListProps) {
  const { t } = useTranslation(['pages/dataConnection', 'common']);
  const connections = useMemo(() => nodes.flatMap((node) => connectionOf(node) ?? []), [nodes]);
  const { dataLayer } = useLocalTableData(connections);
  const latest = useRef({ onEdit, onDelete, nodes });
  latest.current = { onEdit, onDelete, nodes };
  const actions = useMemo<TableAction<DatabaseConnection>[]>(
    () => [
      {
        key: 'edit',
        label: t('common:bianji'),
        permission: f_connection_edit,
        onClick: (connection) => latest.current.onEdit(connection),
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        danger: true,
        permission: f_connection_del,
        onClick(connection) {
          const node = latest.current.nodes.find(({ key }) => key === keyOf(connection));
          if (node) latest.current.onDelete(node);
        },
      },
    ],
    [t],
  );
  const list = useModernListPage({
    columns: useMemo(() => connectionColumns(t), [t]),
    storageKey: 'settings-data-connections-visible-columns-v1',
    lockedKeys: ['name'],
    actionColumnWidth: 110,
    dataLayer: useMemo(() => ({ ...dataLayer, refresh: onRefresh }), [dataLayer, onRefresh]),
  });
  return (
    <ModernListLayout variant="embedded" title={t('dataConnectionManage.suoyoushujukulianjie')} {...list.layoutProps}>
      <DynamicTable {...list.tableProps} actions={actions} onRowClick={onOpen} />
    </ModernListLayout>
  );
}
