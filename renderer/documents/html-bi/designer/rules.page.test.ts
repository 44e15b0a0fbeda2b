/*
 * Checks the rules of the designer on plain data, without showing it: reading fields from a
 * source, adding, changing and removing components, placeholders in the markup, JSON texts,
 * folders, and what comes back from the chart designer. Most tests start from the same empty page
 * and the same field list, so these must not be changed by the functions under test. Documents go
 * through readDocument first, which lets the tests leave out lists that the functions map over.
 */
import { expect, test } from 'vitest';
import { toFolderTreeNodes } from '../folderTree';
import { readDocument } from '../readDocument';
import type { FieldRef, HtmlBiComponent } from '../types';
import { addComponent, emptyForm, removeComponent } from './addComponent';
import { withChosen, withType } from './editComponent';
import { parseJson } from './parseJson';
import { appendComponentPlaceholder, replaceComponentPlaceholder } from './placeholder';
import { getSheetFields } from './sheetFields';
import { savedComponent } from './widgetDesigner';

/**
 * Has a name and a title, and the name is to be shown. Its aggregate becomes the default_aggregate
 * of the option.
 */
const column = { name: '金额', title: '总额', data_type: 2, aggregate: 'mean' };
const city = { name: '城市', data_type: 3 };
/**
 * Only the first column is usable: the second is marked as not valid, and a title alone gives no
 * key. The empty list under setting isn't reached, since columns comes first.
 */
const fields = getSheetFields({
  columns: [column, { valid: false, name: 'x' }, { title: 'no key' }],
  setting: { fields: [] },
});
/**
 * The "<" in the script would show if the markup were escaped on its way through the parser.
 */
const empty = readDocument({ page: { body_html: '<p>A</p><script>let a = 1 < 2</script>' } })!;

test('the fields of a source, wherever its record has them', () => {
  expect(fields).toEqual([{ field: '金额', name: '金额', data_type: 2, default_aggregate: 'mean' }]);
  // The last place that is searched. A numeric id serves as the key and becomes a string, with the
  // label as its name.
  expect(getSheetFields({ data: { fields: [{ id: 7, label: 'L' }] } })).toMatchObject([{ field: '7', name: 'L' }]);
});

// Each row has the form, the expected view and the expected filter binding. The first id has
// spaces around it and must be stored as a1; the last row must turn Select into InputFilter, as a
// parameter is typed in.
test.each([
  [{ id: ' a1 ', measures: ['金额'], type: 'Bar' }, { renderer: 'lmchart', type: 'Bar' }, undefined],
  [{ id: 'a1' }, { renderer: 'echarts', type: 'ECharts', option: { xAxis: { type: 'category' } } }, undefined],
  [{ id: 'a1', kind: 'value', type: 'text' }, { renderer: 'text' }, undefined],
  [
    { id: 'a1', kind: 'filter', type: 'Select', dimensions: ['大区'] },
    { renderer: 'native', type: 'Select' },
    { kind: 'field', name: '大区' },
  ],
  [
    { id: 'a1', kind: 'filter', type: 'Select', filterBindingKind: 'parameter', filterBindingName: 'p' },
    { renderer: 'native', type: 'InputFilter' },
    { kind: 'parameter', name: 'p' },
  ],
] as const)('%j is added at the end of the page', (form, view, binding) => {
  const added = addComponent(empty, { ...emptyForm, ...(form as object) }, fields);
  if ('refusal' in added) throw new Error(added.refusal);
  const component = added.document.components.a1!;
  expect(component.view).toMatchObject(view);
  expect(component.query.filter_binding).toEqual(binding);
  // The mean comes from the column, as Bar shows totals; a sum would mean that the default was
  // lost.
  expect(component.query.measures).toEqual(
    'measures' in form ? [{ field: '金额', name: '金额', aggregate: 'mean' }] : [],
  );
  const place = '<section class="html-report-widget"><div data-component-id="a1"></div></section>';
  expect(added.document.page.body_html).toBe(empty.page.body_html + place);
  // The shared page must still have no component, or the later rows would be refused for a known
  // id.
  expect(empty.components).toEqual({});
});

