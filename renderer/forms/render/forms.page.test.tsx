/*
 * Checks the form renderer in a browser page, through what its user sees and through the form
 * instance. A typical test builds a schema with `form`, `text` and `rule`, hands it to `open`,
 * sets values, draws, acts on fields found by their labels and compares what `submit` resolves to.
 * `open` leaves the drawing to its caller, because values that are there before the first draw and
 * values that come later are both cases to check. A submit that is stopped resolves to undefined,
 * while a save that throws rejects. Where the order of answers matters, `later` holds them back
 * until the test lets them go.
 */
import { ConfigProvider } from 'antd';
import { use, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle } from '../../../e2e/kit/quiet';
import type { FormField, FormSchema, ReactionRule } from '../../contracts/form';
import type { Json } from '../../contracts/widget';
import { fakeHost, fakeServer, show } from '../../shell/ui/testUi';
import { applyFieldRights } from '../data/model/values';
import type { FormRenderProps } from './createFormRender';
import { FormRender } from './FormRender';
import { recordChecker } from './field/checkRecord';
import { createFormInstance } from './formInstance';
import { registerWidget, type WidgetProps, widgetDefinitions } from './registry';

const form = (properties: Record<string, FormField>, more: Json = {}): FormSchema => ({
  type: 'object',
  properties,
  ...more,
});
/**
 * `more` is spread last, so it can replace the type and the widget too; number fields and selects
 * are built with this helper as well.
 */
const text = (title: string, more: Partial<FormField> = {}): FormField => ({
  type: 'string',
  title,
  widget: 'input',
  ...more,
});
/**
 * The name in `$deps` is what follows the last dot of the source: 'rows[].kind' is read as
 * `$deps.kind`, and 'kind' stays as it is. Two sources of one rule must therefore not end in the
 * same part.
 */
const rule = (state: Json, ...sources: string[]): ReactionRule => ({
  dependencies: sources.map((source) => ({ source, property: 'value', name: source.split('.').at(-1)! })),
  fulfill: { state },
});
/**
 * Gives a promise together with the function that settles it, so that a test decides when an
 * answer arrives. The executor runs at once, which is why `resolve` is set by the time it is
 * returned.
 */
function later() {
  let resolve!: (value: unknown) => void;
  const promise = new Promise<unknown>((done) => {
    resolve = done;
  });
  return { promise, resolve };
}
const box = (name: string) => page.getByRole('textbox', { name });

/**
 * Makes the instance without mounting anything. Values can thus be set before `draw`, like a
 * record that is loaded first, or after it, like one that replaces another.
 */
function open(schema: FormSchema, props: Partial<FormRenderProps> = {}) {
  const instance = createFormInstance();
  const draw = () => show(<FormRender form={instance} schema={schema} {...props} />);
  return { instance, draw };
}

/**
 * The expression reads `$deps.kind`, so a `source` has to end in `kind`, as 'rows[].kind' does.
 */
const onlyFor = (kind: string, source = 'kind') =>
  rule({ visible: `{{ $deps.kind === '${kind}' ? true : false }}` }, source);

test('what was typed into a field that is hidden comes back with it, and is not saved without it', async () => {
  const { instance, draw } = open(
    form({ kind: text('类型'), reason: text('原因', { reactions: onlyFor('其他'), required: true }) }),
  );
  draw();
  await box('类型').fill('其他');
  // The reason is visible, required and still empty, so the submit is stopped and yields
  // undefined.
  expect(await instance.submit()).toBeUndefined();
  await expect.element(page.getByText('请输入原因')).toBeVisible();
  await box('原因').fill('展会');
  await box('类型').fill('拜访');
  await expect.element(box('原因')).not.toBeInTheDocument();
  // 'reason' is missing here although its text is still held: the next change of the type brings
  // 展会 back without typing.
  expect(await instance.submit()).toEqual({ kind: '拜访' });
  await box('类型').fill('其他');
  await expect.element(box('原因')).toHaveValue('展会');
  expect(await instance.submit()).toEqual({ kind: '其他', reason: '展会' });
});

test('a field whose choices are not stored keeps no form closed', async () => {
  // The choices are null instead of a list. The note after the two fields proves that drawing got
  // past them.
  const choices = (widget: string) => ({ type: 'array', widget, title: widget, props: { options: null } }) as never;
  open(form({ a: choices('transfer'), b: choices('checkboxes'), note: text('备注') })).draw();
  await expect.element(box('备注')).toBeVisible();
});

test('a state in one row belongs to that row, also when rows go', async () => {
  const items = form({ kind: text('类别'), reason: text('说明', { reactions: onlyFor('其他', 'rows[].kind') }) });
  const { instance, draw } = open(form({ rows: { type: 'array', widget: 'list1', items } }));
  instance.setValues({ rows: [{ kind: '交通' }, { kind: '其他', reason: 'b' }, { kind: '其他', reason: 'c' }] });
  draw();
  // Row 0 hides its reason, so just two boxes are on the page, and the second one belongs to row
  // 2.
  await expect.element(box('说明').nth(1)).toHaveValue('c');
  await box('类别').first().fill('其他');
  // Row 0 shows its box by now, so `first()` is that of row 0 and no longer that of row 1.
  await box('说明').first().fill('a');
  await box('类别').nth(1).fill('住宿');
  expect(await instance.submit()).toEqual({
    rows: [{ kind: '其他', reason: 'a' }, { kind: '住宿' }, { kind: '其他', reason: 'c' }],
  });
  // The remaining rows move up by one. Visibility that stuck to the index would now show the box
  // of 住宿 and hide the one that holds 'c'.
  await page.getByRole('button', { name: '删除' }).first().click();
  await page.getByRole('button', { name: '确定' }).click();
  await expect.element(box('说明')).toHaveValue('c');
  expect(await instance.submit()).toEqual({ rows: [{ kind: '住宿' }, { kind: '其他', reason: 'c' }] });
});

test('defaults are for new records, and an opened one keeps its values and gaps', async () => {
  // A rule without dependencies: nothing that is typed sets it off, so its value is a kind of
  // computed default.
  const today = { reactions: { fulfill: { state: { value: '{{ $fn.TODAY() }}' } } } };
  const schema = form({
    date: text('日期', today),
    city: text('城市', { default: '上海' }),
    note: text('备注', { reactions: onlyFor('上海', 'kind') }),
    kind: text('类型'),
  });
  const { instance, draw } = open(schema);
  draw();
  await expect.element(box('城市')).toHaveValue('上海');
  // The Swedish locale writes a date as year-month-day in local time, the form in which the field
  // shows it.
  await expect.element(box('日期')).toHaveValue(new Date().toLocaleDateString('sv'));
  // Without `isNew` the values count as a stored record. City and date stay empty and are missing
  // from the result, instead of getting 上海 and today.
  instance.setValues({ kind: '上海', note: 'x' });
  await expect.element(box('备注')).toHaveValue('x');
  await expect.element(box('日期')).toHaveValue('');
  expect(await instance.submit()).toEqual({ kind: '上海', note: 'x' });
  // With `isNew` the gaps are filled again, but a given value wins over the default, so the city
  // is 成都. The earlier `kind` is gone with the old values, which hides the note.
  instance.setValues({ city: '成都' }, { isNew: true });
  await expect.element(box('城市')).toHaveValue('成都');
  await expect.element(box('备注')).not.toBeInTheDocument();
  await expect.element(box('日期')).not.toHaveValue('');
});

