/*
 * Runs `DynamicTable` in a real browser, because what is tested depends on true layout: which rows
 * are drawn, how wide columns get, where the focus and the scroll position end up. The tests share
 * the generated rows and the grouped `columns`, and read the result from the document through
 * `drawn` and `firstCells`. Layout settles some time after a change, so many expectations poll
 * instead of reading once. The sums with 40 count on body rows 40 px high.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { closePages, show } from '../testUi';
import { DynamicTable, type DynamicTableProps } from './DynamicTable';

interface Row {
  id: number;
  name: string;
  amount: number;
}

/**
 * Ids begin at 0 and equal the place of the row. Amounts run 0, 7, 4, 1, 8, …, so the rows are not
 * in order of amount and sorting visibly moves them.
 */
const rowsOf = (count: number): Row[] =>
  Array.from({ length: count }, (_, id) => ({ id, name: `订单 ${id}`, amount: (id * 7) % 10 }));
/**
 * The group makes a header of two rows over three leaf columns. Rows 50, 150, 250 and so on get a
 * note of 360 characters, which makes them much higher than the others once text may wrap.
 */
const columns: DynamicTableProps<Row>['columns'] = [
  { key: 'name', title: '名称', dataIndex: 'name', width: 300 },
  {
    title: '金额',
    children: [
      { key: 'amount', title: '含税', dataIndex: 'amount', sorter: (a, b) => a.amount - b.amount },
      { key: 'note', title: '备注', render: (_value, { id }) => (id % 100 === 50 ? '很长的备注。'.repeat(60) : '无') },
    ],
  },
];
/**
 * The rows that exist in the document now, not all rows of the data. Blank filler rows would not
 * count, as they have no key.
 */
const drawn = () => [...document.querySelectorAll('[data-row-key]')];
/**
 * Reads the second cell of each row, which is the amount as long as no selection column stands
 * before it.
 */
const firstCells = () => drawn().map((row) => row.children[1]?.textContent);

test('of 5000 rows only those in view exist, the last ones are reached, and long notes get their height', async () => {
  show(<DynamicTable columns={columns} dataSource={rowsOf(5000)} density="auto" />);
  await expect.element(page.getByRole('cell', { name: '订单 3', exact: true })).toBeVisible();
  expect(drawn().length).toBeLessThan(50);
  const list = document.querySelector('.yqt-grid')!;
  // The row with the long note moves what follows, and the list still ends with its last row.
  list.scrollTop = 40 * 49;
  // The list was scrolled by 40 × 49 = 1960 px, which brings row 50 near the top. Its height is
  // known only after it has been drawn, hence the poll.
  await expect.element(page.getByRole('cell', { name: '订单 50', exact: true })).toBeVisible();
  await expect.poll(() => document.querySelector('[data-row-key="50"]')!.clientHeight).toBeGreaterThan(100);
  // The browser limits this to the greatest possible offset. Heights measured afterwards can
  // change the total, so the checks below make sure that the list still rests at its very end.
  list.scrollTop = list.scrollHeight;
  const last = page.getByRole('cell', { name: '订单 4999', exact: true });
  await expect.element(last).toBeInViewport();
  // Less than 1 and not 0, since scroll offsets can be fractions of a pixel.
  await expect.poll(() => list.scrollHeight - list.scrollTop - list.clientHeight).toBeLessThan(1);
  expect(last.element().getBoundingClientRect().bottom).toBeCloseTo(list.getBoundingClientRect().bottom, 0);
});

test('a column that can compare sorts up, down and not at all, also by keyboard', async () => {
  const onChange = vi.fn();
  show(<DynamicTable columns={columns} dataSource={rowsOf(4)} onChange={onChange} />);
  const header = page.getByRole('columnheader', { name: '含税' });
  await header.click();
  // The amounts 0, 7, 4, 1 in ascending order.
  await expect.poll(firstCells).toEqual(['0', '1', '4', '7']);
  await expect.element(header).toHaveAttribute('aria-sort', 'ascending');
  // The third argument of `onChange` holds the sorters. They also carry a `compare` function, so
  // only a part of the object is matched.
  expect(onChange.mock.lastCall?.[2]).toMatchObject([{ columnKey: 'amount', field: 'amount', order: 'ascend' }]);
  // The click has left the focus on the sort button, so Enter presses it again.
  await userEvent.keyboard('{Enter}');
  await expect.poll(firstCells).toEqual(['7', '4', '1', '0']);
  await userEvent.keyboard('{Enter}');
  // The third step brings back the order of the data, and the list of sorters is empty instead of
  // naming a column without an order.
  await expect.poll(firstCells).toEqual(['0', '7', '4', '1']);
  expect(onChange.mock.lastCall?.[2]).toEqual([]);
});

