import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { onBackOnline } from '../../core/networkStatus';
import { findResource, type NodeKey, type ResourceNode, ROOT_KEY } from './resourceNode';

interface ResourceTreeOptions {
  /** The root's children, as the page's own converter builds them. */
  load(): Promise<ResourceNode[]>;
  rootTitle: string;
}

/** The tree of a resource page with what is selected, open and being renamed in it. */
export function useResourceTreeState({ load, rootTitle }: ResourceTreeOptions) {
  const [children, setChildren] = useState<ResourceNode[]>([]);
  const [loading, setLoading] = useState(true);
  const [selectedKeys, setSelectedKeys] = useState<NodeKey[]>([ROOT_KEY]);
  const [expandedKeys, setExpandedKeys] = useState<NodeKey[]>([ROOT_KEY]);
  const [renamingKey, setRenamingKey] = useState<NodeKey>();
  const source = useRef(load);
  useEffect(() => {
    source.current = load;
  });
  const turn = useRef(0);

  const reloadTree = useCallback(async () => {
    turn.current += 1;
    const own = turn.current;
    setLoading(true);
    try {
      const loaded = await source.current();
      if (own === turn.current) setChildren(loaded);
    } catch {
      // the HTTP client has told the user, and the tree stays as it was
    } finally {
      if (own === turn.current) setLoading(false);
    }
  }, []);

  const refreshAll = useCallback(
    async ({ clearSelection = false } = {}) => {
      if (clearSelection) setSelectedKeys([ROOT_KEY]);
      await reloadTree();
    },
    [reloadTree],
  );

  useEffect(() => void reloadTree(), [reloadTree]);
  useEffect(() => onBackOnline(() => void reloadTree()), [reloadTree]);

  const tree = useMemo<ResourceNode[]>(
    () => [{ key: ROOT_KEY, type: ROOT_KEY, title: rootTitle, children }],
    [rootTitle, children],
  );
  return {
    tree,
    loading,
    selectedKeys,
    setSelectedKeys,
    /** The root when the selected node is gone. */
    selectedNode: findResource(tree, selectedKeys[0]) ?? tree[0],
    expandedKeys,
    setExpandedKeys,
    renamingKey,
    setRenamingKey,
    reloadTree,
    refreshAll,
  };
}
