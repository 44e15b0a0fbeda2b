/**
 * Cuts the text of a word-processor file into pieces that a page reads and draws between two frames. A file may hold more
 * than any page could.
 */
export interface WordText {
  /** Whole documents, one after the other. */
  pieces: string[];
  /** Paragraphs at the end that are left out. */
  hiddenParagraphs: number;
}

const PIECE = 4000;
const MOST_PIECES = 100;
const LONGEST_WORD = 20_000;

const TAG = /<(\/?)(?:[\w.-]+:)?([\w.-]+)(?:[^"'>]|"[^"]*"|'[^']*')*>/g;
/** Between what stands right in one of these the text may be cut, also between the rows of a table. */
const FRAMES = ['document', 'body', 'tbl', 'sdt', 'sdtContent', 'customXml', 'ins'];

interface OpenElement {
  name: string;
  start: number;
  tag: string;
}

export function cutWordText(xml: string, size = PIECE, most = MOST_PIECES): WordText {
  const pieces: string[] = [];
  const open: OpenElement[] = [];
  /** The piece so far, without what stands in the file from `start` on. */
  let piece = '';
  let start = Math.max(0, xml.search(/<\w/));
  let last = start;
  let elements = 0;

  for (const { 0: tag, 1: end, 2: name = '', index } of xml.matchAll(TAG)) {
    if (index - last > LONGEST_WORD) {
      piece += `${xml.slice(start, last + LONGEST_WORD).replace(/&[^;]{0,9}$/, '')}…`;
      start = index;
    }
    last = index + tag.length;
    if (end) open.pop();
    else elements += 1;
    if (!end && !tag.endsWith('/>')) {
      open.push({ name, start: index, tag });
    } else if (elements >= size) {
      const isBetween = open.every((element) => FRAMES.includes(element.name));
      if (!isBetween && elements < 4 * size) continue;
      pieces.push(piece + xml.slice(start, last) + open.map(closingTag).reverse().join(''));
      if (pieces.length === most) return { pieces, hiddenParagraphs: countParagraphs(xml, last) };
      piece = open.map((element) => openingOf(xml, element)).join('');
      start = last;
      elements = 0;
    }
  }
  return { pieces: [...pieces, piece + xml.slice(start)], hiddenParagraphs: 0 };
}

const closingTag = ({ tag }: OpenElement) => `</${/^<([^\s>]+)/.exec(tag)?.[1]}>`;

/** A table that goes on has the same columns and borders. */
function openingOf(xml: string, { name, start, tag }: OpenElement): string {
  if (name !== 'tbl') return tag;
  const rows = /<(?:\w+:)?tr[\s>]/g;
  rows.lastIndex = start;
  return xml.slice(start, rows.exec(xml)?.index ?? start + tag.length);
}

function countParagraphs(xml: string, start: number): number {
  const ends = /<\/(?:\w+:)?p>/g;
  ends.lastIndex = start;
  let count = 0;
  while (ends.exec(xml)) count += 1;
  return count;
}
