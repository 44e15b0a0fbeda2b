/*
 * Walks through the pages on which an administrator sets up the agent: model providers, channels,
 * planned tasks and digital employees. The walks work in the dialogs of the client and then
 * compare the requests that the server has recorded, with their bodies and queries, so that they
 * also see what must not be sent. Files are saved without a real dialog: `willChoose` writes the
 * answers into the client's data folder beforehand.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Client } from './kit/Client';
import { button, sendMessage, untilAnswered, walk } from './kit/walk';

/**
 * Changes only the hash, so the page is not loaded again and stays logged in.
 */
const go = (page: Page, route: string) =>
  page.evaluate((hash) => {
    location.hash = hash;
  }, route);

/** The next files that the client's dialogs give. */
const willChoose = (client: Client, ...answers: string[][]) =>
  writeFileSync(join(client.userDataDir, 'dialogs.json'), JSON.stringify(answers));

walk('a provider keeps its key, and a channel in use is deleted on a second word only', async ({ client, server }) => {
  const main = await client.logIn(server);
  const { control } = server;
  await go(main, '/ai/models');
  // The pattern matches a part of the row's name, so the row is still found after " 一" is added.
  const row = main.getByRole('row', { name: /集团模型中心/ });
  await button(row, '编辑').click();
  const editor = main.getByRole('dialog', { name: '编辑供应商' });
  await editor.getByLabel('名称', { exact: true }).first().fill('集团模型中心 一');
  await button(editor, '保存').click();
  await editor.waitFor({ state: 'hidden' });
  await button(row, '测试').click();
  await main.getByText('连接成功').waitFor();
  // Only the changed field may be sent, and only once.
  expect(control.calls(/llm-providers\/[^/]+\/$/, 'PATCH').map(({ body }) => body)).toEqual([
    { name: '集团模型中心 一' },
  ]);
  // Path, query and body become one text, so the name of the key is found wherever it might stand,
  // also in the calls that test the provider.
  const sent = control.calls(/llm-providers/).map(({ path, query, body }) => JSON.stringify([path, query, body]));
  expect(sent.filter((text) => text.includes('api_key'))).toEqual([]);

  await go(main, '/ai/channels');
  const bot = main.getByRole('row', { name: /旧版通知机器人/ });
  // Confirms the first dialog and gives the second, which asks again because the channel is in
  // use. Both rounds below start from here.
  const askToDelete = async () => {
    await button(bot, '更多').click();
    await main.getByRole('menuitem', { name: '删除' }).click();
    await button(main.getByRole('dialog', { name: '删除通道“旧版通知机器人”？' }), '删除').click();
    return main.getByRole('dialog', { name: '仍要删除通道“旧版通知机器人”？' });
  };
  await button(await askToDelete(), '取消').click();
  await bot.waitFor();
  await button(await askToDelete(), '仍然删除').click();
  await bot.waitFor({ state: 'detached' });
  // The first round sends one request without `force` and is then cancelled. The second sends
  // another without it, and only its second confirmation sends "true".
  expect(control.calls(/channels\/[^/]+\/$/, 'DELETE').map(({ query }) => query.force)).toEqual([
    undefined,
    undefined,
    'true',
  ]);
});

