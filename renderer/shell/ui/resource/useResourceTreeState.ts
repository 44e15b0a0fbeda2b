import { useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { onBackOnline } from '../../core/networkStatus';
import {
  filterResources,
  foldersToOpen,
  type NodeKey,
  pathToResource,
  type ResourceNode,
  ROOT_KEY,
} from './resourceNode';

interface ResourceTreeOptions {
  /** Reads the root with all below it: `toResourceTree` makes it. */
  load(): Promise<ResourceNode>;
  /** The folders that are open when the tree first shows, beside the root. */
  openAtFirst?(root: ResourceNode): NodeKey[];
  /** Shown in place of the root folder's own name. */
  rootTitle?: string;
  /** A filter of the page's own, such as one by kind, in place of that by name. It gets the text of the search field. */
  isWanted?(node: ResourceNode, search: string): boolean;
  /** The member of the address that names the selected node; null keeps it out of there. */
  addressName?: string | null;
}

const ROOT_KEYS: NodeKey[] = [ROOT_KEY];

/** The most nodes that a search opens the way to; whoever finds more types on. */
const MOST_OPENED = 200;

/**
 * The tree of a resource page with what is selected, open, searched and being renamed in it.
 *
 *   const resources = useResourceTreeState({ load: async () => toResourceTree(await getFormTree(), FORMS) });
 *   <ResourceLayout onRetry={resources.onRetry} tree={<CommonTree {...resources.treeProps} iconOf={iconOf} />}>
 *
 * The selected node stands in the address, so that the way back, a reload and a copied link lead to it.
 */
export function useResourceTreeState(options: ResourceTreeOptions) {
  const { load, openAtFirst, rootTitle, isWanted, addressName = 'node' } = options;
  const [root, setRoot] = useState<ResourceNode>();
  const [loading, setLoading] = useState(true);
  const [hasFailed, setFailed] = useState(false);
  const [expandedKeys, setExpandedKeys] = useState<NodeKey[]>([ROOT_KEY]);
  const [renamingKey, setRenamingKey] = useState<NodeKey>();
  const { selectedKeys, setSelectedKeys } = useSelectedKeys(addressName);
  const source = useRef({ load, openAtFirst });
  useEffect(() => {
    source.current.load = load;
  });
  const turn = useRef(0);

  const reloadTree = useCallback(async () => {
    turn.current += 1;
    const own = turn.current;
    setLoading(true);
    try {
      const loaded = await source.current.load();
      if (own !== turn.current) return;
      const opened = source.current.openAtFirst?.(loaded);
      source.current.openAtFirst = undefined;
      if (opened) setExpandedKeys((keys) => [...new Set([...keys, ...opened])]);
      setRoot(loaded);
      setFailed(false);
    } catch {
      // the HTTP client has told the user, and the tree stays as it was
      if (own === turn.current) setFailed(true);
    } finally {
      if (own === turn.current) setLoading(false);
    }
  }, []);

  /** The tree as the server has it now, which the page doesn't show yet. */
  const readTree = useCallback(() => source.current.load(), []);

  const refreshAll = useCallback(
    async ({ clearSelection = false } = {}) => {
      if (clearSelection) setSelectedKeys([ROOT_KEY], { replace: true });
      await reloadTree();
    },
    [reloadTree, setSelectedKeys],
  );

  useEffect(() => void reloadTree(), [reloadTree]);
  useEffect(() => onBackOnline(() => void reloadTree()), [reloadTree]);

  const tree = useMemo<ResourceNode[]>(() => {
    const { children, ...rest } = root ?? { title: '', isUnread: true };
    return [{ ...rest, key: ROOT_KEY, type: ROOT_KEY, title: rootTitle ?? rest.title, children }];
  }, [rootTitle, root]);

  const [selectedKey] = selectedKeys;
  const path = useMemo(() => pathToResource(tree, selectedKey), [tree, selectedKey]);
  // Opens the way to a node once: what the user closes then stays closed.
  const revealed = useRef<NodeKey>(undefined);
  useEffect(() => {
    if (!path.length || revealed.current === selectedKey) return;
    revealed.current = selectedKey;
    setExpandedKeys((keys) => [...new Set([...keys, ...path.slice(0, -1).map(({ key }) => key)])]);
  }, [path, selectedKey]);

  const found = useSearch(tree, isWanted);

  /** Shows a change at once, before the server has it and the tree is read again. */
  const patchNode = useCallback((key: NodeKey, change: Partial<ResourceNode>) => {
    const patch = (node: ResourceNode): ResourceNode => {
      if (node.key === key) return { ...node, ...change };
      return node.children ? { ...node, children: node.children.map(patch) } : node;
    };
    setRoot((shown) => shown && patch(shown));
  }, []);

  const isFirstReading = loading && !root;
  const isGone = !path.length && !isFirstReading;
  return {
    tree,
    loading,
    /** For the page's `ResourceLayout`: present when there is no tree because it could not be read. */
    onRetry: hasFailed && !root ? reloadTree : undefined,
    selectedKeys,
    setSelectedKeys,
    /** The root when the selected node is gone; undefined while the first reading has yet to find it. */
    selectedNode: isGone ? tree[0] : path.at(-1),
    /** The folders above the selected node, from the root down. */
    foldersAbove: path.slice(0, -1),
    expandedKeys,
    setExpandedKeys,
    renamingKey,
    setRenamingKey,
    /** For a `SearchFilter`. */
    search: found.search,
    setSearch: found.setSearch,
    readTree,
    reloadTree,
    refreshAll,
    patchNode,
    /** For the page's `CommonTree`. */
    treeProps: {
      treeData: found.nodes,
      selectedKeys: isGone ? ROOT_KEYS : selectedKeys,
      onSelect: ({ key }: ResourceNode) => setSelectedKeys([key]),
      expandedKeys: found.expandedKeys ?? expandedKeys,
      onExpand: found.expandedKeys ? found.setExpandedKeys : setExpandedKeys,
      renamingKey,
    },
  };
}

export type ResourceTreeState = ReturnType<typeof useResourceTreeState>;

function useSelectedKeys(addressName: string | null) {
  const [parameters, setParameters] = useSearchParams();
  const [ownKey, setOwnKey] = useState<NodeKey>(ROOT_KEY);
  const selectedKey = addressName === null ? ownKey : (parameters.get(addressName) ?? ROOT_KEY);
  const change = useRef(setParameters);
  useEffect(() => {
    change.current = setParameters;
  });
  const setSelectedKeys = useCallback(
    ([key = ROOT_KEY]: NodeKey[], options?: { replace?: boolean }) => {
      if (addressName === null) return setOwnKey(key);
      change.current((before) => {
        const next = new URLSearchParams(before);
        if (key === ROOT_KEY) next.delete(addressName);
        else next.set(addressName, String(key));
        return next;
      }, options);
    },
    [addressName],
  );
  return { selectedKeys: useMemo(() => [selectedKey], [selectedKey]), setSelectedKeys };
}

/** While something is looked for, the tree shows what matches and opens the way there. */
function useSearch(tree: ResourceNode[], isWanted: ResourceTreeOptions['isWanted']) {
  const [search, setSearch] = useState('');
  const wanted = useDeferredValue(search.trim()); // typing comes first
  const nodes = useMemo(
    () => filterResources(tree, isWanted ? (node) => isWanted(node, wanted) : wanted),
    [tree, wanted, isWanted],
  );
  const ways = useMemo(() => (wanted ? foldersToOpen(nodes, MOST_OPENED) : undefined), [nodes, wanted]);
  const [changed, setChanged] = useState<{ of?: NodeKey[]; keys: NodeKey[] }>({ keys: [] });
  return {
    search,
    setSearch,
    nodes,
    expandedKeys: ways && (changed.of === ways ? changed.keys : ways),
    setExpandedKeys: (keys: NodeKey[]) => setChanged({ of: ways, keys }),
  };
}
