/*
 * Checks that edits survive what happens around them: a colleague's change to the same account,
 * the end of a login, and a restart of the client. The first walk plays the colleague by changing
 * the sample server's own objects while a dialog is open, and then saves the dialog. The second
 * leaves a moved chart and a half-filled form unsaved, and looks for them after the next login.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

/** After the client has opened its own first page. */
async function open(page: Page, path: string): Promise<void> {
  await button(page, '新对话').first().waitFor();
  await page.evaluate((hash) => {
    location.hash = hash;
  }, `#${path}`);
}

walk(
  'an account that a colleague has blocked stays so when its phone number is corrected',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await open(main, '/settings/users');
    await button(main.getByRole('row', { name: 'wangfang' }), '编辑').click();
    const dialog = main.getByRole('dialog');
    await dialog.getByRole('textbox', { name: '手机号' }).fill('13900000000');
    // These are the server's live objects: writing to them is the colleague's change, and reading
    // them shows what a save has done.
    const account = server.areas.accounts.peopleOf(1).find(({ username }) => username === 'wangfang')!;
    const member = server.areas.organisation.memberOf(account);
    // Happens after the dialog was opened with the old values, so a save that sent back the whole
    // account would undo the block.
    Object.assign(member, { is_active: false, roles: [] });
    await button(dialog, '确定').click();
    await dialog.waitFor({ state: 'hidden' });
    expect([account.phone, member.is_active, member.roles]).toEqual(['13900000000', false, []]);

    // Both give a role: the account has two.
    await button(main.getByRole('row', { name: 'wangfang' }), '编辑').click();
    await dialog.getByRole('combobox', { name: '角色' }).click();
    await main.locator('.ant-select-item').getByText('只读用户').click();
    await dialog.getByText('编辑用户').click(); // the list stays open for further roles, and may cover the button
    // The colleague gives role 2 while the dialog adds the one chosen above, which is 4. The save
    // must join them; storing the dialog's list alone would drop the 2.
    member.roles = [2];
    await button(dialog, '确定').click();
    await dialog.waitFor({ state: 'hidden' });
    expect(member.roles).toEqual([2, 4]);

    // Both correct the same: the second one is asked.
    await button(main.getByRole('row', { name: 'wangfang' }), '编辑').click();
    await dialog.getByRole('textbox', { name: '手机号' }).fill('13900000001');
    // Now both write the same field, so the two changes can't be joined as the roles were.
    account.phone = '13900000002';
    await button(dialog, '确定').click();
    await main.getByText('修改过：手机号').waitFor();
    // `last()` is the question on top and `first()` the edit dialog beneath it. Refusing leaves
    // the colleague's number in place, and the typed one stays in the dialog for the second try.
    await button(main.getByRole('dialog').last(), '取消').click();
    expect(account.phone).toBe('13900000002');
    await button(dialog.first(), '确定').click();
    await button(main, '覆盖并保存').click();
    await expect.poll(() => account.phone).toBe('13900000001');
  },
);

walk(
  'what was being typed and designed when the login or the client ended is there after the next start',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    const openDashboard = async (page: Page) => {
      await open(page, '/workspace/analysis?node=9001');
      await page.getByRole('heading', { name: '销售总览' }).waitFor();
      await button(page, '编辑').click();
      return client.window('child', '/chart-designer');
    };
    const designer = await openDashboard(main);
    await designer.getByTitle('各大区销售额', { exact: true }).click();
    // Moving the selected chart by a key is enough to make an unsaved change.
    await designer.keyboard.press('ArrowRight');
    await designer.getByText('有未保存的修改').waitFor();
    await open(main, '/workspace/form?node=701');
    await button(main, '新增').click();
    await main.getByRole('dialog').getByLabel('目的地').fill('杭州');
    // The predicate accepts whatever it is given, so the login ends on the server's side while
    // both edits are still open.
    server.signOut(() => true);
    const logIn = async () => {
      const login = await client.window('login', '/login');
      await login.getByPlaceholder('用户名').fill('demo');
      await login.getByPlaceholder('密码').fill('movara2026');
      await button(login, '登录').click();
      return client.window('main');
    };
    await (await client.window('login')).getByText('登录已结束').waitFor();
    const again = await logIn();
    await open(again, '/workspace/form?node=701');
    await again.getByText('上次还没有保存').waitFor();
    expect(await again.getByRole('dialog').getByLabel('目的地').inputValue()).toBe('杭州');
    // Throws away the form's draft only. The dashboard's draft must still be there after the
    // reload, and once more after a restart of the whole client.
    await button(again.getByRole('dialog'), '取消').click();
    await button(again, '放弃并退出').click();
    await again.getByRole('dialog').first().waitFor({ state: 'hidden' });
    await again.reload();
    await (await openDashboard(again)).getByText('有未保存的修改').waitFor();
    await client.restart();
    await (await openDashboard(await logIn())).getByText('有未保存的修改').waitFor();
  },
);
