/*
 * Takes analyses through reading, arranging and designing, and checks them in the page, in the
 * downloaded workbook and in the records of the sample server. The helpers read the live dashboard
 * from window.reportInstance inside the page, so results are compared as data rows and not as
 * pixels. A walk first waits for the drawing, then acts, then polls until the rows fit, because
 * queries are answered some time after a click. Designers open in a child window while the main
 * window plays the reader; what the reader sees has passed through a save.
 */
import { Workbook } from '@cj-tech-master/excelts';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { LMDashboard } from '../renderer/dashboard/runtime/LMDashboard';
import { button, saveByKey, walk } from './kit/walk';

/** The dashboard of the page, once its regions are drawn. */
async function drawn(page: Page): Promise<void> {
  // The function runs inside the page and is repeated there. Until a dashboard exists the fallback
  // to an empty object yields size 0, so the wait goes on instead of throwing; a chart without
  // rows counts as not drawn either.
  await page.waitForFunction(() => {
    const { charts } = (window.reportInstance as LMDashboard | undefined) ?? {};
    return (charts?.regions?.dataHandler.df?.size ?? 0) > 0;
  });
}

/**
 * Gives the rows as plain arrays, such as [['华东', 1580711]]. It throws when the page has no
 * dashboard yet, so drawn has to come first; a dashboard without the regions chart gives
 * undefined.
 */
const regionsOf = (page: Page) =>
  page.evaluate(() => (window.reportInstance as LMDashboard).charts.regions?.dataHandler.df?.$data);

/** Clicks the bar of a region, which may stand anywhere on the scaled page, and still move there. */
async function clickBar(page: Page, region: string): Promise<void> {
  // The region is handed over as an argument, because the function runs in the page and can't see
  // variables from here.
  const place = await page.evaluate((name) => {
    const { chart, dataHandler } = (window.reportInstance as LMDashboard).charts.regions!;
    if (!chart || !('convertToPixel' in chart)) throw new Error('No drawing');
    // The index of the row serves as the position on the category axis. The name has to be among
    // the rows, as findIndex gives -1 otherwise.
    const row = dataHandler.df!.$data.findIndex(([value]) => value === name);
    // The value 100,000 picks a point low inside the bar: with a bar from zero to 1,580,711 it is
    // well within, whatever the exact height on screen.
    const [x = 0, y = 0] = chart.convertToPixel({ seriesIndex: 0 }, [row, 100_000]) as unknown as number[];
    const box = chart.getDom().getBoundingClientRect();
    // The chart counts in its own unscaled pixels, the mouse in those of the window. A chart 600
    // wide that is shown 300 wide has scale 0.5, so a point at x 200 lies 100 to the right of the
    // box's left edge.
    const scale = box.width / chart.getWidth();
    return { x: box.x + x * scale, y: box.y + y * scale };
  }, region);
  await page.mouse.click(place.x, place.y);
}

const logged = (calls: { body: unknown }[]) => calls.map(({ body }) => (body as { content: string }).content);

walk('from a folder to a printed dashboard: filtered, drilled into and saved', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByText('销售', { exact: true }).last().click();
  await main.getByRole('button', { name: '销售总览' }).click();
  await drawn(main);
  await main.getByRole('combobox', { name: '大区' }).click();
  await main.getByRole('option', { name: '华东' }).click();
  await button(main, '查询').click();
  await expect.poll(() => regionsOf(main)).toEqual([['华东', 1_580_711]]);

  await button(main, '展开目录').click();
  await main.getByText('项目', { exact: true }).first().dblclick();
  await main.getByText('项目跟踪').first().click();
  await drawn(main);
  await button(main, '新窗口打开').click();
  const tracking = await client.window('child', '/report-preview');
  await drawn(tracking);
  const leadOn = button(tracking, '穿透');
  // A click may miss while the layout still moves, so each try works out the place again and
  // clicks anew. isVisible answers at once without waiting, which leaves the repeating to the
  // poll.
  await expect.poll(() => clickBar(tracking, '华东').then(() => leadOn.isVisible())).toBe(true);
  await leadOn.click();
  // The window is found by its report id, since the tracking report already stands in a window
  // with the path /report-preview.
  const opened = async () => (await client.windows()).find((page) => page.url().includes('id=9001'));
  await expect.poll(opened).toBeDefined();
  const overview = (await opened())!;
  await drawn(overview);
  // Drilling hands the clicked region on: the overview opens with the one row of 华东, though nobody
  // chose a filter in it.
  expect(await regionsOf(overview)).toEqual([['华东', 1_580_711]]);

  await button(overview, '打印').click();
  const log = () => logged(server.control.calls('/api/yqt/op_log/'));
  await expect.poll(log).toEqual(['使用了打印操作']);

  // The wait for the download begins before the click; started afterwards it could miss the event.
  const download = overview.waitForEvent('download');
  await button(overview, '导出Excel').click();
  const workbook = new Workbook();
  await workbook.xlsx.readFile(await (await download).path());
  const sheet = workbook.getWorksheet('各大区销售额')!;
  expect([sheet.getCell('A2').value, sheet.getCell('B2').value]).toEqual(['华东', 1_580_711]);
  await expect.poll(log).toEqual(['使用了打印操作', '使用了导出操作']);
});

