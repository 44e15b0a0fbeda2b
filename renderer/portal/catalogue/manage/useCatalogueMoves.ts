import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { movePortalNode } from '../../../services/portal';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { findResource, isFolder, type NodeKey, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import type { TreeDrag, TreeDrop } from '../../../shell/ui/resource/useRowDrag';
import { buildPortalMoveCommand, isAllowedDrag, isAllowedDrop, moveNodeInTree } from '../move';

const nodeOf = (node: ResourceNode) => ({
  node_type: isFolder(node) ? ('folder' as const) : ('portal' as const),
  node_id: node.id!,
});

interface CatalogueMoves {
  /** The whole tree, home pages too. */
  tree: readonly ResourceNode[];
  /** Nobody may move, or only a part of the tree shows. */
  isLocked: boolean;
  expand(key: NodeKey): void;
  /** Reads the tree again. */
  refresh(): Promise<void>;
}

/** Folders and entries that are put in order by dragging. What the server refuses goes back to its place. */
export function useCatalogueMoves({ tree, isLocked, expand, refresh }: CatalogueMoves) {
  const { t } = useTranslation('common');
  const message = useMessage();
  /** How the tree looks until the server has answered. */
  const [moved, setMoved] = useState<readonly ResourceNode[]>();

  async function move(drop: TreeDrop): Promise<void> {
    const dragged = findResource(tree, drop.dragged);
    const command = buildPortalMoveCommand(tree, drop);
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
      message.success(t('baocunchenggong'));
      await refresh();
    } catch (error) {
      console.error('保存排序失败:', error); // the user has been told
    }
    setMoved(undefined);
  }

  const drag: TreeDrag = {
    mayDrag: ({ key }) => isAllowedDrag(tree, key),
    mayDrop: (drop) => isAllowedDrop(tree, drop),
    holds: isFolder,
    onDrop: (drop) => void move(drop),
  };
  return { moved, drag: isLocked || moved ? undefined : drag };
}
