/*
 * Works through the settings of databases and external applications and through the data sheets,
 * and checks both what the user sees and what was sent. The pages are used in the main window,
 * while `server.control.calls` lists the requests that reached the sample server and
 * `server.areas` gives its stored records. In this way a walk can also show that something was
 * left out of a request, or that a change was refused.
 */
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

walk('a database is renamed and still connects, and its password never comes or goes', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => {
    location.hash = '#/settings/data-connections';
  });
  await main.getByText('业务库').first().click();
  await main.getByRole('heading', { name: '业务库' }).waitFor();
  await button(main, '编辑').click();
  const dialog = main.getByRole('dialog');
  await dialog.getByLabel('名称').fill('新业务库');
  await dialog.getByRole('button', { name: '测试连接' }).click();
  await main.getByText('连接测试成功').waitFor();
  await button(dialog, '确定').click();
  await dialog.waitFor({ state: 'hidden' });
  await main.getByRole('heading', { name: '新业务库' }).waitFor();
  await main.getByRole('button', { name: '测试连接' }).click();
  // Leaves out the reads. Three calls remain: the test in the dialog, the save, and the test on
  // the page.
  const sent = () => server.control.calls(/datasource/).filter(({ method }) => method !== 'GET');
  await expect.poll(() => sent().length).toBe(3);
  await expect.poll(() => main.getByText('连接测试成功').count()).toBeGreaterThan(0);
  // Neither a password field nor a mask of asterisks may be sent, since a mask that was saved
  // would take the place of the real password.
  expect(JSON.stringify(sent().map(({ body }) => body))).not.toMatch(/password|\*\*/);
});

walk(
  'an application in use is deleted only when the user insists, and a stale change is refused',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => {
      location.hash = '#/settings/external-connections';
    });
    const row = (name: string) => main.getByRole('row', { name: new RegExp(name) });
    await row('物流跟踪接口').waitFor();
    const stored = server.areas.externalConnections.connections;
    stored[0]!.revision += 1; // somebody else has changed it
    // The page still holds the revision from before the change, so the switch must be refused and
    // the stored connection stay active.
    await row('物流跟踪接口').getByRole('switch').click();
    await main.getByText('连接已被其他人修改').waitFor();
    expect(stored[0]).toMatchObject({ is_active: true });

    await row('汇率服务').getByRole('button', { name: '更多' }).click();
    await main.getByRole('menuitem', { name: '删除' }).click();
    await button(main, '删除').last().click();
    await main.getByRole('link', { name: '销售订单' }).waitFor();
    await button(main, '仍然删除').click();
    // The first click answers the list of what uses the connection, this one the question that
    // follows.
    await button(main, '仍然删除').last().click();
    await row('汇率服务').waitFor({ state: 'detached' });
    // The first request doesn't force, and leads to the list of uses; the second carries the
    // user's decision. Both name the revision expected, so a change made in between could still be
    // noticed.
    expect(server.control.calls('/external-connections/5/', 'DELETE').map(({ body }) => body)).toEqual([
      { expected_revision: 3, force: false },
      { expected_revision: 3, force: true },
    ]);
  },
);

walk(
  'a data sheet is found, renamed, and deleted together with a folder of the same number',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => {
      location.hash = '#/dataspace/data-center/enterprise-data';
    });
    await main.getByPlaceholder('搜索数据表').fill('任务');
    await main.locator('.yqt-node', { hasText: '项目任务' }).click();
    await main.getByText('共 60 行').waitFor();
    // A locator is looked up anew at each use, so this one matches only until the sheet has its
    // new name.
    const node = main.locator('.yqt-node', { hasText: '项目任务' });
    await node.hover();
    await node.getByRole('button', { name: '更多' }).click();
    await main.getByRole('menuitem', { name: '重命名' }).click();
    await main.keyboard.type('计划');
    await main.keyboard.press('Enter');
    await main.getByRole('heading', { name: '计划' }).waitFor();
    // With the search still on, the folder opened next might not be in the tree.
    await main.getByPlaceholder('搜索数据表').fill('');

    await main.getByText('项目', { exact: true }).first().click();
    await main.getByRole('button', { name: '批量管理' }).click();
    // The first is a folder and the second the renamed sheet, and both have the number 102.
    for (const name of ['历史项目', '计划']) {
      await main
        .getByRole('row', { name: new RegExp(name) })
        .getByRole('checkbox')
        .check();
    }
    await button(main, '删除').click();
    await button(main, '删除').last().click();
    await main.getByRole('row', { name: /计划/ }).waitFor({ state: 'detached' });
    // A row that wasn't ticked must still be there.
    await main.getByRole('row', { name: /部门/ }).waitFor();
    const deleted = server.control
      .calls(/deletemany|data_asset\/folder/)
      .map(({ method, path, body }) => [method, path, body]);
    // Each goes to the address of its own kind. A selection kept by number alone would mix the two
    // up or lose one of them.
    expect(deleted).toEqual([
      ['POST', '/api/yqt/datasheet/deletemany/', { ids: [102] }],
      ['DELETE', '/api/yqt/data_asset/folder/102/', {}],
    ]);
  },
);
