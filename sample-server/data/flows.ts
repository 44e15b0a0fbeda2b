/*
 * Builds the demo flows that the sample server begins with, as plain data. Steps come from
 * newStep, which completes an id and an API and action pair with defaults and then with whatever
 * the flow sets itself. Data passes between steps through placeholders such as `{{710101.total}}`,
 * so the number in a text must be the id of a step in the same flow. Steps inside a loop or branch
 * stand in lists that have ids of their own, and name that list as their parent.
 */
import type { FlowRecord, FlowStep } from '../../renderer/contracts/flow';
import type { Json } from '../../renderer/contracts/widget';
import { findAction } from './flowActions';

/**
 * Only `organisation` is required beyond the flow record. Flow 7103 has no `tested`, so a reader
 * must expect undefined as well as 'all' and a list of step ids.
 */
export interface StoredFlow extends FlowRecord {
  organisation: number;
  /** The account that has made it, unless the demo began with it. */
  maker?: number;
  /** The steps that somebody has tested before the demo began. */
  tested?: 'all' | number[];
  variables?: Json;
  /** Groups of fields that can be filled in without the canvas. */
  quick?: { key: string; label: string; fields: { step: number; keys: string[] }[] }[];
}

/** A step as the server keeps it; fields and labels follow from its action. */
export function newStep(
  id: number,
  [api, action]: [string, string],
  { parent = null, ...given }: Partial<FlowStep> = {},
): FlowStep {
  // An action that isn't found still makes a usable step: its raw API and action names then serve
  // as labels.
  const [apiLabel, label] = findAction({ api, action })?.labels ?? [api, action];
  return {
    id,
    label: '',
    status: 0,
    api,
    action,
    action_info: { api: { label: apiLabel }, action: { label } },
    parent,
    auth_id: null,
    meta: { step: 4 },
    params: {},
    ...given,
  };
}

/**
 * The order within the pair counts: newStep takes the API first and the action second, and as both
 * are strings the compiler won't notice a swap.
 */
const READ: [string, string] = ['DatasheetAPI@1.0', 'read_sheet'];
const WRITE: [string, string] = ['DocumentAPI@2.1', 'write_document'];
const SEND: [string, string] = ['MessageAPI@1.0', 'send_message'];

/**
 * Reads the current row of loop 710102, so it suits only a step inside that loop. The branch goes
 * by a table: 华东 is paired with `east` and 华南 with `south`, with `north` as the default. Overrides
 * are spread shallowly in newStep, so step 710106 holds this very object.
 */
const orderParams: Json = {
  type: 'sale',
  customer: '{{710102.item.客户}}',
  branch: {
    value: '',
    m_value: ['大区'],
    value_map: [
      { INPUT: { 大区: '华东' }, OUTPUT: 'east' },
      { INPUT: { 大区: '华南' }, OUTPUT: 'south' },
    ],
    value_map_default: 'north',
  },
  lines: [{ product: '{{710102.item.产品}}', quantity: '{{710102.item.数量}}', price: '{{710102.item.金额}}' }],
};

/**
 * Needs no loop around it: it takes row 0 of what step 710201 read, and the quantity is fixed at
 * 1.
 */
const firstOrder: Json = {
  type: 'sale',
  customer: '{{710201.data[0].客户}}',
  lines: [{ product: '{{710201.data[0].产品}}', quantity: '1', price: '{{710201.data[0].金额}}' }],
};

/**
 * A function rather than a constant, so that each call gives new flow and step objects. When
 * adding a nested step, set `parent` to the id of the list around it, not of the block: 710106
 * names 710105, although the block is 710104. The step numbers in `quick` and `tested` must
 * likewise match ids in `nodes`.
 */
