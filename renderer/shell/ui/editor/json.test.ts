/*
 * Checks the JSON formatter, the JSON grammar and the short form of values without a page.
 * Formatting is held against `JSON.stringify` where both must agree, and against the written text
 * where parsing would change it.
 */
import { expect, test, vi } from 'vitest';
import { checkJsonCode, formatJSON, prettyJson } from './formatJson';
import { jsonGrammar } from './grammars/json';
import { truncateContent } from './truncateContent';

const MARK = '...内容过大，请使用右上角放大功能查看完整数据';

test.each([
  { a: { b: 1 }, c: [] },
  [[1], [2, { x: null }], [], {}],
  ['a "quoted\\" , text {', 'ends in a backslash \\', 'tab\t'],
  7,
])('formats %j as the standard does, however it was written', (value) => {
  // Compact, widely indented, and with blanks and a line end around it: the earlier layout must
  // leave no trace.
  for (const written of [JSON.stringify(value), JSON.stringify(value, null, 7), ` ${JSON.stringify(value)}\r\n`]) {
    expect(prettyJson(written, 3)).toBe(JSON.stringify(value, null, 3));
  }
});

test('values stay as they were written: large numbers, doubled keys, decimals', () => {
  // Parsed and written again, the first id would be lost to the second, `1.0` would become `1`,
  // `1e400` would become `null` and the escape a plain character.
  const text = '{"id":9007199254740993,"id":1.0,"n":1e400,"u":"\\u4f60"}';
  expect(checkJsonCode(text).replace(/\s/g, '')).toBe(text);
});

test('a text with mistakes is formatted by its brackets, or left alone', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(checkJsonCode('{a:1}', 2)).toBe('{\n  a: 1\n}');
  // The last bracket closes nothing, so `formatJSON` throws as well and the text comes back
  // untouched.
  expect(checkJsonCode('{}]')).toBe('{}]');
  expect(warn).toHaveBeenCalledWith('Invalid JSON:', expect.any(String));
  expect(() => formatJSON(']')).toThrow();
});

test('a file that stands in one text of many megabytes is formatted and coloured', () => {
  const text = `{"file":"${'\\n'.repeat(6_000_000)}"}`;
  // Five characters are added: a line break and two blanks before the key, a blank after the
  // colon, a line break before the closing brace.
  expect(prettyJson(text)).toHaveLength(text.length + 5);
  expect(jsonGrammar.parser.parse(text)).toHaveLength(text.length);
});

/**
 * `JSON.stringify` throws for a value that holds itself, so its short form can't be JSON.
 */
const cycle: Record<string, unknown> = {};
cycle.self = cycle;
test.each<[string, unknown, string]>([
  ['nothing', undefined, '无内容'],
  ['an empty text', '', ''],
  ['a record', { a: 1 }, '{\n  "a": 1\n}\n'],
  ['a record that holds itself', cycle, '[Object]\n'],
  ['50 lines', 'x\n'.repeat(50), 'x\n'.repeat(50)],
  ['51 lines', 'x\n'.repeat(51), `${'x\n'.repeat(50)}${MARK}`],
  ['a long line', 'x'.repeat(250), `${'x'.repeat(200)}...\n${MARK}`],
  ['one empty line', 'a\n\nb', 'a\nb\n'],
  ['two empty lines', 'a\n\n\nb', `a\nb\n${MARK}`],
  ['many characters', `${'x'.repeat(199)}\n`.repeat(40), `${`${'x'.repeat(199)}\n`.repeat(26)}${MARK}`],
])('the short form of %s', (_name, value, expected) => {
  expect(truncateContent(value)).toBe(expected);
});
