/*
 * Holds the catalogue of steps for automation flows, along with the code that resolves references
 * and evaluates conditions. findAction picks an entry, resolveReferences prepares its parameters
 * from earlier outputs, and run turns them into a list of output elements. The actions written
 * here read sheets and forms only through ActionContext and reach other people or forms only
 * through FlowEffects in perform, so calling run alone sends and stores nothing. Conditions come
 * in two shapes: conditionsHold judges groups of triples, and fits judges a row against a nested
 * filter.
 */
import type { BLOCK, FieldSchema } from '../../renderer/contracts/flow';
import type { Json } from '../../renderer/contracts/widget';
import { readPath } from '../../renderer/kernel/references/path';
import { parseText, soleReference } from '../../renderer/kernel/references/text';
import { RefusedRequest } from '../http';
import type { SheetColumn } from '../store';
import { type ApplicationKey, integrationActions } from './integrations';

/** What an action may ask of the server while it works. */
export interface ActionContext {
  /** How much a step may read and how often a loop may run: tests take a sample, runs take all. */
  most: number;
  /**
   * Actions destructure these functions from the context and call them bare, so an implementation
   * must not rely on `this`. The same goes for FlowEffects.
   */
  columns(sheet: unknown): SheetColumn[];
  rows(sheet: unknown): Promise<Json[]>;
  /** The fields of a form that take a text or a number. */
  formFields(form: unknown): { key: string; title: string }[];
  /** The newest records of a form as its data sheet has them; an example where there are none yet. */
  records(form: unknown): Promise<Json[]>;
}

/** As many records as a test reads, and as many elements as it tries. */
export const SAMPLE = 20;

/** What an action does to others when its flow runs, not when somebody tests it. */
export interface FlowEffects {
  /**
   * The people are values as entered in the form, not checked here; the list is empty if none was
   * given.
   */
  tell(people: unknown[], text: string): void;
  addRecord(form: unknown, data: Json): void;
}

/** What a step of an automation flow can do: the fields that its form has, and how it turns them into sample output. */
export interface FlowAction {
  /** With its version behind the "@". Blocks belong to no application. */
  api: ApplicationKey | `${(typeof BLOCK)[keyof typeof BLOCK]}@1.0`;
  /**
   * Together with the part of api before the "@", this must be unique, because findAction returns
   * the first match.
   */
  action: string;
  /** The application's name, then the action's. */
  labels: [api: string, action: string];
  description: string;
  /** It starts a flow by itself, and so stands at its beginning only. */
  isTrigger?: true;
  fields: FieldSchema[];
  /**
   * Fields that depend on what has been entered already. Their keys carry a prefix, "column:" or
   * "field:", which keeps them from clashing with fixed keys such as sheet or form.
   */
  dynamicFields?(params: Json, context: ActionContext): FieldSchema[];
  /** The values come with their references replaced by sample data. */
  run(params: Json, context: ActionContext): Promise<Json[]> | Json[];
  /**
   * Left out where nothing goes through FlowEffects, so a caller has to check for it.
   */
  perform?(params: Json, effects: FlowEffects): void;
}

/**
 * Each key must also exist in tests, which does the comparing. That table knows starts and ends as
 * well, which are not offered here.
 */
const OPERATORS = {
  text_equal: '等于',
  text_not_equal: '不等于',
  contains: '包含',
  not_contains: '不包含',
  greater: '大于',
  less: '小于',
  empty: '为空',
  not_empty: '不为空',
};

/**
 * Two fields use 'sale' as their default, so that key has to stay.
 */
const DOCUMENT_TYPES = { sale: '销售单', purchase: '采购单', transfer: '调拨单' };

/**
 * Lists nested three deep: lines, their batches, and the places of a batch. Quantity and price are
 * entered as text, and write_document turns them into numbers.
 */
