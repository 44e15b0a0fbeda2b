/*
 * Drives the field table and the workbook dialog in a real browser page against a fake server.
 * Each server handler works on variables of its test, so a test can hold back answers, refuse a
 * write or change the file's columns between two uploads. The tests find elements by their visible
 * Chinese texts and therefore depend on that language being shown.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type DataAssetTable, type DatasheetColumn, SHEET } from '../../../contracts/data';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { DataFields } from './DataFields';
import { NewWorkbook } from './NewWorkbook';

/**
 * Original and shown name start out equal, so a test can tell later which of the two has changed.
 */
const column = (name: string): DatasheetColumn => ({ o_name: name, name, data_type: 3, axis_type: 1, valid: true });
const sheet: DataAssetTable = { id: 7, name: '订单', type: 1, columns: ['a', 'b', 'c'].map(column) };

/**
 * Plays the owner of the panel: it merges each accepted change into its sheet and passes the
 * result back, as onSaved requires.
 */
function Page() {
  const [shown, setShown] = useState(sheet);
  return <DataFields sheet={shown} canEdit onSaved={(change) => setShown((before) => ({ ...before, ...change }))} />;
}

/**
 * The keys go to whatever has the focus, so this relies on the name field taking it with the old
 * text selected.
 */
async function rename(from: string, to: string): Promise<void> {
  await page.getByRole('button', { name: `修改名称：${from}` }).click();
  await userEvent.keyboard(`${to}{Enter}`);
}
const names = ({ columns }: Pick<DataAssetTable, 'columns'>) => columns.map(({ name }) => name);

test('quick edits are saved one after the other, beside what a colleague has named meanwhile', async () => {
  // The server already calls the third column C, while the page still starts with c.
  let stored = { ...sheet, columns: sheet.columns.map((one) => (one.o_name === 'c' ? { ...one, name: 'C' } : one)) };
  const answers: (() => void)[] = [];
  const saved: string[][] = [];
  fakeServer({
    'GET /api/yqt/datasheet/7/': () => stored,
    // Each write waits until the test calls its entry in answers, which makes the number of writes
    // under way visible.
    async 'PATCH /api/yqt/datasheet/7/'({ body }) {
      await new Promise<void>((resolve) => answers.push(resolve));
      stored = { ...stored, ...(body as Partial<DataAssetTable>) };
      saved.push(names(stored));
    },
  });
  show(<Page />);
  for (const name of ['a', 'b']) await rename(name, name.toUpperCase());
  // A blank name must not be sent: only two writes are expected below, and the column stays A.
  await rename('A', ' ');
  await expect.poll(() => answers.length).toBe(1);
  answers[0]?.();
  // The second write shows up after the first has been answered.
  await expect.poll(() => answers.length).toBe(2);
  answers[1]?.();
  // C appears in both saves although the page knew c, so each write was built on the server's
  // columns and not on the page's.
  await expect
    .poll(() => saved)
    .toEqual([
      ['A', 'b', 'C'],
      ['A', 'B', 'C'],
    ]);
  for (const name of ['A', 'B', 'C']) {
    await expect.element(page.getByRole('button', { name: `修改名称：${name}` })).toBeInTheDocument();
  }
});

test('what the server refuses goes back, and what it has accepted stays', async () => {
  let stored = sheet;
  let turn = 0;
  fakeServer({
    'GET /api/yqt/datasheet/7/': () => stored,
    'PATCH /api/yqt/datasheet/7/'({ body }) {
      turn += 1;
      // The first write is accepted and the second refused, so b has to return while A stays.
      if (turn > 1) throw new Error('没有权限');
      stored = { ...stored, ...(body as Partial<DataAssetTable>) };
    },
  });
  show(<Page />);
  await rename('a', 'A');
  await expect.poll(() => turn).toBe(1);
  await rename('b', 'B');
  await expect.element(page.getByRole('button', { name: '修改名称：b' })).toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: '修改名称：A' })).toBeInTheDocument();
});

// Of the five values, '1,250.00' and '￥80' count as numbers and the empty one is passed over. That
// leaves '007' and '待定', hence 2, with '007' as the example.
test('whoever declares a column as numbers hears how many of its values are none', async () => {
  let stored = sheet;
  fakeServer({
    'GET /api/yqt/datasheet/7/': () => stored,
    'PATCH /api/yqt/datasheet/7/'({ body }) {
      stored = { ...stored, ...(body as Partial<DataAssetTable>) };
    },
    'POST /api/yqt/datasheet/preview/': () => ({
      columns: ['a', 'b', 'c'],
      data: ['1,250.00', '￥80', '', '007', '待定'].map((amount) => ['x', amount, 'y']),
    }),
  });
  show(<Page />);
  await page.getByRole('button', { name: '修改类型：b' }).click();
  await page.getByTitle('数字').click();
  await expect.element(page.getByText('“b”的前 5 行中有 2 个值不是数字，如“007”，不计入合计')).toBeInTheDocument();
});

test('rows of a new workbook neither miss their column nor come twice unnoticed', async () => {
  // Read at each preview request, so changing it later gives the second upload other headers.
  let columns = ['a', 'B'];
  fakeServer({
    'POST /api/yqt/datasheet/upload/': () => ({ file: 2, filename: '四月.xlsx', sheet_names: ['x', 'y'] }),
    'POST /api/yqt/datasheet/preview/': () => ({ columns, data: [['1', '2']] }),
  });
  const source_config = { type: 'excel', file: 1, filename: '四月.xlsx', sheet_name: 'x', header: 1 } as const;
  // With update_type 3 rows are added to the old ones, which is what makes the warning about a
  // file of the same name apply.
  const appended = { ...sheet, type: SHEET.workbook, update_type: 3, source_config };
  show(
    <NewWorkbook sheet={{ ...appended, columns: [column('a'), { ...column('b'), name: 'B' }] }} onUpdated={() => {}} />,
  );
  // The file input itself is hidden, so the test waits for its button and then fills the input
  // directly.
  const upload = async () => {
    await expect.element(page.getByRole('button', { name: '上传新文件' })).toBeVisible();
    await userEvent.upload(document.querySelector('input[type=file]')!, new File(['x'], '四月.xlsx'));
  };
  await upload();
  // The pattern allows for the space that antd puts between two Chinese characters on a button.
  const update = page.getByRole('button', { name: /^更\s?新$/ });
  // The file says 'B', which is the shown name of column b, so the update is blocked until the
  // header is 'b'.
  await expect.element(page.getByText('请在文件中把标题改为“b”', { exact: false })).toBeVisible();
  await expect.element(update).toBeDisabled();
  await page.getByRole('button', { name: /取\s?消/ }).click();
  columns = ['a', 'b'];
  await upload();
  await expect.element(update).toBeEnabled();
  // Same file name and same worksheet 'x' as last time: a warning, yet the button is enabled.
  // Choosing 'y' makes it another source and the warning goes.
  const warning = page.getByText('上次更新的文件也叫“四月.xlsx”', { exact: false });
  await expect.element(warning).toBeVisible();
  await page.getByRole('combobox', { name: '工作表' }).click();
  await page.getByTitle('y', { exact: true }).click();
  await expect.element(warning).not.toBeInTheDocument();
});
