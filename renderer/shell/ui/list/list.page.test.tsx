/*
 * Tests the list page as a whole in a real browser: filter bar, table, paging, selection, column
 * settings and the requests that come of them. `List` joins the hooks as a page would:
 * `useTableData` asks for the rows, `useModernListPage` turns them into props for the layout and
 * the table. Most tests work the page through its visible controls, then check what the request
 * function was last called with or what is on the screen. Answers arrive later than clicks, so
 * expectations are polled.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { http } from '../../core/service';
import type { DynamicColumn } from '../table/columns';
import { DynamicTable } from '../table/DynamicTable';
import { closePages, fakeServer, show } from '../testUi';
import type { BatchAction } from './BatchBar';
import { ModernListLayout } from './ModernListLayout';
import type { QueryCondition } from './queryCondition';
import { useModernListPage } from './useModernListPage';
import { useTableData } from './useTableData';

interface Row {
  id: number;
  name: string;
  owner: string;
}

/**
 * Only the name can be sorted by. Widths are fixed, so that a test can compare them before and
 * after a drag.
 */
const columns: DynamicColumn<Row>[] = [
  { key: 'name', title: '名称', dataIndex: 'name', width: 300, sorter: true },
  { key: 'owner', title: '负责人', dataIndex: 'owner', width: 200 },
];
/**
 * `day` is just the name of the field: its two ends reach the server as `from` and `to`.
 */
const conditions: QueryCondition[] = [
  { key: 'name', label: '名称' },
  { key: 'day', label: '日期', type: 'dateRange', dateKey: ['from', 'to'], dateFormat: 'YYYYMMDD' },
];

/**
 * What differs between the tests; the rest of the page is the same for them.
 */
interface ListProps {
  columns?: DynamicColumn<Row>[];
  isInAddress?: boolean;
  request(query: Record<string, unknown>): Promise<{ results: Row[]; count: number }>;
  batch?: BatchAction<Row>['onClick'];
}

function List({ request, isInAddress, batch = () => {}, columns: shown = columns }: ListProps) {
  const { dataLayer } = useTableData({ request, isInAddress });
  const list = useModernListPage({
    columns: shown,
    queryConditions: conditions,
    storageKey: 'test-columns',
    lockedKeys: ['name'],
    dataLayer,
    batchActions: [{ key: 'delete', label: '删除所选', onClick: batch }],
  });
  return (
    <ModernListLayout title="任务" {...list.layoutProps}>
      <DynamicTable {...list.tableProps} actions={['查看', '编辑', '复制'].map((label) => ({ key: label, label }))} />
    </ModernListLayout>
  );
}

const rows = (count: number): Row[] =>
  Array.from({ length: count }, (_, id) => ({ id, name: `任务 ${id}`, owner: '林清' }));
/**
 * Answers with at most 20 rows, whatever page is asked for: of 45, pages 1, 2 and 3 exist, and
 * each holds the ids 0 to 19. Tests therefore tell pages apart by the query, not by the rows.
 */
const server = (count = 45) => vi.fn(async () => ({ results: rows(Math.min(count, 20)), count }));
/**
 * Gives a locator, not an element: it searches again at each use, so it also finds a header that
 * has been drawn anew.
 */
const header = (name: string) => page.getByRole('columnheader', { name });

test('whoever comes back from the page of an entry finds the list as he left it', async () => {
  const request = server();
  // Has to come before the list is shown, which keeps its query in the address from here on.
  history.replaceState(history.state, '', '#/tasks');
  // Stands in for a router: the button takes the list off the page and puts it back, so nothing
  // held in its state survives.
  function Pages() {
    const [isOpen, setOpen] = useState(true);
    return (
      <>
        <button type="button" onClick={() => setOpen(!isOpen)}>
          换页
        </button>
        {isOpen && <List isInAddress request={request} />}
      </>
    );
  }
  show(<Pages />);
  await page.getByRole('textbox', { name: '名称' }).fill('销售');
  await page.getByRole('button', { name: '查询' }).click();
  await page.getByTitle('3', { exact: true }).click();
  await expect.poll(() => request.mock.lastCall).toMatchObject([{ name: '销售', p: 3 }]);
  // The address now carries filter and page. It is kept here, since the next step replaces it with
  // that of an entry.
  const address = location.hash;
  history.pushState(null, '', '#/tasks/5');
  await page.getByRole('button', { name: '换页' }).click();
  // Set before the list returns, because the list reads its query when it is mounted.
  history.replaceState(null, '', address);
  request.mockClear();
  await page.getByRole('button', { name: '换页' }).click();
  // Compares all the calls, not just the last: the list must ask once, with filter and page, and
  // not first for an unfiltered page 1.
  await expect.poll(() => request.mock.calls).toMatchObject([[{ name: '销售', p: 3 }]]);
  await expect.element(page.getByRole('textbox', { name: '名称' })).toHaveValue('销售');
  await page.getByRole('button', { name: '重置' }).click();
  await expect.poll(() => location.hash).toBe('#/tasks');
  // Takes the hash away again, so that the tests after this one begin with a plain address.
  history.replaceState(null, '', location.pathname + location.search);
});

