import type { FormRecord } from '../../../contracts/form';
import type { Id } from '../../../contracts/widget';
import { getFormDataDetailAPI } from '../../../services/form';
import { leftPlaces } from '../../../shell/core/leftWork';

/** Where a record waits that was being typed when the login ended. */
export const leftRecord = (form: Id, record?: Id) => `record ${form} ${record ?? ''}`;

/** The record of this form that the user had open then; without a record a new one. */
export async function findLeftRecord(form: Id): Promise<{ record?: FormRecord } | undefined> {
  const beginning = leftRecord(form);
  const [place] = leftPlaces(beginning);
  if (place === undefined) return undefined;
  const id = place.slice(beginning.length);
  return id ? { record: await getFormDataDetailAPI(form, id) } : {};
}
