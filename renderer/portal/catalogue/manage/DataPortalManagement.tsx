/*
 * Shows the catalogue as a tree beside an editor and lets people add, rename, move and delete
 * nodes as far as their permissions go. Home pages and folders come from two requests and are held
 * in separate states, then joined into one list for moving and ticking. The selected node decides
 * what stands on the right and which folder new entries go into. Ticks are kept apart from the
 * selection and feed the batch bar. After a change the tree is loaded anew through refreshAll.
 */
import { DeleteOutlined, PlusOutlined } from '@ant-design/icons';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  batchDeleteFolder,
  batchDeletePortal,
  createFolder,
  createPortal,
  deleteFolder,
  deletePortal,
  getPortalFolderTree,
  getPortalHomepages,
  movePortalNode,
  updateFolder,
  updatePortal,
} from '../../../services/portal';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../shell/ui/form/FormModal';
import { BatchBar } from '../../../shell/ui/list/BatchBar';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import { ResourceLayout } from '../../../shell/ui/resource/ResourceLayout';
import {
  filterResources,
  findResource,
  isFolder,
  type NodeKey,
  pathToResource,
  type ResourceNode,
  ROOT_KEY,
} from '../../../shell/ui/resource/resourceNode';
import { TableOfContents } from '../../../shell/ui/resource/TableOfContents';
import { TreeSearch } from '../../../shell/ui/resource/TreeSearch';
import { useResourceActions } from '../../../shell/ui/resource/useResourceActions';
import { ResourceHeaderMeta, useResourceLeftActions } from '../../../shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../../shell/ui/resource/useResourceTreeState';
import { nodeIcon } from '../icons';
import { HOME_PAGES } from '../move';
import { catalogueTree, collectExpandedKeys, ENTRY_NODE, isEntry } from '../tree';
import { countEntries, toDelete } from './deletion';
import { entryFields, type FolderForm, folderFields } from './fields';
import { NodeEditor } from './NodeEditor';
import { usePublished } from './published';
import { type EntryForm, type EntryKind, entryOfForm, NEW_ENTRY } from './records';
import { useCatalogueMoves } from './useCatalogueMoves';
import './manage.css';

const { f_portal_add, f_portal_edit, f_portal_del } = PERMISSIONS.m_portal;

/**
 * The two top nodes are only places to hang things on: they can't be renamed, moved, ticked or
 * deleted, and show a table of contents instead of a form.
 */
const isRoot = ({ key }: ResourceNode) => key === ROOT_KEY || key === HOME_PAGES;
/**
 * Compared with false on purpose: an entry that came without these flags is not marked as hidden,
 * and one that shows on a single device isn't either.
 */
const isHidden = (node: ResourceNode) => isEntry(node) && node.pc_show === false && node.mobile_show === false;
/**
 * One shared array, so its identity stays the same from render to render.
 */
const NOTHING: NodeKey[] = [];

const NEW_FOLDER: FolderForm = { name: '', note: '', default_expand: true };
const ENTRY_KINDS: EntryKind[] = ['content', 'link', 'homepage'];

