import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { createAdHocPage } from '../workspace/pages';
import { normalizeAdHocSetting } from '../workspace/setting';
import AdHocDesignerPage from './AdHocDesigner';

const pageOf = (name: string) => ({ ...createAdHocPage('component'), id: name[0]!, name });
const record = (...names: string[]) => ({
  ...{ id: 7, name: '销售分析', type: 1 },
  setting: normalizeAdHocSetting({ workspace: { activePageId: 'a', pages: names.map(pageOf) } }),
});

test('work that was joined with that of a colleague is known from then on, also when it cannot be read again', async () => {
  let stored = record('a', 'b');
  let isDown = false;
  const writes: string[][] = [];
  fakeServer({
    'GET /api/yqt/report/7/': () => {
      if (isDown) throw new Error('down');
      return stored;
    },
    'PATCH /api/yqt/report/7/': ({ body }) => {
      stored = { ...stored, ...(body as object) };
      writes.push(stored.setting.workspace.pages.map(({ name }) => name));
      isDown = writes.length === 1;
    },
  });
  show(<AdHocDesignerPage />, { at: '/?id=7' });
  const rename = async (from: string, to: string) => {
    await page.getByRole('tab', { name: from }).click({ button: 'right' });
    await page.getByRole('menuitem', { name: '重命名' }).click();
    await userEvent.keyboard(`${to}{Enter}`);
    await expect.element(page.getByRole('tab', { name: to })).toBeVisible();
  };
  const save = () => page.getByRole('button', { name: '保存' }).click();
  await rename('a', 'a1');
  stored = record('a', 'b2');
  await save();
  await expect.element(page.getByRole('tab', { name: 'b2' })).toBeVisible();
  isDown = false;
  await rename('a1', 'a3');
  await save();
  await vi.waitFor(() =>
    expect(writes).toEqual([
      ['a1', 'b2'],
      ['a3', 'b2'],
    ]),
  );
});