const lines: FieldSchema = {
  key: 'lines',
  label: '明细',
  type: 'list',
  required: true,
  children: [
    { key: 'product', label: '产品', type: 'str', required: true },
    { key: 'quantity', label: '数量', type: 'str', default: '1' },
    { key: 'price', label: '单价', type: 'str' },
    {
      key: 'batches',
      label: '批次',
      type: 'list',
      children: [
        { key: 'number', label: '批次号', type: 'str', required: true },
        {
          key: 'places',
          label: '货位',
          type: 'list',
          children: [
            { key: 'ship-to', label: '送达货位', type: 'str' },
            { key: 'amount', label: '件数', type: 'str' },
          ],
        },
      ],
    },
  ],
};

/** One of each kind of field. */
export const everyField: FieldSchema[] = [
  { key: 'heading', label: '<b>文本</b>与引用', type: 'label', description: '文本里可以引用前面步骤的数据。' },
  { key: 'text', label: '文本', type: 'str', required: true, help_text: '可以写 <b>{{步骤.字段}}</b>。' },
  { key: 'plain', label: '纯文本', type: 'str', widget: { props: { allow_reference: false } } },
  {
    key: 'copied',
    label: '回调地址',
    type: 'str',
    default: 'https://example.com/hook',
    widget: { readonly: true, need_copy: true },
  },
  { key: 'select', label: '单据类型', type: 'str', choices: DOCUMENT_TYPES, default: 'sale' },
  { key: 'tags', label: '标签', type: 'list', choices: ['加急', '大客户', '返单'] },
  { key: 'channel', label: '渠道', type: 'radio', choices: { online: '线上', shop: '门店' }, default: 'online' },
  { key: 'shop', label: '门店名称', type: 'str', widget: { props: { show_when: { channel: 'shop' } } } },
  { key: 'member', label: '负责人', type: 'str', dynamic_choices: 'people.id.name' },
  { key: 'sheet', label: '数据表', type: 'str', dynamic_choices: 'datasheet.id.name', alters_dynamic_fields: true },
  { key: 'column', label: '数据表字段', type: 'str', dynamic_choices: 'datasheet_columns.o_name.name' },
  { key: 'enabled', label: '启用', type: 'bool', default: true },
  { key: 'agreed', label: '覆盖已有数据', type: 'checkbox' },
  { key: 'day', label: '日期', type: 'date' },
  { key: 'moment', label: '时间', type: 'datetime' },
  { key: 'period', label: '期间', type: 'date_range' },
  { key: 'headers', label: '请求头', type: 'dict' },
  { key: 'pairs', label: '查询参数', type: 'pairs' },
  { key: 'file', label: '附件', type: 'file' },
  { key: 'workbook', label: 'Excel 文件', type: 'excel' },
  { key: 'script', label: '脚本', type: 'code', widget: { props: { language: 'python' } } },
  { key: 'body', label: '请求体', type: 'json' },
  { key: 'conditions', label: '条件', type: 'condition', method_choices: OPERATORS },
  { key: 'rule_conditions', label: '执行条件', type: 'condition_modal' },
  {
    key: 'filter',
    label: '筛选',
    type: 'filter',
    dynamic_choices: 'datasheet_columns.o_name.name',
    method_choices: OPERATORS,
  },
  { key: 'formula', label: '计算公式', type: 'formula', dynamic_choices: 'datasheet_columns.o_name.name' },
  {
    key: 'branch',
    label: '所属分公司',
    type: 'mapping',
    choices: { east: '华东公司', south: '华南公司' },
    widget: { props: { columns: ['大区', '城市'] } },
  },
  {
    key: 'tables',
    label: '单据数据',
    type: 'data_table',
    children: [
      { key: 'remark', label: '备注', type: 'str' },
      {
        key: 'items',
        label: '商品',
        type: 'list',
        children: [
          { key: 'name', label: '名称', type: 'str' },
          { key: 'count', label: '数量', type: 'str' },
        ],
      },
    ],
  },
  {
    key: 'head',
    label: '单据头',
    type: 'object',
    children: [
      { key: 'title', label: '标题', type: 'str', required: true },
      { key: 'address', label: '地址', type: 'object', children: [{ key: 'city', label: '城市', type: 'str' }] },
    ],
  },
  { ...lines, required: false },
  {
    key: 'groups',
    label: '分组',
    type: 'group',
    children: [
      { key: 'group1', label: '分组', type: 'object', children: [{ key: 'name', label: '名称', type: 'str' }] },
    ],
  },
  {
    key: 'rule',
    label: '校验规则',
    type: 'rule',
    widget: { props: { api: 'MessageAPI@1.0', action: 'send_message', auth: 1 } },
    children: [
      { key: 'reviewer', label: '复核人', type: 'mapping', dynamic_choices: 'people.id.name' },
      { key: 'rules', label: '规则', type: 'rule_table' },
      { key: 'custom_fields', label: '自定义字段', type: 'custom_fields' },
    ],
  },
  {
    key: 'translation',
    label: '翻译',
    type: 'translation',
    children: [{ key: 'language', label: '目标语言', type: 'str', choices: { en: '英语', ja: '日语' }, default: 'en' }],
  },
  { key: 'ocr', label: '文字识别', type: 'ocr', children: [{ key: 'picture', label: '图片地址', type: 'str' }] },
  { key: 'other', label: '未知类型', type: 'something_new', widget: { props: null } },
];

