/*
 * Shows the children of a folder as a table with chosen columns, a menu on each row and, while
 * selecting, batch actions. The children go through a local data layer, which is joined with the
 * caller's loading flag and refresh before the list hook turns it into props for layout and table.
 * Columns and row actions are memoised on the translator, so the row menu reaches the caller's
 * current callbacks through a ref.
 */
import { MoreOutlined } from '@ant-design/icons';
import { useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { sheetIcon } from '../../../shell/ui/data/icons';
import { SvgAssFolder } from '../../../shell/ui/icons';
import type { BatchAction } from '../../../shell/ui/list/BatchBar';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { ModernListLayout } from '../../../shell/ui/list/ModernListLayout';
import { useLocalTableData } from '../../../shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../shell/ui/list/useModernListPage';
import { MoreMenu } from '../../../shell/ui/menu/MoreMenu';
import { isFolder, type NodeAction, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import type { TableAction } from '../../../shell/ui/table/TableAction';
import { updateModeText } from '../detail/update';

interface FolderViewProps {
  folder?: ResourceNode;
  /**
   * Joined with the data layer's own flag: either one makes the table show as loading.
   */
  isLoading: boolean;
  /** Rows can be ticked, and then be acted on together. */
  isSelecting: boolean;
  /**
   * Handed to the list only while isSelecting is true; otherwise an empty list takes their place.
   */
  batchActions: BatchAction<ResourceNode>[];
  actionsOf(node: ResourceNode): NodeAction[];
  /** Before one of these. */
  onAct(): void;
  /**
   * Called for a click on a row, whether it is a folder or a sheet.
   */
  onOpen(node: ResourceNode): void;
  onRefresh(): Promise<void>;
}

/**
 * One shared array, so that a folder without children does not give the data hook a new reference
 * on every render.
 */
const NO_NODES: ResourceNode[] = [];
const NO_ACTIONS: BatchAction<ResourceNode>[] = [];

/** What a folder holds: its folders, and its sheets with how they stay current. */
export function FolderView(props: FolderViewProps) {
  const { folder, isLoading, isSelecting, batchActions, actionsOf, onAct, onOpen, onRefresh } = props;
  const { t } = useTranslation(['pages/dataAsset', 'components/resource']);
  const { dataLayer } = useLocalTableData(folder?.children ?? NO_NODES, { subject: folder?.key });
  const list = useModernListPage<ResourceNode>({
    rowKey: 'key',
    columns: useMemo(() => folderColumns(t), [t]),
    defaultVisibleKeys: ['name', 'connect_mode', 'note', 'update_time'],
    lockedKeys: ['name'],
    storageKey: 'data-sheets-visible-columns-v1',
    actionColumnWidth: 70,
    batchActions: isSelecting ? batchActions : NO_ACTIONS,
    dataLayer: useMemo(
      () => ({ ...dataLayer, loading: dataLayer.loading || isLoading, refresh: onRefresh }),
      [dataLayer, isLoading, onRefresh],
    ),
  });
  // The row actions below are memoised and would otherwise keep the callbacks of the render that
  // made them. The effect has no dependency list, so it stores the current pair after every
  // render.
  const latest = useRef({ actionsOf, onAct });
  useEffect(() => {
    latest.current = { actionsOf, onAct };
  });
  const actions = useMemo(
    (): TableAction<ResourceNode>[] => [
      {
        key: 'more',
        // The items are a function that reads the ref when it is called, not when the cell is
        // drawn. Only entries of dropdown actions get into this flat menu, and their shortcut is
        // taken off.
        render: (node) => (
          <MoreMenu
            className="yqt-action"
            label={t('components/resource:gengduo')}
            icon={<MoreOutlined />}
            items={() =>
              latest.current.actionsOf(node).flatMap((action) =>
                action.type === 'dropdown'
                  ? action.items.map(({ onClick, shortcut: _key, ...item }) => ({
                      ...item,
                      // The caller is told first, then the action runs with this row's node, which
                      // the menu itself does not pass on.
                      onClick() {
                        latest.current.onAct();
                        onClick(node);
                      },
                    }))
                  : [],
              )
            }
          />
        ),
      },
    ],
    [t],
  );
  return (
    <ModernListLayout variant="embedded" {...list.layoutProps}>
      <DynamicTable<ResourceNode> {...list.tableProps} actions={actions} onRowClick={onOpen} />
    </ModernListLayout>
  );
}

/**
 * The creation time is defined here but is not among the keys visible by default, so it stays
 * hidden until the user chooses it.
 */
const folderColumns = (t: (key: string) => string): DynamicColumn<ResourceNode>[] => [
  {
    key: 'name',
    title: t('list.name'),
    dataIndex: 'title',
    width: 240,
    sorter: true,
    render: (title, node) => (
      <span className="yqt-data-option">
        {isFolder(node) ? <SvgAssFolder width={16} height={16} /> : sheetIcon(node.datasetType)}
        {title as string}
      </span>
    ),
  },
  {
    key: 'connect_mode',
    title: t('list.updateMode'),
    dataIndex: 'connect_mode',
    width: 200,
    // A node's own type is its kind of resource, so the sheet's type code has to be put in its
    // place before the update text is made.
    render: (_value, node) => (isFolder(node) ? '' : updateModeText({ ...node, type: node.datasetType as never }, t)),
  },
  { key: 'note', title: t('list.note'), dataIndex: 'note', width: 160 },
  {
    key: 'create_time',
    title: t('list.created'),
    dataIndex: 'create_time',
    width: 140,
    sorter: true,
    render: (time) => formatTime(time as string),
  },
  {
    key: 'update_time',
    title: t('list.changed'),
    dataIndex: 'update_time',
    width: 140,
    sorter: true,
    render: (time) => formatTime(time as string),
  },
];
