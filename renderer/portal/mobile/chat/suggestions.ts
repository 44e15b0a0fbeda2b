/** What the chat proposes by itself. */
import type { ConversationDetail } from '../../../services/agent/conversations';
import type { PromptTemplate, SkillConfig } from '../../../services/agent/skills';

/** A conversation as the server has it, with what its last message took along. */
export type OpenedConversation = ConversationDetail<{ role?: string; metadata?: { skill_ids?: unknown } | null }>;

/** Of a conversation whose last message says nothing of skills: that of its scope. */
export function usualSkill({ scope, messages }: OpenedConversation, skills: readonly SkillConfig[]) {
  const last = messages?.findLast(({ role }) => role === 'user');
  return scope && !Array.isArray(last?.metadata?.skill_ids) ? skills.find(({ name }) => name === scope) : undefined;
}

const QUICK_PROMPT_COUNT = 3;

/** A few of the templates in use, by chance; all of them where there are no more. */
export function pickRandomPrompts(
  templates: readonly PromptTemplate[] = [],
  count = QUICK_PROMPT_COUNT,
): PromptTemplate[] {
  const active = templates.filter(({ is_active }) => is_active !== false);
  if (active.length <= count) return active;
  const rest = [...active];
  return Array.from({ length: count }, () => rest.splice(Math.floor(Math.random() * rest.length), 1)[0]!);
}
