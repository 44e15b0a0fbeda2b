/*
 * Gives a dashboard another theme and a title size of 24 in its designer, saves it by key, and
 * then opens the preview in the main window. The check is made on the computed style there, so it
 * covers the whole way from the theme panel through the saved dashboard to what a reader sees.
 */
import { expect } from 'vitest';
import { button, saveByKey, walk } from './kit/walk';

walk('a dashboard is dressed anew, with larger titles, and its readers see that', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.evaluate(() => location.replace('#/workspace/analysis?node=9001'));
  await button(main, '编辑').click();
  const designer = await client.window('child', '/chart-designer');
  const panel = designer.locator('.lmchart-visual-theme-panel');
  await designer.getByRole('button', { name: '主题', exact: true }).click();
  await panel.getByText('深海蓝幕').click();
  await panel.getByText('自定义').click();
  await panel.getByText('组件', { exact: true }).click();
  const size = panel.locator('.lmchart-font_size input').first();
  await size.fill('24');
  await size.press('Enter');
  await button(panel, '应用').click();
  await saveByKey(designer);

  await main.evaluate(() => location.replace('#/report-preview?id=9001'));
  const title = main.getByTitle('各大区销售额', { exact: true });
  // Size and colour are read together and polled, as the title may be drawn before its style is
  // final.
  const look = () => title.evaluate((element) => [getComputedStyle(element).fontSize, getComputedStyle(element).color]);
  await expect.poll(look).toEqual(['24px', 'rgb(227, 241, 255)']);
});
