import { isFolder, type ResourceNode } from './resourceNode';

/** "none" is the order that the user gave the folder. */
export type TreeOrder = 'none' | 'created' | 'changed' | 'name';

const collator = new Intl.Collator('zh-CN', { numeric: true });
const time = (value: unknown) => (value ? Date.parse(String(value)) || 0 : 0);

const ORDERS: Record<Exclude<TreeOrder, 'none'>, (one: ResourceNode, other: ResourceNode) => number> = {
  created: (one, other) => time(one.create_time) - time(other.create_time),
  changed: (one, other) => time(one.update_time) - time(other.update_time),
  name: (one, other) => collator.compare(one.title, other.title),
};

/** The children of every folder in the chosen order, folders first. The top keeps its own. */
export function sortTree(nodes: ResourceNode[], order: TreeOrder): ResourceNode[] {
  if (order === 'none') return nodes;
  const compare = ORDERS[order];
  const sorted = (node: ResourceNode): ResourceNode => {
    if (!node.children) return node;
    const children = node.children.map(sorted);
    children.sort((one, other) => Number(isFolder(other)) - Number(isFolder(one)) || compare(one, other));
    return { ...node, children };
  };
  return nodes.map(sorted);
}
