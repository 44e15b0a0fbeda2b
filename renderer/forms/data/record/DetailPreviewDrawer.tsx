/*
 * Shows one record in a drawer, with tabs for its fields, its logs, the records that refer to it
 * and its AI source. The shared table holds the record and its position; the arrow buttons ask the
 * table to move, and the drawer renders again with what the table then holds. `Detail` keeps one
 * form instance while it is mounted and refills it when the record changes. In a shared view the
 * tabs other than the fields are left out.
 */
import { LeftOutlined, RightOutlined } from '@ant-design/icons';
import { Button, Drawer, Skeleton, Tabs, type TabsProps } from 'antd';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  getFormDataAiSourceAPI,
  getFormDataApprovalLogsAPI,
  getFormDataOperationLogsAPI,
  getFormDataReferencesAPI,
  type ReferenceGroup,
} from '../../../services/form';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useOpen } from '../../../shell/ui/hooks/useOpen';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { AdaptiveFormRender } from '../../mobile';
import { useFormInstance } from '../../render/formInstance';
import { keyOfRecord } from '../model/displayRows';
import { pickSchemaValues } from '../model/values';
import { approvalText, approvalTone } from '../table/columns';
import { useRecordsTable, useTable } from '../table/RecordsTable';
import { useNames } from '../table/useNames';
import { useRecordActions } from '../table/useRecordActions';
import type { EditModalProps } from './EditModal';
import { AiSource, LogList } from './LogTabs';
import { ReferencesPanel } from './ReferencesPanel';
import { useRecordForm } from './useRecordForm';

/** Several relations to one form are told apart by their field. */
export function relationName(group: ReferenceGroup, groups: readonly ReferenceGroup[]): string {
  const { form_id, form_name, source_field, source_field_title } = group;
  // Ids are compared as strings, so 7 and '7' count as the same form. Two relations from a form
  // Orders through fields titled Buyer and Payer become Orders-Buyer and Orders-Payer; a single
  // one stays Orders.
  const isOnly = groups.filter((one) => String(one.form_id) === String(form_id)).length === 1;
  const name = form_name || String(form_id);
  return isOnly ? name : `${name}-${source_field_title || source_field}`;
}

