import type { FlowRecord, FlowStep, SummaryField } from '../../renderer/contracts/flow';
import type { Json } from '../../renderer/contracts/widget';
import { findAction } from './flowActions';

export interface StoredFlow extends FlowRecord {
  organisation: number;
  summary?: { default_show_dag?: string | true; summary_fields?: SummaryField[] };
  /** Groups of fields that can be filled in without the canvas. */
  quick?: { key: string; label: string; fields: { step: number; keys: string[] }[] }[];
}

/** A step as the server keeps it; fields and labels follow from its action. */
export function newStep(
  id: number,
  [api, action]: [string, string],
  { parent = null, ...given }: Partial<FlowStep> = {},
): FlowStep {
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

const READ: [string, string] = ['DatasheetAPI@1.0', 'read_sheet'];
const WRITE: [string, string] = ['DocumentAPI@2.1', 'write_document'];
const SEND: [string, string] = ['MessageAPI@1.0', 'send_message'];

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

export const flows = (): StoredFlow[] => [
  {
    id: 7101,
    organisation: 1,
    label: '订单同步',
    enable: false,
    verify_data: {},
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
        params: { to: [103], text: '今天有 {{710101.total}} 张订单，第一张来自{{710101.data[0].大区}}。' },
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
    verify_data: {},
    nodes: [
      newStep(710401, READ, { label: '订单', params: { sheet: 101, count: '20' } }),
      newStep(710402, ['SampleAPI@1.0', 'every_field'], { params: {} }),
    ],
  },
];
