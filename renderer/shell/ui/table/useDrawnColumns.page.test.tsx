/*
 * Draws a real table of 8 rows and 120 columns in the browser and checks that cells far out of
 * view are left out without harm to layout, copying, searching or the keyboard. Each cell's text
 * names its row and column, which is how the helpers find it. Drawing follows scrolling with a
 * delay, so the tests poll before they read positions.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../testUi';
import type { DynamicColumn } from './columns';
import { DynamicTable } from './DynamicTable';

interface Row {
  id: number;
}

const rows: Row[] = Array.from({ length: 8 }, (_, id) => ({ id }));
const column = (place: number, more?: Partial<DynamicColumn<Row>>): DynamicColumn<Row> => ({
  key: `c${place}`,
  title: `列 ${place}`,
  width: 100,
  render: (_value, { id }) => `${id}/${place}`,
  ...more,
});
/**
 * More than `MANY_COLUMNS`, as otherwise each column would be drawn and the tests would show
 * nothing.
 */
const columns = Array.from({ length: 120 }, (_, place) => column(place));

const grid = () => document.querySelector('.yqt-grid')!;
const cells = () => [...grid().querySelectorAll('tbody td')];
// By their roles the browser would look through all of them for each.
const cell = (text: string) => cells().find(({ textContent }) => textContent === text)!;
const heading = (place: number) => grid().querySelector<HTMLElement>(`th[title="列 ${place}"]`)!;
const left = (element: Element) => Math.round(element.getBoundingClientRect().left);
/**
 * Columns are 100 px wide, so place 60 is at 6000 px. The wait looks at the last row because rows
 * 1 and 3 have no cell of their own at place 60 in the merged table.
 */
const scrollTo = async (place: number) => {
  grid().scrollLeft = 100 * place;
  await expect.poll(() => cell(`7/${place}`)).toBeTruthy();
};

test('of 120 columns a table has the cells of those in view, below their headings, also where cells are fixed or merged', async () => {
  const isGroup = ({ id }: Row) => id === 3;
  const merged = columns.map((one, place) => ({
    ...one,
    // Row 3 is one cell across 120 columns. At place 60 the cell of row 0 also covers row 1, so
    // `1/61` would slip to the left if the covered place weren't counted.
    onCell: (row: Row) => {
      if (isGroup(row)) return { colSpan: place === 0 ? 120 : 0 };
      return place === 60 && row.id < 2 ? { rowSpan: row.id === 0 ? 2 : 0 } : {};
    },
  }));
  const fixed = column(-1, { fixed: 'left', width: 80 });
  show(<DynamicTable columns={[fixed, ...merged]} dataSource={rows} />);
  await expect.poll(() => cell('0/0')).toBeTruthy();
  expect(heading(119)).toBeTruthy();
  // With a view of 1280 px about 25 columns per row are near enough to be drawn, far below this
  // limit.
  expect(cells().length).toBeLessThan(8 * 50);
  await scrollTo(60);
  expect(left(cell('0/-1'))).toBe(0);
  for (const id of [0, 2, 7]) expect(left(cell(`${id}/60`))).toBe(left(heading(60)));
  expect(left(cell('1/61'))).toBe(left(heading(61)));
  expect(cell('3/0')).toBeTruthy(); // it covers the columns in view
});

test('who copies or searches finds the columns out of view', async () => {
  let copied = '';
  // The event reaches the window after the document, where the hook listens, so the selection is
  // read once the missing cells have been drawn.
  window.addEventListener('copy', () => (copied = String(getSelection())), { once: true });
  show(<DynamicTable columns={columns} dataSource={rows} />);
  await expect.poll(() => cell('4/2')).toBeTruthy();
  const selection = getSelection()!;
  selection.setPosition(cell('4/2').firstChild, 0);
  // Column 2 is now far out of view, but its cell must stay: the selection is anchored in its text
  // and would be lost with it.
  await scrollTo(90);
  selection.extend(cell('4/90').firstChild!, 4);
  await userEvent.keyboard('{Control>}c{/Control}');
  expect(copied.split(/\s+/)).toEqual(Array.from({ length: 89 }, (_, place) => `4/${place + 2}`));
  await expect.poll(() => cells().length).toBeLessThan(8 * 50);
  await userEvent.keyboard('{Control>}f{/Control}');
  await expect.poll(() => cells().length).toBe(8 * 120);
});

test('the keys lead to controls in columns out of view', async () => {
  const button = { render: (_value: unknown, { id }: Row) => <button type="button">{`打开 ${id}`}</button> };
  // The remainder is 0 at places 0 and 100, so two buttons per row are left, the second far
  // outside the first view.
  const withButtons = columns.map((one, place) => (place % 100 ? one : { ...one, ...button }));
  show(<DynamicTable columns={withButtons} dataSource={rows} />);
  await page.getByRole('button', { name: '打开 5' }).first().click();
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: '打开 5' }).nth(1)).toHaveFocus();
  await expect.element(heading(100)).toBeInViewport();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(page.getByRole('button', { name: '打开 7' }).nth(1)).toHaveFocus();
});
