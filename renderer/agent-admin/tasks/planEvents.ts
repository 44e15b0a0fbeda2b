/** What the conversation about a plan tells of it, beside its words. */

export type PlanEvent =
  | { type: 'piece'; text: string }
  /** The agent's turn is over. `isUpdated` is missing where it didn't touch the plan. */
  | { type: 'done'; isUpdated?: boolean; reason?: string };

interface Confirmation {
  skill_updated?: unknown;
  diagnostics?: { detail?: unknown }[];
}

export function readPlanEvent(event: object): PlanEvent | undefined {
  const { type, task_skill_preview_delta: piece, metadata } = event as Record<string, unknown>;
  if (typeof piece === 'string' && piece) return { type: 'piece', text: piece };
  if (type !== 'done') return undefined;
  const confirmation = (metadata as { task_skill_confirmation?: Confirmation } | undefined)?.task_skill_confirmation;
  if (typeof confirmation?.skill_updated !== 'boolean') return { type: 'done' };
  const detail = Array.isArray(confirmation.diagnostics)
    ? confirmation.diagnostics.map((entry) => entry?.detail).find(Boolean)
    : undefined;
  return { type: 'done', isUpdated: confirmation.skill_updated, reason: detail ? String(detail) : undefined };
}
