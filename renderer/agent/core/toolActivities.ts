/** Turns the tool calls that the server keeps with a stored message into the records that a live message has. */
import { isRecord } from '../../kernel/records';
import {
  BUILTIN_TOOL_DISPLAY_NAMES,
  getToolActionKey,
  looksLikeToolInputJson,
  NAMESPACE_LABEL,
  NAMESPACE_TOOL,
  nameIn,
} from './tools';
import type { Message, ToolArtifact, ToolRecord, ToolStatus } from './types';

/** Names of tools and of their groups, from the agent service's catalogue. */
export interface ToolMetadata {
  toolDisplayNames: Readonly<Record<string, string>>;
  namespaceDisplayNames: Readonly<Record<string, string>>;
  loaded: boolean;
}

/**
 * Serves as the default metadata wherever a caller passes none. Both tables are empty, so name
 * lookups fall through to the built-in names and then to the raw name. It is frozen because one
 * object is shared by all those calls.
 */
export const EMPTY_METADATA: ToolMetadata = Object.freeze({
  toolDisplayNames: Object.freeze({}),
  namespaceDisplayNames: Object.freeze({}),
  loaded: false,
});

/** One stored record of a call. Servers write some members under two names. */
export interface ToolActivity {
  /**
   * The only key by which dedupeToolActivities joins records: one that has just an activity_id
   * stays a separate entry.
   */
  call_id?: string;
  activity_id?: string;
  tool_name?: string;
  tool_input?: unknown;
  input?: unknown;
  tool_output?: unknown;
  output?: unknown;
  /**
   * May be true while the record holds no input itself, so a true flag counts as input being there
   * even when no value can be shown.
   */
  tool_input_available?: boolean;
  input_available?: boolean;
  tool_output_available?: boolean;
  output_available?: boolean;
  thinking?: string;
  purpose?: string;
  status?: string;
  [member: string]: unknown;
}

/** What a call through a group of tools says of the tool that it is for. */
export interface NamespacePayload {
  namespace?: string;
  task?: string;
  tool_name?: string;
  tool_input?: unknown;
  [member: string]: unknown;
}

/**
 * Takes an object as it is, or its JSON text. Text that does not parse, or parses to something
 * other than a record, gives undefined instead of an exception, so callers can go on to their next
 * source.
 */
export function parseJsonObject(value: unknown): Record<string, unknown> | undefined {
  if (isRecord(value)) return value;
  if (typeof value !== 'string') return undefined;
  try {
    const parsed: unknown = JSON.parse(value);
    return isRecord(parsed) ? parsed : undefined;
  } catch {
    return undefined;
  }
}

/** A text member of JSON that may have been cut off. */
export function extractJsonStringField(text: string, name: string): string {
  // Escapes the characters that are special in a pattern, so that the name is matched literally.
  const field = name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  // The closing quote is required, so a value that was itself cut off counts as missing. In
  // {"namespace":"docs","task":"fin the namespace reads "docs" and the task reads "".
  return new RegExp(`"${field}"\\s*:\\s*"([^"]*)"`).exec(text)?.[1] ?? '';
}

/**
 * mergeActivities compares two of these results index by index, so the order of the three parts
 * must stay the same for both.
 */
export function toolActivityCompleteness(activity: ToolActivity): [input: boolean, output: boolean, purpose: boolean] {
  return [
    Boolean(activity.tool_input_available || activity.tool_input || activity.input),
    Boolean(activity.tool_output_available || activity.tool_output || activity.output),
    Boolean(activity.purpose),
  ];
}