test('rows are chosen one by one, as a range and all together; those of other pages stay', async () => {
  // Not among the rows of the table, as if chosen on another page.
  const other = { id: 99, name: '订单 99', amount: 0 };
  let chosen: Row[] = [other];
  // `chosen` is a plain variable, so the table learns of a new choice only when it is closed and
  // shown again.
  const draw = () => {
    closePages();
    const onChange = (rows: Row[]) => {
      chosen = rows;
    };
    show(<DynamicTable columns={columns} dataSource={rowsOf(5)} rowSelection={{ selectedRows: chosen, onChange }} />);
  };
  const ids = () => chosen.map(({ id }) => id);
  draw();
  await page.getByRole('checkbox', { name: '选择' }).nth(1).click();
  expect(ids()).toEqual([99, 1]);
  // The table has not been drawn anew, so its `selectedRows` still holds only 99. The range runs
  // from the last clicked row to this one, both included, and so brings row 1 in again.
  await page
    .getByRole('checkbox', { name: '选择' })
    .nth(3)
    .click({ modifiers: ['Shift'] });
  expect(ids()).toEqual([99, 1, 2, 3]);
  draw();
  await page.getByRole('checkbox', { name: '全选' }).click();
  // Sorted because the order of the choice does not matter here. The default sort compares as
  // text, which for these ids gives the same order as by number.
  expect(ids().sort()).toEqual([0, 1, 2, 3, 4, 99]);
  draw();
  // With all five rows chosen the same box takes them out again, and only them: 99 is not on this
  // page.
  await page.getByRole('checkbox', { name: '全选' }).click();
  expect(ids()).toEqual([99]);
});

test('where one row is wanted the next one takes its place, and none stands for all', async () => {
  const onChange = vi.fn();
  const data = rowsOf(5);
  show(
    <DynamicTable
      columns={columns}
      dataSource={data}
      rowSelection={{ selectedRows: [data[3]!], onChange, isSingle: true }}
    />,
  );
  const boxes = page.getByRole('checkbox');
  // `boxes` has no box of the header in it, so the place is the row's id. Row 3 is already chosen,
  // and a click on it leaves nothing chosen.
  await boxes.nth(3).click();
  expect(onChange).toHaveBeenLastCalledWith([]);
  // Shift makes no range here: row 1 alone replaces row 3, which the unchanged prop still holds.
  await boxes.nth(1).click({ modifiers: ['Shift'] });
  expect(onChange).toHaveBeenLastCalledWith([data[1]]);
  // Five boxes for five rows, so the header has none.
  expect(boxes.elements()).toHaveLength(5);
});

test('the focus stays with its row while the list scrolls, and the arrow keys lead it to the next', async () => {
  // With three actions, the last one is found in the menu behind the "更多" button.
  const actions = ['查看', '编辑', '复制'].map((label) => ({ key: label, label, onClick: vi.fn() }));
  show(<DynamicTable columns={columns} dataSource={rowsOf(5000)} actions={actions} />);
  await page.getByRole('button', { name: '更多' }).first().click();
  const menuItem = page.getByRole('menuitem', { name: '复制' });
  await expect.element(menuItem).toBeVisible();
  // Escape closes the menu and gives the focus back to the button in row 0; the arrow then leads
  // to row 1.
  await userEvent.keyboard('{Escape}{ArrowDown}');
  const focusedRow = () => document.activeElement?.closest<HTMLElement>('[data-row-key]')?.dataset.rowKey;
  expect(focusedRow()).toBe('1');
  const list = document.querySelector('.yqt-grid')!;
  // 100,000 / 40 = 2500 rows further down. Row 1 is far out of view but must stay in the document,
  // or the browser would drop the focus.
  list.scrollTop = 100_000;
  await expect.element(page.getByRole('cell', { name: '订单 2500', exact: true })).toBeVisible();
  expect(focusedRow()).toBe('1');
  // Opens the menu of row 1 from far away, which shows that the focus is still on its button and
  // not merely somewhere in the row.
  await userEvent.keyboard('{Enter}');
  await expect.element(menuItem).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // Compared by value: `rowsOf` builds new objects, but a row depends on its id alone.
  expect(actions[2]?.onClick).toHaveBeenCalledWith(rowsOf(2)[1]);
  expect(focusedRow()).toBe('1');
});

