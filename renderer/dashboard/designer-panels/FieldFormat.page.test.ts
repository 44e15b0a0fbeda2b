/*
 * Opens the format dialog of a field, works it as a user would, and checks the format it resolves
 * with and the rows it shows. All tests go through `edit`, which finds rows and the confirm button
 * by their Chinese titles and so sets the language first.
 */
import { expect, test } from 'vitest';
import type { BoundField, FieldFormat } from '../../contracts/widget';
import './controls';
import type { PanelContext } from './contracts';
import { editFieldFormat } from './FieldFormat';
import { setLang } from './toolkit';

const context = { options: {}, sources: [] } as unknown as PanelContext;

/** Opens the dialog, types into some of its fields, and confirms. */
async function edit(field: Partial<BoundField>, texts: Record<string, string> = {}, isSelector = false) {
  setLang('zh');
  // Not awaited yet: the promise is awaited after the click on the confirm button below, and
  // waiting here would keep that click from happening.
  const edited = editFieldFormat({ field: { name: '金额', ...field }, isSelector }, context);
  // The one before may still be closing.
  const dialog = [...document.querySelectorAll('.lmchart-dialog')].at(-1)!;
  const rows = [...dialog.querySelectorAll<HTMLElement>('.lmchart-row')];
  const rowOf = (title: string) => rows.find((row) => row.querySelector('.lmchart-row_label')!.textContent === title)!;
  for (const [title, text] of Object.entries(texts)) {
    const input = rowOf(title).querySelector('input')!;
    input.value = text;
    // Assigning `value` from a script fires no event, so the dialog has to be told by one that
    // bubbles.
    input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
  // Read before confirming, while the dialog is open; rows inside a hidden ancestor are left out.
  const shown = rows
    .filter((row) => !row.closest('[hidden]'))
    .map((row) => row.querySelector('.lmchart-row_label')!.textContent);
  [...dialog.querySelectorAll('button')].find((button) => button.textContent === '确定')!.click();
  return { format: await edited, shown };
}

// Each case holds the saved format, the texts typed and the format expected. With nothing typed,
// `scale` and `prefix` still come back as `multiplying` and `addPrefix`; typing an empty text
// clears the prefix.
test.each<[FieldFormat, Record<string, string>, FieldFormat]>([
  [{}, {}, {}],
  [{ scale: 'percent', prefix: '¥' }, {}, { multiplying: 5, addPrefix: '¥' }],
  [{ scale: 'percent', prefix: '¥' }, { 添加前缀: '' }, { multiplying: 5 }],
  [
    { decimal: 2, replaceNull: { type: 1, value: '-' } },
    { 显示名称: '总额' },
    { decimal: 2, replaceNull: { type: 1, value: '-' }, newName: '总额' },
  ],
])('the format %j, with %j typed, is %j', async (saved, texts, format) => {
  const edited = await edit({ type: 2, format: { ...saved, region: 'kept' } as FieldFormat }, texts);
  expect(edited.format).toMatchObject({ ...format, region: 'kept' });
  // `toMatchObject` lets extra keys pass, so a leftover `prefix` needs a check of its own.
  if (!format.addPrefix) expect(edited.format).not.toHaveProperty('prefix');
});

test('dates without a pattern get none by a look at their format', async () => {
  // `toEqual` is strict here: a pattern filled in merely by opening and confirming would fail.
  expect((await edit({ type: 1 })).format).toEqual({});
  expect((await edit({ type: 1, format: { date: 'yyyy-MM' } })).format).toMatchObject({ date: 'yyyy-MM' });
});

test('each type of field has its own settings, and a selector more', async () => {
  const titles = async (type: BoundField['type'], isSelector = false) => (await edit({ type }, {}, isSelector)).shown;
  expect(await titles(1)).toContain('日期格式');
  expect(await titles(2)).toEqual(expect.arrayContaining(['单位', '小数位数']));
  expect(await titles(3)).toEqual(['显示名称', '去除前缀', '去除后缀', '添加前缀', '添加后缀', '替换空值']);
  expect(await titles(3, true)).toContain('提供“全部”');
});
