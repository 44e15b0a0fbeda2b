/*
 * Drives the form designer page in a browser against a faked server, and checks both what the user
 * sees and what is sent. `open` serves one form object that stands for the server's state: a PATCH
 * is merged into it, and a test may replace its config to play another person's save. Tests act by
 * role and title, then compare `outline()`, the field tree as one line of text, with the expected
 * order, or look into the bodies that `saved()` gives. Checks that depend on drawing or saving are
 * polled, since both end some time after the click.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FormField, FormSchema } from '../../contracts/form';
import { fakeServer, showRoutes } from '../../shell/ui/testUi';
import FormDesignerPage from './page';

/**
 * `more` is spread last, so it can replace the defaults: the price of a later test gets type
 * "number" this way and keeps the widget "input".
 */
const text = (title: string, more: Partial<FormField> = {}): FormField => ({
  type: 'string',
  widget: 'input',
  title,
  ...more,
});
/**
 * Two tables made here have the same column keys, `amount` and `note`, so only the path through
 * the table tells their columns apart.
 */
const table = (title: string): FormField => ({
  type: 'array',
  widget: 'tableList',
  title,
  items: { type: 'object', properties: { amount: text('金额'), note: text('备注') } },
});

/** Opens the designer; gives what has been sent to the server. */
async function open(properties: Record<string, FormField>) {
  const config: FormSchema = { type: 'object', properties };
  const form = { id: 5, name: '领料单', config };
  // GET and PATCH share the one `form` object. After a PATCH, `form.config` is therefore what the
  // server holds, and a config assigned by a test is what the page gets from its next GET.
  const calls = fakeServer({
    'GET /api/yqt/form/5/': () => form,
    'PATCH /api/yqt/form/5/': ({ body }) => Object.assign(form, body),
    'GET /api/yqt/form/5/data/': () => ({ count: 3, results: [] }),
  });
  showRoutes([{ path: '/schema/:id', element: <FormDesignerPage /> }], { at: '/schema/5' });
  // The button bears the form's name, so it can only show once the form has arrived. Without this
  // wait a test could act on an empty page.
  await expect.element(page.getByRole('button', { name: '领料单' })).toBeVisible();
  return {
    form,
    // Filters the list of calls anew each time, so it can be polled and also sees requests sent
    // after `open` has returned.
    saved: () => calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body as { config: FormSchema }),
  };
}

/**
 * Names match as substrings by default; `exact` keeps a short title from also finding a field
 * whose title contains it.
 */
const field = (name: string) => page.getByRole('group', { name, exact: true });
/** The titles of all fields, with those of a container behind it. */
const outline = () => {
  // Looks at direct children only and descends by calling itself, so a nested field is listed
  // once, inside its container. A group holding 甲, followed by 乙, reads "组(甲) 乙"; an empty group
  // reads "组()".
  const read = (box: Element): string[] =>
    [...box.children]
      .filter((child) => child.matches('.sb-sortable-slot'))
      .flatMap((slot) => {
        const inside = slot.querySelector('[data-container]');
        const title = slot.getAttribute('aria-label') ?? '';
        return inside ? [`${title}(${read(inside).join(' ')})`] : [title];
      });
  return read(document.querySelector('[data-container]')!).join(' ');
};
const undo = () => page.getByRole('button', { name: '撤销' }).click();

/**
 * The grip is near the top left corner of the dragged field. `place` counts from the top left
 * corner of the target and so decides on which side of it the field lands.
 */
async function drag(from: HTMLElement | SVGElement, to: HTMLElement | SVGElement, place: { x: number; y: number }) {
  await userEvent.dragAndDrop(from, to, { sourcePosition: { x: 8, y: 8 }, targetPosition: place });
}

