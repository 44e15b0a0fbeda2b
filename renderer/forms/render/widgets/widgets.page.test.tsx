/*
 * Checks the widgets of the form in a browser, some as plain functions on tables of cases, others
 * by clicking and typing in a drawn form. The drawn ones mostly go through open, which shows a
 * single field under the key "field" and hands back the form, so that a test can act on the page
 * and then read what was stored. The upload tests replace fetch and hand files over with pick;
 * promises that they settle themselves hold answers back where uploads have to overlap.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { FormField, FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { serverBase, setPageServer } from '../../../shell/core/serverAddress';
import { updateServiceBaseUrl } from '../../../shell/core/service';
import { closePages, fakeHost, fakeServer, show } from '../../../shell/ui/testUi';
import { displayValue } from '../displayValue';
import { FormRender } from '../FormRender';
import { createFormInstance } from '../formInstance';
import type { FormLocale } from '../registry';
import { withoutAffixes } from './AffixedInput';
import { percentOf } from './Sliders';
import { compressImage, stampPhotoWatermark, watermarkPlaces } from './upload/photo';
import { isAccepted, isTooLarge, sendFile } from './upload/sendFile';

/**
 * The value is set before the form is drawn, so the widget meets it on its first drawing. The
 * field's own settings are spread last and may replace the title.
 */
function open(field: FormField, value?: unknown, globalProps?: Json, locale?: FormLocale) {
  const form = createFormInstance();
  form.setValues({ field: value });
  const schema: FormSchema = { type: 'object', properties: { field: { title: '字段', ...field } } };
  show(<FormRender form={form} schema={schema} globalProps={globalProps} locale={locale} />);
  return form;
}

// An affix is taken off only at its own end: in 100元整 the suffix isn't last, so the text stays
// whole. 元元 loses one at either end and leaves nothing, and a missing value gives an empty text.
test.each([
  ['100元整', '', '元', '100元整'],
  ['100元', '', '元', '100'],
  ['https://a.cn', 'https://', '', 'a.cn'],
  ['元元', '元', '元', ''],
  [undefined, 'a', 'b', ''],
])('%s without %j and %j is %j', (text, prefix, suffix, inner) => {
  expect(withoutAffixes(text, prefix, suffix)).toBe(inner);
});

// What isn't a text of a number with a percent sign counts as 100, and so does the bare number 35.
test.each([
  ['0%', 0],
  ['35%', 35],
  [undefined, 100],
  ['x%', 100],
  [35, 100],
])('the percentage of %j is %d', (value, percent) => expect(percentOf(value)).toBe(percent));

const text = (field: FormField, value: unknown, names = {}) => displayValue(field, value, names).text;

// Some cases guard against plain conversions. 1.005 is held as slightly less, so toFixed(2) would
// give 1.00; 14 * 10.05 comes out as 140.70000000000002. A range with one end and an object whose
// toString can't be called are shown as JSON. An id without a name in the map stands for itself.
test.each<[FormField, unknown, string]>([
  [{ widget: 'rate' }, 3.6, '★★★★ 3.6分'],
  [{ widget: 'dateRange', format: 'week' }, ['2025-1', '2025-3'], '2025年第1周 ~ 2025年第3周'],
  [{ widget: 'dateRange' }, ['2026-05-06'], '["2026-05-06"]'],
  [{ widget: 'percentSlider' }, 35, '35%'],
  [{ widget: 'inputNumber', props: { precision: 2 } }, 1.005, '1.01'],
  [{ type: 'number' }, 14 * 10.05, '140.7'],
  [{ widget: 'slider' }, [1, 5], '1 - 5'],
  [{ widget: 'employeePicker' }, ['12', 15], '王芳、15'],
  [{ widget: 'richText' }, '<p>a</p><p>b<script>c</script></p>', 'a b'],
  [{ widget: 'imageUpload' }, { url: '/a.png', name: 'a.png' }, 'a.png'],
  [{ widget: 'date' }, { toString: 5 }, '{"toString":5}'],
])('%j reads %j as %s', (field, value, expected) => {
  expect(text(field, value, { userMap: { 12: '王芳' } })).toBe(expected);
});

