import highlighter from 'highlight.js/lib/common';

/** Where the language is unknown. Trying all of them would take long. */
const LIKELY = ['json', 'sql', 'javascript', 'typescript', 'python', 'bash', 'xml', 'css', 'yaml', 'java', 'markdown'];
const LONGEST_GUESS = 20_000;

const PYTHON =
  /^\s*(?:import\s+\w+|from\s+\w+.*\simport\b|def\s+\w+\s*\(|class\s+\w+\s*\(|if\s+__name__\s*==\s*['"]__main__['"])/m;
const JAVASCRIPT = /^\s*(?:function\s+\w+\s*\(|(?:const|let|var)\s+\w+\s*=|=>)/m;

export function detectLanguage(code: string): 'python' | 'javascript' | '' {
  const text = code.toLowerCase();
  if (PYTHON.test(text)) return 'python';
  return JAVASCRIPT.test(text) ? 'javascript' : '';
}

const escapeHtml = (text: string) => text.replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`);

/** Code as markup with a class for each kind of word. */
export function highlight(code: string, language = ''): string {
  const name = language || detectLanguage(code);
  try {
    if (name && highlighter.getLanguage(name)) {
      return highlighter.highlight(code, { language: name, ignoreIllegals: true }).value;
    }
  } catch {
    // a grammar that fails on this code: guess
  }
  return code.length > LONGEST_GUESS ? escapeHtml(code) : highlighter.highlightAuto(code, LIKELY).value;
}
