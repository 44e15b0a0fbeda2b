import type { ModelNode } from '../../services/agent/models';

const flat = (nodes: readonly ModelNode[]): ModelNode[] =>
  nodes.flatMap((node) => [node, ...flat(node.children ?? [])]);

/** The model to begin with: the one that is marked, else the first that can be chosen. */
export function getDefaultModelNode(nodes: readonly ModelNode[]): ModelNode | undefined {
  const choices = flat(nodes).filter(({ selectable }) => selectable !== false);
  return choices.find(({ isDefault }) => isDefault === true) ?? choices.find(({ value }) => Boolean(value));
}