test('check boxes stop at the most choices, and taking one away goes on', async () => {
  const form = open({ type: 'array', widget: 'checkboxes', enum: ['a', 'b', 'c'], max: 2 }, ['a', 'b']);
  // Two of two choices are taken, so the third is locked until one is given back.
  await expect.element(page.getByRole('checkbox', { name: 'c' })).toBeDisabled();
  await page.getByRole('checkbox', { name: 'a' }).click();
  await page.getByRole('checkbox', { name: 'c' }).click();
  expect(form.getFieldValue('field')).toEqual(['b', 'c']);
});

// The values don't suit the widgets: a transfer gets a lone text, an imageInput a list of objects.
test.each([
  ['transfer', '红'],
  ['imageInput', [{ url: '/a.png' }]],
])('a %s shows where the field held something else before', async (widget, value) => {
  open({ type: 'string', widget, props: { options: [{ value: '红', label: '红' }] } }, value);
  // This waits for the drawing. The query after it looks only once and would also find nothing on
  // a page that is still empty.
  await expect.element(page.getByText('字段')).toBeVisible();
  expect(document.querySelector('.fr-unmatched')).toBeNull();
});

test('a value that its control can’t draw hides none that comes after it', async () => {
  // React reports a drawing that throws on the console; the mock keeps that out of the test's
  // output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const options = [{ value: '华东', label: '华东区' }];
  for (const field of [
    { widget: 'cascader', props: { options } },
    { widget: 'urlInput', readOnly: true },
  ]) {
    // An object comes first, which neither widget can draw; the plain text set afterwards has to
    // show all the same.
    const form = open({ type: 'string', ...field }, { url: '/a.png' });
    await expect.element(page.getByText('字段')).toBeVisible();
    form.setValues({ field: '华东' });
    await expect.element(page.getByText(/^华东/)).toBeVisible();
    // Without this the next turn would find two fields with the same title, and the locator needs
    // exactly one.
    closePages();
  }
});

test('a percentage that nobody has given is none, and 100% can be one', async () => {
  const form = open({ type: 'string', widget: 'percentSlider' });
  const number = page.getByRole('spinbutton');
  // No value must show as empty and not as 0%, which would look like an answer.
  await expect.element(number).toHaveValue('');
  await number.fill('100');
  // The sign is stored while one is still typing, but the input shows it only after the focus has
  // left.
  expect(form.getFieldValue('field')).toBe('100%');
  await userEvent.tab();
  await expect.element(number).toHaveValue('100%');
});

test('a slider that only shows its value says it', async () => {
  open({ type: 'number', widget: 'slider', readOnly: true }, 30);
  await expect.element(page.getByText('30', { exact: true })).toBeVisible();
});

// Stored weeks run from Monday to Sunday, while an American calendar starts them on Sunday.
// January 19, 2025 is a Sunday: it has to share its row with Monday the 13th and give week 3,
// where a week starting on Sunday would make it the first day of the next one.
test('an English picker offers the weeks that are stored', async () => {
  const form = open({ type: 'string', widget: 'date', format: 'week' }, '2025-2', {}, 'en-US');
  await page.getByRole('textbox').click();
  const sunday = page.getByTitle('2025-01-19');
  await expect.element(sunday).toBeVisible();
  expect(sunday.element().closest('tr')?.querySelector('[title="2025-01-13"]')).not.toBeNull();
  await sunday.click();
  expect(form.getFieldValue('field')).toBe('2025-3');
  await expect.element(page.getByRole('textbox')).toHaveValue('2025-3rd');
});

