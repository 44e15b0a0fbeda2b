/** Folders and knowledge bases as the resource pages take them. */
import type { KnowledgeTreeNode } from '../../../services/agent/knowledge';
import type { Id } from '../../../services/agent/request';
import {
  isFolder,
  type NodeKey,
  pathToResource,
  type ResourceNode,
  ROOT_KEY,
} from '../../../shell/ui/resource/resourceNode';
import { entityKey, folderKey } from '../../../shell/ui/resource/toResourceTree';

export const BASE = 'knowledge_base';

/** A folder and a knowledge base may have the same number, so the key tells them apart. */
function nodeOf({ type, id, key, name, title, children, icon, color }: KnowledgeTreeNode): ResourceNode {
  const own = id ?? key ?? '';
  const text = title || name || String(own);
  if (type !== 'folder') return { key: entityKey(own), id: own, title: text, type: BASE, icon, color };
  return { key: folderKey(own), id: own, title: text, type: 'folder', children: nodesOf(children) };
}

/** A server may put a root of its own around the others. */
const nodesOf = (nodes: KnowledgeTreeNode[] = []): ResourceNode[] =>
  nodes.flatMap((node) => (node.type === 'all' ? nodesOf(node.children) : [nodeOf(node)]));

export const toKnowledgeTree = (answer: KnowledgeTreeNode[]): ResourceNode => ({
  key: ROOT_KEY,
  type: ROOT_KEY,
  title: '',
  checkable: false,
  children: nodesOf(Array.isArray(answer) ? answer : []),
});

/** The id as the server knows it; null for the root. */
export const serverIdOf = (id: Id | undefined): Id | null => (id === undefined || id === ROOT_KEY ? null : id);

/** Without the nodes that go with a chosen folder above them. */
export function topmost(tree: readonly ResourceNode[], keys: readonly NodeKey[]): ResourceNode[] {
  const chosen = new Set(keys);
  return keys.flatMap((key) => {
    const path = pathToResource(tree, key);
    const node = path.at(-1);
    return node && !path.slice(0, -1).some((above) => chosen.has(above.key)) ? [node] : [];
  });
}

interface Removers {
  removeFolder(id: Id): Promise<unknown>;
  removeBase(id: Id): Promise<unknown>;
}

/** Deletes folders, then knowledge bases. Gives those that are left. */
export async function removeNodes(nodes: readonly ResourceNode[], calls: Removers): Promise<ResourceNode[]> {
  const left: ResourceNode[] = [];
  const removeAll = async (some: ResourceNode[], remove: (id: Id) => Promise<unknown>) => {
    const results = await Promise.allSettled(some.map(({ id, key }) => remove(id ?? key)));
    left.push(...some.filter((_node, place) => results[place]?.status === 'rejected'));
  };
  await removeAll(nodes.filter(isFolder), calls.removeFolder);
  await removeAll(
    nodes.filter((node) => !isFolder(node)),
    calls.removeBase,
  );
  return left;
}