test('a save keeps what a rule hides only since its reader does not see what that goes by', async () => {
  const detail = text('说明', { reactions: onlyFor('其他') });
  const schema = form({
    kind: text('类型'),
    note: text('备注'),
    detail,
    more: text('更多', { hidden: '{{ !formData.kind }}' }),
  });
  // The reader gets no `kind`, so both conditions come out as hidden: undefined is not '其他', and
  // `!formData.kind` is true. That says nothing about the real record, hence 'b' and 'c' have to
  // survive the save.
  const { instance, draw } = open(applyFieldRights(schema, { kind: 'hidden' }));
  instance.setValues({ note: 'a', detail: 'b', more: 'c' });
  draw();
  await box('备注').fill('x');
  expect(await instance.submit()).toEqual({ note: 'x', detail: 'b', more: 'c' });
});

test('whoever sees no money leaves no old amount with a quantity that he has changed', async () => {
  const number = (title: string, reactions?: ReactionRule) =>
    text(title, { type: 'number', widget: 'inputNumber', reactions });
  const amount = rule({ value: '{{ $deps.quantity * $deps.price }}' }, 'rows[].quantity', 'rows[].price');
  const items = form({ quantity: number('数量'), price: number('单价'), amount: number('金额', amount) });
  const total = number('合计', rule({ value: '{{ $fn.SUM($deps.amount) }}' }, 'rows[].amount'));
  const schema = form({ rows: { type: 'array', widget: 'list1', items }, total });
  // The values set below hold neither prices nor amounts nor a total, just as a reader without
  // these rights would receive them.
  const rights = { 'rows.price': 'hidden', 'rows.amount': 'hidden', total: 'hidden' };
  const { instance, draw } = open(applyFieldRights(schema, rights));
  instance.setValues({ rows: [{ quantity: 2 }, { quantity: 4 }] });
  draw();
  const quantity = page.getByRole('spinbutton', { name: '数量' }).first();
  await expect.element(quantity).toHaveValue('2');
  // Nothing has been changed yet, so the save mentions none of the hidden fields.
  expect(await instance.submit()).toEqual({ rows: [{ quantity: 2 }, { quantity: 4 }] });
  await quantity.fill('9');
  // The amount of row 0 cannot be computed without its price, so it is sent as '' rather than left
  // out, which would not tell that the old amount is void. Row 1 was not touched and gets no such
  // key. The total adds up the amounts, so it is emptied too.
  expect(await instance.submit()).toEqual({ rows: [{ quantity: 9, amount: '' }, { quantity: 4 }], total: '' });
});

test('a total that needs a hidden price says why it is empty, and is there once somebody sees all of it', async () => {
  const total = text('合计', { type: 'number', widget: 'inputNumber', required: true });
  const formula = rule({ value: '{{ $deps.quantity * $deps.price }}' }, 'quantity', 'price');
  const schema = form({
    quantity: text('数量', { type: 'number', widget: 'inputNumber' }),
    price: text('单价', { type: 'number', widget: 'inputNumber' }),
    total: { ...total, reactions: formula },
  });
  const limited = open(applyFieldRights(schema, { price: 'hidden' }));
  limited.instance.setValues({ quantity: 2, total: 20 });
  limited.draw();
  await page.getByRole('spinbutton', { name: '数量' }).fill('9');
  await expect.element(page.getByText('“合计”要用您看不到的内容来算')).toBeVisible();
  // The total is required, yet the submit passes with '': this user has no way to supply what the
  // formula needs.
  expect(await limited.instance.submit()).toEqual({ quantity: 9, total: '' });
  const { instance, draw } = open(schema);
  instance.setValues({ quantity: 9, price: 10, total: '' });
  draw();
  // `last()` takes the newer form if the field of the first one is on the page as well. The empty
  // total is computed on opening, 9 * 10 = 90, since the price can be seen now.
  await expect.element(page.getByRole('spinbutton', { name: '合计' }).last()).toHaveValue('90');
  expect(await instance.submit()).toEqual({ quantity: 9, price: 10, total: 90 });
});

test('what is said about an empty total does not cover the field in which somebody types', async () => {
  const number = (title: string, more: Partial<FormField> = {}) =>
    text(title, { type: 'number', widget: 'inputNumber', ...more });
  const total = number('合计', {
    reactions: rule({ value: '{{ $deps.quantity * $deps.price }}' }, 'quantity', 'price'),
  });
  // Thirty more fields make the form much taller than the box of 200 pixels, so there is something
  // to scroll.
  const rest = Object.fromEntries(Array.from({ length: 30 }, (_, place) => [`text${place}`, text(`文本 ${place}`)]));
  const schema = applyFieldRights(form({ quantity: number('数量'), price: number('单价'), total, ...rest }), {
    price: 'hidden',
  });
  const instance = createFormInstance();
  instance.setValues({ quantity: 2, total: 20 });
  // The spacer of 150 pixels puts the first field near the lower edge of the scrolling box, where
  // bringing a message about a later field into view could move or cover it.
  show(
    <div style={{ height: 200, overflow: 'auto' }}>
      <div style={{ height: 150 }} />
      <FormRender form={instance} schema={schema} />
    </div>,
  );
  const quantity = page.getByRole('spinbutton', { name: '数量' });
  await quantity.fill('9');
  await expect.element(page.getByText('“合计”要用您看不到的内容来算')).toBeVisible();
  const { x, y, height } = quantity.element().getBoundingClientRect();
  // `elementFromPoint` returns the topmost element at a point. Two pixels above the lower edge of
  // the input that must be the input itself, not a message lying over it.
  expect(document.elementFromPoint(x + 5, y + height - 2)).toBe(quantity.element());
});

