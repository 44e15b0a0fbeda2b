import type { ControlLayerNode, DashboardConfig, LayoutItem } from '../../contracts/dashboard';
import type { ChartOptionV2 } from '../../contracts/widget';
import { recordOf } from '../../kernel/records';
import { isLayoutContainerType } from '../runtime/layout/rules';
import { walkLayers } from './nodes';

/** More than any dashboard has. */
export const MAX_LAYERS = 10_000;

const PHONE_WIDTH = 375;

type Widget = Pick<ChartOptionV2, 'id' | 'type'> & { name?: unknown; container?: ChartOptionV2['container'] };
type Items = Readonly<Record<string, LayoutItem>>;

const idOf = (widget: Partial<Widget> | null | undefined): string => String(widget?.id ?? '');

/** Whether every widget has its node somewhere in the tree. */
export function hasCompleteControlLayer(tree: unknown, widgets: readonly Partial<Widget>[] | undefined): boolean {
  if (!Array.isArray(tree) || tree.length === 0) return false;
  const ids = new Set(Array.from(walkLayers<ControlLayerNode>(tree, MAX_LAYERS), ({ node }) => String(node.id)));
  return (widgets ?? []).every((widget) => !idOf(widget) || ids.has(idOf(widget)));
}

/** A tree of the widgets as the layout nests them. */
export const buildMobileControlLayer = (widgets: readonly Widget[], layout: { items?: Items } | undefined) =>
  buildTree(widgets, layout?.items ?? {}, ({ id, type }) => ({
    id,
    type,
    c_type: 1,
    chartShow: true,
    chartLock: false,
  }));

const NAMELESS_TYPES = ['DigitalClock', 'Clock', 'DataTime'];

/** The same with all that the layer panel of a designer shows. */
export function buildDashboardControlLayer(config: Partial<DashboardConfig>): ControlLayerNode[] {
  const items = config.layout?.items ?? {};
  const made = Date.now().toString(36);
  const widgets: readonly Widget[] = Array.isArray(config.charts) ? config.charts : [];
  return buildTree(widgets, items, (widget, position) => {
    const { id, type, name, container } = widget;
    const title = container?.title?.text || name || type || `Chart ${position + 1}`;
    const zIndex = items[id]?.zIndex ?? '';
    return {
      id,
      type,
      name: NAMELESS_TYPES.includes(type) ? '' : String(title),
      img_url: `_${type || 'Bar'}.png`,
      zIndex: zIndex === '' ? 99 + position : Number(zIndex),
      c_type: 1,
      cType: '',
      chartShow: true,
      chartLock: false,
      chartOpen: true,
      random: made + position,
    };
  });
}

interface Entry {
  node: ControlLayerNode;
  position: number;
  item: LayoutItem;
  parent?: string;
}

function buildTree(
  widgets: readonly Widget[],
  items: Items,
  nodeOf: (widget: Widget, position: number) => ControlLayerNode,
): ControlLayerNode[] {
  const entries = new Map<string, Entry>();
  widgets.forEach((widget, position) => {
    const id = idOf(widget);
    if (id) entries.set(id, { node: { ...nodeOf(widget, position), id }, position, item: items[id] ?? {} });
  });
  for (const [id, entry] of entries) {
    const parent = String(entry.item.parentId ?? '');
    if (parent !== id && isLayoutContainerType(entries.get(parent)?.node.type)) entry.parent = parent;
  }
  // Containers that contain themselves: whoever leads into such a ring leaves it, until it is open.
  for (const [id, entry] of entries) if (leadsIntoRing(id, entries)) delete entry.parent;

  const childrenOf = (parent?: string): ControlLayerNode[] =>
    [...entries.values()]
      .filter((entry) => entry.parent === parent)
      .sort(parent === undefined ? byPlace : byOrder)
      .map(({ node }) => finish(node, childrenOf(node.id)));
  return childrenOf();
}

