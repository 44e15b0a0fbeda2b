/*
 * Runs the adaptive form in a browser and judges it mostly by what `submit` returns. A test makes
 * a form instance, puts stored values into it where it needs them, shows the form and works it
 * through visible texts and roles. `tap` reaches what lies on the page, `turnTo` the options of an
 * open sheet. Where two forms are shown in turn the first is closed, because the queries look
 * through the whole page.
 */
import { Modal } from 'antd';
import mapValues from 'lodash/mapValues';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { everyWidgetForm } from '../../../sample-server/data/forms/everyWidget';
import type { FormField, FormSchema } from '../../contracts/form';
import { closePages, fakeHost, fakeServer, show } from '../../shell/ui/testUi';
import { createFormInstance } from '../render/formInstance';
import type { FormPlatform } from '../render/useFormPlatform';
import { AdaptiveFormRender, MobileFormRender } from '.';

/**
 * The row layout counts on a desktop; on a phone `forPhone` overrides it with a single column.
 */
const form = (properties: Record<string, FormField>): FormSchema => ({
  type: 'object',
  displayType: 'row',
  properties,
});
const colours = ['红', '黄', '绿'];
const tree = [
  { label: '华东', value: 'east', children: [{ label: '杭州', value: 'hz' }] },
  { label: '华南', value: 'south' },
];
const tap = (text: string) => page.getByText(text, { exact: true }).click();
/** Not by the pointer: the sheet may still be on its way up. */
async function turnTo(name: string) {
  // Several columns can offer the same name, such as 07 as a month and as a day. The first match
  // belongs to the earlier column, so a date turns its month and a time its hour.
  const option = page.getByRole('option', { name, exact: true }).first();
  await expect.element(option).toBeInTheDocument();
  (option.element() as HTMLElement).click();
}

/** `taps` are texts to tap, and options of the open picker behind a "▸". */
test.each<[widget: string, field: FormField, taps: string[], value: unknown, stored?: string | string[]]>([
  ['radio', { type: 'string', enum: colours }, ['红', '红'], '红'],
  ['multiSelect', { type: 'array', enum: colours, max: 2 }, ['绿', '红'], ['绿', '红']],
  ['multiSelect', { type: 'array', enum: colours }, ['旧', '绿'], ['绿'], ['旧']],
  ['checkboxes', { type: 'array', enum: colours }, ['绿', '红'], ['红', '绿']],
  ['select', { type: 'string', enum: colours }, ['请选择', '▸黄', '确定'], '黄'],
  ['treeSelect', { type: 'string', props: { options: tree } }, ['请选择', '▸杭州', '确定'], 'hz'],
  ['cascader', { type: 'array', props: { options: tree } }, ['请选择', '确定'], ['east', 'hz']],
  ['date', { type: 'string', format: 'month' }, ['2024-05', '▸07', '确定'], '2024-07', '2024-05'],
  ['date', { type: 'string' }, ['2024-05-31', '▸06', '确定'], '2024-06-30', '2024-05-31'],
  ['time', { type: 'string' }, ['08:30:00', '▸09', '确定'], '09:30:00', '08:30:00'],
  ['dateRange', { type: 'range' }, ['开始日期', '确定'], undefined],
  [
    'dateRange',
    { type: 'range' },
    ['2024-05-06', '▸08', '确定'],
    ['2024-05-07', '2024-08-06'],
    ['2024-05-06', '2024-05-07'],
  ],
])('%s stores on a phone what it stores on a desktop', async (widget, field, taps, value, stored) => {
  // Some rows hold a rule. A second tap on a radio does not clear it. multiSelect keeps the order
  // of the taps, checkboxes that of the options. Turning 2024-05-31 to June finds no 31, so the
  // last smaller day gives 2024-06-30. A start moved from 2024-05-06 to 2024-08-06 lies after the
  // end, 2024-05-07, and the two come back in order. The cascader is confirmed untouched and
  // yields the first option of both columns.
  const instance = createFormInstance();
  if (stored) instance.setValues({ field: stored });
  show(<MobileFormRender form={instance} schema={form({ field: { title: '字段', ...field, widget } })} />);
  for (const name of taps) await (name.startsWith('▸') ? turnTo(name.slice(1)) : tap(name));
  expect((await instance.submit())?.field).toEqual(value);
});

