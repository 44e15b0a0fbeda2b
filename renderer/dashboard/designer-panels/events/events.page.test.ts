/*
 * Tests the list of click events in a real browser page, along with the model that translates
 * column positions. The first test calls the model directly; the others build controls with
 * `build`, operate them by clicks and compare the row texts and the reported lists. Controls are
 * collected in `built` and destroyed after each test, so lists from one test do not remain for the
 * next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { PenetrationConfig } from '../../../contracts/dashboard';
import type { BoundField } from '../../../contracts/widget';
import type { PanelContext, SchemaItem } from '../contracts';
import '../index';
import { setLang } from '../toolkit';
import { addEvent } from './addEvent';
import { buildTableEventPositionModel, type ChartClickEvent } from './positions';

const indexs: BoundField[] = [{ uuid: 'r', field: 'region', name: '大区' }];
/**
 * Both columns share field and name and differ only in id and aggregate, so a name alone could not
 * tell them apart.
 */
const columns: BoundField[] = [
  { uuid: 's', field: '金额', name: '金额', aggregate: 'sum' },
  { uuid: 'm', field: '金额', name: '金额', aggregate: 'max' },
];
const lists = { indexs, columns, selectors: [{ uuid: 'y', name: '年度' }], filters: [], tooltips: [] };

test('the columns of a table are known by the ids of their fields, whatever name an event has for them', () => {
  // Covers the forms a position can have: a field, a name, an id, the number for all columns, an
  // unknown text and nothing.
  const events: ChartClickEvent[] = ['region', '大区', 's', 1, 'gone', undefined].map((position) => ({
    position,
    eventType: 1,
  }));
  const model = buildTableEventPositionModel(lists, 'GroupTable', events);
  expect(model.options).toEqual([
    { name: '金额(求和)', value: 's' },
    { name: '金额(最大值)', value: 'm' },
    { name: '大区', value: 'r' },
  ]);
  // Field and name both resolve to the id `r`. What matches no column passes through unchanged
  // instead of being dropped.
  expect(model.events.map(({ position }) => position)).toEqual(['r', 'r', 's', 1, 'gone', undefined]);
  // This chart type offers the value columns only, without the index field that `GroupTable`
  // offers last.
  expect(buildTableEventPositionModel(lists, 'Crosstabs', []).options.map(({ value }) => value)).toEqual(['s', 'm']);
});

// The tests look up and compare Chinese labels, so the language has to be set before a control is
// built.
beforeEach(() => setLang('zh'));
const built: addEvent[] = [];
afterEach(() => {
  for (const control of built.splice(0)) control.destroy();
});

/**
 * Puts a control into the page and returns it with a spy for reported lists and two helpers.
 * `more` can override parts of the item, such as its positions.
 */
function build(
  events: ChartClickEvent[],
  more: Partial<SchemaItem> = {},
  askTarget?: PanelContext['options']['askTarget'],
) {
  const context = {
    options: { askTarget },
    chart: { type: 'BaseTable' },
    fields: () => lists,
  } as unknown as PanelContext;
  const control = new addEvent({ key: 'events', default: events, ...more }, context);
  built.push(control);
  document.body.append(control.el);
  const changed = vi.fn<(events: ChartClickEvent[]) => void>();
  control.on('config_update', ({ value }) => changed(value));
  // A function, because the rows are read anew at each call and `expect.poll` can repeat it until
  // they match.
  const rows = () => [...control.el.querySelectorAll('.lmchart-entries_name')].map((row) => row.textContent);
  // `:scope >` restricts the search to a direct child, so buttons inside the rows are not hit.
  const add = () => userEvent.click(control.el.querySelector(':scope > .lm-btn')!);
  return { control, changed, rows, add };
}

/**
 * The last open dialog, which is the message box while one lies over the form.
 */
const dialog = () => [...document.querySelectorAll<HTMLElement>('.lm-modal-open')].at(-1)!;
const confirm = () => userEvent.click(dialog().querySelector('.lm-btn-color-primary')!);
/**
 * `place` counts the selects in the dialog from 0. The open list is searched in the whole document
 * rather than inside the dialog.
 */
async function choose(place: number, label: string) {
  await userEvent.click(dialog().querySelectorAll('.lm-select')[place]!);
  const list = [...document.querySelectorAll('.lm-select-dropdown:not([hidden]) .lm-select-item')];
  await userEvent.click(list.find(({ textContent }) => textContent === label)!);
}

test('an event is added once, and an older one on a label of the axis keeps its place', async () => {
  const label: ChartClickEvent = { position: 2, eventType: 1 };
  // Position 2 is missing from the offered positions, yet the next line expects its usual name.
  const { changed, rows, add } = build([label], { positions: [{ name: '图形区域', value: 1 }] });
  expect(rows()).toEqual(['横轴文字 · 联动']);
  await add();
  await confirm();
  const added = { position: 1, eventType: 1, content: null };
  expect(changed).toHaveBeenLastCalledWith([label, added]);
  // Waits until the first dialog has left the page, so that the next steps cannot act on it.
  await expect.poll(() => document.querySelector('.lm-modal-root')).toBeNull();
  await add();
  // The dialog opens with the same position and type again, so this confirmation is a repeat and
  // is refused with a message.
  await confirm();
  expect(dialog().textContent).toContain('此点击事件已存在，请勿重复添加。');
  // Confirms the message box. The form below is still open, so another type can be chosen in its
  // second select.
  await confirm();
  await choose(1, '钻取');
  await confirm();
  expect(changed).toHaveBeenLastCalledWith([label, added, { ...added, eventType: 2 }]);
});

test('of two lists on the page, the target stands in the one that asked for it', async () => {
  let answer: (target: PenetrationConfig | null) => void = () => {};
  const askTarget = vi.fn(() => new Promise<PenetrationConfig | null>((resolve) => (answer = resolve)));
  // A position that no column has, and no target yet: the row shows the fallback text for both.
  const jump: ChartClickEvent = { position: 'gone', eventType: 3, content: null };
  // Built first and therefore higher in the document, so a lookup of the first list in the page
  // would find this one.
  const below = build([jump], { isColumns: true }, askTarget);
  const above = build([jump], { isColumns: true }, askTarget);
  expect(above.rows()).toEqual(['字段已不存在 · 穿透未选择目标']);
  await userEvent.click(above.control.el.querySelector('.lmchart-entries_name')!);
  // Three names for four fields, since the two columns are both called 金额.
  const names = ['年度', '大区', '金额'].map((name) => ({ name, value: name }));
  expect(askTarget).toHaveBeenCalledExactlyOnceWith(null, names);
  // Resolves the promise by hand, after the checks on how the target was asked for.
  answer({ reportId: 9001, reportName: '销售总览' });
  await expect.poll(above.rows).toEqual(['字段已不存在 · 穿透销售总览']);
  // The answer reaches the list that was clicked and causes one report there; the other list
  // reports nothing.
  expect([above.changed.mock.calls.length, below.changed.mock.calls.length]).toEqual([1, 0]);
});
