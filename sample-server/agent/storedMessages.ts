/*
 * Folds the ordered frames of one agent run into the messages its conversation keeps.
 * `storedMessages` walks the frames once, opens a step when a step id first appears, and has
 * `addPiece`, `addTool` and `settleTool` change that step in place. `finish` then splits the
 * timeline into process and answer, and messages without text, reasoning or tools are left out.
 * Frames must come in the order they were sent: pieces are appended, and a result looks for a tool
 * that has already started.
 */
import { listOf } from '../../renderer/kernel/records';
import type { Frame, StoredMessage, ToolActivity } from './records';

interface TimelineNode {
  id: string;
  kind: 'text' | 'reasoning' | 'tool';
  phase?: 'process' | 'answer';
  content?: string;
  order: number;
  tool_call_id?: string;
  activity_id?: string;
  is_sub_agent?: boolean;
  sub_step_id?: string;
  started_at?: number;
  ended_at?: number;
}

interface Step {
  message: StoredMessage;
  tools: ToolActivity[];
  timeline: TimelineNode[];
  metadata: Record<string, unknown>;
  /** The agent named its answer at the end. */
  hasFinalText?: boolean;
}

const text = (value: unknown) => (typeof value === 'string' ? value : '');

/** What a run leaves in its conversation: one message for each step, with the same content that was streamed. */
export function storedMessages(frames: readonly Frame[], id: string, turn: number, times: Map<number, number>) {
  const steps = new Map<string, Step>();
  // An event without a recorded time counts as 0; `undefined` would make `toISOString` throw for a
  // new step.
  const time = (frame: Frame) => times.get(frame.event_id) ?? 0;
  // Frames without a step id share the step under the empty key. The map keeps insertion order,
  // which becomes the order of the messages. Ids are numbered before empty messages are dropped,
  // so they may have gaps: `run-1`, `run-3`.
  const stepOf = (frame: Frame): Step => {
    const stepId = text(frame.step_id);
    const known = steps.get(stepId);
    if (known) return known;
    const step: Step = {
      message: {
        id: `${id}-${steps.size + 1}`,
        role: 'assistant',
        content: '',
        content_type: 'text',
        created_at: new Date(time(frame)).toISOString(),
        turn_id: turn,
        step_id: stepId,
        agent_name: text(frame.agent_name),
      },
      tools: [],
      timeline: [],
      metadata: {},
    };
    steps.set(stepId, step);
    return step;
  };

  for (const frame of frames) {
    if (frame.type === 'agent_start') {
      const { message } = stepOf(frame);
      if (frame.parent_step_id) message.parent_step_id = text(frame.parent_step_id);
      if (frame.output_policy) message.output_policy = text(frame.output_policy);
    }
    if (frame.type === 'agent_chunk') addPiece(stepOf(frame), frame, time(frame));
    if (frame.type === 'tool_start') addTool(stepOf(frame), frame);
    if (frame.type === 'tool_result') settleTool(stepOf(frame), frame);
    if (frame.type === 'sub_agent_done' || frame.type === 'agent_end') {
      const step = stepOf(frame);
      // The final text replaces what was streamed, while the timeline keeps the pieces.
      // `Object.assign` returns the step itself, so flag and content land on the same one.
      if (frame.content) Object.assign(step, { hasFinalText: true }).message.content = text(frame.content);
      if (frame.citations) step.metadata.citations = frame.citations;
      if (frame.segments) Object.assign(step.metadata, { segments: frame.segments });
    }
    if (frame.type === 'message_files') {
      const { metadata } = stepOf(frame);
      metadata.file_links = [...listOf(metadata.file_links), ...listOf(frame.file_links)];
    }
    if (frame.type === 'message_artifacts') stepOf(frame).metadata.html_bi_artifacts = frame.html_bi_artifacts;
    if (frame.type === 'handoff') {
      // The handoff belongs to the manager's step, so a copy of the frame carries that id and the
      // frame itself stays unchanged.
      const { metadata } = stepOf({ ...frame, step_id: frame.manager_step_id });
      const { from_agent, to_agent, reason, handoff_id } = frame;
      metadata.handoffs = [{ from_agent, to_agent, reason, handoff_id }];
    }
    if (frame.type === 'error' && frame.step_id) {
      const { message, metadata } = stepOf(frame);
      metadata.error_message = frame.message;
      if (!frame.handoff_id) message.content_type = 'error';
      // Text that was already streamed stays; the notice fills only an empty message.
      message.content ||= frame.handoff_id
        ? '专家执行遇到问题，正在退回 AI 助手继续处理。'
        : `处理异常: ${text(frame.message)}`;
    }
    if (frame.type === 'error' && !frame.step_id) {
      // A key made from the event id keeps this error out of the step that frames without an id
      // share.
      const { message, metadata } = stepOf({ ...frame, step_id: `error-${frame.event_id}` });
      metadata.error_message = frame.message;
      Object.assign(message, { content: text(frame.message), content_type: 'error' });
    }
    if (frame.type === 'done') {
      // Without a known final step, the last one that has no parent takes the metadata.
      const final =
        steps.get(text(frame.final_step_id)) ?? [...steps.values()].findLast((step) => !step.message.parent_step_id);
      Object.assign(final?.metadata ?? {}, frame.metadata, { final_step_id: frame.final_step_id });
    }
  }
  return [...steps.values()]
    .map(finish)
    .filter((message) => message.content || message.reasoning || message.tool_activities?.length);
}

