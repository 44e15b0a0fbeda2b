// biome-ignore-all lint/suspicious/noTemplateCurlyInString: how a parameter is written in a query

import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, walk } from './kit/walk';

/**
 * Walks through the data jobs as a user would: warehouse queries, push messages and pipelines. The
 * walks drive the pages by their visible labels and then check what arrived in the sample server's
 * state, its tables or its record of calls. Some responses are held back or dropped on purpose, to
 * show that slow or broken connections neither lose input nor leave a run looking unfinished. Most
 * walks reach their page through this helper, which sets the hash once the main page has appeared.
 */
async function open(main: Page, path: string): Promise<void> {
  // The button shows that the application is up; a hash set earlier could be overridden while it
  // starts.
  await button(main, '新对话').first().waitFor();
  await main.evaluate((to) => {
    location.hash = to;
  }, path);
}

walk(
  'a corrected query runs as it was saved, also without a test, and its rows are in the warehouse',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await open(main, '/dataspace/etl');
    const row = main.getByRole('row', { name: /每日销售汇总/ });
    await row.getByRole('button', { name: '编辑' }).click();
    const step = (name: string) => main.getByRole('navigation', { name: '步骤' }).getByRole('button', { name }).click();
    await step('数据配置');
    await main.getByRole('columnheader', { name: '产品类别' }).waitFor(); // the stored query is tested on arrival
    await main.locator('.cm-content').fill("select 大区, 1 as 数量 from 销售订单 where 大区 = '${大区,西南}' limit 3");
    await main.getByText('SQL 尚未测试').waitFor();
    // Going back with unsaved changes brings up a question, and choosing to go on editing must
    // keep the new text.
    await main.evaluate(() => history.back());
    await button(main, '继续编辑').click();
    await button(main, '保存').click();
    await row.waitFor();
    // Read from the server's own list, after the table row has shown that the editor was left and
    // the save is done.
    const { sql_model } = server.areas.etlTasks.tasks.jobs.find(({ name }) => name === '每日销售汇总')!;
    // The part after the comma in the placeholder is the default, so '${大区,西南}' yields a parameter
    // 大区 with default 西南.
    expect(sql_model).toMatchObject({ params: [{ name: '大区', default: '西南' }] }); // not those of the last test
    await row.getByRole('button', { name: '编辑' }).click();
    await step('数据配置');
    await main.locator('.cm-content').getByText('西南').waitFor();
    await main.getByLabel('默认值 大区').waitFor(); // that of the saved text, whatever becomes of its test
    // The default is now gone from the text, yet the run below still yields rows for 西南, so the
    // value saved earlier is kept. The extra column has to reach the mapping without a test of the
    // query.
    await main
      .locator('.cm-content')
      .fill("select 大区, 1 as 数量, 2 as 件数 from 销售订单 where 大区 = '${大区}' limit 3");
    await step('入仓设置');
    await main.getByLabel('目标字段 件数').waitFor(); // the mapping is that of the query as it stands
    await button(main, '保存').click();

    await row.getByRole('button', { name: '手动更新' }).click();
    // The first click opens a confirmation with a button of the same name; the last one on the
    // page is the one that confirms.
    await button(main, '手动更新').last().click();
    await row.getByText('等待中').waitFor();
    await main.getByText('任务执行结束').waitFor();
    await row.getByText('成功').waitFor();
    const { data } = await server.store.run(1, { sql: 'select * from dw_每日销售汇总', values: [] });
    // The query limits itself to three rows, each with the region and the two constants 1 and 2.
    expect(data).toEqual(Array.from({ length: 3 }, () => ['西南', 1, 2]));
  },
);