test('a margin and a level that were left empty for a hidden price are filled in, and what people have emptied stays so', async () => {
  const formula = (value: string) => rule({ value }, 'price');
  const schema = form({
    price: text('单价', { type: 'number', widget: 'inputNumber' }),
    margin: text('毛利率', { widget: 'percentSlider', reactions: formula('{{ $deps.price / 50 }}') }),
    level: text('级别', {
      widget: 'select',
      enum: ['高', '低'],
      reactions: formula('{{ $deps.price > 5 ? "高" : "低" }}'),
    }),
    remark: text('备注', { reactions: formula('{{ $deps.price + "元" }}') }),
    memo: text('说明', { reactions: formula('{{ $deps.price + "元" }}') }),
    discount: text('折扣', {
      widget: 'select',
      enum: ['', '九折'],
      enumNames: ['无', '九折'],
      reactions: formula('{{ $deps.price > 5 ? "九折" : "" }}'),
    }),
  });
  const { instance, draw } = open(applyFieldRights(schema, { memo: 'readonly' }));
  // The formulas would give "10元" twice and "九折" for the price of 10, so a field that was filled
  // in by mistake would show up in the result.
  const emptied = { remark: '', memo: '', discount: '' };
  instance.setValues({ price: 10, margin: '', level: '', ...emptied });
  draw();
  await expect.element(page.getByText('高')).toBeVisible();
  // The margin is 10 / 50 = 0.2, stored as '20%', and 10 > 5 gives 高. The three emptied fields
  // come back as they were.
  expect(await instance.submit()).toEqual({ price: 10, margin: '20%', level: '高', ...emptied });
});

test('a computed value is written when its result changes, not when its record is opened', async () => {
  const greeting = text('称呼', { value: '{{ formData.name ? formData.name + "先生" : "" }}' });
  const { instance, draw } = open(form({ name: text('姓名'), greeting }));
  instance.setValues({ name: '赵敏', greeting: '赵敏女士' });
  draw();
  // The formula would give 赵敏先生. The stored text stays, because opening the record has changed
  // nothing that the formula reads.
  await expect.element(box('称呼')).toHaveValue('赵敏女士');
  await box('姓名').fill('林清');
  await expect.element(box('称呼')).toHaveValue('林清先生');
  await box('称呼').fill('林总');
  // The typed 林总 stays, since the name has not changed after it and the result of the formula is
  // the same as before.
  expect(await instance.submit()).toEqual({ name: '林清', greeting: '林总' });
});

test('a formula takes back what it has written, and nothing that somebody has typed', async () => {
  // From 2026-03-01 to 2026-03-04 are 3 days of difference, plus 1 makes 4. With an empty `to` the
  // result is undefined, which means that there is nothing to write.
  const days = rule({ value: '{{ $deps.to ? $fn.DAYS($deps.to, $deps.from) + 1 : undefined }}' }, 'from', 'to');
  const { instance, draw } = open(
    form({
      from: text('从'),
      to: text('到'),
      days: text('天数', { type: 'number', widget: 'number', reactions: days }),
    }),
  );
  // The stored 4 equals what the formula yields, so it is treated as the formula's own value and
  // goes when `to` is emptied.
  instance.setValues({ from: '2026-03-01', to: '2026-03-04', days: 4 });
  draw();
  const field = page.getByRole('spinbutton', { name: '天数' });
  await expect.element(field).toHaveValue('4');
  await box('到').fill('');
  await expect.element(field).toHaveValue('');
  await box('到').fill('2026-03-02');
  await expect.element(field).toHaveValue('2');
  await field.fill('9');
  await box('到').fill('');
  // The 9 was typed over the computed 2, so the undefined result does not take it away.
  expect(instance.getValueByPath('days')).toBe(9);
});

test('an amount that a rule has hidden counts in no total, and a measured number can be saved', async () => {
  const total = rule({ value: '{{ $deps.fare + $deps.hotel }}' }, 'fare', 'hotel');
  // The minimum is meant as a number. Taken as a length it would refuse the fare of 10, which has
  // two digits.
  const amount = (title: string, more: Partial<FormField> = {}) =>
    text(title, { type: 'number', widget: 'number', rules: [{ min: 3 }], ...more });
  const { instance, draw } = open(
    form({
      kind: text('类型'),
      fare: amount('交通费'),
      hotel: amount('住宿费', { reactions: onlyFor('出差') }),
      total: amount('合计', { reactions: total }),
    }),
    { removeHiddenData: true },
  );
  draw();
  await box('类型').fill('出差');
  await page.getByRole('spinbutton', { name: '交通费' }).fill('10');
  await page.getByRole('spinbutton', { name: '住宿费' }).fill('300');
  await box('类型').fill('市内');
  // The hotel's 300 is hidden and must count as nothing in the sum: the total is 10, neither 310
  // nor NaN.
  expect(await instance.submit()).toEqual({ kind: '市内', fare: 10, total: 10 });
  await box('类型').fill('出差');
  // The 300 was kept while it was hidden, so the total is 310 again without any typing.
  expect(await instance.submit()).toEqual({ kind: '出差', fare: 10, hotel: 300, total: 310 });
});

test('one letter draws the field that it is typed into and those that read it, also when it draws the page', async () => {
  const drawn: string[] = [];
  // This control notes its title whenever it is drawn, which shows which fields React has
  // rendered.
  registerWidget({
    widget: 'counted',
    component: ({ value, onChange, schema }: WidgetProps<string>) => {
      use(ConfigProvider.ConfigContext); // as all controls of the library do
      drawn.push(String(schema.title));
      return (
        <input aria-label={schema.title} value={value ?? ''} onChange={({ target }) => onChange?.(target.value)} />
      );
    },
  });
  const counted = (title: string, more?: Partial<FormField>) => text(title, { widget: 'counted', ...more });
  const others = Object.fromEntries(Array.from({ length: 20 }, (_, place) => [`f${place}`, counted(`f${place}`)]));
  const schema = form({ a: counted('a'), b: counted('b', { placeholder: '{{ formData.a }}' }), ...others });
  const instance = createFormInstance();
  // The first change sets a state of the page, so the page renders again with the form in it.
  // Fields that have nothing to do with the change must sit that out.
  const Page = () => {
    const [isChanged, setChanged] = useState(false);
    // The object is built anew in each render of `Page`. Its contents are equal but its identity
    // is not, so a comparison by identity would redraw the whole form.
    const look = { configProvider: { componentSize: 'large' }, validateMessages: {} } as const;
    return (
      <>
        {isChanged && 'changed'}
        <FormRender form={instance} schema={schema} {...look} watch={{ '#': () => setChanged(true) }} />
      </>
    );
  };
  show(<Page />);
  await expect.element(box('f19')).toBeVisible();
  // Emptied in place, because the control pushes into this very array. What is in it afterwards
  // was drawn through the typing.
  drawn.length = 0;
  await userEvent.type(box('a'), 'x');
  await expect.element(page.getByText('changed')).toBeVisible();
  // `b` belongs here since its placeholder reads `formData.a`. The set drops repeats: which fields
  // were drawn matters, not how often.
  expect([...new Set(drawn)]).toEqual(['a', 'b']);
});