// Only the day is clicked, and "OK" is never pressed. The save must take the new day together with
// the time 13:30:00 from the old value.
test('a time that was chosen is saved, also by who goes on without pressing "OK"', async () => {
  const form = createFormInstance();
  form.setValues({ field: '2026-05-06 13:30:00' });
  const field: FormField = { type: 'string', title: '字段', widget: 'date', format: 'dateTime' };
  const onFinish = vi.fn();
  show(
    <>
      <FormRender form={form} schema={{ type: 'object', properties: { field } }} onFinish={onFinish} />
      <button type="button" style={{ marginLeft: 700 }} onClick={() => void form.submit()}>
        保存
      </button>
    </>,
  );
  await page.getByRole('textbox').click();
  await page.getByTitle('2026-05-12').click();
  await page.getByRole('button', { name: '保存' }).click();
  // The submit runs on after the click, so the call is waited for.
  await vi.waitFor(() => expect(onFinish).toHaveBeenCalledWith({ field: '2026-05-12 13:30:00' }));
});

// An undefined result means that nothing is stored: a month alone is no day, and Escape drops what
// was typed. The same kind of text counts where the format asks for a month. A format of the
// field's own is read in its own order and stored in it.
test.each<[string, string, string | undefined, FormField?]>([
  ['date', '2026/3/1', '2026-03-01'],
  ['date', '2026年3月1日', '2026-03-01'],
  ['date', '3月', undefined],
  ['date', '2026-03', undefined],
  ['date', '2026/3/1{Escape}', undefined],
  ['date', '2026/3/1 8:30', '2026-03-01 08:30:00', { format: 'dateTime' }],
  ['date', '2026-3', '2026-03', { format: 'month' }],
  ['date', '01/03/2026', '01/03/2026', { format: 'DD/MM/YYYY' }],
  ['time', '08:30', '08:30:00'],
  ['time', '8:30', '08:30:00'],
])('into a %s one may type "%s"', async (widget, typed, stored, own = {}) => {
  const form = open({ type: 'string', widget, ...own });
  // Leaving by Tab and by a click elsewhere must store the same. The value is cleared before
  // either, so that the second way can't pass on the result of the first.
  for (const leave of [() => userEvent.tab(), () => userEvent.click(document.body, { position: { x: 900, y: 500 } })]) {
    form.setValues({ field: undefined });
    await page.getByRole('textbox').click();
    await userEvent.keyboard(typed);
    await leave();
    // An emptied field may hold null or undefined; both count as nothing stored here.
    await expect.poll(() => form.getFieldValue('field') ?? undefined).toBe(stored);
  }
});

// Escape in the second input drops the first date as well. In the third case Enter moves on to the
// second input by itself, so both dates are in the first text and the second is empty.
test.each<[string, [string, string], string[] | undefined, FormField?]>([
  ['dateRange', ['2026/3/1', '2026年3月9日{Escape}'], undefined],
  ['dateRange', ['2026/3/1', '2026年3月9日'], ['2026-03-01', '2026-03-09']],
  ['dateRange', ['2026/3/1{Enter}2026/3/9', ''], ['2026-03-01', '2026-03-09']],
  [
    'dateRange',
    ['2026/3/1 8:30', '2026-03-09 12:00'],
    ['2026-03-01 08:30:00', '2026-03-09 12:00:00'],
    { format: 'dateTime' },
  ],
  ['timeRange', ['8:30', '17:30'], ['08:30:00', '17:30:00']],
])('into a %s one may type %j', async (widget, [start, end], stored, own = {}) => {
  const form = open({ type: 'range', widget, ...own });
  // Gives the last Tab something to move to after the range.
  show(<button type="button">下一步</button>);
  await page.getByRole('textbox').first().click();
  await userEvent.keyboard(`${start}{Tab}${end}{Tab}`);
  await expect.poll(() => form.getFieldValue('field')).toEqual(stored);
});

