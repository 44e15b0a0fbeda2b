/** Reads the draft of a skill out of an agent's answer. */
import type { SkillGenerationContext } from '../../../services/agent/skills';
import { fileLinksOf } from '../../core/fileLinks';
import { parseJsonObject } from '../../core/toolActivities';
import type { Message } from '../../core/types';

export interface SkillDraft {
  name: string;
  display_name: string;
  description: string;
  body: string;
  capability_tools: string[];
  allowed_tools: string[];
  /**
   * Comes from the prepared context, not from the agent's answer. The drawer addresses entries by
   * their place here, after those without a type have been dropped.
   */
  connector_requirements: { connector_type: string; instance_ref?: string }[];
  /** Every tool that can be chosen. */
  _candidate_tools: string[];
}

export interface GeneratedSkill {
  /**
   * The one possible value: a missing draft is an exception, not another status.
   */
  status: 'ready';
  draft: SkillDraft;
  warnings: string[];
}

const NO_DRAFT = '模型未返回有效的技能草稿 JSON，请重新沉淀';
/**
 * The body ends at the next fence, so a draft whose text itself contains a fenced block is cut
 * there; the slice between the outer braces is then the candidate that remains.
 */
const FENCED = /```(?:skill-draft-json|json)\s*([\s\S]*?)```/gi;

/**
 * Missing values become an empty text, others are converted: null gives '', 0 gives '0'.
 */
const textOf = (value: unknown) => (value === undefined || value === null ? '' : String(value));
/**
 * Anything but an array gives an empty list; a single string is not taken as a list of one.
 */
const textsOf = (value: unknown) => (Array.isArray(value) ? value.map(textOf) : []);
/**
 * Trims before it compares, so [' a', 'a', ''] gives ['a']. The first occurrence sets the order.
 */
const distinct = (texts: readonly string[]) => [...new Set(texts.map((text) => text.trim()).filter(Boolean))];

/** The last code block that holds a draft, else what stands between the outer braces. */
export function extractGeneratedDraft(
  answer: string,
  context: SkillGenerationContext | null | undefined,
): GeneratedSkill {
  const text = answer.trim();
  const [start, end] = [text.indexOf('{'), text.lastIndexOf('}')];
  const candidates = Array.from(text.matchAll(FENCED), ([, body]) => body ?? '').reverse();
  // The end of slice is exclusive, hence the 1: in 'Done {"name":"a"} ok' the braces stand at 5
  // and 16, and slice(5, 17) takes both. A closing brace before the opening one adds no candidate.
  if (start >= 0 && start < end) candidates.push(text.slice(start, end + 1));
  for (const candidate of candidates) {
    const found = parseJsonObject(candidate.trim());
    if (found) return toSkill(found, context);
  }
  throw new Error(NO_DRAFT);
}

function toSkill(draft: Record<string, unknown>, context: SkillGenerationContext | null | undefined): GeneratedSkill {
  const capability_tools = distinct(textsOf(draft.capability_tools));
  const allowed_tools = distinct(textsOf(draft.allowed_tools));
  // Offered tools come first among the candidates, then those the agent named, so its choices have
  // an option even when the context doesn't list them.
  const offered = (context?.tool_candidates ?? []).map(({ name }) => textOf(name));
  return {
    status: 'ready',
    draft: {
      name: textOf(draft.name).trim(),
      display_name: textOf(draft.display_name).trim(),
      description: textOf(draft.description).trim(),
      body: (Array.isArray(draft.body) ? textsOf(draft.body).join('\n') : textOf(draft.body)).trim(),
      capability_tools,
      allowed_tools,
      connector_requirements: (context?.connector_requirements ?? []).flatMap(({ connector_type, instance_ref }) => {
        // The type may be one value or a list, of which the first counts: 'x' and ['x', 'y'] both
        // give 'x'. An empty list gives undefined and drops the requirement.
        const type = [connector_type].flat()[0];
        return type ? [{ connector_type: type, ...(instance_ref && { instance_ref }) }] : [];
      }),
      _candidate_tools: distinct([...offered, ...capability_tools, ...allowed_tools]),
    },
    warnings: textsOf(draft.warnings).filter(Boolean),
  };
}

/** A file of the conversation that can go with the skill. */
export interface MessageFile {
  /**
   * Joins message id and path, so the same path in two messages makes two separate choices.
   */
  key: string;
  message_id: string;
  filename: string;
  relative_path: string;
  size: number;
}

/** The files of all messages up to the anchor. */
export function getMessageFiles(messages: readonly Message[], anchorMessageId?: string | number | null): MessageFile[] {
  // Ids are compared as text, so 7 matches '7'. An anchor at index 2 takes the first three
  // messages; an anchor that isn't found takes them all.
  const anchor = messages.findIndex(({ id }) => String(id) === String(anchorMessageId));
  return messages.slice(0, anchor < 0 ? undefined : anchor + 1).flatMap((message) =>
    fileLinksOf(message).flatMap(({ relative_path, filename, size }) =>
      relative_path
        ? [
            {
              key: `${message.id}:${relative_path}`,
              message_id: String(message.id),
              filename: filename || (relative_path.split('/').at(-1) ?? ''),
              relative_path,
              size: size ?? 0,
            },
          ]
        : [],
    ),
  );
}