walk(
  'a query that met a lost server shows no older figures, and is answered when the server is back',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => location.replace('#/report-preview?id=9001'));
    await drawn(main);
    await main.getByRole('combobox', { name: '大区' }).click();
    await main.getByRole('option', { name: '华东' }).click();
    // The port is noted before closing, so that the server can come back under the address the
    // client already uses.
    const port = Number(new URL(server.url).port);
    await server.close();
    await button(main, '查询').click();
    await main.getByText('数据没有加载成功，请重试').first().waitFor();
    // An empty list is expected here: neither the unfiltered rows nor old ones may stay beside the
    // failure message.
    await expect.poll(() => regionsOf(main)).toEqual([]);
    await server.listen(port);
    // Nothing is clicked after the server returns; the page has to repeat the failed query for 华东
    // by itself.
    await expect.poll(() => regionsOf(main)).toEqual([['华东', 1_580_711]]);
  },
);

walk('a visitor reads reports and finds nothing to change them with', async ({ client, server }) => {
  const main = await client.logIn(server, 'visitor');
  await main.getByRole('navigation').getByRole('button', { name: '我的分析' }).click();
  await main.getByRole('button', { name: '销售', exact: true }).click();
  await main.getByRole('button', { name: '销售总览' }).click();
  await drawn(main);
  const names = await main.getByRole('main').getByRole('button').allTextContents();
  // The names are read once, without waiting. Finding this button shows that the toolbar was
  // there, as an empty list would pass the checks for absence below.
  expect(names).toContain('新窗口打开');
  // toContain compares whole entries of the list, so 导出 doesn't cover 导出Excel and both are named.
  for (const forbidden of ['编辑', '公共链接', '申请发布', '删除', '导出', '导出Excel'])
    expect(names).not.toContain(forbidden);
  const folders = main.getByRole('complementary', { name: '目录' });
  for (const name of ['更多', '新建文件夹']) expect(await folders.getByRole('button', { name }).count()).toBe(0);
});

walk(
  'reports are copied, put in order and renamed where they stand, and a published one stays',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => location.replace('#/workspace/analysis?node=9002'));
    // hasText matches a part of the text. Once the copy exists, 车间大屏 fits two rows and last()
    // takes the later one, which is why the steps after that use the full name of the copy.
    const row = (name: string) => main.locator('.yqt-tree .ant-tree-treenode', { hasText: name }).last();
    const choose = async (name: string, action: string) => {
      await row(name).hover();
      await row(name).getByRole('button', { name: '更多' }).click();
      await main.getByRole('menuitem', { name: action }).click();
    };
    await button(main, '展开目录').click(); // beside a report the folders are folded
    // Left without await here, so that the wait already runs when the deletion is chosen;
    // Promise.all then collects both.
    const refusal = main.getByText('已申请发布，不可删除').waitFor(); // it shows for a moment only
    await Promise.all([refusal, choose('车间大屏', '删除')]);
    await choose('车间大屏', '复制');
    await row('车间大屏 副本').waitFor();
    // The drop is one pixel below the upper edge of 生产, to put the copy in front of that row. The
    // checks that follow expect folder 1 and the third line of the tree.
    await row('车间大屏 副本').dragTo(row('生产'), { targetPosition: { x: 60, y: 1 } });
    // The space at the end of the prefix tells the copy 车间大屏 副本 from the original 车间大屏.
    const copy = () => server.areas.reports.reports.find(({ name }) => name.startsWith('车间大屏 '));
    await expect.poll(() => copy()?.folder).toBe(1);
    const names = () => main.locator('.yqt-tree .yqt-node-label').allTextContents();
    await expect.poll(async () => (await names()).slice(0, 3)).toEqual(['全部分析', '销售', '车间大屏 副本']);
    await choose('车间大屏 副本', '重命名');
    await main.getByRole('textbox', { name: '重命名' }).fill('二号车间');
    await main.keyboard.press('Enter');
    await choose('二号车间', '删除');
    await button(main.getByRole('dialog'), '删除').click();
    await expect.poll(() => row('二号车间').count()).toBe(0);
    // One DELETE in the whole walk, the one for the renamed copy: the refused deletion at the
    // start sent none.
    expect(server.control.calls(/report\/\d+\/$/, 'DELETE')).toHaveLength(1);
    expect(server.areas.reports.find(9002, 1)).toBeDefined();
  },
);

