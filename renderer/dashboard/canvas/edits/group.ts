import type { ControlLayerNode, DashboardConfig } from '../../../contracts/dashboard';
import { MAX_LAYERS } from '../../layers/layerTree';
import { findLayer, insertLayer, removeLayer, walkLayers } from '../../layers/nodes';
import { say } from '../texts';
import { chartsById, isGroup, layersOf, withLayers } from './layers';
import { boundsOf, boxOf } from './place';

/** Groups: widgets that are selected, hidden and locked together. */

/** So many letters and digits tell the id of a group from that of a widget. */
const ID_LENGTH = 6;

/** An id for one more group. */
export function newGroupId(config: DashboardConfig): string {
  const known = new Set([...walkLayers(layersOf(config), MAX_LAYERS)].map(({ node }) => String(node.id)));
  for (;;) {
    const id = crypto.randomUUID().slice(0, ID_LENGTH);
    if (!known.has(id)) return id;
  }
}

/** The page with these layers in a group. Nothing when they don't lie in one list. */
export function groupLayers(
  config: DashboardConfig,
  ids: readonly string[],
  groupId: string,
): DashboardConfig | undefined {
  const tree = layersOf(config);
  const places = ids.flatMap((id) => findLayer(tree, id, MAX_LAYERS) ?? []).sort((a, b) => a.index - b.index);
  const [first] = places;
  if (!first || places.length !== ids.length) return undefined;
  if (places.some(({ parent }) => parent?.node !== first.parent?.node)) return undefined;
  const members = places.map(({ node }) => node);
  const boxes = widgetsBelow(config, members).map((id) => boxOf(config.layout.items[id]));
  const { rotate: _, ...frame } = boundsOf(boxes);
  const group: ControlLayerNode = {
    id: groupId,
    c_type: 2,
    name: say('群组'),
    chartShow: true,
    chartLock: false,
    chartOpen: false,
    ...frame,
    children: members,
  };
  // It takes the place of its topmost member.
  let next = insertLayer(tree, first.node.id, group, 'before', MAX_LAYERS);
  const list = (nodes: readonly ControlLayerNode[]): ControlLayerNode[] =>
    nodes.flatMap((node) => {
      if (node === group) return [node];
      if (members.includes(node)) return [];
      return [node.children ? { ...node, children: list(node.children) } : node];
    });
  next = list(next);
  return withLayers(config, next);
}

/** The members take the group's place, in their order. What was hidden or locked with it stays so. */
export function ungroupLayers(config: DashboardConfig, groupId: string): { next: DashboardConfig; members: string[] } {
  const tree = layersOf(config);
  const group = findLayer(tree, groupId, MAX_LAYERS)?.node;
  if (!group || !isGroup(group, chartsById(config))) return { next: config, members: [] };
  const members = (group.children ?? []).map((node) => ({
    ...node,
    ...(group.chartShow === false && { chartShow: false }),
    ...(group.chartLock && { chartLock: true }),
  }));
  let next: readonly ControlLayerNode[] = tree;
  for (const member of members) next = insertLayer(next, groupId, member, 'before', MAX_LAYERS);
  const { nodes } = removeLayer(next, groupId, MAX_LAYERS);
  return { next: withLayers(config, nodes), members: members.map(({ id }) => id) };
}

/** The topmost widgets of some layers: a container stands for what it holds. */
export function widgetsBelow(config: DashboardConfig, nodes: readonly ControlLayerNode[]): string[] {
  const charts = chartsById(config);
  const found = new Set<string>();
  const inside = new Set<unknown>();
  for (const { node, parent } of walkLayers(nodes, MAX_LAYERS)) {
    if (parent && inside.has(parent.node)) inside.add(node);
    else if (charts.has(String(node.id))) {
      found.add(String(node.id));
      inside.add(node);
    }
  }
  return [...found];
}

/** The outermost group that holds a widget, or the widget itself: what one click selects. */
export function entryOf(config: DashboardConfig, id: string): string {
  const charts = chartsById(config);
  let entry = id;
  for (let place = findLayer(layersOf(config), id, MAX_LAYERS); place; place = place.parent) {
    if (isGroup(place.node, charts)) entry = String(place.node.id);
  }
  return entry;
}
