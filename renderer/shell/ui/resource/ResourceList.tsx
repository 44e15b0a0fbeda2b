import type { useTableData } from '../list/useTableData';
import { DynamicTable, type DynamicTableProps } from '../table/DynamicTable';

interface ResourceListProps<Row extends object>
  extends Omit<DynamicTableProps<Row>, 'dataSource' | 'loading' | 'pagination' | 'onChange'> {
  /** The folder's records, which the server sorts and pages. */
  list: Pick<
    ReturnType<typeof useTableData<Row>>,
    'dataSource' | 'loading' | 'pagination' | 'handlePageChange' | 'handleTableChange'
  >;
}

/** The records of the selected folder. */
export function ResourceList<Row extends object>({ list, ...table }: ResourceListProps<Row>) {
  const { dataSource, loading, pagination, handlePageChange, handleTableChange } = list;
  return (
    <DynamicTable<Row>
      {...table}
      dataSource={dataSource}
      loading={loading}
      pagination={{ ...pagination, onChange: handlePageChange }}
      onChange={handleTableChange}
    />
  );
}
