/*
 * Joins the tree of folders and sheets with a detail area that follows the selection. The tree
 * state supplies the selected node: a sheet is read in full and shown in tabs, while a folder, or
 * no selection, gives a table. Rights decide which actions are offered, and the same export and
 * editor serve the tree, header and batch actions. After a save, tree and detail are loaded again;
 * an open editor takes the place of the whole page.
 */
import { AppstoreOutlined, DownloadOutlined, EditOutlined, FolderAddOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import {
  addDataAssetFolderNode,
  deleteDataAssetFolderNode,
  updateDataAssetFolderNode,
} from '../../../services/dataAsset';
import { copyDataAssetTable, deleteDataAssetTable, updateDataAssetTable } from '../../../services/datasheet';
import { sheetIcon } from '../../../shell/ui/data/icons';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import { FolderTable } from '../../../shell/ui/resource/FolderTable';
import { breadcrumbOf } from '../../../shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../../shell/ui/resource/ResourceLayout';
import { isFolder, type NodeActionItem, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { sortTree } from '../../../shell/ui/resource/sortTree';
import { TreeSearch } from '../../../shell/ui/resource/TreeSearch';
import { useResourceActions } from '../../../shell/ui/resource/useResourceActions';
import { makeStandardNodeIcon, ResourceHeaderMeta } from '../../../shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../../shell/ui/resource/useResourceTreeState';
import { filterGroups, isWantedNode, NO_FILTER } from './filter';
import { SheetButtons } from './SheetButtons';
import { SheetView } from './SheetView';
import { sheetColumns } from './sheetColumns';
import { idOf, loadSheetTree, readSheet, type SheetsPlace } from './sheetTree';
import { useBatchActions } from './useBatchActions';
import { useNewSheets } from './useNewSheets';
import { useSheetEditor } from './useSheetEditor';
import { useSheetExport } from './useSheetExport';
import { useSheetRights } from './useSheetRights';
import './page.css';

/**
 * Made once outside the component, so tree and table get the same function on every render.
 */
const iconOf = makeStandardNodeIcon(({ datasetType }) => sheetIcon(datasetType));

/** The folders of data sheets, and what is selected in them: the data centre, or the user's own data. */
export function SheetsPage({ place }: { place: SheetsPlace }) {
  const { t } = useTranslation(['pages/dataAsset', 'pages/dataApplication', 'common']);
  const isCentre = place === 'centre';
  const rights = useSheetRights(place);
  const { canAdd, canEdit, canDelete, canExport } = rights;

  const [filter, setFilter] = useState(NO_FILTER);
  // The wanted test is memoised on the filter, so its identity changes just when the filter does.
  const resources = useResourceTreeState({
    load: () => loadSheetTree(place),
    rootTitle: t(isCentre ? 'quanbushujuzichan' : 'wodeshuju'),
    isWanted: useCallback((node: ResourceNode, search: string) => isWantedNode(node, search, filter), [filter]),
  });
  const { selectedNode, refreshAll, treeProps } = resources;
  // Sorting comes after filtering and works on the tree's current data; with order 'none' sortTree
  // hands back the same array.
  const treeData = useMemo(() => sortTree(treeProps.treeData, filter.order), [treeProps.treeData, filter.order]);
  // False while nothing is selected, so the page then shows the folder table and the folder
  // buttons.
  const isSheet = selectedNode !== undefined && !isFolder(selectedNode);
  // A folder gives no key here, as only sheets have a detail to read.
  const detail = useLoaded(isSheet ? idOf(selectedNode) : undefined, readSheet);
  const sheet = detail.value;
  // Where new items go: the selected folder, else the first root of the tree. With a sheet
  // selected that is the root, not the sheet's own folder, and it is undefined while the tree is
  // empty.
  const folder = selectedNode && isFolder(selectedNode) ? idOf(selectedNode) : resources.tree[0]?.id;
  const columns = useMemo(() => sheetColumns(t), [t]);
  const [isSelecting, setSelecting] = useState(false);

  const exportSheets = useSheetExport();
  const batchActions = useBatchActions(rights, exportSheets);
  const editor = useSheetEditor({
    canEdit,
    folder,
    // Both reloads finish before the new key is selected, so the tree has had the chance to
    // contain it.
    async onSaved(added) {
      await Promise.all([refreshAll(), detail.reload()]);
      if (added !== undefined) resources.setSelectedKeys([added]); // a long folder would hide it
    },
  });
  const newSheets = useNewSheets({ place, rights, resources, folder, onAdd: editor.add });

  // Extra menu entries for one sheet. Edit depends on whether the editor can handle this type,
  // export on the right alone; both take the node at the click.
  const sheetActions = ({ datasetType }: ResourceNode): NodeActionItem[] => [
    ...(editor.isEditable(datasetType)
      ? [
          {
            key: 'edit',
            label: t('bianji'),
            icon: <EditOutlined />,
            onClick: (node: ResourceNode) => editor.edit(idOf(node), node.datasetType),
          },
        ]
      : []),
    ...(canExport
      ? [
          {
            key: 'export',
            label: t('pages/dataApplication:daochu'),
            icon: <DownloadOutlined />,
            onClick: (node: ResourceNode) => void exportSheets([idOf(node)]),
          },
        ]
      : []),
  ];
  const actions = useResourceActions({
    resources,
    addFolder: (name, parent) => addDataAssetFolderNode({ name, parent }),
    // Folders and sheets are renamed through different services, and a sheet's type is sent along
    // with its name. The detail is read again because the sheet on show may be the one renamed.
    async rename(node, name) {
      if (isFolder(node)) return updateDataAssetFolderNode({ id: idOf(node), params: { name } });
      await updateDataAssetTable({ id: idOf(node), params: { name, type: node.datasetType } });
      await detail.reload();
    },
    copy: (node) => copyDataAssetTable({ ids: [idOf(node)] }),
    hasRecycleBin: true,
    // Picks the service by the kind of node; both take the same argument.
    remove: (node) => (isFolder(node) ? deleteDataAssetFolderNode : deleteDataAssetTable)({ id: idOf(node) }),
    // Copying makes a new sheet, so it needs the right to add. Moving is off for everyone.
    allows: (action) => ({ addFolder: canAdd, copy: canAdd, rename: canEdit, move: false, remove: canDelete })[action],
    more: (node) => (isFolder(node) ? [] : sheetActions(node)),
  });

  // Undefined until the sheet has been read, so the header has no sheet buttons before that. A
  // callback left undefined hides its button.
  const sheetButtons = sheet && (
    <SheetButtons
      sheet={sheet}
      onExport={canExport ? () => exportSheets([sheet.id]) : undefined}
      onEdit={editor.isEditable(sheet.type) ? () => editor.edit(sheet.id, sheet.type) : undefined}
      canProcess={isCentre && canEdit}
    />
  );
  // The switch for selecting several shows if at least one of the three rights is there. While it
  // is on, the buttons for new folders and sheets are hidden.
  const folderButtons = (
    <>
      {(canAdd || canDelete || canExport) && (
        <Button icon={<AppstoreOutlined />} onClick={() => setSelecting(!isSelecting)}>
          {t(isSelecting ? 'pages/dataApplication:quxiaoduoxuan' : 'pages/dataApplication:piliangguanli')}
        </Button>
      )}
      {!isSelecting && canAdd && (
        <Button icon={<FolderAddOutlined />} onClick={actions.addFolder}>
          {t('pages/dataApplication:xinjianwenjianjia')}
        </Button>
      )}
      {!isSelecting && newSheets.button}
    </>
  );

  // This return must stay below all hooks, whose order may not change between renders. The page
  // component stays mounted meanwhile, so the filter and the selecting mode are kept when the
  // editor closes.
  if (editor.page) return editor.page;
  // The watermark comes from the tree node, not from the sheet's detail. A change saved in a tab
  // is merged into the loaded detail, so it shows without another read.
  return (
    <>
      <ResourceLayout
        onRetry={resources.onRetry}
        isWide={isSheet}
        leftHeader={
          <TreeSearch
            placeholder={t('sousuo')}
            onSearch={resources.setSearch}
            filter={{
              label: t('filter.title'),
              groups: filterGroups(isCentre, t),
              value: filter,
              usual: NO_FILTER,
              onChange: setFilter,
            }}
          />
        }
        tree={
          <CommonTree
            {...treeProps}
            {...actions.treeProps}
            treeData={treeData}
            iconOf={iconOf}
            emptyText={t('meiyouzhaodao')}
          />
        }
        header={{
          breadcrumb: breadcrumbOf(resources),
          icon: isSheet ? sheetIcon(sheet?.type) : undefined,
          title: selectedNode?.title,
          meta: isSheet ? undefined : <ResourceHeaderMeta node={selectedNode} />,
          actions: isSheet ? sheetButtons : folderButtons,
        }}
      >
        {isSheet ? (
          <SheetView
            sheet={sheet}
            hasFailed={detail.hasFailed}
            canEdit={canEdit}
            canPreview={rights.canPreview}
            watermark={selectedNode.watermark as Id | undefined}
            onReload={() => void detail.reload()}
            onSaved={(change) => detail.update((shown) => ({ ...shown, ...change }))}
          />
        ) : (
          <FolderTable
            {...{ resources, columns, iconOf }}
            storageKey="data-sheets-visible-columns-v1"
            batchActions={isSelecting ? batchActions : undefined}
            actionsOf={actions.actionsOf}
          />
        )}
      </ResourceLayout>
      {actions.dialogs}
      {newSheets.dialogs}
    </>
  );
}
