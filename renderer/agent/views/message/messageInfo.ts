/** What the views read out of a message. `t` gives the chat's own texts ("components/agentChat"). */

import { decodeHtml } from '../../../kernel/html/cleanHtml';
import type { Say, TextIn } from '../../../locales/texts';
import { fileLinksOf } from '../../core/fileLinks';
import { ownershipOf } from '../../core/reducer';
import type { Citation, FileLink, Message, TokenUsage } from '../../core/types';

export type Translate = Say<'components/agentChat'>;

/** Empty for the agent's own messages. */
export function getAgentOwnershipBadge(message: Message, t: Translate): string {
  const ownership = ownershipOf(message);
  return ownership ? t(ownership === 'expert' ? 'jieguan' : 'xiezhu') : '';
}

/**
 * The order decides: the first group with a matching word wins, so "connection timed out" is a
 * timeout and not a network failure. The words must be in lower case, because the content is
 * lowered before the search.
 */
const ERROR_WORDS: [name: TextIn<'components/agentChat', 'errors'>, words: string[]][] = [
  ['authentication', ['authentication', 'invalid api key', '401']],
  ['rate', ['rate limit', 'too many requests', '429']],
  ['timeout', ['timeout', 'timed out', '超时']],
  ['network', ['network', 'connection', '网络']],
];

export function getErrorSummary(content: string, t: Translate): string {
  const text = content.toLowerCase();
  const [name] = ERROR_WORDS.find(([, words]) => words.some((word) => text.includes(word))) ?? ['other' as const];
  return t(`errors.${name}`);
}

/**
 * Whatever does not come from the agent counts as content, even when it is empty.
 */
export function hasAnswerContent(message: Message): boolean {
  const { role, content_type, metadata, timeline } = message;
  if (role !== 'agent' && role !== 'assistant') return true;
  const parts = [message.html_links, message.segments, message.file_links, metadata?.file_links];
  if (message.content || parts.some((part) => part?.length)) return true;
  // An empty "text" or "mixed" message shows nothing by itself; other types, such as "error",
  // count without content.
  if (content_type && content_type !== 'text' && content_type !== 'mixed') return true;
  if (metadata?.awaiting_confirmation || metadata?.awaiting_user_interaction) return true;
  return Boolean(timeline?.some((node) => node.kind === 'text' && node.content));
}

/**
 * An empty list on the message does not hide the citations in its metadata, which `??` would do.
 */
export const getCitations = ({ citations, metadata }: Message): readonly Citation[] | undefined =>
  citations?.length ? citations : metadata?.citations;

/** The files of an answer, with the pages that it only links. */
export function filesOf(message: Message): FileLink[] {
  const pages = (message.html_links ?? []).flatMap((link): FileLink[] => {
    // A link may be a plain string or an object. For a string the destructured object is empty, so
    // `url` falls back to the link itself; null and objects without a usable address end up with a
    // `url` that is no string and are dropped below.
    const { url = link, title } = (link && typeof link === 'object' ? link : {}) as { url?: unknown; title?: unknown };
    return typeof url === 'string' ? [{ filename: `${title || url.split('/').at(-1)}`, download_url: url }] : [];
  });
  return [...fileLinksOf(message), ...pages];
}

export const getTokenUsage = (message: Message): TokenUsage | undefined =>
  message.token_usage ?? message.metadata?.token_usage;

/**
 * Gives one place only, the first known of page, slide, sheet and headings. A page or slide number
 * of 0 counts as unknown.
 */
export function citationLocation(citation: Citation, t: Translate): string {
  const { page_number, slide_number, sheet_name, heading_path } = citation;
  if (page_number) return t('diye', { number: page_number });
  if (slide_number) return t('dizhanghuandengpian', { number: slide_number });
  if (sheet_name) return t('gongzuobiao', { name: sheet_name });
  return heading_path?.length ? heading_path.join(' / ') : '';
}

export function extractReportTitle(html: string): string {
  const title = /<title\b[^>]*>([\s\S]*?)<\/title\s*>/i.exec(html)?.[1]?.trim();
  if (title) return decodeHtml(title);
  for (const name of ['h1', 'h2']) {
    const heading = new RegExp(`<${name}\\b[^>]*>([\\s\\S]*?)</${name}\\s*>`, 'i').exec(html)?.[1];
    // Tags go before the entities are decoded: the other way round, an escaped "&lt;b&gt;" that
    // belongs to the words would be removed as a tag.
    const text = heading?.replace(/<[^>]*>/g, '').trim();
    if (text) return decodeHtml(text);
  }
  return '';
}

/** 4800 → "4.8K" */
export function formatTokensK(count: number | null | undefined): string {
  // Null, undefined and what is not a number count as 0.
  const tokens = Number(count) || 0;
  if (tokens < 1000) return String(tokens);
  // From 100,000 on there are no decimals. `Number` drops a trailing zero: 2000 becomes "2.0" and
  // then "2K".
  return `${Number((tokens / 1000).toFixed(tokens < 100_000 ? 1 : 0))}K`;
}

type TokenCategory = TextIn<'components/agentChat', 'tokens'>;
const TOKEN_CATEGORIES: readonly TokenCategory[] = [
  'system',
  'history',
  'tools',
  'skills',
  'knowledge',
  'files',
  'memory',
  'message',
  'reasoning',
  'output',
];

export function getTokenDetailLabel(category: string, t: Translate): string {
  // The categories come as keys of the usage data, so one that is not in the list shows its own
  // name instead of asking for a text that may not exist.
  return TOKEN_CATEGORIES.some((known) => known === category) ? t(`tokens.${category as TokenCategory}`) : category;
}

export interface TokenDetail {
  category: string;
  label: string;
  count: number;
  /** Of the model's context. */
  percent: number;
}

/**
 * The shares are of the whole context and not of the sum of the items, so they need not add up to
 * 100. Without a context size they are 0, which avoids a division by zero.
 */
export function getInputDetailItems(usage: TokenUsage, t: Translate): TokenDetail[] {
  return Object.entries(usage.detail ?? {})
    .filter(([, count]) => count > 0)
    .map(([category, count]) => ({
      category,
      label: getTokenDetailLabel(category, t),
      count,
      percent: usage.context_size ? (count / usage.context_size) * 100 : 0,
    }));
}