test('a month that is chosen while the days still come to rest is kept', async () => {
  const instance = createFormInstance();
  instance.setValues({ field: '2024-05-31' });
  const schema = form({ field: { title: '字段', type: 'string', widget: 'date' } });
  show(<MobileFormRender form={instance} schema={schema} />);
  await tap('2024-05-31');
  const june = page.getByRole('option', { name: '06', exact: true }).first();
  await expect.element(june).toBeInTheDocument();
  // Holds back the 120 ms after which a column counts as resting. This comes so late because
  // waiting for an element needs running timers, and they have to run again before the last tap.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  document.querySelectorAll('[role=listbox]')[2]!.dispatchEvent(new Event('scroll'));
  (june.element() as HTMLElement).click();
  // Lets React draw June, which also renews the callback in `latest`. The wait of the day column,
  // begun by the scroll event, then ends with the new choice known; the callback of the earlier
  // drawing would hand on the old month and put May back.
  await Promise.resolve();
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  await tap('确定');
  expect(await instance.submit()).toEqual({ field: '2024-06-30' });
});

test('a picker above a dialog opens with what is chosen in its middle, for the first time, too', async () => {
  const instance = createFormInstance();
  instance.setValues({ field: '2024-05-31' });
  const schema = form({ field: { title: '字段', type: 'string', widget: 'date' } });
  show(
    <Modal open footer={null}>
      <MobileFormRender form={instance} schema={schema} />
    </Modal>,
  );
  await tap('2024-05-31');
  const chosen = page.getByRole('option', { selected: true });
  for (const [place, name] of ['2024', '05', '31'].entries()) {
    await expect.element(chosen.nth(place)).toHaveTextContent(name);
    // Day 31 lies 30 × 40 = 1200 pixels down its column, so it is in view only if the column has
    // been turned. That has no effect before the box is in the page, which is why `Column` turns
    // again a frame later when it finds its box not connected.
    await expect.element(chosen.nth(place)).toBeInViewport();
  }
});

test('a night shift may end before the time at which it begins, on both', async () => {
  const schema = form({ field: { title: '班次', type: 'range', widget: 'timeRange', props: { format: 'HH:mm' } } });
  const desktop = createFormInstance();
  show(<AdaptiveFormRender form={desktop} schema={schema} platform="pc" />);
  await page.getByRole('textbox').first().click();
  await userEvent.keyboard('22:00{Enter}06:00{Enter}');
  expect(await desktop.submit()).toEqual({ field: ['22:00', '06:00'] });
  closePages();

  const phone = createFormInstance();
  phone.setValues({ field: ['22:00', '23:00'] });
  show(<MobileFormRender form={phone} schema={schema} />);
  // The hour turns from 23 to 06 and the minutes stay 00. The end is now earlier than the start,
  // and unlike in a dateRange the two are not swapped.
  for (const step of [() => tap('23:00'), () => turnTo('06'), () => tap('确定')]) await step();
  expect(await phone.submit()).toEqual({ field: ['22:00', '06:00'] });
});

test('a picker that takes several values keeps them all', async () => {
  const instance = createFormInstance();
  instance.setValues({ field: ['红', '黄'] });
  const field: FormField = { type: 'array', widget: 'select', enum: colours, props: { mode: 'multiple' } };
  show(<MobileFormRender form={instance} schema={form({ field })} />);
  await page.getByRole('combobox').click();
  await page.getByTitle('绿').click();
  expect(await instance.submit()).toEqual({ field: colours });
});

test('among thousands of choices one searches, and few are drawn', async () => {
  const many = Array.from({ length: 5000 }, (_, place) => `设备 ${place}`);
  const instance = createFormInstance();
  const schema = form({
    several: { type: 'array', widget: 'multiSelect', enum: many },
    one: { type: 'string', widget: 'select', enum: many },
  });
  show(<MobileFormRender form={instance} schema={schema} />);
  await page.getByRole('searchbox').fill('4321');
  await tap('设备 4321');
  await tap('请选择');
  // 77 fits 95 of the 5000 names. That is below the 200 rows a column shows at once, so 777 is
  // among those drawn. The query is limited to the dialog because the search box of the other
  // field is still on the page.
  await page.getByRole('dialog').getByRole('searchbox').fill('77');
  await turnTo('设备 777');
  await tap('确定');
  expect(await instance.submit()).toEqual({ several: ['设备 4321'], one: '设备 777' });
  // The options of a sheet are no buttons, so this limit is about the large choices, of which at
  // most 30 are drawn besides the chosen ones.
  expect(document.querySelectorAll('button').length).toBeLessThan(100);
});

