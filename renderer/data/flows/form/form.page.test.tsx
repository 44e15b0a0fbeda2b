/*
 * Drives the node form in a browser page the way a user does and checks what it would save. A test
 * mounts the form with fields and stored params, acts on controls found by role, name or text, and
 * then calls validate through the form's ref, which gives the params or nothing when the form
 * isn't valid. Where the form needs the server, a fake one answers, and some tests hold back or
 * fail an answer to fix the order of events. Saved values are compared as a whole, so a stray or
 * lost key fails the test.
 */
import { createRef, useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FieldSchema } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { NodeForm } from './NodeForm';
import type { NodeFormHandle } from './types';

/**
 * With hasMore the dynamic fields are left undefined, which makes the form ask the server for
 * them; an empty list says that there are none. The ref is polled because it is filled only once
 * the form has been mounted.
 */
async function showForm(fields: FieldSchema[], { params = {}, hasMore = false } = {}) {
  const form = createRef<NodeFormHandle>();
  show(<NodeForm ref={form} nodeId={7} {...{ fields, params }} dynamicFields={hasMore ? undefined : []} />);
  await expect.poll(() => form.current).toBeTruthy();
  return {
    /** What would be saved, or nothing when the form isn't valid. */
    async save(): Promise<Json | undefined> {
      return (await form.current?.validate())?.params;
    },
  };
}

const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Names match exactly, since a name would otherwise also match any longer one that contains it.
 */
