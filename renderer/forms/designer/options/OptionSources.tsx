/*
 * Offers the pickers for options that come from another form or from a data sheet. Each source
 * component first lets the author choose the form or sheet, loads its fields or columns with
 * `useLoaded`, and then offers them twice: for the value and for the label of an option. Choices
 * go up as partial changes, and the component that owns the config merges them. `FormChoice` and
 * `useFormFields` are exported for use on their own.
 */
import { Select } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { DatasheetColumn } from '../../../contracts/data';
import { FieldType, type Id } from '../../../contracts/widget';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import { type FormSummary, getForm, getFormAllListAPI, getSheetOptionFields } from '../../../services/form';
import { FieldSelect } from '../../../shell/ui/data/FieldSelect';
import { SheetSelect } from '../../../shell/ui/data/SheetSelect';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { readSchema } from '../../data/linkedForm';
import { collectValidationFields } from '../../settings/records';
import { useBuilderStore } from '../store';

const loadForms = async (): Promise<FormSummary[]> => {
  const reply = await getFormAllListAPI();
  // The reply is either the bare list or a record with the list in `results`.
  return Array.isArray(reply) ? reply : reply.results;
};

/**
 * The form's stored config has to go through `readSchema` before its fields can be collected.
 */
const loadFields = async (id: Id) => collectValidationFields(readSchema((await getForm(id)).config));

interface FormChoiceProps {
  value: unknown;
  onChange(id: Id | undefined): void;
}

/** Another form of the organisation. */
export function FormChoice({ value, onChange }: FormChoiceProps) {
  const { t } = useTranslation('pages/formDesigner');
  // The form being designed is left out of the choices. Ids are compared as strings and the select
  // works with strings too, while `onChange` looks up the entry again to hand out the id in its
  // original type. Clearing finds no entry and gives `undefined`.
  const own = useBuilderStore((state) => state.formId);
  const { value: forms } = useLoaded('forms', loadForms);
  return (
    <Select
      allowClear
      showSearch={{ optionFilterProp: 'label' }}
      loading={!forms}
      aria-label={t('source.chooseForm')}
      placeholder={t('source.chooseForm')}
      value={value ? String(value) : undefined}
      options={forms
        ?.filter(({ id }) => String(id) !== String(own))
        .map(({ id, name }) => ({ value: String(id), label: name }))}
      onChange={(next) => onChange(forms?.find(({ id }) => String(id) === next)?.id)}
    />
  );
}

/** The fields of another form, for selects. */
export function useFormFields(form: unknown): { value: string; label: string }[] | undefined {
  // Without a chosen form the key is `undefined`, and there is no id to load fields for.
  const { value: fields } = useLoaded(form ? (form as Id) : undefined, loadFields);
  // The list stays the same object until other fields are loaded. A field with a parent title gets
  // both names, so `Amount` in `Orders` reads `Orders / Amount`, which tells apart equal titles in
  // different groups.
  return useMemo(
    () =>
      fields?.map(({ path, title, parentTitle }) => ({
        value: path,
        label: parentTitle ? `${parentTitle} / ${title}` : title,
      })),
    [fields],
  );
}

interface SourceProps {
  source: PlainRecord;
  /**
   * Gets only the settings that change. Keys set to `undefined` count as well: merged over the old
   * config, they clear what was there.
   */
  onChange(change: PlainRecord): void;
}

/**
 * Both field selects share one loaded list and stay disabled until a form is chosen. Choosing
 * another form clears both fields in the same change, since their paths belong to the form before.
 */
export function FormSource({ source, onChange }: SourceProps) {
  const { t } = useTranslation('pages/formDesigner');
  const fields = useFormFields(source.relatedFormId);
  // `key` is the name of the setting in the config. An empty stored value is passed as
  // `undefined`, so that the select shows its placeholder.
  const fieldSelect = (key: string, placeholder: string) => (
    <Select
      allowClear
      showSearch={{ optionFilterProp: 'label' }}
      disabled={!source.relatedFormId}
      aria-label={placeholder}
      placeholder={placeholder}
      value={source[key] || undefined}
      options={fields}
      onChange={(next) => onChange({ [key]: next })}
    />
  );
  return (
    <>
      <FormChoice
        value={source.relatedFormId}
        onChange={(id) =>
          onChange({ relatedFormId: id, relatedFormFieldId: undefined, relatedFormLabelFieldId: undefined })
        }
      />
      {fieldSelect('relatedFormFieldId', t('source.valueField'))}
      {fieldSelect('relatedFormLabelFieldId', t('source.labelField'))}
    </>
  );
}

/**
 * Brings the differing shapes of a reply to the one that `FieldSelect` is given here.
 */
const loadColumns = async (id: Id): Promise<Pick<DatasheetColumn, 'o_name' | 'name' | 'data_type'>[]> => {
  const reply = await getSheetOptionFields(id);
  // The columns may be the reply itself, or stand in its `results` or, failing that, in its
  // `data`.
  const columns = Array.isArray(reply) ? reply : (reply.results ?? reply.data ?? []);
  return columns.filter(isRecord).map(({ o_name, value, name, label, data_type }) => {
    // The first name present becomes the key. An entry `{value: "c1", label: "Price"}` gives the
    // key `c1`, the name `Price` and, having no type, `FieldType.text`.
    const key = String(o_name ?? value ?? name);
    return {
      o_name: key,
      name: String(name ?? label ?? key),
      data_type: (data_type as FieldType | undefined) ?? FieldType.text,
    };
  });
};

/**
 * Works as `FormSource` does, with the columns of a sheet: a new sheet clears both chosen columns,
 * as they belong to the old one.
 */
export function SheetSource({ source, onChange }: SourceProps) {
  const { t } = useTranslation('pages/formDesigner');
  const { value: columns = [] } = useLoaded((source.relatedDataSheetId as Id) || undefined, loadColumns);
  const fieldSelect = (key: string, placeholder: string) => (
    <FieldSelect
      fields={columns}
      disabled={!source.relatedDataSheetId}
      placeholder={placeholder}
      value={source[key] as string}
      onChange={(next: string | undefined) => onChange({ [key]: next })}
    />
  );
  return (
    <>
      <SheetSelect
        value={source.relatedDataSheetId as Id}
        onChange={(id) =>
          onChange({
            relatedDataSheetId: id,
            relatedDataSheetFieldId: undefined,
            relatedDataSheetLabelFieldId: undefined,
          })
        }
      />
      {fieldSelect('relatedDataSheetFieldId', t('source.valueColumn'))}
      {fieldSelect('relatedDataSheetLabelFieldId', t('source.labelColumn'))}
    </>
  );
}
