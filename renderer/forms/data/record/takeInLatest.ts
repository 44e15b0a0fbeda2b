import isEqual from 'lodash/isEqual';
import mapValues from 'lodash/mapValues';
import sortBy from 'lodash/sortBy';
import type { FormField, FormRecord, FormSchema } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { type Join, joinLists, joinRecords, joinWhole } from '../../../kernel/join';
import { getFormDataDetailAPI } from '../../../services/form';
import { failureStatus } from '../../../shell/core/failures';
import { arrivedIn } from '../../../shell/ui/saving/lostAnswers';
import type { FormInstance } from '../../render/formInstance';
import { withFormulas } from '../../render/reactions/withFormulas';
import { cleanFormValues } from '../../render/schema/clean';
import { flatSchemaOf } from '../../render/schema/flat';
import { hadToStayEmpty } from '../../render/values/kind';
import { isGroup, isRowTable, valuesOf } from '../model/fields';
import { leftRecord } from './leftRecord';

/** Nobody types into a field that is only shown: its rule computes it anew. */
const joinShown: Join<unknown> = (before, own, theirs) => ({
  value: joinWhole(before, own, theirs).value,
  clashes: [],
});

/** How two people's values of a field are joined: of a table row by row, and of rows and groups field by field. */
function joinOf(field: FormField): Join<unknown> {
  if (field.readOnly === true) return joinShown;
  const joinFields = (properties: FormField['properties']) =>
    joinRecords<Json | undefined>({ members: mapValues(properties, joinOf) });
  if (isGroup(field)) return joinFields(field.properties) as Join<unknown>;
  if (!isRowTable(field)) return joinWhole;
  const joinRows = joinLists<Json | undefined>({ join: joinFields(field.items.properties) });
  return (...versions) => joinRows(...(versions as [Json[], Json[], Json[]]));
}

interface TakenIn {
  record: FormRecord;
  /** The form shows something else than before. */
  isNews: boolean;
}

/**
 * Puts into an open record what others have saved in it meanwhile, where its user has changed nothing, as if he had typed
 * it: so totals count with the price of one and the amount of the other. Gives the record against which the user's own
 * changes count from now on.
 */
export async function takeInLatest(form: FormInstance, schema: FormSchema, known: FormRecord): Promise<TakenIn> {
  const { form_id, id } = known;
  const latest = await getFormDataDetailAPI(form_id, id).catch((failure) => {
    if (failureStatus(failure) !== 404) throw failure; // the HTTP client has told the user why
    return known; // it is gone, as the save tells
  });
  const plain = (record: FormRecord) => cleanFormValues(valuesOf(record, schema));
  const begun = { ...known.data, ...arrivedIn(leftRecord(form_id, id), latest.data) };
  const [before, theirs] = [plain({ ...known, data: begun }), plain(latest)];
  const mine = cleanFormValues(form.getFieldsValue(true));
  const fieldOf = (key: string): FormField => (Object.hasOwn(schema.properties, key) && schema.properties[key]) || {};
  /** What the form computes from a colleague's values comes first, to be computed anew here, and what he typed over that last. */
  const turnOf = (key: string): number => {
    const { [key]: value, ...others } = theirs;
    const computed = withFormulas(others, flatSchemaOf(schema))[key];
    if (computed === undefined) return 1;
    return isEqual(value, computed) || (value === '' && hadToStayEmpty(fieldOf(key))) ? 0 : 2;
  };
  const changed = sortBy(
    Object.keys({ ...before, ...theirs }).filter((key) => !isEqual(before[key], theirs[key])),
    turnOf,
  );
  const clashing = changed.filter((key) => {
    const { value, clashes } = joinOf(fieldOf(key))(before[key], mine[key], theirs[key]);
    if (!isEqual(value, mine[key])) form.enterValue(key, value);
    return clashes.length > 0;
  });
  const now = cleanFormValues(form.getFieldsValue(true));
  // What rules have computed anew is right with the values of both.
  const isOpen = (key: string) =>
    clashing.includes(key) && (isGroup(fieldOf(key)) || isRowTable(fieldOf(key)) || isEqual(now[key], mine[key]));
  const settled = changed.filter((key) => !isOpen(key));
  const data = { ...begun, ...Object.fromEntries(settled.map((key) => [key, latest.data[key]])) };
  return { record: { ...known, data }, isNews: !isEqual(now, mine) };
}
