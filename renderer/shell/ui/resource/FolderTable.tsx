/*
 * Shows the children of the folder selected in the shared tree state as a sortable table with a
 * menu for each row. The state flows both ways: the table reads the folder and the loading flag
 * from it, and a click on a row writes that row's key back as the selection. Menu actions come
 * from the page, but the folder is opened in the tree before one runs.
 */
import { MoreOutlined } from '@ant-design/icons';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { BatchAction } from '../list/BatchBar';
import { formatTime } from '../list/formatTime';
import { ModernListLayout } from '../list/ModernListLayout';
import { useLocalTableData } from '../list/useLocalTableData';
import { useModernListPage } from '../list/useModernListPage';
import { MoreMenu } from '../menu/MoreMenu';
import type { DynamicColumn } from '../table/columns';
import { DynamicTable } from '../table/DynamicTable';
import type { TableAction } from '../table/TableAction';
import { type NodeAction, type ResourceNode, ROOT_KEY } from './resourceNode';
import type { ResourceTreeState } from './useResourceTreeState';
import './resource.css';

interface FolderTableProps {
  resources: ResourceTreeState;
  /** The page's own, which stand between the name and the times. */
  columns: DynamicColumn<ResourceNode>[];
  /** Where this device keeps which columns show. */
  storageKey: string;
  iconOf(node: ResourceNode): ReactNode;
  actionsOf(node: ResourceNode): NodeAction[];
  /** With these, rows can be ticked and acted on together. */
  batchActions?: BatchAction<ResourceNode>[];
}

/**
 * Constants outside the component, so that the fallbacks are the same array on each render and do
 * not make memoised values look changed.
 */
const NO_NODES: ResourceNode[] = [];
const NO_ACTIONS: BatchAction<ResourceNode>[] = [];

/** What the selected folder holds, as a table: its folders and entities, with what the page knows of them. */
export function FolderTable(props: FolderTableProps) {
  const { resources, columns, storageKey, iconOf, actionsOf, batchActions = NO_ACTIONS } = props;
  const { selectedNode: folder, loading, refreshAll, setExpandedKeys, setSelectedKeys } = resources;
  const { t } = useTranslation('components/resource');
  const { dataLayer } = useLocalTableData(folder?.children ?? NO_NODES, { subject: folder?.key });
  // Columns and row actions read the page's callbacks through this ref. Pages may thus pass new
  // functions on each render without the memoised columns and actions being rebuilt.
  const latest = useRef({ actionsOf, iconOf });
  // Without a dependency list this runs after each render that is committed, which keeps the ref
  // up to date.
  useEffect(() => {
    latest.current = { actionsOf, iconOf };
  });
  const list = useModernListPage<ResourceNode>({
    rowKey: 'key',
    columns: useMemo(() => {
      // One key serves as column key and data field, so `create_time` and `update_time` have to be
      // the names of fields on the node.
      const time = (key: string, title: string): DynamicColumn<ResourceNode> => ({
        ...{ key, title, dataIndex: key, width: 140, sorter: true },
        render: (value) => formatTime(value as string),
      });
      const name: DynamicColumn<ResourceNode> = {
        ...{ key: 'name', title: t('mingcheng'), dataIndex: 'title', width: 240, sorter: true },
        render: (title, node) => (
          <span className="yqt-folder-name">
            {latest.current.iconOf(node)}
            {title as string}
          </span>
        ),
      };
      // The creation time is on offer but hidden at first, as it is missing from the default keys
      // below.
      return [name, ...columns, time('create_time', t('chuangjianshijian')), time('update_time', t('xiugaishijian'))];
    }, [columns, t]),
    defaultVisibleKeys: ['name', ...columns.map(({ key }) => String(key)), 'update_time'],
    lockedKeys: ['name'],
    storageKey,
    actionColumnWidth: 70,
    batchActions,
    dataLayer: useMemo(
      () => ({ ...dataLayer, loading: dataLayer.loading || loading, refresh: refreshAll }),
      [dataLayer, loading, refreshAll],
    ),
  });
  // With no folder selected, the root stands in as the one to open.
  const folderKey = folder?.key ?? ROOT_KEY;
  const actions = useMemo((): TableAction<ResourceNode>[] => {
    // Only entries of dropdown actions get into the row's menu; an action of another type is left
    // out here.
    const itemsOf = (node: ResourceNode) =>
      latest.current.actionsOf(node).flatMap((action) => (action.type === 'dropdown' ? action.items : []));
    return [
      {
        key: 'more',
        // A row without entries gets no button. The entries are worked out again whenever the menu
        // asks for them, and their shortcuts are taken off before they are passed on.
        render: (node) =>
          itemsOf(node).length > 0 && (
            <MoreMenu
              className="yqt-action"
              label={t('gengduo')}
              icon={<MoreOutlined />}
              items={() =>
                itemsOf(node).map(({ onClick, shortcut: _key, ...item }) => ({
                  ...item,
                  onClick() {
                    // Names are typed in the tree, so that has to show the folder's content.
                    setExpandedKeys((keys) => [...new Set([...keys, folderKey])]);
                    onClick(node);
                  },
                }))
              }
            />
          ),
      },
    ];
  }, [t, setExpandedKeys, folderKey]);
  return (
    <ModernListLayout variant="embedded" {...list.layoutProps}>
      <DynamicTable<ResourceNode>
        {...list.tableProps}
        actions={actions}
        onRowClick={({ key }) => setSelectedKeys([key])}
      />
    </ModernListLayout>
  );
}
