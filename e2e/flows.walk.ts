/*
 * Checks that work on automated flows loses nothing and changes nothing without consent. The walks
 * use the client's pages and compare them with the flow objects that the sample server holds,
 * which change as soon as a save arrives. They cover testing a flow that is switched on, running a
 * failed one again, and editing the settings of another.
 */
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

/**
 * The workbench takes its flow from the address, as JSON in `state`: for 7105 that is
 * `{"id":7105}`, escaped.
 */
const workbench = (id: number) => `/flows/workbench?state=${encodeURIComponent(JSON.stringify({ id }))}`;

walk(
  'a flow that is on stays on when its user refuses, and typed values wait for their test',
  async ({ client, server }) => {
    const flow = server.areas.flowNodes.flows.find(({ id }) => id === 7105)!;
    const main = await client.logIn(server);
    // `void` keeps the new window from becoming the result, which would have to be carried out of
    // the page.
    await main.evaluate((address) => void window.open(address), workbench(7105));
    const page = await client.window('child', '/flows/workbench');
    const text = page.getByRole('textbox', { name: '内容' });
    const step = (name: string) => page.getByRole('button', { name: new RegExp(`\\d\\.${name}`) });

    await step('发送日报').click();
    await text.click();
    await page.keyboard.press('End');
    await page.keyboard.type('请查收。');
    await page.keyboard.press('Escape'); // what it may refer to lies over the steps
    await step('读取全部订单').click();
    // Shows that the other step is really open; otherwise the text checked below might be that of
    // a step never left.
    await page.getByRole('textbox', { name: '最多条数' }).waitFor();
    await step('发送日报').click();
    expect(await text.innerText()).toContain('请查收。');

    await button(page, '手动运行').click();
    // The typed text is held by the page alone so far, and a run would use what is stored.
    await page.getByRole('dialog').getByText('1 个步骤的修改尚未保存').waitFor();
    await button(page, '取消').click();
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await page.getByRole('button', { name: '测试', exact: true }).click();
    await page.getByRole('dialog', { name: '流程为启用状态,此操作会停用流程是否继续' }).waitFor();
    await button(page, '取消').click();
    // Refusing must leave both as they were: the flow switched on, and the stored text without the
    // typed words.
    expect([flow.enable, flow.nodes[1]!.params?.text]).toEqual([true, '目前共有 {{710501.total}} 张订单。']);
    await page.getByRole('button', { name: '测试', exact: true }).click();
    await button(page, '确定').click();
    await page.getByRole('region', { name: '测试结果' }).getByText('已通过').waitFor();
    // Once the user agrees, the test also stores the typed text, and the flow is switched off.
    await expect.poll(() => flow.nodes[1]!.params?.text).toContain('请查收。');
    expect(flow.enable).toBe(false);
  },
);

walk(
  'a failed run opens at its failing step, and goes on to success once it is started again',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.getByRole('link', { name: '数据空间' }).or(main.getByText('数据空间')).first().click();
    await main.getByText('自动化流程').first().click();
    await button(main.getByRole('row', { name: /订单同步 字段样例/ }), '手动运行').click();
    await main.getByRole('dialog', { name: '手动运行 · 订单同步' }).waitFor(); // one of three
    await button(main.getByRole('dialog'), '取消').click();
    await main.getByRole('tab', { name: '执行日志' }).click();
    const failed = main.getByRole('row', { name: /订单同步.*失败/ }).first();
    await failed.getByRole('button', { name: '详情' }).click();
    const detail = main.getByRole('dialog');
    await detail.getByText('执行失败').waitFor();
    // The failing step must be chosen already, without a click from the user.
    await detail.getByRole('button', { name: /失败/, pressed: true }).waitFor();
    await button(main, '重试').click();
    // The new run may have left the queue before the page is looked at, so either state will do.
    // `first()` is needed because several places can show it.
    await detail
      .getByText(/执行中|队列中/)
      .first()
      .waitFor();
    await detail.getByText('执行成功').waitFor();
    await detail.getByText('✖').click();
    await detail.waitFor({ state: 'detached' });
    await main.getByRole('tab', { name: '执行结果' }).click();
    await main
      .getByRole('row', { name: /日报提醒.*失败/ })
      .first()
      .getByRole('checkbox')
      .check();
    await button(main, '重新执行').click();
    await main.getByText('正在重新执行').waitFor();
    // The notice has to come and go: its end shows that the repeated run is no longer being
    // started.
    await main.getByText('正在重新执行').waitFor({ state: 'detached' });
  },
);

walk('the settings of a flow keep what nobody has changed', async ({ client, server }) => {
  const flow = server.areas.flowNodes.flows[0]!;
  // A copy is needed because `flow` is the server's live object; otherwise the comparison at the
  // end would hold it against itself.
  const { summary, retry_policy } = structuredClone(flow);
  const main = await client.logIn(server);
  await main.evaluate((address) => void window.open(address), workbench(flow.id));
  const page = await client.window('child', '/flows/workbench');
  await button(page, '流程设置').click();
  const dialog = page.getByRole('dialog');
  // Waits until the stored settings are shown, as saving before that could store empty ones.
  await dialog.getByText(/读取订单 · data\[0\]\.客户/).waitFor();
  await dialog.getByRole('textbox', { name: '名称' }).first().fill('订单每日同步');
  await button(page, '确定').click();
  await page.getByRole('heading', { name: '订单每日同步' }).waitFor();
  // Only the name was edited, so the summary and the retry policy must come back from the dialog
  // just as they went in.
  expect(flow).toMatchObject({ label: '订单每日同步', summary, retry_policy });
});
