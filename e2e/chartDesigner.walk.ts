/*
 * Drives the chart designer as an author would and then checks the figures that the preview
 * computes. Both walks go the same way: log in, open dashboard 9001 for editing, which brings up
 * the designer as a child window, change one widget, save, and load the preview in the main
 * window. The results are read from `window.reportInstance` inside the page, not from the drawn
 * picture, and they are polled because the report loads in its own time.
 */
import { expect } from 'vitest';
import type { LMDashboard } from '../renderer/dashboard/runtime/LMDashboard';
import { button, saveByKey, walk } from './kit/walk';

walk('another field and another total make another chart, in the dashboard too', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => location.replace('#/workspace/analysis?node=9001'));
  await button(main, '编辑').click();
  const designer = await client.window('child', '/chart-designer');
  await designer.getByTitle('各大区销售额', { exact: true }).click();
  await button(designer, '编辑').click();

  const editor = designer.locator('.lmchart-controlDesigner');
  const chip = (name: string) => editor.locator('.lmchart-chip', { hasText: name });
  await chip('大区').click();
  await designer.getByRole('menuitem', { name: '切换字段' }).hover();
  await designer.getByRole('menuitem', { name: '产品类别' }).click();
  await chip('金额').click();
  await designer.getByRole('menuitem', { name: '聚合方式' }).hover();
  await designer.getByRole('menuitem', { name: '平均值', exact: true }).click();
  await editor.locator('[data-id="城市"]').dragTo(editor.locator('[data-zone="tooltips"]'));
  // The chart editor has a save of its own, which comes before the save of the designer around it.
  await button(editor, '保存').click();
  await saveByKey(designer);

  await main.evaluate(() => location.replace('#/report-preview?id=9001'));
  const drawn = () =>
    main.evaluate(() => {
      const { charts } = (window.reportInstance as LMDashboard | undefined) ?? {};
      // Until the report is there, the optional chain gives undefined, which fails the comparison
      // and lets the poll try again.
      return charts?.regions?.dataHandler.df?.$data.map(([name, value]) => [name, Math.round(Number(value))]);
    });
  await expect.poll(drawn).toEqual([
    ['办公用品', 458],
    ['办公家具', 459],
    ['电子设备', 465],
  ]);
});

walk('a filter drives the charts that its author has chosen, and no others', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => location.replace('#/workspace/analysis?node=9001'));
  await button(main, '编辑').click();
  const designer = await client.window('child', '/chart-designer');
  await designer.getByTitle('大区', { exact: true }).click();
  await button(designer, '编辑').click();
  await designer.getByRole('tab', { name: '事件' }).click();
  await button(designer, '编辑控制范围').click();
  await designer.getByRole('checkbox', { name: '启用 每月销售额' }).uncheck();
  await button(designer, '确定').click();
  await button(designer.locator('.lmchart-controlDesigner'), '保存').click();
  await saveByKey(designer);

  await main.evaluate(() => location.replace('#/report-preview?id=9001'));
  const drawn = () =>
    main.evaluate(() => {
      const { charts } = (window.reportInstance as LMDashboard | undefined) ?? {};
      // A chart that has no data yet counts as 0, so the wait for more than 0 below is also the
      // wait for the load.
      const sumOf = (id: string) =>
        charts?.[id]?.dataHandler.df?.$data.reduce((sum, [, value]) => sum + Number(value), 0) ?? 0;
      return [sumOf('regions'), sumOf('trend')];
    });
  let all = 0;
  // In one look: the page may load again in between.
  const readAll = async () => {
    // `[1]` is the sum of the trend chart, taken before anything is filtered.
    all = (await drawn())[1] ?? 0;
    return all;
  };
  await expect.poll(readAll).toBeGreaterThan(0);
  await main.getByRole('combobox', { name: '大区' }).click();
  await main.getByRole('option', { name: '华东' }).click();
  await button(main, '查询').click();
  // The chart of regions shrinks to the chosen region, while the trend, unchecked above, must
  // still give the sum remembered in `all`.
  await expect.poll(drawn).toEqual([1_580_711, all]);
});
