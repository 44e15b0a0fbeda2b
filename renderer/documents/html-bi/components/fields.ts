import type { FieldRef } from '../types';

/** Ids stand in markup, selectors and requests. */
export const isComponentId = (id: string): boolean => /^[A-Za-z][A-Za-z0-9_-]{0,63}$/.test(id);

/** A field with all that a widget needs of it. */
export function normalizeField(field: string | FieldRef, defaultAggregate?: string): FieldRef {
  const own = typeof field === 'string' ? { field } : { ...field };
  const { name = own.field, uuid = own.field, usage = 'bindAxis' } = own;
  const aggregate = own.aggregate ?? defaultAggregate;
  return { ...own, name, uuid, usage, ...(aggregate !== undefined && { aggregate }) };
}