walk('a plan that the agent could not keep is not published', async ({ client, server }) => {
  const main = await client.logIn(server);
  await go(main, '/workspace/agent/automation');
  await button(main, '新建任务').click();
  await main.getByLabel('名称').fill('每周客户回访');
  await main.getByLabel('要做的事').fill('列出 30 天没有下单的客户');
  await main.getByRole('combobox', { name: '由谁来做' }).click();
  await main.getByText('数据分析师').last().click();
  await button(main, '保存并制定计划').click();
  await button(main, '起草计划').click();

  const plan = main.getByRole('region', { name: '执行计划' });
  const talk = main.getByRole('complementary', { name: '讨论计划' });
  await talk.getByText('计划已更新，请在左侧查看。').waitFor();
  const publish = button(plan, '发布');
  // Reads the plan only once it can be published, so that no half-written text is compared.
  const draft = async () => {
    await expect.poll(() => publish.isEnabled()).toBe(true);
    return plan.locator('.cm-content').innerText();
  };
  const kept = await draft();
  await sendMessage(talk, '再加一步：抄送经理');
  await talk.getByText('计划没有通过检查，已保留原来的内容。').waitFor();
  // The refused change must leave the text exactly as it was, and it can still be published.
  expect(await draft()).toBe(kept);
  await publish.click();
  await main.getByText('计划已生效', { exact: true }).waitFor();
  // Paths of this machine must not reach the server with a task.
  expect(JSON.stringify(server.control.calls(/automation/).map(({ body }) => body))).not.toContain(client.userDataDir);
});

walk('the secret of a portal is seen once, and its guide runs nothing of its own', async ({ client, server }) => {
  const main = await client.logIn(server);
  const guide = join(client.userDataDir, 'guide.html');
  // Put into a page as it stands, this name would end a script that is open and begin one of its
  // own.
  const hostile = '</script><script>document.title="x"</script>';
  await go(main, '/ai/employees');
  const card = main.getByText('小岭').first();
  await card.click();
  const editor = main.getByRole('dialog', { name: '编辑数字员工' });

  // Closed right after a change, the editor stays closed when its late answer comes.
  await editor.getByText('机器人通道').click();
  // Counts how often the editor has asked for the employee, so that the walk knows when the next
  // request is under way.
  const details = () => server.control.calls(/digital-employees\/[^/]+\/$/, 'GET').length;
  const before = details();
  let answer = () => {};
  const until = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Holds back the next answer until `answer()` is called, which makes it come after the editor
  // was closed.
  server.control.next(/digital-employees\/[^/]+\/$/, { method: 'GET', until });
  await editor.getByRole('switch').last().click();
  // Closing before the request is sent would not test a late answer at all.
  await expect.poll(details).toBe(before + 1);
  await button(editor, '取消').click();
  await editor.waitFor({ state: 'hidden' });
  answer();
  await untilAnswered(main);
  // `isVisible()` does not wait, so the late answer must have arrived before.
  expect(await editor.isVisible()).toBe(false);

  await card.click();
  await editor.getByLabel('昵称').fill(hostile);
  await editor.getByLabel('名称').fill(hostile);
  await button(editor, '保存').last().click();
  await editor.waitFor({ state: 'hidden' });

  await main.getByRole('list', { name: '数字员工' }).getByRole('button', { name: '更多' }).first().click();
  await main.getByRole('menuitem', { name: '对外接入' }).click();
  await button(main, '更换密钥').first().click();
  await main.getByRole('dialog', { name: /更换“/ }).getByRole('button', { name: '更换密钥' }).click();
  const credentials = main.getByRole('dialog', { name: '请保存应用凭证' });
  // Has to be read now, as the dialog shows the secret only this once.
  const secret = await credentials.locator('code').innerText();
  await main.keyboard.press('Escape');
  await button(credentials, '我已保存').click();
  await credentials.waitFor({ state: 'detached' });
  // Looks through the whole markup of the page, so a secret that is merely hidden would be found
  // too.
  await expect.poll(() => main.content()).not.toContain(secret);

  // The answer must be there before the download opens its dialog.
  willChoose(client, [guide]);
  await button(main, '接入指南').click();
  await button(main, '下载').click();
  await main.getByRole('menuitem', { name: '网页（HTML）' }).click();
  // The file may not exist yet or be half written; its closing tag shows that it is complete.
  await expect.poll(() => readFileSync(guide, 'utf8')).toContain('</html>');
  // The parser builds a document without running its scripts, so they can be counted.
  const scripts = await main.evaluate(
    (html) => new DOMParser().parseFromString(html, 'text/html').scripts.length,
    readFileSync(guide, 'utf8'),
  );
  expect(scripts).toBe(0);
});
