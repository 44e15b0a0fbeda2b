/*
 * Builds one form that shows the widgets in several modes, plus a single record that fills it. A
 * table pairs each field definition with a sample value under one key; the definitions become the
 * optional, required and read-only panels, and the values become the record's data for them.
 * Container and list widgets come from two lists of names that likewise drive both schema and
 * record. Since both sides derive from the same keys, a widget added to the table or to a list
 * appears in the form and in the data together.
 */
import type { FormField } from '../../../renderer/contracts/form';
import type { Json } from '../../../renderer/contracts/widget';
import { picture, type SampleForm } from './sampleForm';

const COLOURS = ['红', '橙', '黄', '绿', '蓝'];
/**
 * Label and value are the same text here, so the transfer field stores the colours themselves.
 */
const options = COLOURS.map((value) => ({ label: value, value }));
/**
 * Labels differ from values in this tree, which two fields share: the tree select sample stores
 * one leaf, hangzhou, while the cascader sample stores the path from the root, east then shanghai.
 */
const tree = [
  {
    label: '华东',
    value: 'east',
    children: [
      { label: '上海', value: 'shanghai' },
      { label: '杭州', value: 'hangzhou' },
    ],
  },
  { label: '华南', value: 'south', children: [{ label: '广州', value: 'guangzhou' }] },
];

type Kind = FormField['type'];
/**
 * The extra settings are spread last, so they can override type, widget or title. The value is
 * unknown and the field is cast, so the compiler does not check that a sample suits its field;
 * that match has to be kept by hand.
 */
const field = (type: Kind, widget: string, title: string, value: unknown, more: Partial<FormField> = {}) => ({
  field: { type, widget, title, ...more } as FormField,
  value,
});

/** Each widget with a value that it stores. */
const WIDGETS = {
  input: field('string', 'input', '单行文本', '云岭智造'),
  textArea: field('string', 'textArea', '多行文本', '第一行\n第二行'),
  urlInput: field('string', 'urlInput', '网址', 'https://www.yunling.example', { props: { prefix: 'https://' } }),
  richText: field('string', 'richText', '富文本', '<p>一段<strong>重点</strong>文字</p>'),
  uniqueCheck: field('string', 'uniqueCheckInput', '查重文本', 'A-001'),
  inputNumber: field('number', 'inputNumber', '数字', 1234.5),
  number: field('number', 'number', '数字（旧）', 12),
  switch: field('boolean', 'switch', '开关', true),
  checkbox: field('boolean', 'checkbox', '勾选', true),
  radio: field('string', 'radio', '单选', '红', { enum: COLOURS }),
  select: field('string', 'select', '下拉单选', '橙', { enum: COLOURS }),
  multiSelect: field('array', 'multiSelect', '下拉多选', ['黄', '绿'], { enum: COLOURS }),
  checkboxes: field('array', 'checkboxes', '多选', ['蓝'], { enum: COLOURS, max: 3 }),
  transfer: field('array', 'transfer', '穿梭框', ['红', '绿'], { props: { options } }),
  treeSelect: field('string', 'treeSelect', '树选择', 'hangzhou', { props: { options: tree } }),
  cascader: field('array', 'cascader', '级联选择', ['east', 'shanghai'], { props: { options: tree } }),
  date: field('string', 'date', '日期', '2026-05-06', { format: 'date' }),
  dateTime: field('string', 'date', '日期时间', '2026-05-06 13:30:00', { format: 'dateTime' }),
  week: field('string', 'date', '周', '2025-1', { format: 'week' }),
  month: field('string', 'date', '月份', '2026-05', { format: 'month' }),
  quarter: field('string', 'date', '季度', '2026-2', { format: 'quarter' }),
  year: field('string', 'date', '年份', '2026', { format: 'year' }),
  dateRange: field('range', 'dateRange', '日期范围', ['2026-05-06', '2026-05-09'], { format: 'date' }),
  time: field('string', 'time', '时间', '08:30:00'),
  timeRange: field('range', 'timeRange', '时间范围', ['08:30:00', '17:30:00'], { format: 'time' }),
  rate: field('number', 'rate', '评分', 4, { props: { showText: true } }),
  slider: field('number', 'slider', '滑块', 30, { min: 0, max: 100, props: { showInput: true } }),
  percentSlider: field('string', 'percentSlider', '百分比滑块', '35%'),
  color: field('string', 'color', '颜色', '#1677ff', { showText: true }),
  upload: field(
    'array',
    'upload',
    '附件',
    [
      picture('说明', '附件'),
      // What the import of the device ledger takes.
      { url: '/media/samples/台账导入.xlsx', name: '台账导入.xlsx', type: 'xlsx', size: 24_000 },
    ],
    {
      props: { accept: '.pdf,image/*', maxSize: 20 },
    },
  ),
  imageUpload: field('array', 'imageUpload', '图片', [picture('照片')], { props: { maxCount: 3 } }),
  imageInput: field('string', 'imageInput', '图片地址', picture('照片').url),
  html: field('string', 'html', '展示文本', '<b>只供</b>阅读'),
  department: field('array', 'departmentPicker', '部门', ['13', '14'], { props: { multiple: true } }),
  employee: field('string', 'employeePicker', '员工', '101'),
  linkedForm: field(
    'object',
    'linkedFormPicker',
    '关联记录',
    { id: '7034999' },
    {
      widgetType: 'field',
      props: { linkedForm: { formId: 703, displayField: 'name', displayFields: ['code', 'name'] } },
    },
  ),
};

