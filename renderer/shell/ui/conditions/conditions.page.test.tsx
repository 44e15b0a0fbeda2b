/*
 * Works both condition builders in a browser page through their visible labels, with a fake server
 * behind them. The first test leads one condition through fixed values, an attribute, another
 * column and deletion, and reads the handle after the steps. The second opens a stored condition
 * in the plain builder, changes its data type and saves.
 */
import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { RowPermissionRule } from '../../../contracts/grants';
import { fakeServer, show } from '../testUi';
import { ConditionBuilder, type ConditionBuilderHandle, ConditionFilterBuilder } from './ConditionBuilder';

const columnList = [
  { o_name: 'region', name: '大区', data_type: 3 },
  { o_name: 'amount', name: '金额', data_type: 2 },
] as const;
/**
 * Takes the last match, since a title can occur more than once, for example on the current choice
 * of a select as well as in its open list.
 */
const choose = async (box: string, option: string) => {
  await page.getByRole('combobox', { name: box, exact: true }).click();
  await page.getByTitle(option, { exact: true }).last().click();
};

test('a rule is put together from values of the column, own ones and attributes of the reader', async () => {
  // This attribute shares the key `region` with a column, but the two are unrelated.
  fakeServer({
    'GET /api/yqt/user/extension_context/': () => ({ fields: [{ key: 'region', title: '负责大区', data_type: 3 }] }),
  });
  const builder = createRef<ConditionBuilderHandle<RowPermissionRule>>();
  const request = vi.fn();
  const props = { ref: builder, columnList, columnOptions: { region: ['华东', '华南'] } };
  show(<ConditionBuilder {...props} visible onRequestColumnOptions={request} />);
  await expect.element(page.getByText('暂无条件，请点击"添加组合条件"')).toBeVisible();
  await page.getByRole('button', { name: '添加组合条件' }).click();
  // The new condition already has the first column but no value yet.
  expect(builder.current?.validate()).toBe(false);

  await choose('比较值', '华东');
  expect(request).toHaveBeenCalledWith('region');
  // Types into the list that is still open; leaving the field turns the text into a second value.
  await userEvent.keyboard('海外');
  await userEvent.tab();
  const first = {
    column: 'region',
    cname: '大区',
    data_type: 3,
    type: 1,
    value_type: 1,
    value: ['华东', '海外'],
    logic: 1,
  };
  await expect.poll(() => builder.current?.getData()).toEqual({ logic: 1, params: [first] });
  expect(builder.current?.validate()).toBe(true);

  // Another kind of value drops both fixed values, so an attribute has to be chosen next.
  await choose('取值方式', '用户属性');
  await choose('比较值', '负责大区');
  // The last word is the attribute's key, not the column's.
  expect(builder.current?.getFilterDescribe()).toBe('((字段：大区) 等于 [用户属性]region)');
  await choose('字段', '金额');
  expect(builder.current?.getData().params).toMatchObject([{ column: 'amount', data_type: 2, type: 1 }]);
  // The new column took the attribute away, so the value is missing again.
  expect(builder.current?.validate()).toBe(false);
  // The group goes with its only condition, which leaves an empty rule.
  await page.getByRole('button', { name: '删除条件' }).click();
  expect(builder.current?.getData()).toEqual({ logic: 1, params: [], children: [] });
});

test('the plain builder reads a column as another kind of value, and saves its list', async () => {
  const onSave = vi.fn();
  // The value is text here. Choosing numbers drops it, and the 12 entered later is saved as a
  // number.
  const group = { logic: 1, params: [{ column: 'region', data_type: 3, type: 1, value: '3' }] };
  const props = { columnList, currentGroup: [group], onSave };
  show(<ConditionFilterBuilder {...props} visible showGroupList />);
  await expect.element(page.getByText('((字段：大区) 等于 3)')).toBeVisible();
  await choose('数据类型', '数字');
  await page.getByRole('spinbutton', { name: '比较值' }).fill('12');
  // The button may show a space between its two characters, so the pattern allows one.
  await page.getByRole('button', { name: /保\s?存/ }).click();
  expect(onSave).toHaveBeenCalledWith({
    conditionList: [{ logic: 1, params: [{ column: 'region', data_type: 2, type: 1, value: 12 }] }],
  });
});
