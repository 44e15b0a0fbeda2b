/*
 * Runs the two header dialogs in a real browser, from the click on the cog to the reported change.
 * `build` makes a `MulHades` with a spy on `config_update`; the test for stacks makes its own
 * `GroupMergeHeads` with other fields. The helpers look nodes up in the whole document, as the
 * tree stands in a dialog and not inside the control. They need an open dialog, and `cancel` and
 * `confirm` wait until it is gone, so that the next opening doesn't find the old tree.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { chartshow } from '../../../charts/core/base/chartshow';
import { expectNoLeaks } from '../../../widgets/base/leakCheck';
import type { HeaderEntry } from '../../records/headerTree';
import type { PanelContext } from '../contracts';
import { MulHades } from './MulHades';
import { GroupMergeHeads } from './StackGroups';

// The tests find buttons by their Chinese titles and expect new groups under a Chinese name.
chartshow.setLang('zh');

const columns = [
  { uuid: 'a', name: 'Amount', type: 2 },
  { uuid: 'b', name: 'Date', type: 1 },
];
/**
 * Amount lies two groups deep, and Date is hidden and outside any group. Here `type` is 1 for a
 * group and 2 for a field, unlike the `type` in `columns`, which tells the kind of data.
 */
const nested: HeaderEntry[] = [
  { name: 'Outer', id: 'g', pid: undefined, type: 1, show: true },
  { name: 'Inner', id: 'h', pid: 'g', type: 1, show: true },
  { name: 'Amount', fieldName: 'Amount', id: 'a', pid: 'h', type: 2, show: true },
  { name: 'Date', fieldName: 'Date', id: 'b', pid: undefined, type: 2, show: false },
];

const built: { destroy(): void }[] = [];
afterEach(() => {
  // `splice` empties the list as it hands the controls over, so none is carried into the next
  // test.
  for (const control of built.splice(0)) control.destroy();
});

const context = { fields: () => ({ indexs: [], columns }) } as unknown as PanelContext;

function build(stored: HeaderEntry[]) {
  const control = new MulHades({ key: 'heads', default: stored }, context);
  built.push(control);
  document.body.append(control.el);
  const update = vi.fn();
  control.on('config_update', update);
  return { control, update, open: () => control.el.querySelector('button')!.click() };
}

const node = (id: string) => document.querySelector<HTMLElement>(`.lmdashboard-heads_node[data-id="${id}"]`)!;
const button = (id: string, title: string) => node(id).querySelector<HTMLElement>(`button[title="${title}"]`)!;
/**
 * One text for each node in document order, with the name of its direct group: 'Amount in Inner'.
 * The root of the tree has no name, so the nodes at the top show theirs alone.
 */
const outline = () =>
  [...document.querySelectorAll<HTMLElement>('.lmdashboard-heads_node')].map(({ dataset, parentElement }) =>
    [dataset.name, parentElement!.dataset.name].filter(Boolean).join(' in '),
  );
const answer = async (place: number) => {
  // The footer has the cancel button at place 0 and the confirm button at place 1.
  document.querySelectorAll<HTMLElement>('.lm-modal-open .lm-modal-footer button')[place]!.click();
  await expect.poll(() => document.querySelector('.lm-modal-root')).toBeNull();
};
const cancel = () => answer(0);
const confirm = () => answer(1);

test('nested groups are written as they were read; cancelling reports nothing', async () => {
  await expectNoLeaks(async () => {
    const { control, update, open } = build(nested);
    open();
    button('g', '删除').click();
    // Removing Outer removes Inner with it, and Amount moves to the end, behind Date.
    expect(outline()).toEqual(['Date', 'Amount']);
    await cancel();
    expect(update).not.toHaveBeenCalled();
    // The stored entries are untouched by the cancelled removal, so the second dialog starts from
    // the nested groups again.
    open();
    await confirm();
    const [amount, date] = [nested[2], nested[3]];
    expect(update).toHaveBeenCalledExactlyOnceWith({
      key: 'heads',
      value: nested,
      columns: [
        { ...amount, pname: 'Inner', cid: 'h' },
        { ...date, pname: undefined, cid: undefined },
      ],
    });
    // Destroyed within the checked function, since `afterEach` runs only when the whole test is
    // over.
    control.destroy();
  });
});

