/*
 * Tests the settings of tables in a browser, from the pure helpers for totals and rule order up to
 * whole dialogs. The dialog tests mostly go through `open`, which lays out one section of the real
 * schema and records what is tried out, what is changed and what is saved. The open form is shared
 * in `form`, so that it can be destroyed after a test. Dialogs are found by the Chinese texts on
 * screen, which is why the language is set before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { BoundField, ChartOptionV2 } from '../../../contracts/widget';
import { type PlainRecord, recordOf } from '../../../kernel/records';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import { echoSettings, storeSettings } from '../../records/schema/store';
import { tableSchema } from '../../table/config/schema';
import type { Form, PanelContext, SchemaItem } from '../contracts';
import { layOut } from '../index';
import { setLang } from '../toolkit';
import { arrangeRules, type ColumnRule } from './ColumnRules';
import { editProgress } from './ProgressDialog';
import { totalRanges } from './totals';

// The first test switches to English, so the language has to be set again for the tests that look
// up Chinese labels.
beforeEach(() => setLang('zh'));

/**
 * Without an axis the key is left out altogether, because spreading `undefined` adds nothing.
 */
const dimension = (name: string, axis?: number): BoundField => ({ uuid: name, name, ...(axis && { axis }) });
const names = (ranges: { name: string }[]) => ranges.map(({ name }) => name);

test('totals sum up all there is, or the groups of every dimension but the last of their side', () => {
  const [a, b, c] = ['A', 'B', 'C'].map((name) => dimension(name));
  expect(names(totalRanges([a!, b!, c!]))).toEqual(['总合计行', 'A', 'B']);
  expect(names(totalRanges([]))).toEqual(['总合计行']);
  // Along axis 2 there is only C1, which is the last of its side and drops out, so the grand total
  // is left alone. Along axis 1, R2 drops out and R1 stays.
  const crossed = [dimension('R1', 1), dimension('R2', 1), dimension('C1', 2)];
  expect(names(totalRanges(crossed, 2))).toEqual(['总合计列']);
  expect(names(totalRanges(crossed, 1))).toEqual(['总合计行', 'R1']);
  // Only the name follows the language. The value stays the Chinese text, since that is what
  // records hold.
  setLang('en');
  expect(totalRanges([], 2)).toEqual([{ name: 'All columns', value: '总合计列' }]);
});

/**
 * A dragged column is named by a plain string, while a rule from the dialog holds an array or
 * 'all'.
 */
const dragged = (columns: string): ColumnRule => ({ name: 'd', width: 50, columns });
const list = (name: string, ...columns: string[]): ColumnRule => ({ name, columns });
const all: ColumnRule = { name: 'all', columns: 'all' };

// Each case holds a title, the rules before, the edit, and the expected names in order. A copy
// such as `{ ...x! }` stands for a changed rule, while returning the same object means it was left
// alone.
test.each<[string, ColumnRule[], (rules: ColumnRule[]) => ColumnRule[], string]>([
  [
    'a new rule counts before dragged columns',
    [dragged('a'), dragged('b')],
    (rules) => [...rules, list('n', 'a')],
    'd d n',
  ],
  ['so does a changed one', [list('x', 'a'), dragged('a')], ([x, d]) => [{ ...x! }, d!], 'd x'],
  ['what stays keeps its place', [list('x', 'a'), dragged('a')], (rules) => rules, 'x d'],
  ['a rule for all leaves single columns theirs', [all, list('x', 'a')], ([one, x]) => [{ ...one! }, x!], 'all x'],
])('widths: %s', (_case, before, edit, order) => {
  expect(
    arrangeRules(before, edit(before))
      .map(({ name }) => name)
      .join(' '),
  ).toBe(order);
});

/**
 * At most one form is open per test. A test that destroys it early must also clear this variable,
 * or `afterEach` would destroy it a second time.
 */
let form: Form | undefined;
afterEach(() => {
  form?.destroy();
  form = undefined;
});

const fields = {
  indexs: [dimension('大区', 1), dimension('城市', 1)],
  columns: [{ uuid: 'm', name: '金额', type: 2 as const }],
  selectors: [],
  filters: [],
  tooltips: [],
};

