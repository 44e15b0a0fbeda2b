/*
 * Walks through conversations with the agent: consent to tools, the list and its menus, drafts,
 * notices, reloads, logout and a server that goes away. Messages are sent in the page, and the
 * sample server answers known texts in known ways. The walks then check the page, the files in the
 * client's data folder, or the calls and open streams that the server has counted. Since `count()`
 * does not wait, checks that something is absent come after a wait for something that shows the
 * page is ready.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { button, sendMessage, walk } from './kit/walk';

/**
 * The title may be a part of the row's text, so a short one can match several rows. Groups are
 * rows of the same list and are found in this way too.
 */
const conversationRow = (page: Page, title: string) =>
  page.getByRole('navigation', { name: '会话' }).getByRole('listitem').filter({ hasText: title });

/**
 * Goes down the menu of a row: all names but the last are hovered to unfold what is below them,
 * and the last is clicked. "移动到分组", "新建分组" hovers the first and clicks the second; with a single
 * name the loop does not run at all.
 */
async function chooseFor(page: Page, title: string, ...path: string[]): Promise<void> {
  const row = conversationRow(page, title);
  await row.hover();
  await button(row, '更多').click();
  await page.getByRole('menuitem', { name: path[0] }).waitFor();
  // While the menu unfolds, its entries still move away under the pointer.
  await page.locator('.ant-dropdown[class*="-enter"]').waitFor({ state: 'detached' });
  for (const [place, name] of path.slice(0, -1).entries()) {
    const next = page.getByRole('menuitem', { name: path[place + 1] });
    const unfold = async () => {
      // Looks first, so that the pointer does not leave an entry that has already unfolded.
      if (await next.isVisible()) return true;
      await page.mouse.move(0, 0); // an entry may have missed the pointer that came while it moved
      await page.getByRole('menuitem', { name }).hover();
      return false;
    };
    // A second between two attempts gives the submenu time to appear before the pointer is taken
    // away again.
    await expect.poll(unfold, { interval: 1000 }).toBe(true);
  }
  await page.getByRole('menuitem', { name: path.at(-1) }).click();
  // A menu that is still closing could lie over what the next step clicks.
  await page.locator('.ant-dropdown:visible').first().waitFor({ state: 'hidden' });
}

walk('a tool runs on this machine only with the user’s consent', async ({ client, server }) => {
  const main = await client.logIn(server);
  // Finds the file in whatever folder below the client's data the tool has put it. The list is
  // empty as long as nothing was written.
  const written = () =>
    readdirSync(client.userDataDir, { recursive: true, encoding: 'utf8' })
      .filter((file) => file.endsWith('汇总.csv'))
      .map((file) => readFileSync(join(client.userDataDir, file), 'utf8'));
  // A locator looks anew each time it is used, so this one serves for several moments of the walk.
  const question = main.getByText('在本机执行“写入文件”？');

  await sendMessage(main, '演示：不同意');
  await question.waitFor();
  // Another conversation knows nothing of it, and the list tells where somebody waits.
  await conversationRow(main, '差旅报销标准').click();
  await main.getByText('一线城市的住宿标准').waitFor();
  // Means something only because the text of the other conversation was awaited before.
  expect(await question.count()).toBe(0);
  await conversationRow(main, '演示：不同意').getByRole('img', { name: '等待您处理' }).waitFor();
  await conversationRow(main, '演示：不同意').click();
  await button(main, '拒绝').click();
  await main.getByText('分析哪个区域？').waitFor();
  // Once the tool is shown as refused and the answer has gone on, no file may follow.
  await main.locator('.chat-sdk-tool-row').getByText('已拒绝').waitFor();
  expect(written()).toEqual([]);

  await button(main, '新对话').first().click();
  await sendMessage(main, '演示：同意');
  // "本会话都允许" contains the same word and would be found too without `exact`.
  await main.getByRole('button', { name: '允许', exact: true }).click();
  await main.getByText('分析哪个区域？').waitFor();
  expect(written()).toEqual(['月份,金额\n1月,120']);
});

