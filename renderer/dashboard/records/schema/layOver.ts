import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import { isRecord, mergeRecords, type PlainRecord, recordOf, safeEntries } from '../../../kernel/records';
import { sortOutData } from './collect';

/** A record without the settings that a schema edits; what it doesn't know stays. */
export function withoutSettings(record: PlainRecord, blocks: readonly SchemaBlock[]): PlainRecord {
  let left = record;
  for (const { key, widget, children = [] } of blocks) {
    if (widget === undefined && key !== undefined) {
      const own = left[key];
      if (isRecord(own)) left = { ...left, [key]: withoutSettings(own, children) };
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
export const layOver = (record: unknown, schema: readonly SchemaBlock[]): PlainRecord =>
  mergeRecords(withoutSettings(recordOf(record), schema), sortOutData(schema));