/** The catalogue of the portal: folders, entries and home pages, and where they stand. */
export default function DataPortalManagement() {
  const { t } = useTranslation(['pages/dataPortalManagement', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  const canAdd = hasFeature(f_portal_add);
  const canEdit = hasFeature(f_portal_edit);
  const canDelete = hasFeature(f_portal_del);
  const published = usePublished();
  const [homepages, setHomepages] = useState<ResourceNode[]>();
  const resources = useResourceTreeState({
    // Only the folder tree is returned to the shared tree state; the home pages are put aside in
    // their own state on the way. Both are set after both requests have succeeded, so one failure
    // replaces neither.
    async load() {
      const [pages, root] = await Promise.all([getPortalHomepages({ manage: 1 }), getPortalFolderTree({ manage: 1 })]);
      const tree = catalogueTree({ homepages: pages, root });
      setHomepages(tree.homepages);
      return tree.catalogue;
    },
    // The root of the home pages isn't part of the loaded tree, so its key has to be added by hand
    // for it to start open.
    openAtFirst: (root) => [HOME_PAGES, ...collectExpandedKeys([root])],
    rootTitle: t('shujumenhumulu'),
  });
  const { refreshAll, setExpandedKeys, setSelectedKeys } = resources;
  // Built here rather than loaded. Its children are undefined until the first load has ended.
  const pagesRoot = useMemo<ResourceNode>(
    () => ({ key: HOME_PAGES, title: t('shouye'), type: 'folder', children: homepages }),
    [homepages, t],
  );
  const whole = useMemo(() => [pagesRoot, ...resources.tree], [pagesRoot, resources.tree]);
  const [selectedKey = ROOT_KEY] = resources.selectedKeys;
  // Home pages are unknown to the shared tree state, so they are searched first. With nothing
  // selected the key is that of the root folder.
  const node = findResource([pagesRoot], selectedKey) ?? resources.selectedNode;

  // Returns the same array when the node is open already, so no key gets in twice.
  const expand = useCallback(
    (key: NodeKey) => setExpandedKeys((keys) => (keys.includes(key) ? keys : [...keys, key])),
    [setExpandedKeys],
  );
  // Dragging gets the whole catalogue, home pages included. It is locked during a search because
  // the narrowed tree can leave out neighbours of the place where something is dropped.
  const moves = useCatalogueMoves({
    ...{ tree: whole, expand, refresh: refreshAll },
    isLocked: !canEdit || resources.search.trim() !== '',
  });
  const actions = useResourceActions({
    resources,
    rename: (one, name) =>
      isFolder(one) ? updateFolder({ id: one.id!, params: { name } }) : updatePortal({ id: one.id!, params: { name } }),
    move: (one, folder) =>
      movePortalNode({
        ...{ node_type: isFolder(one) ? 'folder' : 'portal', node_id: one.id! },
        target_folder_id: folder,
        before: null,
      }),
    // Home pages can be renamed but get no other action from here, as they stand in no folder that
    // they could be moved out of or into.
    allows(action, one) {
      if (isRoot(one)) return false;
      return canEdit && (action === 'rename' || !findResource([pagesRoot], one.key));
    },
    // Deleting hangs on its own permission, so somebody may delete without being allowed to edit,
    // and the other way round.
    more: (one) =>
      !canDelete || isRoot(one)
        ? []
        : [
            {
              key: 'delete',
              label: t('common:shanchu'),
              icon: <DeleteOutlined />,
              danger: true,
              shortcut: 'Delete',
              onClick: (gone) => remove(gone),
            },
          ],
  });

  // The question names the number of entries only for a folder that has some. A folder with two
  // entries and a subfolder with one more says 3; the subfolder itself isn't counted.
  function remove(gone: ResourceNode): void {
    showConfirm({
      title: t('querenshanchu_node', { name: gone.title }),
      content:
        isFolder(gone) && countEntries(gone) > 0 ? t('neirongyiqishanchu', { count: countEntries(gone) }) : undefined,
      okText: t('querenshanchu'),
      type: 'error',
      async onOk() {
        // The second handler swallows a failure, so the refresh below runs either way and the tree
        // shows what the server really holds.
        await (isFolder(gone) ? deleteFolder : deletePortal)(gone.id!).then(
          () => message.success(t('common:shanchuchenggong')),
          () => {}, // the user has been told
        );
        // The selected node may be the deleted one or lie in it, so the selection is dropped too.
        await refreshAll({ clearSelection: true });
      },
    });
  }

  const [ticked, setTicked] = useState(NOTHING);
  // Worked out again whenever the tree changes, so a ticked node that has disappeared is no longer
  // sent for deletion.
  const gone = useMemo(() => toDelete(whole, ticked), [whole, ticked]);
  function removeTicked(): void {
    // Taken when the dialog opens: what is deleted is what the question has counted, even if the
    // ticks change meanwhile.
    const { folders, entries, count } = gone;
    showConfirm({
      title: t('tishi'),
      content: t('shanchutishi', { folders: folders.length, count }),
      okText: t('querenshanchu'),
      type: 'error',
      async onOk() {
        try {
          // One after the other: if deleting the folders fails, the entries aren't tried. The
          // ticks are cleared only after both succeeded, so they remain for another attempt.
          if (folders.length > 0) await batchDeleteFolder({ ids: folders });
          if (entries.length > 0) await batchDeletePortal({ ids: entries });
          message.success(t('common:shanchuchenggong'));
          setTicked(NOTHING);
        } catch (error) {
          console.error('批量删除失败:', error); // the user has been told
        }
        // Also runs after a failure, since the folders may be gone although the entries are not.
        await refreshAll({ clearSelection: true });
      },
    });
  }

  /** The folder in which the selected node stands, or which it is; home pages are in none. */
  const folder = node && pathToResource(resources.tree, node.key).findLast(isFolder);
  // With a home page or its root selected there is no folder, so new things go into the root
  // folder.
  const folderId = (folder ?? resources.tree[0])?.id;
  const folderDialog = useBasicModal({
    async onOk(values: FolderForm) {
      await createFolder({ ...values, name: values.name.trim(), parent: folderId });
      // Opens the folder that received the new one, or it would be added out of sight.
      if (folder) expand(folder.key);
      await refreshAll();
    },
  });
  // Chosen in the menu before the dialog shows. The dialog's title and fields and the conversion
  // of its values all depend on it.
  const [kind, setKind] = useState<EntryKind>('content');
  const entryDialog = useBasicModal({
    async onOk(form: EntryForm) {
      const entry = entryOfForm(form, kind, published.records);
      // A home page is sent without a folder; content and links get the folder of the selection.
      await createPortal(kind === 'homepage' ? entry : { ...entry, folder: folderId });
      message.success(t('tianjiachenggong'));
      // The place to open follows the same split: the root of the home pages, the selected folder,
      // or the root folder if none is selected.
      expand(kind === 'homepage' ? HOME_PAGES : (folder?.key ?? ROOT_KEY));
      await refreshAll();
    },
  });
  const buttons = useResourceLeftActions({
    canAdd,
    onAddFolder: folderDialog.show,
    dropdownEntityLabel: t('tianjianeirong'),
    dropdownEntityIcon: <PlusOutlined />,
    dropdownEntityItems: ENTRY_KINDS.map((key) => ({
      key,
      label: t(`tianjia.${key}`),
      onClick() {
        setKind(key);
        entryDialog.show();
      },
    })),
  });

  const shownTree = useMemo(() => {
    // A moved tree, while there is one, takes the place of the loaded one. Otherwise the home
    // pages are filtered here, because the shared state that handles the search holds only the
    // folders.
    const tree = moves.moved ?? [...filterResources([pagesRoot], resources.search), ...resources.treeProps.treeData];
    return canDelete ? withTicks(tree, new Set(ticked)) : [...tree];
  }, [moves.moved, pagesRoot, resources.search, resources.treeProps.treeData, canDelete, ticked]);

  return (
    <>
      <ResourceLayout
        onRetry={resources.onRetry}
        leftHeader={<TreeSearch placeholder={t('sousuo')} onSearch={resources.setSearch} />}
        leftActions={buttons.length > 0 && buttons}
        tree={
          <CommonTree
            {...resources.treeProps}
            {...actions.treeProps}
            treeData={shownTree}
            selectedKeys={node ? [node.key] : NOTHING}
            drag={moves.drag}
            treeProps={
              canDelete
                ? {
                    checkable: true,
                    checkStrictly: true,
                    checkedKeys: shownTicks(whole, ticked),
                    // The list of keys that the tree offers is ignored: it also has the nodes that
                    // merely show as ticked inside a ticked folder. Only the node that was clicked
                    // is added or taken out.
                    onCheck: (_keys, { node: one, checked }) =>
                      setTicked((keys) => (checked ? [...keys, one.key] : keys.filter((key) => key !== one.key))),
                  }
                : undefined
            }
            iconOf={(one) => (
              <>
                {one.key === HOME_PAGES ? nodeIcon({ ...one, key: ROOT_KEY }) : nodeIcon(one)}
                {isHidden(one) && <StatusTag>{t('yincang')}</StatusTag>}
              </>
            )}
            emptyText={t('meiyouzhaodao')}
          />
        }
        header={{
          icon: node && nodeIcon(node),
          title: node?.title,
          meta: node && isFolder(node) ? <ResourceHeaderMeta node={node} /> : undefined,
        }}
      >
        {node && !isRoot(node) && <NodeEditor key={node.key} {...{ node, published, canEdit }} onSaved={refreshAll} />}
        {node && isRoot(node) && (
          <TableOfContents nodeType={ENTRY_NODE} iconOf={nodeIcon} onItemClick={({ key }) => setSelectedKeys([key])}>
            {node.children}
          </TableOfContents>
        )}
      </ResourceLayout>
      {actions.dialogs}
      <BatchBar
        actions={[
          { key: 'delete', label: t('common:shanchu'), icon: <DeleteOutlined />, danger: true, onClick: removeTicked },
        ]}
        context={{
          selectedRowKeys: ticked,
          selectedRows: ticked.flatMap((key) => findResource(whole, key) ?? []),
          clearSelection: () => setTicked(NOTHING),
          refresh: refreshAll,
        }}
      />
      <FormModal<FolderForm>
        title={t('tianjiajiaowenjianmulu')}
        width={600}
        fields={folderFields(t)}
        formData={NEW_FOLDER}
        {...folderDialog.modalProps}
      />
      <FormModal<EntryForm>
        title={t(`tianjiabiaoti.${kind}`)}
        width={600}
        fields={entryFields(t, { kind, published })}
        formData={NEW_ENTRY}
        {...entryDialog.modalProps}
      />
    </>
  );
}

/** What lies in a ticked folder goes with it, and can't be kept by itself. */
function withTicks(nodes: readonly ResourceNode[], ticked: ReadonlySet<NodeKey>, isInside = false): ResourceNode[] {
  // The folder itself keeps a working box, since only its children are told that they are inside.
  // So unticking the folder is the way to free what lies in it.
  return nodes.map((node) => ({
    ...node,
    checkable: !isRoot(node),
    disableCheckbox: isInside,
    children: node.children && withTicks(node.children, ticked, isInside || ticked.has(node.key)),
  }));
}

/**
 * Boxes are strict, so a ticked folder doesn't tick its content by itself. If folder A holds
 * entries 1 and 2 and only A is ticked, this gives A, 1 and 2 for display, while the stored ticks
 * remain just A.
 */
function shownTicks(tree: readonly ResourceNode[], ticked: readonly NodeKey[]): NodeKey[] {
  const below = ({ key, children = [] }: ResourceNode): NodeKey[] => [key, ...children.flatMap(below)];
  return ticked.flatMap((key) => {
    const node = findResource(tree, key);
    // A tick whose node is gone shows nowhere.
    return node ? below(node) : [];
  });
}