walk('a tool that was allowed for a conversation asks again once that is taken back', async ({ client, server }) => {
  const main = await client.logIn(server);
  const question = main.getByText('在本机执行“写入文件”？');
  const request = '把上半年各大区的销售写成一份汇总，保存到我的文件夹。';
  await sendMessage(main, request);
  await question.waitFor();
  await button(main, '本会话都允许').click();
  await main.getByText('已保存。点下面的文件可以预览。').waitFor();
  const space = main.getByRole('region', { name: '本地空间' });
  await space.getByText('本地空间').last().click();
  await space.getByText('销售汇总.csv').waitFor();
  await button(main, '在文件夹中显示').click();
  // The log of the client shows which path it has handed to the system, so no window of a file
  // manager is needed.
  await expect.poll(() => client.log).toMatch(/opened outside: .*local-space.*销售汇总\.csv/);
  await sendMessage(main, request);
  // The second such text belongs to the second request. An unanswered question would hold it back,
  // and the wait would fail.
  await main.getByText('已保存。点下面的文件可以预览。').nth(1).waitFor(); // without a question

  await main.getByRole('button', { name: '本机权限' }).click();
  await main.getByRole('button', { name: '撤销' }).click();
  // The permission must be gone before the next request, which could otherwise still run under it.
  await main.getByText('暂无', { exact: true }).waitFor();
  await main.keyboard.press('Escape');
  await sendMessage(main, request);
  await question.waitFor();
  // The file is there from the requests before, so the question must also say that it will be
  // replaced.
  await main.getByText('将替换已有的文件 销售汇总.csv').waitFor();
});

walk('names, pins, groups and begun messages are there after a restart', async ({ client, server }) => {
  const main = await client.logIn(server);
  await chooseFor(main, '设备停机原因统计', '重命名');
  // The keys go to whatever has the focus, so this works only if the menu entry has put it into
  // the field of the name.
  await main.keyboard.type('停机原因');
  await main.keyboard.press('Enter');
  await chooseFor(main, '停机原因', '置顶会话');
  await conversationRow(main, '停机原因').getByLabel('已置顶').waitFor();
  await chooseFor(main, '供应商交期对比', '移动到分组', '新建分组');
  await main.getByPlaceholder('分组名称').fill('供应商');
  await button(main, '确定').click();
  // A conversation that moves into a group leaves the list itself.
  await expect.poll(() => conversationRow(main, '供应商交期对比').count()).toBe(0);
  await chooseFor(main, '年会预算表模板', '删除会话');
  await main.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await expect.poll(() => conversationRow(main, '年会预算表模板').count()).toBe(0);
  await conversationRow(main, '停机原因').click();
  await main.getByText('最常见的是换模超时').waitFor();
  // Nobody clicks the field here: opening a conversation has to put the focus there.
  await main.keyboard.type('上周呢');
  // A restart before the draft is stored would lose it, and the walk would fail by chance.
  await main.waitForFunction(() => localStorage.getItem('messageDrafts')?.includes('上周呢'));

  await client.restart();
  // The restart ends the old page, so all that follows needs the new one.
  const again = await client.window('main');
  await conversationRow(again, '停机原因').click();
  await again.getByRole('textbox', { name: '消息' }).getByText('上周呢').waitFor();
  await conversationRow(again, '停机原因').getByLabel('已置顶').waitFor();
  await conversationRow(again, '供应商').click();
  await again.getByRole('region', { name: '供应商' }).getByText('供应商交期对比').click();
  await again.getByText('江海铸造').waitFor();
  expect(await conversationRow(again, '年会预算表模板').count()).toBe(0);
});

