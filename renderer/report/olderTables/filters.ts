/*
 * Decides which rows a table definition lets through. Each filter that still has conditions
 * becomes one test over a row place, and a row passes when it meets all of them. The columns made
 * here serve those tests alone: there is one for each name in the rows, in that order, so that a
 * column's source index is also its cell's place.
 */
import { sourceColumn } from '../../charts/core/data/columns';
import { FieldType } from '../../contracts/widget';
import { arrangeColumns, createColumn } from '../../dashboard/table/model/columns';
import { createRuleTest } from '../../dashboard/table/rules/conditions';
import { type PlainRecord, recordsIn } from '../../kernel/records';
import type { TableBinding, TableRows } from './contracts';

const withoutEmpty = (groups: readonly PlainRecord[]) =>
  groups.filter(({ params }) => !Array.isArray(params) || params.length > 0);

/**
 * The places of the rows that pass the filters of a definition; nothing without any. Filters may name a field, or a column
 * that none is bound to.
 */
export function passingRows(
  rows: TableRows,
  filters: unknown,
  { indexs, columns }: TableBinding,
): number[] | undefined {
  const wanted = recordsIn(filters)
    .map(({ params }) => withoutEmpty(recordsIn(params)))
    .filter((groups) => groups.length > 0);
  // Undefined tells the caller that nothing was filtered; an empty list means that no row passed.
  if (wanted.length === 0) return undefined;
  const fields = [...indexs, ...columns];
  const all = arrangeColumns(
    rows.columns.map((name, sourceIndex) => {
      const field = fields.find((one) => sourceColumn(one, [name])) ?? {
        uuid: name,
        name,
        field: name,
        type: FieldType.text,
      };
      return createColumn({ field, label: name, kind: 'dimension', sourceIndex });
    }),
    0,
  );
  const context = { columns: all, source: { value: (row: number, column: number) => rows.data[row]![column] } };
  const tests = wanted.map((params) => createRuleTest({ params }, all[0]!, context));
  return [...rows.data.keys()].filter((row) => tests.every((test) => test(row)));
}
