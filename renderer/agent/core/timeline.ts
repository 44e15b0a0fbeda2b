import { withTextIds } from './textIds';
import type { TimelineNode } from './types';

/** One sequence for all timelines of the page, so that nodes of different messages can be ordered too. */
let sequence = 0;

function newNodeId(): string {
  sequence += 1;
  return `node-${sequence}`;
}

/** The identifiers under which a tool call is known; either may be missing. */
export interface CallIds {
  call_id?: string;
  activity_id?: string;
}

const sharesId = (id: string | undefined, node: TimelineNode) =>
  Boolean(id) && (id === node.tool_call_id || id === node.activity_id);

const isNodeOfCall = (node: TimelineNode, { call_id, activity_id }: CallIds) =>
  node.kind === 'tool' && (sharesId(call_id, node) || sharesId(activity_id, node));

/** Ends a growing text, so that the next piece begins a node of its own. */
function seal(timeline: TimelineNode[]): TimelineNode[] {
  const last = timeline.at(-1);
  if (!last?.is_streaming || last.kind === 'tool') return timeline;
  return [...timeline.slice(0, -1), { ...last, is_streaming: false }];
}

export function appendPiece(timeline: TimelineNode[], kind: 'text' | 'reasoning', piece: string): TimelineNode[] {
  if (!piece) return timeline;
  const now = Date.now();
  const last = timeline.at(-1);
  if (last?.kind === kind && last.is_streaming) {
    const grown = timeline.slice();
    grown[grown.length - 1] = { ...last, content: (last.content ?? '') + piece, ended_at: now };
    return grown;
  }
  const id = newNodeId();
  const node = { id, kind, content: piece, is_streaming: true, order: sequence, started_at: now, ended_at: now };
  return [...seal(timeline), node];
}

export function startToolNode(
  timeline: TimelineNode[],
  call: CallIds & { is_sub_agent?: boolean; sub_step_id?: string },
): TimelineNode[] {
  const sealed = seal(timeline);
  const known = sealed.findIndex((node) => isNodeOfCall(node, call));
  if (known >= 0) {
    return sealed.map((node, index) =>
      index === known ? { ...node, is_streaming: true, activity_id: call.activity_id || node.activity_id } : node,
    );
  }
  const callId = call.call_id || call.activity_id || newNodeId();
  const node: TimelineNode = {
    id: `tool-${callId}`,
    kind: 'tool',
    tool_call_id: callId,
    activity_id: call.activity_id ?? '',
    is_streaming: true,
    order: sequence,
  };
  if (call.is_sub_agent) Object.assign(node, { is_sub_agent: true, sub_step_id: call.sub_step_id });
  return [...sealed, node];
}

/** The result of a call has arrived: its node stops running and takes `patch`. */
export function settleToolNode(timeline: TimelineNode[], call: CallIds, patch: Partial<TimelineNode>): TimelineNode[] {
  const index = timeline.findIndex((node) => isNodeOfCall(node, call));
  if (index < 0) return timeline;
  return timeline.map((node, position) => (position === index ? { ...node, ...patch, is_streaming: false } : node));
}

/** No node of a finished timeline is streaming. A timeline that already is finished stays the same object. */
export function finishTimeline(timeline: TimelineNode[]): TimelineNode[] {
  if (!timeline.some((node) => node.is_streaming)) return timeline;
  return timeline.map((node) => (node.is_streaming ? { ...node, is_streaming: false } : node));
}

export function cancelTimeline(timeline: TimelineNode[]): TimelineNode[] {
  if (!timeline.some((node) => node.is_streaming)) return timeline;
  return timeline.map((node) => {
    if (!node.is_streaming) return node;
    return node.kind === 'tool' ? { ...node, is_streaming: false, cancelled: true } : { ...node, is_streaming: false };
  });
}

/** The server's own timeline of a finished step, laid over the live one by position, so that views keep their nodes. */
export function settleTimeline(live: TimelineNode[], final: readonly TimelineNode[] | undefined): TimelineNode[] {
  if (!final?.length) return finishTimeline(live);
  return final.map(withTextIds).map((node, index) => ({
    ...live[index],
    ...node,
    id: live[index]?.id || node.id || `timeline-${index}`,
    order: node.order ?? live[index]?.order ?? index,
    is_streaming: false,
  }));
}

/** The work of the agent that handed over, followed by that of the agent that answered, each call once. */
export function mergeTimelines(manager: TimelineNode[], final: TimelineNode[]): TimelineNode[] {
  if (!manager.length) return final;
  if (!final.length) return manager;
  const seen = new Set(final.filter((node) => node.kind === 'tool').map((node) => node.tool_call_id));
  const kept = manager.filter((node) => {
    if (node.kind !== 'tool' || !node.tool_call_id) return true;
    if (seen.has(node.tool_call_id)) return false;
    seen.add(node.tool_call_id);
    return true;
  });
  return [...kept, ...final];
}