// One row for each refusal. The filter fails because neither a binding name nor a field is chosen.
test.each([
  [{ id: '1a' }, '控件 ID 必须以英文字母开头，只能包含字母、数字、下划线和连字符。'],
  [{ id: 'known' }, '控件 ID 已存在。'],
  [{ id: 'a', kind: 'filter' }, '请选择筛选器绑定项。'],
])('%j is refused', (form, refusal) => {
  const document = { ...empty, components: { known: {} as never } };
  expect(addComponent(document, { ...emptyForm, ...(form as object) }, [])).toEqual({ refusal });
});

test('charts group by days, and filters offer them', () => {
  const options = getSheetFields({ columns: [{ name: '日期', data_type: 1 }] });
  // Gives false when the component is refused, so that a refusal fails the comparison too.
  const dimensionsOf = (form: object) => {
    const added = addComponent(empty, { ...emptyForm, id: 'a', dimensions: ['日期'], ...form }, options);
    return 'document' in added && added.document.components.a!.query.dimensions;
  };
  // A chart and a filter both go through dimensionOf, which formats a date column by days.
  for (const form of [{ type: 'Line' }, { kind: 'filter', type: 'Select' }]) {
    expect(dimensionsOf(form)).toEqual([{ field: '日期', name: '日期', format: { dateFormat: 'yyyy-MM-dd' } }]);
  }
});

test('a new chart has what its designer shows: figures at its axis', () => {
  const propsOf = (component: HtmlBiComponent) => component.view.props?.chartConfig;
  const added = addComponent(empty, { ...emptyForm, id: 'a', type: 'Bar' }, fields);
  const numbered = { yAxis: { axisLabel: { show: true } } };
  expect('document' in added && propsOf(added.document.components.a!)).toMatchObject(numbered);
  // A plain table starts with empty props, so the axis settings can only come from withType, when
  // it turns into a widget.
  const table = addComponent(empty, { ...emptyForm, id: 'a', type: 'Table' }, fields);
  expect('document' in table && propsOf(withType(table.document.components.a!, 'Bar'))).toMatchObject(numbered);
});

test('types that show rows, or how their values are spread, get no totals', () => {
  const added = addComponent(empty, { ...emptyForm, id: 'a', type: 'BoxPlot', measures: ['金额'] }, fields);
  const { a } = 'document' in added ? added.document.components : {};
  const aggregatesOf = ({ query }: HtmlBiComponent) => query.measures.map((one) => (one as FieldRef).aggregate);
  expect(aggregatesOf(a!)).toEqual(['none']);
  // 金额 loses its "none" with the change to Bar and is then kept without an aggregate. 城市 is new
  // and has a data_type other than that of numbers, so it is counted.
  const bar = withChosen(withType(a!, 'Bar'), { measures: ['金额', '城市'] }, getSheetFields({ columns: [city] }));
  expect(aggregatesOf(bar)).toEqual([undefined, 'count']); // a sum of names would be 0
  // Back to rows: both the unset aggregate and the count give way to "none".
  expect(aggregatesOf(withType(bar, 'BaseTable'))).toEqual(['none', 'none']);
});

test('a component goes with its place and with all that it did', () => {
  const filter = (component: string, ...targets: string[]) => ({
    type: 'filter',
    trigger: { component, event: 'click', field: 'f' },
    targets: targets.map((target) => ({ component: target, field: 'f' })),
  });
  const page = { body_html: '<b data-component-id="a"></b><i data-component-id="b"></i>' };
  // Without a, the first has no trigger and the second no target, so both go. The third keeps its
  // target c.
  const interactions = { one: filter('a', 'b'), two: filter('b', 'a'), three: filter('b', 'a', 'c') };
  const left = removeComponent(readDocument({ page, components: { a: {}, b: {}, c: {} }, interactions })!, 'a');
  expect([left.page.body_html, Object.keys(left.components)]).toEqual(['<i data-component-id="b"></i>', ['b', 'c']]);
  expect(left.interactions).toEqual({ three: filter('b', 'c') });
});

test('places of components in a page', () => {
  expect(appendComponentPlaceholder(undefined, 'a')).toContain('data-component-id="a"');
  // The quote in the id tests that the selector is escaped. The capital P and the single quotes
  // would be lost in parsing, so the next line also proves that a page without the place isn't
  // rewritten.
  const page = "<P data-component-id='a\"b'>x</p>";
  expect(replaceComponentPlaceholder(page, 'c')).toBe(page);
  // Only the first element of a replacement is used: the text before it and the second i are
  // dropped. Text without an element just removes the place.
  expect(replaceComponentPlaceholder(page, 'a"b', 'text<i>1</i><i>2</i>')).toBe('<i>1</i>');
  expect(replaceComponentPlaceholder(page, 'a"b', 'text')).toBe('');
});

