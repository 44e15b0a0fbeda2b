import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import type { FormRecord, FormSchema } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { sumbitFormAPI } from '../../../services/form';
import { CALLED_OFF, createOnce, UNKNOWN } from '../../../shell/core/createOnce';
import { feedback } from '../../../shell/core/feedback';
import { getShareUID } from '../../../shell/core/shareIdentity';
import type { useFormInstance } from '../../render/formInstance';
import { valuesOf } from '../model/fields';
import { useNames } from '../table/useNames';
import { validateFormDataWithConfiguredRules } from '../validation';
import { showValidationFailureFeedback } from '../validation/feedback';
import type { RecordValidationError, ValidationText } from '../validation/regular';
import { findRecords, saveRecord } from './saveRecord';
import { takeInLatest } from './takeInLatest';

interface RecordSubmit {
  form: ReturnType<typeof useFormInstance>;
  formId: Id;
  schema: FormSchema;
  /** With its locked fields, where it has any. */
  shown?: FormSchema;
  /** Against which the user's changes count; without it a new one is made. */
  record?: FormRecord;
}

/** Checks and stores what was typed into the form of a record. What is wrong is shown where it stands. */
export function useRecordSubmit({ form, formId, schema, shown = schema, record }: RecordSubmit) {
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const [isSaving, setSaving] = useState(false);
  const names = useNames();
  const text: ValidationText = (key, values) => t(key as 'validation.title', values);
  const found = useRef<RecordValidationError[]>([]);
  const known = useRef(record);

  const create = (values: Json) =>
    createOnce<Json, FormRecord>(`record of ${formId}`, values, {
      send: (sent) => sumbitFormAPI(formId, sent),
      // Whoever fills in a public link doesn't see what is there.
      find: async (sent) => (getShareUID() === '' ? (await findRecords(formId, [sent]))[0] : UNKNOWN),
    });

  /** The last step of a submit, when the form itself has nothing against the values. */
  async function send(values: Json): Promise<boolean> {
    setSaving(true);
    const stored = { id: '', form_id: formId, data: values, create_time: '', update_time: '' };
    // As it is drawn: rules hide fields, too.
    const request = { formId, schema: form.getFormSnapshot().schema, values: valuesOf(stored, shown), names };
    found.current = await validateFormDataWithConfiguredRules(request, text);
    if (found.current.length) return false;
    return known.current
      ? saveRecord({ formId, schema, record: known.current, values })
      : (await create(values)) !== CALLED_OFF;
  }

  /** Whether the server has it now. */
  async function submit(): Promise<boolean> {
    found.current = [];
    let isNews = false;
    try {
      if (known.current) ({ record: known.current, isNews } = await takeInLatest(form, schema, known.current));
    } catch {
      return false;
    }
    const saved = await form.submit().catch(() => undefined); // the HTTP client has told the user
    flushSync(() => setSaving(false)); // nothing in a form that waits can take the focus
    if (found.current.length) showValidationFailureFeedback(form, found.current, form.getFormSnapshot().schema, text);
    if (saved && isNews) feedback?.message.info(t('common:changedElsewhere.joined'));
    return Boolean(saved);
  }
  return { isSaving, submit, beforeFinish: send };
}
