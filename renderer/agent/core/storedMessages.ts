/*
 * Repairs messages read back from storage, whose shape depends on the server that wrote them.
 * `normalizeLoadedMessages` drops entries that are not records and sends the rest through one
 * chain: `readStored` mends the fields, user messages leave there, then tools get ids, a cancel
 * notice moves into the metadata, a skill draft is unpacked and repeated process texts are cut
 * off. The timeline is made after these steps, because it copies the call ids and the shortened
 * answer. Old data is told by its text, so a step whose pattern does not fit leaves the message as
 * it was.
 */
import { isRecord, recordOf } from '../../kernel/records';
import { withTextIds } from './textIds';
import { finishTool, isToolRunning } from './toolRecords';
import type { AnswerSegment, Message, TaskSkillConfirmation, TimelineNode, ToolRecord } from './types';

const SIGN = '\u26a0\ufe0f';
/**
 * Any whitespace but a line break, so that the patterns below can insist on the line on which each
 * part of a notice stands.
 */
const BLANK = '[^\\S\\n]*';
/**
 * The notice, a rule, and the same notice in asterisks, with nothing else around them: `\1`
 * demands the same words again.
 */
const NOTICE_TWICE = new RegExp(
  `^\\s*${SIGN}${BLANK}(.+?)${BLANK}\\n${BLANK}---${BLANK}\\n${BLANK}\\*${BLANK}${SIGN}${BLANK}\\1${BLANK}\\*\\s*$`,
);
const NOTICE_AT_END = new RegExp(`(?:^|\\n)${BLANK}---${BLANK}\\n${BLANK}\\*${BLANK}${SIGN}([^*\\n]+)\\*\\s*$`);
/**
 * Without a rule under it only this one wording counts, so an answer that merely opens with the
 * sign stays an answer.
 */
const NOTICE_ALONE = new RegExp(`^\\s*${SIGN}${BLANK}(用户取消了本次对话)\\s*$`);

/** Older servers wrote the notice of a stopped run into the answer. */
export function normalizeCancelNoticeContent<Content>(content: Content): {
  content: Content | string;
  reason?: string;
} {
  if (typeof content !== 'string') return { content };
  // Must be tried before `NOTICE_AT_END`, which also fits a doubled notice and would leave its
  // first copy behind as the answer.
  const whole = NOTICE_TWICE.exec(content) ?? NOTICE_ALONE.exec(content);
  if (whole) return { content: '', reason: whole[1] };
  const ending = NOTICE_AT_END.exec(content);
  // The match starts at the line break before the rule: "Half\n---\n*⚠️ Stop*" gives the content
  // "Half" and the reason "Stop".
  if (ending) return { content: content.slice(0, ending.index).trimEnd(), reason: ending[1]?.trim() };
  return { content };
}

