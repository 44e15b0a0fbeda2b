import type { ControlLayerNode, DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { buildDashboardControlLayer, MAX_LAYERS } from '../../layers/layerTree';
import { copyLayers, walkLayers } from '../../layers/nodes';
import { getLayoutContainerDefinition } from '../../runtime/containers/boxes/configs';
import { isLayoutContainerType, isLayoutDescendant } from '../../runtime/layout/rules';

/*
 * The tree of layers beside the places of the widgets. Both say what lies over what, and the canvas keeps them the same:
 * `layersOf` reads the tree as the page shows it, `withLayers` writes a tree into nodes and places.
 */

export type Items = Readonly<Record<string, LayoutItem>>;

/** The number of the first layer; all others have lower ones. */
const FIRST_NUMBER = 998;
/** Above everything, until the layers are numbered anew. */
export const ON_TOP = 1_000_000;

export const chartsById = ({ charts }: DashboardConfig): Map<string, ChartOptionV2> =>
  new Map(charts.map((chart) => [String(chart.id), chart]));

/** A group that an author made: no widget of the page. */
export const isGroup = (node: ControlLayerNode, charts: ReadonlyMap<string, unknown>): boolean =>
  Number(node.c_type) === 2 && !charts.has(String(node.id));

/** Rows, columns and grids put their widgets one after the other. */
export const isFlow = (type: string | undefined): boolean =>
  isLayoutContainerType(type) && getLayoutContainerDefinition(type!).mode !== 'free';

/** The container in which a widget stands. */
export function containerOf(id: string, items: Items, charts: ReadonlyMap<string, ChartOptionV2>): string | undefined {
  const parent = String(items[id]?.parentId ?? '');
  const isContainer = isLayoutContainerType(charts.get(parent)?.type) && !isLayoutDescendant(items, parent, id);
  return isContainer && parent !== id ? parent : undefined;
}

/**
 * A tree with exactly the widgets of the page, each below the container in which it stands. Groups and the order of the
 * layers stay; a widget that is new to a list lies on top of it.
 */
export function nestLayers(config: DashboardConfig, tree: unknown): ControlLayerNode[] {
  const charts = chartsById(config);
  const { items } = config.layout;
  const nodes = new Map<string, ControlLayerNode>();
  const roots = copyLayers(tree as ControlLayerNode[], MAX_LAYERS);
  /** From a widget to the container below which its node stands. */
  const places = new Map<string, string | undefined>();
  const kept = (list: ControlLayerNode[], container: string | undefined): ControlLayerNode[] =>
    list.flatMap((node) => {
      const id = String(node.id);
      const chart = charts.get(id);
      if (!chart) {
        // The contents of a group, or of a container that is gone.
        const children = kept(node.children ?? [], container);
        return children.length > 0 && !node.type ? [{ ...node, id, children }] : children;
      }
      if (nodes.has(id)) return kept(node.children ?? [], container);
      const isContainer = isLayoutContainerType(chart.type);
      const own: ControlLayerNode = { ...node, id, type: chart.type, c_type: isContainer ? 2 : 1 };
      if (node.type !== undefined && node.type !== chart.type && node.img_url) own.img_url = `_${chart.type}.png`;
      nodes.set(id, own);
      places.set(id, container);
      const children = kept(node.children ?? [], isContainer ? id : container);
      delete own.children;
      if (isContainer) own.children = children;
      return isContainer ? [own] : [own, ...children];
    });
  const result = kept(roots, undefined);

  const isMisplaced = (id: string) => !nodes.has(id) || places.get(id) !== containerOf(id, items, charts);
  const moved = [...charts.keys()].filter(isMisplaced);
  if (moved.length === 0) return result;
  const made = moved.some((id) => !nodes.has(id)) ? buildDashboardControlLayer(config) : [];
  for (const { node } of walkLayers(made, MAX_LAYERS)) {
    const { random: _, children, ...own } = node;
    if (!nodes.has(node.id)) nodes.set(node.id, { ...own, ...(children && { children: [] }) });
  }
  const staying = without(result, new Set(moved));
  for (const id of moved) {
    const container = containerOf(id, items, charts);
    (container === undefined ? staying : nodes.get(container)!.children!).unshift(nodes.get(id)!);
  }
  return staying;
}

/** The lists without these nodes, and without groups that are empty then. Nodes stay the same objects. */
function without(list: ControlLayerNode[], ids: ReadonlySet<string>): ControlLayerNode[] {
  return list.filter((node) => {
    const hadSome = (node.children ?? []).length > 0;
    if (node.children) node.children = without(node.children, ids);
    return !ids.has(node.id) && !(hadSome && node.children?.length === 0 && !node.type);
  });
}

const known = new WeakMap<DashboardConfig, ControlLayerNode[]>();

/** The layers as the page shows them, whatever the record says: the first one of each list lies on top. */
export function layersOf(config: DashboardConfig): ControlLayerNode[] {
  const tree = known.get(config) ?? readLayers(config);
  known.set(config, tree);
  return tree;
}

function readLayers(config: DashboardConfig): ControlLayerNode[] {
  const stored = config.controlLayer;
  const tree = sorted(config, nestLayers(config, stored));
  return isSameTree(tree, stored) ? stored : tree;
}

/** Lists in the order of the picture: by number, and of the same number what was made later lies above. */
function sorted(config: DashboardConfig, tree: ControlLayerNode[]): ControlLayerNode[] {
  const { items } = config.layout;
  const onPage = new Map(config.charts.map(({ id }, place) => [String(id), place]));
  const inBoxes = new Map(Object.keys(items).map((id, place) => [id, place]));
  type Key = readonly [number: number, made: number];
  const compare = (a: Key, b: Key) => b[0] - a[0] || b[1] - a[1];
  const sort = (list: ControlLayerNode[], container?: ControlLayerNode): [ControlLayerNode[], Key] => {
    const inFlow = isFlow(container?.type);
    const entries = list.map((node) => {
      const { zIndex, order } = items[node.id] ?? {};
      const made = (container ? inBoxes : onPage).get(node.id) ?? 0;
      // In a row the first one comes first.
      const own: Key = inFlow ? [-(Number(order) || 0), -made] : [Number(zIndex ?? 1) || 0, made];
      if (!node.children) return { node, key: own };
      const [children, key] = sort(node.children, onPage.has(node.id) ? node : container);
      return { node: { ...node, children }, key: onPage.has(node.id) ? own : key };
    });
    entries.sort((a, b) => compare(a.key, b.key));
    return [entries.map(({ node }) => node), entries[0]?.key ?? [0, 0]];
  };
  return sort(tree)[0];
}

/** Whether two trees say the same. The first one has an end. */
export function isSameTree(tree: readonly ControlLayerNode[], other: unknown): boolean {
  if (tree === other) return true;
  if (!Array.isArray(other) || other.length !== tree.length) return false;
  return tree.every((node, place) => {
    const { children, ...own } = node;
    const { children: others, ...theirs } = (other[place] ?? {}) as ControlLayerNode;
    if (node === other[place]) return true;
    const keys = Object.keys(own) as (keyof typeof own)[];
    if (keys.length !== Object.keys(theirs).length || keys.some((key) => own[key] !== theirs[key])) return false;
    return children ? isSameTree(children, others) : others === undefined;
  });
}

/**
 * The page with its widgets stacked as the tree says. Nodes and places get the same falling numbers, a node before its
 * children, and the widgets of a row their order.
 */
export function withLayers(config: DashboardConfig, given: readonly ControlLayerNode[]): DashboardConfig {
  const tree = nestLayers(config, given);
  const charts = chartsById(config);
  const items: Record<string, LayoutItem> = { ...config.layout.items };
  const count = Array.from(walkLayers(tree, MAX_LAYERS)).length;
  // No layer may fall under the ground of the page.
  let next = Math.max(FIRST_NUMBER, count);
  const number = (list: readonly ControlLayerNode[], flow?: { order: number }): ControlLayerNode[] =>
    list.map((node) => {
      const zIndex = next--;
      const chart = charts.get(node.id);
      if (chart) {
        const item = items[node.id] ?? {};
        const order = flow ? flow.order++ : item.order;
        if (Number(item.zIndex) !== zIndex || item.order !== order) {
          items[node.id] = { ...item, zIndex, ...(order !== undefined && { order }) };
        }
      }
      const inner = chart ? (isFlow(chart.type) ? { order: 0 } : undefined) : flow;
      return { ...node, zIndex, ...(node.children && { children: number(node.children, inner) }) };
    });
  const controlLayer = number(tree);
  return { ...config, layout: { ...config.layout, items }, controlLayer };
}

/** The page after widgets have come, gone or changed their container: its tree follows. */
export const settled = (config: DashboardConfig): DashboardConfig => withLayers(config, layersOf(config));