test('a mistake in a closed panel stops the submit, and the panel opens', async () => {
  // With these settings the panel starts closed, which the check of `aria-expanded` below makes
  // sure of before the submit.
  const panel = { type: 'object', title: '更多', widget: 'collapse', collapsed: false } as const;
  const { instance, draw } = open(
    form({ more: { ...panel, properties: { phone: text('电话', { required: true }) } } }),
  );
  draw();
  await expect.element(page.getByRole('button', { name: '更多' })).toHaveAttribute('aria-expanded', 'false');
  expect(await instance.submit()).toBeUndefined();
  await expect.element(box('电话')).toBeVisible();
  // Opening the panel is not enough: the focus has to land in the field with the mistake, which
  // could not take it while the panel was closed.
  await expect.element(box('电话')).toHaveFocus();
});

test('rows that nobody sees are checked too', async () => {
  const items = form({ name: text('名称', { required: true }) });
  const { instance, draw } = open(form({ rows: { type: 'array', widget: 'drawerList', items, title: '人员' } }));
  // The second row has no name. The list shows its rows as table cells, so no input for that name
  // exists, and the check has to go by the schema and the values.
  instance.setValues({ rows: [{ name: 'a' }, {}] });
  draw();
  await expect.element(page.getByRole('cell', { name: 'a', exact: true })).toBeVisible();
  expect(await instance.submit()).toBeUndefined();
  await expect.element(page.getByText('请输入名称')).toBeVisible();
  // The failed submit has opened the row in question, so its field can be filled in without a
  // click on the edit button.
  await box('名称').fill('b');
  await page.getByRole('button', { name: '确定' }).click();
  await expect.element(page.getByRole('cell', { name: 'b', exact: true })).toBeVisible();
  expect(await instance.submit()).toEqual({ rows: [{ name: 'a' }, { name: 'b' }] });
});

test('a row that is left without confirming is as it was, and so is what was computed from it', async () => {
  const price: FormField = { type: 'number', title: '单价', widget: 'inputNumber' };
  const rows = { type: 'array', widget: 'drawerList', items: form({ price }) } as const;
  const total = text('合计', { reactions: rule({ value: '{{ $fn.SUM($deps.price) }}' }, 'rows[].price') });
  const { instance, draw } = open(form({ rows, total }));
  instance.setValues({ rows: [{ price: 1 }, { price: 2 }], total: 3 });
  draw();
  await page.getByRole('button', { name: '编辑' }).first().click();
  await page.getByRole('spinbutton', { name: '单价' }).fill('8');
  // The change already counts while the row is being edited: 8 + 2 = 10.
  await expect.element(box('合计')).toHaveValue('10');
  // Escape does not throw the change away at once but asks first, and going on with the edit finds
  // the 8 still there.
  await userEvent.keyboard('{Escape}');
  await page.getByRole('button', { name: '继续编辑' }).click();
  await expect.element(page.getByRole('spinbutton', { name: '单价' })).toHaveValue('8');
  await page.getByRole('button', { name: '取消' }).click();
  // Cancelling restores the row and computes the total again: 1 + 2 = 3.
  await expect.element(box('合计')).toHaveValue('3');
  await page.getByRole('button', { name: '新增一项' }).click();
  await page.getByRole('button', { name: '取消' }).click();
  // `toMatchObject` compares the length of arrays too, so a leftover of the cancelled new row
  // would fail here.
  expect(await instance.submit()).toMatchObject({ rows: [{ price: 1 }, { price: 2 }] });
});

test('a row is confirmed without a date that could not be read only by who has heard of it', async () => {
  const items = form({ day: text('日期', { widget: 'date' }) });
  open(form({ rows: { type: 'array', widget: 'drawerList', items } })).draw();
  await page.getByRole('button', { name: '新增一项' }).click();
  await box('日期').click();
  // This text cannot be read as a date by the field, so it never becomes a value.
  await userEvent.keyboard('3/4/2026');
  const confirm = page.getByRole('button', { name: '确定' });
  await confirm.click();
  await expect.element(page.getByText('无法识别“3/4/2026”')).toBeVisible();
  // The second confirmation must come some time after the message to count as informed. Without
  // fake timers `setSystemTime` moves just the date, so real timers go on running.
  vi.setSystemTime(Date.now() + 2000);
  await confirm.click();
  // Puts the real date back; otherwise the tests after this one would run two seconds ahead.
  vi.useRealTimers();
  await expect.element(confirm).not.toBeInTheDocument();
});

test('a column goes with the last row that shows it, and its title follows the values', async () => {
  // The two conditions differ in scope: `rootValue` is the row, so the reason can be hidden in one
  // row and shown in another, while the price goes by the `kind` of the whole form and is the same
  // for each row.
  const columns = {
    kind: text('类别'),
    reason: text('{{ formData.unit + "说明" }}', { hidden: '{{ rootValue.kind !== "其他" }}' }),
    price: text('单价', { reactions: onlyFor('收费', 'kind') }),
  };
  const { instance, draw } = open(
    form({
      kind: text('类型'),
      unit: text('单位'),
      rows: { type: 'array', widget: 'tableList', items: form(columns) },
    }),
  );
  instance.setValues({
    kind: '收费',
    unit: '甲',
    rows: [
      { kind: '交通', reason: '旧' },
      { kind: '其他', reason: '新' },
    ],
  });
  draw();
  // An empty text turns into an empty list, which `flatMap` drops, so heads without a title are
  // not counted.
  const heads = () => [...document.querySelectorAll('th')].flatMap(({ textContent }) => textContent || []);
  // One row of kind 其他 is enough to keep the reason's column, although row 0 hides its own.
  await expect.poll(heads).toEqual(['类别', '甲说明', '单价']);
  await box('类型').fill('免费');
  await box('单位').fill('乙');
  await expect.poll(heads).toEqual(['类别', '乙说明']);
  const { rows } = instance.getFormSnapshot().schema.properties;
  // The snapshot holds settled booleans instead of expressions. A column is hidden there when no
  // row shows it: the reason is false because of row 1, the price true for both rows.
  expect(Object.entries(rows!.items!.properties!).map(([key, { hidden }]) => [key, hidden])).toEqual([
    ['kind', false],
    ['reason', false],
    ['price', true],
  ]);
  // Row 1 was the last one to show the reason, so the column goes with this change.
  instance.setValueByPath('rows[1].kind', '住宿');
  await expect.poll(heads).toEqual(['类别']);
});

test('settings of the whole form reach its fields, and older names of widgets are known', async () => {
  // With expressions switched off below, the title has to appear with its braces, and `hidden`
  // must not hide the field, since its text is not evaluated. `Input` is the older name of the
  // widget.
  const name = text('{{ 1 + 1 }}', { widget: 'Input', hidden: '{{ true }}' });
  const rows: FormField = { type: 'array', widget: 'tableList', items: form({ name: { ...name, title: '{{ 2 }}' } }) };
  const schema = form({ name, rows }, { maxWidth: '120px' });
  const { instance, draw } = open(schema, { globalConfig: { mustacheDisabled: true } });
  const values = { name: 'a', rows: [{ name: 'b' }] };
  instance.setValues(values);
  draw();
  await expect.element(box('{{ 1 + 1 }}')).toHaveValue('a');
  await expect.element(box('{{ 2 }}')).toHaveValue('b');
  // The width is given for the whole form and must show up in the field itself.
  expect(box('{{ 1 + 1 }}').element().getBoundingClientRect().width).toBe(120);
  expect(await instance.submit()).toEqual(values);
});

