import highlighter from 'highlight.js/lib/common';
import type { CleanHtml } from '../../../kernel/html/markup';

/** Where the language is unknown. Trying all of them would take long. */
const LIKELY = ['json', 'sql', 'javascript', 'typescript', 'python', 'bash', 'xml', 'css', 'yaml', 'markdown'];
const LONGEST_GUESS = 100_000;

const PYTHON =
  /^\s*(?:import\s+\w+|from\s+\w+.*\simport\b|def\s+\w+\s*\(|class\s+\w+\s*\(|if\s+__name__\s*==\s*['"]__main__['"])/m;
const JAVASCRIPT = /^\s*(?:function\s+\w+\s*\(|(?:const|let|var)\s+\w+\s*=|=>)/m;

export function detectLanguage(code: string): 'python' | 'javascript' | '' {
  const text = code.toLowerCase();
  if (PYTHON.test(text)) return 'python';
  return JAVASCRIPT.test(text) ? 'javascript' : '';
}

export const hasGrammar = (language: string | undefined) => Boolean(language && highlighter.getLanguage(language));

/** Compiling this grammar alone would hold up the page for longer than a frame. */
export const isSlow = (language: string | undefined) =>
  Boolean(language && highlighter.getLanguage(language)?.name === 'Java');

// A grammar is compiled on its first use, which all together would hold up the page.
function prepare([language, ...others]: string[]): void {
  if (!language || typeof requestIdleCallback !== 'function') return; // a worker has no idle time to wait for
  requestIdleCallback(() => {
    highlighter.highlight('', { language });
    prepare(others);
  });
}
prepare(LIKELY);

const escapeHtml = (text: string): string => text.replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`);

/** Code as markup with a class for each kind of word. The highlighter escapes all of it. */
export function highlight(code: string, language = ''): CleanHtml {
  const name = language || detectLanguage(code);
  try {
    if (hasGrammar(name)) {
      return highlighter.highlight(code, { language: name, ignoreIllegals: true }).value as CleanHtml;
    }
  } catch {
    // a grammar that fails on this code: guess
  }
  const guessed = code.length > LONGEST_GUESS ? escapeHtml(code) : highlighter.highlightAuto(code, LIKELY).value;
  return guessed as CleanHtml;
}