/**
 * The key is built from o_name, and read_sheet looks the new name up under exactly this key, so
 * both have to change together.
 */
const columnField = ({ o_name, name }: SheetColumn): FieldSchema => ({
  key: `column:${o_name}`,
  label: name,
  type: 'str',
  is_dynamic: true,
  description: `留空时输出为“${o_name}”。`,
});

/**
 * add_record spreads this and adds alters_dynamic_fields, since its further fields depend on the
 * chosen form; the trigger uses it unchanged.
 */
const formField: FieldSchema = {
  key: 'form',
  label: '表单',
  type: 'str',
  required: true,
  dynamic_choices: 'forms.id.name',
};

const condition: FieldSchema = { key: 'conditions', label: '条件', type: 'condition', method_choices: OPERATORS };
/**
 * Anything but an array counts as empty, so a list that was never filled in needs no check by the
 * caller.
 */
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** What was entered for the fields of a form. */
const recordOf = (params: Json): Json =>
  Object.fromEntries(
    Object.entries(params).flatMap(([key, value]) =>
      key.startsWith('field:') && value !== '' ? [[key.slice('field:'.length), value]] : [],
    ),
  );

/**
 * The integration actions come last, so an entry written here wins if both have the same api and
 * action.
 */
export const flowActions: FlowAction[] = [
  {
    api: 'DatasheetAPI@1.0',
    action: 'read_sheet',
    labels: ['数据中心', '读取数据表'],
    description: '按条件读取一张数据表的记录。',
    fields: [
      {
        key: 'sheet',
        label: '数据表',
        type: 'str',
        required: true,
        dynamic_choices: 'datasheet.id.name',
        alters_dynamic_fields: true,
      },
      {
        key: 'filter',
        label: '筛选',
        type: 'filter',
        dynamic_choices: 'datasheet_columns.o_name.name',
        method_choices: OPERATORS,
      },
      {
        key: 'count',
        label: '最多条数',
        type: 'str',
        help_text: '测试时最多读取 <b>20</b> 条。',
        description: '流程每次运行时读取的记录数。留空时读取全部。',
      },
    ],
    // Until a sheet is chosen there are no columns to offer.
    dynamicFields: ({ sheet }, { columns }) => (sheet ? columns(sheet).map(columnField) : []),
    // names gathers the remaining parameters, which include the new column names under their
    // "column:" keys.
    async run({ sheet, filter, count, ...names }, { rows, most }) {
      // Filtering comes before renaming, so a filter refers to the names in the sheet and not to
      // the new ones. It also comes before the limit, so total counts all matches.
      const found = (await rows(sheet)).filter((row) => fits(row, filter));
      // An empty or unreadable count means all matches, and most caps the result. With 50 matches
      // and most at 20, a count of 5 gives 5 and an empty one gives 20.
      const wanted = Math.min(most, Number(count) || found.length);
      // A column without a new name keeps its own. If two get the same name, the later one wins.
      const named = found.map((row) =>
        Object.fromEntries(
          Object.entries(row).map(([name, value]) => [String(names[`column:${name}`] || name), value]),
        ),
      );
      // A test shows up to three pages, a run just the first: 12 matches with a count of 5 give
      // pages of 5, 5 and 2 in a test. The two are told apart by most alone, so a test must pass
      // exactly SAMPLE.
      const pages = (most === SAMPLE ? [0, 1, 2] : [0]).map((page) => named.slice(page * wanted, (page + 1) * wanted));
      // The first page stays even when it is empty, so later steps still find data and total;
      // further empty pages are dropped.
      return pages.filter((data, page) => page === 0 || data.length > 0).map((data) => ({ data, total: found.length }));
    },
  },
  {
    api: 'DocumentAPI@2.1',
    action: 'write_document',
    labels: ['业务单据', '写入单据'],
    description: '新建一张带明细的单据。',
    fields: [
      { key: 'type', label: '单据类型', type: 'str', required: true, choices: DOCUMENT_TYPES, default: 'sale' },
      { key: 'customer', label: '客户', type: 'str', required: true },
      { key: 'day', label: '单据日期', type: 'date' },
      {
        key: 'branch',
        label: '所属分公司',
        type: 'mapping',
        choices: { east: '华东公司', south: '华南公司', north: '华北公司' },
        widget: { props: { columns: ['大区'] } },
      },
      lines,
      { ...condition, label: '写入条件', description: '不满足条件时跳过，不写入。' },
    ],
    // document gathers the other fields, such as type and customer, which go into the output as
    // entered.
    run({ conditions, lines: entered, ...document }) {
      // A skipped document yields no number, lines or total, so later steps that refer to those
      // find nothing.
      if (!conditionsHold(conditions)) return [{ written: false }];
      const amounts = listOf(entered).map((line) => {
        // The defaults apply only when a property is missing; an empty text becomes 0 in the
        // product. A quantity of "3" at a price of "20" gives 60.
        const { quantity = 1, price = 0 } = line as { quantity?: unknown; price?: unknown };
        // An amount that is not a number counts as 0; otherwise a single bad line would turn the
        // whole total into NaN.
        return Number(quantity) * Number(price) || 0;
      });
      const total = amounts.reduce((sum, amount) => sum + amount, 0);
      // lines and total come after the spread, so entered values of the same name cannot replace
      // them.
      return [{ written: true, no: 'XS-2026-0001', ...document, lines: entered, total }];
    },
  },
  {
    api: 'MessageAPI@1.0',
    action: 'send_message',
    labels: ['消息', '发送消息'],
    description: '把一段文字发给同事。',
    fields: [
      { key: 'to', label: '接收人', type: 'list', required: true, dynamic_choices: 'people.id.name' },
      { key: 'text', label: '内容', type: 'str', required: true, widget: { props: { rows: 3 } } },
    ],
    // Only reports how many people would get the text; perform is what sends it.
    run: ({ to, text }) => [{ sent: listOf(to).length, text }],
    // An object or list that the text refers to is sent as JSON.
    perform: ({ to, text }, { tell }) => tell(listOf(to), textOf(text)),
  },
  {
    api: 'FormAPI@1.0',
    action: 'record_added',
    labels: ['表单', '有新记录时'],
    description: '有人在表单里新增一条记录时，启用的流程会自动运行。',
    isTrigger: true,
    fields: [formField],
    // Each record becomes an output element of its own.
    run: ({ form }, { records }) => records(form),
  },
  {
    api: 'FormAPI@1.0',
    action: 'add_record',
    labels: ['表单', '新增记录'],
    description: '在一张表单里填写一条记录。',
    fields: [{ ...formField, alters_dynamic_fields: true }],
    dynamicFields: ({ form }, { formFields }) =>
      form
        ? formFields(form).map(({ key, title }) => ({
            key: `field:${key}`,
            label: title,
            type: 'str',
            is_dynamic: true,
          }))
        : [],
    // Returns the very record that perform adds. recordOf takes only the "field:" keys, cuts the
    // prefix and drops empty texts: a form with "field:name" set to "A" and "field:phone" left
    // empty gives just name.
    run: (params) => [recordOf(params)],
    perform: (params, { addRecord }) => addRecord(params.form, recordOf(params)),
  },
  {
    api: 'SampleAPI@1.0',
    action: 'every_field',
    labels: ['示例', '全部字段'],
    description: '每种字段各有一个。',
    fields: [
      ...everyField,
      {
        key: 'fixed',
        label: '固定参数',
        type: 'dict',
        default: { 语言: 'zh', 时区: '+8' },
        widget: { props: { readonlyKey: true } },
      },
    ],
    dynamicFields: ({ sheet }, { columns }) => (sheet ? columns(sheet).map(columnField) : []),
    // Echoes the parameters, which shows how the value of each field arrives after its references
    // are resolved.
    run: (params) => [params],
  },
  {
    api: 'LoopAPI@1.0',
    action: 'loop_items',
    labels: ['循环', '逐条处理'],
    description: '对列表里的每一条执行一遍。',
    fields: [{ key: 'items', label: '列表', type: 'str', required: true, description: '例如前面步骤读取的记录。' }],
    run: ({ items }, { most }) => {
      // The field takes text, but a value that consists of one reference resolves to the list
      // itself. With other text around the reference it becomes a string and is refused with
      // status 400.
      if (!Array.isArray(items)) throw new RefusedRequest(400, '“列表”不是一个列表');
      // The index starts at 0, as in the other loops.
      return items.slice(0, most).map((item, index) => ({ item, index }));
    },
  },
  {
    api: 'LoopAPI@1.0',
    action: 'loop_numbers',
    labels: ['循环', '按次数'],
    description: '从一个数数到另一个数。',
    fields: [
      { key: 'from', label: '从', type: 'str', default: '1' },
      { key: 'to', label: '到', type: 'str', required: true },
    ],
    run: ({ from, to }, { most }) => {
      // An empty or unreadable start counts from 1.
      const start = Number(from) || 1;
      // Both ends are included: from 3 to 7 gives 5 elements. An end below the start or an
      // unreadable one gives none.
      const length = Math.max(0, Math.min(most, Number(to) - start + 1)) || 0;
      return Array.from({ length }, (_, index) => ({ item: start + index, index }));
    },
  },
  {
    api: 'LoopAPI@1.0',
    action: 'loop_text',
    labels: ['循环', '拆分文本'],
    description: '把一段文字按分隔符拆开。',
    fields: [
      { key: 'text', label: '文本', type: 'str', required: true },
      { key: 'separator', label: '分隔符', type: 'str', default: ',' },
    ],
    // Pieces are not trimmed, so "a, b" gives "a" and " b". An empty text still gives one element,
    // the empty piece, and an empty separator means a comma.
    run: ({ text, separator }, { most }) =>
      String(text ?? '')
        .split(String(separator || ','))
        .slice(0, most)
        .map((item, index) => ({ item, index })),
  },
  {
    api: 'BranchAPI@1.0',
    action: 'if_else',
    labels: ['条件', '如果 / 否则'],
    description: '满足条件时走左边，否则走右边。',
    fields: [{ ...condition, required: true }],
    // Without any filled condition the result is true.
    run: ({ conditions }) => [{ result: conditionsHold(conditions) }],
  },
  {
    api: 'BranchAPI@1.0',
    action: 'branch',
    labels: ['分支', '多条分支'],
    description: '同时走多条分支。',
    fields: [],
    // One empty element, not an empty list, so the step still has an output.
    run: () => [{}],
  },
  ...integrationActions,
];