test('new groups count on, take headers by drag and drop, and hide what lies in them', async () => {
  const { update, open } = build([]);
  open();
  const add = () => document.querySelector<HTMLElement>('.lmdashboard-add-group > button')!.click();
  add();
  await cancel();
  open();
  add();
  // The first group took number 1 and went with the cancelled dialog. The control goes on
  // counting, so this one gets 2.
  expect(outline()).toEqual(['Amount', 'Date', '新建分组2']);
  const group = document.querySelector<HTMLElement>('.lmdashboard-heads_node[data-type="1"]')!;
  // The group is hidden before anything lies in it, so Amount can only become hidden by being
  // dropped there.
  group.querySelector<HTMLElement>('.lm-switch')!.click();
  await userEvent.dragAndDrop(node('a').querySelector('.lmdashboard-drag_handle')!, group, {
    targetPosition: { x: 100, y: group.offsetHeight - 3 },
    steps: 150, // as slowly as a hand
  });
  expect(outline()).toEqual(['Date', '新建分组2', 'Amount in 新建分组2']);
  node('a').querySelector<HTMLElement>('.lmdashboard-drag_handle')!.focus();
  // Left puts Amount right behind its group, and up takes it past the group. The way back needs
  // down first, as right only enters a group that stands directly before the header.
  await userEvent.keyboard('{ArrowLeft}{ArrowUp}');
  expect(outline()).toEqual(['Date', 'Amount', '新建分组2']);
  await userEvent.keyboard('{ArrowDown}{ArrowRight}');
  expect(outline()).toEqual(['Date', '新建分组2', 'Amount in 新建分组2']);
  expect(group.firstElementChild!.matches('.lmdashboard-heads_node_edit')).toBe(true);
  await confirm();
  // In the order Date, group, Amount. Date was never in the group and stays shown.
  expect(update.mock.calls[0]![0].value.map(({ show }: HeaderEntry) => show)).toEqual([true, false, false]);
});

test('a header gets another name, as plain text', async () => {
  const { control, open } = build(nested);
  open();
  button('b', '编辑').click();
  // The old name is selected when the input opens, so typing replaces it, and Enter takes the new
  // one over.
  await userEvent.keyboard('<b>Day</b>{Enter}');
  button('b', '编辑').click();
  // Escape drops the typed x and keeps the dialog open, which the lookup of the node below depends
  // on.
  await userEvent.keyboard('x{Escape}');
  expect(node('b').querySelector('.lmdashboard-span-name')!.textContent).toBe('<b>Day</b>');
  await confirm();
  expect(control.isheads({ uuid: 'b' })).toMatchObject({ name: '<b>Day</b>' });
  // An id that isn't among the stored headers gives false, not undefined.
  expect(control.isheads({ uuid: 'x' })).toBe(false);
});

test('stacks hold measures alone, and are stored as older clients read them', async () => {
  const stored = [
    { name: 'Stack', id: 'g', type: '1' },
    { name: 'Amount', id: 'a', pid: 'g', type: '2' },
  ];
  // Date and New aren't in the stored record, so they have to show up behind the stack as fields
  // without a group.
  const measures = [...columns, { uuid: 'c', name: 'New', type: 2 }];
  const given = {
    fields: () => ({ indexs: [{ uuid: 'd', name: 'Day' }], columns: measures }),
  } as unknown as PanelContext;
  // `noIndexs` keeps Day out of the tree, though the context offers it.
  const control = new GroupMergeHeads({ key: 'statck', default: stored, noIndexs: true }, given);
  built.push(control);
  document.body.append(control.el);
  const update = vi.fn();
  control.on('config_update', update);
  control.el.querySelector('button')!.click();
  expect(outline()).toEqual(['Stack', 'Amount in Stack', 'Date', 'New']);
  // Without switches a field has neither a switch nor a button to rename it; only groups can be
  // renamed and deleted.
  expect([node('a').querySelector('[role=switch]'), node('a').querySelector('button')]).toEqual([null, null]);
  await confirm();
  // 'b:Date' becomes { name: 'Date', id: 'b', type: '2' }: the type is a text, and `pid` is left
  // out for a field outside the groups.
  const added = ['b:Date', 'c:New'].map((field) => ({ name: field.slice(2), id: field[0], type: '2' }));
  expect(update).toHaveBeenCalledExactlyOnceWith({ key: 'statck', value: [...stored, ...added] });
});
