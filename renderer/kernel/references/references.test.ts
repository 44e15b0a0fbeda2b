/*
 * Checks reading paths from step outputs and splitting texts into references. The path cases share
 * one outputs record. The text cases run once for each pair of markers, so every row holds for
 * both ways of writing.
 */
import { describe, expect, test } from 'vitest';
import { readPath } from './path';
import { FLOW_MARKERS, findReferences, parseText, referenceText, SINGLE_MARKERS, soleReference } from './text';

describe('paths over the outputs of steps', () => {
  const outputs = {
    12: {
      items: [{ name: 'a', 'ship.to': 'x' }, { name: 'b' }],
      'a.b': { c: 1 },
      a: { b: { c: 2 } },
      none: null,
      zero: 0,
    },
    13: [{ name: 'first' }, { name: 'second' }],
    14: [[1, 2], [3]],
  };
  // "12.a.b.c" finds the own key "a.b" before the shorter "a", so it gives 1 and not 2. Inherited
  // names such as constructor don't count. With "[*]" a miss is an empty list, otherwise
  // undefined.
  test.each([
    ['12.zero', 0],
    ['12.items[1].name', 'b'],
    ['12.items[*].name', ['a', 'b']],
    ['12.items[0].ship.to', 'x'],
    ['12.a.b.c', 1], // the longest key that exists
    ['13.[*].name', ['first', 'second']],
    ['13.[1]', { name: 'second' }],
    ['14.[*][0]', [1, 3]],
    ['12.items.name', undefined],
    ['12.items[7]', undefined],
    ['12.none.deeper', undefined],
    ['12.constructor.name', undefined],
    ['12.items[?(@.name)]', undefined],
    ['12.items[*].nothing', []],
  ])('%s', (path, expected) => expect(readPath(outputs, path)).toEqual(expected));
});

describe.each([
  ['flow steps', FLOW_MARKERS, '{{', '}}'],
  ['older widgets', SINGLE_MARKERS, '${', '}'],
])('references in texts of %s', (_name, markers, open, close) => {
  // Empty markers and markers around blanks stay plain text, and so does a path broken over two
  // lines.
  test.each([
    [`已收到 ${open}12.a.b${close}`, ['已收到 ', { path: '12.a.b' }]],
    [`${open}  12.a b ${close}${open}13${close}!`, [{ path: '12.a b' }, { path: '13' }, '!']],
    [`${open}${close} ${open}  ${close}`, [`${open}${close} ${open}  ${close}`]],
    [`${open}12\n.a${close}`, [`${open}12\n.a${close}`]],
    [`${open}unfinished`, [`${open}unfinished`]],
    ['', []],
  ])('%j', (text, parts) => {
    // Parts put back into text must give the same parts again, though the blanks around a path are
    // gone by then.
    expect(parseText(text, markers)).toEqual(parts);
    const written = parts.map((part) => (typeof part === 'string' ? part : referenceText(part.path, markers))).join('');
    expect(parseText(written, markers)).toEqual(parts);
  });
});

// With a pattern that goes back over the blanks it would take longer than any test may.
test('a text of blanks and opening markers is looked through once', () => {
  expect(findReferences(`{{${' '.repeat(1_000_000)}`.repeat(4))).toEqual([]);
});

test('only a text that is one reference stands for its value', () => {
  expect(soleReference(' {{12.items}} ')).toBe('12.items');
  // Two references leave three parts, as the blank between them is one.
  expect([soleReference('{{12}} '.repeat(2)), soleReference('{"a": 1}'), soleReference(5)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});
