/**
 * Markdown takes "**注意：**请" for no emphasis, as a mark between a punctuation and a word can't end one: in Chinese, which
 * has no blanks between words, this is where most of them end. A letter of no text, set there while the text is parsed, helps.
 */
const HELPER = '\ufdd0';

const EMPHASIS = /(\*\*|~~)(?=\S)([^*~\n]*[^*~\s])\1/g;
const SIGN = /[\p{P}\p{S}]/u;
const WORD = /[\p{L}\p{N}]/u;

export function helpEmphasis(text: string): string {
  return text.replace(EMPHASIS, (found: string, mark: string, words: string, index: number) => {
    const start = SIGN.test(words[0]!) && WORD.test(text[index - 1] ?? '') ? HELPER : '';
    const end = SIGN.test(words.at(-1)!) && WORD.test(text[index + found.length] ?? '') ? HELPER : '';
    return start || end ? mark + start + words + end + mark : found;
  });
}

interface MarkdownNode {
  children?: MarkdownNode[];
  [member: string]: unknown;
}

/** Takes the helpers out of what was parsed. */
export function dropHelpers() {
  return clean;
}

function clean(node: MarkdownNode): void {
  for (const name of ['value', 'url', 'title', 'alt']) {
    const text = node[name];
    if (typeof text === 'string' && text.includes(HELPER)) node[name] = text.replaceAll(HELPER, '');
  }
  node.children?.forEach(clean);
}
