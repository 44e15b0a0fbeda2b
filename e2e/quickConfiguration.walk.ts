/*
 * Walks through the page that configures a flow, which opens in a window of its own beside the
 * main page. Failures and rights are prepared on the sample server just before the request they
 * are meant for, and the outcome is read partly from the page and partly from the server's own
 * data. Together the walks cover input that survives a refused step, the question before a running
 * flow is stopped, and a reader without the right to save.
 */
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

walk('a finished flow is set up on one page, and nothing typed gets lost on the way', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => void window.open('/config/7101'));
  const page = await client.window('child', '/config/7101');
  const count = page.getByRole('textbox', { name: '最多条数' });
  // End puts the caret behind what is there, so typing 5 turns 20 into 205. Opening another step
  // and coming back must not lose it, although no step has been confirmed yet.
  await count.click();
  await page.keyboard.press('End');
  await page.keyboard.type('5');
  await page.getByRole('button', { name: '写成什么单据' }).click();
  await page.getByText('所属分公司').waitFor();
  await page.getByRole('button', { name: '读取哪些订单' }).click();
  expect(await count.innerText()).toBe('205');

  // One check is refused: the first click shows the server's message and keeps both step and
  // input, while the second gets the usual answer and leads on.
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

  // Read from the server, since the page could show 205 without having stored it. The count is
  // kept as text.
  const { params } = server.areas.flowNodes.flows[0]!.nodes[0]!;
  expect(params).toMatchObject({
    sheet: 101,
    count: '205',
    filter: [{ column: '金额', type: 'greater', value: '500' }],
  });
});

walk(
  'a new scene leads to its configuration, which asks before it stops a flow that is on',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => location.assign('#/dataspace/project/1/scenes'));
    await button(main, '新建场景').click();
    const dialog = main.getByRole('dialog');
    await dialog.getByText('库存', { exact: true }).click();
    await dialog.getByRole('button', { name: '库存提醒' }).click();
    await dialog.getByRole('combobox', { name: '资源计划系统' }).click();
    await main.getByTitle('集团主账号').click();
    server.control.next(/\/kr\/node\/\d+\/$/, { status: 500 }); // its account can't be stored: the scene is there all the same
    await button(dialog, '创建').click();
    await dialog.waitFor({ state: 'detached' });
    await main.getByRole('row', { name: /库存提醒/ }).waitFor();

    const flow = server.areas.flowNodes.flows.at(-1)!;
    // Switched on directly in the server's data before the window opens, so that the page loads a
    // flow that is on.
    flow.enable = true;
    const page = await client.window('child', `/config/${flow.id}`);
    await page.getByRole('heading', { name: '关注哪种产品' }).waitFor();
    // Cancelling has to come first: it leaves the flow on, so the next click asks again.
    // Confirming stops the flow and lets the page go on to 提醒谁.
    for (const [answer, isOn] of [
      ['取消', true],
      ['确定', false],
    ] as const) {
      await button(page, '下一步').click();
      await page.getByRole('dialog', { name: '流程为启用状态,此操作会停用流程是否继续' }).waitFor();
      await button(page, answer).click();
      await expect.poll(() => flow.enable).toBe(isOn);
    }
    await page.getByRole('heading', { name: '提醒谁' }).waitFor();
  },
);

walk('who may not change flows can read their configuration, and saves nothing', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByText('林清').waitFor(); // it has its own rights by now
  // Meant for the window opened next. Set any earlier, the main page's own request for its rights
  // could use it up.
  server.control.next(/permissions\/summary/, { status: 200, body: { operationCodes: ['m_kr', 'f_kr_flow_log'] } });
  await main.evaluate(() => void window.open('/config/7106'));
  const page = await client.window('child', '/config/7106');
  await button(page, '下一步').click();
  await page.getByRole('heading', { name: '提醒谁' }).waitFor();
  expect(await page.getByRole('button', { name: '完成', exact: true }).isEnabled()).toBe(false);
  expect(server.control.calls(/\/kr\/node\//, 'PATCH')).toEqual([]);
});
