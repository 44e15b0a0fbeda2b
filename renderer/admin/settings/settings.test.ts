/*
 * Runs the pure helpers behind the settings pages on small literal values, without rendering a
 * component or asking a server. Login settings are read and compared, extension answers of
 * different shapes are brought to one, and ticked tree keys are turned into id lists and back. The
 * scope cases share the sample trees further down, in which the same numbers stand for a folder,
 * an entry and a sheet, so a mix-up between the trees would show in the results.
 */
import { expect, test } from 'vitest';
import { changedFields, readAppearance } from './appearance/appearance';
import { normalizeExtensionConfig, normalizeExtensionPreview } from './user-attributes/extension';
import { formatTreeData, keysOf, type ScopeTrees, scopeOf, sheetTree } from './watermark/scope';

// toMatchObject looks only at the properties a row names, so a row may leave the rest of the
// result out. A title of blanks has to give the usual title, while showLogo false has to survive
// the default of true.
test.each([
  [{}, { style: 'float', pwdStrategy: 1, accountLock: 1, imageLogin: 1, title: 'MovaraAI应用平台', showLogo: true }],
  [
    { loginMode: 'lite', loginTitle: '  ' },
    { style: 'float', title: 'MovaraAI应用平台' },
  ],
  [
    { loginMode: 'cinema', showLogo: false },
    { style: 'fullscreen', showLogo: false },
  ],
  [{ accountLockPolicy: 2 }, { pwdStrategy: 1, accountLock: 2, imageLogin: 1 }],
])('the login settings %j', (record, shown) => expect(readAppearance(record)).toMatchObject(shown));

test('only what was changed is sent, and one logo goes to all three places', () => {
  const before = readAppearance({
    loginMode: 'cinema',
    loginLogo: '/media/a.png',
    fullBackgroundImage: '/media/b.png',
  });
  // Equal input has to give an empty object, so that nothing at all is sent.
  expect(changedFields(before, before)).toEqual({});
  const backgrounds = { ...before.backgrounds, fullscreen: null };
  // toEqual lets no further defined key pass, so the untouched style must be absent. A removed
  // picture appears as null, because an absent key stands for no change.
  expect(changedFields(before, { ...before, logo: 'data:,x', backgrounds })).toEqual({
    ...{ loginLogo: 'data:,x', liteLoginLogo: 'data:,x', fullLoginLogo: 'data:,x', fullBackgroundImage: null },
  });
});

// The first row has its fields inside data and the sheet id one level deeper. In the second, data
// is a list, so the outer record has to be read instead.
test.each([
  [{ data: { data_sheet: { id: 7 }, username_id: 3, enabled: 1 } }, [true, '7', '3']],
  [{ enabled: true, sheet_id: 9, username_field_id: '用户名', data: [1] }, [true, '9', '用户名']],
  [null, [false, undefined, undefined]],
])('the extension settings %j', (answer, expected) => {
  const { enabled, sheet_id, username_field_id } = normalizeExtensionConfig(answer);
  expect([enabled, sheet_id, username_field_id]).toEqual(expected);
});

// The count 'x' is no number, so the total comes from the two rows. A key of 0 is a real key and
// stays '0', while the empty column takes its place, also 0, as key.
test('a preview with gaps', () => {
  const results = [{ username: 'a' }, { username: 'b' }];
  const preview = normalizeExtensionPreview({ data: { extension_columns: [{}, { key: 0 }], results, count: 'x' } });
  expect(preview).toMatchObject({ total: 2, page: 1, pageSize: 20, rows: results });
  expect(preview.columns.map(({ key, title }) => [key, title])).toEqual([
    ['0', '1'],
    ['0', '2'],
  ]);
});

/**
 * The inner folder brings a key of its own, which replaces the f_7 that would be built from its
 * id.
 */
const folder = {
  id: 101,
  name: '销售',
  subs: [{ id: 7, name: '门店', key: 'own' }],
  items: [{ id: 101, name: '日报' }],
};
const sheets = { id: 1, name: '数据中心', subs: [{ id: 101, name: '财务', datasheets: [{ id: 7, name: '账龄' }] }] };
const trees: ScopeTrees = {
  portal: formatTreeData([folder as never]),
  sheets: sheetTree({ ...sheets, datasheets: [{ id: 101, name: '订单' }] }),
  users: [],
};

// The entry and the root 'sheets' are ticked but give no id, the repeated f_101 counts once, and
// user_x has no digits to read.
test('portal and data centre share no key, and only folders and sheets are bound', () => {
  const scope = scopeOf(['f_101', 'entry_101', 'sheet_101', 'sheets', 'own', 'f_101', 'user_12', 'user_x'], trees);
  expect(scope).toEqual({ portal_ids: [101, 7], sheet_ids: [101], user_ids: [12] });
  expect(keysOf(scope, trees)).toEqual(['f_101', 'own', 'sheet_101', 'user_12']);
});

// Folder 101 and sheet '7' stand in the trees and are not ticked, so they go; 900 and '901' stand
// in no tree and stay. The text '7' has to match the number 7. User 12 goes, since users come from
// the ticked keys alone.
test('what the administrator cannot see keeps its watermark', () => {
  const before = { portal_ids: [101, 900], sheet_ids: ['7', '901'], user_ids: [12] };
  expect(scopeOf(['user_13'], trees, before)).toEqual({ portal_ids: [900], sheet_ids: ['901'], user_ids: [13] });
});
