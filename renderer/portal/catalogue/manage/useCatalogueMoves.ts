import type { TreeProps } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { movePortalNode } from '../../../services/portal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { findResource, isFolder, type NodeKey, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { buildPortalMoveCommand, isAllowedDrop, moveNodeInTree } from '../move';

const HOVER_MS = 600;

const nodeOf = (node: ResourceNode) => ({
  node_type: isFolder(node) ? ('folder' as const) : ('portal' as const),
  node_id: node.id!,
});

interface CatalogueMoves {
  /** The whole tree, home pages too. */
  tree: readonly ResourceNode[];
  expandedKeys: readonly NodeKey[];
  /** Nobody may move, or only a part of the tree shows. */
  isLocked: boolean;
  expand(key: NodeKey): void;
  /** Reads the tree again. */
  refresh(): Promise<void>;
}

/** Folders and entries that are put in order by dragging. What the server refuses goes back to its place. */
export function useCatalogueMoves({ tree, expandedKeys, isLocked, expand, refresh }: CatalogueMoves) {
  const { t } = useTranslation(['pages/dataPortalManagement', 'common']);
  const message = useMessage();
  /** How the tree looks until the server has answered. */
  const [moved, setMoved] = useState<readonly ResourceNode[]>();
  const hover = useRef<{ key: NodeKey; timer: ReturnType<typeof setTimeout> }>(undefined);
  const stopHover = () => {
    clearTimeout(hover.current?.timer);
    hover.current = undefined;
  };
  useEffect(() => {
    window.addEventListener('dragend', stopHover); // the tree's own event fails after a drop
    return () => {
      window.removeEventListener('dragend', stopHover);
      stopHover();
    };
  }, []);

  function enter(key: NodeKey): void {
    if (hover.current?.key === key) return;
    stopHover();
    const node = findResource(tree, key);
    if (!node || !isFolder(node) || !node.children?.length || expandedKeys.includes(key)) return;
    hover.current = { key, timer: setTimeout(() => expand(key), HOVER_MS) };
  }

  async function drop(event: Parameters<typeof buildPortalMoveCommand>[1]): Promise<void> {
    stopHover();
    const dragged = findResource(tree, event.dragNode.key);
    const command = buildPortalMoveCommand(tree, event);
    if (!dragged || !command) return;
    const { targetParent, beforeNode } = command;
    setMoved(moveNodeInTree(tree, dragged.key, targetParent.key, beforeNode?.key));
    expand(targetParent.key);
    try {
      await movePortalNode({
        ...nodeOf(dragged),
        target_folder_id: targetParent.id!,
        before: beforeNode && nodeOf(beforeNode),
      });
      message.success(t('common:baocunchenggong'));
      await refresh();
    } catch (error) {
      console.error('保存排序失败:', error); // the user has been told
    }
    setMoved(undefined);
  }

  const isFree = !isLocked && !moved;
  const treeProps: Partial<TreeProps<ResourceNode>> = {
    draggable: isFree && {
      icon: false,
      nodeDraggable: ({ key }) => isAllowedDrag(tree, key as NodeKey),
    },
    allowDrop: ({ dragNode, dropNode, dropPosition }) =>
      isFree && isAllowedDrop(tree, { dragged: dragNode.key, target: dropNode.key, dropPosition }),
    onDragEnter: ({ node }) => enter(node.key),
    onDrop: (event) => void drop(event as never),
  };
  return { moved, treeProps };
}

/** The two roots and what opens the portal stay where they are. */
const isAllowedDrag = ([pages, root]: readonly ResourceNode[], key: NodeKey): boolean =>
  key !== pages?.key && key !== root?.key && !findResource(pages?.children ?? [], key);
