/*
 * Lists the applications that flows can use and the actions some of them offer. Twelve
 * applications are written out and 988 more are generated, which makes a list of 1000. The keys of
 * the twelve form a type, so an action can't name an application that isn't among them. Actions
 * contact no outside system: each builds its result from its parameters and fixed values. The
 * field lists describe what a user is asked for, and the outputs at the end are found by the name
 * of an action.
 */
import type { FieldSchema } from '../../renderer/contracts/flow';
import type { Json } from '../../renderer/contracts/widget';
import type { FlowAction } from './flowActions';

/** An application whose actions flows can run. */
export interface Integration {
  /**
   * A name and a version joined by "@". Actions point to their application with this whole text,
   * so a new version means changing them too.
   */
  key: string;
  label: string;
  description: string;
  help_url: string;
  /**
   * Undefined for an application that was described without an auth_type.
   */
  authentication?: { auth_type: string };
  /** What its accounts are asked for. */
  fields: FieldSchema[];
  /** It reports to an address: one that is known at once, or with the account. */
  hook?: 'known' | 'later';
  /**
   * A second group of fields with a button of its own, apart from the account's fields.
   */
  extra?: { button_label: string; fields: FieldSchema[] };
}

const described = <Key extends string>(
  key: Key,
  label: string,
  description: string,
  auth_type?: string,
  more?: Partial<Omit<Integration, 'key'>>,
) => ({
  key,
  label,
  description,
  help_url: 'https://example.com/help',
  authentication: auth_type ? { auth_type } : undefined,
  fields: [],
  ...more,
});

/**
 * A field that has to be filled in and is typed as a password.
 */
const secret = (key: string, label: string): FieldSchema => ({ key, label, type: 'password', required: true });

const FILLERS = ['电商', '物流', '财税', '人事', '客服', '营销', '仓储', '支付'];

/**
 * Has no Integration[] annotation on purpose of the types: with one, every key would widen to
 * string and ApplicationKey would accept any text.
 */
const applications = [
  described('DatasheetAPI@1.0', '数据中心', '读取平台里的数据表'),
  described('DocumentAPI@2.1', '业务单据', '写入带明细的单据'),
  described('MessageAPI@1.0', '消息', '把一段文字发给同事'),
  described('FormAPI@1.0', '表单', '在表单里填写记录'),
  described('SampleAPI@1.0', '示例', '每种字段各有一个'),
  described('crm@1.0', '客户管理系统', '读取和更新客户、商机和合同', 'oauth2'),
  described('erp@2.1', '资源计划系统', '订单、库存与采购单据', 'api_key', { fields: [secret('api_key', '访问密钥')] }),
  described('mail@1.0', '企业邮箱', '发送通知和附件', 'basic', {
    fields: [
      { key: 'user', label: '邮箱地址', type: 'str', required: true },
      secret('password', '授权码'),
      { key: 'port', label: '端口', type: 'str', default: '465' },
      { key: 'verify_certificate', label: '校验证书', type: 'bool', default: true },
    ],
  }),
  described('calendar@1.0', '日程', '读取会议与排班'),
  described('survey@1.0', '问卷', '收到新答卷时通知平台', 'api_key', {
    fields: [secret('token', '令牌')],
    hook: 'known',
  }),
  described('shop@1.0', '线上商城', '接收新订单的通知', 'api_key', {
    fields: [{ key: 'shop', label: '店铺编号', type: 'str', required: true }],
    hook: 'later',
    extra: {
      button_label: '签名设置',
      fields: [{ key: 'sign', label: '签名方式', type: 'str', choices: ['MD5', 'SHA-256'] }],
    },
  }),
  described('WechatSuiteAPI@1.0', '企业微信', '扫码授权后收发消息', 'suite'),
];
/** The application of an action stands here: users choose it first. */
export type ApplicationKey = (typeof applications)[number]['key'];

/**
 * The written-out applications come first, the generated ones after them.
 */