test('a wide control stays beside its label', async () => {
  const note = text('备注', { widget: 'richText' });
  open(form({ note, name: text('姓名') }, { displayType: 'row', column: 2, labelWidth: 110 })).draw();
  await expect.element(page.getByText('备注')).toBeVisible();
  // `querySelector` takes the first match, so both rectangles belong to the first field, the note.
  const [label, control] = ['label', 'control'].map((part) =>
    document.querySelector(`.ant-form-item-${part}`)!.getBoundingClientRect(),
  );
  // Equal tops and touching edges mean that the control has not wrapped below its label; the width
  // below rules out that it was squeezed to fit.
  expect([control!.top, control!.left]).toEqual([label!.top, label!.right]);
  expect(control!.width).toBeGreaterThan(300);
});

test('the third tab goes, and the others keep their texts', async () => {
  const items = form({ name: text('名称') });
  const { instance, draw } = open(
    form({ rows: { type: 'array', widget: 'tabList', items, props: { tabName: ['甲', '乙'] } } }),
  );
  instance.setValues({ rows: [{ name: 'a' }, { name: 'b' }, { name: 'c' }] });
  draw();
  // There are names for two tabs only, so the third one goes by its number.
  await page.getByRole('tab', { name: '3' }).click();
  await expect.element(box('名称')).toHaveValue('c');
  await page.getByRole('tab', { name: '乙' }).click();
  // The second delete button belongs to 乙, which holds 'b'. Afterwards the tab before it is shown,
  // and 'c' moves to the second place with its value intact.
  await page.getByRole('tablist').getByTitle('删除').nth(1).click();
  await page.getByRole('button', { name: '确定' }).click();
  await expect.element(box('名称')).toHaveValue('a');
  expect(await instance.submit()).toEqual({ rows: [{ name: 'a' }, { name: 'c' }] });
});

test('the submit waits for uploads, and a refused save leaves all that was typed', async () => {
  const saved: unknown[] = [];
  const refusal = new Error('refused');
  const { instance, draw } = open(form({ name: text('姓名'), file: text('文件') }), {
    beforeFinish: (values) => ({ ...values, extra: 1 }),
    onFinish: (values) => {
      saved.push(values);
      // Just the first save is refused, so the same instance can be submitted again without typing
      // anything anew.
      if (saved.length === 1) throw refusal;
    },
  });
  draw();
  await box('姓名').fill('林清');
  const upload = later();
  instance.waitFor(upload.promise);
  // Not awaited on purpose: the submit hangs on the upload, and the file is set meanwhile. Values
  // read at the start would lack it.
  const submitted = instance.submit();
  instance.setValueByPath('file', 'a.pdf');
  upload.resolve(undefined);
  // The caller gets the very error that `onFinish` threw, not undefined as after a failed check.
  await expect(submitted).rejects.toBe(refusal);
  await expect.element(box('姓名')).toHaveValue('林清');
  expect(await instance.submit()).toEqual({ name: '林清', file: 'a.pdf', extra: 1 });
  instance.waitFor(Promise.reject(new Error('no network')));
  // A failed upload stops the submit before `onFinish`, which is why `saved` still has two
  // entries.
  expect(await instance.submit()).toBeUndefined();
  expect(saved).toHaveLength(2);
});

test('an upload that ends after its record has gone adds its file to no other', async () => {
  const answer = later();
  // The request hangs until `answer` is resolved, so the record can be replaced while the upload
  // is under way.
  vi.stubGlobal('fetch', async () => Response.json(await answer.promise));
  const { instance, draw } = open(form({ files: { type: 'array', title: '附件', widget: 'upload' } }));
  draw();
  await expect.element(page.getByRole('button', { name: '上传文件' })).toBeVisible();
  await userEvent.upload(page.elementLocator(document.querySelector('input[type=file]')!), new File(['x'], 'a.txt'));
  await expect.element(page.getByText('a.txt')).toBeVisible();
  // Replaces the record in the middle of the upload. The answer that follows belongs to the
  // earlier one and must not add a.txt to this list.
  instance.setValues({ files: [{ url: '/media/b.txt', name: 'b.txt', type: 'txt' }] });
  answer.resolve({ file: '/media/a.txt' });
  await expect.element(page.getByText('b.txt')).toBeVisible();
  expect(await instance.submit()).toMatchObject({ files: [{ name: 'b.txt' }] });
});

/**
 * A file input is commonly invisible and has no useful role, so it is looked up by its type, and
 * polled for because the control may not be there at once.
 */
const pick = async (name: string) => {
  await expect.poll(() => document.querySelector('input[type=file]')).not.toBeNull();
  await userEvent.upload(page.elementLocator(document.querySelector('input[type=file]')!), new File(['x'], name));
};
const filesOf = (values: unknown) => (values as { name: string }[]).map(({ name }) => name);

test('a file reaches its field also when that is hidden meanwhile, and one that was called off doesn’t', async () => {
  fakeHost({});
  const answer = later();
  vi.stubGlobal('fetch', async ({ signal }: Request) => {
    // A request that was called off before it is sent fails here, as a real fetch would.
    signal.throwIfAborted();
    return Response.json(await answer.promise);
  });
  const files: FormField = { type: 'array', title: '附件', widget: 'upload', reactions: onlyFor('有') };
  const { instance, draw } = open(form({ kind: text('类型'), files }));
  instance.setValues({ kind: '有' });
  draw();
  await pick('a.txt');
  await expect.element(page.getByText('a.txt')).toBeVisible();
  await pick('b.txt');
  await page.getByRole('button', { name: '移除 b.txt' }).click();
  // The field is gone from the page while a.txt is still on its way, so the answer cannot rely on
  // a mounted control.
  await box('类型').fill('无');
  // Any request still waiting gets this same answer, so b.txt would turn up in the list if calling
  // it off had no effect.
  answer.resolve({ file: '/media/a.txt' });
  await expect.element(page.getByText('a.txt 上传成功')).toBeVisible();
  await box('类型').fill('有');
  expect(filesOf((await instance.submit())?.files)).toEqual(['a.txt']);
});

