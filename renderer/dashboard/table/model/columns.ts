import { chartshow } from '../../../charts/core/base/chartshow';
import { columnRename } from '../../../charts/core/data/columns';
import { fieldType } from '../../../charts/core/data/format/format';
import { FieldType, type Json } from '../../../contracts/widget';
import type { ColumnKind, TableColumn, TableField } from './contracts';

/** The field that a column shows: of the values of a cross table their measure. */
export const fieldOf = ({ field, measure }: TableColumn): TableField | undefined => field ?? measure;

export const typeOf = (column: TableColumn): FieldType => {
  const field = fieldOf(column);
  return (field ? fieldType(field) : column.isNumber ? FieldType.number : FieldType.text) as FieldType;
};

interface ColumnRequest {
  field: TableField;
  label: string;
  kind: ColumnKind;
  sourceIndex: number;
}

export const createColumn = (request: ColumnRequest): TableColumn => ({
  ...request,
  key: request.field.uuid,
  isNumber: false,
  frozen: false,
  index: -1,
});

/** Counts the rows as the dataset has them, however they are sorted. */
export const createNumberColumn = ({ numberColumnsName }: Json): TableColumn => ({
  key: 'number-column',
  label: String(numberColumnsName || chartshow.t('xuhao')),
  kind: 'number',
  isNumber: true,
  frozen: false,
  sourceIndex: -1,
  index: -1,
});

/** The columns in their places. Of several with one key the later ones get their place behind it. */
export function arrangeColumns(columns: readonly TableColumn[], frozenColumnCount: number): TableColumn[] {
  const taken = new Set<string>();
  return columns.map((column, index) => {
    const key = taken.has(column.key) ? `${column.key}${index}` : column.key;
    taken.add(key);
    return { ...column, key, index, frozen: index < frozenColumnCount };
  });
}

export const frozenCount = ({ freezeCols }: Json, columnCount: number): number =>
  Math.max(0, Math.min(Math.trunc(Number(freezeCols)) || 0, columnCount));

/** All names by which settings may mean a column. */
export function identifiersOf(column: TableColumn): string[] {
  const fields = [column.field, column.measure].filter((field) => field !== undefined);
  const names = fields.flatMap(({ uuid, field, name, aggregate }) => [
    uuid,
    field,
    name,
    columnRename(name, aggregate),
    field && columnRename(field, aggregate),
  ]);
  return [...new Set([column.key, ...names].filter((name) => name !== undefined && name !== null).map(String))];
}

/** Whether settings for these columns hold for this one: "all", a list of names, or a text with one or several. */
export function matchesColumn(columns: unknown, column: TableColumn): boolean {
  if (columns === 'all') return true;
  const own = identifiersOf(column);
  if (Array.isArray(columns)) return columns.some((name) => own.includes(String(name)));
  // Keys of cross tables hold values of the dataset, with any sign.
  return (
    own.includes(String(columns)) ||
    String(columns)
      .split(',')
      .some((name) => own.includes(name))
  );
}
