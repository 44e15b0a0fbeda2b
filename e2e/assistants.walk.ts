/*
 * Asks the assistant for two changes to a dashboard, saves, and compares the stored setting with
 * the one from before.
 */
import { expect } from 'vitest';
import type { DashboardConfig } from '../renderer/contracts/dashboard';
import { button, sendMessage, walk } from './kit/walk';

walk('the assistant changes what its author asks for in a dashboard, and nothing else', async ({ client, server }) => {
  const report = server.areas.reports.find(9001, 1)!;
  const before = report.setting as DashboardConfig;
  const main = await client.logIn(server);
  await main.evaluate(() => {
    location.hash = '#/chart-designer?id=9001';
  });
  await button(main, 'AI 助手').click();
  const assistant = main.locator('.chat-sdk-assistant');
  // The number in the message is a running total of changes, so the second request waits for 2.
  const ask = async (message: string, changes: number) => {
    await sendMessage(assistant, message);
    await main.getByText(`助手修改了 ${changes} 次`).waitFor();
  };
  await ask('make the bars red', 1);
  await ask('加一个按城市看数量的柱状图', 2);
  await main.getByRole('button', { name: '保存', exact: true }).click();
  // toBe compares identity: saving puts a new object in place of the setting, while before keeps
  // the old one for comparison.
  await expect.poll(() => report.setting).not.toBe(before);

  const { charts } = report.setting as DashboardConfig;
  expect(charts.slice(0, -1).map(({ id }) => id)).toEqual(before.charts.map(({ id }) => id));
  expect(charts.at(-1)).toMatchObject({ type: 'Bar', dimensions: [{ field: '城市' }], measures: [{ field: '数量' }] });
  const red = charts.filter(({ appearance }) => JSON.stringify(appearance?.chart)?.includes('#d4380d'));
  // Two of the earlier charts are red; the bar chart added later isn't among them.
  expect(red.map(({ id }) => id)).toEqual(['regions', 'products']);
});
