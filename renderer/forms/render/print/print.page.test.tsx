/*
 * Checks the printed page at three depths: single cells, whole tables and a real click on the
 * button. The first tests build the page text straight from a schema and values and parse it back,
 * so they compare what a browser would make of it. The last one renders a form, so templates,
 * hidden fields and the toolbar take part as well.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { FormField, FormSchema } from '../../../contracts/form';
import { printedTexts, show } from '../../../shell/ui/testUi';
import { FormRender } from '../FormRender';
import { createFormInstance } from '../formInstance';
import { buildPrintDocument, type PrintConfig } from './printDocument';

/**
 * The schema goes in as written: no form resolves templates or hidden fields on this way.
 */
function printed(properties: Record<string, FormField>, values: Record<string, unknown>, config?: PrintConfig) {
  const schema: FormSchema = { type: 'object', title: '报销单', properties };
  return new DOMParser().parseFromString(buildPrintDocument({ schema, values }, config), 'text/html');
}
/**
 * A field that prints no row has no `td`, so the result is `undefined` rather than an empty
 * string.
 */
const cellOf = (field: FormField, value: unknown, config?: PrintConfig) =>
  printed({ a: field }, { a: value }, config).querySelector('td')?.innerHTML;

const empty = '<span class="empty">-</span>';

// An empty string prints the dash, while 0 and false are values and print as such. A value without
// a name, such as "b" in the enum or "15" among the users, prints as it is.
test.each<[FormField, unknown, string | undefined]>([
  [{ type: 'string', widget: 'input' }, '', empty],
  [{ type: 'number' }, 0, '0'],
  [{ type: 'boolean' }, false, '否'],
  [{ type: 'string', widget: 'input' }, '<script>x</script>', '&lt;script&gt;x&lt;/script&gt;'],
  [{ type: 'string', widget: 'textArea' }, '一\n二', '一<br>二'],
  [{ type: 'string', widget: 'html' }, '<b onclick="x">a</b>', '<b>a</b>'],
  [{ type: 'number', widget: 'html' }, 5, '5'],
  [{ type: 'string', enum: ['a'], enumNames: ['甲'] }, 'b', 'b'],
  [{ type: 'array', widget: 'multiSelect', enum: ['a', 'b'], enumNames: ['甲', '乙'] }, ['a', 'b'], '甲、乙'],
  [{ type: 'range', widget: 'DateRange' }, ['2026-05-06', '2026-05-07'], '2026-05-06 ~ 2026-05-07'],
  [{ type: 'array', widget: 'imageUpload' }, { url: '/a.png' }, '<img class="img-thumb" src="/a.png" alt="">'],
  [
    { type: 'array', widget: 'upload' },
    [{ url: '/a.pdf', name: '<b>' }],
    '<ul class="file-list"><li>&lt;b&gt;</li></ul>',
  ],
  [{ type: 'string', widget: 'richText' }, '<p onclick="x">a</p><script>b</script>', '<p>a</p>'],
  [{ type: 'array', widget: 'employeePicker', props: { multiple: true } }, ['12', '15'], '王芳、15'],
  [{ type: 'string', hidden: true }, 'x', undefined],
])('%j with %j prints %s', (field, value, expected) => {
  expect(cellOf(field, value, { userMap: { 12: '王芳' } })).toBe(expected);
});

// Three rows per table are one head and two data rows.
test('a list of fourteen columns prints as three tables, each with all rows', () => {
  const columns = Array.from({ length: 14 }, (_, place) => [`c${place}`, { type: 'string', title: `列${place}` }]);
  const items = { type: 'object', properties: Object.fromEntries(columns) } as FormField;
  const paper = printed(
    { rows: { type: 'array', title: '明细', items } },
    { rows: [{ c0: 'a', c13: 'b' }, { c0: 'c' }] },
  );
  const tables = [...paper.querySelectorAll<HTMLTableElement>('.array-wrap table')];
  expect(tables.map(({ rows }) => [rows.length, rows[0]?.cells.length])).toEqual([
    [3, 6],
    [3, 6],
    [3, 2],
  ]);
  // The third table holds c12 and c13. The first data row has no c12, which gives the dash, and
  // "b" in c13.
  expect(tables[2]?.rows[1]?.textContent).toBe('-b');
});

// The card is `void` but has properties, so it prints like a group and its field is read from
// `frame.y`, not from the root. The divider has none and prints its title as a row.
test('groups, dividers and titles', () => {
  const group: FormField = { type: 'object', title: '组', properties: { x: { type: 'string', title: 'X' } } };
  const line: FormField = { type: 'void', widget: 'divider', title: '线' };
  const frame: FormField = { type: 'void', widget: 'card', title: '框', properties: { y: { title: 'Y' } } };
  const paper = printed(
    { group, line, frame },
    { group: { x: 1 }, frame: { y: 2 } },
    { title: '副本', customStyle: 'p{}' },
  );
  expect([...paper.querySelectorAll('tr')].map(({ textContent }) => textContent)).toEqual([
    '组',
    'X1',
    '线',
    '框',
    'Y2',
  ]);
  // The title from the config beats the schema's own.
  expect(paper.title).toBe('副本');
});

// The page builder only leaves out fields whose `hidden` is exactly true, so this holds only if
// both templates are resolved before it gets the schema.
test('the button prints the form as it stands, with templates and hidden fields resolved', async () => {
  const instance = createFormInstance();
  instance.setValues({ name: '林清', secret: 'x' });
  const schema: FormSchema = {
    type: 'object',
    title: '名片',
    properties: {
      name: { type: 'string', title: '{{ formData.name + "的名字" }}' },
      secret: { type: 'string', title: '秘密', hidden: '{{ formData.name === "林清" }}' },
    },
  };
  const toolbar = { actions: ['print', <i key="own">自己的</i>] };
  show(<FormRender form={instance} schema={schema} toolbar={toolbar} />);
  await expect.element(page.getByText('自己的')).toBeVisible();
  // The list is taken before the click and polled after it, since printing first waits for the
  // names.
  const texts = printedTexts();
  await page.getByRole('button', { name: '打印' }).click();
  // Heading, label and value run together: "名片", "林清的名字", "林清". The secret field leaves neither
  // its title nor its "x".
  await expect.poll(() => texts).toEqual(['名片林清的名字林清']);
});