walk('a click on the desktop notice opens the conversation that waits', async ({ client, server }) => {
  const main = await client.logIn(server);
  await main.getByText('有什么可以帮您').waitFor();
  // Puts a class of its own in place of the system's notices. It keeps the latest one as
  // `window.notice`, so that the walk can click it without a desktop.
  await main.evaluate(() => {
    Object.assign(window, {
      Notification: class {
        constructor() {
          Object.assign(window, { notice: this });
        }
      },
    });
  });
  // Leaves the conversations, so that the click on the notice has to bring the right one back.
  await button(main, '客户端设置').click();
  await main.getByText('主题色').waitFor();
  const waiting = [...server.areas.agentService.conversations.values()].find(({ title }) => title === '差旅报销标准');
  // Calls the tool from the server without any chat. It is not awaited, as it stays open until
  // somebody answers the question.
  server.areas.localTools.call({
    tool_name: 'Write',
    arguments: { path: 'a.txt', content: 'a' },
    conversation_id: waiting?.id,
    requires_confirmation: true,
  });
  // The page sets the handler itself, maybe a moment after it has made the notice.
  await main.waitForFunction('window.notice?.onclick');
  await main.evaluate('window.notice.onclick()');
  await main.getByText('一线城市的住宿标准').waitFor();
  await main.getByText('在本机执行“写入文件”？').waitFor();
});

walk('a page that is loaded again goes on with the answer that is being written', async ({ client, server }) => {
  const main = await client.logIn(server);
  await sendMessage(main, '长跑测试');
  await main.getByText('第 3 批订单已核对').waitFor();
  await main.reload();
  // The text is from before the reload, so the page must fetch what was already written and not
  // only what comes next.
  await main.getByText('第 3 批订单已核对').waitFor();
  await button(main, '停止').click();
  await main.getByText('已停止生成').waitFor();
  // After the reload the answer may come by either path, so both must have ended.
  await expect.poll(() => server.control.streams(/chat\/(stream|subscribe)/).length).toBe(0);
});

walk('a logout ends all answers and leaves nothing for the next user', async ({ client, server }) => {
  const main = await client.logIn(server);
  await sendMessage(main, '长跑测试');
  await main.getByText('第 3 批订单已核对').waitFor();
  // Shows that a stream is open at all; otherwise the 0 after the logout would prove nothing.
  expect(server.control.streams(/chat\/stream/)).toHaveLength(1);
  await button(main, '林清').click();
  await main.getByRole('menuitem', { name: '退出登录' }).click();
  const login = await client.window('login', '/login');
  await expect.poll(() => server.control.streams(/chat\/stream/).length).toBe(0);

  await login.getByPlaceholder('用户名').fill('chenhao');
  await login.getByPlaceholder('密码').fill('movara2026');
  await button(login, '登录').click();
  const next = await client.window('main');
  // The list and the greeting of the next user must be there before the walk can tell that the old
  // message is not.
  await conversationRow(next, '华东经销商授权进度').waitFor();
  await next.getByText('有什么可以帮您').waitFor();
  expect(await next.getByText('长跑测试').count()).toBe(0);
});

walk('a group that was opened while the server was away fills as soon as it is back', async ({ client, server }) => {
  const main = await client.logIn(server);
  const group = conversationRow(main, '经营分析');
  await group.waitFor();
  // A begun message marks the page as in use, so the group has to fill in this very page and not
  // in one that was opened anew.
  await main.getByRole('textbox', { name: '消息' }).click();
  await main.keyboard.type('在用的页面不会重新打开');
  // The client keeps the address it knows, so the server must come back at the same port.
  const { port } = new URL(server.url);
  await server.close();
  await group.click();
  const conversation = main.getByRole('region', { name: '经营分析' }).getByText('经营例会纪要整理');
  await main.getByText('当前处于离线模式').waitFor();
  expect(await conversation.count()).toBe(0);
  await server.listen(Number(port));
  // No second click: the group that is already open has to load by itself.
  await conversation.waitFor();
});

walk('a message written while the server is away can be sent as soon as it is back', async ({ client, server }) => {
  const main = await client.logIn(server);
  await conversationRow(main, '差旅报销标准').waitFor();
  const { port } = new URL(server.url);
  await server.close();
  // The page has to start without its server, and a message can be written nonetheless.
  await main.reload();
  await sendMessage(main, '库存够吗？');
  await main.locator('.chat-sdk-messages').getByText('网络连接失败').waitFor();
  await server.listen(Number(port));
  await conversationRow(main, '差旅报销标准').waitFor();
  // Enter alone is enough only if the message that failed is still in the field and the field has
  // the focus.
  await main.keyboard.press('Enter');
  await main.getByText('项库存低于安全库存').waitFor();
});
