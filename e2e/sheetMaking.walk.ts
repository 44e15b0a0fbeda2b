/*
 * Makes and changes data sheets in the data centre through its pages: from a query, a processing
 * step, the assistant, a workbook, a file of new rows and a chain of steps. Some walks compare the
 * page with the server's own records, which they read and also change directly to play a
 * colleague. Answers are held back, failed or dropped through `server.control.next`, which has to
 * be set before the click that sends the request. Names and figures come from the sample data, so
 * changes there show up here.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { administrator } from '../sample-server/data/company';
import { button, sendMessage, untilAnswered, walk } from './kit/walk';

const DATA_CENTRE = '#/dataspace/data-center/enterprise-data';
/**
 * Changing the hash moves within the running page and does not load it anew.
 */
const open = (page: Page, address: string) =>
  page.evaluate((to) => {
    location.hash = to;
  }, address);

/** The list of a select can still be closing when the next one opens. */
async function choose(page: Page, label: string, option: string): Promise<void> {
  // The list is looked up in the whole page, not inside the select; among those not hidden, the
  // last one is taken.
  await page.getByRole('combobox', { name: label, exact: true }).click();
  await page.locator('.ant-select-dropdown:not(.ant-select-dropdown-hidden)').last().getByTitle(option).first().click();
}

walk('a sheet of a query keeps its names when the query changes', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, DATA_CENTRE);
  await button(main, '新建数据集').click();
  await main.getByRole('menuitem', { name: '新建数据表' }).click();
  await main.getByRole('textbox', { name: '数据表名称' }).fill('大区销售');
  await choose(main, '来源数据库', '业务库');
  const code = main.locator('.cm-content').first();
  const write = async (sql: string) => {
    await code.click();
    await main.keyboard.press('Control+a');
    // Inserted as one input without key presses, so the editor gets no chance to complete brackets
    // or suggestions between letters.
    await main.keyboard.insertText(sql);
  };
  // Of two runs the last one counts, however late the first answers.
  let answerFirst = () => {};
  // The server keeps the first preview waiting on this promise until the walk resolves it, which
  // makes the late answer certain instead of a matter of timing.
  const until = new Promise<void>((resolve) => {
    answerFirst = resolve;
  });
  server.control.next('/api/yqt/datasheet/preview/', { until });
  await write('select 产品 from 销售订单 group by 1');
  await button(main, '执行').last().click();
  await write('select 大区, sum(金额) as 合计 from 销售订单 group by 1');
  await button(main, '执行').last().click();
  // The second result is already on the page while the first request still hangs.
  await main.getByText('1580711').waitFor();
  answerFirst();
  // Without this wait the count below could run before the late answer had its chance to replace
  // the result.
  await untilAnswered(main);
  expect(await main.getByText('1580711').count()).toBe(1);

  await main.getByText('Excel', { exact: true }).click();
  await main.getByText('数据库 SQL', { exact: true }).click(); // what was typed is still there
  await button(main, '确定').click();
  await main.getByText('添加数据表成功').waitFor();
  const { dataAssets } = server.areas;
  // Looks the record up anew at each call, by name, so it shows the current state and gives
  // undefined once the sheet has another name.
  const made = () => dataAssets.of(1, administrator).find(({ name }) => name === '大区销售')!;
  await main.getByRole('heading', { name: '大区销售' }).waitFor(); // it stands open, wherever its folder is
  await button(main, '编辑').click();
  await code.waitFor();
  made().columns[1] = { ...made().columns[1]!, name: '销售额', note: '含税' }; // by a colleague, meanwhile
  // The changed query keeps both earlier columns and adds a third.
  await write('select 大区, sum(金额) as 合计, count(*) as 订单数 from 销售订单 group by 1');
  await button(main, '确定').click(); // it reads the new query first
  await main.getByText('编辑数据表成功').waitFor();
  // Columns are matched by their name in the query: 合计 keeps the title and note given meanwhile,
  // and the new 订单数 starts with its own name.
  expect(made().columns.map(({ o_name, name, note }) => [o_name, name, note])).toEqual([
    ['大区', '大区', undefined],
    ['合计', '销售额', '含税'],
    ['订单数', '订单数', undefined],
  ]);

  // Another name needs no source: it may be slow, or gone.
  await button(main, '编辑').click();
  await main.getByRole('textbox', { name: '数据表名称' }).fill('大区业绩');
  // If saving a new name ran the query again, it would get this error and the rename would fail.
  server.control.next('/api/yqt/datasheet/preview/', { status: 500 });
  await button(main, '确定').click();
  await main.getByText('大区业绩').first().waitFor();
  // Nothing is found under the old name, so the sheet was renamed and not copied.
  expect(made()).toBeUndefined();
});

