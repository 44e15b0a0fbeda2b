/*
 * Runs saved toolbar and watermark settings in their various forms through the functions that read
 * them, and compares plain results without drawing anything. Toolbar cases go through
 * getToolbarConfig and toolbarButtonList down to the keys of the buttons. Watermark cases go
 * through normalizeWatermarkConfig and then dealWatermarkSet, in that order, because the second
 * fills in what the first leaves out.
 */
import { expect, test } from 'vitest';
import { getToolbarConfig, toolbarButtonList } from './buttons';
import { expandFlatKeys } from './flatKeys';
import { dealWatermarkSet, normalizeWatermarkConfig } from './watermark';

test.each([
  [{ a__b: 1, a__c: 2 }, { a: { b: 1, c: 2 } }],
  [{ a: 5, a__b: 1 }, { a: { b: 1 } }],
  [{ a__b: 1, a: 5 }, { a: 5 }],
  [{ a: null, a__b: 1 }, { a: { b: 1 } }],
  [{ a: { x: 1 }, a__b__c: 2 }, { a: { x: 1, b: { c: 2 } } }],
  [{ a____b: 1 }, { a: { '': { b: 1 } } }],
  [7, 7],
  [null, null],
])('the flat settings %j are %j', (flat, nested) => {
  // The copy is taken before the call, so a write into the saved settings shows up. The row with
  // `{ x: 1 }` needs this: `b` has to be added to a copy of that record.
  const before = structuredClone(flat);
  expect(expandFlatKeys(flat)).toEqual(nested);
  expect(flat).toEqual(before);
});

const keysOf = (saved: unknown) => toolbarButtonList(getToolbarConfig(saved)).initButtonList.map(({ _key }) => _key);

test.each<[string, unknown, string[]]>([
  ['the flat form', { toolbar: { print__open: true, full__open: true, refresh__open: false } }, ['print', 'full']],
  ['the short form', { show: true, items: ['fullscreen', 'export', 'print'] }, ['full', 'download', 'print']],
  ['the short form, hidden', { show: false, items: ['fullscreen'] }, []],
  ['a name', { toolbar: { full__open: true, full__name: '大', full__icon: { open: false } } }, ['full']],
  ['neither name nor icon', { toolbar: { full__open: true, full__name: '', full__icon: { open: false } } }, []],
  ['nothing', undefined, []],
  ['what is no record', { toolbar: { full: null, print: 'yes' } }, []],
])('a toolbar saved with %s has its buttons', (_what, saved, keys) => {
  expect(keysOf(saved)).toEqual(keys);
});

test('the older name of the refresh icon gives way to the newer one', () => {
  const old = { toolbar: { refresh__open: true, refresh_icon: { open: true } } };
  expect(getToolbarConfig(old)).toEqual({ refresh: { open: true, icon: { open: true } } });
  // The renaming happens in the saved record itself: the object that was passed in now carries the
  // newer key.
  expect(Object.keys(old.toolbar)).toEqual(['refresh__open', 'refresh__icon']);
  const both = { toolbar: { refresh_icon: 1, refresh__icon: 2 } };
  expect(getToolbarConfig(both)).toEqual({ refresh: { icon: 2 } });
});

test('a watermark is the same in each form in which it is saved', () => {
  const saved = [
    { watermark__open: true, watermark__type: 1, watermark__content: '内部', watermark__direction: 0 },
    { open: true, type: 1, content: '内部', direction: 0 },
    { text: '内部', rotate: 0 },
    { text: '内部', style: { rotate: 0 } },
  ].map((record) => dealWatermarkSet(normalizeWatermarkConfig(record)));
  expect(saved[0]).toMatchObject({ open: true, content: '内部', direction: 0, transparency: 50, size: 100 });
  for (const other of saved) expect(other).toEqual(saved[0]);
  expect(dealWatermarkSet(normalizeWatermarkConfig({ text: 'x' }))).toMatchObject({ direction: 45 });
  // `show` marks the short form even without `text`. The null size counts as not given and becomes
  // 100, and the style keeps its bold weight while the missing font size becomes 12.
  const short = { show: true, content: '内部', style: { fontWeight: 'bold' }, transparency: 80, size: null };
  expect(dealWatermarkSet(normalizeWatermarkConfig(short))).toMatchObject({
    ...{ open: true, type: 1, content: '内部', transparency: 80, size: 100 },
    contentStyle: { fontSize: 12, fontWeight: 'bold', color: '#000000' },
  });
  expect(dealWatermarkSet(normalizeWatermarkConfig('x')).open).toBe(false);
});
