/*
 * Opens `DynamicTabModal` in a real browser and follows what a user types through checking, tab
 * changes and saving. Two tests share `tabs` as plain tabs and one uses them as the steps of a
 * wizard, while the test of dates and records brings fields of its own. Where a dialog must cope
 * with new props, a small `Page` component hands its state setter out to the test.
 */
import { Input } from 'antd';
import dayjs from 'dayjs';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ListFilterBar } from '../list/ListFilterBar';
import { show } from '../testUi';
import { DynamicTabModal, type SettingsTab } from './DynamicTabModal';

const required = (message: string) => [{ required: true, message }];
/**
 * Holds the three cases that checking must cope with: a field that exists only while `remote` is
 * on, a name that is a path into a nested object, and a required field in a card that starts
 * closed on the second tab.
 */
const tabs: SettingsTab[] = [
  {
    key: 'basic',
    title: '基本',
    fields: [
      { name: 'name', label: '名称', rules: required('请输入名称') },
      { name: 'remote', label: '远程', type: 'switch' },
      {
        name: 'address',
        label: '地址',
        dependency: { condition: { field: 'remote', operator: 'truthy' } },
        rules: required('请输入地址'),
      },
    ],
  },
  {
    key: 'more',
    title: '更多',
    fields: [
      {
        name: ['style', 'width'],
        label: '宽度',
        rules: required('请输入宽度'),
        group: '外观',
        _groupCollapsible: true,
        _groupDefaultCollapsed: true,
      },
    ],
  },
];

test('a mistake in a closed card of another tab keeps the dialog and is shown, hidden fields ask for nothing, and other values survive', async () => {
  const onOk = vi.fn(() => new Promise(() => {})); // the server takes its time, and the user clicks twice
  const formData = { name: '报表', style: { height: 7 }, owner: 3 };
  show(<DynamicTabModal open title="设置" tabs={tabs} formData={formData} onOk={onOk} />);
  // The library puts a blank between the two characters of such a button, hence the optional `\s`
  // in the pattern.
  const confirm = page.getByRole('button', { name: /确\s?定/ });
  await expect.element(page.getByLabelText('地址')).not.toBeInTheDocument();
  await confirm.click();
  await expect.element(page.getByText('请输入宽度').first()).toBeVisible();
  // `style` came with a height but no width, so the required width is what stops the save,
  // although its tab was never opened.
  expect(onOk).not.toHaveBeenCalled();
  await expect.element(page.getByLabelText('宽度')).toHaveFocus();

  await page.getByLabelText('宽度').fill('9');
  await page.getByRole('tab', { name: '基本' }).click();
  await page.getByLabelText('远程').click();
  await page.getByLabelText('地址').fill('http://a');
  await confirm.dblClick();
  // The width joins the height that `style` already had, and `owner` survives without having a
  // field. The tab is `basic` because the test went back there before it confirmed.
  await expect
    .poll(() => onOk.mock.lastCall)
    .toEqual([
      { name: '报表', remote: true, address: 'http://a', style: { height: 7, width: '9' }, owner: 3 },
      'basic',
    ]);
  expect(onOk).toHaveBeenCalledOnce();
});

test('typing begins in the first field, and stays when the page around the dialog is drawn again', async () => {
  let redraw = () => {};
  function Page() {
    const [count, setCount] = useState(0);
    // Each drawing also makes a new `formData` object with the same content, so a form that
    // started again for every new object would lose the typed 2.
    redraw = () => setCount(count + 1);
    return (
      <>
        <ListFilterBar queryConditions={[{ key: 'name', label: '筛选' }]} onQuery={() => {}} onReset={() => {}} />
        <DynamicTabModal open title={count} tabs={tabs} formData={{ name: '报表' }} />
      </>
    );
  }
  show(<Page />);
  await expect.element(page.getByLabelText('名称')).toHaveFocus();
  await page.getByText('名称').click(); // of the dialog, though a filter behind it asks for the same field
  await userEvent.keyboard('{End}2');
  redraw();
  // The title is the count, so a dialog named 1 proves that the second drawing is done before the
  // value is checked.
  await expect.element(page.getByRole('dialog', { name: '1' })).toBeVisible();
  await expect.element(page.getByLabelText('名称')).toHaveValue('报表2');
});

test('dates stay dates, a control of the page takes part, and nothing of one record gets into the next', async () => {
  const onOk = vi.fn();
  const onChange = vi.fn();
  const fields = [
    { name: 'day', label: '日期', type: 'datePicker' as const },
    { name: 'note', label: '备注', extraProps: { onChange } },
    { name: 'owner', label: '负责人', type: 'custom' as const, customRender: () => <Input /> },
  ];
  let open = (_record: Record<string, unknown>) => {};
  function Page() {
    const [record, setRecord] = useState<Record<string, unknown>>({ note: '旧', style: { width: 1 } });
    // Lets the test swap the record while the dialog stays open. The second record has neither
    // `note` nor `style`, so the draft and the old width would show up in the result if they were
    // carried over.
    open = setRecord;
    return <DynamicTabModal open tabs={[{ key: 'all', title: '全部', fields }]} formData={record} onOk={onOk} />;
  }
  show(<Page />);
  await page.getByLabelText('备注').fill('草稿');
  expect(onChange).toHaveBeenCalled();
  const day = dayjs('2026-03-09');
  open({ day, owner: '林' });
  await expect.element(page.getByLabelText('负责人')).toHaveValue('林');
  await page.getByLabelText('负责人').fill('林清');
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await expect.poll(() => onOk.mock.lastCall?.[0]).toEqual({ day, owner: '林清' });
  // Calling `format` proves that the day is still a working Dayjs object and not a plain copy of
  // its data.
  expect(onOk.mock.lastCall?.[0].day.format('DD.MM.')).toBe('09.03.');
});

test('a wizard goes on only from a step without mistakes', async () => {
  show(<DynamicTabModal open wizard tabs={tabs} />);
  const next = page.getByRole('button', { name: '下一步' });
  await next.click();
  await expect.element(page.getByText('请输入名称')).toBeVisible();
  await page.getByLabelText('名称').fill('报表');
  // Only the fields of the current step are checked here, so the empty width of the second step
  // doesn't hold the wizard back.
  await next.click();
  await expect.element(page.getByText('第 2 步，共 2 步')).toBeVisible();
  // The second step is the last one, where the button that confirms takes the place of this one.
  await expect.element(next).not.toBeInTheDocument();
});