// An empty text counts as an empty record. An array and null are valid JSON but no records, while
// "{a" fails in the parser, whose wording differs between browsers, hence the pattern.
test.each([
  ['', {}],
  ['{"a":1}', { a: 1 }],
  ['[]', '查询必须是 JSON 对象'],
  ['null', '查询必须是 JSON 对象'],
  ['{a', /JSON/],
])('the text %j of an editor', (text, expected) => {
  if (typeof expected === 'string' || expected instanceof RegExp)
    expect(() => parseJson(text, '查询')).toThrow(expected);
  else expect(parseJson(text, '查询')).toEqual(expected);
});

test('folders of other things are left out with all below them', () => {
  const folder = (id: number, folder_type: unknown, ...subs: object[]) => ({ id, name: `f${id}`, folder_type, subs });
  // Folder 3 is of another type and takes folder 4 with it, though that one has a type of its own.
  // The root has no name and gets the title for unnamed folders.
  const tree = { ...folder(1, undefined, folder(2, '1'), folder(3, 2, folder(4, 0))), name: '' } as never;
  expect(toFolderTreeNodes(tree)).toEqual([
    { key: '1', title: '未命名目录', children: [{ key: '2', title: 'f2', children: [] }] },
  ]);
  expect(toFolderTreeNodes(null)).toEqual([]);
});

test('other fields leave what was set for those that stay', () => {
  const { components } = readDocument({
    page: { body_html: '' },
    components: { a: { query: { source: 's', measures: [{ field: '金额', name: '总额', aggregate: 'max' }] } } },
  })!;
  // 数量 isn't among the options, so its name is the field itself and it gets no aggregate. 金额 keeps
  // its own name and "max", although the options say otherwise.
  const changed = withChosen(components.a!, { measures: ['数量', '金额'] }, fields);
  expect(changed.query.measures).toEqual([{ field: '数量', name: '数量' }, components.a!.query.measures[0]]);
  const mean = { field: '金额', aggregate: 'mean' };
  // The same field twice, once as a bare name and once as a mean: both must stay, in this order,
  // ahead of the new one.
  const twice = { ...changed, query: { ...changed.query, measures: ['金额', mean] } };
  expect(withChosen(twice, { measures: ['金额', '数量'] }, fields).query.measures).toMatchObject(['金额', mean, {}]);
});

test('the chart designer changes only what its author has changed', () => {
  const filters = [{ field: '大区', operator: 'eq', value: '华东' }];
  const { components } = readDocument({
    page: { body_html: '' },
    components: {
      a: { view: { type: 'Bar' }, query: { source: 's', dimensions: ['大区'], measures: ['金额', '数量'], filters } },
    },
  })!;
  // A field as the widget holds it, with more keys than a query stores; those extra ones must not
  // count as changes.
  const full = (field: string, aggregate?: string) => ({
    field,
    name: field,
    uuid: field,
    usage: 'bindAxis',
    type: 3,
    aggregate,
  });
  const widget = (data_id: string) =>
    ({
      ...{
        id: 'a',
        version: 2,
        type: 'Line',
        chartConfig: { legend: {} },
        container: {},
        interactions: {},
        extensions: {},
      },
      dimensions: [full('大区'), { ...full('日期'), format: { date: 'yyyy-MM' } }],
      measures: [full('金额', 'sum'), full('数量', 'max')],
      option: { dataConfig: { data_id, data_name: 'S', filters: [] } },
    }) as never;
  // Of the measures only 数量 differs, by its "max". 金额 comes back with a sum and 大区 with a full
  // record, yet both must stay the bare names they were.
  const saved = savedComponent(widget('s'), components.a!);
  expect(saved.view).toMatchObject({ type: 'Line', renderer: 'lmchart', props: { chartConfig: { legend: {} } } });
  expect(saved.query).toMatchObject({ source: 's', filters, measures: ['金额', { aggregate: 'max' }] });
  // The server knows formats by their newer names.
  expect(saved.query.dimensions).toMatchObject(['大区', { format: { dateFormat: 'yyyy-MM' } }]);
  // Filters belong to the fields of their source, so another data_id empties them.
  expect(savedComponent(widget('other'), components.a!).query.filters).toEqual([]);
});
