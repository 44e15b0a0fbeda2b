import type { ModelNode } from '../../services/agent/models';

const isModel = ({ selectable, value }: ModelNode) => selectable !== false && Boolean(value);

/** The model marked as default, wherever it stands in the tree, else the first one. */
export function findDefaultModel(tree: readonly ModelNode[]): ModelNode | undefined {
  const walk = (nodes: readonly ModelNode[]): ModelNode[] =>
    nodes.flatMap((node) => [...(isModel(node) ? [node] : []), ...walk(node.children ?? [])]);
  const models = walk(tree);
  return models.find((model) => model.isDefault || model.is_default) ?? models[0];
}
