/*
 * Carries the record of a tool call from its start to its end. A starting event adds a record or
 * reopens the one with a matching id; a result then settles it, or the end or cancelling of the
 * run closes it without one. While a result is due, awaiting_result is true, and each way of
 * closing the call clears it. Changes are made on copies, so the records passed in stay as they
 * were. Calls of sub-agents have a second status and nested calls, which are closed along with
 * them, and handovers are found and rewritten separately.
 */
import { HANDOFF_TOOL } from './eventKinds';
import type { CallIds } from './timeline';
import type { ChatStreamEvent, ToolRecord, ToolStatus } from './types';

const FAILED: readonly (ToolStatus | undefined)[] = ['error', 'failed', 'failure'];

/** Finished with a result that may be acted on. */
export function isFinishedTool(tool: ToolRecord): boolean {
  // The check of result_missing is needed because finishTool also gives the status "done" to calls
  // that got no result.
  return (tool.status === 'done' || tool.status === 'success') && !tool.result_missing;
}

/**
 * Looks through nested calls to any depth: a call that is done itself still runs while one below
 * it does.
 */
export function isToolRunning(tool: ToolRecord): boolean {
  return (
    tool.status === 'running' ||
    Boolean(tool.awaiting_result) ||
    tool.sub_status === 'running' ||
    Boolean(tool.sub_tools?.some(isToolRunning))
  );
}

export function isToolOfCall(tool: ToolRecord, { call_id, activity_id }: CallIds): boolean {
  // An empty id never matches, or two records without ids would pass for the same call. Either id
  // is compared with both of the tool's, since startTool stores the activity id as call_id when
  // the event has no call id.
  const isKnownAs = (id: string | undefined) => Boolean(id) && (id === tool.call_id || id === tool.activity_id);
  return isKnownAs(call_id) || isKnownAs(activity_id);
}

/** A call begins, or begins again: what is known of it stays. */
export function startTool(tools: readonly ToolRecord[], event: ChatStreamEvent): ToolRecord[] {
  // Holds only what the event really brings, so a repeated start without a name or purpose does
  // not blank the known one.
  const started: Partial<ToolRecord> = { status: 'running', awaiting_result: true, result_missing: false };
  if (event.tool_name) started.name = event.tool_name;
  if (event.tool_display_name) started.display_name = event.tool_display_name;
  if (event.activity_id) started.activity_id = event.activity_id;
  if (event.purpose) started.purpose = event.purpose;
  if (event.namespace) started.namespace = event.namespace;
  // Tests for presence, not for a value: an empty input in the event replaces the earlier one.
  if ('tool_input' in event) started.input = event.tool_input;
  if (event.is_sub_agent) Object.assign(started, { is_sub_agent: true, sub_step_id: event.sub_step_id });
  const known = tools.findIndex((tool) => isToolOfCall(tool, event));
  if (known >= 0) return tools.map((tool, index) => (index === known ? { ...tool, ...started } : tool));
  const callId = event.call_id || event.activity_id;
  // The defaults stand before the spread, so the empty name remains only if the event gave none.
  return [...tools, { name: '', call_id: callId, status: 'running', ...started }];
}

/** Which of the four input and output members the event has decides, not their value. */
export function settleTool(tool: ToolRecord, event: ChatStreamEvent): ToolRecord {
  const failed = event.status === 'error' || event.status === 'needs_capability';
  const settled: ToolRecord = {
    ...tool,
    status: failed ? 'error' : 'done',
    awaiting_result: false,
    result_missing: false,
    activity_id: event.activity_id || tool.activity_id || '',
    duration: event.duration ?? undefined,
    purpose: event.purpose || tool.purpose || '',
    error_message: event.error_message || tool.error_message || '',
  };
  if ('tool_input' in event) settled.input = event.tool_input;
  if ('tool_output' in event) settled.output = event.tool_output;
  if ('tool_input_truncated' in event) settled.input_truncated = event.tool_input_truncated;
  if ('tool_output_truncated' in event) settled.output_truncated = event.tool_output_truncated;
  if (Array.isArray(event.artifacts)) settled.artifacts = event.artifacts;
  // The second status has to follow, because views prefer it to the first for a sub-agent and
  // would go on showing the call as running.
  if (tool.is_sub_agent) {
    settled.sub_status = settled.status;
    settled.sub_duration = settled.duration;
  }
  return settled;
}

/** The run has ended without a result: nothing runs any more, and nothing may be read from the call. */
export function finishTool(tool: ToolRecord): ToolRecord {
  if (!isToolRunning(tool)) return tool;
  const finished: ToolRecord = { ...tool, awaiting_result: false };
  // Reads the original, as the copy's flag is already cleared. A call that ran only through its
  // nested calls has its own result and is not marked.
  if (tool.status === 'running' || tool.awaiting_result) finished.result_missing = true;
  if (tool.status === 'running') finished.status = 'done';
  if (tool.sub_status === 'running') finished.sub_status = 'done';
  if (tool.sub_tools) finished.sub_tools = tool.sub_tools.map(finishTool);
  return finished;
}

export function finalizeToolForCancel(tool: ToolRecord): ToolRecord {
  if (!isToolRunning(tool)) return tool;
  const cancelled: ToolRecord = { ...tool, awaiting_result: false };
  // Nested calls come first, since their new statuses decide below whether this call's sub_status
  // becomes cancelled too.
  if (tool.sub_tools) cancelled.sub_tools = tool.sub_tools.map(finalizeToolForCancel);
  // A failure stays visible: cancelling the run does not cover an error that had already happened.
  if (!FAILED.includes(tool.status)) cancelled.status = 'cancelled';
  const stopped = cancelled.sub_tools?.some((part) => part.status === 'cancelled' || part.sub_status === 'cancelled');
  if (tool.sub_status === 'running' || stopped) cancelled.sub_status = 'cancelled';
  return cancelled;
}

/** Position of the call by which the work was handed over, or -1. */
export function findHandoff(tools: readonly ToolRecord[], handoffId: string | undefined): number {
  // Gives the first call that fits either way. The handover id is tested before it is compared, so
  // that a missing id does not match tools without one.
  return tools.findIndex(
    (tool) =>
      (handoffId && tool.handoff_id === handoffId) ||
      (tool.name === HANDOFF_TOOL && (tool.status === 'running' || tool.is_handoff)),
  );
}

/**
 * With the target 财务专家 the row reads "转交给 财务专家". Without a target the earlier display name and
 * purpose are kept.
 */
export function markHandoff(tool: ToolRecord, event: ChatStreamEvent, status: 'done' | 'error'): ToolRecord {
  const target = handoffTarget(tool, event);
  const source = event.from_agent || tool.from_agent || 'AI 助手';
  return {
    ...tool,
    display_name: target ? `转交给 ${target}` : tool.display_name,
    status,
    awaiting_result: false,
    is_handoff: true,
    handoff_id: event.handoff_id || tool.handoff_id || '',
    from_agent: source,
    to_agent: target,
    reason: event.reason || tool.reason || '',
    purpose: target ? `${source} 已转交给 ${target}` : tool.purpose || '专家接管',
  };
}

export function handoffTarget(tool: ToolRecord, event: ChatStreamEvent): string {
  return event.to_agent || event.agent_name || tool.to_agent || '';
}