// 3/4/2026 may be the third of April or the fourth of March, so it isn't guessed but answered with
// a hint.
test('a date that can not be read is named with one that can, and a save stops at it once', async () => {
  const form = open({ type: 'string', widget: 'date' }, undefined, {}, 'en-US');
  const input = page.getByRole('textbox');
  await expect.element(input).toHaveAttribute('placeholder', 'YYYY-MM-DD');
  await input.click();
  await userEvent.keyboard('3/4/2026');
  await userEvent.click(document.body, { position: { x: 900, y: 500 } });
  const hint = page.getByText('无法识别“3/4/2026”，请写成“2026-12-31”这样的形式');
  await expect.element(hint).toBeVisible();
  // The second submit starts after the first has ended, and it is still held back, so the two
  // clicks of a double click don't get past the hint.
  expect([await form.submit(), await form.submit()]).toEqual([undefined, undefined]); // as a double click does
  await expect.element(hint).toBeVisible();
  // Without fake timers this changes only the Date, and the real timers run on. Two seconds later
  // the submit goes through, and the unread date is left out of its values.
  vi.setSystemTime(Date.now() + 2000);
  expect(await form.submit()).toEqual({});
  vi.useRealTimers();
});

// An unfinished day and an Escape both bring the old day back; only a deletion that is left with
// Tab empties the field.
test.each([
  ['2026-03', '2026-05-06'],
  ['{Delete}{Escape}', '2026-05-06'],
  ['{Delete}', ''],
])('who types %s over a day and goes on with Tab sees what is stored: "%s"', async (typed, stored) => {
  const form = open({ type: 'string', widget: 'date' }, '2026-05-06');
  show(<button type="button">下一步</button>);
  const input = page.getByRole('textbox');
  await input.click();
  // Everything is selected first, so that the typing replaces the day and isn't added to it.
  await userEvent.keyboard(`{Control>}a{/Control}${typed}`);
  await userEvent.tab();
  await expect.element(input).toHaveValue(stored);
  expect(form.getFieldValue('field') ?? '').toBe(stored);
});

// Read as HTML, the first tag would turn into bold type and the unknown one would vanish.
test('what somebody has typed shows as it was typed', async () => {
  open({ type: 'string', widget: 'input', readOnly: true }, '<b>1</b> <d10>');
  await expect.element(page.getByText('<b>1</b> <d10>')).toBeVisible();
});

test('an address keeps its beginning, and an emptied one is empty', async () => {
  const form = open({ type: 'string', widget: 'urlInput', props: { prefix: 'https://' } }, 'https://a.cn');
  const input = page.getByRole('textbox');
  // The prefix stands outside the input but belongs to the stored value, so typing b.cn stores it
  // with the prefix in front. Emptying the input must store an empty text and not the prefix
  // alone.
  await expect.element(input).toHaveValue('a.cn');
  await input.fill('b.cn');
  expect(form.getFieldValue('field')).toBe('https://b.cn');
  await input.fill('');
  expect(form.getFieldValue('field')).toBe('');
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(null);
  // An address with a port but no scheme is the hard case, since a URL parser takes what stands
  // before the colon for the scheme. The button has to put one in front.
  form.setValueByPath('field', 'www.a.cn:8080/b');
  await page.getByRole('button', { name: '打开' }).click();
  expect(openWindow).toHaveBeenCalledWith('https://www.a.cn:8080/b', '_blank', 'noopener');
});

