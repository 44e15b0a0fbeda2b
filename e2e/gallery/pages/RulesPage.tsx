/*
 * A list page whose records all live in React state. useLocalTableData serves the stored rules to
 * useModernListPage, which supplies the props of the layout and the table. Rows and the add button
 * open one shared dialog, and its onOk writes back to the stored rules, from which the list is
 * drawn again. Nothing is sent to a server, so a reload brings back the generated rules.
 */
import { Button } from 'antd';
import { useMemo, useState } from 'react';
import { useBasicModal } from '../../../renderer/shell/ui/dialog/useBasicModal';
import type { SettingsField } from '../../../renderer/shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../renderer/shell/ui/form/FormModal';
import { ModernListLayout } from '../../../renderer/shell/ui/list/ModernListLayout';
import { StatusTag } from '../../../renderer/shell/ui/list/StatusTag';
import { useLocalTableData } from '../../../renderer/shell/ui/list/useLocalTableData';
import { useModernListPage } from '../../../renderer/shell/ui/list/useModernListPage';
import type { DynamicColumn } from '../../../renderer/shell/ui/table/columns';
import { DynamicTable } from '../../../renderer/shell/ui/table/DynamicTable';
import type { TableAction } from '../../../renderer/shell/ui/table/TableAction';

interface Rule {
  id: number;
  name: string;
  kind: string;
  since: string;
  note?: string;
}

/**
 * Value and label are the same text, so the kind stored in a rule can be shown in the list as it
 * is.
 */
const KINDS = ['手机号', '身份证', '邮箱'].map((label) => ({ value: label, label }));

/**
 * Ids start at 0, names at 1. Kinds repeat every three rules and months every nine: id 0 gives
 * 2026-01-15, id 8 gives 2026-09-15 and id 9 January again. The month stays a single digit, which
 * the fixed zero before it relies on.
 */
const makeRules = (size: number): Rule[] =>
  Array.from({ length: size }, (_, id) => ({
    id,
    name: `规则 ${id + 1}`,
    kind: KINDS[id % 3]!.value,
    since: `2026-0${1 + (id % 9)}-15`,
  }));

const columns: DynamicColumn<Rule>[] = [
  { key: 'name', title: '名称', dataIndex: 'name', width: 240, sorter: true },
  {
    key: 'kind',
    title: '类型',
    dataIndex: 'kind',
    width: 140,
    // The cell's value arrives without the column's own type, hence the cast; for this column it
    // is the rule's kind.
    render: (kind) => <StatusTag type="info">{kind as string}</StatusTag>,
  },
  { key: 'since', title: '生效日期', dataIndex: 'since', width: 160, sorter: true },
  { key: 'note', title: '备注', dataIndex: 'note', width: 240 },
];
const filters = [
  { key: 'search', label: '搜索', placeholder: '名称或备注' },
  { key: 'kind', label: '类型', type: 'select' as const, options: KINDS },
];
/**
 * The names are keys of Rule, so what the dialog fills in can be stored as a rule. Only the name
 * is required.
 */
const fields: SettingsField<Rule>[] = [
  { name: 'name', label: '名称', rules: [{ required: true, message: '请输入名称' }] },
  { name: 'kind', label: '类型', type: 'select', options: KINDS },
  { name: 'since', label: '生效日期', type: 'datePicker' },
  { name: 'note', label: '备注', type: 'textarea' },
];

/** A list that comes whole, whose records are edited in a dialog. */
export function RulesPage({ size, pageSize }: { size: number; pageSize?: number }) {
  // The initialiser runs for the first render only, so thousands of rules are not made again on
  // each one, and a later change of size has no effect.
  const [stored, setStored] = useState(() => makeRules(size));
  const { dataLayer } = useLocalTableData(stored, { pageSize });
  // Partial because a new rule starts as an empty object. Its missing id also selects the dialog's
  // title.
  const [edited, setEdited] = useState<Partial<Rule>>({});
  const editor = useBasicModal({
    onOk(rule: Rule) {
      // The comparison is with undefined because 0 is the id of the first generated rule; a test
      // for a falsy id would add that rule again instead of replacing it.
      const isNew = rule.id === undefined;
      // A new rule goes to the front of the list, while an edited one keeps its place. The updater
      // form works on the latest rules, not on those of the render that made this handler.
      setStored((rules) =>
        isNew ? [{ ...rule, id: rules.length }, ...rules] : rules.map((one) => (one.id === rule.id ? rule : one)),
      );
    },
  });
  // The record is set along with the call to show, so the one dialog serves both adding, with an
  // empty object, and editing, with the row.
  const open = (rule: Partial<Rule>) => {
    setEdited(rule);
    editor.show();
  };
  // Memoised so that the table gets the same array on each render. The test action returns a
  // promise that settles after 1.5 seconds, which lets the table show an action that takes time.
  const actions = useMemo<TableAction<Rule>[]>(
    () => [
      { key: 'edit', label: '编辑', onClick: open },
      { key: 'test', label: '测试', onClick: () => new Promise((resolve) => setTimeout(resolve, 1500)) },
    ],
    [],
  );
  const list = useModernListPage({
    columns,
    queryConditions: filters,
    actionColumnWidth: 130,
    dataLayer,
    batchActions: [
      {
        key: 'remove',
        label: '删除',
        danger: true,
        // Keys are compared with ids by includes, which is strict, so they have to be numbers as
        // the ids are. The selection is cleared because its rows are gone.
        onClick({ selectedRowKeys, clearSelection }) {
          setStored((rules) => rules.filter(({ id }) => !selectedRowKeys.includes(id)));
          clearSelection();
        },
      },
    ],
  });
  return (
    <div style={{ height: '100%' }}>
      <ModernListLayout
        title="脱敏规则"
        actions={
          <Button type="primary" onClick={() => open({})}>
            新增
          </Button>
        }
        {...list.layoutProps}
      >
        <DynamicTable {...list.tableProps} actions={actions} onRowClick={open} />
      </ModernListLayout>
      <FormModal
        title={edited.id === undefined ? '新增规则' : '编辑规则'}
        fields={fields}
        formData={edited}
        {...editor.modalProps}
      />
    </div>
  );
}