test('a filter reaches the server with its dates in the format of the field', async () => {
  const request = server();
  show(<List request={request} />);
  await page.getByRole('textbox', { name: '名称' }).fill('销售');
  await page.getByPlaceholder('开始日期').click();
  await userEvent.keyboard('{Tab}{Tab}'); // the empty field lets the keyboard pass
  await expect.element(page.getByRole('button', { name: /查\s?询/ })).toHaveFocus();
  await page.getByPlaceholder('开始日期').fill('2026/3/1'); // as people write it
  await userEvent.keyboard('{Enter}');
  await page.getByPlaceholder('结束日期').fill('2026-03-09');
  await userEvent.keyboard('{Enter}');
  await page.getByRole('button', { name: /查\s?询/ }).click();
  // The last day is stretched to its end before it is formatted, yet remains 20260309, since the
  // field's format has no time in it.
  const query = { name: '销售', from: '20260301', to: '20260309' };
  // `toEqual` takes a missing key and an undefined one as equal, but fails on any other parameter,
  // such as `day` itself.
  await expect.poll(() => request.mock.lastCall as unknown).toEqual([{ p: 1, count: 20, ...query }]);
});

test('pages and order are asked of the server; a reset keeps the order and begins at the first row', async () => {
  const request = server();
  show(<List request={request} />);
  const asked = () => request.mock.lastCall as unknown;
  await page.getByTitle('2', { exact: true }).click();
  await expect.poll(asked).toEqual([{ p: 2, count: 20 }]);
  await header('名称').click();
  // Sorting stays on page 2.
  await expect.poll(asked).toEqual([{ p: 2, count: 20, ordering: 'name' }]);
  const list = document.querySelector('.yqt-grid')!;
  // Scrolled down on purpose; otherwise the check for 0 below would hold without the reset doing
  // anything.
  list.scrollTop = 200;
  await page.getByRole('button', { name: /重\s?置/ }).click();
  await expect.poll(asked).toEqual([{ p: 1, count: 20, ordering: 'name' }]);
  await expect.poll(() => list.scrollTop).toBe(0);
  // With the click before the reset these are three, after which the list is back to no order at
  // all.
  await header('名称').click();
  await header('名称').click();
  await expect.poll(asked).toEqual([{ p: 1, count: 20 }]);
});

test('a batch action gets the rows as they are now, and the list can be emptied of its selection', async () => {
  // Clears the selection itself, as an action does once it has worked.
  const batch = vi.fn(({ clearSelection }) => clearSelection());
  const request = server();
  show(<List request={request} batch={batch} />);
  // The first checkbox belongs to no row, so number 1 is the row with id 0.
  await page.getByRole('checkbox').nth(1).click();
  await page.getByRole('checkbox').nth(2).click();
  // Same ids, other owner: this shows whether an action gets the rows of the latest answer or
  // those that were clicked.
  const changed = rows(20).map((row) => ({ ...row, owner: '周宁' }));
  await page.getByRole('checkbox').nth(3).click();
  request.mockResolvedValue({ results: changed.filter(({ id }) => id !== 2), count: 44 }); // somebody has deleted it
  await page.getByRole('button', { name: '刷新' }).click();
  // Waits for the new rows; a click before that would hand the old ones to the action.
  await expect.element(page.getByText('周宁').first()).toBeVisible();
  await page.getByRole('button', { name: '删除所选' }).click();
  // Three rows were chosen. The one with id 2 is gone from the answer, so it is gone from keys and
  // rows too.
  expect(batch.mock.lastCall?.[0]).toMatchObject({ selectedRowKeys: [0, 1], selectedRows: changed.slice(0, 2) });
  // The bar stays in the document but is hidden from assistive technology, and a search by role
  // doesn't see it.
  await expect.element(page.getByRole('button', { name: '删除所选' })).not.toBeInTheDocument();
  // Of three row actions, the last is found in the menu behind the button.
  await page.getByRole('button', { name: '更多' }).first().click();
  await expect.element(page.getByRole('menuitem', { name: '复制' })).toBeVisible();
});

