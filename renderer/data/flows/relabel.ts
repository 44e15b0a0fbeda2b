import type { FieldSchema } from '../../contracts/flow';
import type { Json } from '../../contracts/widget';
import { isRecord } from '../../kernel/records';

interface Named extends Pick<FieldSchema, 'key' | 'label'> {
  children?: readonly Named[];
}

/**
 * A copy of data with the names that people know in place of the keys, at every depth. Of two fields with one name the
 * later one also shows its key, so that none is lost.
 */
export function relabel(data: unknown, fields: readonly Named[]): unknown {
  if (Array.isArray(data)) return data.map((entry) => relabel(entry, fields));
  if (!isRecord(data)) return data;
  const named: Json = {};
  for (const [key, value] of Object.entries(data)) {
    const field = fields.find((entry) => entry.key === key);
    const label = field?.label || key;
    const isTaken = Object.hasOwn(named, label) || (label !== key && Object.hasOwn(data, label));
    named[isTaken ? `${label} (${key})` : label] = field?.children?.length ? relabel(value, field.children) : value;
  }
  return named;
}
