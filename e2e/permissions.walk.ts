/*
 * Changes what somebody may see or do, and checks the effect from that person's side. The first
 * walk sets limits on the settings page and asks the server for the data with the other user's
 * token, once with the limits in force and once after they are lifted. The second walk denies
 * operations by a request and logs in afterwards, so the client starts with the reduced rights.
 */
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

walk('a colleague sees fewer rows and columns a moment later, and all of them again', async ({ client, server }) => {
  // Goes past the client straight to the server, with a body that sets no condition, so that fewer
  // rows can come from the permissions alone.
  const rowsOf = async (username: string) => {
    const address = `${server.url}/api/yqt/datasheet/101/data/`;
    const headers = { authorization: `token ${server.loginByName(username)}`, 'content-type': 'application/json' };
    const { data } = await (await fetch(address, { method: 'POST', headers, body: '{}' })).json();
    return data as unknown[][];
  };
  const main = await client.logIn(server);
  await button(main, '新对话').first().waitFor(); // the client has opened its own first page
  await main.evaluate(() => {
    location.hash = '#/settings/permissions';
  });
  await main.getByRole('tab', { name: '最终权限' }).click();
  await main.getByText('刘伟').click();
  const sheet = main.getByRole('row', { name: '销售订单' });
  const limits = sheet.getByRole('button', { name: /点击/ });
  await limits.click();

  const dialog = main.getByRole('dialog');
  await button(dialog, '添加组合条件').click();
  await dialog.getByRole('combobox', { name: '字段', exact: true }).click();
  await main.getByTitle('大区', { exact: true }).last().click();
  await dialog.getByRole('combobox', { name: '比较值' }).click();
  await main.getByTitle('华南', { exact: true }).click();
  await dialog.getByRole('tab', { name: '列权限' }).click();
  await dialog.getByRole('row', { name: '客户' }).getByRole('checkbox').click();
  await button(dialog, '确定').click();
  await dialog.waitFor({ state: 'hidden' });
  const rows = await rowsOf('liuwei');
  // The set joins the region and the customer of each row. A single member, "华南 null", proves for
  // all 2400 rows at once that the region fits and the customer is withheld.
  expect([rows.length, new Set(rows.map((row) => `${row[1]} ${row[5]}`))]).toEqual([2400, new Set(['华南 null'])]);

  await button(sheet, '恢复继承').click();
  await button(main.getByRole('dialog'), '恢复继承').click();
  // The limits are surely gone only after this message; asking earlier could still give 2400 rows.
  await main.getByText('已恢复继承').waitFor();
  expect(await rowsOf('liuwei')).toHaveLength(12_000);
});

walk('whoever may only look at data finds no editor by its address, and no export', async ({ client, server }) => {
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const withheld = ['f_datasheet_edit', 'f_datasheet_export', 'f_etl_add', 'f_etl_edit'];
  const body = JSON.stringify({
    module: 'operation:data',
    principal: { type: 'user', id: 103 },
    changes: withheld.map((instanceId) => ({
      targetType: 'resource',
      instanceId,
      permissions: { grant: 'deny' },
    })),
  });
  await fetch(`${server.url}/api/yqt/permissions/explicit/batch/`, { method: 'PUT', headers, body });
  const main = await client.logIn(server, 'chenhao');
  await button(main, '新对话').first().waitFor();
  const go = (address: string) => main.evaluate((to) => location.replace(`#/dataspace/${to}`), address);
  for (const editor of ['etl/new', 'data-center/enterprise-data/processing/101']) {
    await go(editor);
    await main.getByText('没有访问权限').waitFor();
    // A page that is allowed comes in between, so that the message of the first editor is gone and
    // can't be taken for that of the second.
    await go('schedules');
    await main.getByText('早班数据准备').waitFor();
  }
  await go('data-center/enterprise-data');
  await main.getByRole('tree').getByText('销售', { exact: true }).click();
  await main.getByRole('row', { name: '销售订单' }).first().click();
  await button(main, '数据集详情').waitFor();
  // count doesn't wait, so it would also give 0 on a page not yet drawn. That is why the details
  // button is awaited first.
  for (const action of ['导出', '数据加工', '编辑']) expect(await button(main, action).count()).toBe(0);
});