walk(
  'processing decides the types of columns, and leaves alone what readers were given',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    const record = () => server.areas.dataAssets.of(1, administrator).find(({ id }) => id === 117)!;
    const columns = () => record().processing_columns!.map(({ name, data_type }) => `${name} ${data_type}`);
    // Runs one round of opening, changing and saving, so that the second round starts from what
    // the server stored in the first.
    const process = async (change: () => Promise<void>) => {
      await open(main, `${DATA_CENTRE}/processing/117`);
      await change();
      await main.getByRole('button', { name: '确定', exact: true }).click();
      await button(main, '保存').click();
      await main.getByText('数据加工已保存').last().waitFor();
      // The message has to vanish, or the next round would take the old one for its own and go on
      // before its save.
      await main.getByText('数据加工已保存').last().waitFor({ state: 'hidden' });
    };
    await process(async () => {
      await button(main, '插入步骤').last().click();
      await main.getByRole('menuitem', { name: '类型转换' }).click();
      await choose(main, '要转换的字段', '编号');
      // Closes the list of fields, which stays open for further choices.
      await main.keyboard.press('Escape');
    });
    expect(columns()).toContain('编号 3');
    // Gives the first output column another name directly on the server, between the two rounds;
    // the next save has to keep it.
    record().processing_config!.output_columns![0]!.name = '部门或人';
    await process(async () => {
      await main
        .getByRole('button', { name: /类型转换/ })
        .first()
        .click();
      await choose(main, '编号', '数字');
    });
    // 编号 went from 3 to 2 with the new target type, while the renamed column kept both its name
    // and its type.
    expect(columns()).toEqual(expect.arrayContaining(['部门或人 3', '编号 2']));
  },
);

walk('the assistant writes a query, and what its author changed meanwhile stays', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, `${DATA_CENTRE}?node=121`);
  await button(main, '编辑').click();
  await button(main, 'AI 助手').click();
  const ask = (text: string) => sendMessage(main.getByRole('complementary', { name: 'AI SQL 助手' }), text);
  const code = main.locator('.cm-content').first();
  await ask('各大区销售额前三');
  // The answer arrives some time after the question, so the editor is polled.
  await expect.poll(() => code.innerText()).toContain('limit 3');
  await button(main, '撤销 AI 更新').click();
  await main.getByText('已撤销 AI 更新').waitFor();
  // Read once, after the message has confirmed the undo.
  expect(await code.innerText()).not.toContain('limit 3');
  let answer = () => {};
  const until = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Holds the assistant's next answer, so that the typing below surely falls between question and
  // answer.
  server.control.next(/chat\/stream/, { until });
  await ask('按月统计');
  await code.click();
  await main.keyboard.insertText('-- mine\n');
  answer();
  await main.getByText('AI 更新未覆盖当前内容').waitFor();
  // The typed line survives because the editor changed after the question was sent.
  expect(await code.innerText()).toContain('-- mine');
});

walk('worksheets of a workbook become sheets, and one message names those that do not', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, DATA_CENTRE);
  await button(main, '新建数据集').click();
  await main.getByRole('menuitem', { name: '新建数据表' }).click();
  await main.getByText('Excel', { exact: true }).click();
  const workbook = await fetch(`${server.url}/media/workbooks/季度经营.xlsx`);
  // The workbook is handed over from memory, with nothing written to disk.
  const file = { name: '季度经营.xlsx', mimeType: '', buffer: Buffer.from(await workbook.arrayBuffer()) };
  await main.locator('input[type=file]').first().setInputFiles(file);
  await main.getByRole('checkbox', { name: '季度经营.xlsx' }).check();
  await main.getByText('季度经营.xlsx / 备用页：工作表没有数据').waitFor();
  // The empty worksheet is taken out of the choice, and the others can then be added.
  await main.getByRole('checkbox', { name: '备用页' }).uncheck();
  await button(main, '费用预算').click();
  await main.getByLabel('表头行数').fill('2');
  // With two header rows the titles are joined, the upper one first: 上半年 over 预算 gives 上半年 预算.
  await main.getByText('上半年 预算').waitFor();
  await button(main, '确定').click();
  await main.getByText('批量添加数据表成功').waitFor();
  const names = server.areas.dataAssets.of(1, administrator).map(({ name }) => name);
  // Other sheets may be there as well, so the list has to contain these names but need not equal
  // them.
  expect(names).toEqual(expect.arrayContaining(['门店销售', '费用预算', '供应商']));
  expect(names).not.toContain('备用页');
});

