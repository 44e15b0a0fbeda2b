/*
 * Covers where a clicked widget is inserted for different selections, and how registered widgets
 * are merged into preset groups. Both functions are called directly with small hand-made data, so
 * no store or registry has to be set up.
 */
import { expect, test } from 'vitest';
import type { FormSchema } from '../../../contracts/form';
import { buildPaletteGroups, getPaletteInsertPosition } from './groups';

/**
 * Four root fields, so index 4 means the end of the form. The table is the one container, with the
 * two columns x and y.
 */
const schema: FormSchema = {
  properties: {
    a: { type: 'string', widget: 'input' },
    kinds: { type: 'array', widget: 'checkboxes' },
    files: { type: 'array', widget: 'upload' },
    table: { type: 'array', widget: 'tableList', items: { type: 'object', properties: { x: {}, y: {} } } },
  },
};

test.each([
  ['nothing', null, [], 4],
  ['a field', ['a'], [], 1],
  ['a list of plain values', ['kinds'], [], 2],
  ['files', ['files'], [], 3],
  ['a table', ['table'], ['table'], 2],
  ['a column', ['table', 'x'], ['table'], 1],
  ['a field that is gone', ['gone'], [], 4],
])('with %s selected a clicked widget goes to its place', (_name, selected, parentPath, index) => {
  expect(getPaletteInsertPosition(schema, selected)).toEqual({ parentPath, index });
});

test('registered widgets stand in their groups, and empty groups are left out', () => {
  const widget = (name: string, palette?: object) => ({ widget: name, palette: palette as never });
  const groups = buildPaletteGroups(
    [
      widget('none'),
      widget('one', { title: '一', type: 'string' }),
      widget('two', { group: 'business', groupTitle: '业务' }),
    ],
    [
      { key: 'base', title: 'Base' },
      { key: 'business', title: '业务控件', items: [{ widget: 'known', title: '已有', type: 'string' }] },
    ],
  );
  // The preset title wins over the group title of two, one falls into custom for want of a group,
  // and none has no palette entry at all.
  expect(groups.map(({ key, title, items }) => [key, title, items.map((item) => item.widget)])).toEqual([
    ['business', '业务控件', ['known', 'two']],
    ['custom', 'custom', ['one']],
  ]);
});
