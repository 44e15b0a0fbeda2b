const LONGEST_PATTERN = 1000;
const MOST_SPELLINGS = 200;

/** "{a,b}": at least two choices, none of them empty, within one folder or file name. */
const GROUP = /(\{[^,}/]+(?:,[^,}/]+)+\})/;
/** "**" as a whole folder name stands for any folders, beside other characters for any text. */
const DEEP_WILDCARD = /((?<![^/])\*\*\/|\*\*)/;

/**
 * Turns a glob pattern into an expression for whole paths with "/" separators. An agent writes the pattern and perhaps
 * the names too, so no name may take long to test, however many wildcards almost fit it.
 */
export function globToRegExp(pattern: string, flags = ''): RegExp {
  if (pattern.length > LONGEST_PATTERN) throw new Error('The glob pattern is too long');
  return new RegExp(`^(?:${spellings(pattern).map(compile).join('|')})$`, `s${flags}`);
}

/** The pattern without groups, once for each way to choose from them. */
function spellings(pattern: string): string[] {
  return pattern.split(GROUP).reduce<string[]>(
    (found, part, index) => {
      const choices = index % 2 ? part.slice(1, -1).split(',') : [part];
      if (found.length * choices.length > MOST_SPELLINGS) throw new Error('The glob pattern has too many alternatives');
      // Two stars that only meet here are still one.
      return found.flatMap((start) =>
        choices.map((choice) => start + (start.endsWith('*') ? choice.replace(/^\*/, '') : choice)),
      );
    },
    [''],
  );
}

function compile(pattern: string): string {
  const parts = pattern.split(DEEP_WILDCARD);
  const texts = parts.filter((_part, index) => index % 2 === 0);
  const fills = parts.filter((_part, index) => index % 2).map((wildcard) => (wildcard === '**' ? '.' : '[^/]+/'));
  return join(texts, fills, true, (text, isLast) => {
    const pieces = text.split(/\*+/);
    return join(pieces, Array(pieces.length - 1).fill('[^/]'), isLast, literal);
  });
}

/**
 * Texts with a wildcard between each two, which repeats its fill. All but the last wildcard end where the next text fits
 * for the first time: that leaves the most to those behind, so there is no need to come back and try other places.
 */
function join(
  texts: string[],
  fills: string[],
  isLast: boolean,
  compileText: (text: string, isLast: boolean) => string,
): string {
  return texts
    .map((text, index) => {
      const endsPattern = isLast && index === texts.length - 1;
      const source = compileText(text, endsPattern);
      if (index === 0) return source;
      const fill = endsPattern ? fills[index - 1] : `(?!${source})${fills[index - 1]}`;
      return `(?:${fill})*${source}`;
    })
    .join('');
}

function literal(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\/]/g, (character) => (character === '?' ? '[^/]' : `\\${character}`));
}
