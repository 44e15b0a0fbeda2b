/** What a markdown text needs before it is parsed. */
const FRONT_MATTER = /^---\r?\n(?:([\s\S]*?)\r?\n)?---[^\S\r\n]*(?:\r?\n|$)/;

export function splitFrontMatter(text: string): { frontMatter: string; body: string } {
  const match = FRONT_MATTER.exec(text);
  if (!match) return { frontMatter: '', body: text };
  return { frontMatter: match[1] ?? '', body: text.slice(match[0].length) };
}

const RULE = /^ {0,3}-{2,}[^\S\n]*$/m;

/** A rule right below a line of text would make that line a heading, which nobody who writes an answer means. */
export function fixSetextHeadings(text: string): string {
  if (!RULE.test(text)) return text;
  const lines = text.split('\n');
  let isCode = false;
  return lines
    .map((line, index) => {
      if (/^\s*(```|~~~)/.test(line)) isCode = !isCode;
      const isRule = !isCode && RULE.test(line);
      const above = lines[index - 1] ?? '';
      return isRule && above.trim() && !above.includes('|') ? `\n${line}` : line;
    })
    .join('\n');
}

const MARKS = [
  /^ {0,3}#{1,6}\s/m,
  /^ {0,3}([-+*]|\d{1,9}[.)])\s/m,
  /^ {0,3}>/m,
  /^ {0,3}(```|~~~)/m,
  /^[^\S\n]*\|.*\|/m,
  /\|[^|\n]*\n[^\S\n]*\|?[^\S\n]*:?-{2,}/,
  /^ {0,3}(\*[^\S\n]*){3,}$|^ {0,3}(-[^\S\n]*){3,}$/m,
  /\*\*[^*\n]+\*\*|__[^_\n]+__|~~[^~\n]+~~|`[^`\n]+`/,
  /\[[^[\]\n]*\]\([^\s)]/,
  /<(?!\/?sup\b)\/?[a-z][^<>\n]*>/i, // markers of sources stand in plain text too
];

/** What may begin or end an emphasis or a link. Within a word "_" is a letter. */
const PAIRED = /[*~[\]]|_(?![\p{L}\p{N}_])|(?<![\p{L}\p{N}_])_/gu;
const MOST_PAIRED = 1000;

/** Quotations and lists that begin within each other on one line, which is no rule of "- - -". */
const DEEP = /^(?!(?:[^\S\n]*[-*])+[^\S\n]*$)(?:[^\S\n]*(?:>|(?:[-+*]|\d{1,9}[.)])(?=[^\S\n]))){40}/m;

/** What ends at its own mark alone: of each that has none the parser reads all of the text that follows. */
const ENDS = Object.entries({ '<!--': '-->', '<?': '?>', '<![CDATA[': ']]>', '<!': '>' });
const MOST_READ = 10_000_000;

const endless = (text: string): number =>
  ENDS.reduce((sum, [begin, end]) => sum + text.slice(text.lastIndexOf(end) + 1).split(begin).length - 1, 0);

/** The parser holds each of these marks against all before it, of thousands for minutes. Cells of tables stand apart. */
export function isTooDense(text: string): boolean {
  if (DEEP.test(text) || endless(text) * text.length > MOST_READ) return true;
  const count = (part: string) => part.match(PAIRED)?.length ?? 0;
  if (count(text) <= MOST_PAIRED) return false;
  const [rows, lines] = [/^\s*\|/, /^(?!\s*\|)/].map((kind) => text.split('\n').filter((line) => kind.test(line)));
  return count(lines!.join('\n')) > MOST_PAIRED || rows!.some((row) => count(row) > MOST_PAIRED);
}

/** Plain text keeps its lines; markdown joins them. */
export function isLikelyMarkdown(text: string): boolean {
  return MARKS.some((mark) => mark.test(text));
}

/** The block at the end of a growing answer, with what has begun there ended, so that no marks flash up as text. */
export function completeGrowing(text: string): string {
  if (/^[^\S\n]*(```|~~~)/m.test(text)) return text;
  const lines = text.trimEnd().split('\n');
  const table = lines.findLastIndex((line) => !/^\s*\|/.test(line)) + 1;
  const [head, rule = '', ...rows] = lines.slice(table);
  if (head && !rows.length && /^[\s|:-]*$/.test(rule)) return [...lines.slice(0, table), ...tableHead(head)].join('\n');
  return [...lines.slice(0, -1), completeLine(lines.at(-1) ?? '')].join('\n');
}

function tableHead(line: string): string[] {
  const cells = line.trim().replace(/^\||\|$/g, '');
  return cells.trim() ? [`|${cells}|`, `|${'---|'.repeat(cells.split('|').length)}`] : [];
}

function completeLine(line: string): string {
  const isCode = line.split('`').length % 2 === 0;
  if (isCode) return line.endsWith('`') ? line.slice(0, -1) : `${line}\``;
  const shown = line
    .replace(/<(\/?[a-z][^<>]*)?$/i, '')
    .replace(/!\[[^\]]*(\]\([^)]*)?$/, '')
    .replace(/\[([^\]]*)(\]\([^)]*)?$/, (_link, words: string) => (/^(\^?\d*|[ x])$/.test(words) ? '' : words));
  return ['**', '~~'].reduce((words, mark) => {
    const isOpen = (part: string) => part.split(mark).length % 2 === 0;
    if (!isOpen(words)) return words;
    const begun = words.replace(/[*~\s]+$/, '');
    return isOpen(begun) ? begun + mark : begun;
  }, shown);
}
