/*
 * Drives LMSelect in a browser page, with key presses and clicks, over a list of ten thousand
 * options. A fresh select is put into a shared element before a test and destroyed after it, and
 * the mock that counts the reader's changes is reset, so counts begin at zero. Searching, late
 * options, the side on which the panel opens and the width of the English bar are checked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { setLang } from '../texts';
import { LMSelect } from './multiSelect';

/**
 * Only option 9000 holds "a.b" literally. The others would match too if the search text were read
 * as a regular expression.
 */
const options = Array.from({ length: 10_000 }, (_, value) => ({
  name: value === 9000 ? 'xa.bx' : `xaXbx${value}`,
  value,
}));

let select: LMSelect;
const onMSelect = vi.fn();
const place = document.createElement('div');
beforeEach(() => {
  setLang('zh');
  document.body.append(place);
  // Takes back the position and scale that a test may have left on the shared element.
  place.style.cssText = '';
  select = new LMSelect(place, { options, onMSelect, label: '列表' });
});
afterEach(() => {
  select.destroy();
  onMSelect.mockReset();
  place.remove();
});

const rows = () =>
  page
    .getByRole('option')
    .elements()
    .map((row) => row.textContent);
const press = (name: string) =>
  userEvent.click(page.getByRole('option', { name, exact: true }).or(page.getByRole('button', { name, exact: true })));
const tags = () => [...place.querySelectorAll('.lmparams-select_tag')].map((tag) => tag.textContent);

test('a long list is searched, chosen as a whole, inverted, and looked through', async () => {
  await userEvent.click(page.getByRole('combobox', { name: '列表' }));
  await userEvent.keyboard('A.b');
  expect(rows()).toEqual(['xa.bx']);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect([select.getValue(), tags()]).toEqual([[9000], ['xa.bx']]);
  expect(document.activeElement).toBe(page.getByRole('textbox').element());
  await press('反选');
  // One of 10,000 was chosen, so 9,999 remain: one tag and 9,998 others.
  expect([select.getValue().length, tags()]).toEqual([9999, ['xaXbx0', '+9998']]);
  await press('全选');
  expect(select.getValue()).toHaveLength(10_000);
  await press('全不选');
  // Four changes by the reader: the Enter key, then three buttons. The setValue below must not add
  // a fifth.
  expect([tags(), onMSelect.mock.calls.length]).toEqual([[], 4]);

  await userEvent.clear(page.getByRole('textbox'));
  select.setValue(['3', 1, 'gone']);
  expect([select.getValue(), onMSelect.mock.calls.length]).toEqual([[3, 1], 4]);
  await press('只看已选');
  // In the order of choosing, not that of the options.
  expect(rows()).toEqual(['xaXbx3', 'xaXbx1']);
  await expect.element(page.getByRole('button', { name: '全选' })).toBeDisabled();
  expect(document.querySelector('.lmparams-select_count')!.textContent).toBe('2 / 10000');
  await userEvent.keyboard('{Escape}');
  expect(document.querySelector<HTMLElement>('.lmparams-select_panel')!.hidden).toBe(true);
});

test('options that arrive later name what was chosen before', () => {
  select.updateOptions([]);
  select.setValue(['2', '5']);
  expect([select.getValue(), tags()]).toEqual([
    ['2', '5'],
    ['2', '+1'],
  ]);
  select.setOptions(options);
  // New options alone do not rename the choice; setting the same values again matches them.
  select.setValue(select.getValue());
  expect([select.getValue(), tags()]).toEqual([
    [2, 5],
    ['xaXbx2', '+1'],
  ]);
});

test('near the lower edge the list opens upwards, also in a canvas that is scaled', async () => {
  place.style.cssText = 'position: fixed; bottom: 0; left: 0; width: 400px; transform: scale(0.8)';
  await userEvent.click(page.getByRole('combobox', { name: '列表' }));
  const panel = document.querySelector('.lmparams-select_panel')!;
  const top = place.getBoundingClientRect().top;
  await expect.poll(() => panel.getBoundingClientRect().bottom).toBeLessThanOrEqual(top);
});

test('the actions of an English list stay inside it', async () => {
  setLang('en');
  // Built after setLang, as the texts are read in the constructor. The select from beforeEach is
  // still there, so the query below skips its hidden panel.
  const english = new LMSelect(place, { options, label: 'List' });
  await userEvent.click(page.getByRole('combobox', { name: 'List' }));
  const bar = document.querySelector('.lmparams-select_panel:not([hidden]) .lmparams-select_bar')!;
  expect(bar.scrollWidth).toBe(bar.clientWidth);
  english.destroy();
});
