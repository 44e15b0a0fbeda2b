/*
 * Uses the server from a plain browser, once as a phone and once without a device preset. The walk
 * on the phone is one long path: log in, open pages of the portal, go back through them, then chat
 * with a photo attached and open the page that comes of it. Its steps build on each other, as
 * goBack depends on what was opened before. The calls noted by server.control show what the screen
 * can't, such as whether a dashboard was fetched again.
 */
import { devices } from 'playwright-core';
import { expect } from 'vitest';
import type { LMDashboard } from '../renderer/dashboard/runtime/LMDashboard';
import { walk } from './kit/walk';

walk('on a phone the same login leads to the portal and to the agents', async ({ server, openBrowser }) => {
  const phone = await openBrowser(devices['iPhone 14']);
  await phone.goto(server.url);
  await phone.getByPlaceholder('用户名').fill('demo');
  await phone.getByPlaceholder('密码').fill('movara2026');
  await phone.getByRole('button', { name: '登录' }).click();
  const heading = (name: string) => phone.getByRole('heading', { name, exact: true }).waitFor();
  await heading('集团首页');
  // A page that was made for a desk stands in one column.
  const widthOfPage = () =>
    phone.evaluate(() => (window.reportInstance as LMDashboard | undefined)?.mainEl.el.offsetWidth);
  // The width is undefined until the dashboard exists, which the poll takes as "not yet".
  await expect.poll(widthOfPage).toBe(375);
  const open = async (name: string) => {
    await phone.getByRole('button', { name: '目录' }).click();
    await phone.getByRole('dialog').getByRole('button', { name }).click();
    await heading(name);
  };
  // Counts from the start of the walk, hence 1 and later 2. It asks for "at least", so an
  // additional request does no harm.
  const isOpened = (times: number) =>
    expect.poll(() => server.control.calls('/api/yqt/report/9005/').length).toBeGreaterThanOrEqual(times);
  await open('生产首页'); // phones have a source of its own
  await isOpened(1);
  await open('差旅报销单');
  await phone.getByRole('button', { name: '孙丽' }).first().click();
  const details = phone.getByRole('dialog').getByRole('button', { name: '编辑' });
  await details.waitFor();
  await phone.goBack(); // to the records, and from there to what was open before
  await details.waitFor({ state: 'hidden' });
  await heading('差旅报销单');
  await phone.goBack();
  await heading('生产首页');
  await isOpened(2); // what is only about to open isn't remembered
  // Comes back by the bare address, so the page that opens must be one that was remembered.
  await phone.goto(server.url);
  await phone.reload();
  await heading('生产首页');

  await phone.getByRole('link', { name: '智能体' }).click();
  // Listens before the clicks, as the event would be missed if it came first; it is awaited once
  // the second button has been clicked.
  const chooser = phone.waitForEvent('filechooser');
  await phone.getByRole('button', { name: '添加附件' }).click();
  await phone.getByRole('button', { name: '图片' }).click();
  await (await chooser).setFiles({ name: '现场.png', mimeType: 'image/png', buffer: Buffer.from('png') });
  const photo = phone.getByRole('button', { name: '移除“现场.png”' });
  await photo.waitFor();
  await phone.getByRole('textbox', { name: '消息' }).click();
  const question = '把各城市的销售做成一个可以筛选的页面。';
  await phone.keyboard.type(question);
  const stream = '/api/agents/chat/stream/';
  // Makes the first sending fail, which must leave both the photo and the text in place.
  server.control.next(stream, { status: 503 });
  await phone.getByRole('button', { name: '发送', exact: true }).click();
  await expect.poll(() => server.control.calls(stream).length).toBe(1);
  await photo.waitFor(); // the server has never got it
  await phone.getByRole('button', { name: '发送', exact: true }).click();
  // Nothing was typed again, so the message in the second call, at(1), proves that the text
  // outlived the failure.
  await expect.poll(() => server.control.calls(stream).at(1)?.body).toMatchObject({ message: question });

  const page = phone.getByRole('button', { name: '全国销售页' }).first();
  await page.click();
  const close = phone.getByRole('button', { name: '关闭' });
  await close.waitFor();
  // Back closes the opened page without leaving the chat: its button must still be there
  // afterwards.
  await phone.goBack();
  await close.waitFor({ state: 'hidden' });
  await page.waitFor();
  await phone.getByRole('button', { name: '新对话' }).click();
  await phone.getByText('有什么可以帮您').waitFor();
});

walk('a browser without the client draws the documents of a knowledge base, too', async ({ server, openBrowser }) => {
  const page = await openBrowser();
  await page.goto(server.url);
  await page.getByPlaceholder('用户名').fill('demo');
  await page.getByPlaceholder('密码').fill('movara2026');
  await page.getByRole('button', { name: '登录' }).click();
  // Waits until the login has led somewhere, so that its own change of page can't override the
  // address set next.
  await page.getByRole('button', { name: '新对话' }).first().waitFor();
  await page.evaluate(() => {
    location.hash = '#/ai/knowledge?node=kb-4';
  });
  await page.getByText('销售制度.pdf').click();
  // A canvas in the dialog is the sign that the document is drawn by the page itself.
  await page.getByRole('dialog').locator('canvas').first().waitFor();
});
