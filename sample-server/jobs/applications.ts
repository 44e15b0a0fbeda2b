/*
 * Answers what imports ask of the business applications behind the connections, from fixed sample
 * data. One function picks its answer by the name of a capability; the other makes up rows for
 * whichever keys it is handed. The two fit together through the keys: the wording of a key decides
 * whether its values are amounts, dates or plain texts. Nothing is kept between calls.
 */
import type { Json } from '../../renderer/contracts/widget';
import { RefusedRequest } from '../http';
import type { Cell } from '../store';

/** The fields of the object types that a business application keeps, from key to name. */
const FIELDS: Record<string, Record<string, string>> = {
  销售订单: { bill_no: '单据编号', customer: '客户', amount: '金额', date: '日期', approve_date: '审核日期' },
  凭证: { voucher_no: '凭证号', account: '科目', debit: '借方', credit: '贷方', period: '期间' },
  采购订单: { bill_no: '单据编号', supplier: '供应商', amount: '金额', date: '日期' },
  'orders.list': { order_no: '订单号', shop: '店铺', paid: '实付金额', status: '' },
  'stock.list': { sku: '商品编码', warehouse: '仓库', quantity: '数量' },
};
const APPROVAL = {
  bill_no: '审批编号',
  applicant: '申请人',
  department: '部门',
  amount: '金额',
  finished_at: '完成时间',
};

/**
 * A type without an entry gets the approval fields, and so does a missing one, which is looked up
 * as the text "undefined".
 */
export const fieldsOf = (type: unknown): Record<string, string> => FIELDS[String(type)] ?? APPROVAL;

const text = (title: string, more: Json = {}) => ({ type: 'string', title, ...more });
const METHODS = [
  {
    key: 'orders.list',
    label: '订单查询',
    schema: {
      properties: {
        order: {
          type: 'object',
          properties: { no: text('订单号'), date: text('下单日期', { format: 'date' }) },
          required: ['date'],
        },
        shop: text('店铺'),
        status: text('状态', { enum: ['待发货', '已发货', '已完成'] }),
        with_items: { type: 'boolean', title: '包含明细' },
      },
    },
  },
  {
    key: 'stock.list',
    label: '库存查询',
    schema: { properties: { warehouse: text('仓库'), least: { type: 'integer', title: '最低库存' } } },
  },
  { key: 'ping', label: '连通检查', schema: { properties: {} } },
];

const TEMPLATES: Json[] = [
  { template_name: '费用报销', template_id: 'PROC-1001', instance_id: 'FORM-71', process_code: 'expense' },
  { template_name: '采购申请', template_id: 'PROC-1002', instance_id: 'FORM-72', process_code: 'purchase' },
];

/** What the applications behind the connections can do for imports; nothing for all else. */
export function applicationAnswer(capability: unknown, payload: Json): unknown {
  if (capability === 'methods') return METHODS;
  if (capability === 'pmq_books') return { books: ['001 集团本部', '002 零售公司', '003 海外公司'] };
  if (capability === 'columns') {
    const { type, method } = (payload.app_params ?? {}) as Json;
    // The method goes before the type if both are given; `ping` returns no records and so has no
    // fields.
    return method === 'ping' ? {} : fieldsOf(method ?? type);
  }
  if (capability !== 'search_template') return undefined;
  const wanted = String(payload.template_name ?? '').trim();
  // An empty name is part of every text and would find the first template, which is why the next
  // line tests `wanted` as well.
  const found = TEMPLATES.find(({ template_name }) => String(template_name).includes(wanted));
  if (!wanted || !found) throw new RefusedRequest(400, `找不到模板“${wanted}”，可以试试“费用报销”`);
  return found;
}

/** Records of an application, the same at every reading. */
export function applicationRows(keys: readonly string[]): Cell[][] {
  return Array.from({ length: 40 }, (_, row) =>
    keys.map((key) => {
      // Row 24 gives 24 * 379 = 9096, of which 96 is left, so the value is 196. Values stay
      // between 100 and 9099.
      if (/amount|paid|debit|credit|quantity/.test(key)) return 100 + ((row * 379) % 9000);
      // Months run from 01 to 09 and days from 10 to 18, so each date exists: row 10 gives
      // 2026-02-11.
      return /date|_at$/.test(key) ? `2026-0${1 + (row % 9)}-1${row % 9}` : `${key}-${1000 + row}`;
    }),
  );
}