/** What the first component of an analysis draws. */
const componentOf = (page: Page) =>
  page.evaluate(() => {
    // Both fallbacks let a poll begin before the dashboard exists; the result is then undefined.
    const { charts = {} } = (window.reportInstance as LMDashboard | undefined) ?? {};
    return Object.values(charts)[0]?.dataHandler.df?.$data;
  });

walk('two fields make a chart, which is saved and found again in the own analyses', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => location.replace('#/workspace/analysis?node=9034'));
  await button(main, '编辑').click();
  const designer = await client.window('child', '/ad-hoc-designer');
  const field = (name: string) =>
    designer.getByRole('region', { name: '数据' }).getByRole('button', { name, exact: true });
  const shelf = (name: string) => designer.getByRole('group', { name, exact: true });
  await field('大区').dragTo(shelf('行'));
  await field('金额').dragTo(shelf('指标'));
  await shelf('指标').getByText('金额 (求和)').waitFor();
  await saveByKey(designer);
  // The undo comes after the save and isn't saved itself. It takes the measure out of the
  // designer, so the figures found in the preview must stem from the saved state.
  await designer.keyboard.press('Control+z');
  await expect.poll(() => shelf('指标').getByText('金额').count()).toBe(0);
  await main.evaluate(() => location.replace('#/report-preview?id=9034'));
  // The row is looked up by its region, so the order of the rows doesn't matter.
  await expect
    .poll(async () => (await componentOf(main))?.find(([region]) => region === '华东'))
    .toEqual(['华东', 1_580_711]);
});

walk(
  'two components and a filter make a dashboard, which filters for its readers as it did for its author',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => location.replace('#/workspace/analysis?node=9031'));
    await button(main, '编辑').click();
    const designer = await client.window('child', '/ad-hoc-designer');
    // The author looks something up meanwhile; what is saved later has to show all the same.
    await main.evaluate(() => location.replace('#/workspace/form'));
    // Waiting for the button to vanish proves that the analysis was left. Without it, the wait
    // after coming back could be met by the button of the old page.
    await button(main, '编辑').waitFor({ state: 'hidden' });
    await main.evaluate(() => location.replace('#/workspace/analysis?node=9031'));
    await button(main, '编辑').waitFor();
    await button(designer, '新建仪表盘').click();
    const resources = designer.getByRole('region', { name: '资源' });
    const page = designer.locator('.lm-canvas_page');
    await button(resources, '大区金额').click();
    await button(designer.getByRole('toolbar', { name: '组件工具' }), '更多').click();
    await designer.getByRole('menuitem', { name: '标题' }).hover();
    await designer.getByRole('menuitem', { name: '编辑标题' }).click();
    // This locator is resolved anew at each use and serves several dialogs in turn. The waits for
    // detached keep the next step from reaching into one that is still closing.
    const dialog = designer.getByRole('dialog');
    // The click sets the caret in the title and nothing is cleared, so typing 合计 turns 大区金额 into
    // 大区金额合计.
    await dialog.getByRole('textbox').last().click();
    await designer.keyboard.type('合计');
    await button(dialog, '确定').click();
    await dialog.waitFor({ state: 'detached' });
    await button(resources, '城市数量').dragTo(page, { targetPosition: { x: 600, y: 40 } });
    await resources.getByRole('tab', { name: '控件' }).click();
    await button(resources, '下拉单选').dragTo(page, { targetPosition: { x: 40, y: 400 } });
    await dialog.getByRole('button', { name: '大区' }).click();
    await button(dialog, '确定').click();
    await dialog.waitFor({ state: 'detached' });
    await button(designer, '预览').click();
    await dialog.getByText('大区金额合计', { exact: true }).waitFor();
    await designer.keyboard.press('Escape');
    await saveByKey(designer);

    // The reader's page reads its report again when the window gets the focus; the event brings
    // that about without touching the real focus.
    await main.evaluate(() => window.dispatchEvent(new Event('focus')));
    await main.getByRole('tab', { name: '仪表盘2' }).click();
    await main.getByRole('combobox', { name: '大区' }).click();
    await main.getByRole('option', { name: '华南' }).click();
    const shown = () =>
      main.evaluate(() => {
        const { charts = {} } = (window.reportInstance as LMDashboard | undefined) ?? {};
        return Object.values(charts).map(({ dataHandler }) => dataHandler.df?.size ?? 0);
      });
    // Row counts are sorted because the order of the components isn't the point; sorting as text
    // is enough for single digits. The 1 belongs to the chart by region, which keeps just 华南, as
    // the next check shows.
    await expect.poll(async () => (await shown()).sort()).toEqual([1, 3, 5]);
    expect(await componentOf(main)).toEqual([['华南', 1_284_698]]);
    await main.getByText('大区金额合计', { exact: true }).waitFor();
  },
);

