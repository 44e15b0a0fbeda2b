/*
 * Follows a user through the windows of the client: login, choice of organisation, change of
 * server, settings, loss of the connection and an authorisation in a popup. Most walks start the
 * client themselves instead of using the ready login, because the login window is part of what
 * they check. Windows are fetched by kind after the step that opens them, and an earlier handle
 * goes stale after a restart. Results are read from the page, its storage and the calls the server
 * recorded.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { createSampleServer } from '../sample-server/server';
import { buildWhatChanged } from '../scripts/lib/build.mjs';
import { startSampleServer } from '../scripts/lib/client.mjs';
import { walk } from './kit/walk';

/**
 * Fills in the form and presses the button without waiting for an outcome, since that may be an
 * error, a choice of organisation or the main window. Callers wait for the one they expect.
 */
async function logIn(page: Page, username: string, { remember = false } = {}): Promise<void> {
  await page.getByPlaceholder('用户名').fill(username);
  await page.getByPlaceholder('密码').fill('movara2026');
  if (remember) await page.getByRole('checkbox', { name: '保持登录' }).check();
  await page.getByRole('button', { name: '登录' }).click();
}

/** What the document root says about the chosen appearance. */
const appearance = (page: Page) =>
  page.evaluate(() => {
    const { lang, dataset, style } = document.documentElement;
    const { theme, skin, density } = dataset;
    // Reads the colour set directly on the root element; it is an empty string when none is set
    // there.
    return { lang, theme, skin, density, primary: style.getPropertyValue('--qn-color-primary') };
  });

walk('a login for this run chooses an organisation, and the next start asks again', async ({ client, server }) => {
  await client.start('--server', server.url);
  const login = await client.window('login', '/login');
  // A refused login leaves the window open, so the next attempt uses the same form.
  await logIn(login, 'newcomer');
  await login.getByText('当前账号尚未加入企业，请联系管理员').waitFor();
  await logIn(login, 'wangfang');
  await login.getByText('云岭新零售').click();
  const main = await client.window('main');
  await main.getByText('王芳').waitFor();
  // A login for this run keeps its user in the session storage and leaves no token in the local
  // storage, which would outlive the window.
  const stored = await main.evaluate(() => [sessionStorage.getItem('user'), localStorage.getItem('token')]);
  expect(JSON.parse(stored[0] ?? '{}').org.name).toBe('云岭新零售');
  expect(stored[1]).toBeNull();
  // The last call is the one that counts here, since the refused account has called before it.
  const sent = server.control.calls('/api/kr/account/login/').at(-1)?.body as Record<string, unknown>;
  expect(sent).toMatchObject({ username: 'wangfang', client_type: 'client', keep_logged_in: false });
  // Fields without a value are left out of the request and not sent as empty texts.
  expect(Object.values(sent)).not.toContain('');
  await client.restart();
  await client.window('login', '/login');
  // Checked at the very end, so the log covers both logins and the restart.
  expect(client.log).not.toContain('movara2026');
});

walk('the next login goes to the server chosen last, with nothing of the other one', async ({ client, server }) => {
  // Created outside the try block, so that the finally below can close it whatever fails in
  // between.
  const other = createSampleServer();
  try {
    await other.listen();
    const first = await client.logIn(server);
    await first.getByRole('button', { name: '本机权限' }).click();
    // Widens the permission under the first server, so that a carried-over choice would be noticed
    // later.
    await first.getByRole('radio', { name: '完全访问' }).click();
    await first.keyboard.press('Escape');
    expect(await first.getByRole('button', { name: '本机工作目录' }).innerText()).toContain('本地空间');
    const conversation = 'form_data_ai_conversation:701:fill';
    // Plants a remembered conversation of the first server, which has to be gone after the change.
    await first.evaluate((key) => localStorage.setItem(key, 'c-2'), conversation);
    await first.getByRole('button', { name: '林清' }).click();
    await first.getByRole('menuitem', { name: '退出登录' }).click();
    const login = await client.window('login', '/login');
    await login.getByText(server.url).click();
    await login.getByRole('button', { name: '添加' }).click();
    await login.getByLabel('名称').fill('零售平台');
    // Just the host and port are typed; the login page shows the full address with its scheme
    // further down.
    await login.getByLabel('地址').fill(new URL(other.url).host);
    await login.getByRole('button', { name: '保存' }).click();
    await login.getByRole('button', { name: '零售平台' }).click();
    await expect.poll(() => login.locator('.yqt-server-card-active').textContent()).toContain('零售平台');
    await login.getByRole('button', { name: '返回' }).click();
    await login.getByText(other.url).waitFor();
    await logIn(login, 'demo');
    const main = await client.window('main');
    await main.getByText('林清').waitFor();
    // One login on each server: the second one went to the new server and did not reach the old
    // one again.
    expect(other.control.calls('/api/kr/account/login/')).toHaveLength(1);
    expect(server.control.calls('/api/kr/account/login/')).toHaveLength(1);
    // The full access chosen before does not follow to the new server; it is back to asking first.
    expect(await main.getByRole('button', { name: '本机权限' }).innerText()).toContain('先询问');
    // There lie the files of the other one's agents.
    expect(await main.getByRole('button', { name: '本机工作目录' }).innerText()).toContain('默认工作目录');
    expect(await main.evaluate((key) => localStorage.getItem(key), conversation)).toBeNull();
  } finally {
    await other.close();
  }
});