/**
 * Versions are ignored, so a flow saved with another version of an api still finds its action. An
 * unknown pair gives undefined.
 */
export const findAction = ({ api, action }: { api: string; action: string }): FlowAction | undefined =>
  flowActions.find((entry) => entry.api.split('@')[0] === api.split('@')[0] && entry.action === action);

/** Values with their references replaced: a text that is one reference becomes what it refers to. */
export function resolveReferences(value: unknown, outputs: Json): unknown {
  // Lists and objects are rebuilt at every depth, so the stored parameters stay unchanged.
  // References in the keys of an object are left as they are.
  if (Array.isArray(value)) return value.map((entry) => resolveReferences(entry, outputs));
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, resolveReferences(entry, outputs)]));
  }
  if (typeof value !== 'string') return value;
  // This has to come before the text is parsed: here a list, number or object keeps its type,
  // which loop_items depends on. Joined with other parts it would become text.
  const whole = soleReference(value);
  if (whole !== undefined) return readPath(outputs, whole);
  const parts = parseText(value).map((part) =>
    typeof part === 'string' ? part : textOf(readPath(outputs, part.path)),
  );
  return parts.join('');
}

/**
 * Null and undefined become an empty text, while 0 and false stay visible as "0" and "false".
 * Conditions compare these texts, so the number 5 equals an entered "5".
 */
