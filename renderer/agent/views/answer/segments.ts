/** Cuts an answer's text into the pieces that are shown in different ways. */
import type { Citation } from '../../core/types';

export interface ParamNote {
  name: string;
  note: string;
}

export interface Segment {
  type: 'markdown' | 'html' | 'param_notes';
  content: string;
  notes?: ParamNote[];
}

const PARAM_NOTES = /<PARAM_NOTES>\s*([\s\S]*?)<\/PARAM_NOTES>/g;

export function splitMarkdownWithParamNotes(text: string): Segment[] {
  const segments: Segment[] = [];
  let end = 0;
  for (const block of (text ?? '').matchAll(PARAM_NOTES)) {
    if (block.index > end) segments.push({ type: 'markdown', content: text.slice(end, block.index) });
    segments.push({ type: 'param_notes', content: block[0], notes: parseParamNotesBlock(block[1] ?? '') });
    end = block.index + block[0].length;
  }
  if (segments.length && end < text.length) segments.push({ type: 'markdown', content: text.slice(end) });
  return segments;
}

/** Brackets behind the list, in which it might end instead. */
const MOST_ENDS = 100;

export function parseParamNotesBlock(body: string): ParamNote[] {
  const start = body.indexOf('[');
  let end = body.lastIndexOf(']');
  for (
    let tries = 0;
    start >= 0 && end > start && tries < MOST_ENDS;
    tries += 1, end = body.lastIndexOf(']', end - 1)
  ) {
    const notes = notesOfJson(body.slice(start, end + 1));
    if (notes.length) return notes;
  }
  return body.split(/\r?\n/).flatMap((line) => notesOfLine(line.trim()));
}

function notesOfJson(text: string): ParamNote[] {
  let list: unknown;
  try {
    list = JSON.parse(text);
  } catch {
    return [];
  }
  if (!Array.isArray(list)) return [];
  return list.flatMap((entry: Record<string, unknown> | null) => {
    if (typeof entry !== 'object' || !entry?.name) return [];
    return { name: String(entry.name), note: String(entry.note ?? entry.desc ?? entry.description ?? '').trim() };
  });
}

// "start_date | 开始日期 end_date | 结束日期"
const NOTE = /(?<!\w)([A-Za-z_]\w*)[^\S\n]*\|[^\S\n]*(.*?)(?=\s+[A-Za-z_]\w*[^\S\n]*\||$)/g;

function notesOfLine(line: string): ParamNote[] {
  const notes = Array.from(line.matchAll(NOTE), ([, name = '', note = '']) => ({ name, note: note.trim() }));
  if (notes.length) return notes;
  const bar = line.indexOf('|');
  const name = line.slice(0, Math.max(bar, 0)).trim();
  return name ? [{ name, note: line.slice(bar + 1).trim() }] : [];
}

const hasScript = (text: string) => /<script\b/i.test(text);