test('a row is confirmed with the file that is still on its way, and left without it', async () => {
  fakeHost({});
  let answer = later();
  // `answer` is read when a request is made. Assigning a new one later gives the second upload its
  // own promise and leaves the first alone.
  vi.stubGlobal('fetch', async () => Response.json(await answer.promise));
  const files: FormField = { type: 'array', title: '附件', widget: 'upload', required: true };
  const { instance, draw } = open(form({ rows: { type: 'array', widget: 'drawerList', items: form({ files }) } }));
  instance.setValues({ rows: [{}] });
  draw();
  await page.getByRole('button', { name: '编辑' }).click();
  await pick('a.txt');
  // The files are required and none has arrived yet. Confirming has to wait for the upload instead
  // of refusing the row, and the dialog closes after the answer.
  await page.getByRole('button', { name: '确定' }).click();
  answer.resolve({ file: '/media/a.txt' });
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  answer = later();
  await page.getByRole('button', { name: '编辑' }).click();
  await pick('b.txt');
  await page.getByRole('button', { name: '取消' }).click();
  // This answer comes after the row was left, so it must not reach the confirmed row, which keeps
  // a.txt alone.
  answer.resolve({ file: '/media/b.txt' });
  const { rows } = (await instance.submit()) as { rows: Json[] };
  expect(filesOf(rows[0]?.files)).toEqual(['a.txt']);
});

test('late work of a script reaches the record that it was begun for, and no other', async () => {
  const answers: ReturnType<typeof later>[] = [];
  fakeServer({
    'GET /api/yqt/form/data/option_values/': () => {
      // Each call gets a promise of its own, so the answers can be given in another order than the
      // requests were made.
      answers.push(later());
      return answers.at(-1)!.promise;
    },
  });
  const run = `
    const source = { sourceType: 'form', relatedFormId: 703, relatedFormFieldId: 'name' };
    $fn.loadOptions(source).then((options) => { $self.value = options[0].value; });`;
  const { instance, draw } = open(form({ device: text('设备', { reactions: { fulfill: { run } } }) }));
  draw();
  await expect.poll(() => answers.length).toBe(1);
  // A reset begins a new record: the script runs again while its first request is still open.
  instance.resetFields();
  await expect.poll(() => answers.length).toBe(2);
  answers[1]!.resolve(['新']);
  await expect.element(box('设备')).toHaveValue('新');
  // This answer is for the record before the reset. Written now, it would replace 新 with 旧.
  answers[0]!.resolve(['旧']);
  instance.setValues({});
  await expect.poll(() => answers.length).toBe(3);
  // The third run was set off by opening a stored record, which keeps its gaps, so the first
  // option is not filled in.
  answers[2]!.resolve(['默认']);
  // That something does not happen can be checked only after pending work has ended; straight away
  // the field would be empty in any case.
  await untilIdle();
  await expect.element(box('设备')).toHaveValue('');
});

test('a form that is drawn before its schema has come begins when it is there', async () => {
  // `draw` is not used here: the instance gets its values before any form with a schema is on the
  // page.
  const { instance } = open(form({}));
  instance.setValues({ start: 'a', end: 'b' });
  // The field is called `period` but is bound to `start`, so it has to show 'a'.
  const period = text('时间', { bind: 'start' });
  // Each render of `Page` puts its state setter here, so that the test can bring the schema in
  // from outside.
  let setSchema: (schema: FormSchema) => void = () => {};
  const Page = () => {
    const [schema, change] = useState<FormSchema>();
    setSchema = change;
    return <FormRender form={instance} schema={schema} footer="…" />;
  };
  show(<Page />);
  await expect.element(page.getByText('…')).toBeVisible();
  setSchema(form({ period }));
  await expect.element(box('时间')).toHaveValue('a');
});

test('a source of options is read once for all rows, and an old answer is dropped', async () => {
  const answers = new Map<string, ReturnType<typeof later>>();
  const calls = fakeServer({
    'GET /api/yqt/form/data/option_values/': ({ query }) => {
      const answer = later();
      // Kept by the id of the form that was asked for, so the old and the new source can be
      // answered separately.
      answers.set(query.form_id!, answer);
      return answer.promise;
    },
  });
  const source = (relatedFormId: string) => ({ sourceType: 'form', relatedFormId, relatedFormFieldId: 'name' });
  const device = text('设备', { widget: 'select', props: { optionSourceConfig: source('703') } });
  const { instance, draw } = open(form({ rows: { type: 'array', widget: 'tableList', items: form({ device }) } }));
  instance.setValues({ rows: [{}, {}, {}] });
  draw();
  // Three rows use the same source, and a single request serves them.
  await expect.poll(() => calls.length).toBe(1);
  // Changes the source of the column while the first request is unanswered.
  instance.setSchemaByPath('rows[].device', { props: { optionSourceConfig: source('704') } });
  await expect.poll(() => calls.length).toBe(2);
  // The outdated answer comes first, when there is no newer one yet that could cover it.
  answers.get('703')!.resolve(['old']);
  // The two answers differ in shape: a bare list of texts above, and here a list of label and
  // value under `results`.
  answers.get('704')!.resolve({ results: [{ label: '空压机', value: 3 }] });
  await page.getByRole('combobox').nth(2).click();
  await expect.element(page.getByTitle('空压机')).toBeVisible();
  expect(page.getByTitle('old').elements()).toEqual([]);
});

test('a pattern of any kind is tried without a halt of the page', async () => {
  // The nested repetition can split a run of letters in a huge number of ways, and a backtracking
  // engine tries them when the end does not match, so the time grows steeply with the length.
  const slow = { pattern: '^([a-zA-Z0-9.]+)+@example$', message: '不是邮箱' };
  // Fifty optional letters before a '!'. The 35 letters typed below can be spread over them in
  // countless ways, and without the '!' each of these fails.
  const withOptionalSigns = { pattern: `^${'[a-z]?'.repeat(50)}!$`, message: '没有感叹号' };
  const schema = form({
    mail: text('邮箱', { rules: [slow] }),
    code: text('编号', { rules: [{ pattern: '^(\\d{2}-)+\\d$' }, { max: 9, message: '太长' }] }),
    plain: text('型号', { rules: [{ pattern: '^[A-Z]\\d+$' }, { pattern: '(' }] }),
    call: text('口号', { rules: [withOptionalSigns] }),
  });
  const { instance, draw } = open(schema);
  draw();
  let longest = 0;
  let before = performance.now();
  // A tick is due every 10 ms. If the page is blocked, the next tick comes late, so the longest
  // gap is the longest halt.
  const clock = setInterval(() => {
    longest = Math.max(longest, performance.now() - before);
    before = performance.now();
  }, 10);
  await box('邮箱').fill('somebody.with.a.long.name.at.home.example');
  await box('编号').fill('12-3-');
  await box('型号').fill('a1');
  await box('口号').fill('onwards'.repeat(5));
  await expect.element(page.getByText('不是邮箱')).toBeVisible();
  await expect.element(page.getByText('没有感叹号')).toBeVisible();
  // '12-3-' lacks the second digit of its group, and 'a1' begins with a small letter. Neither
  // pattern has a message of its own, so the general one appears twice.
  await expect.poll(() => page.getByText('格式不正确').elements()).toHaveLength(2);
  clearInterval(clock);
  expect(longest).toBeLessThan(5000);
  await box('邮箱').fill('a.b@example');
  await box('编号').fill('12-34-5');
  await box('型号').fill('A1');
  await box('口号').fill('onwards!');
  const right = { mail: 'a.b@example', code: '12-34-5', plain: 'A1', call: 'onwards!' };
  expect(await instance.submit()).toEqual(right);

  // Imported records hear the same as typed ones.
  const check = recordChecker(schema, (key) => key);
  expect(await check(right)).toEqual([]);
  // The same pattern runs here outside a drawn form. Just the two values that were made wrong are
  // reported, under the titles of their fields.
  const wrong = await check({ ...right, mail: 'somebody.with.a.long.name.at.home.example', code: '12-3-' });
  expect(wrong.map(({ title }) => title)).toEqual(['邮箱', '编号']);
});

