/*
 * Drives the list controls in a real browser, with drags, keys, menus and dialogs, and checks what
 * they report. Each test puts one control into the page through show, and the hook after it
 * destroys that control. The helpers find rows, menu items and the confirm button by class and
 * visible text, so the tests depend on the language set before each of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { chartshow } from '../../../charts/core/base/chartshow';
import type { PanelContext, SchemaItem } from '../contracts';
import '../index';
import { EntryList } from './EntryList';
import { OptionList } from './OptionList';
import { TabsConfig } from './TabsConfig';
import { toolbar } from './toolbar';

let control: { el: HTMLElement; destroy(): void } | undefined;
beforeEach(() => chartshow.setLang('zh'));
afterEach(() => control?.destroy());

/**
 * Remembers one control, the last that was shown, for the clean-up.
 */
const show = <Control extends { el: HTMLElement; destroy(): void }>(made: Control): Control => {
  control = made;
  document.body.append(made.el);
  return made;
};

const rows = () => [...document.querySelectorAll<HTMLElement>('.lmchart-entries_row')];
/**
 * The text of a row is its name alone here, as the entries have no detail and the buttons hold
 * icons; rowOf relies on that.
 */
const names = () => rows().map(({ textContent }) => textContent);
const rowOf = (name: string) => rows().find(({ textContent }) => textContent === name)!;
const menu = (name: string) =>
  userEvent.click(
    [...document.querySelectorAll('.lm-dropdown-show [role="menuitem"]')].find(
      ({ textContent }) => textContent === name,
    )!,
  );
const confirm = () => userEvent.click(document.querySelector('.lm-modal-open .lm-btn-color-primary')!);

test('entries are put in order as often as the author likes, and the one that is deleted goes', async () => {
  const changed = vi.fn();
  const entries = ['a', 'b', 'c', 'd'].map((name) => ({ name }));
  show(
    new EntryList(entries, {
      // No `question` is given, so a deletion goes through without a dialog.
      nameOf: ({ name }) => name,
      addLabel: '+',
      create: () => Promise.resolve(null),
      edit: () => Promise.resolve(null),
      changed: (next) => changed(next.map(({ name }) => name).join('')),
    }),
  );
  // Looks the rows up afresh for each drag, because a change redraws the list with new elements.
  const drag = (from: string, to: string) =>
    userEvent.dragAndDrop(rowOf(from).querySelector('.lmchart-drag_handle')!, rowOf(to), { steps: 600 });
  await drag('c', 'a');
  expect(changed).toHaveBeenLastCalledWith('cabd');
  await drag('c', 'd');
  expect(changed).toHaveBeenLastCalledWith('abdc');
  rowOf('d').querySelector<HTMLElement>('.lmchart-drag_handle')!.focus();
  // From 'abdc', two steps up take d over b and a. The second key arrives only if the focus has
  // moved on to the redrawn row.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  expect(changed).toHaveBeenLastCalledWith('dabc');
  // The first key finds d at the top already and changes nothing; the two others bring it back to
  // third place.
  await userEvent.keyboard('{ArrowUp}{ArrowDown}{ArrowDown}');
  expect(changed).toHaveBeenLastCalledWith('abdc');
  // Two in a row, without a pause.
  for (const name of ['b', 'd']) {
    // Opens the menu of a row that was drawn anew by the deletion before it.
    rowOf(name).querySelector<HTMLElement>('.lm-icon-button')!.click();
    await menu('删除');
  }
  expect(changed).toHaveBeenLastCalledWith('ac');
  expect(names()).toEqual(['a', 'c']);
});

/**
 * The previewed widget is a stub with a single method; the toolbar's menu is filtered by what it
 * can do.
 */
const context = { options: {}, preview: () => ({ OUT_EXEC_TRUNCATION: () => {} }) } as unknown as PanelContext;