walk('the rows of next month’s workbook are added once, also when the answer was lost', async ({ client, server }) => {
  // This is the server's own record, kept for the whole walk; the poll further down sees the
  // update through it.
  const sheet = server.areas.dataAssets.of(1, administrator).find(({ name }) => name === '门店日报')!;
  sheet.update_type = 3;
  const main = await client.logIn(server);
  await open(main, DATA_CENTRE);
  await main.getByRole('textbox', { name: '搜索数据表' }).fill(sheet.name);
  await main.getByRole('treeitem').getByText(sheet.name).click();
  await main.getByText('共 120 行').waitFor();
  await main.getByRole('tab', { name: '更新' }).click();
  // The file differs from the sheet in three ways: 销售额 is missing, 天气 is new, and one 客流 is a text
  // and not a number.
  const text = '日期,门店,客流,天气\n2027-02-01,天河店,77,晴\n2027-02-02,天河店,没有统计,雨\n';
  const file = { name: '二月.csv', mimeType: 'text/csv', buffer: Buffer.from(text) };
  await main.locator('input[type=file]').setInputFiles(file);
  await main.getByText('新文件没有这些列，新的行在其中为空：销售额').waitFor();
  await main.getByText('如“没有统计”，不计入合计').waitFor();
  // The server carries out the update, but its answer never arrives, so the page cannot know that
  // it worked.
  server.control.next(`/api/yqt/datasheet/${sheet.id}/`, { method: 'PATCH', drop: 'answer' });
  const update = button(main.getByRole('dialog'), '更新');
  await update.click();
  // Proves that the rows were already taken before the second click. The missing column stays, and
  // the new one goes to the end.
  await expect.poll(() => sheet.columns.map(({ name }) => name)).toEqual(['日期', '门店', '客流', '销售额', '天气']);
  await untilAnswered(main);
  await update.click();
  // 120 rows and 2 new ones make 122; adding them a second time would show 124.
  await main.getByText('共 122 行').waitFor();
  await main.getByRole('columnheader', { name: '天气' }).waitFor();
  await main.getByRole('tab', { name: '更新' }).click();
  await main.getByRole('row', { name: /122\s*二月\.csv/ }).waitFor();
});

walk('a table is built step by step, and saved only as far as it works', async ({ client, server }) => {
  const main = await client.logIn(server);
  await open(main, `${DATA_CENTRE}/visual-data-table?source=101`);
  await main.getByRole('textbox', { name: '数据表名称' }).fill('大区排名');
  const add = async (kind: string) => {
    await button(main, '添加加工步骤').click();
    await main.getByRole('menuitem', { name: kind }).click();
  };
  await add('分组汇总');
  await choose(main, '分组字段', '大区');
  await main.keyboard.press('Escape');
  await choose(main, '字段', '金额');
  // The grouping step has been filled in but not applied, so saving is refused with a message.
  await button(main, '保存').click();
  await main.getByText('请先应用当前步骤的修改').waitFor();
  await button(main, '确定').click();
  await main.getByText('1580711').waitFor();
  await add('排序');
  // The second step works on the result of the first, where the summed column is called sum_金额.
  await choose(main, '字段', 'sum_金额');
  await choose(main, '方向', '降序');
  await button(main, '确定').click();
  // Row 0 is the header, so row 1 holds the largest sum.
  await expect.poll(() => main.getByRole('row').nth(1).innerText()).toContain('华东');
  await button(main, '保存').click();
  await main.getByText('可视化数据表创建成功').waitFor();
  await main.getByRole('heading', { name: '大区排名' }).waitFor(); // it stands open, wherever its folder is
  await main.getByText('1580711').waitFor();
});
