/*
 * Edits `props.linkedForm` of a field: first the form is picked, then one display field and a list
 * of display fields out of those that this form has. No state is held here: what the controls show
 * is read from the field at each render, and a choice leaves at once as a patch through `onPatch`.
 */
import { Select } from 'antd';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../../contracts/form';
import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { FormChoice, useFormFields } from '../options/OptionSources';
import { settingPatch } from './fieldSettings';

interface LinkedFormSettingProps {
  field: FormField;
  onPatch(patch: PlainRecord): void;
}

/** The form whose records can be chosen, and what is seen of them. */
export function LinkedFormSetting({ field, onPatch }: LinkedFormSettingProps) {
  const { t } = useTranslation('pages/formDesigner');
  const stored = isRecord(field.props) ? field.props.linkedForm : undefined;
  const linked = recordOf(stored);
  const fields = useFormFields(linked.formId);
  // The new keys are laid over the stored ones, because the patch replaces `linkedForm` as a
  // whole. Picking another form also empties both display settings, since they name fields of the
  // form before it. A cleared form is stored as '', which disables the two selects again.
  const change = (next: PlainRecord) => onPatch(settingPatch(field, 'props.linkedForm', { ...linked, ...next }));
  const common = { disabled: !linked.formId, options: fields, showSearch: { optionFilterProp: 'label' } };
  return (
    <div className="sb-options">
      <FormChoice
        value={linked.formId}
        onChange={(formId) => change({ formId: formId ?? '', displayField: '', displayFields: [] })}
      />
      <Select
        {...common}
        aria-label={t('linkedForm.displayField')}
        placeholder={t('linkedForm.displayField')}
        value={linked.displayField || undefined}
        onChange={(displayField) => change({ displayField })}
      />
      <Select
        {...common}
        mode="multiple"
        aria-label={t('linkedForm.displayFields')}
        placeholder={t('linkedForm.displayFields')}
        value={Array.isArray(linked.displayFields) ? linked.displayFields : []}
        onChange={(displayFields) => change({ displayFields })}
      />
    </div>
  );
}
