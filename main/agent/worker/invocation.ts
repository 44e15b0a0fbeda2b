import { isTooDeep } from '../../../bridge/nesting';
import { isRecord, type LocalToolInvocation } from '../contracts';

/** An invocation as the server sent it; undefined when it has no id. Servers may number what others name. */
export function parseInvocation(value: unknown): LocalToolInvocation | undefined {
  if (!isRecord(value) || !text(value.id)) return undefined;
  const isReadable = !isTooDeep(value.arguments);
  return {
    id: text(value.id),
    tool_name: text(value.tool_name),
    arguments: isRecord(value.arguments) && isReadable ? value.arguments : undefined,
    problem: isReadable ? undefined : '工具参数嵌套过深，无法处理',
    status: text(value.status),
    cancel_requested: value.cancel_requested === true,
    fencing_token: value.fencing_token,
    requires_confirmation: typeof value.requires_confirmation === 'boolean' ? value.requires_confirmation : undefined,
    local_access_mode: text(value.local_access_mode) || undefined,
    conversation_id: text(value.conversation_id),
    automation_task_id: text(value.automation_task_id),
    run_id: text(value.run_id),
    expires_at: text(value.expires_at),
    version: Number(value.version) || 0,
  };
}

export function wantsCancellation(answer: { status?: unknown; cancel_requested?: unknown }): boolean {
  return answer.status === 'cancel_requested' || answer.cancel_requested === true;
}

function text(value: unknown): string {
  return String(value ?? '').trim();
}
