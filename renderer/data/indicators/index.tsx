/*
 * Shows the indicators as a tree of folders and, beside it, either the details of the chosen
 * indicator or the list of the chosen folder. The loaded tree feeds the rest: the names for
 * references, the notes on who uses an indicator and the folder for new ones are all taken from
 * it. After a save, an import or a delete in the list, refreshAll makes both the list and the tree
 * read again. Two states, editing and importing, decide which dialog is open.
 */
import { DownOutlined, FolderAddOutlined, LineChartOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../contracts/widget';
import {
  type CaliberFolder,
  type CaliberItem,
  createCaliberFolder,
  deleteCaliberFolder,
  deleteCaliberItem,
  getCaliberFolders,
  updateCaliberFolder,
} from '../../services/caliber';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import { listText } from '../../shell/core/translations';
import { ChoiceMenu } from '../../shell/ui/menu/ChoiceMenu';
import { CommonTree } from '../../shell/ui/resource/CommonTree';
import { breadcrumbOf } from '../../shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../shell/ui/resource/ResourceLayout';
import { indexResources, isFolder } from '../../shell/ui/resource/resourceNode';
import { TreeSearch } from '../../shell/ui/resource/TreeSearch';
import { toResourceTree } from '../../shell/ui/resource/toResourceTree';
import { useResourceActions } from '../../shell/ui/resource/useResourceActions';
import { makeStandardNodeIcon } from '../../shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../shell/ui/resource/useResourceTreeState';
import { DetailList } from '../parts/DetailList';
import { CaliberImport } from './CaliberImport';
import { CaliberTemplateLibrary } from './CaliberTemplateLibrary';
import { VectorStatus } from './columns';
import { Definition, IndicatorNames } from './Definition';
import { EditDialog, type Editing } from './EditDialog';
import { IndicatorList } from './IndicatorList';
import { tableNames } from './record';
import { usersOf } from './references';

const { f_caliber_add, f_caliber_edit, f_caliber_del } = PERMISSIONS.m_caliber;
const iconOf = makeStandardNodeIcon(() => <LineChartOutlined />);

/** The tree of folders with their indicators. */
export const formatTreeData = (root: CaliberFolder) =>
  toResourceTree(root, {
    entities: 'caliber_items',
    type: 'caliber',
    // The whole record travels in the node as raw; the details, the edit button and the delete
    // note read it from there without another request.
    fieldsOf: (raw: CaliberItem) => ({ title: raw.indicator_name, raw }),
  });

/** What the organisation's indicators mean, in folders. */
export default function IndicatorCaliber() {
  const { t } = useTranslation(['caliber', 'common']);
  const { hasFeature } = useFeaturePermission();
  // The names on the left follow the order of the ids on the right, so change both together.
  const [canAdd, canEdit, canDelete] = [f_caliber_add, f_caliber_edit, f_caliber_del].map((id) => hasFeature(id));
  const resources = useResourceTreeState({
    load: async () => formatTreeData(await getCaliberFolders()),
    rootTitle: t('all'),
  });
  const { tree, selectedNode, treeProps, reloadTree } = resources;
  const [editing, setEditing] = useState<Editing>();
  const [importing, setImporting] = useState<'templates' | 'files'>();
  const [version, setVersion] = useState(0);
  // The keys are strings because the ids parsed out of a definition are strings: an indicator with
  // id 7 is found under "7". Folders are left out, so that a folder's id cannot supply the name
  // for a reference.
  const names = useMemo(
    () =>
      new Map(
        [...indexResources(tree).values()].flatMap((node) =>
          node.type === 'caliber' ? [[String(node.id), node.title] as const] : [],
        ),
      ),
    [tree],
  );
  /** Deleting one leaves a gap in the definitions that name it. */
  const noteOn = useCallback(
    (id: Id) => {
      // Looks through the whole tree and not just the open folder, since a definition can refer to
      // an indicator in another folder.
      const all = [...indexResources(tree).values()].flatMap(({ type, raw }) =>
        type === 'caliber' ? (raw as CaliberItem) : [],
      );
      const users = usersOf(id, all);
      return users.length > 0 ? t('usedBy', { names: listText(users) }) : undefined;
    },
    [tree, t],
  );
  const refreshAll = useCallback(async () => {
    // Raised before the tree is awaited, so the list can start reading at once. The promise
    // settles with the tree.
    setVersion((count) => count + 1);
    await reloadTree();
  }, [reloadTree]);

  const actions = useResourceActions({
    resources,
    addFolder: (name, parent) => createCaliberFolder({ name, parent }),
    rename: (node, name) => updateCaliberFolder(node.id ?? node.key, { name }),
    async remove(node) {
      // Folders and indicators have separate endpoints, so the kind of node picks the call. If it
      // fails, the version below stays as it is and the list is not read again.
      await (isFolder(node) ? deleteCaliberFolder : deleteCaliberItem)(node.id ?? node.key);
      setVersion((count) => count + 1);
    },
    // References name indicators, so a folder gets no note, and neither does a node without an id.
    removeNote: (node) => (isFolder(node) || node.id === undefined ? undefined : noteOn(node.id)),
    allows: (action, node) =>
      ({ addFolder: canAdd, rename: canEdit && isFolder(node), remove: canDelete, copy: false, move: false })[action] ??
      false,
  });

  const item = selectedNode?.type === 'caliber' ? (selectedNode.raw as CaliberItem) : undefined;
  // For an indicator this is the last of the folders above it, otherwise the chosen node itself.
  // It is undefined while nothing is chosen, and then IndicatorList loads nothing.
  const folder = item ? resources.foldersAbove.at(-1)?.id : selectedNode?.id;
  // The list calls this for a click on a row too, which has no permission check of its own there.
  // Without the right to edit, the click does nothing.
  const edit = useCallback((one: CaliberItem) => canEdit && setEditing({ item: one }), [canEdit]);

  // Without the right to add this is false, which React draws as nothing.
  const newButtons = canAdd && (
    <>
      <Button icon={<FolderAddOutlined />} onClick={actions.addFolder}>
        {t('newFolder')}
      </Button>
      <ChoiceMenu
        menu={{
          items: [
            { key: 'new', label: t('newItem'), onClick: () => setEditing({ item: {}, folder }) },
            { key: 'templates', label: t('templates'), onClick: () => setImporting('templates') },
            { key: 'files', label: t('importFiles'), onClick: () => setImporting('files') },
          ],
        }}
      >
        <Button type="primary" icon={<PlusOutlined />}>
          {t('add')}
          <DownOutlined />
        </Button>
      </ChoiceMenu>
    </>
  );
  // Shared by the template library and the file import. Both work on the chosen folder, and
  // importing names one of them at a time, so closing either just clears it.
  const importProps = { tree, folder, onImported: refreshAll, onClose: () => setImporting(undefined) };

  return (
    <IndicatorNames value={names}>
      <ResourceLayout
        onRetry={resources.onRetry}
        leftHeader={<TreeSearch placeholder={t('searchTree')} onSearch={resources.setSearch} />}
        tree={<CommonTree {...treeProps} {...actions.treeProps} iconOf={iconOf} emptyText={t('none')} />}
        header={{
          breadcrumb: breadcrumbOf(resources),
          title: selectedNode?.title,
          actions: item
            ? canEdit && (
                <Button type="primary" onClick={() => edit(item)}>
                  {t('edit')}
                </Button>
              )
            : newButtons,
        }}
      >
        {item ? (
          <DetailList
            items={[
              { key: 'definition', label: t('definition'), value: <Definition text={item.definition} /> },
              { key: 'description', label: t('zhibishuoming'), value: item.description },
              { key: 'tables', label: t('tables'), value: tableNames(item.target_tables) },
              { key: 'aliases', label: t('aliases'), value: listText(item.aliases) },
              { key: 'status', label: t('status'), value: <VectorStatus item={item} t={t} /> },
            ]}
          />
        ) : (
          <IndicatorList folder={folder} version={version} onEdit={edit} noteOn={noteOn} onDeleted={refreshAll} />
        )}
      </ResourceLayout>
      {actions.dialogs}
      <EditDialog editing={editing} tree={tree} onSaved={refreshAll} onClose={() => setEditing(undefined)} />
      <CaliberTemplateLibrary
        open={importing === 'templates'}
        {...importProps}
        onUse={({ id: _id, ...template }) => {
          // The template's id has been taken off above, so the edit dialog gets an item without
          // one, as it does for a new indicator, and a save cannot be mistaken for a change to the
          // template. The library closes as the dialog opens.
          setImporting(undefined);
          setEditing({ item: template, folder });
        }}
      />
      <CaliberImport open={importing === 'files'} {...importProps} />
    </IndicatorNames>
  );
}
