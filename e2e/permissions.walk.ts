import { expect } from 'vitest';
import { button, walk } from './kit/walk';

walk('a colleague sees fewer rows and columns a moment later, and all of them again', async ({ client, server }) => {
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
  expect([rows.length, new Set(rows.map((row) => `${row[1]} ${row[5]}`))]).toEqual([2400, new Set(['华南 null'])]);

  await button(sheet, '恢复继承').click();
  await button(main.getByRole('dialog'), '恢复继承').click();
  await main.getByText('已恢复继承').waitFor();
  expect(await rowsOf('liuwei')).toHaveLength(12_000);
});
