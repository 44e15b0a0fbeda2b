/*
 * Shows a tree of folders and knowledge bases next to the content of the selected node: a folder's
 * list, or a base with its own record loaded separately. The tree state is the shared centre:
 * single actions, the editor and batch work all call the server first and then have the tree read
 * again, rather than patching it locally. Batch mode is a second, independent choice of keys
 * beside the selected node. What a user may do depends on the scope and on feature permissions,
 * and decides which buttons appear.
 */
import { AppstoreOutlined, DeleteOutlined, FolderAddOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import pick from 'lodash/pick';
import { useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { agentApi } from '../../services/agent';
import type { KnowledgeBase, KnowledgeBaseValues } from '../../services/agent/knowledge';
import { quietAgentApi } from '../../services/agent/quietApi';
import { useFeaturePermission } from '../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../shell/core/permissions';
import { listText } from '../../shell/core/translations';
import { showConfirm } from '../../shell/ui/dialog/showConfirm';
import { useBasicModal } from '../../shell/ui/dialog/useBasicModal';
import { useMessage } from '../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';
import { SvgMoveToIcon } from '../../shell/ui/icons';
import { type BatchAction, BatchBar } from '../../shell/ui/list/BatchBar';
import { CommonTree } from '../../shell/ui/resource/CommonTree';
import { MoveTo, type MoveToHandle } from '../../shell/ui/resource/MoveTo';
import { breadcrumbOf } from '../../shell/ui/resource/ResourceBreadcrumb';
import { ResourceLayout } from '../../shell/ui/resource/ResourceLayout';
import { findResource, isFolder, type NodeKey, type ResourceNode } from '../../shell/ui/resource/resourceNode';
import { TableOfContents } from '../../shell/ui/resource/TableOfContents';
import { TreeSearch } from '../../shell/ui/resource/TreeSearch';
import { useResourceActions } from '../../shell/ui/resource/useResourceActions';
import { makeStandardNodeIcon, ResourceHeaderMeta } from '../../shell/ui/resource/useResourceLeftActions';
import { useResourceTreeState } from '../../shell/ui/resource/useResourceTreeState';
import { saveChanges } from '../../shell/ui/saving/saveChanges';
import { useTold } from '../parts/useTold';
import { BaseEditor } from './BaseEditor';
import { BaseView } from './BaseView';
import { BASE, removeNodes, serverIdOf, toKnowledgeTree, topmost } from './tree/knowledgeTree';
import { BaseIcon } from './tree/presets';
import './knowledge.css';

const { f_ai_knowledge_add, f_ai_knowledge_edit, f_ai_knowledge_delete, f_ai_knowledge_upload } =
  PERMISSIONS.m_ai_knowledge;

/**
 * A node without an id falls back to its key, so each node yields one entry.
 */
const idsOf = (nodes: readonly ResourceNode[]) => nodes.map(({ id, key }) => id ?? key);
const iconOf = makeStandardNodeIcon(({ icon, color }) => <BaseIcon icon={icon} color={color} />);

/** Knowledge bases in their folders, and the chosen one with its documents. */
export function KnowledgeBaseWorkspace({ scope }: { scope: 'org' | 'user' }) {
  const { t } = useTranslation(['pages/knowledgeBase', 'common', 'pages/dataApplication', 'components/resource']);
  const message = useMessage();
  const told = useTold();
  const { hasFeature } = useFeaturePermission();
  // With their own knowledge users may do as they like.
  const may = (feature: string) => scope === 'user' || hasFeature(feature);
  // In the user scope all three are true without asking for a permission; the upload right is
  // worked out further down, where BaseView gets it.
  const [canAdd, canEdit, canDelete] = [may(f_ai_knowledge_add), may(f_ai_knowledge_edit), may(f_ai_knowledge_delete)];

  // The server's answer is turned into tree nodes right here, so the code below deals with
  // ResourceNode and not with the server's records.
  const resources = useResourceTreeState({
    load: async () => toKnowledgeTree(await agentApi.getKnowledgeBaseTree({ scope })),
    rootTitle: t(scope === 'org' ? 'enterpriseKnowledgeBase' : 'wodezhishiku'),
  });
  const { selectedNode, tree, refreshAll, setSelectedKeys } = resources;
  // False also when nothing is selected, in which case the page shows the folder side.
  const isBase = selectedNode !== undefined && !isFolder(selectedNode);
  // The base's full record comes from a request of its own. For a folder the key is undefined, as
  // there is no base to read.
  const detail = useLoaded(isBase ? selectedNode.id : undefined, (id) => agentApi.getKnowledgeBase(id));
  // Three states in one value: undefined means no batch mode, an empty list means batch mode with
  // nothing chosen yet, and otherwise it holds the checked keys. Setting [] therefore clears the
  // choice but leaves the checkboxes.
  const [chosenKeys, setChosenKeys] = useState<NodeKey[]>();
  const isSelecting = chosenKeys !== undefined;
  // The record in the editor; undefined means that a new base is being made. onOk below decides by
  // it between creating and updating.
  const [edited, setEdited] = useState<KnowledgeBase>();

  // Saves first, then reads tree and record again, then selects a new base. Each step needs the
  // one before: a new base has no node to select until the tree has been read.
  const editor = useBasicModal({
    async onOk(values: KnowledgeBaseValues) {
      // A new base goes into the selected folder; with no folder selected, serverIdOf gets
      // undefined.
      const folder = serverIdOf(selectedNode && isFolder(selectedNode) ? selectedNode.id : undefined);
      // Lives outside the callback because the steps after told() need the record and not just the
      // outcome.
      let saved: KnowledgeBase | undefined;
      await told(
        async () => {
          // Goes through the quiet API, as told() already has the messages for success and
          // failure.
          if (!edited) saved = await quietAgentApi.createKnowledgeBase({ ...values, scope, folder });
          else {
            // Takes from a record just the keys the form delivered, so the old values, the new
            // ones and those read again have the same shape and can be compared.
            const partsOf = (base: KnowledgeBase) => pick(base, Object.keys(values)) as KnowledgeBaseValues;
            // Works from the record as it was when the editor opened, the form's values and a way
            // to read the server's present state. The names are translated labels for the fields,
            // so an added form field wants an entry here too.
            const kept = await saveChanges({
              record: `knowledge base ${edited.id}`,
              known: partsOf(edited),
              value: values,
              read: () => quietAgentApi.getKnowledgeBase(edited.id),
              partsOf,
              // Sends the changes it is given, not the whole form.
              write: (changes) => quietAgentApi.updateKnowledgeBase(edited.id, changes),
              nameOf: {
                name: t('fields.name'),
                description: t('fields.description'),
                icon: t('tubiao'),
                color: t('tubiaoyanse'),
                enabled: t('fields.enabled'),
                vision_enabled: t('fields.vision'),
                vision_strategy: t('fields.visionStrategy'),
                vision_model: t('fields.visionModel'),
              },
            });
            // When nothing was kept, saved gets no record, and the steps after told() are skipped.
            saved = kept && edited;
          }
          return saved !== undefined;
        },
        { success: t('common:baocunchenggong'), failure: t('common:caozuoshibai') },
      );
      // Without a saved record it stops here: neither tree nor selection is touched.
      if (!saved) return false;
      // The two reads don't depend on each other and run side by side. The record is read too
      // because the header shows its description and icon.
      await Promise.all([refreshAll(), detail.reload()]);
      // Node keys are strings, so the id is converted. After an edit the selection stays where it
      // is.
      if (!edited) setSelectedKeys([String(saved.id)]);
      return true;
    },
  });
  // The base is set before the dialog is shown, so the editor opens with the right values; called
  // without one it clears the previous base and starts a new one.
  const openEditor = (base?: KnowledgeBase) => {
    setEdited(base);
    editor.show();
  };

  // Maps the general tree actions to the server's calls. Folders and bases have separate
  // endpoints, so rename, move and remove each ask isFolder first.
  const actions = useResourceActions({
    resources,
    addFolder: (name, parent) => agentApi.createKnowledgeBaseFolder({ name, parent: serverIdOf(parent), scope }),
    rename: async (node, name) => {
      // Returns early for a folder, since the loaded detail belongs to a base and needs no new
      // read.
      if (isFolder(node)) return agentApi.updateKnowledgeBaseFolder(node.id ?? '', { name });
      await agentApi.updateKnowledgeBase(node.id ?? '', { name });
      await detail.reload();
    },
    // Uses the batch endpoints with a list of one. The chosen function is called apart from
    // agentApi, so these two must not rely on "this".
    move: (node, folder) =>
      (isFolder(node) ? agentApi.moveKnowledgeBaseFolders : agentApi.moveKnowledgeBases)(
        [node.id ?? ''],
        serverIdOf(folder),
      ),
    remove: (node) =>
      isFolder(node) ? agentApi.deleteKnowledgeBaseFolder(node.id ?? '') : agentApi.deleteKnowledgeBase(node.id ?? ''),
    // Looks the action up in a table of rights; copying is switched off for everybody.
    allows: (action) => ({ addFolder: canAdd, copy: false, rename: canEdit, move: canEdit, remove: canDelete })[action],
  });

  // Turns the checked keys into nodes for the batch bar. A key that is no longer in the tree is
  // dropped, because flatMap flattens the empty list away.
  const chosen = useMemo(() => (chosenKeys ?? []).flatMap((key) => findResource(tree, key) ?? []), [chosenKeys, tree]);
  /** What is chosen, without what goes along in a chosen folder. */
  const nodes = useMemo(() => topmost(tree, chosenKeys ?? []), [tree, chosenKeys]);
  // Built from the reduced list: with a folder and a base inside it both checked, the folder's id
  // alone is sent, and the base goes along with it.
  const folderIds = idsOf(nodes.filter(isFolder));
  const moveDialog = useRef<MoveToHandle>(null);
  // Folders go first, then bases, each in one request and only if there are some. If the folders
  // fail, the bases are not tried, the success message does not appear and the checked keys stay,
  // so the user can try again.
  async function moveChosen(target: NodeKey): Promise<void> {
    const baseIds = idsOf(nodes.filter((node) => !isFolder(node)));
    // The dialog returns a tree key, while the server wants its own id, so the target is looked up
    // in the tree first.
    const folder = serverIdOf(findResource(tree, target)?.id);
    try {
      if (folderIds.length) await agentApi.moveKnowledgeBaseFolders(folderIds, folder);
      if (baseIds.length) await agentApi.moveKnowledgeBases(baseIds, folder);
      setChosenKeys([]);
      message.success(t('components/resource:yidongchenggong'));
    } finally {
      await refreshAll(); // some may have moved also after a failure
    }
  }
  // Both actions work on the reduced nodes from above and not on the rows the bar hands over, so a
  // thing inside a chosen folder is not moved or deleted twice.
  const folderBatchActions: BatchAction<ResourceNode>[] = [
    {
      key: 'move',
      label: t('components/resource:yidongdao'),
      icon: <SvgMoveToIcon width={14} height={14} />,
      hidden: () => !canEdit,
      // The ids name just the folders, while the count covers bases as well: for one folder and
      // two bases there is one id and a count of 3. The move itself is done later by moveChosen,
      // once a target is picked.
      onClick: () =>
        moveDialog.current?.open({
          ...{ mode: 'batch', type: 'folder', ids: folderIds, count: nodes.length },
          treeData: tree,
        }),
    },
    {
      key: 'delete',
      label: t('common:shanchu'),
      icon: <DeleteOutlined />,
      danger: true,
      hidden: () => !canDelete,
      onClick: () =>
        showConfirm({
          title: t('common:querenshanchu'),
          content: t(folderIds.length ? 'deleteFolderHint' : 'deleteBasesHint', { count: nodes.length }),
          okText: t('common:shanchu'),
          type: 'error',
          // removeNodes returns the nodes that could not be deleted, so a partial failure is a
          // normal result here. The choice is cleared and the tree read again in either case, and
          // after that the message names what is left or reports success.
          async onOk() {
            // The two delete functions are passed on bare, without their object, and so must work
            // without "this".
            const left = await removeNodes(nodes, {
              removeFolder: quietAgentApi.deleteKnowledgeBaseFolder,
              removeBase: quietAgentApi.deleteKnowledgeBase,
            });
            setChosenKeys([]);
            await refreshAll();
            if (left.length) message.error(t('notDeleted', { names: listText(left.map(({ title }) => title)) }));
            else message.success(t('common:shanchuchenggong'));
          },
        }),
    },
  ];

  return (
    <>
      <ResourceLayout
        onRetry={resources.onRetry}
        leftHeader={<TreeSearch placeholder={t('common:sousuo')} onSearch={resources.setSearch} />}
        tree={
          <CommonTree
            {...resources.treeProps}
            {...actions.treeProps}
            iconOf={iconOf}
            emptyText={t('nothingFound')}
            treeProps={
              isSelecting
                ? {
                    checkable: true,
                    checkStrictly: true,
                    checkedKeys: chosenKeys,
                    // antd passes a plain array of keys, or with checkStrictly an object that
                    // holds them under "checked"; both forms are accepted.
                    onCheck: (checked) =>
                      setChosenKeys((Array.isArray(checked) ? checked : checked.checked) as NodeKey[]),
                  }
                : undefined
            }
          />
        }
        header={{
          breadcrumb: breadcrumbOf(resources),
          icon: isBase ? <BaseIcon icon={detail.value?.icon} color={detail.value?.color} /> : undefined,
          title: selectedNode?.title,
          meta: isBase ? detail.value?.description : <ResourceHeaderMeta node={selectedNode} />,
          actions: isBase ? (
            canEdit && (
              <Button disabled={!detail.value} onClick={() => openEditor(detail.value)}>
                {t('common:bianji')}
              </Button>
            )
          ) : (
            <>
              {(canDelete || canEdit) && (
                <Button icon={<AppstoreOutlined />} onClick={() => setChosenKeys(isSelecting ? undefined : [])}>
                  {t(isSelecting ? 'pages/dataApplication:quxiaoduoxuan' : 'pages/dataApplication:piliangguanli')}
                </Button>
              )}
              {canAdd && (
                <>
                  <Button icon={<FolderAddOutlined />} onClick={actions.addFolder}>
                    {t('pages/dataApplication:xinjianwenjianjia')}
                  </Button>
                  <Button type="primary" icon={<PlusOutlined />} onClick={() => openEditor()}>
                    {t('newBase')}
                  </Button>
                </>
              )}
            </>
          ),
        }}
      >
        {isBase ? (
          <BaseView
            key={selectedNode.key}
            kbId={selectedNode.id ?? selectedNode.key}
            kbDetail={detail.value}
            hasFailed={detail.hasFailed}
            canEdit={canEdit}
            canUpload={may(f_ai_knowledge_upload)}
            canDelete={canDelete}
            onRefresh={() => void detail.reload()}
          />
        ) : (
          <TableOfContents
            {...actions.contentsProps}
            nodeType={BASE}
            iconOf={iconOf}
            onItemClick={({ key }) => setSelectedKeys([key])}
          >
            {selectedNode?.children}
          </TableOfContents>
        )}
      </ResourceLayout>
      {isSelecting && (
        <BatchBar
          actions={folderBatchActions}
          context={{
            selectedRows: chosen,
            selectedRowKeys: chosen.map(({ key }) => key),
            // Empties the choice but stays in batch mode; the button in the header sets undefined
            // and so ends it.
            clearSelection: () => setChosenKeys([]),
            refresh: refreshAll,
          }}
        />
      )}
      {actions.dialogs}
      <MoveTo ref={moveDialog} onMoveSuccess={(_chosen, target) => moveChosen(target)} />
      <BaseEditor base={edited} {...editor.modalProps} />
    </>
  );
}
