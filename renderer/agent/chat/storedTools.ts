/** Brings the tools of a stored conversation into the form of live ones. */
import { isRecord, withoutNulls } from '../../kernel/records';
import type { ToolEntry } from '../../services/agent/skills';
import { HANDOFF_TOOL } from '../core/eventKinds';
import {
  attachToolsFromActivities,
  buildToolFromActivity,
  EMPTY_METADATA,
  mergeProcessTools,
  type ToolActivity,
  type ToolMetadata,
} from '../core/toolActivities';
import { BUILTIN_TOOL_DISPLAY_NAMES } from '../core/tools';
import type { Message, ToolRecord, ToolStatus } from '../core/types';

interface Handoff {
  handoff_id?: string;
  from_agent?: string;
  to_agent?: string;
  reason?: string;
}

/**
 * An entry without a name still adds its namespace. Later entries overwrite earlier ones, so the
 * last entry of a namespace decides its display name.
 */
export function buildToolMetadata(tools: readonly ToolEntry[]): ToolMetadata {
  const toolDisplayNames: Record<string, string> = {};
  const namespaceDisplayNames: Record<string, string> = {};
  for (const { name, display_name, namespace, namespace_display_name } of tools) {
    if (name) toolDisplayNames[name] = display_name || name;
    if (namespace) namespaceDisplayNames[namespace] = namespace_display_name || namespace;
  }
  return { toolDisplayNames, namespaceDisplayNames, loaded: true };
}

/**
 * Each detail falls back from the record to the message, and empty strings fall through too.
 * Without any recipient, the texts use the general wording. One id fills all three id fields and
 * is '' when neither source has one.
 */
export function buildHandoffToolFromMetadata(handoff: Handoff, message: Partial<Message>): ToolRecord {
  const { metadata, agent_name } = message;
  const to_agent = handoff.to_agent || metadata?.final_agent_name || agent_name || '';
  const from_agent = handoff.from_agent || 'AI 助手';
  const id = handoff.handoff_id || metadata?.handoff_id || '';
  return {
    name: HANDOFF_TOOL,
    display_name: to_agent ? `转交给 ${to_agent}` : '专家接管',
    purpose: to_agent ? `${from_agent} 已转交给 ${to_agent}` : '专家接管',
    status: 'done',
    activity_id: id,
    call_id: id,
    handoff_id: id,
    is_handoff: true,
    from_agent,
    to_agent,
    reason: handoff.reason || metadata?.handoff_reason || '',
  };
}

const isHandoff = (tool: ToolRecord) => tool.is_handoff || tool.name === HANDOFF_TOOL;
/**
 * Only the outer form is checked: a non-list such as 'none' gives [], and entries that are no
 * records drop out. The fields keep whatever types they were stored with.
 */
const recordsIn = <Entry>(list: unknown) => (Array.isArray(list) ? list.filter(isRecord) : []) as Entry[];
const handoffsOf = ({ metadata }: Partial<Message>) => recordsIn<Handoff>(metadata?.handoffs);

/** Puts the hand-overs that only the message's metadata tells before its tools. */
export function mergeHandoffTools(tools: readonly ToolRecord[], message: Partial<Message>): readonly ToolRecord[] {
  const { metadata } = message;
  const records = handoffsOf(message);
  const isTakenOver = [metadata?.final_output_policy, metadata?.output_policy].includes('handoff');
  if (!records.length && !isTakenOver) return tools;
  // Ids and recipients go into one set, because a record may be recognised by either.
  const known = new Set(
    tools
      .filter(isHandoff)
      .flatMap(({ handoff_id, call_id, activity_id, to_agent }) => [handoff_id || call_id || activity_id, to_agent]),
  );
  // A takeover without records is treated as one empty record, whose details can then come only
  // from the message.
  const missing = (records.length ? records : [{}])
    .map((record) => buildHandoffToolFromMetadata(record, message))
    .filter(({ handoff_id, to_agent }) => {
      // The recipient counts only when there is no id: a record 'ho-2' is added even if its agent
      // is known from 'ho-1'. With neither, it is added without a check.
      const key = handoff_id || to_agent;
      return !key || !known.has(key);
    });
  return [...missing, ...tools];
}

/** A stored call of the hand-over tool doesn't say who took over; the message's record of it does. */
function withHandoffDetails(tools: readonly ToolRecord[], message: Partial<Message>): ToolRecord[] {
  // Records are handed out in order, one to each hand-over tool that lacks a recipient. When they
  // run out, the remaining tools stay as they are.
  const records = handoffsOf(message).values();
  return tools.map((tool) => {
    if (!isHandoff(tool) || tool.to_agent) return tool;
    const record = records.next().value;
    if (!record) return tool;
    const { call_id, activity_id } = tool;
    // The built tool carries the hand-over's id as call_id and activity_id, so the tool's own two
    // are put back last.
    return { ...tool, ...buildHandoffToolFromMetadata(record, message), call_id, activity_id };
  });
}

/** A tool of an answer's work, which may be stored like an activity or like a tool record. */
export function buildToolFromProcessMetadata(
  tool: ToolActivity | Partial<ToolRecord>,
  metadata: ToolMetadata = EMPTY_METADATA,
): ToolRecord | undefined {
  // A non-empty tool_name marks the activity form; anything else is read as a tool record.
  if ('tool_name' in tool && tool.tool_name) return buildToolFromActivity(tool as ToolActivity, metadata);
  const { name = '', display_name, status } = tool as Partial<ToolRecord>;
  const shown = display_name || metadata.toolDisplayNames[name] || BUILTIN_TOOL_DISPLAY_NAMES[name] || name;
  // A missing status counts as done, and values other than 'success' pass unchanged.
  const current: ToolStatus = status === 'success' ? 'done' : status || 'done';
  return { ...(tool as Partial<ToolRecord>), name, display_name: shown, status: current };
}

/** The records among them, at any depth. */
const toolsIn = (tools: unknown): ToolRecord[] =>
  recordsIn<ToolRecord>(tools).map((tool) => (tool.sub_tools ? { ...tool, sub_tools: toolsIn(tool.sub_tools) } : tool));

/**
 * Nulls and malformed entries must go first, since the later steps read fields of each message and
 * tool. An undefined list gives an empty result.
 */
export function prepareStoredMessages(stored: readonly Partial<Message>[] | undefined, metadata: ToolMetadata) {
  const messages = recordsIn<Partial<Message>>(stored)
    .map(withoutNulls)
    .map((message) => (message.tools ? { ...message, tools: toolsIn(message.tools) } : message));
  return attachToolsFromActivities(messages, metadata).map((message) => {
    if (message.role === 'user') return message;
    const own = mergeProcessTools(
      recordsIn<ToolActivity>(message.metadata?.process_tools).flatMap(
        (tool) => buildToolFromProcessMetadata(tool, metadata) ?? [],
      ),
      message.tools,
      'merge',
    );
    // The details must be filled in before the merge. Otherwise a stored call known only as 't-1'
    // would not match its record 'ho-1', and the hand-over would show twice.
    const tools = mergeHandoffTools(withHandoffDetails(own, message), message);
    return tools.length ? { ...message, tools: [...tools] } : message;
  });
}
