/*
 * Plays a user who picks people or tables from a tree, in a real browser. `Picker` holds the
 * chosen keys, because `DataTransfer` gets its value from outside, and passes each change on to
 * the test's own `onChange`. The tests cover choices made under a search, Enter inside a form, and
 * long lists.
 */
import { type FormEvent, type Key, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../testUi';
import { DataTransfer, type DataTransferProps } from './DataTransfer';

function Picker({
  value: initial = [],
  onChange,
  ...props
}: Partial<DataTransferProps> & Pick<DataTransferProps, 'tabs'>) {
  const [value, setValue] = useState<Key[]>(initial);
  return (
    <DataTransfer
      {...props}
      value={value}
      onChange={(keys, nodes) => {
        setValue(keys);
        onChange?.(keys, nodes);
      }}
    />
  );
}

const people = [
  {
    key: 'sales',
    title: '销售中心',
    children: [
      { key: 'an', title: '安娜' },
      { key: 'bo', title: '博特' },
    ],
  },
  { key: 'it', title: '信息部', children: [{ key: 'chen', title: '陈浩' }] },
];
const box = (name: string) => page.getByRole('checkbox', { name: new RegExp(name) });

test('a folder is ticked with what the search shows of it, and hidden choices stay', async () => {
  const onChange = vi.fn();
  show(
    <Picker tabs={[{ key: '1', label: '人员', data: people }]} config={{ showSelectAll: true }} onChange={onChange} />,
  );
  await box('陈浩').click();
  await page.getByPlaceholder('搜索').fill('安');
  // The folder may be ticked only after the search has taken effect, or 博特 would be chosen too.
  await expect.element(page.getByText('博特')).not.toBeInTheDocument();
  await box('销售中心').click();
  // `chen` and `it` stay though the search hides them. `sales` is missing because its other child,
  // `bo`, isn't chosen.
  await expect.poll(() => onChange.mock.lastCall?.[0]).toEqual(['chen', 'it', 'an']);
  expect(onChange.mock.lastCall?.[1]).toHaveLength(3);
  await page.getByPlaceholder('搜索').clear();
  await expect.element(box('博特')).not.toBeChecked();
  await page.getByRole('button', { name: '移除' }).first().click();
  // One removal takes away both `chen` and its folder `it`, whose only child it was.
  await expect.poll(() => onChange.mock.lastCall?.[0]).toEqual(['an']);
});

test('Enter in the search field looks for something, and leaves the form around it open', async () => {
  const submit = vi.fn((event: FormEvent) => event.preventDefault());
  show(
    <form onSubmit={submit}>
      <Picker tabs={[{ key: '1', label: '人员', data: people }]} />
      <input aria-label="名称" />
      <button type="submit">确定</button>
    </form>,
  );
  await page.getByPlaceholder('搜索').fill('安');
  await userEvent.keyboard('{Enter}');
  expect(submit).not.toHaveBeenCalled();
  // The same key in an ordinary field does submit, which shows that the form works and the search
  // field held Enter back.
  await page.getByRole('textbox', { name: '名称' }).click();
  await userEvent.keyboard('{Enter}');
  expect(submit).toHaveBeenCalledOnce();
});

test('5000 nodes open at once, and only the rows in view are in the document', async () => {
  const data = Array.from({ length: 100 }, (_, folder) => ({
    key: `f${folder}`,
    title: `文件夹 ${folder}`,
    children: Array.from({ length: 49 }, (_, item) => ({ key: `${folder}/${item}`, title: `表 ${folder}/${item}` })),
  }));
  show(<Picker tabs={[{ key: '1', label: '', data }]} config={{ showSelectAll: true }} />);
  await expect.element(page.getByText('表 0/0')).toBeVisible();
  expect(document.querySelectorAll('.ant-tree-treenode').length).toBeLessThan(60);
  await box('全选').click();
  // 100 folders of 49 tables make 5000 nodes, but the heading counts the 4900 tables without their
  // folders.
  await expect.element(page.getByRole('heading', { name: '已选 4900' })).toBeVisible();
  expect(document.querySelectorAll('.yqt-transfer-item').length).toBeLessThan(60);
});
