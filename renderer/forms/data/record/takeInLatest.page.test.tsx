/*
 * Runs useRecordSubmit with a real form in the browser against a fake server that holds one
 * record. The tests type through the form's handle and play the colleague by changing the stored
 * data directly, between opening and submitting. What counts is the stored data after the submit,
 * since there the values of both and the recomputed total must agree.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { FormField, FormRecord, FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { FormRender } from '../../render/FormRender';
import { type FormInstance, useFormInstance } from '../../render/formInstance';
import { useRecordSubmit } from './useRecordSubmit';

const number = (title: string): FormField => ({ type: 'number', title, widget: 'number' });
/**
 * Price times the sum of all row counts: price 2 with counts 1 and 3 gives 8.
 */
const total: FormField = {
  ...number('金额'),
  reactions: {
    dependencies: [
      { source: 'price', property: 'value', name: 'price' },
      { source: 'rows[].count', property: 'value', name: 'count' },
    ],
    fulfill: { state: { value: '{{ $deps.price * $fn.SUM($deps.count) }}' } },
  },
};
const rows = { type: 'array', widget: 'tableList', items: { type: 'object', properties: { count: number('数量') } } };
const schema: FormSchema = {
  type: 'object',
  properties: {
    note: { type: 'string', title: '说明' },
    customer: { type: 'object', title: '客户', properties: { name: { type: 'string' }, phone: { type: 'string' } } },
    total,
    price: number('单价'),
    rows: rows as FormField,
  },
};

/**
 * The stored data is a copy, so a colleague's assignments don't reach `data`, which serves as the
 * record as it was opened.
 */
function open(data: Json) {
  const stored = { id: 5, form_id: 1, create_time: '', update_time: '', data: { ...data } } as FormRecord;
  fakeServer({
    'GET /api/yqt/form/1/data/5/': () => stored,
    'PATCH /api/yqt/form/1/data/5/': ({ body }) => Object.assign(stored.data, (body as FormRecord).data),
  });
  const handle: { form?: FormInstance; submit?(): Promise<boolean> } = {};
  function Editor() {
    const form = useFormInstance();
    const { submit, beforeFinish } = useRecordSubmit({ form, formId: 1, schema, record: { ...stored, data } });
    // Assigned at each render, so the tests call the submit of the latest one.
    Object.assign(handle, { form, submit });
    return <FormRender form={form} schema={schema} beforeFinish={beforeFinish} />;
  }
  show(<Editor />);
  return { stored, handle };
}

test('what two people have changed in one record is counted together, and each keeps his rows', async () => {
  const before = { note: '', customer: { name: '甲', phone: '1' }, price: 2, rows: [{ count: 1 }], total: 2 };
  const { stored, handle } = open(before);
  await expect.element(page.getByLabelText('单价')).toBeVisible();
  // setValues puts in the opened state; enterValue stands for the user's typing.
  handle.form!.setValues(before);
  handle.form!.enterValue('customer.phone', '2');
  handle.form!.enterValue('rows', [{ count: 1 }, { count: 3 }]);
  Object.assign(stored.data, {
    price: 10,
    note: '加急',
    customer: { name: '乙', phone: '1' },
    rows: [{ count: 1 }, { count: 2 }],
    total: 30,
  });
  // Both added a row to the first one, so the counts are 1, 2 and 3. With the colleague's price
  // that makes 10 * 6 = 60, and his stored total of 30 is replaced.
  expect(await handle.submit!()).toBe(true);
  expect(stored.data).toEqual({
    note: '加急',
    customer: { name: '乙', phone: '2' },
    price: 10,
    rows: [{ count: 1 }, { count: 2 }, { count: 3 }],
    total: 60,
  });

  // The same price: its user is asked, and not for the total that follows from it.
  handle.form!.enterValue('price', 5);
  // Here 42 is 7 * 6, so the total only follows from the price.
  Object.assign(stored.data, { price: 7, total: 42 });
  const saved = handle.submit!();
  await expect.element(page.getByText(/修改过：单价/)).toBeVisible();
  await page.getByRole('button', { name: /取\s?消/ }).click();
  // After cancelling, the server keeps 7 and the form still holds the user's 5.
  expect([await saved, stored.data.price, handle.form!.getFieldValue('price')]).toEqual([false, 7, 5]);
});

// In the first case 8 * 1 fills the empty total. In the second 10 * 1 is not 9, so 9 counts as
// typed and stays. In the third 10 matches the colleague's single row and is computed anew as 10 *
// 3.
test.each<[what: string, price: number, own: Json[], theirs: Json, total: number]>([
  ['had to leave empty counts with what he has changed', 2, [{ count: 1 }], { price: 8, total: '' }, 8],
  ['has typed in place of the computed one stays', 2, [{ count: 1 }], { price: 10, total: 9 }, 9],
  ['could compute only now counts with the rows of both', 0, [{ count: 3 }], { price: 10, total: 10 }, 30],
])('a total that a colleague %s', async (_what, price, own, theirs, sum) => {
  const before = { price, rows: [{ count: 1 }], total: price };
  const { stored, handle } = open(before);
  await expect.element(page.getByLabelText('单价')).toBeVisible();
  handle.form!.setValues(before);
  // Gives the user a change of his own even in the cases where his rows equal the stored ones.
  handle.form!.enterValue('customer.name', '乙');
  handle.form!.enterValue('rows', own);
  Object.assign(stored.data, theirs);
  expect(await handle.submit!()).toBe(true);
  expect(stored.data).toMatchObject({ ...theirs, rows: own, total: sum });
});