test('the edge of a column follows the pointer where the columns fill a wide table', async () => {
  const wide = ['a', 'b', 'c'].map((key) => ({ key, title: key, width: 200 }));
  show(<DynamicTable columns={wide} dataSource={rowsOf(3)} enableColumnResize />);
  const place = () => page.getByRole('columnheader', { name: 'b' }).element().getBoundingClientRect();
  // More than twice the 200 px asked for: the columns are stretched, so the drawn width differs
  // from the set one. This is the case where an edge could run away from the pointer.
  await expect.poll(() => place().width).toBeGreaterThan(400);
  const { left, right, top } = place();
  // The second edge, that of column b.
  const edge = document.querySelectorAll('.yqt-column-edge')[1]!;
  const pointer = (type: string, clientX: number) =>
    edge.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX, clientY: top + 5 }));
  // The events are made by script and belong to no active pointer, for which the browser's own
  // method would throw.
  edge.setPointerCapture = () => {};
  pointer('pointerdown', right);
  // Both steps count from the first position of the edge: it goes to `right + 30` and then to
  // `right - 120`. The left side must not move, which holds only if column a keeps its drawn
  // width.
  for (const step of [30, -120]) {
    pointer('pointermove', right + step);
    await expect
      .poll(() => [place().left, place().right].map(Math.round))
      .toEqual([left, right + step].map(Math.round));
  }
});

test('lists and records from the server are readable where a page expected a text', async () => {
  // One row each with a list, a record and null, which must read as joined text, as JSON and as an
  // empty cell.
  const dataSource = [['a', 'b'], { size: 7 }, null].map((name, id) => ({ id, name }));
  show(<DynamicTable columns={[{ key: 'name', title: '名称', dataIndex: 'name' }]} dataSource={dataSource} />);
  await expect.poll(() => drawn().map((row) => row.textContent)).toEqual(['a, b', '{"size":7}', '']);
});

test('a record that a column can’t read costs one cell, whether its function or its component fails', async () => {
  // The failures below are expected and get logged; this keeps them out of the test output.
  vi.spyOn(console, 'error').mockReturnValue(undefined);
  // Fails only when React draws it, after the column's `render` has returned. A try block around
  // `render` can't catch that, so it needs an error boundary.
  const Tags = ({ tags }: { tags: string[] }) => tags.join('、');
  const dataSource = [
    { id: 1, tags: ['甲', '乙'] },
    { id: 2, tags: null as never },
  ];
  // For the record with null, "count" throws within `render` itself and "tags" within the
  // component; "id" reads well and must still be shown.
  const columns: DynamicTableProps<(typeof dataSource)[0]>['columns'] = [
    { key: 'id', title: '编号', dataIndex: 'id' },
    { key: 'count', title: '数量', render: (_value, { tags }) => tags.length },
    { key: 'tags', title: '标签', render: (_value, { tags }) => <Tags tags={tags} /> },
  ];
  show(<DynamicTable columns={columns} dataSource={dataSource} />);
  const shown = () => drawn().map((row) => [...row.children].map(({ textContent }) => textContent).join(' '));
  await expect.poll(shown).toEqual(['1 2 甲、乙', '2 无法显示 无法显示']);
  vi.restoreAllMocks();
});