function addPiece({ message, timeline }: Step, frame: Frame, now: number): void {
  const piece = text(frame.content);
  const kind = frame.kind === 'reasoning' ? 'reasoning' : 'text';
  if (kind === 'reasoning') message.reasoning = (message.reasoning ?? '') + piece;
  else message.content += piece;
  const last = timeline.at(-1);
  // Neighbouring pieces of one kind grow one node. Text "a", text "b", a tool, text "c" give three
  // nodes: "ab", the tool, "c".
  if (last?.kind === kind) {
    last.content += piece;
    last.ended_at = now;
  } else {
    const id = `${message.step_id}-${timeline.length}`;
    timeline.push({ id, kind, content: piece, order: timeline.length, started_at: now, ended_at: now });
  }
}

function addTool({ tools, timeline }: Step, frame: Frame): void {
  const { call_id, activity_id, tool_name, tool_display_name, purpose, tool_input, is_sub_agent, sub_step_id } = frame;
  const activity = {
    call_id,
    activity_id,
    tool_name,
    tool_display_name,
    purpose,
    tool_input,
    is_sub_agent,
    sub_step_id,
  };
  tools.push({ ...activity, status: 'running' } as ToolActivity);
  timeline.push({
    id: `tool-${call_id}`,
    kind: 'tool',
    order: timeline.length,
    tool_call_id: text(call_id),
    activity_id: text(activity_id),
    ...(is_sub_agent ? { is_sub_agent: true, sub_step_id: text(sub_step_id) } : {}),
  });
}

function settleTool({ tools }: Step, frame: Frame): void {
  const activity = tools.find((tool) => tool.call_id === frame.call_id);
  // The frame's own envelope is taken off, so that only the result's fields overwrite those of the
  // running tool.
  const { type: _type, event_id: _id, step_id: _step, ...result } = frame;
  if (activity) Object.assign(activity, result);
}

/** The last tool parts the work from the answer, unless all of the answer was written before it. */
function finish({ message, tools, timeline, metadata, hasFinalText }: Step): StoredMessage {
  const isLate = timeline.findLast((node) => node.kind !== 'reasoning')?.kind === 'tool';
  // -1 makes all text the answer, as when no tool ran. For text, tool, reasoning with a final
  // text, the text at 0 is the answer; without a final text `lastTool` is 1 and that text is
  // process.
  const lastTool = hasFinalText && isLate ? -1 : timeline.findLastIndex((node) => node.kind === 'tool');
  const phased = timeline.map((node, index) => ({
    ...node,
    phase: node.kind === 'text' && index > lastTool ? 'answer' : 'process',
  }));
  const answer = phased.filter((node) => node.phase === 'answer').map((node) => node.content);
  // `answer_content` is added only where it differs: "Looking", a tool, then "42" give the content
  // "Looking42" and the answer "42".
  return {
    ...message,
    ...(answer.length && answer.join('') !== message.content ? { answer_content: answer.join('') } : {}),
    ...(tools.length ? { tool_activities: tools } : {}),
    metadata: { ...metadata, ...(timeline.length ? { timeline: phased } : {}) },
  };
}
