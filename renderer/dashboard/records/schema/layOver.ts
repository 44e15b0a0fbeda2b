import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { isRecord, mergeRecords, type PlainRecord, recordOf, safeEntries } from '../../../kernel/records';
import { sortOutData } from './collect';

/** Of a component such as an axis there may be one or a list. Panels edit the first. */
export const firstOf = (component: unknown): unknown =>
  Array.isArray(component) && isRecord(component[0]) ? component[0] : component;

const withFirst = (component: unknown, first: PlainRecord): unknown =>
  Array.isArray(component) && isRecord(component[0]) ? component.with(0, first) : first;

/** A record without the settings that a schema edits; what it doesn't know stays. */
export function withoutSettings(record: PlainRecord, blocks: readonly SchemaBlock[]): PlainRecord {
  let left = record;
  for (const { key, widget, children = [] } of blocks) {
    if (widget === undefined && key !== undefined) {
      const own = firstOf(left[key]);
      if (isRecord(own)) left = { ...left, [key]: withFirst(left[key], withoutSettings(own, children)) };
      continue;
    }
    if (key !== undefined && key in left) {
      left = Object.fromEntries(safeEntries(left).filter(([name]) => name !== key));
    }
    left = withoutSettings(left, children);
  }
  return left;
}

/** Settings without a value follow the theme again: a merge alone would leave the old one in force. */
export function layOver(record: unknown, schema: readonly SchemaBlock[]): PlainRecord {
  const left = withoutSettings(recordOf(record), schema);
  const settings = safeEntries(sortOutData(schema)).map(([key, value]) => {
    const first = firstOf(left[key]);
    return [
      key,
      isRecord(value) && first !== left[key] ? withFirst(left[key], mergeRecords(first, value) as PlainRecord) : value,
    ];
  });
  return mergeRecords(left, Object.fromEntries(settings));
}
