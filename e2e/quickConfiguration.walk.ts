import { expect } from 'vitest';
import { button, walk } from './kit/walk';

walk('a finished flow is set up on one page, and nothing typed gets lost on the way', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => void window.open('/config/7101'));
  const page = await client.window('child', '/config/7101');
  const count = page.getByRole('textbox', { name: '最多条数' });
  await count.click();
  await page.keyboard.press('End');
  await page.keyboard.type('5');
  await page.getByRole('button', { name: '写成什么单据' }).click();
  await page.getByText('所属分公司').waitFor();
  await page.getByRole('button', { name: '读取哪些订单' }).click();
  expect(await count.innerText()).toBe('205');

  server.control.next('/api/kr/node/710101/verify/', { status: 400, body: { detail: '数据表正在更新' } });
  await button(page, '下一步').click();
  await page.getByText('数据表正在更新').waitFor();
  expect(await count.innerText()).toBe('205');
  await button(page, '下一步').click();
  await page.getByRole('heading', { name: '写成什么单据' }).waitFor();
  await button(page, '下一步').click();
  await page.getByRole('heading', { name: '通知谁' }).waitFor();
  await page.getByText('陈浩').waitFor();
  await page.getByRole('button', { name: '完成', exact: true }).click();
  await page.getByText('配置已完成').waitFor();

  const { params } = server.areas.flowNodes.flows[0]!.nodes[0]!;
  expect(params).toMatchObject({
    sheet: 101,
    count: '205',
    filter: [{ column: '金额', type: 'greater', value: '500' }],
  });
});