const textOf = (value: unknown): string =>
  typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '');

/** How much more the left one is. Days and moments compare by their digits. */
function distance(left: string, right: string): number {
  // Both sides must begin like a date. If only one does, both are read as numbers, the date gives
  // NaN, and neither greater nor less holds.
  const isTime = [left, right].every((text) => /^\d{4}-\d\d-\d\d/.test(text));
  // Zeros fill a day up to midnight: 2026-01-05 becomes 20260105000000 and 2026-01-05 08:30
  // becomes 20260105083000, so the second is greater.
  const amountOf = (text: string) => Number(isTime ? text.replace(/\D/g, '').padEnd(14, '0') : text);
  return amountOf(left) - amountOf(right);
}

/**
 * Both sides arrive as text from textOf; only greater and less turn them into numbers, through
 * distance. An empty right side is contained in every text.
 */
const tests: Record<string, (left: string, right: string) => boolean> = {
  text_equal: (left, right) => left === right,
  text_not_equal: (left, right) => left !== right,
  contains: (left, right) => left.includes(right),
  not_contains: (left, right) => !left.includes(right),
  starts: (left, right) => left.startsWith(right),
  ends: (left, right) => left.endsWith(right),
  greater: (left, right) => distance(left, right) > 0,
  less: (left, right) => distance(left, right) < 0,
  empty: (left) => left === '',
  not_empty: (left) => left !== '',
};