test('fields go where they are dropped, with the mouse and with the keys, and each drag is one step', async () => {
  await open({
    a: text('甲'),
    group: { type: 'object', widget: 'collapse', title: '组', properties: {} },
    b: text('乙'),
  });
  // The selector finds the drop area inside the group, which is the only container among these
  // fields.
  await drag(field('甲').element(), document.querySelector<HTMLElement>('.sb-sortable-slot .sb-canvas-children')!, {
    x: 60,
    y: 20,
  });
  await expect.poll(outline).toBe('组(甲) 乙');
  await drag(field('甲').element(), field('乙').element(), { x: 60, y: 60 });
  await expect.poll(outline).toBe('组() 乙 甲');

  // The keys go to the focused element, so focus comes first. Space picks the field up, two steps
  // up take it past 乙 and into the group, and the second space drops it.
  (field('甲').element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  await userEvent.keyboard(' ');
  await expect.poll(outline).toBe('组(甲) 乙');
  // The states before the three drags, latest first. Had the two arrow presses been recorded as
  // steps of their own, the first undo would stop between them.
  for (const before of ['组() 乙 甲', '组(甲) 乙', '甲 组() 乙']) {
    await undo();
    await expect.poll(outline).toBe(before);
  }
  await page.getByRole('button', { name: '数字', exact: true }).click();
  await expect.poll(outline).toBe('甲 组() 乙 数字');
  // Nothing is clicked in between, so this also shows that a field just added from the palette is
  // the selected one.
  await userEvent.keyboard('{Delete}');
  await expect.poll(outline).toBe('甲 组() 乙');
});

test('settings reach the selected field, also when another one has its key', async () => {
  const { saved } = await open({ one: table('一'), two: table('二') });
  // Searches inside the second table, because the first has a column with the same title and key.
  await field('二').getByRole('group', { name: '金额' }).click();
  await page.getByRole('textbox', { name: 'title' }).or(page.getByLabelText('标题')).first().fill('税额');
  // Ant Design puts a space between the two Chinese characters of a button, hence the optional one
  // in the pattern.
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.poll(() => saved().length).toBe(1);
  const { one, two } = saved()[0]!.config.properties;
  expect(one?.items?.properties?.amount?.title).toBe('金额');
  expect(two?.items?.properties?.amount?.title).toBe('税额');
  // Saving does not end the history: the change can still be taken back afterwards.
  await undo();
  await expect.poll(outline).toBe('一(金额 备注) 二(金额 备注)');
});

test('every field of the outline has a sign, also one that names no control or an older one', async () => {
  // The first field has no widget at all, and the second names "number" where other forms use
  // "inputNumber".
  await open({ byType: { type: 'string', title: '甲' }, older: { type: 'number', widget: 'number', title: '乙' } });
  await page.getByText('大纲树').click();
  const signs = page.getByRole('treeitem').getByRole('img');
  await expect
    .poll(() => signs.elements().map((sign) => sign.getAttribute('aria-label')))
    .toEqual(['font-size', 'form']);
});

test('whoever moves a field away from the values of present records is asked first', async () => {
  const group: FormField = { type: 'object', widget: 'collapse', title: '组', properties: {} };
  const { saved } = await open({ a: text('甲'), group });
  // Both names are exact because a pattern such as /保\s?存/ would also find 仍然保存, the button of the
  // question that this click opens.
  const save = () =>
    page
      .getByRole('button', { name: '保存', exact: true })
      .or(page.getByRole('button', { name: '保 存' }))
      .click();
  await drag(field('甲').element(), document.querySelector<HTMLElement>('.sb-sortable-slot .sb-canvas-children')!, {
    x: 60,
    y: 20,
  });
  await expect.poll(outline).toBe('组(甲)');
  await save();
  await expect.element(page.getByText(/^甲换了位置/)).toBeVisible();
  await page.getByRole('button', { name: /取\s?消/ }).click();
  // Cancelling must send nothing, and must not count as consent: the next save has to ask again.
  expect(saved()).toEqual([]);
  await save();
  await page.getByRole('button', { name: '仍然保存' }).click();
  // The field keeps its key `a` and is now saved among the properties of the group.
  await expect.poll(() => Object.keys(saved()[0]?.config.properties.group?.properties ?? {})).toEqual(['a']);
});

test('whoever removes a field that a formula reads is told whose formula it is', async () => {
  // Both remaining fields depend on the price, but only the expression of `total` uses
  // `$deps.price`; `note` sets a fixed `required`. The pattern below is anchored, so the message
  // has to begin with 合计.
  const dependencies = [{ source: 'price', property: 'value' as const, name: 'price' }];
  const { saved } = await open({
    price: text('单价', { type: 'number' }),
    note: text('备注', { reactions: { dependencies, fulfill: { state: { required: true } } } }),
    total: text('合计', { reactions: { dependencies, fulfill: { state: { value: '{{ $deps.price * 2 }}' } } } }),
  });
  await field('单价').click();
  await userEvent.keyboard('{Delete}');
  const save = page.getByRole('button', { name: '保存', exact: true });
  await save.click();
  await expect.element(page.getByText(/^合计的规则还在读取已删除的字段/)).toBeVisible();
  await page.getByRole('button', { name: '取消' }).click();
  expect(saved()).toEqual([]);
  await save.click();
  await page.getByRole('button', { name: '仍然保存' }).click();
  await expect.poll(saved).toHaveLength(1);
  expect(Object.keys(saved()[0]?.config.properties ?? {})).toEqual(['note', 'total']);
});

test("two people who design one form keep each other's fields, and are asked for one that both have changed", async () => {
  const { form, saved } = await open({ a: text('甲'), b: text('乙'), c: text('丙') });
  const save = async () => {
    // Its wheel may stay after the end of a save, and is a part of its name. Before that end a click does nothing.
    const button = page.getByRole('button', { name: /^(loading )?保存$/ });
    await expect.element(button).not.toHaveClass('ant-btn-loading');
    await button.click();
  };
  const remove = async (name: string) => {
    await field(name).click();
    await userEvent.keyboard('{Delete}');
  };
  await remove('甲');
  // Another person has added 丁 meanwhile and still has 甲, which was removed here. The save has to
  // join both changes: 甲 goes and 丁 stays.
  form.config = { type: 'object', properties: { a: text('甲'), b: text('乙'), c: text('丙'), d: text('丁') } };
  await save();
  await expect.poll(outline).toBe('乙 丙 丁');
  expect(Object.keys(form.config.properties)).toEqual(['b', 'c', 'd']);
  // Undo takes back the removal made here, not the field that came from the other person, so 丁
  // stays in both directions.
  await undo();
  await expect.poll(outline).toBe('甲 乙 丙 丁');
  await page.getByRole('button', { name: '重做' }).click();
  await expect.poll(outline).toBe('乙 丙 丁');

  await remove('乙');
  // The other person has retitled `b`, which is removed here, and `c`, which is untouched here.
  // Only `b` is a conflict; the new title of `c` can be taken without asking.
  form.config = { type: 'object', properties: { b: text('乙二'), c: text('丙二'), d: text('丁') } };
  await save();
  await expect.element(page.getByText(/修改过：乙/)).toBeVisible();
  await page.getByRole('button', { name: '取消' }).click();
  // After cancelling, the first save is still the only one, and 丙 has its old title: nothing is
  // taken over before the answer.
  expect([saved().length, outline()]).toEqual([1, '丙 丁']);
  await save();
  await page.getByRole('button', { name: '覆盖并保存' }).last().click();
  await expect.poll(outline).toBe('丙二 丁');
  expect(Object.keys(form.config.properties)).toEqual(['c', 'd']);
});

test('validation rules without a value are shown instead of being saved with the fields', async () => {
  const { saved } = await open({ a: text('甲') });
  await page.getByText('扩展功能').click();
  await page.getByRole('button', { name: '数据校验' }).click();
  // Switches a validation on without giving it any condition, the state that must not be saved.
  await page.getByRole('switch').first().click();
  await page.getByText('表单设计', { exact: true }).click();
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.element(page.getByText('请添加常规校验条件')).toBeVisible();
  await page.getByRole('switch').first().click();
  await page
    .getByRole('button', { name: /保\s?存/ })
    .first()
    .click();
  // Exactly one request in all: had the refused save sent something, there would be two.
  await expect.poll(() => saved().length).toBe(1);
});

test('a choice without options is shown instead of being saved', async () => {
  const { saved } = await open({ kind: text('类别', { widget: 'select' }) });
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.element(page.getByText('请至少配置一个选项').first()).toBeVisible();
  await page.getByRole('button', { name: '添加选项' }).click();
  await page.getByRole('button', { name: /保\s?存/ }).click();
  // The first body sent already has the option, so the attempt without options sent none. A new
  // option gets the same text as value and as label.
  await expect.poll(() => saved()[0]?.config.properties.kind).toMatchObject({ enum: ['选项1'], enumNames: ['选项1'] });
});

test('an exported form comes back as it was, as one step, and nothing else is taken for one', async () => {
  const { saved } = await open({ one: table('一') });
  await page.getByRole('button', { name: '表单 JSON' }).click();
  await page.getByText('导入', { exact: true }).click();
  const dialog = page.getByRole('dialog');
  const take = async (text: string) => {
    await dialog.getByRole('textbox').fill(text);
    await dialog.getByRole('button', { name: /导\s?入/ }).click();
  };
  // In turn: blank text, broken JSON, valid JSON that is a list, and an object without
  // `properties`.
  for (const [text, message] of [
    ['  ', '请先粘贴表单 JSON'],
    ['{"a"', 'JSON 格式错误，请检查语法'],
    ['[]', '内容不是有效的表单'],
    ['{"a":1}', '内容不是有效的表单'],
  ] as const) {
    await take(text);
    // The last two texts give the same message, which may then be on the page twice; `last` keeps
    // the locator to one element.
    await expect.element(page.getByText(message).last()).toBeVisible();
  }
  // `x-own` is a key the designer does not know. The comparison of the whole config below fails if
  // importing or saving drops it.
  const other = { type: 'object', properties: { b: text('乙') }, 'x-own': { kept: true } };
  await take(JSON.stringify(other));
  await expect.poll(outline).toBe('乙');
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.poll(() => saved()[0]?.config).toEqual(other);
  // One undo leads back to the old form, so the import is a single step.
  await undo();
  await expect.poll(outline).toBe('一(金额 备注)');
});
