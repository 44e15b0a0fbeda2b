import type { FieldLists } from '../../../contracts/widget';
import { isMissing } from '../../../kernel/records';
import { shownFields } from '../texts/fields';

/** A click as the event panel keeps it. */
export interface ChartClickEvent {
  /** 1 a mark, or any column of a table; 2 a label of an axis; or the id of a column's field. */
  position?: number | string;
  /** 1 linkage, 2 drill, 3 drill-through. */
  eventType: number;
  content?: unknown;
  url?: string;
  targetType?: string;
}

export interface Named<Value> {
  name: string;
  value: Value;
}

/** The name of a choice. Records may have a number as text. */
export const show_name = (options: readonly Named<unknown>[], value: unknown): string =>
  options.find((option) => String(option.value) === String(value))?.name ?? '';

/** The columns of a table that can be clicked, by the ids of their fields, and the events with those ids in place of older names. */
export function buildTableEventPositionModel(
  { indexs, columns }: FieldLists,
  type: string | undefined,
  events: readonly ChartClickEvent[],
): { options: Named<string>[]; events: ChartClickEvent[] } {
  // The values of a cross table stand below its dimensions.
  const fields = type === 'Crosstabs' ? columns : [...columns, ...indexs];
  const names = new Map(shownFields({ indexs, columns }).map(({ uuid, name }) => [uuid, name]));
  const ids = new Map(fields.flatMap(({ uuid, field, name }) => [field, name].map((alias) => [alias, uuid] as const)));
  for (const { uuid } of fields) ids.set(uuid, uuid);
  return {
    options: [...new Set(fields.map(({ uuid }) => uuid))].map((uuid) => ({ name: names.get(uuid)!, value: uuid })),
    events: events.map((event) => {
      const id = isMissing(event.position) ? undefined : ids.get(String(event.position));
      return id === undefined || id === event.position ? event : { ...event, position: id };
    }),
  };
}
