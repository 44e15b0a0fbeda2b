/*
 * Tests the preview and the viewer in a real browser against a fake server. The handlers control
 * when an answer arrives, and some hold it back until the test releases it, so that late answers
 * and cached rows can be told apart by the text in the cells. What was asked is checked in the
 * recorded calls, what the user sees in the page.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { untilIdle } from '../../../../e2e/kit/quiet';
import type { DataAssetTable } from '../../../contracts/data';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { SheetPreview } from './SheetPreview';
import SheetViewer from './SheetViewer';

interface Asked {
  data_sheet: number;
  preview_rows: number;
  runtime_params: { name: string; value: string }[];
  rid?: string;
}

const PREVIEW = 'POST /api/yqt/datasheet/preview/';

const sheet = (id: number, more: Partial<DataAssetTable> = {}): DataAssetTable => ({
  id,
  name: `表 ${id}`,
  type: 1,
  columns: [{ o_name: 'a', name: '值', data_type: 3, valid: true }],
  ...more,
});
const region = { key: '0', name: '大区', value_type: 1 as const, default: '', note: '' };

const asked = (calls: { body: unknown }[]) => calls.map(({ body }) => body as Asked);
const cell = (text: string) => page.getByRole('cell', { name: text, exact: true });

test('whoever steps through ten sheets asks once, and sees the rows of the last one', async () => {
  const calls = fakeServer({
    [PREVIEW]: ({ body }) => ({ columns: ['值'], data: [[`行 ${(body as Asked).data_sheet}`]] }),
  });
  // Set while `Page` renders, so the test can change the sheet from outside without any control on
  // the page.
  let open!: (id: number) => void;
  function Page() {
    const [id, setId] = useState(1);
    open = setId;
    return <SheetPreview sheet={sheet(id)} />;
  }
  show(<Page />);
  await expect.element(page.getByText('值')).toBeVisible();
  // Nine changes without a wait in between; only the last sheet may lead to a request.
  for (let id = 2; id <= 10; id++) open(id);
  await expect.element(cell('行 10')).toBeVisible();
  const stepped = asked(calls).filter(({ data_sheet }) => data_sheet > 1); // a slow machine shows the first for long
  expect(stepped.map(({ data_sheet }) => data_sheet)).toEqual([10]);
});

test('of two values that were applied quickly the later one counts, however slow the server is', async () => {
  let answerFirst!: () => void;
  const calls = fakeServer({
    async [PREVIEW]({ body }) {
      // Without a value the parameter is missing from the request, so the first answer is the one
      // for 全部.
      const value = (body as Asked).runtime_params[0]?.value ?? '全部';
      // The answer for 华东 is held back until `answerFirst` is called, when the one for 华南 is
      // already on the page.
      if (value === '华东') await new Promise<void>((resolve) => (answerFirst = resolve));
      return { columns: ['值'], data: [[`${value}的行`]] };
    },
  });
  show(<SheetPreview sheet={sheet(21, { params: [region] })} />);
  await expect.element(cell('全部的行')).toBeVisible();
  // Ant Design puts a space between two Chinese characters on a button, so the pattern allows for
  // one.
  const apply = page.getByRole('button', { name: /应\s?用/ });
  for (const value of ['华东', '华南']) {
    await page.getByRole('textbox', { name: '大区' }).fill(value);
    await apply.click();
  }
  await expect.element(cell('华南的行')).toBeVisible();
  answerFirst();
  // Gives the late answer time to do harm; without the wait the last check could pass before it
  // arrived.
  await untilIdle();
  await expect.element(cell('华南的行')).toBeVisible();
  // The request on opening carries no `rid`, each applied one has 32 characters.
  expect(asked(calls).map(({ rid }) => rid?.length)).toEqual([undefined, 32, 32]);
});

test('a sheet that was seen shows at once, and the fresh rows leave page and order alone', async () => {
  let answer: (() => void) | undefined;
  let turn = 0;
  fakeServer({
    async [PREVIEW]() {
      turn += 1;
      // Keeps this request's own number, as `turn` may have grown before a held answer is
      // released.
      const own = turn;
      // The first answer comes at once, each later one waits for `answer`.
      if (own > 1) await new Promise<void>((resolve) => (answer = resolve));
      return { columns: ['值'], data: Array.from({ length: 45 }, (_, row) => [`${own}-${row + 1}`]), total_count: 90 };
    },
  });
  let open!: (isOpen: boolean) => void;
  function Page() {
    const [isOpen, setOpen] = useState(true);
    open = setOpen;
    return isOpen && <SheetPreview sheet={sheet(31)} />;
  }
  show(<Page />);
  await expect.element(cell('1-1')).toBeVisible();
  open(false);
  await expect.element(cell('1-1')).not.toBeInTheDocument();
  open(true);
  // The second answer is still held back, so this row can only come from the first.
  await expect.element(cell('1-1')).toBeVisible();
  const header = page.getByRole('columnheader', { name: '值' });
  await header.getByRole('button').first().click();
  // The second click turns the order round: row 45 comes first, and row 5 moves to the third page.
  await header.getByRole('button').first().click();
  await expect.element(cell('1-45')).toBeVisible();
  await page.getByRole('listitem', { name: '3' }).click();
  await expect.element(cell('1-5')).toBeVisible();
  answer?.();
  // Had only the page or only the order been lost, row 5 would now be out of view.
  await expect.element(cell('2-5')).toBeVisible();
});

test('a required parameter without a value is named, and nothing is asked for', async () => {
  const calls = fakeServer({ [PREVIEW]: () => ({ columns: ['值'], data: [['x']] }) });
  show(<SheetPreview sheet={sheet(41, { params: [{ ...region, required: true }] })} />);
  await page.getByRole('button', { name: /应\s?用/ }).click();
  await expect.element(page.getByText('请填写参数：大区')).toBeVisible();
  // The handler would have answered, so an empty record shows that neither opening nor applying
  // sent a request.
  expect(calls).toHaveLength(0);
});

test('a viewer whose sheet could not be read says so and tries again', async () => {
  let turn = 0;
  fakeServer({
    'GET /api/yqt/datasheet/51/'() {
      turn += 1;
      // Only the first read fails, so the retry leads to the sheet and then to its rows.
      if (turn === 1) throw new Error('lost');
      return sheet(51);
    },
    [PREVIEW]: () => ({ columns: ['值'], data: [['x']] }),
  });
  show(<SheetViewer id={51} />);
  await page.getByRole('button', { name: /重\s?试/ }).click();
  await expect.element(cell('x')).toBeVisible();
});
