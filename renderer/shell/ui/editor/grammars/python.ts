/*
 * Colours Python by an ordered table in which the first matching rule counts; only the
 * triple-quoted strings need states, as they run over several lines.
 */
import { defineTokenLanguage } from '../tokenTable';

/**
 * The word boundary leaves longer names whole: `import` matches, `imports` goes on to the name
 * rules.
 */
const KEYWORDS =
  /^(?:and|as|assert|async|await|break|class|continue|def|del|elif|else|except|finally|for|from|global|if|import|in|is|lambda|match|nonlocal|not|or|pass|raise|return|try|while|with|yield)\b/;

/**
 * Triple quotes have to come before plain strings, which would read `"""` as an empty string and
 * the start of another.
 */
export const pythonGrammar = defineTokenLanguage(
  'python',
  {
    root: [
      [/^#.*/, 'comment'],
      [/^[rbfu]{0,2}"""/i, 'string', 'double'],
      [/^[rbfu]{0,2}'''/i, 'string', 'single'],
      [/^[rbfu]{0,2}"(?:[^"\\]|\\.)*"?/i, 'string'],
      [/^[rbfu]{0,2}'(?:[^'\\]|\\.)*'?/i, 'string'],
      [/^@[\w.]+/, 'meta'],
      [KEYWORDS, 'keyword'],
      [/^(?:True|False|None)\b/, 'atom'],
      [/^(?:0[xob][\da-f_]+|(?:\d[\d_]*)?\.?\d[\d_]*(?:e[+-]?\d+)?j?)/i, 'number'],
      [/^[\p{L}_][\p{L}\d_]*(?=\s*\()/u, 'name'],
      [/^[\p{L}_][\p{L}\d_]*/u, 'variableName'],
      [/^\s+/, null],
    ],
    double: [
      [/^.*?"""/, 'string', 'pop'],
      [/^.+/, 'string'],
    ],
    single: [
      [/^.*?'''/, 'string', 'pop'],
      [/^.+/, 'string'],
    ],
  },
  { commentTokens: { line: '#' }, indentOnInput: /^\s*(?:elif |else:|except |finally:)$/ },
);