function leadsIntoRing(id: string, entries: ReadonlyMap<string, Entry>): boolean {
  const passed = new Set<string>();
  for (let current: string | undefined = id; current !== undefined; current = entries.get(current)?.parent) {
    if (passed.has(current)) return true;
    passed.add(current);
  }
  return false;
}

function finish(node: ControlLayerNode, children: ControlLayerNode[]): ControlLayerNode {
  const { chartOpen, ...own } = node;
  if (children.length === 0 && !isLayoutContainerType(node.type)) return own;
  return { ...own, c_type: 2, ...(chartOpen !== undefined && { chartOpen }), children };
}

const numberOf = (value: unknown): number => Number(value) || 0;

const byPlace = (a: Entry, b: Entry): number =>
  numberOf(a.item.y) - numberOf(b.item.y) || numberOf(a.item.x) - numberOf(b.item.x) || a.position - b.position;

const byOrder = (a: Entry, b: Entry): number =>
  (a.item.order ?? b.item.order) === undefined ? byPlace(a, b) : numberOf(a.item.order) - numberOf(b.item.order);

/**
 * The stored tree while it knows every widget, else a new one that keeps what the author did to the old: names, folding,
 * and what is hidden or locked, alone or with its group.
 */
export function completeControlLayer(
  stored: unknown,
  widgets: readonly Widget[],
  layout: { items?: Items } | undefined,
): ControlLayerNode[] {
  if (hasCompleteControlLayer(stored, widgets)) return stored as ControlLayerNode[];
  const tree = buildMobileControlLayer(widgets, layout);
  const known = authorsFlags(stored);
  for (const { node } of walkLayers(tree, MAX_LAYERS)) Object.assign(node, known.get(node.id));
  return tree;
}

type Flags = Partial<Pick<ControlLayerNode, 'name' | 'chartShow' | 'chartLock' | 'chartOpen' | 'random'>>;

function authorsFlags(stored: unknown): Map<string, Flags> {
  const known = new Map<string, Flags>();
  if (!Array.isArray(stored)) return known;
  for (const { node, parent } of walkLayers<ControlLayerNode>(stored, MAX_LAYERS)) {
    const { name, chartOpen, random } = node;
    // A group is gone from the new tree. A container is still there, with its own flags.
    const group = parent?.node.type ? undefined : parent && known.get(String(parent.node.id));
    const flags: Flags = { name, chartOpen, random };
    flags.chartShow = node.chartShow !== false && group?.chartShow !== false;
    flags.chartLock = node.chartLock === true || group?.chartLock === true;
    known.set(String(node.id), Object.fromEntries(Object.entries(flags).filter(([, value]) => value !== undefined)));
  }
  return known;
}

/** The widgets that an author has hidden, alone or with what they belong to. */
export function hiddenWidgets(tree: readonly ControlLayerNode[] | undefined): Set<string> {
  const hidden = new Set<string>();
  for (const { node, parent } of walkLayers(tree, MAX_LAYERS)) {
    if (node.chartShow === false || (parent && hidden.has(String(parent.node.id)))) hidden.add(String(node.id));
  }
  return hidden;
}

/** How wide a page is shown on a phone, in pixels. */
export function resolveMobilePreviewWidth(width?: unknown, fallback?: unknown): number {
  const widths = [width, fallback].map((value) => Number.parseFloat(String(value)));
  return widths.find((value) => value > 0) ?? PHONE_WIDTH;
}

/** A dashboard as the phone preview takes it: with every widget in its tree and the width of a phone. */
export function normalizeDashboardForMobilePreview(config: DashboardConfig): DashboardConfig {
  const canvas = recordOf(config.canvas);
  const charts = Array.isArray(config.charts) ? config.charts : [];
  return {
    ...config,
    canvas: { ...canvas, previewWidth: resolveMobilePreviewWidth(canvas.previewWidth) },
    charts,
    controlLayer: hasCompleteControlLayer(config.controlLayer, charts)
      ? config.controlLayer
      : buildDashboardControlLayer({ ...config, charts }),
  };
}
