/** What a user's message holds beside its words. */
import type { MessageAttachment, MessageMetadata } from '../../core/types';

const DATASHEET_TAG = /<datasheet\s+id="([^"]+)"[^>]*?(?:\/>|>[\s\S]*?<\/datasheet>)/g;
/** Older messages name their data in one block. */
const DATASHEET_BLOCK = /<datasheets>\s*([\s\S]*?)\s*<\/datasheets>/g;
const ATTACHMENT_LINE = '📎 附件: ';

export const stripDatasheetTags = (content: string) =>
  content.replace(DATASHEET_TAG, '').replace(DATASHEET_BLOCK, '').trim();

export function parseDatasheetIds(content: string | null | undefined): string[] {
  if (!content) return [];
  const ids = Array.from(content.matchAll(DATASHEET_TAG), ([, id = '']) => id);
  if (ids.length) return ids;
  const [block] = content.matchAll(DATASHEET_BLOCK);
  try {
    const items: unknown = JSON.parse(block?.[1] ?? '[]');
    if (!Array.isArray(items)) return [];
    return items.map((item) => String(item?.数据表id || item?.id || '')).filter(Boolean);
  } catch {
    return [];
  }
}

export function parseAttachments(
  content: string,
  metadata?: MessageMetadata,
): { text: string; attachments: MessageAttachment[] } {
  const text = stripDatasheetTags(content) || content;
  const start = text.lastIndexOf('\n') + 1;
  const lastLine = text.slice(start);
  const isNamed = lastLine.startsWith(ATTACHMENT_LINE);
  const rest = isNamed ? text.slice(0, start).trim() : text;
  const listed = Array.isArray(metadata?.attachments) ? metadata.attachments.filter((entry) => entry?.name) : [];
  if (listed.length) {
    return { text: rest.trim() || text, attachments: listed.map(({ name, type, id }) => ({ name, type, id })) };
  }
  if (!isNamed) return { text, attachments: [] };
  const names = lastLine.slice(ATTACHMENT_LINE.length).split(', ').filter(Boolean);
  return { text: rest, attachments: names.map((name) => ({ name })) };
}

/** About as many lines as the text takes in a conversation. */
export function countLines(text: string): number {
  let lines = 0;
  let start = 0;
  for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n', start)) {
    lines += Math.ceil((end - start + 1) / 48);
    start = end + 1;
  }
  return lines + Math.ceil((text.length - start + 1) / 48);
}

/** Longer texts of the user are folded to so many lines: what they pasted would hide the conversation. */
export const FOLDED_LINES = 16;

export const isFoldable = (text: string): boolean => countLines(text) > 1.5 * FOLDED_LINES;