/** The settings of a table as its designer has them: each change goes into the record at once. */
function open(section: string, chartConfig: PlainRecord = {}) {
  // Replaced as a whole at each change, so `saved` has to read the variable anew each time and
  // cannot hold on to one chart.
  let chart = {
    type: 'GroupTable',
    chartConfig: { [section]: chartConfig },
    extensions: {},
  } as unknown as ChartOptionV2;
  // Only the section under test is laid out, so that selectors cannot hit controls of another one.
  const schema = tableSchema('GroupTable')().chartConfig!.filter(({ key }) => key === section);
  const filled = echoSettings(schema as SchemaBlock[], chart, 'chart') as SchemaItem[];
  const context = { chart, fields: () => fields, preview: () => undefined } as unknown as PanelContext;
  const tried = vi.fn<(shown: PlainRecord | null) => void>();
  const changes = vi.fn();
  // Works out what would be stored from the current state of the items, without assigning it to
  // `chart`. That keeps a mere try-out apart from a saved change.
  const settings = () => recordOf((storeSettings(chart, 'chart', filled).chartConfig as PlainRecord)[section]);
  // The first callback commits a change to the record. The second one only reports a try-out, with
  // null once it is over.
  form = layOut(
    filled,
    context,
    () => {
      chart = storeSettings(chart, 'chart', filled);
      changes();
    },
    (isOver) => tried(isOver ? null : settings()),
  );
  // The form must be in the document, or clicks and `checkVisibility` would not work on it.
  document.body.append(form.el);
  // A collapsed section is opened first, so that its controls can be clicked. One that is already
  // open has no match and is left alone.
  const title = form.el.querySelector<HTMLElement>('.lmchart-section_title[aria-expanded="false"]');
  title?.click();
  return { tried, changes, saved: () => recordOf((chart.chartConfig as PlainRecord)[section]) };
}

/**
 * The last open modal in the document is taken, so a dialog on top of another one wins.
 */
const dialog = () => [...document.querySelectorAll<HTMLElement>('.lm-modal-open')].at(-1)!;
const press = (name: string, within: Element = dialog()) =>
  userEvent.click([...within.querySelectorAll('button')].find(({ textContent }) => textContent === name)!);
/**
 * Waits until the modal is gone from the document, so that the next step cannot find a dialog that
 * is still closing.
 */
const closed = () => expect.poll(() => document.querySelector('.lm-modal-root')).toBeNull();
async function choose(select: Element, label: string) {
  await userEvent.click(select);
  // Looks only at dropdowns that are not hidden, since lists of other selects may still be in the
  // document.
  const choices = [...document.querySelectorAll('.lm-select-dropdown:not([hidden]) .lm-select-item')];
  await userEvent.click(choices.find(({ textContent }) => textContent === label)!);
}

test('a column gets its width in one change with the choice; cancelling shows the table as it was', async () => {
  // A width dragged by hand: its columns are a string. It has to survive in both expected lists
  // below.
  const hand = { name: 'd', value: 1, width: 50, columns: 'm' };
  const { tried, changes, saved } = open('basic', { widthType: 2, customWidth: [hand] });
  const cog = () => userEvent.click(form!.el.querySelector('.lmchart-columnChoice button')!);
  await cog();
  await press('添加自定义列宽');
  // These two selects belong to the first dialog; the second dialog further down builds its own.
  const [fieldChoice, kind] = dialog().querySelectorAll('.lm-select');
  await choose(fieldChoice!, '金额');
  // What a new rule starts with: number 1 is free because the other rule is named 'd', and the
  // width is 100. Only the columns come from the choice just made.
  const rule = { name: '列宽1', value: 1, width: 100, columns: ['m'] };
  // The try-out already shows type 3, the value that stands for custom widths, while the record
  // still has 2.
  expect(tried.mock.lastCall![0]).toMatchObject({ widthType: 3, customWidth: [hand, rule] });
  await press('取消');
  // Cancelling ends the try-out with null, raises no change and leaves the stored type at 2.
  expect([tried.mock.lastCall![0], changes.mock.calls.length, saved().widthType]).toEqual([null, 0, 2]);
  await closed();
  await cog();
  await press('添加自定义列宽');
  // The selects are queried again, because `kind` belongs to the dialog that was cancelled. The
  // check on `isConnected` below confirms that it has left the document.
  await choose(dialog().querySelectorAll('.lm-select')[1]!, '自动列宽');
  expect(dialog().querySelector('.lm-input-number')!.checkVisibility()).toBe(false);
  expect(kind!.isConnected).toBe(false);
  await press('确定');
  // The width of 100 stays in the rule although its input is hidden, and the columns stay empty
  // because none were chosen this time.
  const automatic = { ...rule, value: 2, columns: [] };
  expect([changes.mock.calls.length, saved()]).toEqual([
    1,
    expect.objectContaining({ widthType: 3, customWidth: [hand, automatic] }),
  ]);
  await closed();
});