test('fixed columns stay in view, but not where they would leave no room for the others', async () => {
  const sized = { a: 300, b: 300, c: 300, d: 300 }; // by their user, so that they don't get narrower
  const wide = Object.keys(sized).map((key) => ({ key, title: key }));
  const fixed = { key: 'name', title: '名称', dataIndex: 'name', width: 200, fixed: 'left' as const };
  show(<DynamicTable columns={[fixed, ...wide]} columnWidths={sized} dataSource={rowsOf(3)} />);
  const header = page.getByRole('columnheader', { name: '名称' });
  const cell = page.getByRole('cell', { name: '订单 0', exact: true });
  const places = () => [header, cell].map((one) => Math.round(one.element().getBoundingClientRect().left));
  await expect.element(cell).toBeVisible();
  document.querySelector('.yqt-grid')!.scrollLeft = 100;
  // Header and cell both stay at the left border although the list is scrolled by 100 px.
  await expect.poll(places).toEqual([0, 0]);
  // The fixed column of 200 px would leave 80 px for the others, so it now scrolls along: both
  // places become -100.
  await page.viewport(280, 600);
  await expect.poll(places).toEqual([-100, -100]);
});

test('in little room columns lose what no text needs, then long texts are cut, and then the list scrolls', async () => {
  const texts = { name: '周报', note: '下周三之前交给财务部的同事审核', time: '2027-01-02 08:30' };
  // Together the columns ask for 3 × 260 = 780 px, which fits only the widest of the viewports
  // below.
  const wide = (Object.keys(texts) as (keyof typeof texts)[]).map((key) => ({
    key,
    title: key,
    dataIndex: key,
    width: 260,
  }));
  show(<DynamicTable columns={wide} dataSource={[{ id: 1, ...texts }]} />);
  const isCut = ({ scrollWidth, clientWidth }: Element) => scrollWidth > clientWidth;
  // Four answers: first whether the list itself scrolls sideways, then whether the name, the note
  // and the time are cut.
  const cut = () => [document.querySelector('.yqt-grid')!, ...document.querySelectorAll('tbody td')].map(isCut);
  // At 430 px the columns are narrower than asked for, yet no text is cut. At 360 px only the long
  // note is cut. At 300 px the list scrolls instead and the note is whole again. The second 900
  // shows that nothing of this sticks.
  for (const [width, expected] of [
    [900, [false, false, false, false]],
    [430, [false, false, false, false]],
    [360, [false, false, true, false]],
    [300, [true, false, false, false]],
    [900, [false, false, false, false]],
  ] as const) {
    await page.viewport(width, 600);
    await expect.poll(cut, { message: `${width} px` }).toEqual(expected);
  }
});

test('in little room a column gets what the numbers further down need', async () => {
  const note = '下周三之前交给财务部的同事审核';
  // Rows 0 to 199 have at most three digits; the long number begins at row 200, far below what is
  // drawn at first. Widths taken from the first rows alone would be too small.
  const rows = rowsOf(400).map((row) => ({ ...row, amount: row.id < 200 ? row.id : 1234567.89, note }));
  const wide = (['name', 'amount', 'note'] as const).map((key) => ({ key, title: key, dataIndex: key, width: 200 }));
  await page.viewport(330, 600);
  show(<DynamicTable columns={wide} dataSource={rows} />);
  await expect.element(page.getByRole('cell', { name: '订单 3', exact: true })).toBeVisible();
  const list = document.querySelector('.yqt-grid')!;
  list.scrollTop = list.scrollHeight;
  const number = page.getByRole('cell', { name: '1234567.89' }).last();
  await expect.element(number).toBeInViewport();
  // No difference means that the number is not cut.
  await expect.poll(() => number.element().scrollWidth - number.element().clientWidth).toBe(0);
});

