/*
 * Shows two condition builders and two dialogs side by side, fed with the columns of the sample
 * orders table. Both builders start from the same rule. What the filter builder saves is printed
 * below it as JSON, and each dialog has a button and an open state of its own.
 */
import { Button } from 'antd';
import { useState } from 'react';
import { SyncDialog } from '../../../renderer/admin/people/sync/SyncDialog';
import { UserAttributeSettingModal } from '../../../renderer/admin/permissions/UserAttributeSettingModal';
import { ConditionBuilder, ConditionFilterBuilder } from '../../../renderer/shell/ui/conditions/ConditionBuilder';
import { salesOrders } from '../../../sample-server/data/tables/orders';

/**
 * Each column carries its name twice, as name and as o_name.
 */
const columnList = salesOrders.columns.map((column) => ({ ...column, o_name: column.name }));
/**
 * The three conditions differ in the shape of their value: a list, a date as text and a number.
 * `as const` keeps the codes as literal types instead of widening them to number.
 */
const region = { column: '大区', data_type: 3, type: 1, value_type: 1, value: ['华东', '华南'], logic: 2 } as const;
const since = { column: '下单日期', data_type: 1, type: 4, value_type: 1, value: '2026-01-01' } as const;
const amount = { column: '金额', data_type: 2, type: 3, value_type: 1, value: 500 } as const;
/**
 * The rule is nested on purpose of shape: two conditions in the outer group and one in a child
 * group with another logic.
 */
const rule = { logic: 1, params: [region, amount], children: [{ logic: 2, params: [since] }] };

const fields = columnList.map(({ name }) => ({ value: name, label: name }));
const sheets = [{ value: String(salesOrders.id), label: salesOrders.name }];

/** Both builders of conditions, and the dialogs that no page opens yet. */
export function ConditionsPage() {
  const [isOpen, setOpen] = useState(false);
  const [isSyncOpen, setSyncOpen] = useState(false);
  // Until the first save this is undefined, for which JSON.stringify gives undefined too, so the
  // block below stays empty.
  const [saved, setSaved] = useState<object>();
  return (
    <div style={{ display: 'grid', gap: 24, padding: 24 }}>
      <ConditionBuilder
        visible
        columnList={columnList}
        columnOptions={{ 大区: ['华东', '华南', '华北', '西南', '华中'] }}
        currentGroup={rule}
      />
      <ConditionFilterBuilder visible columnList={columnList} currentGroup={rule} showGroupList onSave={setSaved} />
      <pre>{JSON.stringify(saved)}</pre>
      <Button onClick={() => setOpen(true)}>用户属性</Button>
      <UserAttributeSettingModal open={isOpen} onCancel={() => setOpen(false)} />
      <Button onClick={() => setSyncOpen(true)}>用户同步</Button>
      <SyncDialog open={isSyncOpen} onCancel={() => setSyncOpen(false)} sheets={sheets} sourceFields={fields} />
    </div>
  );
}
