import type { AdHocDataSet } from '../../../../../contracts/workspace';
import { type AnyField, keyOf } from '../../../query/fields';

/** The chosen fields of the data panel, and the one from which Shift reaches. */
export interface FieldSelection {
  keys: ReadonlySet<string>;
  anchor?: string;
}

export const NO_FIELDS: FieldSelection = { keys: new Set() };

export interface ListedField {
  key: string;
  field: AnyField;
}

/** The fields of all data sets in the order of the panel, each with the data set that it comes from. */
export const listFields = (dataSets: readonly AdHocDataSet[]): ListedField[] =>
  dataSets.flatMap((dataSet) =>
    dataSet.fields.map((field) => ({
      key: `${dataSet.id}:${keyOf(field)}`,
      field: { ...field, dataSetId: String(dataSet.id), dataSetName: dataSet.name } as AnyField,
    })),
  );

/** As lists of files do: alone, one more with Ctrl, all between with Shift. */
export function selectField(
  { keys, anchor }: FieldSelection,
  key: string,
  listed: readonly ListedField[],
  { ctrlKey, metaKey, shiftKey }: Pick<MouseEvent, 'ctrlKey' | 'metaKey' | 'shiftKey'>,
): FieldSelection {
  const places = [anchor, key].map((one) => listed.findIndex((entry) => entry.key === one));
  if (shiftKey && places[0]! >= 0) {
    const [from, to] = [Math.min(...places), Math.max(...places)];
    return { keys: new Set(listed.slice(from, to + 1).map((entry) => entry.key)), anchor };
  }
  if (!ctrlKey && !metaKey) return { keys: new Set([key]), anchor: key };
  const next = new Set(keys);
  if (!next.delete(key)) next.add(key);
  return { keys: next, anchor: key };
}