test('rows stay in their place when those above them grow, such as by a picture', async () => {
  show(<DynamicTable columns={columns} dataSource={rowsOf(500)} density="auto" />);
  const row = (key: number) => document.querySelector(`[data-row-key="${key}"]`)!;
  await expect.poll(() => row(3)).toBeTruthy();
  const list = document.querySelector('.yqt-grid')!;
  // 8000 / 40 = 200, so row 200 is at the top and row 202 in view.
  list.scrollTop = 8000;
  await expect.element(page.getByRole('cell', { name: '订单 202', exact: true })).toBeInViewport();
  const { top } = row(202).getBoundingClientRect();
  // Row 196 lies just above the view but is still drawn, so it can grow there.
  row(196).querySelector('td')!.style.height = '300px';
  // It grows from 40 to 300 px, and the list scrolls on by these 260 px to make up for it: 8000 +
  // 260 = 8260.
  await expect.poll(() => list.scrollTop).toBe(8260);
  expect(row(202).getBoundingClientRect().top).toBeCloseTo(top, 0);
});

test('a row opens by click and by key, but not by its own buttons, which run once at a time', async () => {
  const onRowClick = vi.fn();
  let finish = () => {};
  // Stays pending until the test calls `finish`, so that the second click of the double click
  // comes while the first run is under way.
  const run = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
  const actions = [
    { key: 'run', label: '运行', onClick: run },
    { key: 'secret', label: '机密', permission: 'f_secret' },
  ];
  show(<DynamicTable columns={columns} dataSource={rowsOf(3)} actions={actions} onRowClick={onRowClick} />);
  const button = page.getByRole('button', { name: '运行' }).nth(1);
  await button.dblClick();
  expect(run).toHaveBeenCalledOnce();
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  finish();
  await expect.element(button).not.toHaveAttribute('aria-busy');
  // Neither click on the button has reached the row.
  expect(onRowClick).not.toHaveBeenCalled();
  // The action asks for a permission that is not granted here, so it is not drawn at all.
  await expect.element(page.getByText('机密')).not.toBeInTheDocument();
  // The click opens row 1 and leaves the focus in it; the arrow leads to row 2, which Enter opens.
  await page.getByRole('cell', { name: '订单 1' }).click();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(onRowClick.mock.calls.map(([row]) => row.id)).toEqual([1, 2]);
});

test('merged cells stay whole while their rows come and go, and only some rows can be chosen', async () => {
  const size = 500;
  const merged: typeof columns = [
    {
      key: 'group',
      title: '单据',
      width: 100,
      render: (_value, { id }) => `单据 ${Math.floor(id / size)}`,
      // Rows 0, 500 and 1000 carry a cell over 500 rows. The others answer 0, as their place is
      // covered by it.
      onCell: ({ id }) => ({ rowSpan: id % size ? 0 : size }),
    },
    { key: 'name', title: '名称', dataIndex: 'name', width: 200 },
  ];
  const onChange = vi.fn();
  // Only the first row of each merged block can be chosen: 0, 500 and 1000.
  const rowSelection = { selectedRows: [], onChange, isSelectable: ({ id }: Row) => id % size === 0 };
  show(<DynamicTable columns={merged} dataSource={rowsOf(1500)} rowSelection={rowSelection} />);
  await expect.element(page.getByRole('cell', { name: '单据 0' })).toBeVisible();
  expect(page.getByRole('checkbox', { name: '选择' }).elements().length).toBe(1);
  const list = document.querySelector('.yqt-grid')!;
  // Shows rows around 700, in the middle of the second block. Row 500, which owns the merged cell,
  // is not drawn, so the cell must be made for the drawn part.
  list.scrollTop = 40 * 700;
  await expect.element(page.getByRole('cell', { name: '订单 705', exact: true })).toBeVisible();
  const text = page.getByText('单据 1', { exact: true }).element();
  const header = document.querySelector('.yqt-grid thead')!;
  expect(text.getBoundingClientRect().top).toBeCloseTo(header.getBoundingClientRect().bottom, 0); // in view, not in the middle of 500 rows
  expect(drawn().length).toBeLessThan(50);
  const left = (name: string) => page.getByRole('cell', { name, exact: true }).element().getBoundingClientRect().left;
  // Without the merged cell to cover its place, a row's name would slip to the left.
  expect(left('订单 705')).toBe(left('订单 700'));
  // Takes the rows that can be chosen, also those that are not drawn, and skips the others.
  await page.getByRole('checkbox', { name: '全选' }).click();
  expect(onChange.mock.lastCall?.[0].map(({ id }: Row) => id)).toEqual([0, 500, 1000]);
});
