/**
 * Cuts markdown where two parts can be read apart, so that a growing answer is parsed only at its end: at blank lines
 * outside code, lists and HTML elements.
 */
/** How all lines below begin. Most lines of a long text don't, which saves half of the time. */
const MARKED = /^[\s`~<*+\d-]/;
const FENCE = /^ {0,3}(`{3,}|~{3,})/;
const INDENTED_CODE = /^(?: {4}|\t)/;
const OPEN_COMMENT = /^ {0,3}<!--(?!.*-->)/;
const LIST_ITEM = /^( {0,3})(?:[-+*]|(\d{1,9})[.)])(?:\s|$)/;
const DEFINITION = /^ {0,3}\[([^\]\n]+)\]:\s*\S.*$/gm;
const NOTE = /^\[\^[^\]\n]+\]:/;
const TAG = /<(\/?)([a-z][a-z0-9-]*)\b[^<>]*?(\/?)>/gi;
const VOID_ELEMENTS = new Set(['br', 'hr', 'img', 'input', 'link', 'meta', 'source', 'wbr', 'col', 'area', 'base']);
/** A list or a plain text this long is shown as several, one right below the other. */
const LONG = 40;

export interface MarkdownBlock {
  source: string;
  /** Goes on with the list or the lines of the block before it. */
  isContinued: boolean;
}

/** Each line of a plain text stands for itself. */
export function splitLines(text: string): MarkdownBlock[] {
  const lines = text.split('\n');
  const blocks: MarkdownBlock[] = [];
  for (let start = 0; start < lines.length; start += LONG) {
    const source = lines.slice(start, start + LONG).join('  \n');
    blocks.push({ source, isContinued: Boolean(lines[start - 1]?.trim() && lines[start]?.trim()) });
  }
  return blocks;
}

export function splitMarkdownBlocks(text: string): MarkdownBlock[] {
  const blocks: MarkdownBlock[] = [];
  /** Where the block and its newest line begin in the text. */
  let start = 0;
  let at = 0;
  let fence = '';
  let depth = 0;
  /** The list that the block began with, and how many items it has. */
  let list: ListItem | undefined;
  let items = 0;
  /** What is indented after a blank line still belongs to the block. */
  let isNesting = false;
  let continues = false;
  let isAfterBlank = false;

  const close = (isCut: boolean) => {
    const source = text.slice(start, Math.max(start, at - 1));
    if (source.trim()) blocks.push({ source, isContinued: continues });
    start = at;
    continues = isCut;
  };

  for (const line of text.split('\n')) {
    const end = at + line.length + 1;
    if (fence) {
      at = end;
      if (closesFence(line, fence)) fence = '';
      continue;
    }
    const isBlank = !line.trim();
    const isMarked = MARKED.test(line);
    const item = isMarked ? readListItem(line) : undefined;
    const isIndented = isMarked && /^(?: {2,}|\t)/.test(line);
    // An inner item begins no list of its own, nor does one that would get another number.
    const isNext = item && item.indent === list?.indent && item.number === (list.number && list.number + items);
    const isNote = NOTE.test(line);
    if (!isBlank && depth === 0 && at > start) {
      if (isAfterBlank && !(isNesting && (item || isIndented))) close(false);
      else if ((isNext && items >= LONG) || isNote) close(true);
    }
    if (at === start && !isBlank) {
      list = item;
      items = 1;
      isNesting = isNote || (isMarked && INDENTED_CODE.test(line));
    } else if (isNext) {
      items += 1;
    }
    isNesting ||= Boolean(item); // a list may begin right below a line of text
    at = end;
    isAfterBlank = isBlank;
    if (isMarked) fence = FENCE.exec(line)?.[1] ?? (OPEN_COMMENT.test(line) ? '-->' : '');
    if (!fence && line.includes('<')) depth = Math.max(0, depth + openTags(line));
  }
  close(false);
  return withDefinitions(text, blocks);
}

interface ListItem {
  indent: number;
  number?: number;
}

function readListItem(line: string): ListItem | undefined {
  const [found, indent = '', digits] = LIST_ITEM.exec(line) ?? [];
  return found === undefined ? undefined : { indent: indent.length, number: digits ? Number(digits) : undefined };
}

export interface Fence {
  language: string;
  code: string;
}

/** The code of a block that is nothing but a fence, which may still be open. Long code needs no parser then. */
export function readFence(source: string): Fence | undefined {
  const [, fence = '', info = '', rest = ''] = /^(`{3,}|~{3,}(?!~))([^`\n]*)\n([\s\S]*)$/.exec(source) ?? [];
  if (!fence) return undefined;
  const lines = rest.trimEnd().split('\n');
  const end = lines.findIndex((line) => closesFence(line, fence));
  if (end >= 0 && end < lines.length - 1) return undefined;
  const code = end < 0 ? rest : lines.slice(0, end).join('\n');
  return { language: info.trim().split(/\s/)[0] ?? '', code: end < 0 ? code.replace(/\n$/, '') : code };
}

/** The lines of a block without any mark, link or element. */
export function readPlainLines(source: string): string[] | undefined {
  if (/[\\`*_{}[\]<>#+|~&@\t]|:\/\/|www\.|^ *(-|=|\d+[.)])|^ {4}/im.test(source)) return undefined;
  return source.trim().split(/ {2,}\n/);
}

function closesFence(line: string, fence: string): boolean {
  if (fence === '-->') return line.includes(fence);
  const mark = line.trim();
  return mark.startsWith(fence) && !mark.replaceAll(fence[0]!, '');
}

function openTags(line: string): number {
  let open = 0;
  for (const [, end, name = '', self] of line.replace(/(`+).*?\1/g, '').matchAll(TAG)) {
    if (self || VOID_ELEMENTS.has(name.toLowerCase())) continue;
    open += end ? -1 : 1;
  }
  return open;
}

const REFERENCE = /\[([^[\]]+)\]/g;
const keyOf = (label: string) => label.trim().replace(/\s+/g, ' ').toLowerCase();

/** Link targets and notes may be defined anywhere in a text: each block needs those that it names, of notes only that they exist. */
function withDefinitions(text: string, blocks: MarkdownBlock[]): MarkdownBlock[] {
  if (blocks.length < 2 || !text.includes(']:')) return blocks;
  const definitions = new Map<string, string>();
  for (const [line, label = ''] of text.matchAll(DEFINITION)) {
    const key = keyOf(label);
    if (!definitions.has(key)) definitions.set(key, label.startsWith('^') ? `[${label}]:` : line);
  }
  if (!definitions.size) return blocks;
  return blocks.map((block) => {
    const named = Array.from(block.source.matchAll(REFERENCE), ([, label = '']) => definitions.get(keyOf(label)));
    const own = [...new Set(named)].filter((line) => line !== undefined);
    return own.length ? { ...block, source: `${block.source}\n\n${own.join('\n')}` } : block;
  });
}
