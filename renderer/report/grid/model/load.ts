/*
 * Writes a sheet record onto the model, part by part, and then goes through its entries for saved
 * fields and for settings that the model doesn't know itself.
 */
import type { SheetRecord } from '../../../contracts/sheet';
import { parseCell } from '../../../kernel/cells/addresses';
import { isRecord, mergeRecords, safeEntries } from '../../../kernel/records';
import type { DataProxy } from './DataProxy';
import { SAVED_FIELDS } from './fields';
import { upgradeRows } from './upgradeCells';

const savedFields = new Set<string>(SAVED_FIELDS);

/** Takes in a record, whole or in part. What it lacks stays as it is. */
export function loadSheet(data: DataProxy, record: Partial<SheetRecord>): void {
  const { rows, cols, merges } = data;
  // The columns are loaded only afterwards, so their number comes from the record if it has any.
  if (record.rows) rows.setData(upgradeRows(record.rows, (record.cols ?? cols).len));
  if (record.cols) cols.setData(record.cols);
  if (record.merges) merges.names = record.merges;
  // Rows without a provider clear the former one, which belonged to the rows just replaced.
  if (record.rows || record.rowProvider) rows.setProvider(record.rowProvider);
  if (record.freeze) {
    // 'B3' gives row 2 and column 1, so two rows and one column are frozen; a name that can't be
    // parsed freezes nothing.
    const { row = 0, col = 0 } = parseCell(record.freeze) ?? {};
    data.freeze = [row, col];
  }
  if (record.styles) data.styles = record.styles;
  if (record.settings) {
    data.settings = mergeRecords(data.settings, withoutFunctions(record.settings));
    rows.use(data.settings.row);
    cols.use(data.settings.col);
  }
  if (record.name !== undefined) data.name = record.name;
  if (record._index !== undefined) data._index = record._index;
  for (const [key, value] of safeEntries(record)) {
    if (value === undefined || value === null) continue;
    // Names of the model's own parts are no settings.
    const isOther = data.others.has(key) || !(key in data);
    // Once set, the key exists in the model. Without this note the next load would take it for one
    // of the model's own parts and skip it.
    if (isOther) data.others.add(key);
    if (isOther || savedFields.has(key)) Reflect.set(data, key, value);
  }
}

/** Settings that come with a record can't bring functions; those in force stay. */
export const withoutFunctions = (settings: object): object =>
  Object.fromEntries(
    Object.entries(settings).filter(([, value]) => typeof value !== 'function' && !isRecordOfFunctions(value)),
  );

/**
 * One function among the members is enough to leave out the whole entry, as with the width and
 * height of `view`.
 */
const isRecordOfFunctions = (value: unknown) =>
  isRecord(value) && Object.values(value).some((member) => typeof member === 'function');
