/*
 * Colours CSS by a table of states, since the same word is a tag, a property or a value depending
 * on where it stands; blocks nest by entering `block` again.
 */
import { defineTokenLanguage, type TokenRule } from '../tokenTable';

const shared: TokenRule[] = [
  [/^\/\*/, 'comment', 'comment'],
  [/^"(?:[^"\\]|\\.)*"?/, 'string'],
  [/^'(?:[^'\\]|\\.)*'?/, 'string'],
  [/^\s+/, null],
];

/**
 * A last declaration may lack its semicolon: in `a{b:c}` the empty match before `}` leaves
 * `value`, and `block` then takes the brace.
 */
export const cssGrammar = defineTokenLanguage(
  'css',
  {
    root: [
      ...shared,
      [/^@[\w-]+/, 'keyword'],
      [/^\{/, 'brace', 'block'],
      [/^[.#][\w-]+/, 'className'],
      [/^::?[\w-]+/, 'modifier'],
      [/^\[[^\]]*\]/, 'attributeName'],
      [/^[\w-]+/, 'tagName'],
    ],
    block: [
      ...shared,
      [/^\}/, 'brace', 'pop'],
      [/^\{/, 'brace', 'block'],
      [/^(?:--)?[\w-]+(?=\s*:)/, 'propertyName'],
      [/^:/, 'separator', 'value'],
      [/^[&.#@]?[\w-]+/, 'tagName'],
    ],
    value: [
      ...shared,
      [/^;/, 'separator', 'pop'],
      [/^(?=\})/, null, 'pop'],
      [/^#[0-9a-fA-F]{3,8}\b/, 'color'],
      [/^-?(?:\d*\.)?\d+(?:%|[a-z]+)?/i, 'number'],
      [/^!important/, 'keyword'],
      [/^[\w-]+(?=\()/, 'name'],
      [/^[\w-]+/, 'atom'],
    ],
    comment: commentRules(),
  },
  { commentTokens: { block: { open: '/*', close: '*/' } } },
);

function commentRules(): TokenRule[] {
  return [
    [/^.*?\*\//, 'comment', 'pop'],
    [/^.+/, 'comment'],
  ];
}
