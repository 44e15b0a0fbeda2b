/*
 * Describes a travel expense form and makes 60 records to go with it. In the schema, reactions
 * work out each cost line's amount and the total; the records carry the same figures already
 * calculated, since they are plain data. Schema and records share the lists of cost kinds and trip
 * kinds, so a record holds only choices that the form offers. The keys of a record have to match
 * the schema's property names, or the names in "bind" where a field has them.
 */
import type { FormField } from '../../../renderer/contracts/form';
import { repeatable } from '../../random';
import { dayText } from '../../store/tables';
import { accounts } from '../company';
import { picture, type SampleForm } from './sampleForm';

/**
 * Both the choices of the select in the cost list and the pool from which the records draw.
 */
const COST_KINDS = ['交通', '住宿', '餐饮', '市内交通', '其他'];
const PLACES = ['上海', '广州', '成都', '北京', '武汉', '苏州'];

/**
 * The keys are what a record stores, the values what the form shows. The key "other" is also
 * written out in the reaction of other_reason and in records(), so all three have to change
 * together.
 */
const kindsOfTrip = { visit: '拜访客户', project: '项目实施', training: '培训会议', other: '其他' };

/**
 * What is passed in "more" comes last and so wins over the defaults, even over the type and
 * widget.
 */
const text = (title: string, more: Partial<FormField> = {}): FormField => ({
  type: 'string',
  title,
  widget: 'input',
  ...more,
});

/**
 * The reactions address columns by full path, such as "costs[].quantity", so they hold only while
 * this list stands under the key "costs" in the schema. With a quantity of 3 and a price of 25.50
 * the amount becomes 76.50.
 */
const costs: FormField = {
  type: 'array',
  title: '费用明细',
  widget: 'tableList',
  min: 1,
  items: {
    type: 'object',
    properties: {
      date: { type: 'string', title: '日期', widget: 'date', format: 'date', width: 150 },
      kind: { type: 'string', title: '类别', widget: 'select', enum: COST_KINDS, required: true, width: 130 },
      quantity: { type: 'number', title: '数量', widget: 'inputNumber', default: 1, width: 100, props: { min: 0 } },
      price: { type: 'number', title: '单价', widget: 'inputNumber', width: 120, props: { min: 0, precision: 2 } },
      amount: {
        type: 'number',
        title: '金额',
        widget: 'inputNumber',
        width: 130,
        readOnly: true,
        props: { precision: 2 },
        reactions: {
          dependencies: [
            { source: 'costs[].quantity', property: 'value', name: 'quantity' },
            { source: 'costs[].price', property: 'value', name: 'price' },
          ],
          fulfill: { state: { value: '{{ $fn.ROUND($deps.quantity * $deps.price, 2) }}' } },
        },
      },
      note: text('说明', { width: 180 }),
    },
  },
};

/**
 * The period field has no key of its own in a record: its bind spreads it over start_time and
 * end_time. Approvers are listed by account id and their names looked up in the accounts; an id
 * without an account gets an empty label.
 */
