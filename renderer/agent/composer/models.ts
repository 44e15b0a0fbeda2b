import type { ModelNode } from '../../services/agent/models';

type ModelId = string | number;

/**
 * The model that a surface starts with: the one marked as default, else the first one. Designers' panels look for the first
 * only with the first provider, and take a default without a value as none.
 */
export function getDefaultModelId(tree: readonly ModelNode[], place: 'chat' | 'panel' = 'chat'): ModelId | null {
  const models = tree.flatMap((provider) => provider.children ?? []);
  const isChat = place === 'chat';
  const marked = models.find((model) => model.isDefault && (!isChat || model.value));
  const first = isChat ? models[0] : tree[0]?.children?.[0];
  return (marked ?? first)?.value || null;
}

export function findModel(tree: readonly ModelNode[], id: ModelId | null | undefined): ModelNode | undefined {
  return tree.flatMap((provider) => provider.children ?? []).find((model) => String(model.value) === String(id));
}