export const flows = (): StoredFlow[] => [
  {
    id: 7101,
    organisation: 1,
    label: '订单同步',
    enable: false,
    tested: 'all',
    verify_data: {},
    variables: { 操作人: '林清', 门店: '上海一店' },
    summary: {
      default_show_dag: '7101',
      summary_fields: [
        {
          index_field: 'index_str1',
          node_id: 710101,
          label: '首单客户',
          key: '710101_data[0].客户',
          rule: 'data[0].客户',
        },
        {
          index_field: 'index_str2',
          node_id: 710101,
          label: '首单产品',
          key: '710101_data[0].产品',
          rule: 'data[0].产品',
        },
      ],
    },
    retry_policy: { delay: 'PT5M', max_delay: 'PT30M', max_retries: 2 },
    nodes: [
      newStep(710101, READ, {
        label: '读取订单',
        params: { sheet: 101, count: '20', filter: [{ column: '金额', type: 'greater', value: '500' }] },
      }),
      newStep(710102, ['LoopAPI@1.0', 'loop_items'], {
        params: { items: '{{710101.data}}' },
        steps: [
          {
            id: 710103,
            steps: [
              newStep(710104, ['BranchAPI@1.0', 'if_else'], {
                label: '金额够大吗',
                parent: 710103,
                params: {
                  conditions: [
                    [['{{710102.item.金额}}', 'greater', '600']],
                    [
                      ['{{710102.item.大区}}', 'text_equal', '华东'],
                      ['{{710102.item.客户}}', 'not_empty', ''],
                    ],
                  ],
                },
                steps: [
                  { id: 710105, steps: [newStep(710106, WRITE, { parent: 710105, params: orderParams })] },
                  { id: 710107, steps: [] },
                ],
              }),
            ],
          },
        ],
      }),
      newStep(710108, SEND, {
        label: '通知销售',
        params: { to: [103], text: '共有 {{710101.total}} 张订单，第一张来自{{710101.data[0].大区}}。' },
      }),
    ],
    quick: [
      { key: 'read', label: '读取哪些订单', fields: [{ step: 710101, keys: ['sheet', 'filter', 'count'] }] },
      { key: 'write', label: '写成什么单据', fields: [{ step: 710106, keys: ['type', 'day', 'branch'] }] },
      { key: 'tell', label: '通知谁', fields: [{ step: 710108, keys: ['to'] }] },
    ],
  },
  {
    id: 7104,
    organisation: 1,
    label: '字段样例',
    enable: false,
    tested: 'all',
    verify_data: {},
    nodes: [
      newStep(710401, READ, { label: '订单', params: { sheet: 101, count: '20' } }),
      newStep(710402, ['SampleAPI@1.0', 'every_field'], { params: {} }),
    ],
  },
  {
    id: 7102,
    organisation: 1,
    label: '大额订单分发',
    enable: false,
    tested: [710201, 710202, 710206],
    verify_data: {},
    nodes: [
      newStep(710201, READ, {
        label: '读取大额订单',
        description: '只看单笔超过一千元的订单。',
        params: { sheet: 101, count: '20', filter: [{ column: '金额', type: 'greater', value: '1000' }] },
      }),
      newStep(710202, ['BranchAPI@1.0', 'branch'], {
        label: '分别处理',
        steps: [
          { id: 710203, steps: [newStep(710204, SEND, { label: '通知大区经理', parent: 710203, meta: { step: 3 } })] },
          {
            id: 710205,
            steps: [
              newStep(710206, WRITE, { label: '写入销售单', parent: 710205, params: firstOrder }),
              newStep(710207, SEND, { label: '抄送财务', parent: 710205, status: 2, params: { to: [104] } }),
            ],
          },
          { id: 710208, steps: [] },
        ],
      }),
      newStep(710209, SEND, { label: '汇总通知', params: { to: [103], text: '已处理 {{710201.total}} 张订单。' } }),
    ],
  },
  {
    id: 7106,
    organisation: 1,
    label: '库存提醒',
    enable: false,
    tested: 'all',
    verify_data: {},
    nodes: [
      newStep(710601, ['erp@2.1', 'read_stock'], { label: '查询库存', auth_id: 3, params: { product: '智能网关' } }),
      newStep(710602, SEND, { label: '提醒采购', params: { to: [103], text: '库存还有 {{710601.quantity}} 件。' } }),
    ],
    quick: [
      { key: 'product', label: '关注哪种产品', fields: [{ step: 710601, keys: ['product'] }] },
      { key: 'tell', label: '提醒谁', fields: [{ step: 710602, keys: ['to'] }] },
    ],
  },
  { id: 7103, organisation: 1, label: '全渠道对账', enable: false, verify_data: {}, nodes: manySteps() },
  {
    id: 7105,
    organisation: 1,
    label: '日报提醒',
    enable: true,
    tested: 'all',
    verify_data: {},
    nodes: [
      newStep(710501, READ, { label: '读取全部订单', params: { sheet: 101, count: '20' } }),
      newStep(710502, SEND, { label: '发送日报', params: { to: [101], text: '目前共有 {{710501.total}} 张订单。' } }),
    ],
  },
];

/** A thousand steps with blocks inside blocks. */
function manySteps(): FlowStep[] {
  // Counted up before use, so the first id is 710300001. It starts anew with each call, which
  // gives the same steps the same ids every time.
  let id = 710300000;
  const next = () => {
    id += 1;
    return id;
  };
  // Steps are made before the list that holds them has an id, so their parent is filled in here,
  // on copies. Only the direct children are touched; deeper ones got theirs when their own block
  // was built.
  const inside = (parent: number, steps: FlowStep[]) => ({
    id: parent,
    steps: steps.map((step) => ({ ...step, parent })),
  });
  // Arguments are evaluated first, so the steps inside have lower ids than their block, and the
  // lists get theirs after it. In the first round the if_else block is 710300005, its messages are
  // 710300003 and 710300004, and its lists 710300006 and 710300007.
  const block = (action: [string, string], lists: FlowStep[][]) =>
    newStep(next(), action, { status: 1, steps: lists.map((steps) => inside(next(), steps)) });
  const message = () => newStep(next(), SEND, { status: 1, params: { to: [103], text: '对账完成' } });
  // Eleven steps: one message, six in the loop (itself, three messages directly or in a row with
  // the if_else block and its two), and four in the branch, whose last list is empty.
  const round = () => [
    message(),
    block(
      ['LoopAPI@1.0', 'loop_numbers'],
      [[message(), block(['BranchAPI@1.0', 'if_else'], [[message()], [message()]]), message()]],
    ),
    block(['BranchAPI@1.0', 'branch'], [[message()], [message(), message()], []]),
  ];
  // Flattening one level puts the three top-level steps of each round in a row, 270 in all, and
  // leaves the nesting inside them alone.
  const rounds = Array.from({ length: 90 }, round).flat();
  // 10 + 90 × 11 makes the thousand. These ten messages stand first but have the highest ids,
  // since the rounds were built before them.
  return [...Array.from({ length: 10 }, message), ...rounds];
}
