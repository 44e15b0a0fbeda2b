import type { Condition } from '../../../contracts/condition';
import { valueKind } from '../../../kernel/conditions';
import { isMissing, isRecord, listOf, recordOf } from '../../../kernel/records';
import type { GroupModel, SheetModel } from './model';

/** The conditions of a filter, however deep they stand. */
const conditionsIn = (filter: unknown): Condition[] =>
  listOf(filter).flatMap((one) => {
    if (!isRecord(one)) return [];
    return Array.isArray(one.params) ? conditionsIn(one.params) : 'column' in one ? [one as Condition] : [];
  });

const filtersOf = ({ filter, headerFilter, children = [] }: GroupModel): unknown[] => [
  filter,
  headerFilter,
  ...children.flatMap(filtersOf),
];

/** What the sheet knows of a column, by its name, alone or behind its source, and by the place of a cell that shows it. */
function kindsIn({ rows, dataSources }: SheetModel): Map<string, unknown> {
  const kinds = new Map<string, unknown>();
  for (const { name, fields = [] } of dataSources) {
    for (const { name: field, type, dataType = type, data_type = dataType } of fields.map(recordOf)) {
      for (const known of [field, `${name}.${field}`]) kinds.set(String(known), data_type);
    }
  }
  for (const { index, cells } of rows) {
    for (const { col, binding, dataType } of cells) {
      const { source, field, fieldType = dataType } = binding ?? {};
      kinds.set(`${index}:${col}`, fieldType);
      if (field !== undefined) for (const known of [field, `${source}.${field}`]) kinds.set(known, fieldType);
    }
  }
  return kinds;
}

/** Lets conditions that don't say how values are read take the type of their column, in place. */
export function completeConditions(sheet: SheetModel): void {
  const warnings = sheet.rows.flatMap(({ cells }) =>
    cells.flatMap(({ warn = [] }) => warn.map((rule) => rule?.filter)),
  );
  const open = conditionsIn([...sheet.groups.flatMap(filtersOf), ...warnings].flat()).filter(({ data_type }) =>
    isMissing(data_type),
  );
  if (open.length === 0) return;
  const kinds = kindsIn(sheet);
  for (const condition of open) condition.data_type = valueKind(kinds.get(String(condition.column)));
}
