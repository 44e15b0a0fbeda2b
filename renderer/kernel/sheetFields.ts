import type { DataAssetTable, DatasheetColumn } from '../contracts/data';

type WrittenColumn = Partial<DatasheetColumn> & { oname?: string };

/** A column as the server or an older record gives it, with all that readers count on. */
export function normalizeColumn(column: WrittenColumn, position: number): DatasheetColumn {
  const { oname, ...rest } = column;
  const source = column.o_name || oname || column.name || `字段${position + 1}`;
  return {
    ...rest,
    o_name: source,
    name: column.name || source,
    data_type: column.data_type ?? 3,
    axis_type: column.axis_type ?? 1,
    produce_type: column.produce_type ?? 1,
    valid: column.valid !== false,
  };
}

/** The fields of a data sheet for whoever reads it: those after its processing, where it has any, and valid ones only. */
export function fieldsOf({
  columns,
  processing_columns,
}: Pick<DataAssetTable, 'columns' | 'processing_columns'>): DatasheetColumn[] {
  return (processing_columns?.length ? processing_columns : columns).filter(({ valid }) => valid !== false);
}
