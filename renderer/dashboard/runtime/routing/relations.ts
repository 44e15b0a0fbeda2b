/*
 * Sorts the saved relations of a dashboard into three maps keyed by the source widget, so that one
 * lookup gives the targets of that source. Input is read leniently: whatever is no list gives
 * three empty maps, and entries without type or source are passed over.
 */
import type { DashboardRelation, RelationMaps, RelationTarget } from '../../../contracts/dashboard';
import { isRecord, listOf } from '../../../kernel/records';

const targetOf = (target: RelationTarget): { chart: string | number; field?: string } =>
  isRecord(target) ? (target as { chart: string | number; field?: string }) : { chart: target };

/** Who filters whom and who leads where, by the widget from which it starts. */
export function buildRelationMaps(relations: unknown): RelationMaps {
  const maps: RelationMaps = { crossFilters: new Map(), filters: new Map(), drillthroughs: new Map() };
  // Appends to what the source already has, so two relations from one widget keep the targets of
  // both, in saved order.
  const add = <Entry>(map: Map<string, Entry[]>, source: string, entries: Entry[]) =>
    map.set(source, [...(map.get(source) ?? []), ...entries]);
  for (const relation of Array.isArray(relations) ? (relations as (DashboardRelation | null)[]) : []) {
    if (!relation?.type || !relation.source) continue;
    const source = String(relation.source);
    if (relation.type === 'crossFilter') {
      add(maps.crossFilters, source, listOf(relation.targets).map(targetOf));
    } else if (relation.type === 'filter') {
      add(maps.filters, source, listOf(relation.targets).map(targetOf));
    } else if (relation.type === 'drillthrough') {
      const { url, target = '_blank' } = relation.target ?? {};
      // Without a url the source still gets its key, with an empty list.
      add(maps.drillthroughs, source, url === undefined ? [] : [{ url, target }]);
    }
  }
  return maps;
}
