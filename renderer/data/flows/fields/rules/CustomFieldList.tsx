/*
 * Edits a list of records held in one form value: a table shows them, and a dialog changes one at
 * a time. The list isn't kept here but read from `value`, and each addition, edit or removal hands
 * a new array to `onChange`. The only state is the record in the dialog, and its presence is also
 * what opens the dialog. The add button puts in a draft without a key, the edit button the row's
 * own record, and both end in the same `save`, which tells them apart by that key.
 */
import { DeleteOutlined, EditOutlined, PlusOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMessage } from '../../../../shell/ui/feedback/ContextHolderProvier';
import { FormModal } from '../../../../shell/ui/form/FormModal';
import type { FieldProps } from '../../form/types';
import { type CustomField, readList } from './rules';

/**
 * Gives both the choices of the dialog, in this order, and the names in the table. A stored type
 * that isn't among them is shown under the name of `str`, while the record itself keeps what it
 * has.
 */
const TYPES = ['str', 'number', 'date', 'bool'] as const;

/** Fields that the user adds to those of an application. */
export function CustomFieldList({ value, onChange, schema, disabled }: FieldProps) {
  const { t } = useTranslation('pages/flowForm');
  const message = useMessage();
  const list = useMemo(() => readList<CustomField>(value), [value]);
  /** The one in the dialog; without a key it is a new one. */
  const [edited, setEdited] = useState<Partial<CustomField>>();

  // Runs for new and for existing fields alike. A draft has no key to be found by, so it is
  // appended; so is a record whose key has left the list in the meantime.
  function save(values: CustomField) {
    const place = list.findIndex(({ key }) => key === edited?.key);
    // The order of the spreads matters. A new record gets its key last, so nothing in `values` can
    // replace it. An existing one comes first and `values` over it, so its key and whatever the
    // dialog has no input for survive: `{ key: 'k', name: 'a' }` with the name `b` becomes `{ key:
    // 'k', name: 'b' }`.
    if (place < 0) onChange([...list, { ...values, key: crypto.randomUUID() }]);
    else onChange(list.with(place, { ...list[place]!, ...values }));
    message.success(t(place < 0 ? 'added' : 'changed'));
    setEdited(undefined);
  }

  return (
    <div className="yqt-flow-fields">
      {list.length > 0 && (
        <table className="yqt-flow-table">
          <tbody>
            {list.map((field, place) => (
              <tr key={field.key}>
                <td>{field.label || field.name}</td>
                <td>{t(`customField.types.${TYPES.find((type) => type === field.type) ?? 'str'}`)}</td>
                <td>{field.required && t('customField.required')}</td>
                <td>
                  <Button
                    type="text"
                    icon={<EditOutlined />}
                    aria-label={t('editNamed', { name: field.label || field.name })}
                    disabled={disabled}
                    onClick={() => setEdited(field)}
                  />
                  <Button
                    type="text"
                    icon={<DeleteOutlined />}
                    aria-label={t('removeNamed', { name: field.label || field.name })}
                    disabled={disabled}
                    onClick={() => {
                      // `place` comes from the same render as `list`, so it still points at this
                      // row. The copy leaves `value` unchanged: removing place 1 of three records
                      // hands on the first and the third.
                      onChange(list.toSpliced(place, 1));
                      message.success(t('deleted'));
                    }}
                  />
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
      <Button
        type="dashed"
        size="small"
        className="yqt-flow-add"
        icon={<PlusOutlined />}
        disabled={disabled}
        onClick={() => setEdited({ type: 'str', required: false })}
      >
        {t('addField')}
      </Button>
      <FormModal<CustomField>
        open={edited !== undefined}
        title={schema.label || t('customFields')}
        formData={edited}
        fields={[
          { name: 'name', label: t('customField.name'), type: 'input', rules: [{ required: true }] },
          { name: 'label', label: t('customField.label'), type: 'input' },
          { name: 'placeholder', label: t('customField.placeholder'), type: 'input' },
          {
            name: 'type',
            label: t('customField.type'),
            type: 'select',
            options: TYPES.map((type) => ({ value: type, label: t(`customField.types.${type}`) })),
          },
          { name: 'required', label: t('customField.required'), type: 'switch' },
        ]}
        onOk={save}
        onCancel={() => setEdited(undefined)}
      />
    </div>
  );
}