/** Several records of one call become one, in the place of the first. */
export function dedupeToolActivities(activities: unknown): ToolActivity[] {
  if (!Array.isArray(activities)) return [];
  const merged: ToolActivity[] = [];
  const positions = new Map<string, number>();
  for (const activity of activities.filter(isRecord) as ToolActivity[]) {
    // A record without a call_id never matches an earlier one and is appended on its own.
    const known = activity.call_id ? positions.get(activity.call_id) : undefined;
    if (known !== undefined) {
      // The result goes back to the same index, so a third record of the call merges with the
      // outcome of the first two. Calls 1, 2, 1 give two entries, with call 1 still in front.
      merged[known] = mergeActivities(merged[known]!, activity);
    } else {
      if (activity.call_id) positions.set(activity.call_id, merged.length);
      merged.push(activity);
    }
  }
  return merged;
}

/**
 * Decides between two records of one call. The input, output, thinking and purpose come from the
 * incoming record unless they are empty there. Members without a rule of their own, such as the
 * status, come from the incoming record only if it brings a part that the current one lacks. If
 * the current one has just its input, a record with the output also replaces the status, while a
 * second record with just the input does not.
 */
function mergeActivities(current: ToolActivity, incoming: ToolActivity): ToolActivity {
  const has = toolActivityCompleteness(current);
  const isPreferred = toolActivityCompleteness(incoming).some((isThere, part) => isThere && !has[part]);
  // The merged value is later written under both names, so a reader finds the same text whichever
  // name it uses.
  const input = incoming.tool_input || incoming.input || current.tool_input || current.input || '';
  const output = incoming.tool_output || incoming.output || current.tool_output || current.output || '';
  const isAvailable = (kind: 'input' | 'output') =>
    [current, incoming].some((one) => one[`tool_${kind}_available`] || one[`${kind}_available`]);
  // The spread has to come first: the members listed after it override whatever either record held
  // under those names.
  return {
    ...(isPreferred ? { ...current, ...incoming } : { ...incoming, ...current }),
    tool_input: input,
    input,
    tool_output: output,
    output,
    thinking: incoming.thinking || current.thinking || '',
    purpose: incoming.purpose || current.purpose || '',
    input_available: isAvailable('input') || Boolean(input),
    output_available: isAvailable('output') || Boolean(output),
  };
}

/**
 * Looks in the tool input first, then in a purpose that starts like JSON. If the whole text does
 * not parse, the three names are searched for one by one, which still recovers the complete ones
 * from JSON that was cut off.
 */
export function parseNamespaceToolPayload(activity: ToolActivity): NamespacePayload | undefined {
  const source = activity.tool_input || (looksLikeToolInputJson(activity.purpose) ? activity.purpose : '');
  const whole = parseJsonObject(source);
  if (whole) return whole;
  if (typeof source !== 'string') return undefined;
  const [namespace = '', task = '', tool_name = ''] = ['namespace', 'task', 'tool_name'].map((name) =>
    extractJsonStringField(source, name),
  );
  // Three empty texts count as no payload, so that callers fall back to what the activity itself
  // says.
  return namespace || task || tool_name ? { namespace, task, tool_name } : undefined;
}

/**
 * A readable purpose wins. One that looks like JSON is passed over, because it is the raw payload
 * and no sentence to show. For web_search with the input {"query":"GDP"} the result is "搜索: GDP";
 * otherwise the task is used, or an empty text.
 */
export function deriveNamespaceToolPurpose(payload: NamespacePayload | undefined, purpose: string | undefined): string {
  if (purpose && !looksLikeToolInputJson(purpose)) return purpose;
  if (payload?.tool_name === 'web_search') {
    // The inner input may be an object or JSON text. The empty object keeps the destructuring from
    // failing when it is neither, as with a payload recovered from cut text, which has no
    // tool_input.
    const { query, url } = parseJsonObject(payload.tool_input) ?? {};
    if (query || url) return `搜索: ${query || url}`;
  }
  return payload?.task || '';
}