walk(
  'the mapping into an existing table stays as it was chosen, however slow the server',
  async ({ client, server }) => {
    const task = server.areas.etlTasks.tasks.jobs.find(({ name }) => name === '每日销售汇总')!;
    const column = (o_name: string, name: string) => ({ o_name, name, data_type: 3, produce_type: 1 }) as const;
    // Maps two query columns to fields of the customer table and leaves two with an empty target.
    // The empty ones must survive the save as well.
    const chosen = [column('大区', '客户名称'), column('产品类别', ''), column('数量', '信用额度'), column('金额', '')];
    const unset = { app_params: null, excels: null, adv_config: null, primary_key: null }; // as many servers write it
    // The task is changed directly in the server's memory before login, so the client meets it as
    // an existing record.
    Object.assign(task, { sheet_type: 1, sheet_name: 'dw_客户档案', columns: chosen, ...unset });
    const main = await client.logIn(server);
    // Holds the server's answer until the walk calls this function. The promise runs its callback
    // at once, so the placeholder has been replaced by the real resolver before anything uses it.
    let answer = () => {};
    const until = new Promise<void>((resolve) => {
      answer = resolve;
    });
    server.control.next('/api/yqt/etl_db/1/columns/', { until });
    await open(main, `/dataspace/etl/${task.id}`);
    const step = (name: string) => main.getByRole('navigation', { name: '步骤' }).getByRole('button', { name }).click();
    await step('数据配置');
    await main.getByRole('columnheader', { name: '产品类别' }).waitFor();
    await step('基本信息');
    await main.getByLabel('备注').fill('先看数据');
    await step('入仓设置');
    // The columns arrive only now, after the mapping step has been opened without them. A late
    // answer must not reset the chosen targets.
    answer();
    await main.getByLabel('目标字段 大区').click();
    await main.getByTitle('建档日期').waitFor(); // the table's columns are known
    await main.keyboard.press('Escape');
    await button(main, '保存').click();
    // The note shows that the save has reached the server, so the comparison of the columns is not
    // made too early.
    await expect.poll(() => task.note).toBe('先看数据');
    expect(task.columns).toEqual(chosen);
  },
);

walk(
  'messages arrive with their values filled in, and a lost connection hides no end of a run',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await open(main, '/dataspace/subscription/tasks');
    const rows = ['销售日报', '回款提醒', '质检通报'].map((name) => main.getByRole('row', { name: new RegExp(name) }));
    for (const row of rows) await row.getByRole('checkbox').check();
    // Two status requests in a row lose their connection. The page has to keep asking, or it would
    // never report the end of the run.
    server.control.next('/api/yqt/push_task/batch_status/', { drop: true, times: 2 });
    await button(main, '手动执行').last().click();
    await main.getByText('选中的 3 个推送任务').waitFor();
    await button(main, '手动执行').last().click();
    await main.getByText('任务全部执行结束').waitFor();
    await expect.poll(() => main.getByText('等待中').or(main.getByText('运行中')).count()).toBe(0);

    const { sent } = server.control;
    expect(sent).toHaveLength(3);
    const today = new Date();
    // Local date with zero padding, as months count from 0: the fifth of March gives 03-05. The
    // message title must carry the same day.
    const day = `${today.getFullYear()}-${String(today.getMonth() + 1).padStart(2, '0')}-${String(today.getDate()).padStart(2, '0')}`;
    // They run side by side.
    const report = sent.find(({ title }) => title === `销售日报 ${day}`);
    // The whole text has to match, so a placeholder left unfilled in the date, customer or region
    // would fail.
    expect(report?.content).toMatch(/^数据截至 \d{4}-\d\d-\d\d，首张订单来自 客户\d+（华东）。$/);

    await button(main, '推送日志').click();
    await main
      .getByRole('row', { name: /销售日报/ })
      .first()
      .getByRole('button', { name: '撤回' })
      .click();
    await button(main, '撤回').last().click();
    await main.getByText('已撤回').first().waitFor();
    // One recall was sent, as a POST with an empty body.
    expect(server.control.calls(/recall/).map(({ method, body }) => [method, body])).toEqual([['POST', {}]]);
  },
);

/**
 * Leaves out buttons that also contain 管理, so that only the one that publishes is met.
 */
