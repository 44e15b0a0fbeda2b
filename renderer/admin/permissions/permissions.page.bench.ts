/*
 * Measures how long the main thread is blocked while the permission page holds 20,000 data sheets.
 * Each figure opens the page anew against a fake server and then hands one action to longestTask,
 * so loading and the first render stay outside the measurement.
 */
import { createElement } from 'react';
import { page } from 'vitest/browser';
import { figure, longestTask } from '../../../e2e/kit/bench';
import { refreshPermissionSummary } from '../../shell/core/permissionSummary';
import { fakeServer, show } from '../../shell/ui/testUi';
import PermissionManagement from './index';

const FOLDERS = 200;
const subs = Array.from({ length: FOLDERS }, (_, folder) => ({
  id: folder + 1,
  name: `文件夹 ${folder}`,
  datasheets: Array.from({ length: 100 }, (_, sheet) => ({ id: folder * 100 + sheet, name: `表 ${folder}-${sheet}` })),
}));

/**
 * The PUT is never answered, so the measured click ends with its spinner and no save result is
 * rendered.
 */
async function openPage(): Promise<void> {
  fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['m_permission', 'f_permission_edit'] }),
    'GET /api/yqt/permissions/catalog/': () => ({ categories: [] }),
    'GET /api/yqt/department/full_tree/': () => [{ id: 1, name: '销售部' }],
    'GET /api/yqt/data_asset/my_tree/': () => ({ id: 1, name: 'root', subs }),
    'GET /api/yqt/permissions/explicit/': () => ({ revision: 1, permissions: [] }),
    'PUT /api/yqt/permissions/explicit/batch/': () => new Promise(() => {}),
  });
  await refreshPermissionSummary();
  show(createElement(PermissionManagement));
  await page.getByText('销售部').click();
  // A trial click changes nothing; it waits until the folder row can be clicked, and the pause
  // after it gives remaining work time to end.
  await page.getByText('文件夹 3', { exact: true }).click({ trial: true });
  await new Promise((resolve) => setTimeout(resolve, 500));
}

const frame = () => new Promise(requestAnimationFrame);
const list = () => document.querySelector('.yqt-tree-table .yqt-grid')!;
async function openFolders(): Promise<void> {
  for (let top = 0; top < 60_000; top += 800) {
    // The query yields a fixed list, so folders that appear through these clicks or the scrolling
    // are found on a later one of the 75 passes.
    for (const folder of document.querySelectorAll<HTMLElement>('.yqt-tree-switch[aria-expanded="false"]')) {
      folder.click();
      await frame();
    }
    list().scrollTop = top;
    await frame();
  }
}

const steps: [string, () => unknown][] = [
  ['folders open one after the other, while it scrolls', openFolders],
  ['a click shows its spinner', () => document.querySelector<HTMLElement>('button.yqt-permission-icon')?.click()],
];
for (const [name, act] of steps) {
  figure(`20,000 data sheets: ${name}`, {
    async measure() {
      await openPage();
      return longestTask(act);
    },
    goal: 'no task above 50 ms',
  });
}