const CODE = /```[\s\S]*?```|`[^`\n]+`/g;
const SCRIPT = /<script\b[\s\S]*?<\/script\s*>/gi;
const CONTAINER =
  /<(?:div|style|link|svg|canvas|section|iframe)\b[\s\S]*?<\/(?:div|style|link|svg|canvas|section|iframe)\s*>/gi;

interface Stretch {
  start: number;
  end: number;
}

const stretches = (text: string, pattern: RegExp): Stretch[] =>
  Array.from(text.matchAll(pattern), ({ 0: found, index }) => ({ start: index, end: index + found.length }));

/** Where an answer holds a page with scripts; what stands in code is no page. */
function findScriptRegion(text: string): Stretch | undefined {
  if (!text || !hasScript(text)) return undefined;
  const code = stretches(text, CODE);
  const outside = (found: Stretch) => !code.some(({ start, end }) => found.start >= start && found.start < end);
  const scripts = stretches(text, SCRIPT).filter(outside);
  if (!scripts.length) return undefined;
  const elements = [...scripts, ...stretches(text, CONTAINER).filter(outside)];
  const start = Math.min(...elements.map((element) => element.start));
  const end = Math.max(...elements.map((element) => element.end));
  // The paragraph in which the page begins belongs to it when it holds other elements.
  const blank = text.lastIndexOf('\n\n', start - 2);
  const isWidened = blank >= 0 && text.slice(blank + 2, start).includes('<');
  return { start: isWidened ? blank + 2 : start, end };
}

const HEADING = /^(#{1,6})\s+(.+)$/gm;

export function splitMarkdownWithScripts(text: string): Segment[] {
  const region = findScriptRegion(text);
  if (!region) return [];
  const html = text
    .slice(region.start, region.end)
    .trim()
    .replace(HEADING, (_line, marks: string, title: string) => `<h${marks.length}>${title}</h${marks.length}>`);
  if (!html) return [];
  const segments: Segment[] = [
    { type: 'markdown', content: text.slice(0, region.start).trim() },
    { type: 'html', content: html },
    { type: 'markdown', content: text.slice(region.end).trim() },
  ];
  const filled = segments.filter((segment) => segment.content);
  return filled.length > 1 ? filled : [];
}

// What a marker may not be set into: code, script and style elements, and the tags of elements. Then the reference.
const REFERENCE = new RegExp(
  [
    '(?:^|\\n)[^\\S\\n]*(?:`{3,}|~{3,})[\\s\\S]*?(?:\\n[^\\S\\n]*(?:`{3,}|~{3,})|$)',
    '(`+)(?!`)[\\s\\S]*?[^`]\\1(?!`)',
    '<(script|style|svg|pre|code|textarea)\\b[\\s\\S]*?</\\2\\s*>',
    '<[a-z/!][^>]*>',
    '(?<!!)\\[(\\d+)\\](?!\\()',
  ].join('|'),
  'gi',
);

const escapeAttribute = (text: string) =>
  text.replace(/[&"<>]/g, (character) => `&#${character.charCodeAt(0)};`).replace(/\s+/g, ' ');

/** Stands before the name in a marker's title. */
export const SOURCE = '来源: ';

/** Makes the references of a text to its sources, "[1]", into markers that open the source. */
export function replaceCitationMarkers(text: string, citations: readonly Citation[] | undefined): string {
  if (!text || !citations?.length) return text;
  const region = findScriptRegion(text);
  if (region) {
    const { start, end } = region;
    const [before, after] = [text.slice(0, start), text.slice(end)].map((part) => setMarkers(part, citations));
    return before + text.slice(start, end) + after;
  }
  return setMarkers(text, citations);
}

function setMarkers(text: string, citations: readonly Citation[]): string {
  return text.replace(REFERENCE, (found: string, _ticks, _element, digits: string | undefined) => {
    const citation = digits && citations.find(({ index }) => Number(index) === Number(digits));
    if (!citation) return found;
    const number = Number(digits);
    const title = escapeAttribute(SOURCE + (citation.source_name ?? ''));
    return `<sup class="chat-sdk-citation-marker" data-citation-index="${number}" title="${title}">[${number}]</sup>`;
  });
}

const MARKER = /<sup class="chat-sdk-citation-marker"[^>]*>(\[\d+\])<\/sup>/g;

/** The reference of a marker in code that only the parser knows as such: indented, or fenced in a quotation. */
export const withoutMarkers = (code: string) => code.replace(MARKER, '$1');

/** Agents name a file in their text as "[[file:汇总.csv]]"; the file itself hangs below the answer. */
export function replaceFileMarkers(text: string): string {
  return text.replace(/\[\[file:([^\]\n]+)\]\]/g, (_marker, path: string) => {
    const name = path.trim().split(/[\\/]/).at(-1) ?? '';
    return `\`${name.replaceAll('`', "'")}\``;
  });
}