export function resolveDirectToolDisplayName(
  name: string | undefined,
  payload: Record<string, unknown> | undefined,
  metadata: ToolMetadata = EMPTY_METADATA,
): string {
  // The first spelling with a non-empty value wins; an empty text does not hide the ones after it.
  const given = ['tool_display_name', 'toolDisplayName', 'display_name', 'displayName']
    .map((member) => payload?.[member])
    .find(Boolean);
  // Uses || throughout because nameIn answers a miss with an empty text, which ?? would accept as
  // the name.
  return (
    String(given ?? '') ||
    nameIn(metadata.toolDisplayNames, name) ||
    nameIn(BUILTIN_TOOL_DISPLAY_NAMES, name) ||
    name ||
    ''
  );
}

/**
 * Unlike for a direct tool, the catalogue's name comes before the one in the record.
 */
export function resolveNamespaceDisplayName(
  namespace: string | undefined,
  activity: ToolActivity,
  metadata: ToolMetadata = EMPTY_METADATA,
): string {
  // The general label counts as no name. With it, the namespace "docs" and no catalogue, the
  // result is "docs"; the label returns only when the namespace is empty too.
  const given = activity.tool_display_name === NAMESPACE_LABEL ? '' : activity.tool_display_name;
  return nameIn(metadata.namespaceDisplayNames, namespace) || String(given || '') || namespace || NAMESPACE_LABEL;
}

const STATUSES: Record<string, ToolStatus> = {
  running: 'running',
  cancelled: 'cancelled',
  error: 'error',
  failed: 'error',
  failure: 'error',
  needs_capability: 'error',
};

/** Undefined for a record that names no tool. */
export function buildToolFromActivity(
  activity: ToolActivity,
  metadata: ToolMetadata = EMPTY_METADATA,
): ToolRecord | undefined {
  const { tool_name: name } = activity;
  if (!name) return undefined;
  // The prefixed members are taken out here so that the finished record carries input and output
  // under the short names only.
  const { tool_input, tool_output, status: stored, duration, is_sub_agent, ...rest } = activity;
  // A status outside the table, or none at all, reads as done.
  const status = STATUSES[stored ?? ''] ?? 'done';
  const record = {
    ...(rest as Partial<ToolRecord>),
    name,
    status,
    duration: typeof duration === 'number' ? duration : undefined,
    input: tool_input || activity.input,
    output: tool_output || activity.output,
    input_available: Boolean(activity.tool_input_available || activity.input_available || tool_input || activity.input),
    output_available: Boolean(
      activity.tool_output_available || activity.output_available || tool_output || activity.output,
    ),
    input_truncated: Boolean(activity.tool_input_truncated || activity.input_truncated),
    output_truncated: Boolean(activity.tool_output_truncated || activity.output_truncated),
    artifacts: Array.isArray(activity.artifacts) ? (activity.artifacts as ToolArtifact[]) : undefined,
    ...(is_sub_agent ? { is_sub_agent: true, sub_status: status, sub_duration: duration as number | undefined } : {}),
  };
  if (name !== NAMESPACE_TOOL) {
    return { ...record, display_name: resolveDirectToolDisplayName(name, activity, metadata) };
  }
  // For a call through a group, the record keeps the wrapper's name, while the display name is
  // that of the inner tool if the payload names one, and otherwise that of the group.
  const payload = parseNamespaceToolPayload(activity);
  return {
    ...record,
    display_name: payload?.tool_name
      ? resolveDirectToolDisplayName(payload.tool_name, payload, metadata)
      : resolveNamespaceDisplayName(payload?.namespace, activity, metadata),
    purpose: deriveNamespaceToolPurpose(payload, activity.purpose),
    direct_tool_name: payload?.tool_name || undefined,
    namespace: payload?.namespace || undefined,
    is_namespace_wrapper: true,
  };
}