export const integrations: Integration[] = [
  ...applications,
  ...Array.from({ length: 988 }, (_, place) => {
    const kind = FILLERS[place % FILLERS.length]!;
    return described(`partner${place + 1}@1.0`, `${kind}服务 ${place + 1}`, `合作伙伴提供的${kind}接口`);
  }),
];

/**
 * Lets an action be written as a function from parameters to one record, and wraps that record in
 * a list, the form in which a FlowAction returns its results. The action "today" thus yields [{
 * meetings: 3 }].
 */
const action = (
  api: ApplicationKey,
  name: string,
  labels: [string, string],
  description: string,
  fields: FieldSchema[],
  run: (params: Json) => Json,
): FlowAction => ({ api, action: name, labels, description, fields, run: (params) => [run(params)] });

/**
 * Shared by three actions. Their functions read the parameter "name", so this key can't change
 * without them.
 */
const customer: FieldSchema = { key: 'name', label: '客户名称', type: 'str', required: true };

/**
 * The parameters that a function takes apart have to bear the keys of its fields: read_stock asks
 * for "product" and reads "product". Types don't check this, and a mismatch would leave the value
 * undefined. Results are the same on each run: any product has a quantity of 128, and any name
 * finds the customer C-1024.
 */
export const integrationActions: FlowAction[] = [
  action('crm@1.0', 'find_customer', ['客户管理系统', '查找客户'], '按名称查找一位客户。', [customer], ({ name }) => ({
    id: 'C-1024',
    name,
    level: 'A',
  })),
  action('crm@1.0', 'add_customer', ['客户管理系统', '新建客户'], '登记一位新客户。', [customer], ({ name }) => ({
    id: 'C-2048',
    name,
  })),
  action(
    'erp@2.1',
    'read_stock',
    ['资源计划系统', '查询库存'],
    '查询一种产品的可用库存。',
    [{ key: 'product', label: '产品', type: 'str', required: true }],
    ({ product }) => ({ product, quantity: 128 }),
  ),
  action(
    'mail@1.0',
    'send_mail',
    ['企业邮箱', '发送邮件'],
    '把内容发到一个邮箱。',
    [
      { key: 'to', label: '收件人', type: 'str', required: true },
      { key: 'text', label: '正文', type: 'str', widget: { props: { rows: 3 } } },
    ],
    ({ to }) => ({ to, accepted: true }),
  ),
  action('calendar@1.0', 'today', ['日程', '读取今天的会议'], '列出今天的全部会议。', [], () => ({ meetings: 3 })),
  action('survey@1.0', 'read_answers', ['问卷', '读取答卷'], '读取最近的答卷。', [], () => ({ answers: 12 })),
  action('shop@1.0', 'read_orders', ['线上商城', '读取订单'], '读取最近的订单。', [], () => ({ orders: 7 })),
  action('WechatSuiteAPI@1.0', 'send', ['企业微信', '发送消息'], '发送一条消息。', [customer], ({ name }) => ({
    name,
  })),
];

/** What the outputs of actions are called. */
export const outputFields: Record<string, FieldSchema[]> = {
  read_sheet: [
    { key: 'data', label: '记录', type: 'list' },
    { key: 'total', label: '总数', type: 'number' },
  ],
  write_document: [
    { key: 'written', label: '已写入', type: 'bool' },
    { key: 'no', label: '单号', type: 'str' },
    { key: 'type', label: '单据类型', type: 'str' },
    { key: 'customer', label: '客户', type: 'str' },
    {
      key: 'lines',
      label: '明细',
      type: 'list',
      children: [
        { key: 'product', label: '产品', type: 'str' },
        { key: 'quantity', label: '数量', type: 'str' },
        { key: 'price', label: '单价', type: 'str' },
      ],
    },
    { key: 'total', label: '合计', type: 'number' },
  ],
  send_message: [
    { key: 'sent', label: '接收人数', type: 'number' },
    { key: 'text', label: '内容', type: 'str' },
  ],
  loop_items: [
    { key: 'item', label: '当前项', type: 'object' },
    { key: 'index', label: '序号', type: 'number' },
  ],
  if_else: [{ key: 'result', label: '是否满足', type: 'bool' }],
};
