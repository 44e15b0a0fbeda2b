import type { ControlCondition, FilterEffect, FilterScopeEntry, WidgetFilter } from '../../../contracts/dashboard';
import { FieldType, type FilterParameter } from '../../../contracts/widget';
import { plainDate } from '../../../kernel/dates';
import { plainPeriod } from '../../../kernel/periods';
import { listOf } from '../../../kernel/records';
import type { RuntimeWidget } from '../widget';

/** What the filter controls of a dashboard mean for its other widgets. */

/** By the id of the widget that is filtered. */
export type FiltersByWidget = ReadonlyMap<string, readonly WidgetFilter[]>;

/** Zero and "no" are values. */
export function isEmptyValue(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isEmptyValue);
  return value === undefined || value === null || value === '' || Number.isNaN(value);
}

export const isFilterControl = ({ definitions }: RuntimeWidget): boolean => definitions.isFilterChart === true;

export const activeScope = (control: RuntimeWidget): FilterScopeEntry[] =>
  (control.getFilterchart?.()?.filterchart ?? []).filter((entry) => entry?.isuse);

/** The widgets that some control drives. */
export const drivenWidgets = (controls: readonly RuntimeWidget[]): Set<string> =>
  new Set(controls.flatMap((control) => activeScope(control).map(({ id }) => String(id))));

/** The conditions with which a control takes part: an empty one only when its author wants that. */
function conditionsInForce(conditions: readonly ControlCondition[], { filterEmpty = 'stop' }: FilterEffect) {
  return filterEmpty === 'empty' ? conditions : conditions.filter(({ value }) => !isEmptyValue(value));
}

/** What all controls ask of each widget that they drive. */
export function collectFilters(
  controls: readonly RuntimeWidget[],
  read: (control: RuntimeWidget) => readonly ControlCondition[] | undefined,
): FiltersByWidget {
  const filters = new Map<string, WidgetFilter[]>();
  for (const control of controls) {
    const scope = activeScope(control);
    const effect = control.getFilterchart?.()?.filterEffect ?? {};
    const conditions = scope.length > 0 ? conditionsInForce(read(control) ?? [], effect) : [];
    if (conditions.length === 0) continue;
    const done = new Set<string>();
    for (const { id, filed, type, data_type } of scope) {
      const kind = Number(type) === 2 ? 2 : 1;
      // A control filters a widget by one field and one parameter at most.
      const key = `${kind}:${id}`;
      if (done.has(key)) continue;
      done.add(key);
      const filter: WidgetFilter = { control: control.id, type: kind, filed, conditions: [...conditions] };
      if (kind === 1) filter.data_type = control.conditionType ?? data_type;
      filters.set(String(id), [...(filters.get(String(id)) ?? []), filter]);
    }
  }
  return filters;
}

export interface RequestParameter {
  name: string;
  value: unknown;
}

/** What the server is asked with: one value as it is, several as a list. */
export const parametersOf = (filters: readonly WidgetFilter[] = []): RequestParameter[] =>
  filters
    .filter(({ type }) => type === 2)
    .map(({ filed, conditions }) => {
      const values = conditions.map(({ value }) => value);
      return { name: filed, value: values.length === 1 ? plainPeriod(values[0]) : values.flat() };
    });

/** What a widget filters its rows by. */
export const fieldParametersOf = (filters: readonly WidgetFilter[] = []): FilterParameter[] =>
  filters
    .filter(({ type }) => type === 1)
    .flatMap(({ filed, data_type, conditions }) =>
      conditions.map(({ value, search_type }) => ({
        name: filed,
        value: comparable(value, data_type),
        search_type,
        // Without a type the data layer takes everything for dates.
        data_type: data_type || (typeof listOf(value)[0] === 'number' ? FieldType.number : FieldType.text),
      })),
    );

/** Controls show dates in the pattern of their author. Compared they are as exact as they were: a day is all of it. */
const comparable = (value: unknown, type: FieldType | undefined): unknown =>
  type === FieldType.date && typeof value === 'string' ? (plainDate(value) ?? value) : value;
