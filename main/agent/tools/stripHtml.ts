/** Elements whose content is nothing to read. */
const SILENT = new Set(['script', 'style', 'noscript', 'template', 'svg']);
const BREAKING =
  /^(?:address|article|aside|blockquote|br|dd|div|dl|dt|fieldset|figcaption|figure|footer|form|h[1-6]|header|hr|li|main|nav|ol|option|p|pre|section|table|tr|ul)$/;

const NAMED: Record<string, string> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: ' ',
  copy: '©',
  reg: '®',
  trade: '™',
  hellip: '…',
  mdash: '—',
  ndash: '–',
  lsquo: '‘',
  rsquo: '’',
  ldquo: '“',
  rdquo: '”',
  middot: '·',
  bull: '•',
  yen: '¥',
  euro: '€',
  deg: '°',
  times: '×',
  laquo: '«',
  raquo: '»',
  larr: '←',
  rarr: '→',
  ensp: ' ',
  emsp: ' ',
  thinsp: ' ',
};

/** The readable text of a page: one pass over the markup, so that a hostile page costs no more than a long one. */
export function stripHtml(page: string): string {
  // Feeds wrap their texts, and the markup in them, so that it is no markup of the feed.
  const html = page.includes('<![CDATA[') ? page.replace(/<!\[CDATA\[|\]\]>/g, '') : page;
  let text = '';
  let at = 0;
  let isPastHead = false;
  while (at < html.length) {
    const open = html.indexOf('<', at);
    text += html.slice(at, open < 0 ? html.length : open);
    if (open < 0) break;
    if (html.startsWith('<!--', open)) {
      at = endOf(html, '-->', open);
      continue;
    }
    if (!/[a-z!/?]/i.test(html[open + 1] ?? '')) {
      text += '<'; // "a < b" is text
      at = open + 1;
      continue;
    }
    at = tagEnd(html, open);
    const name = /^[a-z][a-z0-9]*/i.exec(html.slice(open + 1, open + 20))?.[0].toLowerCase();
    const closing = /^\/([a-z][a-z0-9]*)/i.exec(html.slice(open + 1, open + 20))?.[1]?.toLowerCase();
    if (name === 'head' && !isPastHead) {
      isPastHead = true; // a page has one head
      at = headEnd(html, at);
    } else if (name && SILENT.has(name) && html[at - 2] !== '/') at = silentEnd(html, name, at);
    else if (BREAKING.test(name ?? closing ?? '')) text += '\n';
    else if (name === 'td' || name === 'th') text += ' ';
  }
  return decodeEntities(text)
    .replace(/[^\S\n]+/g, ' ')
    .replace(/ ?\n ?/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

function endOf(html: string, mark: string, from: number): number {
  const found = html.indexOf(mark, from);
  return found < 0 ? html.length : found + mark.length;
}

/** The end of a tag; a ">" inside a quoted attribute doesn't end it. */
function tagEnd(html: string, from: number): number {
  let quote = '';
  for (let at = from + 1; at < html.length; at += 1) {
    const character = html[at] as string;
    if (quote) quote = character === quote ? '' : quote;
    else if (character === '>') return at + 1;
    else if ((character === '"' || character === "'") && /[=\s]/.test(html[at - 1] ?? '')) quote = character;
  }
  return html.length;
}

function silentEnd(html: string, name: string, from: number): number {
  const closing = new RegExp(`</${name}[\\s/>]`, 'ig');
  closing.lastIndex = from;
  const found = closing.exec(html);
  return found ? tagEnd(html, found.index) : html.length;
}

/** A page may leave out the end of its head, and even the beginning of its body. */
function headEnd(html: string, from: number): number {
  const end = html.slice(from).search(/<\/head[\s/>]/i);
  const body = end < 0 ? html.slice(from).search(/<body[\s/>]/i) : end;
  return Math.max(from, from + body);
}

function decodeEntities(text: string): string {
  return text.replace(/&(?:#x([0-9a-f]{1,6})|#(\d{1,7})|([a-z]+));/gi, (whole, hex, decimal, name) => {
    if (name) return NAMED[name.toLowerCase()] ?? whole;
    const code = hex ? Number.parseInt(hex, 16) : Number(decimal);
    const isCharacter = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff);
    return isCharacter ? String.fromCodePoint(code) : '\ufffd';
  });
}
