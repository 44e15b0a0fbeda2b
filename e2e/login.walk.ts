/*
 * Follows a login through its whole life: the first one on a new client, the restart that keeps
 * it, the change of user in a browser with several tabs, and what is left on the disk afterwards.
 * The walks use the windows as a user would, and read the browser's own files where the screen
 * can't tell.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

walk('a new user adds the server, logs in, is still there after a restart, and quits', async ({ client, server }) => {
  await client.start();
  const login = await client.window('login', '/login');
  await login.getByText('尚未配置服务器').click();
  await button(login, '添加').click();
  await login.getByLabel('名称').fill('云岭智造');
  await login.getByLabel('地址').fill(`${server.url}/`);
  await button(login, '保存').click();
  await button(login, '测试连接').click();
  await login.getByText('连接正常').waitFor();
  await button(login, '返回').click();

  await login.getByPlaceholder('用户名').fill('demo');
  await login.getByRole('checkbox', { name: '保持登录' }).check();
  await login.getByPlaceholder('密码').fill('movara');
  await button(login, '登录').click();
  await login.getByText('用户名或密码错误').waitFor();
  // Typed keys go to whatever has the focus. This works only if the failed login leaves the
  // password field focused with its text selected.
  await login.keyboard.type('movara2026'); // in place of the wrong one
  await login.keyboard.press('Enter');
  await (await client.window('main')).getByText('林清').waitFor();
  await expect.poll(() => login.isClosed()).toBe(true);

  await client.restart();
  const main = await client.window('main');
  await main.getByText('林清').waitFor();
  // With void the promise is not handed back: the page goes away with the client, and waiting for
  // an answer from it could fail.
  await main.evaluate(() => void window.DesktopBridge?.window.quit());
  await client.ended();
  // Nobody finds there by name what somebody else has opened.
  const history = readFileSync(join(client.userDataDir, 'browser', 'Default', 'History'));
  // Read only after the client has ended, when the browser has no more to write.
  expect(history.includes('http://')).toBe(false);
});

walk('every tab of a browser belongs to whoever logged in there last', async ({ server, openBrowser }) => {
  const other = await openBrowser();
  // A tab of the same context shares its storage with the first one, which is why a login here
  // counts there too.
  const tab = await other.context().newPage(); // in front; those behind it draw once in a second
  const logIn = async (username: string) => {
    await tab.getByPlaceholder('用户名或手机号').fill(username);
    await tab.getByPlaceholder('密码').fill('movara2026');
    await button(tab, '登录').click();
  };
  const user = (page: Page, name: string) => page.getByRole('button', { name });
  await tab.goto(`${server.url}/#/messages`);
  await logIn('demo');
  await user(tab, '林清').waitFor();
  await other.goto(`${server.url}/#/client_settings`);
  await user(other, '林清').waitFor();
  await user(tab, '林清').click();
  await tab.getByRole('menuitem', { name: '退出登录' }).click();
  await logIn('chenhao');
  // Nobody reloads this tab: it has to notice the new user by itself.
  await user(other, '陈浩').waitFor();
});

walk('no answer of the server stays on this machine, however the client ends', async ({ client, server }) => {
  const main = await client.logIn(server);
  const cache = join(client.userDataDir, 'browser', 'Default', 'Cache', 'Cache_Data');
  const kept = (path: string) =>
    readdirSync(cache, { withFileTypes: true }).filter(
      (entry) => entry.isFile() && readFileSync(join(cache, entry.name)).includes(path),
    ).length;
  await main.getByRole('button', { name: '林清' }).waitFor();
  // Proves first that the cache is written and that this is its folder. Otherwise the zero at the
  // end would also come from looking in the wrong place.
  await expect.poll(() => kept('localhost/assets/')).toBeGreaterThan(0);
  // Killed, not closed, so that nothing can depend on an orderly end.
  await client.kill();
  await expect.poll(() => kept('localhost/server/')).toBe(0);
});
