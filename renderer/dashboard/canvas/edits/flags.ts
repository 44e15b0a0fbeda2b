import type { ControlLayerNode, DashboardConfig } from '../../../contracts/dashboard';
import { MAX_LAYERS } from '../../layers/layerTree';
import { walkLayers } from '../../layers/nodes';
import { layersOf } from './layers';

/** What the layer list says of single layers: names, and what is hidden or locked. */

/** The page with other values for some layers. Only nodes on the way to them are new. */
export function patchLayers(
  config: DashboardConfig,
  ids: readonly string[],
  patch: Partial<ControlLayerNode>,
): DashboardConfig {
  const chosen = new Set(ids);
  const { id: _id, children: _children, ...values } = patch;
  const change = (list: ControlLayerNode[]): ControlLayerNode[] => {
    const next = list.map((node) => {
      const children = node.children && change(node.children);
      const isOther = (key: string) => node[key as keyof ControlLayerNode] !== values[key as keyof typeof values];
      const isPatched = chosen.has(node.id) && Object.keys(values).some(isOther);
      if (!isPatched && children === node.children) return node;
      return { ...node, ...(isPatched && values), ...(children && { children }) };
    });
    return next.some((node, place) => node !== list[place]) ? next : list;
  };
  const tree = layersOf(config);
  const controlLayer = change(tree);
  return controlLayer === tree ? config : { ...config, controlLayer };
}

/** The widgets that nobody can move: locked alone or with what they belong to. */
export function lockedWidgets(config: DashboardConfig): Set<string> {
  const locked = new Set<string>();
  for (const { node, parent } of walkLayers(layersOf(config), MAX_LAYERS)) {
    if (node.chartLock || (parent && locked.has(parent.node.id))) locked.add(node.id);
  }
  return locked;
}
