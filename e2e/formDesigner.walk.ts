/*
 * Two browser walks through the designer of form 701 on the sample server. In the first the
 * assistant generates a form, the undo button takes it back, and a smaller change is saved. In the
 * second a form is put together by hand from an empty schema, then filled in at two window widths,
 * and the posted records are compared. Both work through the page as a user would, and reach into
 * the server's own objects to prepare the schema or to check what was stored.
 */
import { expect } from 'vitest';
import { button, sendMessage, walk } from './kit/walk';

walk(
  'the assistant makes and changes a form, each time as one step, and what is saved stays',
  async ({ client, server }) => {
    const main = await client.logIn(server);
    await main.evaluate(() => {
      location.hash = '#/schema/701';
    });
    const canvas = main.locator('.sb-canvas');
    const has = (text: string) => canvas.getByText(text, { exact: true }).waitFor();
    await has('费用明细');
    await main.getByRole('button', { name: 'AI 助手' }).click();
    // Counts the usage labels before sending and waits for the one at that index, which exists
    // only when one more has appeared. With one label on the page runs is 1, and nth(1) is the
    // second. A plain wait for the text would be met at once by an earlier answer.
    const ask = async (message: string) => {
      const runs = await main.getByText('输入 2.3K').count();
      await sendMessage(main.getByRole('complementary', { name: 'AI 表单助手' }), message);
      // The answer repeats the form once more at its end.
      await main.getByText('输入 2.3K').nth(runs).waitFor();
    };
    await ask('生成一个请假单');
    await has('病假证明');
    // One click has to bring the old form back, so the whole generated form must count as a single
    // step of the history.
    await main.getByRole('button', { name: '撤销' }).click();
    await has('费用明细');
    await ask('生成一个请假单');
    await has('病假证明');
    await main.getByRole('button', { name: '撤销' }).click();
    await has('费用明细');
    await ask('加一个手机号');
    await has('手机号');
    await button(main, '保存').click();
    await main.getByText('保存成功').waitFor();
    // Read from the server and not from the page: the old field costs must stand beside the new
    // phone, and the approval setting, which the designer was not asked to change, must survive
    // the save.
    const { schema } = server.areas.forms.find(701).form;
    expect(Object.keys(schema.properties)).toEqual(expect.arrayContaining(['costs', 'phone']));
    expect(schema['x-form-extensions']).toMatchObject({ approval: { mode: 'simple' } });
  },
);

walk('a form that was just designed gives the same record on a desktop and on a phone', async ({ client, server }) => {
  const { form } = server.areas.forms.find(701);
  // Emptied before the designer asks for the form, so that it opens with a blank canvas.
  form.schema = { type: 'object', properties: {} };
  const main = await client.logIn(server);
  const go = (route: string) =>
    main.evaluate((to) => {
      location.hash = to;
    }, route);
  await go('#/schema/701');
  const widget = (name: string) => main.getByRole('button', { name, exact: true }).first();
  // Six widgets but five values in the record below: the second 数字 is clicked right after 表格 and
  // becomes a column of that table.
  for (const name of ['单行文本', '开关', '数字', '多选框', '表格', '数字']) await widget(name).click();
  // Slots count from 0, so this is the first 数字. The rule ties it to the switch.
  await main.locator('.sb-sortable-slot').nth(2).click();
  await main.getByText('联动', { exact: true }).click();
  await button(main, '添加联动规则').click();
  await main.getByRole('dialog').getByRole('combobox', { name: '字段' }).click();
  await main.locator('.ant-select-item-option', { hasText: '开关' }).click();
  await button(main, '确定').click();
  await button(main, '保存').click();
  await main.getByText('保存成功').waitFor();

  const records: unknown[] = [];
  main.on('request', (request) => {
    if (request.method() === 'POST' && /form\/701\/data\/$/.test(request.url()))
      records.push(request.postDataJSON().data);
  });
  await go('#/workspace/form?node=701');
  for (const width of [1400, 700]) {
    await main.setViewportSize({ width, height: 900 });
    await button(main, '新增').click();
    const record = main.getByRole('dialog');
    await record.getByRole('textbox').first().fill('甲');
    // The number is not there until the switch is on, which shows that the rule was saved and
    // works.
    expect(await record.getByRole('spinbutton').count()).toBe(0);
    await record.getByRole('switch').click();
    await record.getByRole('spinbutton').fill('12.5');
    // Chosen in the order 3, 1, but expected below as 1, 3: the value follows the order of the
    // options, not of the clicks.
    for (const name of ['选项3', '选项1']) await record.getByText(name, { exact: true }).click();
    await record.getByRole('button', { name: /新增|添加/ }).click();
    // The first number input holds 12.5, the last is the one in the new table row.
    await record.getByRole('spinbutton').last().fill('3');
    await button(record, '保存').click();
    // The next round looks for a dialog again and must not find this one on its way out.
    await record.waitFor({ state: 'detached' });
  }
  const [onDesktop, onPhone] = records as object[];
  // Object.values compares by position, so the keys have to come in the order in which the widgets
  // were added.
  expect(Object.values(onDesktop!)).toEqual(['甲', true, 12.5, ['选项1', '选项3'], [expect.any(Object)]]);
  expect(onPhone).toEqual(onDesktop);
});
