/*
 * Walks the schema from the root and builds a copy in which each field carries its state, its
 * resolved templates, its loaded options and whether it is hidden. `draw` handles one field and
 * hands nested ones to `drawAll`, which calls `draw` again with a longer key and path. The values
 * are returned as they are.
 */
import type { FormField, FormSchema } from '../../contracts/form';
import type { Json } from '../../contracts/widget';
import { isHidden } from './isHidden';
import { placesOf } from './reactions/changes';
import { resolveSchemaTemplates } from './reactions/templates';
import { optionsOf } from './schema/options';
import { fieldEntries } from './schema/order';
import { type DataPath, isRowList, rowPathText } from './schema/paths';
import { type FormState, mergeField } from './store';
import { hasRuledChoices } from './values/kind';
import { optionsKey, type RemoteOptions } from './values/remoteOptions';

/** The form as the user sees it: states and templates in place, and the options that came from elsewhere. */
export function takeSnapshot(
  state: FormState,
  loads: RemoteOptions,
  share: Json,
): { schema: FormSchema; values: Json } {
  const { schema, states, values, asWritten } = state;
  const draw = (field: FormField, key: string, path: DataPath): FormField => {
    const merged = mergeField(field, states[key]);
    // Templates are resolved after the merge, so those that a state brings in are resolved too.
    const drawn = asWritten ? merged : resolveSchemaTemplates(merged, values, path);
    const source = optionsKey(drawn, share);
    const places = placesOf(key, values);
    // The copy matters: without a state `mergeField` returns the schema's own field, and the
    // assignments to `full` below would otherwise write into it.
    const full = source ? mergeField(drawn, { props: { options: loads.read(source).options } }) : { ...drawn };
    const choices = hasRuledChoices(field)
      ? places.flatMap((place) => optionsOf(states[rowPathText(place)] ?? {}))
      : [];
    // Choices ruled per row are joined over all rows, and they replace other options only if there
    // are some.
    if (choices.length > 0) full.props = { ...full.props, options: choices };
    // A column is there as long as one row shows it.
    if (places.length > 0) full.hidden = places.every((place) => isHidden(state, field, key, place));
    if (isRowList(field)) {
      // One drawing stands for all rows: its keys contain "[]", while its templates are read as in
      // row 0.
      return { ...full, items: { ...field.items, properties: drawAll(field.items, `${key}[]`, [...path, 0]) } };
    }
    return field.properties ? { ...full, properties: drawAll(field, key, path) } : full;
  };
  const drawAll = ({ properties }: FormField, key: string, path: DataPath) =>
    Object.fromEntries(
      fieldEntries(properties).map(([name, field]) => [
        name,
        draw(field, key ? `${key}.${name}` : name, [...path, name]),
      ]),
    );
  return {
    schema: { ...resolveSchemaTemplates(schema, values), properties: drawAll(schema, '', []) } as FormSchema,
    values,
  };
}