test('of a long list few rows are drawn, and what is missing in the others is found', async () => {
  // The row at index 400 lacks its required count. The list numbers its rows from 1, so it appears
  // on the page as 设备 401.
  const rows = Array.from({ length: 500 }, (_, place) => ({
    name: `设备 ${place}`,
    count: place === 400 ? undefined : place,
  }));
  const instance = createFormInstance();
  instance.setValues({ rows });
  const properties: Record<string, FormField> = {
    name: { type: 'string', title: '名称' },
    count: { type: 'number', title: '数量', required: true },
  };
  const list: FormField = { type: 'array', widget: 'tableList', title: '设备', items: { type: 'object', properties } };
  show(<MobileFormRender form={instance} schema={form({ rows: list })} />);
  await expect.element(page.getByText('设备 1', { exact: true })).toBeVisible();
  expect(page.getByRole('textbox').elements().length).toBeLessThan(20);
  // Rows that are not drawn are checked, too: the submit gives no result, and the list brings the
  // failing row onto the page.
  expect(await instance.submit()).toBeUndefined();
  await expect.element(page.getByText('设备 401', { exact: true })).toBeVisible();
  await expect.element(page.getByText('请输入数量')).toBeVisible();
  await page.getByRole('button', { name: '添加' }).click();
  await expect.element(page.getByText('设备 501', { exact: true })).toBeInViewport();
});

test('a picker closes by its button, a tap beside it and Escape, and then nothing has changed', async () => {
  const instance = createFormInstance();
  instance.setValues({ field: '红' });
  show(
    <MobileFormRender form={instance} schema={form({ field: { type: 'string', widget: 'select', enum: colours } })} />,
  );
  const ways = [
    () => tap('取消'),
    () => userEvent.keyboard('{Escape}'),
    () => userEvent.click(document.querySelector('.ant-drawer-mask')!, { position: { x: 20, y: 20 } }),
  ];
  for (const close of ways) {
    await tap('红');
    // Changes the choice inside the sheet, which reaches the form through the confirm button and
    // is otherwise gone with the sheet.
    await turnTo('绿');
    await close();
    // The next round looks for 红 again, which would also match the option of a sheet that is still
    // open.
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  }
  expect(instance.getFieldValue('field')).toBe('红');
});

test('a turned phone keeps what was typed, what is wrong, and what is hidden', async () => {
  const hide = { dependencies: [{ source: 'kind', property: 'value' as const, name: 'kind' }] };
  const schema = form({
    kind: { type: 'string', widget: 'radio', title: '类型', enum: colours },
    reason: {
      type: 'string',
      widget: 'input',
      title: '原因',
      reactions: { ...hide, fulfill: { state: { visible: "{{ $deps.kind === '红' ? true : false }}" } } },
    },
    name: { type: 'string', widget: 'input', title: '姓名', required: true },
    note: { type: 'string', widget: 'input', title: '备注' },
  });
  const instance = createFormInstance();
  function Turned() {
    const [platform, setPlatform] = useState<FormPlatform>('mobile');
    return (
      <>
        <AdaptiveFormRender form={instance} schema={schema} platform={platform} />
        <button type="button" onClick={() => setPlatform('pc')}>
          turn
        </button>
      </>
    );
  }
  show(<Turned />);
  await tap('黄');
  await page.getByRole('textbox', { name: '备注' }).fill('靠窗');
  // 姓名 is required and empty, so there is no result, and there is an error to carry over to the
  // desktop.
  expect(await instance.submit()).toBeUndefined();
  await expect.element(page.getByText('请输入姓名')).toBeVisible();
  await tap('turn');
  await expect.element(page.getByRole('radio', { name: '黄' })).toBeChecked();
  await expect.element(page.getByText('请输入姓名')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: '备注' })).toHaveValue('靠窗');
  await expect.element(page.getByRole('textbox', { name: '原因' })).not.toBeInTheDocument();
});