const textbox = (name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * The label equals the key, so a test can find a control by its field's key. What is in "more"
 * comes last and can replace the type or label.
 */
const str = (key: string, more: Partial<FieldSchema> = {}): FieldSchema => ({ key, label: key, type: 'str', ...more });

test('fields that the server works out follow the newest value, and typed values outlive a failure', async () => {
  let isBroken = false;
  const calls = fakeServer({
    'POST /api/kr/node/7/dynamic_fields/': ({ body }) => {
      // Read at each request, so the test can break and mend the server while the form is open.
      if (isBroken) throw new Error('no columns');
      // The column is named after the sheet that was sent: "b" gives "b-column". The visible field
      // thus tells which answer the form is using.
      return [str(`${(body as { params: Json }).params.sheet}-column`)];
    },
  });
  const sheet = str('sheet', { alters_dynamic_fields: true, widget: { props: { allow_reference: false } } });
  const form = await showForm([sheet], { params: { sheet: 'a', 'a-column': 'kept' }, hasMore: true });
  await expect.element(textbox('a-column')).toHaveTextContent('kept');

  await textbox('sheet').fill('b');
  await textbox('sheet').fill('bc');
  // Three changes follow each other without waiting for an answer; the fields must end up being
  // those of the last one, "d".
  await textbox('sheet').fill('d');
  await expect.element(textbox('d-column')).toBeVisible();
  expect((calls.at(-1)!.body as { params: Json }).params.sheet).toBe('d');
  await textbox('d-column').click();
  await userEvent.keyboard('typed');

  isBroken = true;
  await textbox('sheet').fill('e');
  await expect.element(page.getByText('Error: no columns')).toBeVisible();
  // The fields for "e" are unknown while the server fails, so there is nothing valid to save.
  expect(await form.save()).toBeUndefined();
  isBroken = false;
  await button(/重\s?试/).click();
  await expect.element(textbox('e-column')).toBeVisible();
  await textbox('sheet').fill('d');
  await expect.element(textbox('d-column')).toHaveTextContent('typed');
  // What was typed for "d" has outlived the change to "e" and back, while "a-column" isn't saved,
  // as it is no field of this sheet.
  expect(await form.save()).toEqual({ sheet: 'd', 'd-column': 'typed' });
});

test('a test that waits for its fields goes on, whatever is changed or closed meanwhile', async () => {
  let change = () => {};
  // Keeps the promise's resolver outside, so that the answer for sheet "c" waits until the test
  // calls change().
  const isChanged = new Promise<void>((resolve) => {
    change = resolve;
  });
  const calls = fakeServer({
    'POST /api/kr/node/7/dynamic_fields/': async ({ body }) => {
      const { sheet } = (body as { params: Json }).params;
      if (sheet === 'c') await isChanged;
      return [str(`${sheet}-column`)];
    },
  });
  const sheet = str('sheet', { alters_dynamic_fields: true, widget: { props: { allow_reference: false } } });
  const form = createRef<NodeFormHandle>();
  // The unsaved values are for sheet "b" while the given dynamic fields belong to "a", so the form
  // has to ask for the right ones at the start.
  const typed = { sheet: 'b', 'b-column': 'typed' };
  const fields = [sheet];
  let close = () => {};
  function Panel() {
    const [isOpen, setOpen] = useState(true);
    close = () => setOpen(false);
    if (!isOpen) return null;
    return (
      <NodeForm ref={form} nodeId={7} {...{ fields }} dynamicFields={[str('a-column')]} params={typed} isUnsaved />
    );
  }
  show(<Panel />);
  await expect.element(textbox('b-column')).toHaveTextContent('typed'); // not the fields of the saved sheet

  await textbox('sheet').fill('c');
  const first = form.current!.validate();
  // The first request was for "b"; the second shows that the one for "c" is on its way before the
  // sheet changes again.
  await expect.poll(() => calls.length).toBe(2);
  await textbox('sheet').fill('d');
  change();
  // The validation began with "c" but must end with the values and fields of "d", not with the
  // late answer.
  expect(await first).toMatchObject({ params: { sheet: 'd' }, dynamic_fields: [{ key: 'd-column' }] });

  await textbox('sheet').fill('e');
  const second = form.current!.validate();
  // Unmounts the form while its validation is still waiting; the promise must settle with the
  // fields of "e" all the same.
  close();
  expect(await second).toMatchObject({ params: { sheet: 'e' }, dynamic_fields: [{ key: 'e-column' }] });
});

test('lists inside lists: what is done in one element changes no other', async () => {
  const places = { key: 'places', label: '货位', type: 'list', children: [str('ship-to')] };
  const lines = { key: 'lines', label: '明细', type: 'list', children: [str('name', { required: true }), places] };
  const first = { name: 'A', places: [{ 'ship-to': 'x' }] };
  const form = await showForm([lines], { params: { lines: [first, { name: 'B' }] } });

  await button('复制').first().click();
  // The copy of A goes to the end, after B, so the third settings button is the copy's.
  await button('设置').nth(2).click();
  const drawer = page.getByRole('dialog');
  await drawer.getByRole('button', { name: '设置' }).click(); // the places of the copy
  await drawer.getByRole('button', { name: '+ 添加配置项' }).click();
  await drawer.getByRole('button', { name: '设置' }).nth(1).click();
  await textbox('ship-to').click();
  await userEvent.keyboard('half');
  await drawer.getByRole('tree').getByText('明细2').first().click(); // by way of the tree, in the middle of typing
  await expect.element(textbox('name')).toHaveTextContent('B');
  await userEvent.keyboard('{Escape}');
  const copy = { name: 'A', places: [{ 'ship-to': 'x' }, { 'ship-to': 'half' }] };
  // Only the copy has the second place. If the copy shared its inner list with A, "half" would
  // turn up in both.
  await expect.poll(form.save).toEqual({ lines: [first, { name: 'B' }, copy] });

  // Turns the second element from a record into plain text. Deleting A afterwards must leave that
  // text and the copy as they are.
  await page.getByText('组合').nth(1).click();
  await button(/确\s?定/).click();
  await textbox('明细2').click();
  await userEvent.keyboard('text');
  await button('删除').first().click();
  await expect.poll(form.save).toEqual({ lines: ['text', copy] });
});

test('a missing field in a closed drawer is named and shown', async () => {
  const lines = { key: 'lines', label: '明细', type: 'list', children: [str('name', { required: true })] };
  // The second element lacks its required name. No drawer has been opened, so the form itself must
  // open the one that holds the missing field.
  const form = await showForm([str('a'), lines], { params: { lines: [{ name: 'A' }, {}] } });
  expect(await form.save()).toBeUndefined();
  await expect.element(page.getByRole('dialog').getByText('请填写“name”')).toBeVisible();
  await textbox('name').click();
  await userEvent.keyboard('B');
  expect(await form.save()).toEqual({ lines: [{ name: 'A' }, { name: 'B' }] });
});

test('conditions keep all that is not changed, and a cancelled dialog changes nothing', async () => {
  // Groups hold rows of left side, comparison and right side. The row with only "c" is incomplete
  // on purpose: it is saved as "c", "text_equal" and an empty right side.
  const stored = [[['a', 'contains', 'b'], ['c']], [['d', 'text_equal', 'e']]];
  const fields = [str('when', { type: 'condition' }), str('only', { type: 'condition_modal' })];
  const form = await showForm(fields, { params: { when: stored, only: [[['x', 'greater', '1']]] } });
  // Right sides are counted across the groups: 0 is "b", 1 is the empty one of "c", 2 is "e",
  // which becomes "e!".
  await textbox('右侧的值').nth(2).click();
  await userEvent.keyboard('{End}!');
  await page.getByRole('combobox', { name: '比较方式' }).first().click();
  await page.getByText('不为空').last().click();
  // "not_empty" needs no right side, so one of three inputs goes away. The "b" behind it is still
  // saved.
  await expect.poll(() => textbox('右侧的值').elements().length).toBe(2);

  await button('编辑').click();
  await page.getByRole('dialog').getByRole('button', { name: '删除条件组' }).click();
  await button(/取\s?消/).click();
  expect(await form.save()).toEqual({
    when: [
      [
        ['a', 'not_empty', 'b'],
        ['c', 'text_equal', ''],
      ],
      [['d', 'text_equal', 'e!']],
    ],
    only: [[['x', 'greater', '1']]],
  });
});

test('a dictionary names a repeated key instead of losing one', async () => {
  const form = await showForm([str('headers', { type: 'dict' })], {
    params: { headers: { a: '1', b: { deep: true } } },
  });
  await button(/添加一行/).click();
  await textbox('第 3 行的键').click();
  await userEvent.keyboard('a');
  await textbox('第 3 行的值').click();
  await userEvent.keyboard('2');
  // The third row repeats the key "a". A record can't hold both values, so the form refuses to
  // save until the key is "ac".
  expect(await form.save()).toBeUndefined();
  await expect.element(page.getByText('“headers”中有重复的键').first()).toBeVisible();
  await textbox('第 3 行的键').click();
  await userEvent.keyboard('{End}c');
  // The nested record under "b" comes back as JSON text, although its row wasn't touched.
  expect(await form.save()).toEqual({ headers: { a: '1', b: '{"deep":true}', ac: '2' } });
});

test('a date or a choice can come from an earlier step, and keeps its fixed value meanwhile', async () => {
  const form = createRef<NodeFormHandle>();
  const fields = [str('day', { type: 'date' }), str('kind', { choices: { a: 'A' } })];
  const earlier = [{ id: 12, num: 1, title: '订单', sample: { day: '2026-01-05', kind: 'b' } }];
  const params = { day: '2026-01-01', kind: '{{12.kind}}' };
  show(<NodeForm ref={form} nodeId={7} {...{ fields, params, earlier }} dynamicFields={[]} />);
  const save = async () => (await form.current!.validate())?.params;
  // The reference names the step by id 12, but the field shows the step's number and title.
  await expect.element(textbox('kind')).toHaveTextContent('1.订单 · kind');
  await textbox('kind').click();
  await userEvent.keyboard('{End}{Backspace}'); // for another one: the text stays a text
  await page.getByRole('option', { name: 'kind' }).click();
  await button('引用前面步骤的数据').click();
  await page.getByRole('option', { name: 'day' }).click();
  expect(await save()).toEqual({ day: '{{12.day}}', kind: '{{12.kind}}' });
  // The first such button belongs to "day", which returns to its earlier date; "kind" keeps its
  // reference, so the result equals the original params.
  await button('改为固定值').first().click();
  expect(await save()).toEqual(params);
});

test('a stored reference shows as one, also where a field offers none', async () => {
  const until = str('until', { type: 'date', widget: { props: { allow_reference: false } } });
  const earlier = [{ id: 12, num: 1, title: '订单', sample: { day: '2026-01-05' } }];
  show(<NodeForm nodeId={7} fields={[until]} dynamicFields={[]} params={{ until: '{{12.day}}' }} {...{ earlier }} />);
  await expect.element(textbox('until')).toHaveTextContent('1.订单 · day');
  await button('改为固定值').click();
  await expect.element(page.getByPlaceholder('请选择日期')).toBeVisible();
  // Once the value is fixed there is no way back to a reference, because the schema doesn't allow
  // one here.
  expect(button('引用前面步骤的数据').elements()).toEqual([]);
});

test('the control that enlarges a code field stands in that field', async () => {
  await showForm([str('script', { type: 'code' })]);
  await expect.element(button('放大')).toBeVisible();
  const field = page.getByRole('group', { name: 'script' }).element().getBoundingClientRect();
  const control = button('放大').element().getBoundingClientRect();
  expect(control.top).toBeGreaterThanOrEqual(field.top);
  expect(control.right).toBeLessThanOrEqual(field.right);
});

test('each choice waits for itself, and a stored one that is gone says so and stays', async () => {
  let answerFirst = () => {};
  const late = new Promise<void>((resolve) => (answerFirst = resolve));
  fakeServer({
    'POST /api/kr/node/7/choices/': async ({ body }) => {
      const { key } = body as { key: string };
      if (key === 'a') await late;
      return { records: [{ id: 1, name: `${key}-one` }] };
    },
  });
  // In "source.id.name" the second part names the value and the third the label, so the record for
  // "b" becomes an option with value 1 and label "b-one".
  const fields = ['a', 'b', 'c'].map((key) => str(key, { dynamic_choices: 'source.id.name' }));
  const form = await showForm([...fields, str('d', { type: 'list', dynamic_choices: 'source.id.name' })], {
    params: { a: 1, b: '1', c: 9, d: [1, 9] },
  });
  for (const name of ['b-one', 'd-one']) await expect.element(page.getByText(name)).toBeVisible();
  answerFirst();
  await expect.element(page.getByText('a-one')).toBeVisible();
  // The value 9 is in no answer and is marked twice, once for "c" and once inside the list of "d".
  await expect.poll(() => page.getByText('9（已失效）').elements().length).toBe(2);
  // Stored values keep their types: the text "1" finds the option with the number 1 but isn't
  // turned into a number.
  expect(await form.save()).toEqual({ a: 1, b: '1', c: 9, d: [1, 9] });
});