walk(
  'a chart is moved on its dashboard and a table added; both are there for whoever comes back',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => location.replace('#/workspace/analysis?node=9001'));
    await drawn(main);
    await button(main, '编辑').click();
    const designer = await client.window('child', '/chart-designer');
    const title = designer.getByTitle('客户数', { exact: true });
    await title.waitFor();
    const { x, y } = (await title.boundingBox())!;
    await designer.mouse.move(x + 9, y + 9);
    await designer.mouse.down();
    // Pressed at x + 9 and released at x - 60, the chart goes 69 pixels left, and by the same sum
    // 39 up. The four steps produce moves in between, as a hand would.
    await designer.mouse.move(x - 60, y - 30, { steps: 4 });
    await designer.mouse.up();
    await button(designer, '表格控件').click();
    await designer.getByRole('button', { name: '明细表' }).dragTo(designer.getByTitle('订单数', { exact: true }));
    await saveByKey(designer);

    const shown = () =>
      main.evaluate(() => {
        const { v2Charts = [], v2Layout } = (window.reportInstance as LMDashboard | undefined) ?? {};
        // A missing layout item gives NaN, and a comparison with that fails.
        return { types: v2Charts.map(({ type }) => type), x: Number(v2Layout?.items.customers?.x) };
      });
    // Read before the focus event, while the reader's page still shows the dashboard as it was
    // before the save.
    const before = await shown();
    await main.evaluate(() => window.dispatchEvent(new Event('focus')));
    await expect.poll(async () => (await shown()).types).toEqual([...before.types, 'BaseTable']);
    // Just the direction is checked, since the layout's x need not count in the pixels of the
    // mouse.
    expect((await shown()).x).toBeLessThan(before.x);
  },
);

walk('a drop-down that was placed by hand filters the chart that its author chose', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => location.replace('#/workspace/analysis?node=9001'));
  await button(main, '编辑').click();
  const designer = await client.window('child', '/chart-designer');
  await button(designer, '过滤控件').click();
  await designer.getByRole('button', { name: '单选框' }).click();
  await button(designer, '编辑').click();

  const editor = designer.locator('.lmchart-controlDesigner');
  await editor.getByRole('combobox', { name: '数据集' }).click();
  await designer.getByRole('option', { name: '销售订单' }).click();
  // The same field goes into both zones.
  for (const zone of ['indexs', 'columns']) {
    await editor.locator('[data-id="大区"]').dragTo(editor.locator(`[data-zone="${zone}"]`));
  }
  await editor.getByText('事件', { exact: true }).click();
  await button(editor, '编辑控制范围').click();
  // The scope dialog opens on top of what is there, hence last().
  const scope = designer.getByRole('dialog').last();
  await scope.getByText('智能识别配置').click();
  // One chart is enabled, the same whose rows are checked at the end.
  await scope.getByRole('checkbox', { name: '启用 各大区销售额' }).click();
  await button(scope, '确定').click();
  await button(editor, '保存').click();
  // Three confirmations build on one another: the scope goes into the control, the control into
  // the dashboard, and this saves the dashboard.
  await saveByKey(designer);

  await main.evaluate(() => location.replace('#/report-preview?id=9001'));
  await drawn(main);
  await main.getByRole('radio', { name: '华南' }).click();
  await expect.poll(async () => (await regionsOf(main))?.map(([name]) => name)).toEqual(['华南']);
});