test('a toolbar offers what the chart can do, each button once, and asks for its settings', async () => {
  const changed = vi.fn();
  // The '-3' is a string below the minimum, so the dialog is expected to open with 1. `init` is
  // missing and counts as off.
  const item: SchemaItem = { key: 'toolbar', default: [{ type: 1 }, { type: 4, CTL: { initNum: '-3' } }] };
  const control = show(new toolbar(item, context));
  control.on('config_update', ({ value }) => changed(value));
  const add = () => userEvent.click(control.el.querySelector('.lm-btn')!);
  await add();
  const offered = [...document.querySelectorAll('.lm-dropdown-show [role="menuitem"]')].map((one) => one.textContent);
  expect(offered).toEqual(['控件放大', '导出图片', '导出Excel', '截断']);
  await menu('截断');
  expect(document.querySelector('.lmchart-messageDox')!.textContent).toContain('此工具按钮已存在');
  await confirm();
  // A kind that is there already ends in null, which must not count as a change.
  expect(changed).not.toHaveBeenCalled();
  await userEvent.click(rowOf('截断').querySelector('.lmchart-entries_name')!);
  const number = document.querySelector<HTMLInputElement>('.lm-modal-open .lm-input-number-input')!;
  expect(number.value).toBe('1');
  await userEvent.fill(number, '6');
  await userEvent.click(document.querySelector('.lm-modal-open [role="switch"]')!);
  await confirm();
  // One call in all: filling the field and turning the switch report nothing before the dialog is
  // confirmed. The text comes from the default of the name field, since the record had none.
  expect(changed).toHaveBeenCalledExactlyOnceWith([
    { type: 1 },
    { type: 4, text: '截断', CTL: { init: true, initNum: 6 } },
  ]);
});

test('a page of tabs that is renamed keeps its widgets, and new ones get keys of their own', async () => {
  const changed = vi.fn();
  const pages = [{ title: 'Old', type: 'bqy_a', icon: { type: 1, name: '', color: '' } }];
  const control = show(new TabsConfig({ key: 'content', default: pages }, context));
  control.on('config_update', ({ value }) => changed(value));
  await userEvent.click(rowOf('Old').querySelector('.lmchart-entries_name')!);
  await userEvent.fill(document.querySelector('.lm-modal-open .lm-input-input')!, 'New');
  await confirm();
  // The icon's own `type` has no field in the shown defaults of new pages, yet has to survive the
  // renaming.
  expect(changed).toHaveBeenLastCalledWith([{ ...pages[0], title: 'New' }]);
  // Both new pages are confirmed with the same default title, so their keys alone tell them apart.
  for (const _ of [1, 2]) {
    await userEvent.click(control.el.querySelector(':scope > .lm-btn')!);
    await confirm();
  }
  const keys = changed.mock.lastCall![0].map(({ type }: { type: string }) => type);
  // The existing 'bqy_a' and the two new keys make three.
  expect(new Set(keys).size).toBe(3);
  expect(keys.every((key: string) => key.startsWith('bqy_'))).toBe(true);
});

test('choices of a filter are typed in place; a value that nobody has set is the name', async () => {
  const changed = vi.fn();
  // Neither value equals its name, so renaming the first choice must leave its empty value empty.
  const options = [
    { name: '全部', value: '' },
    { name: '未完成', value: 0 },
  ];
  const control = show(new OptionList({ key: 'customOption', default: options }));
  control.on('config_update', ({ value }) => changed(value));
  const fields = () => [...control.el.querySelectorAll('input')];
  // Each row has two inputs, name then value, so index 3 is the value of the second row. It held
  // the number 0, so '2' is reported as a number.
  await userEvent.fill(fields()[3]!, '2');
  await userEvent.fill(fields()[0]!, '不限');
  expect(changed).toHaveBeenLastCalledWith([
    { name: '不限', value: '' },
    { name: '未完成', value: 2 },
  ]);
  await userEvent.click(control.el.querySelector(':scope > .lm-btn')!);
  // Typed without a click first, which needs the name field of the new row to have the focus.
  await userEvent.keyboard('华东');
  await userEvent.fill(fields()[5]!, 'east');
  // Clearing 'east' ties the value to the name again, so the renaming that follows changes both.
  await userEvent.clear(fields()[5]!);
  await userEvent.fill(fields()[4]!, '华南');
  const [first, , last] = control.el.querySelectorAll('.lmchart-options_row');
  await userEvent.dragAndDrop(last!.querySelector('.lmchart-drag_handle')!, first!, { steps: 600 });
  expect(changed).toHaveBeenLastCalledWith([
    { name: '华南', value: '华南' },
    { name: '不限', value: '' },
    { name: '未完成', value: 2 },
  ]);
});
