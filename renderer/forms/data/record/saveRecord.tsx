import isEqual from 'lodash/isEqual';
import type { FormRecord, FormSchema } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { getFormDataDetailAPI, sumbitFormAPI, updateFormDataAPI } from '../../../services/form';
import { i18n, listText } from '../../../shell/core/translations';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { changedValues, pickSchemaValues } from '../model/values';

interface SaveRequest {
  formId: Id;
  schema: FormSchema;
  /** As it was opened; without it a new record is made. */
  record?: FormRecord;
  values: Json;
}

/**
 * Sends what has changed, and nothing else: fields that others work in stay as they are. Gives false when somebody else has
 * changed the same field meanwhile and the user doesn't want to replace that.
 */
export async function saveRecord({ formId, schema, record, values }: SaveRequest): Promise<boolean> {
  if (!record) {
    await sumbitFormAPI(formId, values);
    return true;
  }
  const change = changedValues(pickSchemaValues(schema, record), values);
  const keys = Object.keys(change);
  if (!keys.length) return true;
  const latest = await getFormDataDetailAPI(formId, record.id);
  const both = keys.filter(
    (key) => !isEqual(latest.data[key], record.data[key]) && !isEqual(latest.data[key], values[key]),
  );
  if (both.length && !(await mayReplace(latest, titlesOf(schema, both)))) return false;
  await updateFormDataAPI(formId, record.id, change);
  return true;
}

const titlesOf = ({ properties }: FormSchema, keys: string[]): string =>
  listText(
    keys.map((key) => {
      const field = properties[key] ?? Object.values(properties).find(({ bind }) => [bind].flat().includes(key));
      return field?.title || key;
    }),
  );

const mayReplace = ({ last_editor }: FormRecord, fields: string): Promise<boolean> =>
  new Promise((resolve) => {
    showConfirm({
      title: i18n.t('pages/formRecords:conflict.title'),
      content: i18n.t('pages/formRecords:conflict.content', { editor: last_editor, fields }),
      okText: i18n.t('pages/formRecords:conflict.replace'),
      onOk: () => resolve(true),
      onCancel: () => resolve(false),
    });
  });
