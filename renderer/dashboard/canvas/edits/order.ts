/*
 * Restacks layers by rearranging the lists of the layer tree, where the first entry lies on top.
 * `reorderLayers` takes the tree from `layersOf`, has each list rearranged on its own, so that a
 * layer stays in its group or container, and hands the result to `withLayers`, which numbers nodes
 * and places anew.
 */
import type { ControlLayerNode, DashboardConfig } from '../../../contracts/dashboard';
import type { DashboardCanvas } from '../contracts';
import { layersOf, withLayers } from './layers';

/** What lies over what. */

export type OrderCommand = Parameters<DashboardCanvas['zIndex']>[0];

/** Moves layers within their own lists. Those that are moved together keep their order. */
export function reorderLayers(config: DashboardConfig, ids: readonly string[], command: OrderCommand): DashboardConfig {
  const chosen = new Set(ids);
  const reorder = (list: readonly ControlLayerNode[]): ControlLayerNode[] =>
    moveIn(list, chosen, command).map((node) => (node.children ? { ...node, children: reorder(node.children) } : node));
  return withLayers(config, reorder(layersOf(config)));
}

function moveIn(list: readonly ControlLayerNode[], chosen: ReadonlySet<string>, command: OrderCommand) {
  const isChosen = ({ id }: ControlLayerNode) => chosen.has(id);
  const [moved, rest] = [list.filter(isChosen), list.filter((node) => !isChosen(node))];
  if (command === 'zIndex_top') return [...moved, ...rest];
  if (command === 'zIndex_bottom') return [...rest, ...moved];
  if (command === 'zIndex_top_one') return stepUp(list, isChosen);
  // One step down is one step up in the reversed list. `toReversed` makes a copy, so the given
  // list keeps its order.
  return stepUp(list.toReversed(), isChosen).reverse();
}

function stepUp(list: readonly ControlLayerNode[], isChosen: (node: ControlLayerNode) => boolean): ControlLayerNode[] {
  const next = [...list];
  for (let place = 1; place < next.length; place++) {
    const [above, own] = [next[place - 1]!, next[place]!];
    // A chosen neighbour above blocks the swap, so chosen ones do not overtake each other: with b
    // and c chosen, a b c becomes b a c and then b c a.
    if (isChosen(own) && !isChosen(above)) next.splice(place - 1, 2, own, above);
  }
  return next;
}
