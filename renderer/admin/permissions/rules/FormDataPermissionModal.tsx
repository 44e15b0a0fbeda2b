/*
 * Edits what one grant allows on the records of a form: the operations, the scope of records and a
 * right for each field. readRights turns the stored grant into complete rights, which stay in
 * local state while the controls replace parts of them, until OK hands the whole object to onOk.
 * The form's config is loaded separately and supplies just the rows of the field table, so
 * operations and scope can be edited while it loads or after it has failed.
 */
import { Alert, Button, Checkbox, Radio, Select } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormOperation, FormRights, GrantRecord } from '../../../contracts/grants';
import { getForm } from '../../../services/form';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import type { TargetNode } from '../resourceTree';
import { TreeTable } from '../TreeTable';
import { extractFieldsFromConfig, type FormFieldEntry, rightOf } from './formFields';

interface FormDataPermissionModalProps {
  /** Whose rights they are. */
  who: string;
  form: TargetNode;
  grant: GrantRecord;
  onOk(rights: FormRights): unknown;
  onCancel(): void;
}

const OPERATIONS: readonly FormOperation[] = ['see', 'add', 'edit', 'delete', 'import', 'export'];
/**
 * Serves both as the radio options and as the list that readRights checks a stored scope against.
 */
const SCOPES = ['all', 'department', 'own'] as const;
const RIGHTS = ['edit', 'read', 'hidden'] as const;
type FormRow = FormFieldEntry & { children?: FormRow[] };

/**
 * Fills in what a grant leaves out: an empty grant reads as operations ['see'], scope 'all' and no
 * field rights. A scope that is not in SCOPES becomes 'all' too, but an empty array of operations
 * stays empty. RuleDialog passes grants through this same function when saving, so both sides get
 * the same defaults.
 */
export function readRights({ operations, scope, fields }: GrantRecord): FormRights {
  return {
    operations: Array.isArray(operations) ? operations : ['see'],
    scope: SCOPES.find((one) => one === scope) ?? 'all',
    fields: { ...(fields as FormRights['fields']) },
  };
}

/** What somebody may do with the records of a form, and with each field of them. */
export function FormDataPermissionModal({ who, form, grant, onOk, onCancel }: FormDataPermissionModalProps) {
  const { t } = useTranslation('pages/permissions');
  // The grant is read once, on mount; a later change of the prop does not overwrite what has been
  // edited.
  const [rights, setRights] = useState(() => readRights(grant));
  const { value: record, hasFailed, loading, reload } = useLoaded(form.id, (id) => getForm(id));
  const rows = useMemo(() => treeOf(extractFieldsFromConfig(record?.config)), [record]);
  const { operations, scope, fields } = rights;
  // Merges into the latest state rather than the rendered one, so changes that follow each other
  // quickly don't undo one another.
  const change = (next: Partial<FormRights>) => setRights((all) => ({ ...all, ...next }));

  const columns = useMemo(
    (): DynamicColumn<FormRow>[] => [
      { key: 'title', title: t('formData.field'), dataIndex: 'ownTitle', width: 280 },
      {
        key: 'type',
        title: t('rowColumnModal.type'),
        width: 110,
        // A container is labelled as a group, whatever its dataType says.
        render: (_value, { isContainer, dataType }) => t(`types.${isContainer ? 'group' : dataType}`),
      },
      {
        key: 'right',
        title: t('formData.right'),
        width: 160,
        // The select shows what rightOf derives from the rights and the row, but a choice is
        // stored under this row's own key alone.
        render: (_value, row) => (
          <Select
            size="small"
            className="yqt-permission-mask"
            aria-label={t('formData.rightOf', { name: row.title })}
            options={RIGHTS.map((value) => ({ value, label: t(`formData.rights.${value}`) }))}
            value={rightOf(fields, row)}
            onChange={(right) => setRights((all) => ({ ...all, fields: { ...all.fields, [row.key]: right } }))}
          />
        ),
      },
    ],
    [t, fields],
  );

  return (
    <BasicModal
      open
      width={720}
      title={t('formData.title', { name: form.name, who })}
      className="yqt-permission-rules"
      onOk={() => onOk(rights)}
      onCancel={onCancel}
    >
      <section className="yqt-permission-form">
        <h3>{t('formData.operations')}</h3>
        <Checkbox.Group
          value={operations}
          options={OPERATIONS.map((value) => ({ value, label: t(`formData.operation.${value}`) }))}
          onChange={(chosen) => change({ operations: chosen })}
        />
        <h3>{t('formData.scope')}</h3>
        <Radio.Group
          value={scope}
          options={SCOPES.map((value) => ({ value, label: t(`formData.scopes.${value}`) }))}
          onChange={({ target }) => change({ scope: target.value })}
        />
      </section>
      <Alert type="info" showIcon title={t('formData.sheetToo')} />
      {hasFailed ? (
        <Alert
          type="error"
          showIcon
          title={t('formData.fieldsFailed')}
          action={<Button onClick={() => void reload()}>{t('common:chongshi')}</Button>}
        />
      ) : (
        <TreeTable columns={columns} dataSource={rows} rowKey="key" loading={loading && !record} defaultExpandAllRows />
      )}
    </BasicModal>
  );
}

/**
 * Turns the flat list into table rows: entries without a parentKey come to the top, and a
 * container takes the entries that name its key. From a container a, a field b with parentKey a,
 * and a field c, come the rows a (holding b) and c. Other rows get undefined instead of an empty
 * array of children.
 */
function treeOf(entries: readonly FormFieldEntry[]): FormRow[] {
  return entries
    .filter(({ parentKey }) => parentKey === undefined)
    .map((entry) => ({
      ...entry,
      children: entry.isContainer ? entries.filter(({ parentKey }) => parentKey === entry.key) : undefined,
    }));
}