/**
 * The change is spread after the field and wins over its own settings. The copy is shallow: each
 * panel gets its own field objects, but nested props and enum arrays are the same objects in all
 * three panels.
 */
const fieldsWith = (change: Partial<FormField>) =>
  Object.fromEntries(Object.entries(WIDGETS).map(([key, { field }]) => [key, { ...field, ...change }]));
/**
 * Keeps the keys that fieldsWith uses, so each value lands on its field. The key, not the widget
 * name, is what counts: date, week and month all use the date widget under separate keys.
 */
const values = Object.fromEntries(Object.entries(WIDGETS).map(([key, { value }]) => [key, value]));

/**
 * A function rather than a constant, so each container and list gets its own field objects. The
 * property names must match the keys of the sample rows in the records.
 */
const row = (): Record<string, FormField> => ({
  name: { type: 'string', title: '名称', widget: 'input', required: true },
  count: { type: 'number', title: '数量', widget: 'inputNumber' },
});
/**
 * Each name serves as property key, widget and part of the title, so a repeated name would replace
 * the earlier entry instead of adding one.
 */
const CONTAINERS = [
  'collapse',
  'lineTitle',
  'line',
  'voidTitle',
  'subInline',
  'subItem',
  'panel',
  'card',
  'map',
  'group',
];
/**
 * These fields are arrays whose items have the shape of row, so their sample value is a list of
 * rows, where a container takes a single row.
 */
const LISTS = [
  'list1',
  'list',
  'tableList',
  'cardList',
  'cardListView',
  'drawerList',
  'virtualList',
  'tabList',
  'simpleList',
];
/**
 * Collapse is only the default widget, because the extra settings come last and may replace it.
 * The containers and lists panels use them to set one column in place of the form's three.
 */
const panel = (title: string, properties: Record<string, FormField>, more: Partial<FormField> = {}): FormField => ({
  type: 'object',
  title,
  widget: 'collapse',
  properties,
  ...more,
});

export const everyWidgetForm: SampleForm = {
  id: 704,
  name: '全部控件',
  sheet: 1704,
  schema: {
    type: 'object',
    title: '全部控件',
    displayType: 'column',
    column: 3,
    // No client knows this key, and all of them keep it.
    'x-unknown': { kept: true },
    properties: {
      free: panel('可选填写', fieldsWith({})),
      line: { type: 'void', widget: 'divider', title: '分割线' },
      needed: panel('必填', fieldsWith({ required: true })),
      shown: panel('只读', fieldsWith({ readOnly: true })),
      containers: panel(
        '容器',
        Object.fromEntries(
          CONTAINERS.map((widget): [string, FormField] => [
            widget,
            { type: 'object', widget, title: `容器 ${widget}`, properties: row() },
          ]),
        ),
        { column: 1 },
      ),
      lists: panel(
        '列表',
        Object.fromEntries(
          LISTS.map((widget): [string, FormField] => [
            widget,
            { type: 'array', widget, title: `列表 ${widget}`, items: { type: 'object', properties: row() } },
          ]),
        ),
        { column: 1 },
      ),
    },
  },
  // Takes no date, unlike the other sample forms here, because its values are fixed. The divider
  // stores nothing and so has no entry in the record.
  records: () => {
    const rows = [
      { name: '螺栓', count: 120 },
      { name: '垫片', count: 80 },
    ];
    // Clones the value for each widget, so a change to the rows of one list does not show up in
    // the others.
    const all = (widgets: string[], value: unknown): Json =>
      Object.fromEntries(widgets.map((widget) => [widget, structuredClone(value)]));
    // The three field panels hold the same values object, which is also reused by later calls.
    // Changing it in place under one panel would change the others too, so copy it before editing.
    return [
      {
        free: values,
        needed: values,
        shown: values,
        containers: all(CONTAINERS, rows[0]),
        lists: all(LISTS, rows),
      },
    ];
  },
};
