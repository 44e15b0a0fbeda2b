/*
 * Connects the state and handlers of `useTableData` to a `DynamicTable`, and passes the other
 * table props through as they are.
 */
import type { useTableData } from '../list/useTableData';
import { DynamicTable, type DynamicTableProps } from '../table/DynamicTable';

/**
 * The omitted props are those that `list` supplies, so a caller can't set them at odds with the
 * data.
 */
interface ResourceListProps<Row extends object>
  extends Omit<DynamicTableProps<Row>, 'dataSource' | 'loading' | 'onRetry' | 'pagination' | 'onChange'> {
  /** The folder's records, which the server sorts and pages. */
  list: Pick<
    ReturnType<typeof useTableData<Row>>,
    'dataSource' | 'loading' | 'hasFailed' | 'pagination' | 'refresh' | 'handlePageChange' | 'handleTableChange'
  >;
}

/** The records of the selected folder. */
export function ResourceList<Row extends object>({ list, ...table }: ResourceListProps<Row>) {
  // `hasFailed` decides whether `refresh` is handed on as `onRetry`; without a failure the table
  // gets none.
  const { dataSource, loading, hasFailed, pagination, refresh, handlePageChange, handleTableChange } = list;
  return (
    <DynamicTable<Row>
      {...table}
      dataSource={dataSource}
      loading={loading}
      onRetry={hasFailed ? refresh : undefined}
      pagination={{ ...pagination, onChange: handlePageChange }}
      onChange={handleTableChange}
    />
  );
}