export const travelForm: SampleForm = {
  id: 701,
  name: '差旅报销单',
  sheet: 1701,
  schema: {
    type: 'object',
    title: '差旅报销单',
    displayType: 'column',
    column: 2,
    properties: {
      traveller: {
        type: 'string',
        title: '出差人',
        widget: 'employeePicker',
        required: true,
        'x-meta-build': { defaultValueBuild: { mode: 'quick', quickPreset: 'currentUser' } },
      },
      department: {
        type: 'string',
        title: '部门',
        widget: 'departmentPicker',
        'x-meta-build': { defaultValueBuild: { mode: 'quick', quickPreset: 'currentDepartment' } },
      },
      period: {
        type: 'range',
        title: '出差时间',
        widget: 'dateRange',
        format: 'date',
        required: true,
        bind: ['start_time', 'end_time'],
      },
      place: text('目的地', { placeholder: '城市' }),
      trip_kind: {
        type: 'string',
        title: '出差类型',
        widget: 'radio',
        required: true,
        enum: Object.keys(kindsOfTrip),
        enumNames: Object.values(kindsOfTrip),
      },
      other_reason: text('具体事由', {
        required: true,
        reactions: {
          dependencies: [{ source: 'trip_kind', property: 'value', name: 'trip_kind' }],
          fulfill: { state: { visible: "{{ $deps.trip_kind === 'other' ? true : false }}" } },
        },
      }),
      costs: { ...costs, cellSpan: 2 },
      total: {
        type: 'number',
        title: '合计金额（元）',
        widget: 'inputNumber',
        readOnly: true,
        props: { precision: 2 },
        reactions: {
          dependencies: [{ source: 'costs[].amount', property: 'value', name: 'amount' }],
          fulfill: { state: { value: '{{ $fn.SUM($deps.amount) }}' } },
        },
      },
      receipts: {
        type: 'array',
        title: '票据',
        widget: 'imageUpload',
        cellSpan: 2,
        props: { maxCount: 9, maxSize: 10, compress: true },
      },
      remark: { type: 'string', title: '备注', widget: 'richText', cellSpan: 2 },
    },
    'x-form-extensions': {
      ai: { fill: { desktopEnabled: true, mobileEnabled: true } },
      validation: {
        regularEnabled: true,
        regularRules: [
          { id: 'price', field: 'costs.price', operator: 'lte', fieldType: 'number', value: 10_000 },
          { id: 'place', field: 'place', operator: 'notContains', fieldType: 'text', value: '待定' },
        ],
        enabled: true,
        content: '合计金额超过 20000 元时，必须在备注中说明原因。',
        modelId: 'model-2',
        modelName: '云岭对话 快速版',
        thinkingEnabled: false,
      },
      approval: {
        mode: 'simple',
        approverType: 'member',
        approvePolicy: 'all',
        approvers: [101, 102, 106].map((id) => ({
          value: String(id),
          label: accounts.find((account) => account.id === id)?.name ?? '',
        })),
      },
    },
  },
  records,
};

/**
 * Gives the newest trip first: a higher age means an earlier start. All dates are counted from
 * "now", so the records move along with the day on which they are made.
 */
function records(now: Date) {
  // Every choice below draws from this one generator in turn, so adding, dropping or moving a draw
  // changes what all later ones get.
  const next = repeatable(701);
  // Needs a list with at least one item; for an empty one the cast would hide an undefined.
  const pick = <Item>(list: readonly Item[]) => list[Math.floor(next() * list.length)] as Item;
  // The department is stored with each record, so accounts without one are left out, as are those
  // outside organisation 1.
  const travellers = accounts.filter(({ organisations, department }) => organisations.includes(1) && department);
  return Array.from({ length: 60 }, (_, age) => {
    const { id, department } = pick(travellers);
    // Age 0 starts 3 days back, age 1 starts 5 days back, and the last, age 59, 121 days back.
    const start = -3 - age * 2;
    // One to four days. The newest trip, starting at -3 and lasting four days, ends at -3 + 4 - 1
    // = 0, so no trip ends after today.
    const days = 1 + Math.floor(next() * 4);
    const trip_kind = pick(Object.keys(kindsOfTrip));
    // Two to five cost lines for a trip.
    const costs = Array.from({ length: 2 + Math.floor(next() * 4) }, () => {
      const quantity = 1 + Math.floor(next() * 3);
      // Drawn in cents and then divided, which gives 20.00 to 800.00 with at most two decimals.
      // Five lines of three pieces at 800 come to 12,000, so no total reaches the 20,000 for which
      // the validation text wants a reason.
      const price = Math.round(2000 + next() * 78_000) / 100;
      // Rounded to cents just as the form's own reaction does, so that a stored amount agrees with
      // a recalculated one.
      const amount = Math.round(quantity * price * 100) / 100;
      // The offset is at least 0 and less than "days", so each cost falls within its trip.
      return { date: dayText(now, start + Math.floor(next() * days)), kind: pick(COST_KINDS), quantity, price, amount };
    });
    // Ids are stored as text. A reason is present only for the trip kind "other", the one case in
    // which the form shows that field; receipts come with every third record and a remark with
    // every fifth.
    return {
      traveller: String(id),
      department: String(department),
      start_time: dayText(now, start),
      end_time: dayText(now, start + days - 1),
      place: pick(PLACES),
      trip_kind,
      ...(trip_kind === 'other' ? { other_reason: pick(['参加行业展会', '设备返厂验收', '招聘宣讲']) } : {}),
      costs,
      total: Math.round(costs.reduce((sum, { amount }) => sum + amount, 0) * 100) / 100,
      ...(age % 3 === 0 ? { receipts: [picture(`发票-${1000 + age}`, '发票')] } : {}),
      ...(age % 5 === 0 ? { remark: '<p>住宿为<strong>协议酒店</strong>，发票随后补交。</p>' } : {}),
    };
  });
}