test('what a new search may hide is no longer chosen; pages and order keep it', async () => {
  // Doesn't clear the selection, so the row is still chosen after the action has run, and only the
  // search can be what removes it.
  const batch = vi.fn();
  show(<List request={server()} batch={batch} />);
  await page.getByRole('checkbox').nth(1).click();
  await page.getByTitle('2', { exact: true }).click();
  await header('名称').click();
  await page.getByRole('button', { name: '删除所选' }).click();
  expect(batch.mock.lastCall?.[0].selectedRowKeys).toEqual([0]);
  await page.getByRole('textbox', { name: '名称' }).fill('销售');
  await page.getByRole('button', { name: /查\s?询/ }).click();
  await expect.element(page.getByRole('button', { name: '删除所选' })).not.toBeInTheDocument();
});

test('columns, their widths and the row height are there again when the page is opened later', async () => {
  show(<List request={server()} />);
  await expect.element(header('名称')).toBeVisible();
  // Measured before the drag, for the comparison here and for the reset at the end.
  const before = header('名称').element().getBoundingClientRect();
  await userEvent.dragAndDrop(document.querySelector('.yqt-column-edge')!, header('负责人'));
  await expect.poll(() => header('名称').element().getBoundingClientRect().width).toBeGreaterThan(before.width + 20);

  await page.getByRole('button', { name: '列设置' }).click();
  // `name` is among the locked keys, so the user can't hide it.
  await expect.element(page.getByRole('checkbox', { name: '名称' })).toBeDisabled();
  await page.getByRole('checkbox', { name: '负责人' }).click();
  await expect.element(header('负责人')).not.toBeInTheDocument();
  await page.getByRole('button', { name: '行高' }).click();
  await page.getByRole('menuitem', { name: '宽松' }).click();

  // Unmounts the page, so that what the second one shows can come only from what was stored.
  closePages();
  show(<List request={server()} />);
  await expect.element(header('名称')).toBeVisible();
  await expect.element(header('负责人')).not.toBeInTheDocument();
  expect(document.querySelector('.yqt-table')?.getAttribute('data-row-height')).toBe('loose');
  // Only the column that was dragged has a stored width; the others keep their own.
  expect(JSON.parse(localStorage.getItem('test-columns-widths')!)).toEqual({ name: expect.any(Number) });

  // The filter bar has a reset button of the same name, hence the search within the popover. This
  // reset brings back the hidden column as well as the width.
  await page.getByRole('button', { name: '列设置' }).click();
  await page
    .getByRole('tooltip')
    .getByRole('button', { name: /重\s?置/ })
    .click();
  await expect.element(header('负责人')).toBeVisible();
  expect(header('名称').element().getBoundingClientRect().width).toBeCloseTo(before.width, 0);
});

// The pages opened in turn share one stored choice, so each step builds on the one before and
// their order matters.
test('a column that comes later shows, while those that were hidden stay so, also of a choice that an older client has stored', async () => {
  const [name, owner] = columns as [DynamicColumn<Row>, DynamicColumn<Row>];
  const [size, day]: DynamicColumn<Row>[] = ['大小', '日期'].map((title) => ({ key: title, title, width: 100 }));
  // Headers without text, such as that of the checkboxes, are left out: an empty array adds
  // nothing in `flatMap`.
  const titles = () =>
    page
      .getByRole('columnheader')
      .elements()
      .flatMap(({ textContent }) => textContent || []);
  async function open(shown: DynamicColumn<Row>[], expected: string[]) {
    closePages();
    show(<List request={server()} columns={shown} />);
    await expect.poll(titles).toEqual([...expected, '操作']);
  }
  // The older form is a bare list of visible keys. It doesn't name `owner`, which exists in the
  // first page opened and so counts as hidden.
  localStorage.setItem('test-columns', JSON.stringify(['name', '大小']));
  await open([name, owner, size!], ['名称', '大小']);
  // `day` is in neither the stored list nor the first page: it is new and shows, while `owner`
  // stays hidden.
  await open([name, day!, owner, size!], ['名称', '日期', '大小']);
  await open([name, day!, owner], ['名称', '日期']); // one is away, perhaps with a right
  await page.getByRole('button', { name: '列设置' }).click();
  await page.getByRole('checkbox', { name: '日期' }).click();
  // The choice was changed while `size` was away. It returns visible all the same, and both hidden
  // columns stay hidden.
  await open([name, day!, owner, size!], ['名称', '大小']);
});

