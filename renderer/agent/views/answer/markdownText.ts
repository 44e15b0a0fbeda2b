/** What a markdown text needs before it is parsed. */
const FRONT_MATTER = /^---\r?\n([\s\S]*?)\r?\n?---[^\S\r\n]*(?:\r?\n|$)/;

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
  /^\s*\|.*\|/m,
  /^.*\|.*\n\s*\|?\s*:?-{2,}/m,
  /^ {0,3}(\*\s*){3,}$|^ {0,3}(-\s*){3,}$/m,
  /\*\*[^*\n]+\*\*|__[^_\n]+__|~~[^~\n]+~~|`[^`\n]+`/,
  /!?\[[^\]\n]*\]\([^)\n]+\)/,
  /<(?!\/?sup\b)\/?[a-z][^>\n]*>/i, // markers of sources stand in plain text too
];

/** Plain text keeps its lines; markdown joins them. */
export function isLikelyMarkdown(text: string): boolean {
  return MARKS.some((mark) => mark.test(text));
}