/** For the messages of a stored conversation, before it is loaded. */
export function attachToolsFromActivities<Stored extends Partial<Message>>(
  messages: readonly Stored[] | null | undefined,
  metadata: ToolMetadata = EMPTY_METADATA,
): Stored[] {
  if (!Array.isArray(messages)) return [];
  // All messages get their tools before any are linked. The second pass looks up tools in other
  // messages, and a sub-agent's step may stand later in the list than the call that started it.
  const attached: Stored[] = messages.map((message: Stored) => {
    if (!message?.tool_activities?.length) return message;
    const activities = dedupeToolActivities(message.tool_activities);
    // The empty array makes flatMap leave out records that name no tool.
    return { ...message, tools: activities.flatMap((activity) => buildToolFromActivity(activity, metadata) ?? []) };
  });
  return attached.map((message, index) => {
    if (!message?.tools?.some((tool) => tool.sub_step_id && !tool.sub_tools)) return message;
    const run = runAround(attached, index);
    return { ...message, tools: message.tools.map((tool) => withSubTools(tool, run)) };
  });
}

/** The messages of one run, from one question to the next: its steps may be numbered like those of others. */
function runAround<Stored extends Partial<Message>>(messages: readonly Stored[], index: number): Stored[] {
  const isQuestion = (message: Stored) => message?.role === 'user';
  // Without an earlier question findLastIndex gives -1, so the run starts at 0. For user, agent,
  // agent, user and index 2, the start is 1 and the length 2, which selects messages 1 and 2.
  const start = messages.slice(0, index).findLastIndex(isQuestion) + 1;
  const length = messages.slice(start).findIndex(isQuestion);
  return messages.slice(start, length < 0 ? undefined : start + length);
}

/** A sub-agent's calls are stored with its own step. */
function withSubTools(tool: ToolRecord, messages: readonly Partial<Message>[]): ToolRecord {
  // Without the check for a step id, a tool that has none would match the first message that has
  // none either.
  if (!tool.sub_step_id || tool.sub_tools) return tool;
  const step = messages.find((message) => message?.step_id === tool.sub_step_id);
  return step?.tools?.length ? { ...tool, sub_tools: step.tools } : tool;
}

/**
 * The tools of the work and those of the answer as one list, each action in its first place. A repeated action of the answer
 * is dropped, or merged into the entry that is there.
 */
export function mergeProcessTools(
  processTools: readonly ToolRecord[] = [],
  tools: readonly ToolRecord[] = [],
  repeated: 'drop' | 'merge' = 'drop',
): ToolRecord[] {
  if (!processTools.length) return [...tools];
  const merged = [...processTools];
  const positions = new Map<string, number>();
  // If a key occurs twice in the work's own list, both entries stay and the first is the one that
  // later repeats are matched with.
  merged.forEach((tool, index) => {
    const key = getToolActionKey(tool);
    if (key && !positions.has(key)) positions.set(key, index);
  });
  for (const tool of tools) {
    const key = getToolActionKey(tool);
    const known = key ? positions.get(key) : undefined;
    if (known === undefined) {
      // Registers the new key as well, so a repeat within the answer's own list is also found.
      // Work 1, 2 and answer 2, 3 give 1, 2, 3.
      if (key) positions.set(key, merged.length);
      merged.push(tool);
    } else if (repeated === 'merge') {
      merged[known] = mergeTool(merged[known]!, tool);
    }
  }
  return merged;
}

/**
 * The later record wins, but an empty text in it does not erase what the earlier one knew. The
 * duration uses ?? so that a later 0 is kept.
 */
function mergeTool(earlier: ToolRecord, later: ToolRecord): ToolRecord {
  return {
    ...earlier,
    ...later,
    input: later.input || earlier.input,
    output: later.output || earlier.output,
    thinking: later.thinking || earlier.thinking,
    purpose: later.purpose || earlier.purpose,
    duration: later.duration ?? earlier.duration,
    input_available: [earlier, later].some((tool) => Boolean(tool.input_available || tool.input)),
    output_available: [earlier, later].some((tool) => Boolean(tool.output_available || tool.output)),
  };
}