test('markup, handlers and scripts of an author reach neither the page nor its user', async () => {
  // If the handler survived, the image would fail to load and change the title of the page. The
  // bold text beside it is harmless and should still be shown.
  const attack = '<img src=x onerror="document.title=\'hacked\'"><b>粗</b>';
  const { draw } = open(
    form({
      name: text('姓名', {
        tooltip: attack,
        extra: attack,
        props: {
          dangerouslySetInnerHTML: { __html: attack },
          onClick: 'alert(1)',
          ref: 'x',
          inputProps: { onFocus: 'x' },
        },
        placeholder: '{{ "".constructor.constructor("return document.title = \'hacked\'")() }}',
      }),
    }),
  );
  // React reports misplaced handlers and unknown properties through `console.error`, so silence at
  // the end means that they were dropped before they got to an element.
  const warn = vi.spyOn(console, 'error').mockImplementation(() => {});
  draw();
  await expect.element(page.getByText('粗')).toBeVisible();
  // Focuses and clicks the field, which would set off the handlers given as text.
  await box('姓名').click();
  expect(document.title).not.toBe('hacked');
  expect(document.querySelector('[onerror]')).toBeNull();
  expect(warn).not.toHaveBeenCalled();
});

test('no setting makes a field of any kind another element than its control', async () => {
  const frame = { srcDoc: '<script>parent.document.title = "hacked"</script>', src: '/x' };
  // These are keys under which component libraries commonly let a caller choose the element or its
  // parts.
  const kinds = ['component', 'components', 'as', 'tagName', 'inputElement', 'prefixCls'].map((key) => [key, 'iframe']);
  const settings = { ...frame, ...Object.fromEntries(kinds), children: 'iframe', components: { input: 'iframe' } };
  const props = { ...settings, inputProps: settings, open: true, options: [{ label: '甲', value: '甲', ...settings }] };
  // Taken from the registry, so a widget that is registered there is covered without a change
  // here.
  const names = widgetDefinitions().map(({ widget }) => widget);
  const fields = names.map((widget) => [widget, { type: 'string', widget, title: widget, props, ...settings }]);
  vi.spyOn(console, 'error').mockImplementation(() => {}); // the library finds some of the settings odd
  const { draw } = open(form({ ...Object.fromEntries(fields), last: text('最后') }));
  draw();
  await expect.element(box('最后')).toBeInTheDocument();
  await untilIdle();
  // Guards against an empty pass: with few or no widgets drawn, the search below would find
  // nothing either.
  expect(names.length).toBeGreaterThan(30);
  // Compares the markup itself, not a count, so that a failure shows the element; the cut keeps
  // that readable.
  expect([...document.querySelectorAll('iframe, [srcdoc]')].map(({ outerHTML }) => outerHTML.slice(0, 200))).toEqual(
    [],
  );
});

test('a function of an author never draws a piece of the page', async () => {
  const html = '\'<img src=x onerror="document.title=1">\'';
  // The function copies the element that it is given and changes its type to a div with markup of
  // its own. React would draw that if the result were used.
  const redraw = `{{ (part) => ({ ...part, type: 'div', props: { dangerouslySetInnerHTML: { __html: ${html} } } }) }}`;
  const { draw } = open(
    form({
      kind: { type: 'string', widget: 'select', enum: ['甲'], props: { open: true, popupRender: redraw } },
      time: { type: 'range', widget: 'timeRange', title: '时段', props: { open: true, panelRender: redraw } },
      name: text('姓名', { removeBtn: { text: '移除', dangerouslySetInnerHTML: { __html: 'x' }, href: '/x' } }),
    }),
  );
  draw();
  await expect.element(page.getByTitle('甲')).toBeVisible();
  // antd puts a space between the two Chinese characters of a button, hence the optional one in
  // the pattern.
  await expect.element(page.getByRole('button', { name: /移\s?除/ })).toBeVisible();
  expect(document.querySelector('[onerror]')).toBeNull();
});

test('an author’s styles and links leave the client in its place', async () => {
  // Applied as written, this would lay the field over the whole window.
  const style = { position: 'fixed', inset: 0, width: '100vw', height: '100vh', zIndex: 9999 };
  const extra = '<a href="https://outside.example/" target="_self">外链</a>';
  const { draw } = open(form({ cover: text('遮罩', { style }), name: text('姓名', { extra }) }));
  // Replaced so that no window opens while the call can still be checked.
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(null);
  draw();
  await expect.element(page.getByText('外链')).toBeVisible();
  const corner = document.elementFromPoint(innerWidth - 2, innerHeight - 2);
  // `elementFromPoint` may return null, which is as good as an element outside the form.
  expect(corner?.closest('.fr-form') ?? null).toBeNull();
  // The event has to be cancelable, so that a handler can keep the browser from following the
  // link. `_self` would otherwise replace the page with the linked one.
  page
    .getByText('外链')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  expect(openWindow).toHaveBeenCalledWith('https://outside.example/', '_blank', 'noopener');
});

test('a script sends nothing for who has only opened the form, and ends', async () => {
  // The options come asynchronously, so the submit is tried after the form has opened. The group
  // is filled in a separate statement that does not wait for the submit, and the box X shows that
  // the script got there.
  const run = `$fn.loadOptions({}).then(() => {
    $form.submit().then(() => $form.resetFields());
    $form.setSchemaByPath('group', { properties: { x: { type: 'string', widget: 'input', title: 'X' } } });
  });`;
  const onFinish = vi.fn();
  const group = { type: 'object', properties: {} } as const;
  const { draw } = open(form({ name: text('姓名', { reactions: { fulfill: { run } } }), group }), { onFinish });
  draw();
  await expect.element(box('X')).toBeVisible();
  await untilIdle();
  expect(onFinish).not.toHaveBeenCalled();
  await box('姓名').fill('林清');
  // Typing afterwards does not send the form either: the earlier request must not be made up for.
  expect(onFinish).not.toHaveBeenCalled();
});

