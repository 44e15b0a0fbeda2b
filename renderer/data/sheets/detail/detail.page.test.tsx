import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DataAssetTable, DatasheetColumn } from '../../../contracts/data';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { DataFields } from './DataFields';

const column = (name: string): DatasheetColumn => ({ o_name: name, name, data_type: 3, valid: true });
const sheet: DataAssetTable = { id: 7, name: '订单', type: 1, columns: ['a', 'b', 'c'].map(column) };

function Page() {
  const [shown, setShown] = useState(sheet);
  return <DataFields sheet={shown} canEdit onSaved={(change) => setShown((before) => ({ ...before, ...change }))} />;
}

async function rename(from: string, to: string): Promise<void> {
  await page.getByRole('button', { name: `修改名称：${from}` }).click();
  await userEvent.keyboard(`${to}{Enter}`);
}
const names = (body: unknown) => (body as DataAssetTable).columns.map(({ name }) => name);

test('quick edits are saved one after the other, and the last save holds them all', async () => {
  const answers: (() => void)[] = [];
  const calls = fakeServer({
    'PATCH /api/yqt/datasheet/7/': () => new Promise<void>((resolve) => answers.push(resolve)),
  });
  show(<Page />);
  for (const name of ['a', 'b', 'c']) await rename(name, name.toUpperCase());
  await rename('A', ' ');
  expect(calls).toHaveLength(1);
  answers[0]?.();
  await expect.poll(() => calls.length).toBe(2);
  answers[1]?.();
  expect(calls.map(({ body }) => names(body))).toEqual([
    ['A', 'b', 'c'],
    ['A', 'B', 'C'],
  ]);
  await expect.element(page.getByRole('button', { name: '修改名称：A' })).toBeInTheDocument();
});

test('after a refusal the names of the last accepted save are back', async () => {
  let turn = 0;
  fakeServer({
    'PATCH /api/yqt/datasheet/7/'() {
      turn += 1;
      if (turn > 1) throw new Error('没有权限');
    },
  });
  show(<Page />);
  await rename('a', 'A');
  await expect.poll(() => turn).toBe(1);
  await rename('b', 'B');
  await expect.element(page.getByRole('button', { name: '修改名称：b' })).toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: '修改名称：A' })).toBeInTheDocument();
});
