/** The knowledge bases that a user sends along, as they stand in the metadata of the messages. */
import type { Message, MessageMetadata } from '../core/types';

export interface KnowledgeNode {
  id: string;
  key: string;
  title: string;
  type: 'knowledge_base';
}

export interface KnowledgeSelection {
  ids: string[];
  nodes: KnowledgeNode[];
}

/** Servers and pages name the same members differently. */
interface KnowledgeEntry {
  id?: string | number;
  key?: string | number;
  value?: string | number;
  name?: string;
  title?: string;
}

export type KnowledgeNames = ReadonlyMap<string, string>;

const NO_NAMES: KnowledgeNames = new Map();

const normalizeId = (id: unknown) => (id === undefined || id === null ? '' : String(id).trim());
const idOf = (entry: KnowledgeEntry | null | undefined) => normalizeId(entry?.id || entry?.key || entry?.value);
const nameOf = (entry: KnowledgeEntry | undefined) => entry?.name || entry?.title;
const listOf = <Item>(value: unknown): Item[] => (Array.isArray(value) ? value : []);
const nodeOf = (id: string, title: string): KnowledgeNode => ({ id, key: id, title, type: 'knowledge_base' });

export function buildKnowledgeBaseNameMap(list: readonly KnowledgeEntry[]): KnowledgeNames {
  return new Map(list.filter(idOf).map((entry) => [idOf(entry), nameOf(entry) || idOf(entry)]));
}

/** Entries before plain ids: they may bring a name. */
function entriesOf(metadata: MessageMetadata | undefined): { id: string; name?: string }[] {
  const entries = listOf<KnowledgeEntry>(metadata?.knowledge_bases).map((entry) => ({
    id: idOf(entry),
    name: nameOf(entry),
  }));
  const ids = listOf<unknown>(metadata?.knowledge_base_ids).map((id) => ({ id: normalizeId(id), name: undefined }));
  return [...entries, ...ids].filter(({ id }) => id);
}

export function collectMessageKnowledgeBaseIds(messages: readonly Message[]): string[] {
  const ids = messages.flatMap(({ metadata }) => [
    ...listOf<unknown>(metadata?.knowledge_base_ids).map(normalizeId),
    ...listOf<KnowledgeEntry>(metadata?.knowledge_bases).map(idOf),
  ]);
  return [...new Set(ids.filter(Boolean))];
}

/** Completes ids and entries from each other, so that a message names what it was sent with. */
export function enrichKnowledgeBaseMetadata<Metadata extends MessageMetadata | undefined>(
  metadata: Metadata,
  names: KnowledgeNames = NO_NAMES,
): Metadata {
  const entries = entriesOf(metadata);
  if (!entries.length) return metadata;
  const items = new Map<string, { id: string; name: string }>();
  for (const { id, name } of entries) {
    if (name || !items.has(id)) items.set(id, { id, name: name || names.get(id) || id });
  }
  return { ...metadata, knowledge_base_ids: [...items.keys()], knowledge_bases: [...items.values()] };
}

export function getKnowledgeBasesFromMetadata(
  metadata: MessageMetadata | undefined,
  names: KnowledgeNames = NO_NAMES,
): KnowledgeSelection {
  const nodes = new Map<string, KnowledgeNode>();
  for (const { id, name } of entriesOf(metadata)) {
    if (!nodes.has(id)) nodes.set(id, nodeOf(id, name || names.get(id) || id));
  }
  return { ids: [...nodes.keys()], nodes: [...nodes.values()] };
}

/** The last choice that was not empty. */
export function getLastUserKnowledgeBases(messages: readonly Message[], names?: KnowledgeNames): KnowledgeSelection {
  for (const { role, metadata } of messages.toReversed()) {
    if (role !== 'user') continue;
    const selection = getKnowledgeBasesFromMetadata(metadata, names);
    if (selection.ids.length) return selection;
  }
  return { ids: [], nodes: [] };
}

/** Without the knowledge bases that the user can no longer use. */
export function filterAvailableKnowledgeBaseSelection(
  { ids, nodes }: KnowledgeSelection,
  available: readonly KnowledgeEntry[],
): KnowledgeSelection {
  const usable = new Map(available.map((entry) => [idOf(entry), entry]));
  const kept = ids.map(normalizeId).filter((id) => usable.has(id));
  const titles = new Map(nodes.map((node) => [normalizeId(node.id || node.key), node.title]));
  return { ids: kept, nodes: kept.map((id) => nodeOf(id, nameOf(usable.get(id)) || titles.get(id) || id)) };
}
