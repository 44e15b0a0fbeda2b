/*
 * Checks references in definitions from both sides: how stored text is split into parts and
 * written back unchanged, and how a Slate editor behaves around a reference. The editor tests work
 * without a page, on an editor that the helper fills, normalises and leaves with the cursor at the
 * end.
 */
import { createEditor, Editor, Node, Transforms } from 'slate';
import { expect, test } from 'vitest';
import {
  insertCaliberRefNode,
  mentionAt,
  moveSelectionAfterCaliberRef,
  parseCaliberToEditorValue,
  usersOf,
  withCaliberRefs,
  writeDefinition,
} from './references';

// Text is expected as JSON and a reference as its id and name. Spaces around both are trimmed, and
// an empty name leaves "7 ". In the last row a bracket inside the name and a missing "|" both
// prevent a match, so all of it stays text.
test.each([
  ['', ['""']],
  ['已审核订单\n不含退货', ['"已审核订单\\n不含退货"']],
  ['{{ref:1|销售额}}{{ref: 2 | 成本 }} 之差', ['1 销售额', '2 成本', '" 之差"']],
  ['a{{ref:7|}}', ['"a"', '7 ']],
  ['{{ref:1|a}b}} 与 {{ref:1}}', ['"{{ref:1|a}b}} 与 {{ref:1}}"']],
])('%s', (definition, parts) => {
  const [paragraph] = parseCaliberToEditorValue(definition) as {
    children: { text?: string; id?: string; name?: string }[];
  }[];
  expect(paragraph?.children.map(({ text, id, name }) => (id ? `${id} ${name}` : JSON.stringify(text)))).toEqual(parts);
});

test('an indicator is used where a definition refers to it, not where it merely has the same name', () => {
  const all = ['{{ref:1|销售额}}', '{{ref:2|销售额}} ÷ {{ref:1|x}}', '销售额'].map((definition, place) => ({
    ...{ id: place + 1, indicator_name: `i${place + 1}`, definition },
  }));
  // The second definition refers to 1 under another name and still counts. It also refers to
  // itself, which does not, so 2 has no users.
  expect([usersOf(1, all), usersOf('2', all)]).toEqual([['i2'], []]);
});

function open(definition: string) {
  const editor = withCaliberRefs(createEditor() as Editor);
  editor.children = parseCaliberToEditorValue(definition);
  // Slate wants a text node on either side of an inline element, which the parsed value lacks
  // where a reference comes first or last. The children were assigned directly, so only a forced
  // run visits them.
  Editor.normalize(editor, { force: true });
  Transforms.select(editor, Editor.end(editor, []));
  return editor;
}

test('what is written is read again as the same text', () => {
  const definition = '第一行\n{{ref:1|销售额}}{{ref:2|成本}}，按月';
  expect(writeDefinition(open(definition).children)).toBe(definition);
});

test('a reference is followed by a space, and goes as a whole', () => {
  const editor = open('毛利 = ');
  insertCaliberRefNode(editor, 1, '含税}额');
  editor.insertText('减');
  expect(writeDefinition(editor.children)).toBe('毛利 = {{ref:1|含税｝额}} 减');
  // The three steps remove the typed character, the space and then the reference as one unit.
  for (let count = 0; count < 3; count++) editor.deleteBackward('character');
  expect(Node.string(editor)).toBe('毛利 = ');
  expect(writeDefinition(editor.children)).toBe('毛利 = ');
});

test('the cursor leaves a reference, and an "@" begins one', () => {
  const editor = open('{{ref:1|销售额}}');
  // Normalising puts an empty text at index 0, so the reference is at 1 and this path is the text
  // inside it.
  Transforms.select(editor, { path: [0, 1, 0], offset: 0 });
  expect(moveSelectionAfterCaliberRef(editor)).toBe(true);
  expect(moveSelectionAfterCaliberRef(editor)).toBe(false);
  editor.insertText('与@销');
  expect(mentionAt(editor)?.search).toBe('销');
  editor.insertText(' ');
  expect(mentionAt(editor)).toBeUndefined();
});
