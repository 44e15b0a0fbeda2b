/** The data sheets and forms that a user sends along as context. */
import { type DataNode, getDataSelectionKey, type SheetNames } from '../../shell/ui/data/dataNodes';
import type { ChatResource, Message, MessageMetadata } from '../core/types';

/**
 * Both lists have the same order: keys[i] is the key of nodes[i].
 */
export interface DataSelection {
  keys: string[];
  nodes: DataNode[];
}

const NOTHING: DataSelection = { keys: [], nodes: [] };

/** What a send carries of the choice. */
export function toResources(nodes: readonly DataNode[]): ChatResource[] {
  // Whatever isn't a form goes out as 'datasheet', a 'table' included. The id falls back to the
  // key when it is null or undefined.
  return nodes.map(({ type, id, key, title }) => ({
    type: type === 'form' ? 'form' : 'datasheet',
    id: id ?? key,
    name: title,
  }));
}

interface StoredResource {
  type?: string;
  id?: string | number;
  key?: string | number;
  value?: string | number;
  name?: string;
  title?: string;
}

const DATA_TYPES = ['datasheet', 'table', 'form'];

export function getDatasheetsFromMetadata(
  metadata: MessageMetadata | undefined,
  sheetNames: SheetNames = new Map(),
): DataSelection {
  // The first of the two that is an array counts, even if it is empty: resource_refs of [] hides a
  // filled resources.
  const resources: (StoredResource | null)[] = [metadata?.resource_refs, metadata?.resources].find(Array.isArray) ?? [];
  const nodes = new Map<string, DataNode>();
  for (const { type = '', id, key, value, name, title } of resources.filter((entry) => entry !== null)) {
    // Empty strings and 0 are passed over here, so an id of '' with a key of 5 gives '5'.
    const identity = String(id || key || value || '').trim();
    if (!DATA_TYPES.includes(type) || !identity) continue;
    const nodeKey = getDataSelectionKey(type, identity);
    // The first entry of a sheet wins, with its title and its place in the order.
    if (nodes.has(nodeKey)) continue;
    const shown = name || title || sheetNames.get(identity) || identity;
    nodes.set(nodeKey, { key: nodeKey, id: identity, title: shown, type: type as DataNode['type'] });
  }
  return { keys: [...nodes.keys()], nodes: [...nodes.values()] };
}

/** The choice of the last message that recorded one; an empty one ends an earlier one. */
export function getLastUserDatasheets(messages: readonly Message[], sheetNames?: SheetNames): DataSelection {
  // Asks whether the field exists, not whether it has entries, so a message that recorded [] is
  // found before older ones with sheets.
  const recorded = messages.findLast(
    ({ role, metadata }) =>
      role === 'user' && metadata && (Object.hasOwn(metadata, 'resource_refs') || Object.hasOwn(metadata, 'resources')),
  );
  return recorded ? getDatasheetsFromMetadata(recorded.metadata, sheetNames) : NOTHING;
}
