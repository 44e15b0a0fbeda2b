import type {
  ControlLayerNode,
  DashboardConfig,
  DashboardRelation,
  LayoutItem,
  RelationTarget,
} from '../../../contracts/dashboard';
import type { Interactions } from '../../../contracts/widget';
import { deepCopy, listOf, recordsIn } from '../../../kernel/records';
import { MAX_LAYERS } from '../../layers/layerTree';
import { findLayer } from '../../layers/nodes';
import { withContents } from './add';
import { patchLayers } from './flags';
import { groupLayers, newGroupId, widgetsBelow } from './group';
import { type Items, isFlow, layersOf, ON_TOP, settled } from './layers';
import { pageSizeOf, patchPage } from './page';
import { boxOf } from './place';

/** How far a copy stands from its source, to the right and down. */
const STEP = 20;

export interface Copied {
  next: DashboardConfig;
  /** The copies of the widgets that were asked for. */
  ids: string[];
  /** The copies of the layers that were asked for: widgets and groups. */
  entries: string[];
}

/**
 * Copies layers with all that belongs to them: contents of containers, settings, names and groups. A copy stays in the
 * container of its source, on top of it. The sources may come from an earlier state of the page.
 */
export function copyEntries(config: DashboardConfig, entries: readonly string[], source = config): Copied {
  const tree = layersOf(source);
  const chosen = entries.flatMap((id) => findLayer(tree, id, MAX_LAYERS)?.node ?? []);
  const below = widgetsBelow(source, chosen);
  const contents = new Set(below.flatMap((id) => withContents(source, [id]).slice(1)));
  const roots = below.filter((id) => !contents.has(id));
  const copies = new Map(withContents(source, roots).map((id) => [id, crypto.randomUUID() as string]));
  const types = new Map(config.charts.map(({ id, type }) => [String(id), type]));

  const charts = source.charts.flatMap((chart) => {
    const id = copies.get(String(chart.id));
    return id ? [{ ...deepCopy(chart), id, interactions: driving(chart.interactions, copies) }] : [];
  });
  const items: Record<string, LayoutItem> = { ...config.layout.items };
  // In the order of the sources, by which they lie over each other where they have no numbers.
  for (const id of new Set([...Object.keys(source.layout.items), ...copies.keys()])) {
    const copy = copies.get(id);
    if (copy) items[copy] = copyPlace(id, source.layout.items, copies, types);
  }
  let next = settled({
    ...config,
    charts: [...config.charts, ...charts],
    layout: { ...config.layout, items },
    relations: [...config.relations, ...relationsOf(source, copies)],
  });

  for (const [id, copy] of copies) next = patchLayers(next, [copy], flagsOf(tree, id, roots.includes(id)));
  const ids = roots.map((id) => copies.get(id)!);
  const made = chosen.flatMap((node) => {
    if (copies.has(node.id)) return [copies.get(node.id)!];
    const members = widgetsBelow(source, [node]).flatMap((id) => copies.get(id) ?? []);
    const groupId = newGroupId(next);
    const grouped = members.length > 1 ? groupLayers(next, members, groupId) : undefined;
    if (!grouped) return members;
    next = patchLayers(grouped, [groupId], { name: node.name });
    return [groupId];
  });
  return { next: withRoom(next, ids, source), ids, entries: made };
}

/** A page grows for copies from a longer one: below its end nobody could see or reach them. */
function withRoom(config: DashboardConfig, ids: readonly string[], source: DashboardConfig): DashboardConfig {
  const { height } = pageSizeOf(config);
  if (pageSizeOf(source).height <= height) return config;
  const items = ids.map((id) => config.layout.items[id]).filter((item) => item && !item.parentId);
  const bottom = Math.max(0, ...items.map(boxOf).map((box) => box.y + box.height));
  return bottom - STEP > height ? patchPage(config, { height: Math.ceil(bottom) }) : config;
}

/** A filter that is copied with widgets that it drives is one for the copies. */
function driving(interactions: Interactions, copies: ReadonlyMap<string, string>): Interactions {
  const { filterControl } = interactions ?? {};
  if (!Array.isArray(filterControl?.filterScope)) return deepCopy(interactions);
  const filterScope = recordsIn(filterControl.filterScope).map((entry) => {
    const id = copies.get(String(entry.id));
    return id ? { ...entry, id } : entry;
  });
  return deepCopy({ ...interactions, filterControl: { ...filterControl, filterScope } });
}

/** What copied widgets do to each other, their copies do too. */
function relationsOf({ relations }: DashboardConfig, copies: ReadonlyMap<string, string>): DashboardRelation[] {
  return relations.flatMap((relation) => {
    const source = copies.get(String(relation.source));
    if (!source || relation.type === 'drillthrough') return [];
    const targets = listOf(relation.targets).flatMap((target): RelationTarget[] => {
      const chart = copies.get(String(typeof target === 'object' ? target.chart : target));
      if (!chart) return [];
      return [typeof target === 'object' ? { ...target, chart } : chart];
    });
    return targets.length > 0 ? [{ ...relation, source, targets }] : [];
  });
}

function copyPlace(
  id: string,
  items: Items,
  copies: ReadonlyMap<string, string>,
  types: ReadonlyMap<string, string>,
): LayoutItem {
  const item = items[id] ?? {};
  const parent = String(item.parentId ?? '');
  if (copies.has(parent)) return { ...item, parentId: copies.get(parent) };
  const { x, y, width, height } = boxOf(item);
  const place = { ...item, x: x + STEP, y: y + STEP, width, height, zIndex: ON_TOP + (Number(item.zIndex) || 0) };
  // In a row right behind its source.
  if (isFlow(types.get(parent))) return { ...place, order: (Number(item.order) || 0) + 0.5 };
  if (!parent || types.has(parent)) return place;
  const { parentId: _parent, slotId: _slot, ...free } = place;
  return free;
}

/** Names and what is hidden inside come along. Whoever copies something wants to move the copy. */
function flagsOf(tree: readonly ControlLayerNode[], id: string, isRoot: boolean): Partial<ControlLayerNode> {
  const { name, chartShow, chartLock, chartOpen } = findLayer(tree, id, MAX_LAYERS)?.node ?? {};
  const flags = { name, chartOpen, ...(!isRoot && { chartShow, chartLock }) };
  return Object.fromEntries(Object.entries(flags).filter(([, value]) => value !== undefined));
}
