/** What follows from a choice in one component of a page: the filters of others. */
import { FieldType, type Interactions } from '../../../contracts/widget';
import { longPeriodBounds } from '../../../kernel/dates';
import { isGiven } from '../../../kernel/records';
import type { InteractionFilter } from '../queries/client';
import { getRuntimeFilterBinding } from '../queries/parameters';
import type { HtmlBiComponent, HtmlBiInteraction, HtmlBiReportDocument } from '../types';

/** Ids come from pages and their scripts: "constructor" is one like any other. */
export const componentOf = ({ components }: HtmlBiReportDocument, id: string): HtmlBiComponent | undefined =>
  Object.hasOwn(components, id) ? components[id] : undefined;

/** The filters that a component sets. Fields and drop-downs without any filter all that reads the same source. */
export function getComponentInteractions(document: HtmlBiReportDocument, componentId: string): HtmlBiInteraction[] {
  const explicit = Object.values(document.interactions).filter(
    ({ type, trigger }) => type === 'filter' && trigger?.component === componentId,
  );
  if (explicit.length > 0) return explicit;
  const component = componentOf(document, componentId);
  const binding = component && getRuntimeFilterBinding(component);
  if (binding?.kind !== 'field' || !component?.query.source) return [];
  const { name: field } = binding;
  const targets = Object.entries(document.components)
    .filter(
      ([id, { kind, query }]) => id !== componentId && kind !== 'filter' && query.source === component.query.source,
    )
    .map(([id]) => ({ component: id, field }));
  if (targets.length === 0) return [];
  const trigger = { component: componentId, event: 'change' as const, field };
  return [{ type: 'filter', trigger, targets, empty_behavior: 'show_all' }];
}

/** The same for the widget that shows the component. */
export function compileComponentInteractions(
  document: HtmlBiReportDocument,
  componentId: string,
  resolveComponentId = (id: string) => id,
): Interactions {
  const interactions = getComponentInteractions(document, componentId);
  if (interactions.length === 0) return {};
  const filterScope = interactions.flatMap(({ targets }) =>
    targets.map(({ component, field }) => ({
      ...{ id: resolveComponentId(component), data_type: FieldType.text, type: 1 },
      ...{ filed: field, isuse: true }, // the name that widgets read
    })),
  );
  const isClicked = interactions.some(({ trigger }) => trigger.event === 'click');
  return {
    filterControl: { filterScope },
    ...(isClicked && { click: { dataPoint: 'crossFilter', axisLabel: 'crossFilter' } }),
  };
}

/** One value says a year, a month, a day or a minute. Quarters and hours are ranges. */
function filtersBy(field: string, value: unknown): InteractionFilter[] {
  const [first, next] = longPeriodBounds(value) ?? [];
  if (first === undefined) return [{ field, operator: 'eq', value }];
  return [
    { field, operator: 'gte', value: first },
    { field, operator: 'lt', value: next },
  ];
}

/** The filters of every component that some interaction can reach; an empty list shows all of it. */
export function buildActiveInteractionFilters(
  document: HtmlBiReportDocument,
  activeValues: ReadonlyMap<string, unknown>,
): Map<string, InteractionFilter[]> {
  const filters = new Map<string, InteractionFilter[]>();
  const triggers = Object.values(document.interactions).map(({ trigger }) => trigger?.component);
  for (const id of new Set([...Object.keys(document.components), ...triggers])) {
    const value = activeValues.get(id);
    for (const { targets } of getComponentInteractions(document, id)) {
      for (const { component, field } of targets) {
        const own = filters.get(component) ?? [];
        filters.set(component, own);
        if (isGiven(value)) own.push(...filtersBy(field, value));
      }
    }
  }
  return filters;
}
