/*
 * Mounts small list pages in a browser, drives them by clicks and typed text, and checks the rows
 * shown and the queries sent. The first two tests page through rows in memory with
 * `useLocalTableData`; the others use `ServerList`, where a mocked request plays the server. Both
 * data layers feed the same `useModernListPage`. Answers arrive asynchronously, hence the polling
 * before a later step relies on them.
 */
import { useMemo, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useLoaded } from '../hooks/useLoaded';
import type { DynamicColumn } from '../table/columns';
import { DynamicTable } from '../table/DynamicTable';
import { closePages, show } from '../testUi';
import { ModernListLayout } from './ModernListLayout';
import { useLocalTableData } from './useLocalTableData';
import { useModernListPage } from './useModernListPage';
import { type TableData, useTableData } from './useTableData';

interface Rule {
  id: number;
  name: string;
  size: number;
}

/**
 * 7 and 30 share no factor, so each size from 0 to 29 occurs once and a sort by size has one right
 * answer: size 0 is row 0, size 1 is row 13 (91 % 30), size 29 is row 17 (119 % 30).
 */
const rules: Rule[] = Array.from({ length: 30 }, (_, id) => ({ id, name: `规则 ${id}`, size: (id * 7) % 30 }));
const columns: DynamicColumn<Rule>[] = [
  { key: 'name', title: '名称', dataIndex: 'name', width: 200 },
  { key: 'size', title: '大小', dataIndex: 'size', sorter: true, width: 100 },
];
/**
 * Reads the first cell of each row, so the name column has to stay first.
 */
const names = () => [...document.querySelectorAll('[data-row-key]')].map((row) => row.children[0]?.textContent);
const conditions = [{ key: 'search', label: '搜索' }];

test('a list that comes whole is read once, and searched, sorted and paged on the page', async () => {
  const read = vi.fn(async () => rules);
  function List() {
    const { dataLayer } = useLocalTableData(read, { pageSize: 10 });
    const list = useModernListPage({ columns, queryConditions: conditions, dataLayer });
    return (
      <ModernListLayout {...list.layoutProps}>
        <DynamicTable {...list.tableProps} />
      </ModernListLayout>
    );
  }
  show(<List />);
  await expect.poll(() => names().length).toBe(10);
  await page.getByRole('columnheader', { name: '大小' }).click();
  await expect.poll(() => names().slice(0, 2)).toEqual(['规则 0', '规则 13']);
  await page.getByRole('listitem', { name: '3', exact: true }).click();
  await expect.poll(() => names().at(-1)).toBe('规则 17'); // the largest of all, not of its page
  await page.getByLabelText('搜索').fill('规则 2');
  // antd puts a space between the two characters of a Chinese button label; the pattern takes both
  // forms.
  await page.getByRole('button', { name: /查\s?询/ }).click();
  // The text is found in row 2 and in rows 20 to 29, which makes 11.
  await expect.element(page.getByText('共 11 条')).toBeVisible();
  expect(read).toHaveBeenCalledOnce();
  // Nothing changes until the refresh, which drops the rows kept in memory. The search stays, and
  // of rows 0 to 2 one matches it.
  read.mockResolvedValue(rules.slice(0, 3));
  await page.getByRole('button', { name: '刷新' }).click();
  await expect.element(page.getByText('共 1 条')).toBeVisible();
});

test('a choice finds rows with that very value, and not those that have it in theirs', async () => {
  function List() {
    // Searched as text, this value would also find rows 20 to 29; named in `choices`, it must
    // equal the whole field.
    const { dataLayer } = useLocalTableData(rules, { choices: ['name'], initialValues: { name: '规则 2' } });
    const list = useModernListPage({ columns, dataLayer });
    return <DynamicTable {...list.tableProps} />;
  }
  show(<List />);
  await expect.poll(names).toEqual(['规则 2']);
});

function ServerList(options: TableData<Rule>) {
  const { dataLayer } = useTableData(options);
  const list = useModernListPage({ columns, queryConditions: conditions, dataLayer });
  return (
    <ModernListLayout {...list.layoutProps}>
      <DynamicTable {...list.tableProps} />
    </ModernListLayout>
  );
}

test('nothing is asked for until the folder is chosen, and a bare list is shown', async () => {
  const request = vi.fn(async () => rules);
  function Page() {
    const [folder, setFolder] = useState<number>();
    const fixedParams = useMemo(() => ({ folder }), [folder]);
    return (
      <>
        <button type="button" onClick={() => setFolder(folder ? undefined : 7)}>
          文件夹
        </button>
        <ServerList request={request} enabled={folder !== undefined} fixedParams={fixedParams} />
      </>
    );
  }
  show(<Page />);
  await expect.element(page.getByText('共 0 条')).toBeVisible();
  expect(request).not.toHaveBeenCalled();
  await page.getByRole('button', { name: '文件夹' }).click();
  await expect.element(page.getByText('共 30 条')).toBeVisible();
  // Exactly one request, with page 1 and 20 rows as the defaults beside the folder.
  expect(request.mock.calls).toEqual([[{ folder: 7, p: 1, count: 20 }]]);
  await page.getByRole('button', { name: '文件夹' }).click();
  await expect.element(page.getByText('共 0 条')).toBeVisible();
});

test('a list whose choices could not be read says so, and comes once they are there', async () => {
  let isLost = true;
  const readChoices = async () => {
    if (isLost) throw new Error('lost');
    return ['a'];
  };
  function Dependent() {
    const needs = useLoaded('all', readChoices);
    // `value` is undefined until the choices are read, so a request sent too early would throw
    // here; the cell "a" shows that it had them.
    return <ServerList needs={needs} request={async () => [{ id: 1, name: needs.value!.join(), size: 1 }]} />;
  }
  show(<Dependent />);
  await expect.element(page.getByText('列表加载失败')).toBeVisible();
  isLost = false;
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(page.getByRole('cell', { name: 'a', exact: true })).toBeVisible();
});

test('a list opens with its first values, or as it was left when it remembers that', async () => {
  // A total of 90 at 20 a page gives five pages, so page 3 can be clicked although only 5 rows
  // come back.
  const request = vi.fn(async () => ({ results: rules.slice(0, 5), total: 90 }));
  const options = { request, initialValues: { search: '一' }, remembersQuery: true };
  const asked = () => request.mock.lastCall as unknown;
  show(<ServerList {...options} />);
  await expect.poll(asked).toEqual([{ p: 1, count: 20, search: '一' }]);
  await expect.element(page.getByLabelText('搜索')).toHaveValue('一');
  await page.getByLabelText('搜索').fill('二');
  await page.getByRole('button', { name: /查\s?询/ }).click();
  await page.getByRole('columnheader', { name: '大小' }).click();
  await page.getByRole('listitem', { name: '3', exact: true }).click();
  const left = { p: 3, count: 20, search: '二', ordering: 'size' };
  await expect.poll(asked).toEqual([left]);
  closePages();
  // Without this the last call from before closing, which equals `left`, would pass the next check
  // with no new request.
  request.mockClear();
  show(<ServerList {...options} />);
  await expect.poll(asked).toEqual([left]);
  await expect.element(page.getByLabelText('搜索')).toHaveValue('二');
  await expect.element(page.getByRole('columnheader', { name: '大小' })).toHaveAttribute('aria-sort', 'ascending');
  await page.getByRole('button', { name: /重\s?置/ }).click();
  // Reset empties the search instead of going back to "一", returns to page 1 and keeps the order.
  await expect.poll(asked).toEqual([{ p: 1, count: 20, ordering: 'size' }]);
  await expect.element(page.getByLabelText('搜索')).toHaveValue('');
});
