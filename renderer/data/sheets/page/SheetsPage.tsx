import {
  AppstoreOutlined,
  DeleteOutlined,
  DownloadOutlined,
  DownOutlined,
  EditOutlined,
  FolderAddOutlined,
  PlusOutlined,
  ToolOutlined,
} from '@ant-design/icons';
import { Button, type MenuProps } from 'antd';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { type DataAssetTable, SHEET } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import {
  addDataAssetFolderNode,
  deleteDataAssetFolderNode,
  updateDataAssetFolderNode,
} from '../../../services/dataAsset';
import {
  copyDataAssetTable,
  deleteDataAssetTable,
  exportDataAssetTable,
  getColmunById,
  importSheetFiles,
  importSheetTemplates,
  updateDataAssetTable,
} from '../../../services/datasheet';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { sheetIcon } from '../../../shell/ui/data/icons';
import { showDeleteConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { downloadFile } from '../../../shell/ui/files/downloadFile';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import type { BatchAction } from '../../../shell/ui/list/BatchBar';
import { ChoiceMenu } from '../../../shell/ui/menu/ChoiceMenu';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import { FolderTable } from '../../../shell/ui/resource/FolderTable';
import { breadcrumbOf } from '../../../shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../../shell/ui/resource/ResourceLayout';
import { isFolder, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { sortTree } from '../../../shell/ui/resource/sortTree';
import { TreeSearch } from '../../../shell/ui/resource/TreeSearch';
import { useResourceActions } from '../../../shell/ui/resource/useResourceActions';
import { makeStandardNodeIcon, ResourceHeaderMeta } from '../../../shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../../shell/ui/resource/useResourceTreeState';
import { sheetEditors } from '../editors';
import { DataFileImport } from '../imports/DataFileImport';
import { DataTemplate } from '../imports/DataTemplate';
import { useSheetSave } from '../useSheetSave';
import { filterGroups, isWantedNode, NO_FILTER } from './filter';
import { SheetDetails } from './SheetDetails';
import { SheetView } from './SheetView';
import { sheetColumns } from './sheetColumns';
import { idOf, loadSheetTree, removeNodes, type SheetsPlace } from './sheetTree';
import './page.css';

const {
  f_datasheet_add,
  f_datasheet_edit,
  f_datasheet_del,
  f_datasheet_import,
  f_datasheet_export,
  f_datasheet_preview,
} = PERMISSIONS.m_datasheet;

const iconOf = makeStandardNodeIcon(({ datasetType }) => sheetIcon(datasetType));
const readSheet = (id: Id) => getColmunById(id, { skipErrorMessage: true });

/** The folders of data sheets, and what is selected in them: the data centre, or the user's own data. */
export function SheetsPage({ place }: { place: SheetsPlace }) {
  const { t } = useTranslation(['pages/dataAsset', 'pages/dataApplication', 'common']);
  const message = useMessage();
  const saveSheet = useSheetSave();
  const navigate = useNavigate();
  const { hasFeature } = useFeaturePermission();
  const isCentre = place === 'centre';
  const may = (feature: string) => !isCentre || hasFeature(feature);
  const [canAdd, canEdit, canDelete] = [may(f_datasheet_add), may(f_datasheet_edit), may(f_datasheet_del)];
  const [canImport, canExport] = [may(f_datasheet_import), may(f_datasheet_export)];

  const [filter, setFilter] = useState(NO_FILTER);
  const resources = useResourceTreeState({
    load: () => loadSheetTree(place),
    rootTitle: t(isCentre ? 'quanbushujuzichan' : 'wodeshuju'),
    isWanted: useCallback((node: ResourceNode, search: string) => isWantedNode(node, search, filter), [filter]),
  });
  const { selectedNode, refreshAll } = resources;
  const isSheet = selectedNode !== undefined && !isFolder(selectedNode);
  const detail = useLoaded(isSheet ? idOf(selectedNode) : undefined, readSheet);
  const sheet = detail.value;
  const [isSelecting, setSelecting] = useState(false);
  const [editor, setEditor] = useState<{ editData?: DataAssetTable; folder: Id }>();
  const [importing, setImporting] = useState<'templates' | 'files'>();
  const columns = useMemo(() => sheetColumns(t), [t]);
  const { treeProps } = resources;
  const treeData = useMemo(() => sortTree(treeProps.treeData, filter.order), [treeProps.treeData, filter.order]);
  const folderId = selectedNode && isFolder(selectedNode) ? idOf(selectedNode) : resources.tree[0]?.id;

  async function exportSheets(ids: Id[]): Promise<void> {
    try {
      const answer = await exportDataAssetTable({ ids }, { skipErrorMessage: true });
      const address = answer?.download_url || answer?.url;
      if (!address) throw new Error('No file');
      await downloadFile(address);
      message.success(t('pages/dataApplication:daochuchenggong'));
    } catch (failure) {
      console.error(failure);
      message.error(t('pages/dataApplication:daochushibai'));
    }
  }

  async function openEditor(id: Id): Promise<void> {
    const record = await readSheet(id).catch(() => undefined);
    if (!record) return void message.error(t('huoqushujubiaoxiangqingshibai'));
    if (record.type !== SHEET.workbook) setEditor({ editData: record, folder: folderId ?? '' });
  }

  function edit(id: Id, type: unknown): void {
    if (type === SHEET.visual) void navigate(sheetEditors.visual?.({ id }) ?? '.');
    else if (type !== SHEET.workbook) void openEditor(id);
  }
  const isEditable = (type: unknown) =>
    canEdit && type !== SHEET.workbook && Boolean(type === SHEET.visual ? sheetEditors.visual : sheetEditors.sheet);

  async function confirmEditor(record: object, known?: DataAssetTable): Promise<boolean> {
    const saved = await saveSheet(record, known);
    if (saved === false) return false;
    setEditor(undefined);
    await Promise.all([refreshAll(), detail.reload()]);
    if (!known && saved !== undefined) resources.setSelectedKeys([saved]); // a long folder would hide it
    return true;
  }

  const actions = useResourceActions({
    resources,
    addFolder: (name, parent) => addDataAssetFolderNode({ name, parent }),
    async rename(node, name) {
      if (isFolder(node)) return updateDataAssetFolderNode({ id: idOf(node), params: { name } });
      await updateDataAssetTable({ id: idOf(node), params: { name, type: node.datasetType } });
      await detail.reload();
    },
    copy: (node) => copyDataAssetTable({ ids: [idOf(node)] }),
    hasRecycleBin: true,
    remove: (node) => (isFolder(node) ? deleteDataAssetFolderNode : deleteDataAssetTable)({ id: idOf(node) }),
    allows: (action) => ({ addFolder: canAdd, copy: canAdd, rename: canEdit, move: false, remove: canDelete })[action],
    more: (node) =>
      isFolder(node)
        ? []
        : [
            ...(isEditable(node.datasetType)
              ? [
                  {
                    key: 'edit',
                    label: t('bianji'),
                    icon: <EditOutlined />,
                    onClick: (one: ResourceNode) => edit(idOf(one), one.datasetType),
                  },
                ]
              : []),
            ...(canExport
              ? [
                  {
                    key: 'export',
                    label: t('pages/dataApplication:daochu'),
                    icon: <DownloadOutlined />,
                    onClick: (one: ResourceNode) => void exportSheets([idOf(one)]),
                  },
                ]
              : []),
          ],
  });

  const batchActions = useMemo((): BatchAction<ResourceNode>[] => {
    const idsIn = (nodes: ResourceNode[]) => nodes.filter((node) => !isFolder(node)).map(idOf);
    const hasFolders = (nodes: ResourceNode[]) => nodes.some(isFolder);
    return [
      {
        key: 'export',
        label: t('pages/dataApplication:daochu'),
        icon: <DownloadOutlined />,
        hidden: () => !canExport,
        disabled: hasFolders,
        onClick: ({ selectedRows }) => exportSheets(idsIn(selectedRows)),
      },
      {
        key: 'copy',
        label: t('common:fuzhi'),
        hidden: () => !canAdd,
        disabled: hasFolders,
        async onClick({ selectedRows, clearSelection, refresh }) {
          try {
            await copyDataAssetTable({ ids: idsIn(selectedRows) });
            message.success(t('pages/dataApplication:fuzhichenggong', { count: selectedRows.length }));
            clearSelection();
          } finally {
            await refresh();
          }
        },
      },
      {
        key: 'delete',
        label: t('common:shanchu'),
        icon: <DeleteOutlined />,
        danger: true,
        hidden: () => !canDelete,
        onClick: ({ selectedRows, clearSelection, refresh }) =>
          showDeleteConfirm({
            itemName: t('shujuzichan'),
            content: t('pages/dataApplication:shifouquerenshanchu_piliang', { count: selectedRows.length }),
            async onOk() {
              try {
                await removeNodes(selectedRows);
                message.success(t('common:shanchuchenggong'));
                clearSelection();
              } finally {
                await refresh(); // some may be gone also after a failure
              }
            },
          }),
      },
    ];
  }, [t, message, canAdd, canDelete, canExport]);

  const importProps = <Choice,>(send: (choice: Choice) => Promise<unknown>) => ({
    tree: resources.tree,
    folder: folderId,
    async onConfirm(choice: Choice) {
      await send(choice);
      message.success(t('daoruchenggong'));
      await refreshAll();
    },
    onCancel: () => setImporting(undefined),
  });

  const [isExporting, exportShown] = useSingleRun(() => sheet && exportSheets([sheet.id]));
  const newItems: MenuProps['items'] = [
    ...(canAdd && sheetEditors.sheet
      ? [{ key: 'sheet', label: t('new.sheet'), onClick: () => setEditor({ folder: folderId ?? '' }) }]
      : []),
    ...(canAdd && isCentre && sheetEditors.visual
      ? [
          {
            key: 'visual',
            label: t('new.visual'),
            onClick: () => void navigate(sheetEditors.visual?.({ folder: folderId }) ?? '.'),
          },
        ]
      : []),
    ...(canImport && isCentre
      ? [
          { key: 'templates', label: t('new.templates'), onClick: () => setImporting('templates') },
          { key: 'files', label: t('new.files'), onClick: () => setImporting('files') },
        ]
      : []),
  ];

  const folderButtons = !isSelecting && (
    <>
      {canAdd && (
        <Button icon={<FolderAddOutlined />} onClick={actions.addFolder}>
          {t('pages/dataApplication:xinjianwenjianjia')}
        </Button>
      )}
      {newItems.length > 0 && (
        <ChoiceMenu placement="bottomLeft" menu={{ items: newItems }}>
          <Button type="primary" icon={<PlusOutlined />}>
            {t('pages/dataApplication:xinjianshujuji')}
            <DownOutlined />
          </Button>
        </ChoiceMenu>
      )}
    </>
  );
  const sheetButtons = sheet && (
    <>
      {canExport && (
        <Button icon={<DownloadOutlined />} loading={isExporting} onClick={() => void exportShown()}>
          {t('pages/dataApplication:daochu')}
        </Button>
      )}
      <SheetDetails sheet={sheet} />
      {isCentre && canEdit && sheetEditors.processing && (
        <Button icon={<ToolOutlined />} onClick={() => void navigate(sheetEditors.processing?.(sheet.id) ?? '.')}>
          {t('pages/dataApplication:shujujiagong')}
        </Button>
      )}
      {isEditable(sheet.type) && (
        <Button type="primary" icon={<EditOutlined />} onClick={() => edit(sheet.id, sheet.type)}>
          {t('bianji')}
        </Button>
      )}
    </>
  );

  if (editor && sheetEditors.sheet) {
    const Editor = sheetEditors.sheet;
    return (
      <Editor
        editData={editor.editData}
        isEditMode={Boolean(editor.editData)}
        selectedKey={editor.folder}
        onConfirm={confirmEditor}
        setAddSheetVisible={() => setEditor(undefined)}
      />
    );
  }

  return (
    <>
      <ResourceLayout
        onRetry={resources.onRetry}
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
          actions: isSheet ? (
            sheetButtons
          ) : (
            <>
              {(canAdd || canDelete || canExport) && (
                <Button icon={<AppstoreOutlined />} onClick={() => setSelecting(!isSelecting)}>
                  {t(isSelecting ? 'pages/dataApplication:quxiaoduoxuan' : 'pages/dataApplication:piliangguanli')}
                </Button>
              )}
              {folderButtons}
            </>
          ),
        }}
      >
        {isSheet ? (
          <SheetView
            sheet={sheet}
            hasFailed={detail.hasFailed}
            canEdit={canEdit}
            canPreview={may(f_datasheet_preview)}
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
      <DataTemplate open={importing === 'templates'} {...importProps(importSheetTemplates)} />
      <DataFileImport open={importing === 'files'} {...importProps(importSheetFiles)} />
    </>
  );
}