test('the second total is edited, and the first one deleted', async () => {
  await expectNoLeaks(async () => {
    // `ofTomorrow` is a key the form does not know. It must still be there after the other total
    // is edited.
    const totals = [
      { TotalName: '小计', TotalSelection: '大区', TotalPosition: 'bottom', ofTomorrow: 1 },
      { TotalName: '总计', TotalSelection: '总合计行', TotalPosition: 'bottom' },
    ];
    const { saved } = open('total', { totalEvent: totals });
    const rows = () => [...form!.el.querySelectorAll<HTMLElement>('.lmchart-entries_row')];
    expect(rows().map(({ textContent }) => textContent)).toEqual(['小计合计范围 ：大区', '总计合计范围 ：总合计行']);
    await userEvent.click(rows()[1]!.querySelector('.lmchart-entries_name')!);
    await userEvent.fill(dialog().querySelector('input')!, '全部');
    await press('确定');
    expect(saved().totalEvent).toMatchObject([totals[0], { ...totals[1], TotalName: '全部' }]);
    await closed();
    await userEvent.click(rows()[0]!.querySelector('.lm-icon-button')!);
    // The second entry of the row's menu deletes the total.
    await userEvent.click(document.querySelectorAll('.lm-dropdown-show [role="menuitem"]')[1]!);
    expect(saved().totalEvent).toMatchObject([{ TotalName: '全部' }]);
    // Destroyed inside the callback, so that the leak check sees the form cleaned up. Clearing the
    // variable keeps `afterEach` from doing it again.
    form!.destroy();
    form = undefined;
  });
});

test('the total of all rows stands behind them: only that of a group asks for its place', async () => {
  const total = { TotalName: '小计', TotalSelection: '大区', TotalPosition: 'top' };
  const { saved } = open('total', { totalEvent: [total] });
  await userEvent.click(form!.el.querySelector('.lmchart-entries_name')!);
  // Evaluated anew at each call: the second visible select, or undefined while the place is hidden
  // and only the range shows.
  const place = () => [...dialog().querySelectorAll('.lm-select')].filter((select) => select.checkVisibility())[1];
  expect(place()!.textContent).toBe('组前');
  const [range] = dialog().querySelectorAll('.lm-select');
  await choose(range!, '总合计行');
  // With the grand total chosen the place select is hidden, so the optional chain covers the case
  // where `place` finds nothing.
  expect(place()?.textContent).not.toBe('组前');
  await choose(range!, '大区');
  await choose(place()!, '组后');
  await press('确定');
  // Only the place differs from the start, since the range went to the grand total and back to its
  // group.
  expect(saved().totalEvent).toMatchObject([{ ...total, TotalPosition: 'bottom' }]);
  await closed();
});

test('a bar that others have set up keeps what the dialog does not know', async () => {
  const changed = vi.fn();
  const bar = { open: true, height: 16, baseline: { type: 'zero' }, max: { type: 2, value: 500 }, showValue: false };
  // The promise is kept and awaited only after the confirm button, because it settles when the
  // dialog is done. Awaiting it here would block the test.
  const answer = editProgress(bar, {} as PanelContext, changed);
  await userEvent.fill(dialog().querySelector('.lm-input-number-input')!, '900');
  // `showValue: false` comes back as `onlyBar: true`. The height and the baseline are carried over
  // untouched.
  const expected = { open: true, height: 16, baseline: { type: 'zero' }, max: { type: 2, value: 900 }, onlyBar: true };
  expect(changed).toHaveBeenLastCalledWith(expect.objectContaining(expected));
  await press('确定');
  // The answer also holds values that `bar` lacked, here the lower bound and the colour for
  // positive values.
  expect(await answer).toMatchObject({ ...expected, min: { type: 1, value: 0 }, positiveValue: { color: '#F56C6C' } });
  await closed();
});

test('types of host pages say which settings a choice shows, and what another one offers then', async () => {
  const choice = (key: string, more: Partial<SchemaItem> = {}): SchemaItem => ({
    title: key,
    key,
    widget: 'select',
    default: 1,
    option: [1, 2].map((value) => ({ name: `${key} ${value}`, value })),
    ...more,
  });
  // `cascade` lists the settings shown for each value, and `childOption` swaps the options of
  // another setting. 'unit' is in no cascade list, so it shows for both values.
  const rules = {
    cascade: { 1: ['width'], 2: ['wide'] },
    childOption: { 2: { target: 'unit', showOption: [{ name: 'percent', value: '%' }] } },
  };
  const changed = vi.fn();
  const section = {
    title: 'basic',
    key: 'basic',
    children: [
      choice('widthType', { widget: 'columnWidth', ...rules }),
      choice('width'),
      choice('wide'),
      choice('unit'),
    ],
  };
  // The current value of an item is kept in its `default`, so that is what the callback reports.
  form = layOut([section], {} as PanelContext, (item) => changed(item.key, item.default));
  document.body.append(form.el);
  const shown = () =>
    [...form!.el.querySelectorAll('.lmchart-row_label')]
      .filter((row) => row.checkVisibility())
      .map((row) => row.textContent);
  expect(shown()).toEqual(['widthType', 'width', 'unit']);
  await choose(form.el.querySelector('.lm-select')!, 'widthType 2');
  expect(shown()).toEqual(['widthType', 'wide', 'unit']);
  // One choice leads to two changes: 'unit' stood at 1, which the new list does not offer, so it
  // moves to '%'.
  expect(changed.mock.calls).toEqual([
    ['widthType', 2],
    ['unit', '%'],
  ]);
  expect(form.el.textContent).toContain('percent');
});