/** Nobody has touched it yet. Both sides may also be empty because what they refer to is. */
const isNew = ([left, operator, right]: readonly unknown[]) =>
  textOf(left) + textOf(right) === '' && (!operator || operator === 'text_equal');

/** One group must hold, and in it every condition. Without any condition there is nothing to keep. */
export function conditionsHold(groups: unknown): boolean {
  // Untouched conditions go first, then groups left without any. An empty group must not stay,
  // because every is true for an empty list and the group would hold at once.
  const filled = listOf(groups)
    .map((group) => listOf(group).filter((entry) => Array.isArray(entry) && !isNew(entry)))
    .filter((group) => group.length > 0);
  // Needs its own case, because some is false for an empty list.
  if (filled.length === 0) return true;
  // With a true and a false condition in the first group and a true one in the second, the result
  // is true.
  return filled.some((group) =>
    group.every((entry) => {
      const [left, operator, right] = entry as unknown[];
      // An operator missing from tests makes the condition fail here, whereas fits lets the row
      // pass.
      return tests[String(operator)]?.(textOf(left), textOf(right)) ?? false;
    }),
  );
}

/** The conditions of a filter: "and" unless a group says "or". */
function fits(row: Json, filter: unknown, logic = 'and'): boolean {
  // An entry is either a nested group, recognised by its params array, or a single condition on a
  // column.
  const results = listOf(filter).map((entry) => {
    const { column, type, value, params, logic: own } = entry as Json;
    // A group brings its own logic, independent of the one around it. Anything other than "or",
    // including a missing value, works as "and".
    if (Array.isArray(params)) return fits(row, params, String(own));
    // A condition without a column does not hold the row back. A column that the row lacks is
    // compared as an empty text.
    return !column || (tests[String(type)]?.(textOf(row[String(column)]), textOf(value)) ?? true);
  });
  // An empty "or" group passes the row as an empty "and" group does; some alone would reject it.
  return logic === 'or' ? results.length === 0 || results.some(Boolean) : results.every(Boolean);
}
