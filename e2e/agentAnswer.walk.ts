/*
 * Walks through a demo conversation whose answer stops for permissions and choices. The first two
 * walks compare texts: what was streamed against what a restarted client loads, and what one
 * window shows against another. readConversation supplies the text for that, and openConversation
 * finds the conversation by its title in the second page. The clicks follow the questions in their
 * order, since the answer goes on once the current one is settled. The third walk grants full
 * access first and then waits for the result without answering anything.
 */
import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { button, sendMessage, walk } from './kit/walk';

/** The conversation as the user reads it, without times of day and durations: page and server each take their own. */
const readConversation = (page: Page) =>
  page.getByRole('log').evaluate((list) => list.textContent.replace(/\d\d:\d\d|( · )?(\d+(\.\d+)?[ms]\b ?)+/g, ''));

const openConversation = (page: Page, title: string) =>
  page.getByRole('navigation', { name: '会话' }).getByText(title, { exact: true }).click();

// The text of the streamed answer is the measure here: it is kept in a variable across the
// restart, because the first page is gone afterwards.
walk('an answer with tools, sources and a page reads the same after a restart', async ({ client, server }) => {
  const main = await client.logIn(server);
  const title = await main.title();
  const complaints: string[] = [];
  // Listening starts before the message is sent, so that complaints during the streaming are
  // caught too.
  main.on('console', (message) => /Content Security Policy/.test(message.text()) && complaints.push(message.text()));
  await sendMessage(main, '演示');

  // The server refuses the grant: the call goes on waiting, with the reason.
  await main.getByText('在本机执行“写入文件”？').waitFor();
  // The refusal has to be in place before the click that sends the request.
  server.control.next(/grant-for-conversation/, { status: 403, body: { error: '组织不允许会话授权' } });
  await button(main, '本会话都允许').click();
  await main.getByText('组织不允许会话授权').waitFor();
  // Without the exact match, 允许 would also fit the button 本会话都允许.
  await main.getByRole('button', { name: '允许', exact: true }).click();

  await main.getByRole('radio', { name: '华东' }).click();
  await main.getByText('看哪些指标？').waitFor();
  await button(main, '提交').click();
  await main.getByText('以上为结果。').waitFor();
  await main.getByText('输入 4.8K · 输出 400').waitFor();
  const frame = main.frameLocator('iframe[title="回答中的页面"]').frameLocator('iframe');
  await frame.getByText('图表已运行').waitFor();
  expect(complaints).toEqual([]);
  expect(await main.title()).toBe(title);
  expect(await main.locator('.chat-sdk-citation-marker').count()).toBe(1);
  await main.getByText('const first = rows[1];').waitFor();

  await main.getByText('写入汇总文件').click();
  await main.getByRole('region', { name: '写入文件' }).getByText('月份,金额').waitFor();
  await main.keyboard.press('Escape');
  await main.getByRole('log').getByText('汇总.csv').click();
  await main.getByRole('cell', { name: '120' }).waitFor();
  await main.keyboard.press('Escape');
  const streamed = await readConversation(main);

  await client.restart();
  const again = await client.window('main');
  await openConversation(again, '演示');
  await again.getByText('以上为结果。').waitFor();
  await expect.poll(() => readConversation(again)).toBe(streamed);
});

walk(
  'an open conversation gets what another window answers, and what goes on when nobody does',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await sendMessage(main, '演示');
    await main.getByRole('button', { name: '允许', exact: true }).click();
    await main.getByText('分析哪个区域？').waitFor();
    await main.evaluate(() => window.open(location.href));
    const other = await client.window('child', '/workspace/agent');
    await openConversation(other, '演示');
    await other.getByRole('radio', { name: '华南' }).click();
    await button(other, '提交').click();
    for (const page of [main, other]) await page.getByText('以上为结果。').waitFor();
    // Both pages may still be changing, so each try reads both again; a poll against a fixed text
    // would hold on to one early reading.
    await vi.waitFor(async () => expect(await readConversation(main)).toBe(await readConversation(other)));

    await sendMessage(main, '审批：超时');
    await main.getByText('您没有在时限内确认').waitFor();
    expect(await main.getByText('确认执行“消息发送”？').count()).toBe(0);
  },
);

walk('with full access an agent of the demo writes without a question', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByRole('button', { name: '本机权限' }).click();
  await main.getByRole('radio', { name: '完全访问' }).click();
  await main.keyboard.press('Escape');
  await sendMessage(main, '把上半年各大区的销售写成一份汇总，保存到我的文件夹。');
  await main.getByText('已保存').waitFor();
});
