import type { FormField } from '../../../contracts/form';

/** What a form, a group or a list that can't be changed says of all that is in it. */
export interface Lock {
  readOnly?: true;
  disabled?: true;
}

/** What holds inside of a field: its own lock, and those around it. */
export function lockIn({ readOnly, disabled }: FormField, around: Lock = {}): Lock {
  const isNew = (readOnly === true && !around.readOnly) || (disabled === true && !around.disabled);
  if (!isNew) return around;
  return { ...around, ...(readOnly === true && { readOnly }), ...(disabled === true && { disabled }) };
}

/** A field as it is inside of a lock, which its own flags don't open. */
export const withLock = (field: FormField, lock: Lock): FormField =>
  lock.readOnly || lock.disabled ? { ...field, ...lock } : field;
