import type { ControlLayerNode } from '../../../contracts/dashboard';
import { MAX_LAYERS } from '../../layers/layerTree';
import { type Place, walkLayers } from '../../layers/nodes';

/** One line of the layer list. */
export interface Row {
  node: ControlLayerNode;
  /** 0 on the top level. */
  depth: number;
  isOpen: boolean;
  /** Hidden alone or with what it belongs to. */
  isHidden: boolean;
}

interface RowOptions {
  /** In lower case. With one, layers are found wherever they lie. */
  query?: string;
  /** A search also shows what the found layers belong to. */
  branches?: boolean;
  isOpen(node: ControlLayerNode): boolean;
  nameOf(node: ControlLayerNode): string;
}

/** The lines to show, in the order of the tree. */
export function rowsOf(
  tree: readonly ControlLayerNode[],
  { query = '', branches = false, isOpen, nameOf }: RowOptions,
): Row[] {
  const rows = new Map<ControlLayerNode, Row>();
  const listed = new Set<ControlLayerNode>();
  const seen = new Set<string>();
  for (const place of walkLayers(tree, MAX_LAYERS)) {
    const { node, depth, parent } = place;
    const above = parent && rows.get(parent.node);
    // What has no id, or that of another layer, is left out with all below it.
    if (!node.id || seen.has(String(node.id)) || (parent && !above)) continue;
    seen.add(String(node.id));
    rows.set(node, {
      node,
      depth,
      isOpen: query !== '' || isOpen(node),
      isHidden: node.chartShow === false || above?.isHidden === true,
    });
    if (query === '') {
      if (!parent || (above!.isOpen && listed.has(parent.node))) listed.add(node);
    } else if (nameOf(node).toLowerCase().includes(query)) {
      for (let own: Place<ControlLayerNode> | undefined = place; own; own = branches ? own.parent : undefined) {
        listed.add(own.node);
      }
    }
  }
  return [...rows.values()].filter(({ node }) => listed.has(node));
}
