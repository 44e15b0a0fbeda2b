import { type Browser, chromium, devices } from 'playwright-core';
import { expect } from 'vitest';
import type { SampleServer } from '../sample-server/server';
import { findBrowser } from '../scripts/lib/browser.mjs';
import { walk } from './kit/walk';

const SOON = { timeout: 20_000 };

async function openOnPhone(browser: Browser, server: SampleServer) {
  const phone = await (await browser.newContext({ ...devices['iPhone 14'], locale: 'zh-CN' })).newPage();
  await phone.goto(server.url);
  await phone.getByPlaceholder('用户名').fill('demo');
  await phone.getByPlaceholder('密码').fill('movara2026');
  await phone.getByRole('button', { name: '登录' }).click(SOON);
  return phone;
}

walk('on a phone the same login leads to the portal and to the agents', async ({ server }) => {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  try {
    const phone = await openOnPhone(browser, server);
    const heading = (name: string) => phone.getByRole('heading', { name, exact: true }).waitFor(SOON);
    await heading('集团首页');
    const open = async (name: string) => {
      await phone.getByRole('button', { name: '目录' }).click(SOON);
      await phone.getByRole('dialog').getByRole('button', { name }).click(SOON);
      await heading(name);
    };
    await open('生产首页'); // phones have a source of its own
    await expect.poll(() => server.control.calls('/api/yqt/report/9005/').length, SOON).toBeGreaterThan(0);
    await open('差旅报销单');
    await phone.getByRole('button', { name: '孙丽' }).first().waitFor(SOON);
    await phone.goBack();
    await heading('生产首页');
    await phone.goto(server.url);
    await phone.reload();
    await heading('生产首页');

    await phone.getByRole('link', { name: '智能体' }).click(SOON);
    const chooser = phone.waitForEvent('filechooser');
    await phone.getByRole('button', { name: '添加附件' }).click(SOON);
    await phone.getByRole('button', { name: '图片' }).click(SOON);
    await (await chooser).setFiles({ name: '现场.png', mimeType: 'image/png', buffer: Buffer.from('png') });
    const photo = phone.getByRole('button', { name: '移除“现场.png”' });
    await photo.waitFor(SOON);
    await phone.getByRole('textbox', { name: '消息' }).click(SOON);
    const question = '把各城市的销售做成一个可以筛选的页面。';
    await phone.keyboard.type(question);
    const stream = '/api/agents/chat/stream/';
    server.control.next(stream, { status: 503 });
    await phone.getByRole('button', { name: '发送', exact: true }).click(SOON);
    await expect.poll(() => server.control.calls(stream).length, SOON).toBe(1);
    await photo.waitFor(SOON); // the server has never got it
    await phone.getByRole('button', { name: '发送', exact: true }).click(SOON);
    await expect.poll(() => server.control.calls(stream).at(1)?.body, SOON).toMatchObject({ message: question });

    const page = phone.getByRole('button', { name: '全国销售页' }).first();
    await page.click(SOON);
    const close = phone.getByRole('button', { name: '关闭' });
    await close.waitFor(SOON);
    await phone.goBack();
    await close.waitFor({ state: 'hidden', ...SOON });
    await page.waitFor(SOON);
  } finally {
    await browser.close();
  }
});
