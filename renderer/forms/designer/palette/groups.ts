import type { FormSchema } from '../../../contracts/form';
import type { WidgetDefinition } from '../../render/registry';
import { childEntries, type FieldPath, getFieldAtPath, isContainer, splitFieldPath } from '../lookups';
import type { PaletteItemRecord } from '../store';

export interface PaletteGroup {
  key: string;
  title: string;
  items: readonly PaletteItemRecord[];
}

/** The widgets that offer themselves to authors, by group: first the given groups, then others as they are met. */
export function buildPaletteGroups(
  definitions: readonly Pick<WidgetDefinition, 'widget' | 'palette'>[] = [],
  presets: readonly (Omit<PaletteGroup, 'items'> & Partial<PaletteGroup>)[] = [],
): PaletteGroup[] {
  const groups = new Map(presets.map(({ key, title, items = [] }) => [key, { key, title, items: [...items] }]));
  for (const { widget, palette } of definitions) {
    if (!palette) continue;
    const { group: key = 'custom', groupTitle, ...entry } = palette;
    const group = groups.get(key) ?? { key, title: groupTitle || key, items: [] };
    groups.set(key, group);
    group.items.push({ ...entry, widget });
  }
  return [...groups.values()].filter(({ items }) => items.length > 0);
}

/** Where a clicked widget goes: into the selected container, behind the selected field, or to the end of the form. */
export function getPaletteInsertPosition(
  schema: FormSchema,
  selected: FieldPath | null,
): { parentPath: FieldPath; index: number } {
  const field = getFieldAtPath(schema, selected);
  if (!selected || !field) return { parentPath: [], index: childEntries(schema).length };
  if (isContainer(field)) return { parentPath: selected, index: childEntries(field).length };
  const { parentPath, id } = splitFieldPath(selected);
  const siblings = childEntries(parentPath.length ? getFieldAtPath(schema, parentPath) : schema);
  return { parentPath, index: siblings.findIndex(([key]) => key === id) + 1 };
}
