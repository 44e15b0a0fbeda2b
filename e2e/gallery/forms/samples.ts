/** Small forms, each for one side of the renderer. */
import type { FormField, FormSchema } from '../../../renderer/contracts/form';
import type { Json } from '../../../renderer/contracts/widget';
import { sampleForms } from '../../../sample-server/data/forms';

/**
 * The extra settings are spread last, so they can also replace the type or the title.
 */
const text = (title: string, more: Partial<FormField> = {}): FormField => ({ type: 'string', title, ...more });
const number = (title: string, more: Partial<FormField> = {}): FormField => ({ type: 'number', title, ...more });

/**
 * The widget's name is also the start of the paths the amount depends on, so the list must be
 * stored under a key equal to that name; `items('list1')` under another key would leave
 * `list1[].price` pointing nowhere. All default rows but the last are filled: a count of 2 gives
 * one filled row and one empty row. In the filled row the amount is 553 * 2 = 1106.
 */
const items = (widget: string, count = 2): FormField => ({
  type: 'array',
  title: `费用明细（${widget}）`,
  widget,
  default: Array.from({ length: count }, (_, place) =>
    place === count - 1 ? {} : { name: '高铁', price: 553, count: 2 },
  ),
  items: {
    type: 'object',
    properties: {
      name: text('费用', { required: true, width: '25%' }),
      price: number('单价', { width: '25%' }),
      count: number('数量', { default: 1, width: '25%' }),
      amount: number('金额', {
        width: '25%',
        readOnly: true,
        reactions: {
          dependencies: [
            { source: `${widget}[].price`, property: 'value', name: 'price' },
            { source: `${widget}[].count`, property: 'value', name: 'count' },
          ],
          fulfill: { state: { value: '{{ $deps.price * $deps.count }}' } },
        },
      }),
    },
  },
});

/**
 * What is spread last here are settings of the whole form, such as column or labelWidth.
 */
const form = (title: string, properties: Record<string, FormField>, more: Partial<FormSchema> = {}): FormSchema => ({
  type: 'object',
  title,
  properties,
  ...more,
});

/**
 * This text is both the key in samples and what recordsOf compares, so the two must use the same
 * function. The id has to come first because the gallery reads the form_id from the start of the
 * name.
 */
const titleOf = ({ id, name }: { id: number; name: string }) => `${id} ${name}`;

/**
 * The records are made anew on each call, relative to the current time. Names that belong to no
 * form of the sample server, such as "rules", give an empty list.
 */
export const recordsOf = (name: string): Json[] =>
  sampleForms.find((one) => titleOf(one) === name)?.records(new Date()) ?? [];

/**
 * In "rules" the reactions form a chain: price and count give the amount of a row, and the amounts
 * of list1 give the total; the reason shows only while the kind is 其他. Each list in "lists" and
 * "long" has its widget's name as key, as items requires. "long" has 999 filled rows and an empty
 * one in each of its two lists. In "large" places 1, 4, 7 up to 298 are selects, so 100 of the 300
 * fields, and the rest are text.
 */
export const samples: Record<string, FormSchema> = {
  ...Object.fromEntries(sampleForms.map((one) => [titleOf(one), one.schema])),
  rules: form(
    '规则',
    {
      kind: text('出差类型', { enum: ['客户拜访', '培训', '其他'], widget: 'select', required: true }),
      reason: text('原因', {
        required: true,
        placeholder: '{{ "请写明“" + (formData.kind ?? "") + "”的原因" }}',
        reactions: {
          dependencies: [{ source: 'kind', property: 'value', name: 'kind' }],
          fulfill: { state: { visible: "{{ $deps.kind === '其他' ? true : false }}" } },
        },
      }),
      list1: items('list1'),
      total: number('合计', {
        readOnly: true,
        reactions: {
          dependencies: [{ source: 'list1[].amount', property: 'value', name: 'amount' }],
          fulfill: { state: { value: '{{ $fn.SUM($deps.amount) }}' } },
        },
      }),
    },
    { displayType: 'row', labelWidth: 90 },
  ),
  containers: form('容器', {
    collapse: {
      type: 'object',
      title: '可折叠',
      description: '开始时收起',
      collapsed: false,
      properties: { name: text('姓名', { required: true }), note: text('备注', { format: 'textarea' }) },
    },
    plain: { type: 'object', properties: { city: text('城市'), street: text('街道') }, column: 2 },
    subInline: { type: 'object', title: '行内', widget: 'subInline', properties: { from: text('从'), to: text('到') } },
    card: { type: 'object', title: '卡片', widget: 'card', properties: { phone: text('电话') } },
    line: { type: 'void', title: '分隔', widget: 'divider' },
    unknown: text('未知控件', { widget: 'hologram' }),
  }),
  lists: form(
    '列表',
    Object.fromEntries(
      ['tableList', 'drawerList', 'list1', 'cardList', 'tabList'].map((widget) => [widget, items(widget)]),
    ),
  ),
  long: form('千行', { tableList: items('tableList', 1000), virtualList: items('virtualList', 1000) }),
  large: form(
    '三百个字段',
    Object.fromEntries(
      Array.from({ length: 300 }, (_, place) => [
        `field${place}`,
        place % 3 === 1 ? text(`选择 ${place}`, { enum: ['甲', '乙', '丙'], widget: 'select' }) : text(`文本 ${place}`),
      ]),
    ),
    { column: 3 },
  ),
};
