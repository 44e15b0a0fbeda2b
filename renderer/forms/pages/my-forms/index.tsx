/*
 * Shows the user's tree of forms and folders, with the contents of the selected folder or the
 * records of the selected form. The selected node decides which saved form is loaded; its config
 * goes to the records and into the note for publishing. Changes to the tree run through the
 * resource actions, which pick the folder or the form service by the kind of node. Designing
 * happens at another address, so form and tree are loaded again when the window gets the focus
 * back or a form is reported as designed. The table is replaced only if the loaded form differs.
 */
import { FormOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import isEqual from 'lodash/isEqual';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { openAddress } from '../../../platform/openAddress';
import { PublishButtons } from '../../../portal';
import {
  addTreeNode,
  copyForm,
  deleteForm,
  deleteTreeNode,
  getForm,
  getFormTree,
  moveForm,
  moveTreeNode,
  setForm,
  updateForm,
  updateTreeNode,
} from '../../../services/form';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { listText } from '../../../shell/core/translations';
import { AssetViewSwitch } from '../../../shell/ui/assets/AssetViewSwitch';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { hasUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { usePersistentAssetView } from '../../../shell/ui/list/usePersistentAssetView';
import { CommonTree } from '../../../shell/ui/resource/CommonTree';
import { FolderTable } from '../../../shell/ui/resource/FolderTable';
import { breadcrumbOf } from '../../../shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../../shell/ui/resource/ResourceLayout';
import { isFolder, type ResourceNode, ROOT_KEY } from '../../../shell/ui/resource/resourceNode';
import { sortTree } from '../../../shell/ui/resource/sortTree';
import { TableOfContents } from '../../../shell/ui/resource/TableOfContents';
import { TreeSearch } from '../../../shell/ui/resource/TreeSearch';
import { toResourceTree } from '../../../shell/ui/resource/toResourceTree';
import { useResourceActions } from '../../../shell/ui/resource/useResourceActions';
import {
  makeStandardNodeIcon,
  ResourceHeaderMeta,
  useResourceLeftActions,
} from '../../../shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../../shell/ui/resource/useResourceTreeState';
import { fieldsClosedToVisitors } from '../../data/linkedForm';
import { onFormDesigned } from '../../designed';
import { newFormName } from '../../formName';
import { FormDataAiLayout } from './FormDataAiLayout';
import { FORM_NODE, filterGroups, formColumns, holdsPublished, isWantedNode, NO_FILTER } from './tree';

const iconOf = makeStandardNodeIcon(() => <FormOutlined />);
const { f_form_add, f_form_edit, f_form_del, f_form_share, f_form_publish } = PERMISSIONS.m_form;

/**
 * The key stands in for a node without an id, so the service calls below get one value for folders
 * and forms alike.
 */
const idOf = ({ id, key }: ResourceNode) => id ?? key;

/**
 * Both parts are encoded: a title such as 'A&B' becomes 'A%26B' and doesn't end its parameter
 * early.
 */
const designerOf = (id: string | number, title: string) =>
  `/schema/${encodeURIComponent(id)}?title=${encodeURIComponent(title)}`;

/** The user's forms in their folders, and the records of the selected one. */
export default function MyForm() {
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const message = useMessage();
  const { hasFeature } = useFeaturePermission();
  const [canAdd, canEdit, canDelete] = [f_form_add, f_form_edit, f_form_del].map((feature) => hasFeature(feature));
  const [filter, setFilter] = useState(NO_FILTER);
  // The filter's test is memoised and changes its identity only with the filter; the search text
  // comes to it as an argument.
  const resources = useResourceTreeState({
    load: async () =>
      toResourceTree(await getFormTree(), {
        entities: 'forms',
        type: FORM_NODE,
        newestFirst: true,
        // The status is copied onto the node because the publish buttons, the check before
        // deletion and the column of the folder table read it there, not from the loaded form.
        fieldsOf: ({ publish_status, clone_choices }) => ({ publish_status, clone_choices, reportType: FORM_NODE }),
      }),
    rootTitle: t('page.all'),
    isWanted: useCallback((node: ResourceNode, search: string) => isWantedNode(node, search, filter), [filter]),
  });
  const { selectedNode: node, refreshAll, setSelectedKeys } = resources;
  const isForm = node !== undefined && !isFolder(node);
  // A folder gives no id here, since getForm is for forms.
  const form = useLoaded(isForm ? idOf(node) : undefined, (id) => getForm(id));

  // Until the form has loaded there is no config to go by. With no closed fields the note stays
  // undefined, and otherwise it lists them for the publish buttons.
  const closed = fieldsClosedToVisitors(form.value?.config);
  const linkNote = closed.length > 0 ? t('linked.closed', { fields: listText(closed) }) : undefined;

  // What the designer has saved shows whenever the user comes back from it; it may stay open beside this window.
  const [refreshToken, setRefreshToken] = useState(0);
  // A ref, as nothing on screen depends on it. Once a design was opened from here it stays true,
  // so later returns to the window load again too.
  const hasDesigned = useRef(false);
  const { value: saved, reload } = form;
  // The form that the next loaded one is compared with. It must not follow the value at each
  // render, or the effect below would find no difference.
  const shown = useRef(saved);
  useEffect(() => {
    // A fresh table would lose what is being typed: the next time will do.
    if (!saved || hasUnsavedChanges()) return;
    // This moves on only past the check above. If config B arrives in place of A while something
    // is being typed, A stays here, and the next load that sets a value still finds A against B
    // and makes the fresh table.
    const before = shown.current;
    shown.current = saved;
    // Another id means that another form was selected, whose layout is mounted anew by its own
    // key; the first load has nothing before it and ends here too. A reload brings new objects
    // even if nothing was saved, hence the deep comparison: without it each return to the window
    // would throw the table away.
    if (before?.id !== saved.id || (before.name === saved.name && isEqual(before.config, saved.config))) return;
    setRefreshToken((count) => count + 1);
  }, [saved]);
  useEffect(() => {
    // Both are needed: the form carries the config that the table depends on, the tree its titles
    // and folders.
    const look = () => {
      void reload();
      void refreshAll();
    };
    // Without this condition each focus would load form and tree, even if no designer was opened
    // from here.
    const lookAfterDesign = () => hasDesigned.current && look();
    window.addEventListener('focus', lookAfterDesign);
    // A designer that another page has opened tells it too.
    const end = onFormDesigned(look);
    // Both listeners go together, or a replaced look would still run with the reload and
    // refreshAll of an earlier render.
    return () => {
      window.removeEventListener('focus', lookAfterDesign);
      end();
    };
  }, [reload, refreshAll]);

  function design(id: string | number, title: string): void {
    // Set before the address opens, so that the focus coming back finds it.
    hasDesigned.current = true;
    openAddress(designerOf(id, title));
  }

  async function create(): Promise<void> {
    // A new form needs a folder to lie in; with a form or nothing selected this does nothing.
    if (!node || !isFolder(node)) return;
    const name = newFormName();
    try {
      const created = await setForm({ name, folder: idOf(node) });
      // The designer opens before the tree is read again, so it needn't wait for that. An answer
      // without an id opens none.
      if (created.id !== undefined) design(created.id, name);
      // Awaited, so that the tree has been read again by the time success is told.
      await refreshAll();
      message.success(t('common:chuangjianchenggong'));
    } catch (failure) {
      console.error('创建失败:', failure);
    }
  }

  const actions = useResourceActions({
    resources,
    addFolder: (name, parent) => addTreeNode({ name, parent }),
    rename: async (one, name) => {
      await (isFolder(one) ? updateTreeNode : updateForm)({ id: idOf(one), params: { name } });
      // The name given to the assistant panel comes from the loaded form, not from the node.
      // Renaming the selected one therefore loads it again, and the effect above sees the other
      // name and raises the token.
      if (one.key === node?.key) await reload();
    },
    move: (one, folder) =>
      isFolder(one) ? moveTreeNode(idOf(one), { parent: folder }) : moveForm(idOf(one), { folder }),
    copy: (one, as) => copyForm(idOf(one), as),
    hasRecycleBin: true,
    remove: (one) => (isFolder(one) ? deleteTreeNode : deleteForm)({ id: idOf(one) }),
    // A text is the reason for keeping the node, undefined means that there is none. The check
    // goes down through all children, so a published form two folders deep keeps the outer folder
    // as well.
    whyKept: (one) => (holdsPublished(one) ? t(isFolder(one) ? 'page.folderPublished' : 'page.published') : undefined),
    // Copying counts as adding, moving as editing. An action that isn't in the map is refused.
    allows: (action) =>
      ({ addFolder: canAdd, copy: canAdd, rename: canEdit, move: canEdit, remove: canDelete })[action] ?? false,
    more: (one) =>
      isFolder(one) || !canEdit
        ? []
        : [
            {
              key: 'design',
              label: t('page.design'),
              icon: <FormOutlined />,
              onClick: (wanted) => design(idOf(wanted), wanted.title),
            },
          ],
  });
  const buttons = useResourceLeftActions({
    canAdd,
    isEntityView: isForm,
    onAddFolder: actions.addFolder,
    onAddEntity: () => void create(),
    addEntityLabel: t('page.new'),
    addEntityIcon: <PlusOutlined />,
  });
  // The choice applies to folders; a selected form shows its records whichever view is kept.
  const [view, setView] = usePersistentAssetView('my-form-view');
  const columns = useMemo(() => formColumns(t), [t]);
  const { treeProps } = resources;

  // The layout of the records is keyed by the node, so the assistant's intent and conversations of
  // one form don't pass to the next. The design button looks at the click count: the second click
  // of a double click has detail 2 and is dropped, while a press of a key gives 0 and passes.
  return (
    <>
      <ResourceLayout
        onRetry={resources.onRetry}
        isWide={isForm}
        leftHeader={
          <TreeSearch
            placeholder={t('page.search')}
            onSearch={resources.setSearch}
            filter={{
              label: t('page.filter.title'),
              groups: filterGroups(t),
              value: filter,
              usual: NO_FILTER,
              onChange: setFilter,
            }}
          />
        }
        leftActions={buttons.length > 0 && buttons}
        tree={
          <CommonTree
            {...treeProps}
            {...actions.treeProps}
            treeData={sortTree(treeProps.treeData, filter.order)}
            iconOf={iconOf}
            emptyText={t('page.nothing')}
          />
        }
        header={{
          breadcrumb: breadcrumbOf(resources),
          icon: isForm ? iconOf(node) : undefined,
          title: node?.title,
          meta: isForm ? undefined : <ResourceHeaderMeta node={node} />,
          actions: !isForm ? (
            <AssetViewSwitch value={view} onChange={setView} />
          ) : (
            <>
              <PublishButtons
                item={{ id: idOf(node), title: node.title, kind: 'form', linkNote }}
                publish_status={node.publish_status}
                canShare={hasFeature(f_form_share)}
                canPublish={hasFeature(f_form_publish)}
                onPublishStatus={(publish_status) => resources.patchNode(node.key, { publish_status })}
              />
              {canEdit && (
                <Button icon={<FormOutlined />} onClick={({ detail }) => detail < 2 && design(idOf(node), node.title)}>
                  {t('page.design')}
                </Button>
              )}
            </>
          ),
        }}
      >
        {isForm ? (
          <FormDataAiLayout
            key={node.key}
            selectedReportId={idOf(node)}
            tableData={form.value}
            formRefreshToken={refreshToken}
          />
        ) : view === 'table' ? (
          <FolderTable
            {...{ resources, columns, iconOf }}
            storageKey="my-form-list-visible-columns-v2"
            actionsOf={actions.actionsOf}
          />
        ) : (
          <TableOfContents
            {...actions.contentsProps}
            nodeType={FORM_NODE}
            iconOf={iconOf}
            onItemClick={({ key }) => setSelectedKeys([key ?? ROOT_KEY])}
          >
            {node?.children}
          </TableOfContents>
        )}
      </ResourceLayout>
      {actions.dialogs}
    </>
  );
}