test('photos keep the order of the pick, and those that are refused say why', async () => {
  fakeHost({});
  let sent = 0;
  vi.stubGlobal('fetch', async () => {
    // Refuses the second request. large.png is too big to be sent, so the requests begin with the
    // long name, refused.png and c.png, and the failure falls on refused.png.
    sent += 1;
    return sent === 2 ? Response.json({}, { status: 507 }) : Response.json({ file: `/media/${sent}.png` });
  });
  const instance = createFormInstance();
  const field: FormField = { type: 'array', widget: 'imageUpload', title: '照片', props: { maxSize: 1, maxCount: 3 } };
  show(<MobileFormRender form={instance} schema={form({ field })} />);
  const photo = (name: string, size = 10) => new File([new Uint8Array(size)], name, { type: 'image/png' });
  const long = 'a-very-long-name-of-a-photo.png';
  await userEvent.upload(page.getByLabelText('照片'), [
    photo(long),
    photo('large.png', 2 * 1024 * 1024),
    photo('refused.png'),
    photo('c.png'),
    photo('d.png'),
    photo('e.png'),
  ]);
  await expect.element(page.getByText('图片大小不能超过 1MB')).toBeVisible();
  await expect.element(page.getByText('refused.png 上传失败')).toBeVisible();
  await expect.element(page.getByText('最多上传 3 张图片')).toBeVisible();
  const names = () => (instance.getFieldValue('field') as { name: string }[]).map(({ name }) => name);
  // A refused file takes none of the three places: c.png and d.png still fit after two others have
  // dropped out, and e.png is one too many.
  expect(names()).toEqual([long, 'c.png', 'd.png']);
  await page.getByRole('button', { name: `删除${long}` }).click();
  await expect.element(page.getByText('确定删除「a-very-long-name-of-…」？')).toBeVisible();
  // antd may put a space between the two characters of a button. The dialog limits the query, as
  // the photos have delete buttons, too.
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /删\s?除/ })
    .click();
  await expect.poll(names).toEqual(['c.png', 'd.png']);
});

test('a stored record of every widget comes out of a phone as it comes out of a desktop', async () => {
  fakeServer({});
  const [record] = everyWidgetForm.records(new Date());
  const stored: unknown[] = [];
  for (const platform of ['pc', 'mobile'] as const) {
    const instance = createFormInstance();
    instance.setValues(record!);
    show(<AdaptiveFormRender form={instance} schema={everyWidgetForm.schema} platform={platform} />);
    await expect.element(page.getByText('可选填写')).toBeVisible();
    stored.push(await instance.submit());
    closePages();
  }
  // Makes sure that there is a result to compare: two failed submits would both give undefined and
  // count as equal.
  expect(stored[0]).toMatchObject({ free: { select: '橙', percentSlider: '35%' } });
  expect(stored[1]).toEqual(stored[0]);
});

test.each([
  ['readOnly', 'pc'],
  ['disabled', 'mobile'],
] as const)('nobody types into a group or list that is %s (%s)', async (flag, platform) => {
  const { containers, lists } = everyWidgetForm.schema.properties;
  const [record] = everyWidgetForm.records(new Date());
  const isOpen = (input: HTMLInputElement) => !input.disabled && !input.readOnly;
  const openInputs = async (isLocked: boolean) => {
    // Sets the flag on the direct children of a group. Whatever lies deeper gets no flag here and
    // has to take it over from the field around it.
    const lock = (group?: FormField) => ({
      ...group,
      // A field says so itself once its author has switched the flag on and off.
      properties: mapValues(group?.properties, (inner) => ({ ...inner, [flag]: isLocked })),
    });
    const instance = createFormInstance();
    instance.setValues(record!);
    const schema = form({ containers: lock(containers), lists: lock(lists) });
    show(<AdaptiveFormRender {...{ schema, platform }} form={instance} />);
    await expect.element(page.getByText('列表 simpleList').first()).toBeVisible();
    const count = [...document.querySelectorAll('input')].filter(isOpen).length;
    closePages();
    return count;
  };
  // Shows that there are open inputs to lock; without this a form that draws none would pass the
  // next line.
  expect(await openInputs(false)).toBeGreaterThan(40);
  expect(await openInputs(true)).toBe(0);
});
