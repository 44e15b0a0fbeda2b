/*
 * Works the knowledge page in a browser against a fake server: it ticks a folder and a base, moves
 * both into another folder, and compares the requests that were sent.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { fakeServer, show } from '../../shell/ui/testUi';
import UserKnowledge from './UserKnowledge';

test('folders and knowledge bases that are chosen together move together', async () => {
  const folder = (id: number, name: string, children: object[] = []) => ({ type: 'folder', id, name, children });
  // The folder 旧资料 and the base 报价 share the id 1, so only the path of a request tells which of
  // them is meant.
  const tree = [folder(1, '旧资料', [{ id: 7, name: '手册' }]), { id: 1, name: '报价' }, folder(3, '归档')];
  const calls = fakeServer({
    'GET /api/agents/knowledge-bases/tree/': () => tree,
    'POST /api/agents/knowledge-base-folders/move/': () => undefined,
    'POST /api/agents/knowledge-bases/move/': () => undefined,
  });
  show(<UserKnowledge />);
  await page.getByRole('button', { name: '批量管理' }).click();
  for (const name of ['旧资料', '报价']) {
    await page.getByRole('treeitem', { name }).getByRole('checkbox').click();
  }
  await page.getByRole('button', { name: '移动到' }).click();
  const dialog = page.getByRole('dialog', { name: '移动到' });
  await dialog.getByText('归档').click();
  // antd puts a space between the two characters of such a button, so the name allows for one.
  await dialog.getByRole('button', { name: /确\s?定/ }).click();
  await expect.element(page.getByText('移动成功')).toBeVisible();
  expect(calls.filter(({ method }) => method === 'POST').map(({ path, body }) => [path, body])).toEqual([
    ['/api/agents/knowledge-base-folders/move/', { ids: [1], parent: 3 }],
    ['/api/agents/knowledge-bases/move/', { ids: [1], folder: 3 }],
  ]);
});
