/*
 * Drives the desktop client through its settings pages and its recycle bin while a sample server
 * answers. Each walk logs in first, acts on the pages by role and Chinese label, and then looks
 * for the effect at the server or in the login window. What the page need not do itself, such as
 * deleting a report or revoking sessions, goes to the server as a plain request with a token.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

/** After the client has opened its own first page. */
async function open(page: Page, path: string): Promise<void> {
  // A hash that is set earlier could be replaced when the client opens its first page.
  await button(page, '新对话').first().waitFor();
  // The function runs in the page and does not see `path`, so the path goes along as its argument.
  await page.evaluate((hash) => {
    location.hash = hash;
  }, `#${path}`);
}

walk('a colleague logs in with the password that an administrator has generated', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, '/settings/users');
  const row = main.getByRole('row', { name: 'wangfang' });
  await button(row, '更多').click();
  await main.getByRole('menuitem', { name: '重置密码' }).click();
  const dialog = main.getByRole('dialog');
  await button(dialog, '生成用户密码').click();
  // The field holds a label before the password, which is cut off below: "已生成密码：abc" becomes
  // "abc".
  const shown = await dialog.getByRole('textbox', { name: '生成密码' }).inputValue();
  await button(dialog, '确定').click();
  // The login must not overtake the change of the password; the closed dialog tells that it is
  // through.
  await dialog.waitFor({ state: 'hidden' });
  const password = shown.replace('已生成密码：', '');
  // This login goes past the client, so the administrator stays logged in at the window.
  const answer = await fetch(`${server.url}/api/kr/account/login/`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ username: 'wangfang', password }),
  });
  expect((await answer.json()).user.name).toBe('王芳');
});

walk('a deleted report comes back to its folder', async ({ client, server }) => {
  const main = await client.logIn(server);
  const headers = { authorization: `token ${server.loginByName('demo')}` };
  const report = server.areas.reports.of(1).find(({ publish_status }) => !publish_status);
  await fetch(`${server.url}/api/yqt/report/${report?.id}/`, { method: 'DELETE', headers });
  // Without this check, a deletion that did nothing would let the walk pass at its end.
  expect(server.areas.reports.find(report?.id, 1)).toBeUndefined();
  await open(main, '/workspace/recycle-bin');
  await button(main.getByRole('row', { name: report?.name }), '还原').click();
  await button(main.getByRole('dialog'), '确定').click();
  await main.getByText('已还原').waitFor();
  expect(server.areas.reports.find(report?.id, 1)?.folder).toBe(report?.folder);
  // A call without a scope ends in a blank, hence the blank after "private/" below.
  const sent = server.control.calls(/recycle_bin/).map(({ path, query }) => `${path} ${query.scope ?? ''}`);
  // A set leaves out how often and in which order the page asks, but another path or scope would
  // fail.
  expect(new Set(sent)).toEqual(
    new Set(['/api/yqt/recycle_bin/private/ ', '/api/yqt/recycle_bin/restore_many/ private']),
  );
});

walk(
  'two regions change places and stay in the division that their manager does not manage',
  async ({ client, server }) => {
    const main = await client.logIn(server, 'chenhao');
    await open(main, '/settings/departments');
    const node = (name: string) => main.getByRole('tree').getByText(name, { exact: true });
    // One pixel below the upper edge of the target means "before it", not "into it": hence
    // `before_id` 15 and the parent 14.
    await node('华南大区').dragTo(node('华东大区'), { targetPosition: { x: 10, y: 1 } });
    // The request follows the drop after a moment. The list must match as a whole, so a second
    // move would fail too.
    await expect
      .poll(() => server.control.calls(/department\/16\/move/).map(({ body }) => body))
      .toEqual([{ parent_id: 14, before_id: 15 }]);
    expect(server.areas.organisation.departments.find(({ id }) => id === 16)?.parent).toBe(14);
  },
);

walk('whoever ends the own session is at the login', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, '/settings/sessions');
  const row = main.getByRole('row', { name: '当前会话' });
  await button(row, '下线').click();
  // Row and dialog have a button of the same name, so this one is looked for in the dialog only.
  await button(main.getByRole('dialog'), '下线').click();
  await (await client.window('login')).getByPlaceholder('密码').waitFor();
});

walk('a client that is signed out elsewhere is at the login without being touched', async ({ client, server }) => {
  const main = await client.logIn(server);
  await button(main, '新对话').first().waitFor();
  const headers = { authorization: `token ${server.loginByName('demo')}` };
  const sessions = `${server.url}/api/admin/auth-sessions/`;
  const { results } = await (await fetch(`${sessions}?search=demo&client_type=client`, { headers })).json();
  for (const { id, is_current } of results as { id: number; is_current: boolean }[]) {
    // The token of these requests has a session as well; revoking that one would cut off the
    // requests still to come.
    if (!is_current) await fetch(`${sessions}${id}/revoke/`, { method: 'POST', headers });
  }
  // Nothing has touched the page since it was ready, so the client must have noticed by itself.
  await (await client.window('login')).getByPlaceholder('密码').waitFor();
});
