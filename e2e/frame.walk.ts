/*
 * Two browser walks around the frame of the main window. The first changes files on the disk,
 * under the client's own data folder, and expects the tree in the sidebar to follow without a
 * reload; it also opens two files and sets an alias. The second follows the count of unread
 * messages and an address that leads nowhere.
 */
import { copyFileSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

walk('the sidebar follows the folders on the disk, and a file opens from there', async ({ client, server }) => {
  const main = await client.logIn(server);
  const space = join(client.userDataDir, 'local-space');
  const tree = main.getByRole('region', { name: '本地空间' });
  mkdirSync(join(space, '报表', '三月'), { recursive: true });
  writeFileSync(join(space, '报表', '三月', '销售.csv'), 'a,b');
  // From the outside in: a folder's name can be clicked only when the one above it is open.
  for (const name of ['本地空间', '报表', '三月'])
    await tree.getByRole('tree').getByText(name, { exact: true }).click();
  await tree.getByText('销售.csv').waitFor();

  writeFileSync(join(space, '报表', '说明.md'), '# 季度说明');
  await tree.getByText('说明.md').waitFor();
  // The tree has just taken in a new file, and the folder that was open must still be open.
  expect(await tree.getByText('销售.csv').isVisible()).toBe(true);
  await tree.getByText('说明.md').click();
  await main.getByText('# 季度说明').waitFor();
  // Closes the preview, so that the tree can be used again.
  await main.keyboard.press('Escape');
  copyFileSync('renderer/agent/views/files/samples/report.xlsx', join(space, '报表', '回款.xlsx'));
  await tree.getByText('回款.xlsx').click();
  await main.getByText('三季度回款汇总').waitFor();
  await main.keyboard.press('Escape');
  rmSync(join(space, '报表', '三月'), { recursive: true });
  await tree.getByText('销售.csv').waitFor({ state: 'detached' });

  // The name occurs more than once in the region, and the last one is the entry in the tree. The
  // pointer has to be over it before its menu button is used.
  await tree.getByText('本地空间').last().hover();
  await tree.getByRole('button', { name: '更多' }).click();
  await main.getByRole('menuitem', { name: '设置本地空间别名' }).click();
  // An alias of one space must count as empty, so the tree falls back to the folder's own name.
  await main.getByPlaceholder('别名可以为空').fill(' ');
  // Ant Design puts a space between the two characters of such a button, hence the optional one in
  // the pattern.
  await main.getByRole('button', { name: /^保\s?存$/ }).click(); // a card of the agent page speaks of saving too
  await tree.getByText('local-space').waitFor();
  expect(await tree.getByText('说明.md').isVisible()).toBe(true);
});

walk('messages are read from the sidebar, and an address without a page says so', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('button', { name: '消息', exact: true }).click();
  await main.getByText('38条').waitFor();
  await main.getByRole('button', { name: '查看' }).first().click();
  await main.getByRole('dialog').waitFor();
  await main.getByText('37条').waitFor();
  await main.keyboard.press('Escape');
  // Reading one message takes the count from 38 to 37, in the list and in the sidebar alike. The
  // badge may follow later, so it is polled.
  await expect.poll(() => main.getByRole('button', { name: '消息', exact: true }).textContent()).toBe('37');
  await main.evaluate(() => {
    location.hash = '#/workspace/nothing';
  });
  await main.getByText('页面不存在', { exact: true }).waitFor();
  await button(main, '返回首页').click();
  await expect.poll(() => main.url()).toMatch(/#\/workspace\/agent$/);
});
