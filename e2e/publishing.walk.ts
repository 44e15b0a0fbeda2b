/*
 * Follows a report from the request to publish it, through the approval, into the portal and out
 * by a link with a password; the second walk fills in a form by its link. The client's window does
 * the work inside, while a separate browser without a login plays the visitor. The order matters
 * in the first walk: the portal has the entry after the approval, and the link's address is read
 * in the client before the visitor opens it. The server's calls and records settle what the
 * visitor fetched and stored.
 */
import { expect } from 'vitest';
import type { Spreadsheet } from '../renderer/report/grid/workbook/Spreadsheet';
import { button, walk } from './kit/walk';

walk(
  'a report is published by two people, and read in the portal and by its link',
  async ({ client, server, openBrowser }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => location.replace('#/workspace/analysis?node=9068'));
    await button(main, '申请发布').click();
    await main.getByRole('combobox', { name: '发布位置' }).click();
    await main.locator('.ant-select-tree-title').getByText('办公', { exact: true }).click();
    await button(main.getByRole('dialog'), '确定').click();
    await main.getByText('已提交发布申请').waitFor();

    await main.evaluate(() => location.replace('#/dataspace/publish/pending'));
    // The 7 includes the request just made. Falling to 6 after the approval shows that the list
    // has been brought up to date.
    await main.getByRole('tab', { name: '待审核 (7)' }).waitFor();
    await main.getByRole('button', { name: '订货单' }).click();
    await main.getByText('数据门户目录 / 办公').waitFor();
    await button(main.getByRole('dialog'), '确定').click();
    await main.getByRole('tab', { name: '待审核 (6)' }).waitFor();

    await main.getByRole('navigation').getByRole('button', { name: '数据门户' }).click();
    await main.locator('.yqt-tree').getByText('订货单', { exact: true }).click();
    await main.getByRole('tab', { name: '订货单', selected: true }).waitFor();
    // Sent into the page as source by evaluate, so it mustn't use variables from outside. It gives
    // undefined until the spreadsheet has loaded, and the polls go on.
    const title = () => (window.reportInstance as Spreadsheet | undefined)?.data?.getCell(0, 0)?.text;
    await expect.poll(() => main.evaluate(title)).toContain('订货单');

    await main.evaluate(() => location.replace('#/workspace/analysis?node=9068'));
    await button(main, '公共链接').click();
    await button(main, '新建链接').click();
    await main.getByRole('switch').click();
    const form = main.getByRole('dialog', { name: '新建链接' });
    await form.getByText('所用数据表的所有行和列').waitFor();
    await button(form, '确定').click(); // without a password the link would be open to everybody
    await form.getByText('请输入密码').first().waitFor();
    await form.getByLabel('密码', { exact: true }).fill('yunling');
    await button(form, '确定').click();
    const address = await main.locator('.yqt-link-address').textContent();

    const outside = await openBrowser();
    await outside.goto(address!);
    await outside.getByText('此链接需要密码').waitFor();
    // Requests of the client carry a token, so those without one would be the visitor's. Checked
    // before the password is entered, since afterwards the visitor does fetch the report.
    expect(server.control.calls('/api/yqt/report/9068/').filter(({ headers }) => !headers.authorization)).toEqual([]);
    await outside.getByLabel('密码').fill('yunling');
    await outside.keyboard.press('Enter');
    await expect.poll(() => outside.evaluate(title)).toContain('订货单');
  },
);

walk(
  'whoever has the link to a form sends a record, and finds an empty form again',
  async ({ server, openBrowser }) => {
    const outside = await openBrowser();
    // Fills the form in advance through the address; URLSearchParams encodes the Chinese text and
    // the spaces.
    const values = new URLSearchParams({ traveller: '陈浩', period: '2026-06-01 ~ 2026-06-02', trip_kind: '拜访客户' });
    await outside.goto(`${server.url}/#/share?sid=demo-form&${values}`);
    // Sent without a category, which must bring up the message and leave the form open for the
    // rest.
    await button(outside, '提交').click();
    await outside.getByText('请输入类别').waitFor();
    const { all } = server.areas.forms.find(701);
    // Keeps the number rather than the list, which may grow in place.
    const before = all.length;
    await outside.locator('tr .ant-select').last().click();
    await outside.getByTitle('交通', { exact: true }).click();
    await outside.getByRole('spinbutton').last().fill('120');
    await button(outside, '提交').click();
    await outside.getByText('提交成功，谢谢！').waitFor();
    expect(server.areas.forms.find(701).all).toHaveLength(before + 1);
    // The new record is expected at the front. The values from the address have been translated:
    // the label of trip_kind is stored as "visit", and the first day of the period as start_time.
    expect(server.areas.forms.find(701).all[0]).toMatchObject({
      creator: '公开链接',
      data: { trip_kind: 'visit', start_time: '2026-06-01', costs: [{ kind: '交通' }] },
    });
    await button(outside, '再填一份').click();
    await button(outside, '提交').waitFor();
  },
);
