import { useMemo, useState } from 'react';
import { filterResources, findResource, keysLeadingTo, type NodeKey, type ResourceNode } from './resourceNode';

/**
 * What a search leaves of a tree. What is selected stays in view while one looks for something else: it is still what the rest
 * of the page is about.
 */
export function useTreeSearch<Node extends ResourceNode>(tree: Node[], selectedKey: NodeKey | undefined) {
  const [typed, setSearch] = useState('');
  const search = typed.trim();
  const nodes = useMemo(() => {
    const found = filterResources(tree, search);
    const selected = findResource(tree, selectedKey);
    return !selected || findResource(found, selectedKey) ? found : [{ ...selected, children: undefined }, ...found];
  }, [tree, search, selectedKey]);
  const openKeys = useMemo(() => (search ? keysLeadingTo(nodes, search) : undefined), [nodes, search]);
  return {
    nodes,
    /** The way to what was found; undefined without a search. */
    openKeys,
    isSearching: search !== '',
    setSearch,
  };
}
