/** Skills and connectors: how an agent is to work on a message. */
import type { ReactNode } from 'react';
import type { Message, MessageMetadata } from '../core/types';

/** A work mode is chosen as "a:" and the id of a skill, or "c:" and the id of a connector. */
const SKILL = 'a:';
const CONNECTOR = 'c:';

export interface WorkModeOption {
  value: string;
  label: ReactNode;
  description?: string;
}

export interface WorkModeGroup {
  label: string;
  options: WorkModeOption[];
}

export interface SkillItem {
  id: string | number;
  display_name?: string;
  name?: string;
}

export interface ConnectorItem {
  id: string | number;
  name?: string;
  connector_type?: string;
}

interface NamedRecord {
  id?: unknown;
  name?: unknown;
  display_name?: unknown;
  title?: unknown;
  connector_type?: unknown;
}

/**
 * Ids come as numbers or strings, and this makes them comparable: 7 and ' 7 ' both become '7'.
 * Null and undefined become '', which callers treat as missing, while 0 becomes '0' and stays an
 * id.
 */
const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value).trim());
/**
 * Values with another prefix are dropped: for 'a:', the list ['a:3', 'c:4'] gives ['3'].
 */
const idsWith = (prefix: string) => (values: readonly string[]) =>
  values.filter((value) => value.startsWith(prefix)).map((value) => value.slice(prefix.length));

export const skillMode = (id: string | number) => SKILL + id;
export const connectorMode = (id: string | number) => CONNECTOR + id;
export const skillIdsOf = idsWith(SKILL);
export const connectorIdsOf = idsWith(CONNECTOR);

/** The work mode of a template's skill. */
export function findSkillMode(groups: readonly WorkModeGroup[], skillId: string | number): string | undefined {
  const options = groups.flatMap((group) => group.options);
  // Strips just the skill prefix, so an option 'a:12' or a bare '12' matches skill 12, while
  // 'c:12' keeps its prefix and can't be taken for it. The option's own value is returned, prefix
  // or not.
  return options.find(({ value }) => value.replace(/^a:/, '') === String(skillId))?.value;
}

/**
 * Records without an id or a name to show are left out. When two have the same id, the later one
 * wins.
 */
export function buildSkillIdNameMap(skills: readonly NamedRecord[]): Map<string, SkillItem> {
  return new Map(
    skills.flatMap(({ id, display_name, name, title }): [string, SkillItem][] => {
      const shown = textOf(display_name || name || title);
      return textOf(id) && shown ? [[textOf(id), { id: textOf(id), display_name: shown, name: textOf(name) }]] : [];
    }),
  );
}

export function buildConnectorIdNameMap(connectors: readonly NamedRecord[]): Map<string, ConnectorItem> {
  return new Map(
    connectors.flatMap(({ id, name, display_name, connector_type }): [string, ConnectorItem][] => {
      // The order is the reverse of the one for skills: `name` comes before `display_name`.
      const shown = textOf(name || display_name);
      if (!textOf(id) || !shown) return [];
      return [[textOf(id), { id: textOf(id), name: shown, connector_type: textOf(connector_type) }]];
    }),
  );
}

interface SelectionKeys {
  idsKey: string;
  itemsKey: string;
}

export const SKILL_KEYS: SelectionKeys = { idsKey: 'skill_ids', itemsKey: 'skills' };
export const CONNECTOR_KEYS: SelectionKeys = { idsKey: 'connector_ids', itemsKey: 'connectors' };

/** Completes ids and items from each other; `resolveNames` is asked once for the items without a name. */
export function enrichSelectionMetadata<Metadata extends MessageMetadata | undefined>(
  metadata: Metadata,
  { idsKey, itemsKey }: SelectionKeys,
  resolveNames?: (ids: string[]) => ReadonlyMap<string, object>,
): Metadata {
  const listOf = (key: string): unknown[] => (Array.isArray(metadata?.[key]) ? (metadata[key] as unknown[]) : []);
  const items = listOf(itemsKey) as (NamedRecord | null)[];
  const ids = listOf(idsKey);
  // With nothing to complete, the caller gets its own object back, without empty lists added.
  if (!items.length && !ids.length) return metadata;

  // Maps each id to its named item, or to undefined while the name is unknown. A Map keeps the
  // order of insertion, so ids from items come first and the remaining ids follow.
  const named = new Map<string, object | undefined>();
  for (const item of items) {
    const id = textOf(item?.id);
    const isNamed = Boolean(item?.name || item?.display_name || item?.title);
    // The first named item of an id stays. A nameless one is replaced by a named duplicate further
    // on, but keeps its place.
    if (id && !named.get(id)) named.set(id, isNamed && item ? item : undefined);
  }
  for (const id of ids.map(textOf)) if (id && !named.has(id)) named.set(id, undefined);
  const nameless = [...named].filter(([, item]) => !item).map(([id]) => id);
  const resolved = (nameless.length && resolveNames?.(nameless)) || new Map<string, object>();
  // Items [{ id: 1, name: 'A' }, { id: 2 }] with ids [3, 2] give the ids ['1', '2', '3']. Item 1
  // stays as it was, 2 and 3 are looked up, and one that isn't found gets an empty name.
  return {
    ...metadata,
    [idsKey]: [...named.keys()],
    [itemsKey]: [...named].map(([id, item]) => item ?? resolved.get(id) ?? { id, name: '' }),
  };
}

/** The skills and connectors of the user's last message. */
export function getLastUserWorkModes(messages: readonly Message[]): string[] {
  // The last user message counts even if it has no metadata; the result is then empty, and earlier
  // messages aren't searched.
  const metadata = messages.findLast(({ role }) => role === 'user')?.metadata;
  const idsOf = (keys: SelectionKeys) => {
    const ids = enrichSelectionMetadata(metadata, keys)?.[keys.idsKey];
    return Array.isArray(ids) ? ids.map(textOf).filter(Boolean) : [];
  };
  return [...idsOf(SKILL_KEYS).map(skillMode), ...idsOf(CONNECTOR_KEYS).map(connectorMode)];
}
