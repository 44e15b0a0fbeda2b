import type { FilterEvent, FilterScopeEntry } from '../../../contracts/dashboard';
import type { RuntimeWidget, RuntimeWidgets } from '../widget';

/** What a filter control of an ad-hoc page has published, with all that its author said about it. */
export function enrichFilterEvent(source: RuntimeWidget, event: FilterEvent): FilterEvent {
  const { filterchart = [], filterEffect } = source.getFilterchart?.() ?? {};
  const isSame = (a: FilterEvent['params'][number], b: FilterScopeEntry) =>
    String(a.id) === String(b.id) && String(a.filed ?? '') === String(b.filed ?? '');
  return {
    ...event,
    params: event.params.map((entry) => ({ ...filterchart.find((own) => isSame(entry, own)), ...entry })),
    filterEffect: filterEffect ?? (source.chartConfig.filterEffect as FilterEvent['filterEffect']) ?? {},
  };
}

/** The widgets that a filter event names. */
export const targetsOf = ({ params = [] }: FilterEvent, charts: RuntimeWidgets): RuntimeWidgets =>
  Object.fromEntries(params.flatMap(({ id }) => (charts[id] ? [[String(id), charts[id]]] : [])));
