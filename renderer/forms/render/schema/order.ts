import type { FormField } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';

/** Fields with a number come first, by their number; all others keep their order. */
export function sortByOrder(entries: readonly [string, FormField][], key = 'order'): [string, FormField][] {
  const place = ([, field]: [string, FormField]) => {
    const order = field?.[key];
    return typeof order === 'number' ? order : Number.POSITIVE_INFINITY;
  };
  return entries.toSorted((one, other) => (place(one) === place(other) ? 0 : place(one) - place(other)));
}

/** The fields inside a group, as they are written; what is no field is left out. */
export const fieldEntries = (properties: Record<string, FormField> | undefined): [string, FormField][] =>
  isRecord(properties) ? Object.entries(properties).filter(([, field]) => isRecord(field)) : [];

export const orderedFields = (properties: Record<string, FormField> | undefined): [string, FormField][] =>
  sortByOrder(fieldEntries(properties));