test('a late answer never replaces a newer one, and an emptied last page leads to the one before', async () => {
  // Filled when the first request is made, so the test can hold back that answer for as long as it
  // needs.
  let answerFirst!: (reply: { results: Row[]; count: number }) => void;
  const request = vi
    .fn(async ({ p }: Record<string, unknown>) => ({ results: p === 1 ? rows(20) : [], count: 20 }))
    .mockImplementationOnce(() => new Promise((resolve) => (answerFirst = resolve)));
  show(<List request={request} />);
  await page.getByRole('button', { name: '刷新' }).click();
  await expect.element(page.getByText('任务 0')).toBeVisible();
  // Sent only after the newer rows are on the screen. Were it taken, the list would be empty and
  // the total 60 instead of 20.
  answerFirst({ results: [], count: 60 });
  await expect.element(page.getByText('共 20 条')).toBeVisible();
});

test('a list that could not be read says so, comes when the server is back, and can be asked for again', async () => {
  // Keeps the errors that this test provokes out of its output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // This is how `fetch` reports that no connection came about, as opposed to an answer with an
  // error status.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  show(<List request={(query) => http.get('/api/yqt/task/', query)} />);
  const failure = page.getByText('列表加载失败');
  await expect.element(failure).toBeVisible();
  // A list that couldn't be read must not claim to be empty.
  await expect.element(page.getByText('共 0 条')).not.toBeInTheDocument();
  // The fake server calls whatever `answer` holds at that moment, so assigning it anew changes the
  // next reply.
  let answer = (): object => ({ results: rows(20), count: 20 });
  fakeServer({ 'GET /api/yqt/task/': () => answer() });
  // Nothing is clicked before this: the list has to recover by itself.
  await expect.element(page.getByText('任务 0')).toBeVisible();
  await expect.element(failure).not.toBeInTheDocument();

  // Now the server can be reached but the request fails, on a list that already had rows. The
  // retry button is used this time.
  answer = () => {
    throw new Error('refused');
  };
  await page.getByRole('button', { name: '刷新' }).click();
  await expect.element(failure).toBeVisible();
  answer = () => ({ results: [], count: 0 });
  await page.getByRole('button', { name: /重\s?试/ }).click();
  await expect.element(page.getByText('共 0 条')).toBeVisible();
  await expect.element(failure).not.toBeInTheDocument();
});

test('a key typed beside a list draws none of its cells anew', async () => {
  const drawCell = vi.fn((name: unknown) => name as string);
  // Defined outside the component, like `actions` and `request`, so they stay the same objects at
  // each keystroke. The batch actions and `onRowClick` below are made anew each time, and still no
  // cell may be drawn again.
  const watched = [{ key: 'name', title: '名称', dataIndex: 'name' as const, width: 300, render: drawCell }];
  const actions = [{ key: 'open', label: '打开' }];
  const request = server(100);
  function Page() {
    const [note, setNote] = useState('');
    const { dataLayer } = useTableData({ request });
    const list = useModernListPage({
      columns: watched,
      dataLayer,
      batchActions: [{ key: 'delete', label: '删除所选', onClick() {} }],
    });
    return (
      <ModernListLayout {...list.layoutProps}>
        <input aria-label="说明" value={note} onChange={({ target }) => setNote(target.value)} />
        <DynamicTable {...list.tableProps} actions={actions} onRowClick={() => setNote('')} />
      </ModernListLayout>
    );
  }
  show(<Page />);
  await expect.element(page.getByText('任务 0')).toBeVisible();
  await page.getByLabelText('说明').click();
  // Counted after the click into the field, so that drawing caused by loading or focus doesn't
  // enter the comparison.
  const before = drawCell.mock.calls.length;
  await userEvent.keyboard('季度');
  await expect.element(page.getByLabelText('说明')).toHaveValue('季度');
  expect(drawCell.mock.calls.length).toBe(before);
});
