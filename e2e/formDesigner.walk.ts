import { expect } from 'vitest';
import { button, walk } from './kit/walk';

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
    const ask = async (message: string) => {
      const runs = await main.getByText('输入 2.3K').count();
      await main.getByRole('complementary', { name: 'AI 表单助手' }).getByRole('textbox').fill(message);
      await main.keyboard.press('Enter');
      // The answer repeats the form once more at its end.
      await main.getByText('输入 2.3K').nth(runs).waitFor();
    };
    await ask('生成一个请假单');
    await has('病假证明');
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
    const { schema } = server.areas.forms.find(701).form;
    expect(Object.keys(schema.properties)).toEqual(expect.arrayContaining(['costs', 'phone']));
    expect(schema['x-form-extensions']).toMatchObject({ approval: { mode: 'simple' } });
  },
);
