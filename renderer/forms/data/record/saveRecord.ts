import isEqual from 'lodash/isEqual';
import type { FormRecord, FormSchema } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { getFormDataAPI, getFormDataDetailAPI, updateFormDataAPI } from '../../../services/form';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { cleanFormValues } from '../../render/schema/clean';
import { changedValues, pickSchemaValues } from '../model/values';
import { leftRecord } from './leftRecord';

interface SaveRequest {
  formId: Id;
  schema: FormSchema;
  /** Against which the user's changes count. */
  record: FormRecord;
  values: Json;
}

const NEWEST = 50;

/** Those of the newest records that the server has made of these values, in their order. It may have filled in more. */
export async function findRecords(
  formId: Id,
  all: readonly Json[],
  newest = Number.POSITIVE_INFINITY,
): Promise<(FormRecord | undefined)[]> {
  const count = Math.min(newest, NEWEST + all.length);
  const { results } = await getFormDataAPI(formId, { p: 1, count, ordering: '-create_time' });
  return all.map((values) => {
    const sent = Object.entries(cleanFormValues(values));
    return results.find(({ data }) => sent.length > 0 && sent.every(([key, value]) => isEqual(data[key], value)));
  });
}

/** Gives false when the user leaves what somebody else has changed meanwhile. */
export async function saveRecord({ formId, schema, record, values }: SaveRequest): Promise<boolean> {
  const change = changedValues(pickSchemaValues(schema, record), values);
  let editor: string | undefined;
  const saved = await saveChanges<Json, FormRecord>({
    record: leftRecord(formId, record.id),
    // A field that was cleared has no value here, and null there.
    known: Object.fromEntries(Object.keys(change).map((key) => [key, record.data[key]])),
    value: change,
    async read() {
      const latest = await getFormDataDetailAPI(formId, record.id);
      editor = latest.last_editor ? String(latest.last_editor) : undefined;
      return latest;
    },
    partsOf: ({ data }) => data,
    write: (changes) => updateFormDataAPI(formId, record.id, changes),
    nameOf: titlesOf(schema, Object.keys(change)),
    editor: () => editor,
    isSame: (one, other) => isEqual(one ?? null, other ?? null),
  });
  return saved !== undefined;
}

const titlesOf = ({ properties }: FormSchema, keys: string[]): Record<string, string> =>
  Object.fromEntries(
    keys.map((key) => {
      const field = properties[key] ?? Object.values(properties).find(({ bind }) => [bind].flat().includes(key));
      return [key, field?.title || key];
    }),
  );
