import type { FieldSchema, FlowStep } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { isRecord, recordOf } from '../../../kernel/records';

/** Between a step's id and the key of its field: one form holds the fields of several steps. */
export const IdKey = '__';

export const fieldKey = (node: number, key: string) => `${node}${IdKey}${key}`;
/** The key without its step; fields inside others have none. */
export const ownKey = (key: string) => key.replace(new RegExp(`^\\d+${IdKey}`), '');

type Widget = NonNullable<FieldSchema['widget']>;

/**
 * A field as the configuration page shows it: the step's own, with what the page's entry says laid over it. The entry's
 * widget "input" keeps the step's control but allows no references.
 */
export function mergeField(entry: FieldSchema, own: FieldSchema | undefined): FieldSchema {
  const widget: Widget = { ...own?.widget };
  if (isRecord(entry.widget)) {
    const { type, props, ...members } = entry.widget as Widget;
    const isPlain = type === 'input';
    Object.assign(widget, members, type && !isPlain && { type });
    const added = { ...props, ...(isPlain && { allow_reference: false }) };
    if (Object.keys(added).length) widget.props = { ...widget.props, ...added };
  }
  return {
    ...own,
    ...entry,
    widget,
    children: entry.children?.map((child) =>
      mergeField(
        { ...child, node_id: entry.node_id },
        own?.children?.find(({ key }) => key === child.key),
      ),
    ),
  };
}

/** The page's entries as the fields of one form. A step that could not be read leaves its entries as they are. */
export function quickFields(entries: readonly FieldSchema[], steps: Readonly<Record<number, FlowStep>>): FieldSchema[] {
  return entries.map((entry) => {
    const node = entry.node_id ?? 0;
    const own = steps[node]?.input_fields?.find(({ key }) => key === entry.key);
    return { ...mergeField(entry, own), key: fieldKey(node, entry.key) };
  });
}

/** The saved values of the steps under the names of that form. */
export const quickValues = (
  steps: Readonly<Record<number, FlowStep>>,
  read: (step: FlowStep) => unknown = ({ params }) => params,
): Json =>
  Object.fromEntries(
    Object.values(steps).flatMap((step) => {
      const values = read(step);
      return Object.entries(recordOf(values)).map(([key, value]) => [fieldKey(step.id, key), value]);
    }),
  );

/** Of the form's values those of one step, under its own names. */
export function valuesOfStep(values: Json, node: number): Json {
  const own = Object.entries(values).filter(([key]) => key.startsWith(fieldKey(node, '')));
  return Object.fromEntries(own.map(([key, value]) => [ownKey(key), value]));
}