const publish = (main: Page) => button(main, '发布').filter({ hasNotText: '管理' });

walk('what was changed in a pipeline is what gets published, deployed and run', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, '/dataspace/pipelines');
  await main
    .getByRole('row', { name: /项目数据/ })
    .getByRole('button', { name: '编辑' })
    .click();
  await main.getByText('测试', { exact: true }).click();
  await main.getByRole('navigation', { name: '步骤' }).getByRole('button', { name: '数据源' }).click();
  await main.getByLabel('资源').fill('库存快照');
  // Publishing starts with the changed resource still unsaved, so the dialog offers to save and
  // publish in one go.
  await publish(main).click();
  await button(main, '保存并发布').click();
  await main.getByText('已发布', { exact: true }).first().waitFor();
  // The field must still show the new value once the page has taken in the published pipeline.
  await expect.poll(() => main.getByLabel('资源').inputValue()).toBe('库存快照');
  // Both actions follow the same pattern: the first button opens a confirmation, the last one
  // confirms it. Deployment comes before the run.
  for (const action of ['部署', '运行']) {
    await button(main, action).first().click();
    await button(main, action).last().click();
    await main.getByText(action === '部署' ? '已部署' : '已开始运行').waitFor();
  }
  await button(main, '返回').click();
  await main.getByRole('tab', { name: '运行' }).click();
  const run = main.getByRole('row', { name: /项目数据/ }).first();
  await run.getByText('成功').waitFor();
  const stock = await server.store.run(1, { sql: 'select count(*) from 库存快照', values: [] });
  // The run must report as many rows as the newly chosen table holds, which shows that it did not
  // read the earlier resource.
  await expect.poll(() => run.textContent()).toContain(String(stock.data[0]?.[0]));
});

walk('a new pipeline is saved first and then looks up what it reads', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, '/dataspace/pipelines/new');
  await main.getByLabel('名称').fill('门店管道');
  await main.getByRole('combobox', { name: '连接' }).click();
  await main.getByTitle('业务库').click();
  await button(main, '保存').click();
  await main.getByText('管道已创建').waitFor();
  let answer = () => {};
  const until = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Counts reads of a single pipeline. The pattern ends after the number, so lists and deeper
  // paths do not match.
  const reads = () => server.control.calls(/pipeline\/\d+\/$/, 'GET');
  await expect.poll(() => reads().length).toBeGreaterThan(0);
  // The new pipeline's number is not known beforehand, so its path is taken from the first read
  // after it was created.
  const pipeline = reads()[0]!.path;
  // The next change is held back until released below, which gives time to type while it is under
  // way.
  server.control.next(pipeline, { method: 'PATCH', until });
  await main.getByLabel('说明').fill('每日');
  await button(main, '保存').click();
  await expect.poll(() => server.control.calls(pipeline, 'PATCH').length).toBe(1);
  await main.getByLabel('说明').fill('每日库存'); // typed while the save is under way
  answer();
  await main.getByText('管道已更新').waitFor();
  // A second read means that the page has fetched the saved record. This is the moment at which
  // the later text could be overwritten by the older one.
  await expect.poll(() => reads().length).toBeGreaterThan(1);
  await publish(main).click();
  // Without a resource, publishing stops at a message on the field.
  await main.getByText('请填写资源').first().waitFor();
  await button(main, '发现资源').click();
  await main.getByLabel('资源').click();
  await main.getByTitle('库存快照').click();
  await button(main, '发现资源').click();
  await main.getByLabel('资源').click();
  await main.getByTitle('销售明细').waitFor(); // a chosen name hides no other; the list begins near it
  await main.keyboard.press('Escape');
  await publish(main).click();
  await button(main, '保存并发布').click();
  await main.getByText('已发布', { exact: true }).first().waitFor();
  // The last change sent holds the text typed during the save, so neither the answer nor the new
  // read replaced it.
  expect(server.control.calls(pipeline, 'PATCH').at(-1)!.body).toMatchObject({ description: '每日库存' });
});
