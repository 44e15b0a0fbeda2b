/*
 * Colours JSON by a table of states; strings and keys are read piece by piece, so that escapes
 * inside them get their own colour.
 */
import { defineTokenLanguage } from '../tokenTable';

export const jsonGrammar = defineTokenLanguage(
  'json',
  {
    root: [
      [/^[{}]/, 'brace'],
      [/^[[\]]/, 'squareBracket'],
      [/^[:,]/, 'separator'],
      [/^(?:true|false|null)\b/, 'keyword'],
      [/^-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/, 'number'],
      [/^"(?:[^"\\]|\\.)*$/, 'invalid'],
      [/^"(?=(?:[^"\\]|\\.)*"\s*:)/, 'propertyName', 'key'],
      [/^"/, 'string', 'string'],
      [/^\s+/, null],
    ],
    string: stringRules('string'),
    key: stringRules('propertyName'),
  },
  { closeBrackets: { brackets: ['{', '[', '"'] }, indentOnInput: /^\s*[}\]]$/ },
);

/**
 * The plain rule stops at a backslash, so that the next two can tell `\n` from an invalid `\q`.
 */
function stringRules(token: string): [RegExp, string, string?][] {
  return [
    [/^[^\\"]+/, token],
    [/^\\(?:["\\/bfnrt]|u[0-9A-Fa-f]{4})/, 'escape'],
    [/^\\./, 'invalid'],
    [/^"/, token, 'pop'],
  ];
}