walk('every window of a user who stays logged in follows into another organisation', async ({ client, server }) => {
  await client.start('--server', server.url);
  const login = await client.window('login', '/login');
  await logIn(login, 'wangfang', { remember: true });
  await login.getByText('云岭智造集团').click();
  const main = await client.window('main');
  const user = main.getByRole('button', { name: '王芳' });
  await user.waitFor();
  // `void` drops the window that open returns, because a result of evaluate has to be
  // serialisable.
  await main.evaluate(() => void window.open('#/messages'));
  const other = (await client.window('child', '/messages')).getByRole('button', { name: '王芳' });
  await expect.poll(() => other.textContent()).toContain('云岭智造集团');
  await user.click();
  await main.getByRole('menuitem', { name: '云岭新零售' }).click();
  // The switch was made in the main window, so the child window must have been told about it.
  await expect.poll(() => other.textContent()).toContain('云岭新零售');
});

walk('every choice of the settings page holds at once and after a restart', async ({ client, server }) => {
  await client.start('--server', server.url);
  await logIn(await client.window('login', '/login'), 'demo', { remember: true });
  const main = await client.window('main');
  await main.getByText('林清').waitFor();
  // Kept to compare the colour with, so the walk need not know the exact value of any skin.
  const before = await appearance(main);
  await main.evaluate(() => {
    location.hash = '#/client_settings';
  });
  await main.getByRole('button', { name: '橙色' }).click();
  await main.getByRole('button', { name: '深色' }).click();
  await main.getByText('宽松').click();
  // From here on the page is in English, and so are the names the locators look for.
  await main.getByText('English').click();
  await main.getByRole('heading', { name: 'Client settings' }).waitFor();
  const chosen = await appearance(main);
  expect(chosen).toMatchObject({ lang: 'en', theme: 'dark', skin: 'orange', density: 'loose' });
  expect(chosen.primary).not.toBe(before.primary);
  // With a single local space left, removing it is refused with a message.
  await main.getByRole('button', { name: 'Remove' }).click();
  await main.getByText('At least one local space has to stay').waitFor();

  await client.restart();
  // The restart leads straight to the main window, because the login was to be remembered. The
  // handle from before is of no use now.
  const next = await client.window('main');
  await next.getByText('林清').waitFor();
  expect(await appearance(next)).toEqual(chosen);
  // The setting is also asked from the desktop side, not just from what the page shows.
  expect(await next.evaluate(() => window.DesktopBridge?.settings.get('theme_dark'))).toBe(true);
});

walk('a lost server shows in the window, and a displaced login leads back to the login', async ({ client, server }) => {
  await client.start('--server', server.url);
  await logIn(await client.window('login', '/login'), 'demo', { remember: true });
  const main = await client.window('main');
  await main.getByText('林清').waitFor();
  // Noted before the server closes: the client keeps the address, so the server has to come back
  // on the same port.
  const port = Number(new URL(server.url).port);
  await server.close();
  // Forces a check at each poll, so the walk does not depend on how often the client looks by
  // itself.
  const isOnline = () => main.evaluate(() => window.DesktopBridge?.network.forceCheck());
  await expect.poll(isOnline).toBe(false);
  await main.getByText('当前处于离线模式').waitFor();
  await main.reload(); // a page that starts without its server reads the rest when it is back
  await main.getByText('当前处于离线模式').waitFor();
  const messages = main.getByRole('button', { name: '消息', exact: true });
  // No number stands on the button, as the count could not be read without the server.
  expect(await messages.textContent()).toBe('');
  // The page looks by itself too, and may be quicker than this user.
  await main.getByRole('button', { name: '重新检测' }).focus();
  await server.listen(port);
  await main.keyboard.press('Enter');
  await main.getByText('当前处于离线模式').waitFor({ state: 'hidden' });
  // The count appears without another reload, so the page has caught up on what it missed at its
  // start.
  await expect.poll(() => messages.textContent()).toBe('38');

  server.expire(undefined, '您的账号已在别处登录');
  await main.reload();
  await main.getByText('您的账号已在其他地方登录').waitFor();
  await main.getByRole('button', { name: '确定' }).click();
  const login = await client.window('login', '/login');
  // The main window closes some time after the login window has come up, hence the poll.
  await expect.poll(() => main.isClosed()).toBe(true);
  // Token and user are both removed, or the next start could take up the displaced login again.
  expect(await login.evaluate(() => [localStorage.getItem('token'), localStorage.getItem('user')])).toEqual([
    null,
    null,
  ]);
});

walk('an authorisation in a window of its own reports back to its opener', async ({ client }) => {
  // The built server has the pages beside it, and the authorisation ends on one of them.
  await buildWhatChanged(['sample-server']);
  const address = await startSampleServer();
  await client.start('--server', address);
  await logIn(await client.window('login', '/login'), 'demo');
  const main = await client.window('main');
  await main.getByText('林清').waitFor();
  // Not awaited here: the promise settles when the popup reports back, and the walk has to press
  // the button in it first.
  const answer = main.evaluate(
    (provider) =>
      new Promise((resolve) => {
        const popup = window.open(provider, '_blank', 'popup,width=600,height=500');
        // Messages from other windows are ignored; only the popup just opened may answer.
        addEventListener('message', ({ source, data }) => source === popup && resolve(data));
      }),
    `${address}/sys/oauth/authorize/?api=mail@1.0`,
  );
  // The popup is the window whose address begins with that of the server.
  const findPopup = async () => (await client.windows()).find((page) => page.url().startsWith(address));
  await expect.poll(findPopup).toBeDefined();
  // The poll has just checked that it is there; it is fetched once more to have the page itself.
  const popup = await findPopup();
  await popup?.getByText('允许', { exact: true }).click();
  expect(await answer).toEqual({ type: 'callback', res: { token: expect.any(String) } });
  // The popup closes by itself after reporting, without any action by the walk.
  await expect.poll(() => popup?.isClosed()).toBe(true);
});
