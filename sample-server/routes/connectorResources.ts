/*
 * Imitates what connectors reach in other applications: bill types and their fields, and a list of
 * multi-dimensional tables that can be added, refreshed and removed. The fields are generated once
 * and never change; only the time of their last synchronisation does. That time and the list of
 * tables live in memory for as long as the server does. The connector's id in the address is not
 * read, so all connectors share them.
 */
import { AGENT_BASE } from '../../bridge/addresses';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';

const BILLS = [
  { document_type: 'SAL_SaleOrder', name: '销售订单' },
  { document_type: 'PUR_PurchaseOrder', name: '采购订单' },
];
const HEAD = ['单据编号', '日期', '客户', '销售员', '币别', '审核状态', '备注'];
const ENTRY = ['物料编码', '物料名称', '数量', '单价', '金额', '交货日期'];

/** 260 fields: more than one answer holds. */
const FIELDS = Array.from({ length: 260 }, (_, place) => {
  const isHead = place % 2 === 0;
  const names = isHead ? HEAD : ENTRY;
  // Even places take names from HEAD and odd ones from ENTRY, again and again, with a number from
  // the second round on. Place 17 is the ninth of ENTRY's six names: round 1, name 2, so “数量 2”.
  const round = Math.floor(place / 2 / names.length);
  const label = names[Math.floor(place / 2) % names.length]!;
  const isWritable = place % 5 !== 0;
  return {
    key: `F${isHead ? 'Head' : 'Entry'}${place}`,
    label: round ? `${label} ${round + 1}` : label,
    is_custom: place % 17 === 3,
    entity_label: isHead ? '基本信息' : '订单明细',
    entity_key: isHead ? 'FBillHead' : 'FSaleOrderEntry',
    entity_scope: isHead ? 'head' : 'entry',
    required: place < 4,
    queryable: true,
    writable: isWritable,
    lookup_form_id: label === '客户' ? 'BD_Customer' : undefined,
    write_policy_reason: isWritable ? undefined : '由系统计算',
    value_type: /数量|单价|金额/.test(label) ? 'number' : 'text',
    field_type_code: 100 + (place % 9),
  };
});

/** What agents reach through connectors of business and office applications. */
export function connectorResourceRoutes(server: SampleServer): void {
  const base = `${AGENT_BASE}/connectors/:id`;
  let syncedAt = new Date(server.now.getTime() - 86_400_000).toISOString();

  const fields = ({ q = '', entity_scope = 'all', writable_only, limit }: Record<string, unknown>) => {
    // `writable_only` is compared as text, because it is the string 'true' in a query but may be a
    // boolean in a body.
    const found = FIELDS.filter(
      ({ label, key, entity_scope: scope, writable }) =>
        `${label} ${key}`.toLowerCase().includes(String(q).toLowerCase()) &&
        (entity_scope === 'all' || scope === entity_scope) &&
        (String(writable_only) !== 'true' || writable),
    );
    // `total` counts the matches before the cut: without filters or a limit, 200 of 260 fields
    // come back, and the total is 260.
    return { fields: found.slice(0, Number(limit) || 200), total: found.length, synced_at: syncedAt };
  };
  server.get(`${base}/kingdee/bill-types/`, () => BILLS);
  server.get(`${base}/kingdee/fields/`, ({ query }) => fields(query));
  server.post(`${base}/kingdee/fields/refresh/`, ({ body }) => {
    // Set before the fields are read, so that the answer already carries the new time.
    syncedAt = new Date().toISOString();
    return fields(body);
  });

  const bitable = (token: string, name: string) => ({
    resource_id: token,
    app_token: token,
    name,
    tables: ['项目', '任务', '成员'].map((table, place) => ({ table_id: `${token}-${place}`, name: table })),
    refreshed_at: syncedAt,
    error: undefined as string | undefined,
  });
  // The second one starts with an error, which a refresh removes.
  const bases = [bitable('bascn001', '项目管理'), { ...bitable('bascn002', '设备台账'), error: '没有读取权限' }];
  const find = ({ params }: SampleRequest) => {
    const found = bases.find(({ resource_id }) => resource_id === params.resource);
    if (!found) throw new RefusedRequest(404, '多维表格不存在');
    return found;
  };
  server.get(`${base}/feishu-bitable/`, () => bases);
  server.post(`${base}/feishu-bitable/`, ({ body }) => {
    const token = String(body.app_token ?? '');
    if (!token.startsWith('bas')) return reply(400, { error: 'App Token 无效' });
    if (bases.some(({ app_token }) => app_token === token)) return reply(400, { error: '多维表格已经添加' });
    // The new entry takes the present `syncedAt`; a later refresh of the fields does not reach it.
    // With two entries in the list, the third is named “多维表格 3”.
    bases.push(bitable(token, `多维表格 ${bases.length + 1}`));
    return bases.at(-1);
  });
  server.post(`${base}/feishu-bitable/:resource/refresh/`, (request) =>
    Object.assign(find(request), { refreshed_at: new Date().toISOString(), error: undefined }),
  );
  server.route('DELETE', `${base}/feishu-bitable/:resource/`, (request) => {
    // `find` throws for an unknown resource, so indexOf cannot give -1 here, with which splice
    // would remove the last entry.
    bases.splice(bases.indexOf(find(request)), 1);
    return reply(204);
  });
}
