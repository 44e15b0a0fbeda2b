import { isRecord } from '../../../kernel/records';
import type { TemplateGroup, TemplateImport } from '../../../services/datasheet';
import type { DatasourceSummary } from '../../../services/datasource';

/** Names of the catalogue as text, in whichever form they come. */
export function normalizeText(value: unknown): string {
  if (typeof value === 'string') return value;
  if (typeof value === 'number') return String(value);
  const parts = Array.isArray(value) ? value : isRecord(value) ? Object.values(value) : [];
  return parts.map(normalizeText).filter(Boolean).join(' ');
}

export interface ShownGroup {
  id: string;
  title: string;
  update_time: string;
  items: { id: string; name: string }[];
}

/** The templates by the software for which they are made. Groups without any are left out. */
export function templateGroups(groups: readonly TemplateGroup[] = []): ShownGroup[] {
  return groups
    .map(({ name, files, update_time = '' }, place) => {
      const id = `${normalizeText(name)}__${place}`;
      const items = (files ?? [])
        .map((file, position) => ({ id: `${id}::${normalizeText(file)}__${position}`, name: normalizeText(file) }))
        .filter((item) => item.name);
      return { id, title: normalizeText(name), update_time, items };
    })
    .filter(({ title, items }) => title && items.length);
}

const plain = (text: unknown) => normalizeText(text).trim().toLowerCase();

/** The connections to databases of this software. */
export function connectionsFor(title: string, connections: readonly DatasourceSummary[]) {
  const software = plain(title);
  return connections
    .filter(({ id, name, soft_version }) => software && id && name && plain(soft_version) === software)
    .map(({ id, name }) => ({ label: name, value: id }));
}

/** What an import sends: the chosen templates of each group, with the group's connection. */
export function importInfo(
  groups: readonly ShownGroup[],
  chosen: ReadonlySet<string>,
  connections: Readonly<Record<string, TemplateImport['info'][0]['datasource'] | undefined>>,
): TemplateImport['info'] {
  return groups.flatMap(({ id, title, items }) => {
    const templates = items.filter((item) => chosen.has(item.id)).map(({ name }) => name);
    return templates.length ? [{ datasource: connections[id] ?? '', soft: title, templates }] : [];
  });
}
