import { CopyOutlined, DeleteOutlined, EditOutlined, FolderAddOutlined, MoreOutlined } from '@ant-design/icons';
import { type ReactNode, useCallback, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { remarksText } from '../../core/translations';
import { showDeleteConfirm } from '../dialog/showConfirm';
import { useMessage } from '../feedback/ContextHolderProvier';
import { SvgMoveToIcon } from '../icons';
import { saveName } from '../saving/saveName';
import { MoveTo, type MoveToHandle } from './MoveTo';
import {
  findResource,
  isFolder,
  type NodeAction,
  type NodeActionItem,
  pathToResource,
  type Renaming,
  type ResourceAction,
  type ResourceNode,
  ROOT_KEY,
} from './resourceNode';
import { folderKey } from './toResourceTree';
import type { ResourceTreeState } from './useResourceTreeState';

type Id = string | number;

const DOUBLE_CLICK_MS = 500;

/** The server calls of a page. What is absent, or not allowed for a node, has no entry in its menu. */
interface ResourceCalls {
  resources: ResourceTreeState;
  addFolder?(name: string, parent: Id): Promise<{ id?: Id } | undefined>;
  /** For folders and entities alike: `isFolder(node)` tells them apart, and `node.id` is the server's. */
  rename?(node: ResourceNode, name: string): Promise<unknown>;
  move?(node: ResourceNode, folder: Id): Promise<unknown>;
  /** Entities only. */
  copy?(node: ResourceNode, as: { name: string; folder: Id }): Promise<unknown>;
  remove?(node: ResourceNode): Promise<unknown>;
  /** What users should know before they delete it, such as what refers to it. */
  removeNote?(node: ResourceNode): string | undefined;
  /** What is deleted waits in the recycle bin, and users are told so. */
  hasRecycleBin?: boolean;
  allows?(action: ResourceAction, node: ResourceNode): boolean;
  /** Why a node can't be deleted now, such as a published one. */
  whyKept?(node: ResourceNode): string | undefined;
  /** Entries of the page's own, above the usual ones. */
  more?(node: ResourceNode): NodeActionItem[];
}

/**
 * What users can do with folders and entities everywhere: the menu of a node, renaming, moving, copying and deleting.
 *
 *   const actions = useResourceActions({ resources, rename, move, remove });
 *   <CommonTree {...resources.treeProps} {...actions.treeProps} />
 *   <TableOfContents {...actions.contentsProps} nodeType="form">{node.children}</TableOfContents>
 *   {actions.dialogs}
 */
export function useResourceActions(calls: ResourceCalls) {
  const { t } = useTranslation('components/resource');
  const message = useMessage();
  const moveDialog = useRef<MoveToHandle>(null);
  const latest = useRef(calls);
  useEffect(() => {
    latest.current = calls;
  });
  const lastAdded = useRef<{ at: number; key?: string }>({ at: -Infinity });

  const operations = useMemo(() => {
    const tree = () => latest.current.resources.tree;
    const idOf = (folder: ResourceNode | undefined) => folder?.id ?? folder?.key ?? ROOT_KEY;
    const folderOf = ({ key }: ResourceNode) => pathToResource(tree(), key).at(-2) ?? tree()[0];
    /** Reads the tree again after a failure too: who knows how far the server came. The HTTP client tells the user why. */
    const change = async <Answer,>(call: Promise<Answer> | undefined, options?: { clearSelection?: boolean }) => {
      const { refreshAll } = latest.current.resources;
      try {
        const answer = await call;
        await refreshAll(options);
        return answer;
      } catch (failure) {
        await refreshAll();
        throw failure;
      }
    };

    async function addFolder(parent?: ResourceNode): Promise<void> {
      const { resources, addFolder: add } = latest.current;
      const folder = parent ?? resources.selectedNode ?? tree()[0];
      if (!folder) return;
      // A double click wants one folder, however fast the server and slow the page is, and its second click has left the
      // name. What counts is when the user clicked.
      const clickedAt = window.event?.timeStamp ?? performance.now();
      if (clickedAt - lastAdded.current.at < DOUBLE_CLICK_MS) {
        return resources.setRenamingKey(lastAdded.current.key);
      }
      lastAdded.current = { at: Infinity };
      try {
        const added = await change(add?.(freeName(t('xinjianwenjianjia'), folder.children), idOf(folder)));
        const key = added?.id === undefined ? undefined : folderKey(added.id);
        lastAdded.current = { at: performance.now(), key };
        resources.setExpandedKeys((keys) => [...new Set([...keys, folder.key])]);
        resources.setRenamingKey(key);
      } catch {
        lastAdded.current = { at: -Infinity }; // the user has been told
      }
    }

    async function rename({ node, value, prevValue }: Renaming): Promise<void> {
      const { resources, rename: save } = latest.current;
      const name = value.trim();
      resources.setRenamingKey(undefined);
      if (!name || name === prevValue) return;
      resources.patchNode(node.key, { title: name });
      const renaming = saveName({
        ...{ before: prevValue, name },
        read: async () => findResource([await resources.readTree()], node.key)?.title,
        write: async () => save?.(node, name),
      });
      await change(renaming).catch(() => {}); // the tree has the old name again, or that of a colleague
    }

    async function copy(node: ResourceNode): Promise<void> {
      const folder = folderOf(node);
      const name = freeName(t('fuben', { name: node.title }), folder?.children);
      await change(latest.current.copy?.(node, { name, folder: idOf(folder) })).then(
        () => message.success(t('fuzhichenggong')),
        () => {},
      );
    }

    function remove(node: ResourceNode): void {
      const reason = latest.current.whyKept?.(node);
      if (reason) return void message.warning(reason);
      const [alone, withContents] = latest.current.hasRecycleBin
        ? (['kezaihuishouzhanhuanyuan', 'neirongyiqifangru'] as const)
        : ([undefined, 'neirongyibingshanchu'] as const);
      const hint = node.children?.length ? withContents : alone;
      showDeleteConfirm({
        title: t('querenshanchu', { name: node.title }),
        content:
          remarksText([latest.current.removeNote?.(node), hint && t(hint)].flatMap((one) => one || [])) || undefined,
        onOk: () =>
          change(latest.current.remove?.(node), { clearSelection: true }).then(
            () => message.success(t('shanchuchenggong')),
            () => {},
          ),
      });
    }

    return {
      addFolder,
      rename,
      copy,
      remove,
      openMove: (node: ResourceNode) =>
        moveDialog.current?.open({ nodeData: node, treeData: tree(), rootKey: folderOf(node)?.key }),
      move: async (node: ResourceNode, target: ResourceNode['key']) => {
        await change(latest.current.move?.(node, idOf(findResource(tree(), target))));
        message.success(t('yidongchenggong'));
      },
    };
  }, [t, message]);

  const { addFolder, rename, copy, remove, openMove, move } = operations;
  const can = (action: ResourceAction, node: ResourceNode) =>
    Boolean(calls[action]) && (calls.allows?.(action, node) ?? true);

  function actionsOf(node: ResourceNode): NodeAction[] {
    const isRoot = node.key === ROOT_KEY;
    const entry = (shows: boolean, item: NodeActionItem) => (shows ? [item] : []);
    const items: NodeActionItem[] = [
      ...(calls.more?.(node) ?? []),
      ...entry(isFolder(node) && can('addFolder', node), {
        key: 'addFolder',
        label: t('xinjianwenjianjia'),
        icon: <FolderAddOutlined />,
        onClick: (folder) => void addFolder(folder),
      }),
      ...entry(!isRoot && can('rename', node), {
        key: 'rename',
        label: t('chongmingming'),
        icon: <EditOutlined />,
        shortcut: 'F2',
        onClick: ({ key }) => calls.resources.setRenamingKey(key),
      }),
      ...entry(!isFolder(node) && can('copy', node), {
        key: 'copy',
        label: t('fuzhi'),
        icon: <CopyOutlined />,
        onClick: (entity) => void copy(entity),
      }),
      ...entry(!isRoot && can('move', node), {
        key: 'move',
        label: t('yidongdao'),
        icon: <SvgMoveToIcon width={14} height={14} />,
        onClick: openMove,
      }),
      ...entry(!isRoot && can('remove', node), {
        key: 'remove',
        label: t('shanchu'),
        icon: <DeleteOutlined />,
        danger: true,
        shortcut: 'Delete',
        onClick: remove,
      }),
    ];
    return items.length ? [{ type: 'dropdown', icon: <MoreOutlined />, label: t('gengduo'), items }] : [];
  }

  const onMoveSuccess = useCallback(
    (node: ResourceNode | object, target: ResourceNode['key']) => move(node as ResourceNode, target),
    [move],
  );
  const dialogs: ReactNode = calls.move && <MoveTo ref={moveDialog} onMoveSuccess={onMoveSuccess} />;
  return {
    actionsOf,
    /** Into the selected folder, for the button of `useResourceLeftActions`. Its name can be typed at once. */
    addFolder: useCallback(() => void addFolder(), [addFolder]),
    treeProps: { actionsOf, onRename: (renaming: Renaming) => void rename(renaming) },
    contentsProps: {
      isUnread: calls.resources.tree[0]?.isUnread,
      allows: can,
      moreOf: calls.more,
      onRenameBlur: calls.rename && ((renaming: Renaming) => void rename(renaming)),
      handleMoveTo: calls.move && openMove,
      handleCopy: calls.copy && ((node: ResourceNode) => void copy(node)),
      handleDelete: calls.remove && remove,
      handleTableDelete: calls.remove && remove,
    },
    dialogs,
  };
}

/** "新建文件夹 2" where the folder has one of that name. */
function freeName(name: string, siblings: readonly ResourceNode[] = []): string {
  const taken = new Set(siblings.map(({ title }) => title));
  let free = name;
  for (let number = 2; taken.has(free); number++) free = `${name} ${number}`;
  return free;
}