/** One record, and what has happened to it. From here the user steps through all records that the table found. */
export function DetailPreviewDrawer({ can }: Pick<EditModalProps, 'can'>) {
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const table = useRecordsTable();
  // The `!` requires that the drawer is mounted only while the table has a `detail`. `hasLeft`
  // means that the record no longer takes up its position in the list: the next one is then at
  // `position` itself, not at `position + 1`, and the counter shows a dash. At position 4, next
  // asks for 4 and previous for 3.
  const { record, position, hasLeft = false } = useTable((state) => state.detail)!;
  const name = useTable((state) => state.name);
  const { total } = useTable((state) => state.pagination);
  const isLoading = useTable((state) => state.isLoading);
  const { approve, edit, remove, canUseSimpleApproval } = useRecordActions();
  const { openState, close } = useOpen({ defaultOpen: true });
  // The chosen tab outlives a step to another record. If that record has no such tab, the details
  // show instead, but the choice is kept and applies again where the tab exists.
  const [tab, setTab] = useState('detail');
  const { formId = '' } = table;
  const isShared = getShareUID() !== '';
  const id = keyOfRecord(record);
  const references = useLoaded(isShared ? undefined : id, (one) => getFormDataReferencesAPI(formId, one));
  // Until the references have loaded there are no groups, so their tabs appear later than the
  // others.
  const groups = references.value ?? [];

  const items: NonNullable<TabsProps['items']> = [{ key: 'detail', label: t('detail.tab'), children: <Detail /> }];
  if (!isShared) {
    // The key of a reference tab joins form and source field, since two relations may come from
    // the same form and would otherwise share a key.
    items.push(
      {
        key: 'operation_logs',
        label: t('detail.operations'),
        children: <LogList read={(one) => getFormDataOperationLogsAPI(formId, one)} record={record} />,
      },
      {
        key: 'approval_logs',
        label: t('detail.approvals'),
        children: <LogList read={(one) => getFormDataApprovalLogsAPI(formId, one)} record={record} />,
      },
      ...groups.map((group) => ({
        key: `ref_${group.form_id}:${group.source_field}`,
        label: (
          <>
            {relationName(group, groups)}
            <sup>[{group.records.length}]</sup>
          </>
        ),
        children: <ReferencesPanel {...group} targetRecord={record} onRefresh={references.reload} />,
      })),
    );
    if (record.ai_source) {
      const read = (one: string | number) => getFormDataAiSourceAPI(formId, one);
      items.push({ key: 'ai_source', label: t('detail.aiSource'), children: <AiSource read={read} record={record} /> });
    }
  }

  // Positions count from 0, so the last valid one is `total - 1`. The button is also disabled
  // while the table loads, which keeps a second step from starting on top of the first.
  const step = (label: string, icon: ReactNode, to: number) => (
    <Button
      type="text"
      icon={icon}
      aria-label={label}
      title={label}
      disabled={isLoading || to < 0 || to >= total}
      onClick={() => void table.moveDetail(to)}
    />
  );
  return (
    <Drawer
      open={openState}
      size="min(960px, 100vw)"
      classNames={{ header: 'yqt-record-header' }}
      title={
        <span className="yqt-record-title">
          {name}
          {canUseSimpleApproval && (
            <StatusTag type={approvalTone(record.approval_status)}>{approvalText(record)}</StatusTag>
          )}
        </span>
      }
      onClose={close}
      afterOpenChange={(isOpen) => {
        // The table's `detail` is cleared when the closing animation has ended. Clearing it in
        // `onClose` would take the record away from a drawer that is still drawn and reads it with
        // `!`.
        if (!isOpen) table.closeDetail();
      }}
      extra={
        <span className="yqt-record-tools">
          {step(t('detail.previous'), <LeftOutlined />, position - 1)}
          <span>
            {hasLeft ? '-' : position + 1} / {total}
          </span>
          {step(t('detail.next'), <RightOutlined />, hasLeft ? position : position + 1)}
          {canUseSimpleApproval && record.approval_status !== 'audited' && (
            <Button onClick={() => void approve(record, 'approve')}>{t('approval.approve')}</Button>
          )}
          {canUseSimpleApproval && record.approval_status !== 'unaudited' && (
            <Button onClick={() => void approve(record, 'unapprove')}>{t('approval.unapprove')}</Button>
          )}
          {can('delete') && (
            <Button danger onClick={() => remove([record])}>
              {t('common:shanchu')}
            </Button>
          )}
          {can('edit') && (
            <Button type="primary" onClick={() => edit(record)}>
              {t('common:bianji')}
            </Button>
          )}
        </span>
      }
    >
      <Tabs
        activeKey={items.some(({ key }) => key === tab) ? tab : 'detail'}
        onChange={setTab}
        items={items}
        destroyOnHidden
      />
    </Drawer>
  );
}

/**
 * The tabs destroy hidden panes, so this mounts anew, with the current record, when the user comes
 * back to it from another tab.
 */
function Detail() {
  const schema = useTable((state) => state.schema);
  const name = useTable((state) => state.name);
  const { record } = useTable((state) => state.detail)!;
  const { locale } = useNames();
  const globalProps = useRecordForm(record);
  const form = useFormInstance();
  // Holds the record last taken over, so that the effect below skips the one given at mount and
  // doesn't refill the form when just the schema changes.
  const shown = useRef(record);
  // The state itself is unused: its initializer runs on mount and not on later renders, which
  // fills the form before its fields are first drawn. An effect would come after that first
  // drawing.
  useState(() => schema && form.setValues(pickSchemaValues(schema, record)));
  useEffect(() => {
    if (!schema || record === shown.current) return;
    shown.current = record;
    form.setValues(pickSchemaValues(schema, record));
  }, [form, schema, record]);
  // The copy leaves the table's schema editable for other users of it, and the memo hands the
  // renderer the same object until the schema changes.
  const locked = useMemo(() => schema && { ...schema, readOnly: true }, [schema]);
  if (!schema) return <Skeleton active />;
  const toolbar = { printConfig: { title: schema.title ? String(schema.title) : name } };
  return <AdaptiveFormRender {...{ form, locale, globalProps, toolbar }} schema={locked} />;
}
