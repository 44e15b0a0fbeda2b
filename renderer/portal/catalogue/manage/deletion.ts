import type { Id } from '../../../contracts/widget';
import { isFolder, type NodeKey, pathToResource, type ResourceNode } from '../../../shell/ui/resource/resourceNode';

/** What has to be deleted for the ticked nodes to go: whatever lies in a ticked folder goes with that. Roots stay. */
export function toDelete(tree: readonly ResourceNode[], ticked: readonly NodeKey[]) {
  const keys = new Set(ticked);
  const nodes = ticked.flatMap((key) => {
    const way = pathToResource(tree, key);
    const node = way.at(-1);
    return node && way.length > 1 && !way.slice(1, -1).some((above) => keys.has(above.key)) ? [node] : [];
  });
  const idsOf = (list: readonly ResourceNode[]): Id[] => list.flatMap(({ id }) => id ?? []);
  return {
    folders: idsOf(nodes.filter(isFolder)),
    entries: idsOf(nodes.filter((node) => !isFolder(node))),
    /** Entries that go, also those that nobody has ticked. */
    count: nodes.reduce((sum, node) => sum + countEntries(node), 0),
  };
}

export const countEntries = (node: ResourceNode): number =>
  isFolder(node) ? (node.children ?? []).reduce((sum, child) => sum + countEntries(child), 0) : 1;