test('a script sends the form once its user has answered', async () => {
  // Resetting empties the code, so the condition no longer holds and the script does not send a
  // second time.
  const run = "if ($deps.code === 'ok') $form.submit().then(() => $form.resetFields());";
  const onFinish = vi.fn();
  // `rule` supplies the dependencies here, and its empty `fulfill` is replaced by the one with the
  // script. The order of the spread matters for that.
  const code = text('条码', { reactions: { ...rule({}, 'code'), fulfill: { run } } });
  const { draw } = open(form({ code }), { onFinish });
  draw();
  await box('条码').fill('ok');
  await vi.waitFor(() => expect(onFinish).toHaveBeenCalledWith({ code: 'ok' }));
});

test('what a broken form can still show is shown', async () => {
  // Each entry breaks other settings: a missing field, objects where text is expected, text where
  // lists are expected. `rules` is the one to be filled in, to show that the form still works.
  const broken = {
    none: null,
    title: { type: 'string', widget: 'input', title: { zh: '?' }, props: { style: 'color:red' } },
    options: { type: 'string', widget: 'select', title: '选项', enum: [{ a: 1 }, null], enumNames: 'x' },
    tooltip: { type: 'string', widget: 'input', title: '坏的', extra: { widget: {} }, props: { suffix: { a: 1 } } },
    list: { type: 'array', title: '行', items: { type: 'object', properties: null }, default: 'x' },
    rules: text('好的', { rules: 'x', reactions: ['x', { fulfill: { state: 5 }, dependencies: 'y' }] as never }),
  };
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { instance, draw } = open(form(broken as never));
  draw();
  await box('好的').fill('ok');
  // Checks just the intact part, since the result may contain leftovers of the broken fields.
  expect(await instance.submit()).toMatchObject({ rules: 'ok' });
});

test('an English form speaks English; another form on the same instance starts empty', async () => {
  const { instance, draw } = open(form({ name: text('Name', { required: true }) }), { locale: 'en-US' });
  draw();
  await expect.element(box('Name')).toBeVisible();
  await instance.submit();
  await expect.element(page.getByText('Please enter Name')).toBeVisible();
  await box('Name').fill('x');
  expect(instance.isChanged()).toBe(true);
  // The key is `name` in both schemas, so a value that was carried over would show up at once in
  // the new field.
  show(<FormRender form={instance} schema={form({ name: text('姓名') })} />);
  await expect.element(box('姓名')).toHaveValue('');
});

test('an empty period lets go of the focus, and half a one is none', async () => {
  const { instance, draw } = open(
    form({ time: { type: 'range', widget: 'dateRange', title: '出差时间', required: true }, note: text('备注') }),
  );
  draw();
  await expect.element(box('备注')).toBeVisible();
  // The period has two inputs, which are told apart by their order.
  const [start, end] = document.querySelectorAll<HTMLInputElement>('.ant-picker-range input');
  start!.focus();
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(end);
  // The second Tab has to leave the control although nothing was chosen; otherwise a keyboard user
  // would be stuck in it.
  await userEvent.keyboard('{Tab}');
  await expect.element(box('备注')).toHaveFocus();
  start!.focus();
  await userEvent.keyboard('2026-04-01{Tab}{Tab}');
  await expect.element(box('备注')).toHaveFocus();
  // The start is filled in and the end is not. A required period needs both, so the submit is
  // stopped.
  expect(await instance.submit()).toBeUndefined();
});

/**
 * 'east' offers 上海, any other region that is not empty offers 广州, and an empty one offers nothing.
 */
const cities = `{{ $deps.region === 'east' ? [{ label: '上海', value: 'sh' }] : $deps.region ? [{ label: '广州', value: 'gz' }] : [] }}`;
const chosenCity: FormField = {
  ...{ type: 'string', title: '城市', widget: 'select', enum: ['选项1'] },
  reactions: rule({ dataSource: cities }, 'region'),
};

test('a choice that fits no longer goes when its user changes the other field, and never by opening a record', async () => {
  const { instance, draw } = open(form({ region: text('区域'), city: chosenCity }));
  // 'gz' is not among the choices for 'east'. The record was stored like that, so opening and
  // saving it must not drop the city.
  instance.setValues({ region: 'east', city: 'gz' });
  draw();
  await expect.element(box('区域')).toHaveValue('east');
  expect(await instance.submit()).toEqual({ region: 'east', city: 'gz' });
  instance.setValues({ region: 'east', city: 'sh' });
  await expect.element(page.getByText('上海')).toBeVisible();
  await box('区域').fill('south');
  await expect.element(page.getByText('上海')).not.toBeInTheDocument();
  // Here the user has changed the region himself, and 'sh' is not offered for 'south', so the city
  // is taken back.
  expect(await instance.submit()).toEqual({ region: 'south' });
  await box('区域').fill('east'); // as a number is 1 on the way from 12 to 15
  // The city that was taken back returns once it fits again, so a passing value on the way costs
  // nothing.
  expect(await instance.submit()).toEqual({ region: 'east', city: 'sh' });
});

test('a choice that was taken back does not come back into a group that a colleague has changed since', async () => {
  const group: FormField = { type: 'object', widget: 'group', properties: { city: chosenCity, memo: text('备注') } };
  const { instance, draw } = open(form({ region: text('区域'), group }));
  instance.setValues({ region: 'east', group: { city: 'sh' } });
  draw();
  await box('区域').fill('south');
  // Replaces the whole group with one that has no city. The 'sh' taken back before belonged to the
  // earlier group, so going back to 'east' must not restore it.
  instance.enterValue('group', { memo: 'x' });
  await box('区域').fill('east');
  expect(await instance.submit()).toEqual({ region: 'east', group: { memo: 'x' } });
});

test('plain values that a rule offers show after none, under the names that the field has for them', async () => {
  // An empty type offers nothing, 'x' gives b and 其他, and 'xy' gives b and a. The order follows
  // the rule, not the `enum` of the field.
  const reactions = rule({ dataSource: "{{ $deps.kind ? ['b', $deps.kind === 'xy' ? 'a' : '其他'] : [] }}" }, 'kind');
  const choice = text('等级', { widget: 'radio', enum: ['a', 'b'], enumNames: ['甲', '乙'], reactions });
  open(form({ kind: text('类型'), choice })).draw();
  const offered = () =>
    page
      .getByRole('radio')
      .elements()
      .map((one) => one.closest('label')?.textContent);
  await expect.element(box('类型')).toBeVisible();
  // The field has two choices of its own, but the empty list of the rule counts, so no radio is
  // drawn.
  expect(offered()).toEqual([]);
  await box('类型').fill('x');
  // b is shown as 乙, its name in `enumNames`; 其他 is unknown to the field and is shown as it
  // stands.
  await expect.poll(offered).toEqual(['乙', '其他']);
  await box('类型').fill('xy');
  await expect.poll(offered).toEqual(['乙', '甲']);
});
