import { getStoredVisibleKeys, safeSetJSON } from '../../../shell/ui/list/listSettings';

/** Who has chosen columns once also sees the fields that the form has got since then. */
export function showNewFields(storageKey: string, fields: readonly string[]): void {
  const knownKey = `${storageKey}-known`;
  const [chosen, known] = [getStoredVisibleKeys(storageKey), getStoredVisibleKeys(knownKey)];
  const added = known ? fields.filter((field) => !known.includes(field)) : [];
  if (chosen && added.length > 0) safeSetJSON(storageKey, [...chosen, ...added]);
  if (!known || added.length > 0) safeSetJSON(knownKey, [...(known ?? []), ...(known ? added : fields)]);
}