/** Older servers stored the open questions of a skill draft as a JSON code block in place of the answer. */
export function recoverLegacyTaskSkillConfirmation(message: Message): Message {
  if (message.role !== 'assistant' || message.metadata?.task_skill_confirmation) return message;
  const block = String(message.content ?? '').trim();
  if (!/^```json/i.test(block)) return message;
  const draft = readDraft(block.replace(/^```json/i, '').replace(/```$/, ''));
  if (typeof draft?.assistant_message !== 'string' || !Array.isArray(draft.open_questions)) return message;
  const confirmation: TaskSkillConfirmation = {
    skill_updated: false,
    open_questions: draft.open_questions,
    ready_to_publish: draft.ready_to_publish === true,
  };
  return {
    ...message,
    content: draft.assistant_message,
    metadata: { ...message.metadata, task_skill_confirmation: confirmation },
  };
}

interface LegacyDraft {
  assistant_message?: unknown;
  open_questions?: unknown;
  ready_to_publish?: unknown;
}

/**
 * Reads the draft as JSON and, if that fails, cuts out the two needed values by the keys that
 * follow them. The message thus ends at `"skill_md"` and not at its first bare quote.
 * `ready_to_publish` is not recovered this way, so such a draft counts as not ready.
 */
function readDraft(text: string): LegacyDraft | undefined {
  const whole = parse(text) as LegacyDraft | null | undefined;
  // `parse` gives undefined for a failure alone; a literal `null` was read well and ends here,
  // without a draft.
  if (whole !== undefined) return whole ?? undefined;
  const message = /"assistant_message"\s*:\s*"([\s\S]*?)"\s*,\s*"skill_md"/.exec(text)?.[1];
  const questions = /"open_questions"\s*:\s*([\s\S]*?)\s*,\s*"ready_to_publish"/.exec(text)?.[1];
  if (message === undefined || questions === undefined) return undefined;
  return { assistant_message: parse(`"${escapeLoose(message)}"`), open_questions: parse(questions) };
}

/** Escapes what may not stand in a JSON string and was written without an escape. */
function escapeLoose(text: string): string {
  // A backslash and the character after it match first, as a pair, and stay. A bare quote or line
  // break is one character long: `JSON.stringify` turns it into its escape within quotes, which
  // `slice` takes off.
  return text.replace(/\\[\s\S]|["\n\r\t]/g, (found) =>
    found.length > 1 ? found : JSON.stringify(found).slice(1, -1),
  );
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The timeline of a stored message: its own, else one made of its reasoning, tools and answer. */
export function synthesizeFallbackTimeline(message: Message): TimelineNode[] | undefined {
  // An empty timeline counts as none, so the one in the metadata gets its turn.
  const stored = message.timeline?.length ? message.timeline : message.metadata?.timeline;
  if (Array.isArray(stored) && stored.length) return normalizeTimelineNodes(stored, message.id);
  const tools = message.tools ?? [];
  const showsProcess =
    message.role === 'agent' || (message.role === 'assistant' && (message.agent_name || tools.length));
  if (!showsProcess) return undefined;

  const nodes: TimelineNode[] = [];
  // The order is read before the push, so it equals the node's place in the list, from 0.
  const add = (node: Omit<TimelineNode, 'order' | 'is_streaming'>) =>
    nodes.push({ ...node, order: nodes.length, is_streaming: false });
  if (message.reasoning) {
    add({ id: `synth-reasoning-${message.id}`, kind: 'reasoning', phase: 'process', content: message.reasoning });
  }
  for (const tool of tools) {
    const call = tool.call_id || tool.activity_id;
    if (tool.thinking) {
      add({ id: `synth-process-${call || nodes.length}`, kind: 'text', phase: 'process', content: tool.thinking });
    }
    add({
      id: `synth-tool-${call || nodes.length}`,
      kind: 'tool',
      phase: 'process',
      tool_call_id: call,
      is_sub_agent: tool.is_sub_agent,
      sub_step_id: tool.sub_step_id,
    });
  }
  // `answer_content` comes first because `withoutRepeatedProcess` puts the shortened answer there,
  // while `content` still holds the process texts.
  const answer = message.answer_content || message.content;
  if (answer) add({ id: `synth-text-${message.id}`, kind: 'text', phase: 'answer', content: answer });
  return nodes.length ? nodes : undefined;
}

function normalizeTimelineNodes(timeline: readonly TimelineNode[], messageId: string): TimelineNode[] {
  return timeline
    .filter((node) => isRecord(node))
    .map((node, index) => ({
      ...withTextIds(node),
      id: node.id ? String(node.id) : `timeline-${messageId}-${index}`,
      order: node.order ?? index,
      is_streaming: false,
    }));
}

/** Older answers repeat at their start what the agent wrote on the way. */
export function stripLegacyProcessTexts(answer: string, processTexts: readonly string[]): string {
  let rest = answer;
  // Takes out the first occurrence wherever it stands, so the answer must be known to begin with
  // these texts; `withoutRepeatedProcess` checks that with `startsWithAll`.
  for (const text of new Set(processTexts)) rest = removeOnce(rest, text);
  return rest.trimStart();
}

export function buildLegacyAnswerSegments(
  segments: AnswerSegment[] | undefined,
  processTexts: readonly string[],
): AnswerSegment[] | undefined {
  if (!segments?.length || !processTexts.length) return segments;
  // A copy shared by all segments: an entry found in one is struck off and is not taken out of a
  // later one.
  const outstanding = [...processTexts];
  return segments.flatMap((segment): AnswerSegment[] => {
    if (segment.type !== 'text') return [segment];
    let content = segment.content ?? '';
    // Backwards, so that `splice` does not shift the entries still to be visited.
    for (let index = outstanding.length - 1; index >= 0; index -= 1) {
      const text = outstanding[index] ?? '';
      if (!text || !content.includes(text)) continue;
      content = removeOnce(content, text);
      outstanding.splice(index, 1);
    }
    content = content.trimStart();
    return content ? [{ ...segment, content }] : [];
  });
}

function removeOnce(text: string, part: string): string {
  const start = part ? text.indexOf(part) : -1;
  return start < 0 ? text : text.slice(0, start) + text.slice(start + part.length);
}

function getDistinctProcessTexts(message: Message): string[] {
  return [...new Set((message.tools ?? []).flatMap((tool) => tool.thinking?.trim() || []))];
}

/** Brings the messages of a stored conversation into the form of live ones. */
export function normalizeLoadedMessages(messages: readonly Partial<Message>[] | null | undefined): Message[] {
  if (!Array.isArray(messages)) return [];
  return messages
    .filter((message) => isRecord(message))
    .map((message, index) => normalizeLoadedMessage({ ...message, id: String(message.id ?? `stored-${index}`) }));
}

const LISTS = ['tools', 'timeline', 'file_links', 'html_links', 'citations'] as const;

/** Servers of many versions wrote these records: members of another form than the views read are left out. */
function readStored(stored: Partial<Message> & { id: string }): Message {
  const { content, answer_content, metadata } = stored;
  const lists = LISTS.map((name) => {
    const list: unknown = stored[name];
    if (!Array.isArray(list)) return [name, undefined];
    return [
      name,
      list.filter((entry) => entry !== null).map((entry) => (isRecord(entry) ? withTextIds(entry) : entry)),
    ];
  });
  // The mended fields follow the spread of `stored` so that they replace the raw ones; a list of
  // the wrong form is overwritten with undefined.
  return {
    ...withTextIds(stored),
    ...Object.fromEntries(lists),
    segments: segmentsOf(stored),
    role: stored.role ?? 'assistant',
    content: typeof content === 'string' ? content : content ? JSON.stringify(content) : '',
    answer_content: typeof answer_content === 'string' ? answer_content : undefined,
    metadata: recordOf(metadata),
  };
}

/** The parts of an answer, without those of the work before it where the server tells them apart. */
function segmentsOf(stored: Partial<Message>): AnswerSegment[] | undefined {
  const places: Record<string, unknown>[] = [stored as Record<string, unknown>, recordOf(stored.metadata)];
  // Names outrank places: `answer_segments` is looked for in the message and its metadata before
  // `segments` is in either. An empty list does not end the search.
  const lists = ['answer_segments', 'segments'].flatMap((name) => places.map((place) => place[name]));
  const found = lists.find((list) => Array.isArray(list) && list.length > 0) as AnswerSegment[] | undefined;
  return found?.filter(isRecord);
}

/** A timeline finds its calls by their ids, which old records lack. */
const withIds = (tools: readonly ToolRecord[]): ToolRecord[] =>
  tools.map((tool, index) => (tool.call_id || tool.activity_id ? tool : { ...tool, call_id: `stored-${index}` }));

function normalizeLoadedMessage(stored: Partial<Message> & { id: string }): Message {
  const message = readStored(stored);
  if (message.role === 'user') return message;
  // Has to precede the timeline, whose tool nodes copy these ids. `readStored` made a new object,
  // so the assignments here and below leave the caller's message untouched.
  if (message.tools) message.tools = withIds(message.tools);
  const notice = normalizeCancelNoticeContent(message.content);
  if (notice.reason) {
    message.content = notice.content;
    message.metadata = { ...message.metadata, interrupted: true, cancel_reason: notice.reason };
  }
  // The draft is unpacked first, so that process texts are compared with the plain message and not
  // with the JSON block around it.
  const current = withoutRepeatedProcess(recoverLegacyTaskSkillConfirmation(message));
  const timeline = synthesizeFallbackTimeline(current);
  return {
    ...current,
    ...(timeline && { timeline }),
    ...(current.tools?.some(isToolRunning) && { tools: current.tools.map(finishTool) }),
    is_loading: false,
    is_streaming: false,
    is_reasoning: false,
  };
}

/** Only messages without a timeline of their own are old enough to repeat their process texts. */
function withoutRepeatedProcess(message: Message): Message {
  if (message.timeline?.length || message.metadata?.timeline?.length) return message;
  const texts = getDistinctProcessTexts(message);
  if (!texts.length) return message;
  const changed = { ...message };
  const written = (message.segments ?? []).map((segment) => (segment.type === 'text' ? segment.content : '')).join('');
  if (startsWithAll(written, texts)) changed.segments = buildLegacyAnswerSegments(message.segments, texts);
  const hasAnswer = message.answer_content || message.metadata?.answer_content;
  if (!hasAnswer && startsWithAll(message.content, texts)) {
    changed.answer_content = stripLegacyProcessTexts(message.content, texts);
  }
  return changed;
}

/** Nothing but the process texts before the answer: a text that merely resembles one is part of the answer. */
function startsWithAll(content: string, texts: readonly string[]): boolean {
  let rest = content;
  for (const text of texts) {
    rest = rest.trimStart();
    if (!rest.startsWith(text)) return false;
    rest = rest.slice(text.length);
  }
  // False when nothing is left, so a message that consists of its process texts alone keeps them.
  // With "Look it up." as the text, "Look it up. It is 4." passes and "Look it up." does not.
  return rest.trim() !== '';
}
