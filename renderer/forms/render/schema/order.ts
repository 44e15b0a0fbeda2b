import type { FormField } from '../../../contracts/form';

/** Fields with a number come first, by their number; all others keep their order. */
export function sortByOrder(entries: readonly [string, FormField][], key = 'order'): [string, FormField][] {
  const place = ([, field]: [string, FormField]) => {
    const order = field?.[key];
    return typeof order === 'number' ? order : Number.POSITIVE_INFINITY;
  };
  return entries.toSorted((one, other) => (place(one) === place(other) ? 0 : place(one) - place(other)));
}

export const orderedFields = (properties: Record<string, FormField> | undefined): [string, FormField][] =>
  sortByOrder(Object.entries(properties ?? {}).filter(([, field]) => typeof field === 'object' && field !== null));
