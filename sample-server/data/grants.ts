import type { ColumnEntry, ExplicitPermission, RowPermissionRule } from '../../renderer/contracts/grants';
import { instrumentSales } from './tables/instrumentSales';
import { salesOrders } from './tables/orders';

/** A grant as the first administrators gave it. */
export type SampleGrant = Omit<ExplicitPermission, 'id'> & { organisation: number; module: string };

const grant = (
  module: string,
  [principal_type, principal_id]: [SampleGrant['principal_type'], number],
  [target_type, instance_id]: [SampleGrant['target_type'], number | string],
  permissions: SampleGrant['permissions'],
): SampleGrant => ({ organisation: 1, module, principal_type, principal_id, target_type, instance_id, permissions });

const without = (table: typeof salesOrders, ...hidden: string[]): ColumnEntry[] =>
  table.columns.filter(({ name }) => !hidden.includes(name)).map(({ name }) => ({ o_name: name, masking_rule: null }));

const eastOnly: RowPermissionRule = {
  logic: 1,
  params: [{ column: '大区', cname: '大区', data_type: 3, type: 1, value_type: 1, value: ['华东'] }],
};

const DEVICE_FIELDS = { grade: 'read', 'purchase.price': 'hidden' };

export const sampleGrants: SampleGrant[] = [
  // 王芳 sees one region, and nobody's name in it.
  grant('data_asset', ['user', 102], ['resource', 101], {
    row_permissions: eastOnly,
    col_permissions: without(salesOrders, '客户'),
  }),
  // Who may only read sees neither customers nor costs.
  grant('data_asset', ['role', 4], ['resource', 101], { col_permissions: without(salesOrders, '客户') }),
  grant('data_asset', ['role', 4], ['resource', 501], { col_permissions: without(instrumentSales, '成本') }),
  // An earlier version named folders "resource".
  grant('data_asset', ['department', 19], ['resource', 13], { use: 'deny' }),
  // Staff neither rate devices nor see what they cost; who may only read does the same without changing anything.
  grant('form_data', ['role', 3], ['resource', 703], {
    ...{ operations: ['see', 'add', 'edit', 'delete', 'import', 'export'], scope: 'all', fields: DEVICE_FIELDS },
  }),
  grant('form_data', ['role', 4], ['resource', 703], { operations: ['see'], scope: 'all', fields: DEVICE_FIELDS }),
  grant('portal_content', ['department', 14], ['folder', 31], { read: 'allow', export: 'allow', print: 'allow' }),
  grant('portal_content', ['department', 15], ['folder', 32], { export: 'deny' }),
  grant('portal_content', ['role', 4], ['resource', 321], { read: 'deny' }),
  // Everybody who travels fills in the form for that.
  grant('portal_content', ['department', 10], ['resource', 331], { add: 'allow' }),
  // 陈浩 manages two regions, and not the centre to which they belong.
  grant('personnel_department', ['user', 103], ['folder', 15], { manage: 'allow' }),
  grant('personnel_department', ['user', 103], ['resource', 16], { manage: 'allow' }),
  grant('operation:system_management', ['user', 103], ['folder', 'm_dept'], { grant: 'allow' }),
];