// The dialog takes over the "A" of the field with the focus in it, so the typed 2 makes "A2". The
// field gets that only once the dialog is confirmed.
test('the check for duplicates asks as one types, and hands back the text', async () => {
  const asked = fakeServer({
    'POST /api/yqt/form/7/check_duplicate/': () => ({ duplicate: true, results: [{ id: 5, value: 'A2' }] }),
  });
  const form = open({ type: 'string', widget: 'uniqueCheckInput' }, 'A', { form_id: 7, exclude_id: 3 });
  await page.getByRole('button', { name: '查重' }).click();
  await expect.element(page.getByRole('dialog').getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('2');
  await expect.element(page.getByText('#5')).toBeVisible();
  // Asking while one types may send several requests, so the last one counts. The excluded id
  // comes from the global props.
  expect(asked.at(-1)?.body).toEqual({ field: 'field', value: 'A2', exclude_id: 3 });
  // antd puts a space between the two Chinese characters of a button, so the pattern allows for
  // one.
  await page.getByRole('button', { name: /确\s?定/ }).click();
  expect(form.getFieldValue('field')).toBe('A2');
});

/**
 * The name is also the content, so the size is the length of the name: x.png has 5 bytes. Such a
 * file can be sent, but not decoded as a picture.
 */
const photo = (name: string, type = 'image/png') => new File([name], name, { type });

/**
 * A DataTransfer is the way to build the FileList that an input takes. The event has to bubble,
 * because React listens at its root and not at the input.
 */
async function pick(files: File[]) {
  const input = await vi.waitUntil(() => document.querySelector<HTMLInputElement>('input[type=file]'));
  const data = new DataTransfer();
  for (const file of files) data.items.add(file);
  input.files = data.files;
  input.dispatchEvent(new Event('change', { bubbles: true }));
}

test('of three photos that are sent at once the one that fails says so, and the others are kept', async () => {
  fakeHost({});
  // No answer comes before all three requests are in. If the photos were sent one after another,
  // the first would wait for ever and the test would time out.
  let waiting = 3;
  let release = () => {};
  const all = new Promise<void>((resolve) => {
    release = resolve;
  });
  let sent = 0;
  vi.stubGlobal('fetch', async () => {
    sent += 1;
    // Copied before the wait, because sent is already 3 when the answers go out. The second
    // request gets the error.
    const number = sent;
    waiting -= 1;
    if (waiting === 0) release();
    await all;
    return number === 2 ? new Response('', { status: 500 }) : Response.json({ file: `/media/${number}.png` });
  });
  const form = open({ type: 'array', widget: 'imageUpload', required: true });
  await pick(['a.png', 'b.png', 'c.png'].map((name) => photo(name)));
  await expect.element(page.getByText('b.png 上传失败')).toBeVisible();
  const names = (form.getFieldValue('field') as { name: string }[]).map(({ name }) => name);
  // Sorted, since the order in which the uploads end isn't settled.
  expect(names.sort()).toEqual(['a.png', 'c.png']);
});

test('a form is submitted with the photo that is still on its way, which tells how much of it has gone', async () => {
  const host = fakeHost({});
  let answer = () => {};
  const late = new Promise<void>((resolve) => (answer = resolve));
  vi.stubGlobal('fetch', async ({ headers }: Request) => {
    // Progress under another id must not reach this photo: it would show 90%. The photo's own 459
    // of 1000 is 45.9 percent and shows as 45%, rounded down.
    host.send('network:uploadProgress', { id: 'another', sent: 9, total: 10 });
    host.send('network:uploadProgress', { id: headers.get('x-upload-id'), sent: 459, total: 1000 });
    await late;
    return Response.json({ data: { url: '/media/x.png' } });
  });
  const props = { maxCount: 1, path: 'data.url' };
  const form = open({ type: 'array', widget: 'imageUpload', required: true, props });
  await pick([photo('x.png')]);
  await expect.element(page.getByRole('progressbar', { name: 'x.png' })).toHaveTextContent('45%');
  // Submitted while the answer is still held back: the form has to wait for the upload, or the
  // required field would be empty.
  const submitted = form.submit();
  answer();
  // With a maxCount of 1 a picture is stored as a single entry, not as a list. Its address is
  // found by the path data.url and made absolute.
  expect(await submitted).toEqual({
    field: { url: `${location.origin}/media/x.png`, name: 'x.png', type: 'png', size: 5 },
  });
});

test('of more files than fit only the first are sent', async () => {
  fakeHost({});
  const calls: string[] = [];
  // push returns the new length, so the answers are /1.pdf and /2.pdf. They have to differ,
  // because an entry whose address is already kept isn't added again.
  vi.stubGlobal('fetch', async ({ url }: Request) => Response.json({ file: `/${calls.push(url)}.pdf` }));
  const form = open({ type: 'array', widget: 'upload', props: { maxCount: 2 } });
  await pick(['a.pdf', 'b.pdf', 'c.pdf'].map((name) => photo(name, 'application/pdf')));
  await expect.element(page.getByText('最多上传 2 个文件')).toBeVisible();
  await vi.waitFor(() => expect(form.getFieldValue('field')).toHaveLength(2));
  // The third file is refused before a request is made for it.
  expect(calls).toHaveLength(2);
});

test('a file stands in a list also where one is the most, and both forms are read', async () => {
  fakeHost({});
  vi.stubGlobal('fetch', async () => Response.json({ file: '/b.pdf' }));
  const form = open({ type: 'array', widget: 'upload', props: { maxCount: 1 } });
  // A bare entry instead of a list, which the widget has to show as well; the next upload replaces
  // it with a list of one.
  form.setValues({ field: { url: '/a.pdf', name: 'a.pdf', type: 'pdf' } });
  await expect.element(page.getByText('a.pdf')).toBeVisible();
  await pick([photo('b.pdf', 'application/pdf')]);
  // Exact, because the success message also begins with the file's name.
  await expect.element(page.getByText('b.pdf', { exact: true })).toBeVisible();
  expect(await form.submit()).toMatchObject({ field: [{ name: 'b.pdf' }] });
});

test('the login stays with the user’s own server', async () => {
  const calls: Request[] = [];
  // The service hands over a Request, the direct way to a foreign server an address with its
  // settings. Wrapping both in a Request lets the checks read them alike.
  vi.stubGlobal('fetch', async (address: string | Request, init?: RequestInit) => {
    calls.push(new Request(address, init));
    return Response.json({ file: 'https://files.example/1' });
  });
  localStorage.setItem('token', 'secret');
  open({ type: 'array', widget: 'upload', props: { action: 'https://files.example/up', accept: '.pdf', maxSize: 1 } });
  await pick([photo('a.txt', 'text/plain')]);
  await expect.element(page.getByText('不支持该文件格式，允许上传的格式：.pdf')).toBeVisible();
  await pick([photo('a.pdf', 'application/pdf')]);
  await expect.element(page.getByText('a.pdf 上传成功')).toBeVisible();
  const sent = calls.filter(({ url }) => url.startsWith('https://files.example'));
  // Exactly one request went to the foreign server, so the refused text file caused none. It
  // carried neither an authorization header nor cookies.
  expect(sent.map(({ headers, credentials }) => [headers.get('authorization'), credentials])).toEqual([[null, 'omit']]);
});

test('an author can’t have other calls made on the user’s own server', async () => {
  const sent: string[] = [];
  vi.stubGlobal('fetch', async ({ url }: Request) => {
    sent.push(new URL(url).pathname);
    return Response.json({ file: '/media/a.png' });
  });
  // The action names a call on the user's own server, so the file goes to the default store
  // instead. The path "x" isn't in the reply, and the address is then looked for under "file".
  await sendFile(photo('a.png'), photo('a.png'), { action: '/api/yqt/user/set_admin/', data: { ids: 5 }, path: 'x' });
  expect(sent).toEqual(['/api/yqt/attach/']);
});

test('the client sends files through its proxy and stores the server’s own address', async () => {
  setPageServer({ id: 's1', url: 'https://platform.example' });
  updateServiceBaseUrl(serverBase());
  const sent: string[] = [];
  vi.stubGlobal('fetch', async ({ url }: Request) => {
    sent.push(url);
    return Response.json({ file: '/media/a.png' });
  });
  try {
    const entry = await sendFile(photo('a.png'), photo('a.png'), {});
    // The request goes to the proxy's base, but the stored address names the server itself, so
    // that it doesn't depend on the proxy.
    expect([sent, entry.url]).toEqual([[`${serverBase()}/api/yqt/attach/`], 'https://platform.example/media/a.png']);
  } finally {
    // The server is shared state of the modules, so it is put back even if the test fails, or
    // later tests would send to the proxy.
    setPageServer(undefined);
    updateServiceBaseUrl('');
  }
});

// Capitals don't matter on either side. An ending is compared with the name, a type with the MIME
// type, so a file needs to match in one of them only. A list of nothing but separators sets no
// limit.
test.each([
  ['.PDF, image/*', 'report.pdf', '', true],
  ['.PDF, image/*', 'x', 'image/webp', true],
  ['.PDF, image/*', 'x.txt', 'text/plain', false],
  ['text/csv', 'x', 'TEXT/CSV', true],
  [' , ', 'x', '', true],
])('%j accepts %s of type %j: %s', (accept, name, type, accepted) => {
  expect(isAccepted({ name, type }, accept)).toBe(accepted);
});

test('sizes and the places of a watermark', async () => {
  // The index is added to the size: exactly 2 MB fits, one byte more doesn't, and a limit of 0 is
  // none.
  expect([2, 2, 0].map((limit, place) => isTooLarge({ size: 2 * 1024 ** 2 + place }, limit))).toEqual([
    false,
    true,
    false,
  ]);
  expect(watermarkPlaces(4000, 3000, 2)).toEqual({ font: 100, baselines: [2774, 2882] });
  expect(watermarkPlaces(400, 300, 1)).toEqual({ font: 16, baselines: [266] });
});

test('a photo gets its lines, one that isn’t one fails, and one that can’t become smaller stays', async () => {
  const canvas = new OffscreenCanvas(400, 300);
  canvas.getContext('2d')!.fillRect(0, 0, 400, 300);
  const black = new File([await canvas.convertToBlob()], 'x.png', { type: 'image/png' });
  const stamped = await stampPhotoWatermark(black, ['submitter'], '林清');
  // An even black picture packs into very little, so the text drawn on it makes the file larger.
  expect([stamped.name, stamped.type, stamped.size > black.size]).toEqual(['x.png', 'image/png', true]);
  await expect(stampPhotoWatermark(photo('x.png'), ['time'])).rejects.toThrow('Failed to load image');
  // 260,000 bytes lie above the 200 KB below which nothing is compressed, so decoding is really
  // tried and fails. Only 60,000 are random, because getRandomValues gives at most 65,536 at a
  // time.
  const noise = new File([crypto.getRandomValues(new Uint8Array(60_000)), new Uint8Array(200_000)], 'y.png', {
    type: 'image/png',
  });
  expect(await compressImage(noise, 80)).toEqual({ file: noise, compressed: false });
});

const atMost: FormField = { type: 'number', props: { max: 10_000 } };
const percent: FormField = { type: 'string', widget: 'percentSlider' };

// Full-width digits and commas between groups of three are read. A comma before a single digit
// could be a decimal sign, so the value becomes NaN and the text stays as typed. The same holds
// for a number with more digits than can be held exactly. Values above the limit are stored but
// not submitted.
test.each<[string, unknown, string, FormField?]>([
  ['１２。５', 12.5, '12.5'],
  ['-1,234.5', -1234.5, '-1234.5'],
  ['¥ 12 345', 12345, '12345'],
  ['12,5', Number.NaN, '12,5'],
  ['1 234,5', Number.NaN, '1 234,5'],
  ['1/2', Number.NaN, '1/2'],
  ['110101199003077758', Number.NaN, '110101199003077758'],
  ['9000', 9000, '9000', atMost],
  ['12000', 12_000, '12000', atMost],
  ['45%', '45%', '45%', percent],
  ['12,5%', 'NaN%', '12,5%', percent],
  ['450', '450%', '450%', percent],
])('%s typed for a number is %s', async (typed, value, shown, own = { type: 'number', max: 99999 }) => {
  // The field starts with 7, so that an unchanged value can't pass for the typed one.
  const form = open(own, own === percent ? '7%' : 7);
  const field = page.getByRole('spinbutton');
  await field.click();
  await userEvent.keyboard(`{Control>}a{/Control}${typed}`);
  await userEvent.tab();
  await expect.element(field).toHaveValue(shown);
  expect(form.getFieldValue('field')).toBe(value);
  // includes finds NaN, which a comparison with === would miss.
  const isRefused = [Number.NaN, 12_000, 'NaN%', '450%'].includes(value as number);
  expect(Boolean(await form.submit().catch(() => false))).toBe(!isRefused);
  // NaN and "NaN%" ask for a number, whereas 12000 and "450%" are numbers and get the message
  // about the limits.
  const isNone = isRefused && String(value).startsWith('NaN');
  if (isRefused)
    await expect.element(page.getByText(isNone ? '请填写数字，例如' : /^请填写不大于|之间的数字/)).toBeVisible();
});
