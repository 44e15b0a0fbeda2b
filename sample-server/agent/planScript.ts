import { revisedPlan } from '../data/agentTasks';
import type { AgentRun } from './AgentRun';
import { begin, type Stage, usage } from './stage';

/** The plan of an automation task that its user talks over in a conversation. */
export interface PlanTalk {
  task: string;
  /** How often the agent has written the plan anew. */
  revisions: number;
  save(markdown: string): void;
}

/** Writes the plan anew. The first time it is kept; each second one is refused, and the draft stays as it was. */
export async function revisePlan(run: AgentRun, { message }: Stage, talk: PlanTalk): Promise<void> {
  talk.revisions += 1;
  const isKept = talk.revisions % 2 === 1;
  const step = await begin(run);
  await run.write(step, '我先看一下任务和现有的计划。');
  const plan = revisedPlan(talk.task, message.replace(/\s+/g, ' ').slice(0, 60));
  for (const piece of plan.match(/[\s\S]{1,8}/g) ?? []) {
    await run.emit({ type: 'task_skill_preview', task_skill_preview_delta: piece }, Math.min(30, run.host.pace));
  }
  if (isKept) talk.save(plan);
  await run.type(step, isKept ? '计划已更新，请在左侧查看。' : '计划没有通过检查，已保留原来的内容。');
  await run.emit({ type: 'agent_end', step_id: step, content: '' });
  const task_skill_confirmation = isKept
    ? { skill_updated: true }
    : { skill_updated: false, diagnostics: [{}, { detail: '第 4 步要发送消息，但任务没有选择可以发送消息的连接器' }] };
  const metadata = { token_usage: usage(1800, 420), task_skill_confirmation };
  await run.end('completed', { message_id: `m-${run.number}-1`, final_step_id: step, metadata });
}
