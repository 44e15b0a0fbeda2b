/*
 * Draws a preview answer that the caller has fetched as a compact table with resizable columns.
 * Columns and rows are both derived from the same answer, and each row is wrapped with its index,
 * since the data carries no key of its own.
 */
import { Empty } from 'antd';
import { memo, type ReactNode, useMemo } from 'react';
import type { DatasheetColumn, PreviewAnswer } from '../../../contracts/data';
import { FieldType } from '../../../contracts/widget';
import type { DynamicColumn } from '../../../shell/ui/table/columns';
import { DynamicTable } from '../../../shell/ui/table/DynamicTable';
import { cellOf, cellText, columnsOf, type PreviewColumn, type PreviewRow } from './previewTable';
import './preview.css';

/** A row with its place, by which the table knows it. */
interface PlacedRow {
  place: number;
  row: PreviewRow;
}

interface RowsTableProps {
  answer?: PreviewAnswer;
  isLoading?: boolean;
  emptyText?: string;
  width?: number;
  /** Replaces a column's title. */
  header?(column: PreviewColumn, place: number): ReactNode;
}

const NO_COLUMNS: DatasheetColumn[] = [];

/** The first rows of something that is still being made. */
export const RowsTable = memo(function RowsTable({
  answer,
  isLoading,
  emptyText,
  width = 120,
  header,
}: RowsTableProps) {
  // `NO_COLUMNS` is one lasting array, and an absent answer becomes an empty one, so the columns
  // come from the answer alone.
  const columns = useMemo(() => columnsOf(answer ?? {}, NO_COLUMNS), [answer]);
  // Built at each render, so a new `header` or `width` shows at once. The place in the key keeps
  // columns with equal keys apart. Date columns get at least 160: a `width` of 120 becomes 160,
  // one of 200 stays.
  const shown = columns.map(
    (column, place): DynamicColumn<PlacedRow> => ({
      key: `${place} ${column.key}`,
      title: header?.(column, place) ?? column.title,
      width: column.data_type === FieldType.date ? Math.max(width, 160) : width,
      render: (_value, { row }) => cellText(cellOf(row, column, place), column),
    }),
  );
  const rows = useMemo(
    () => (answer?.data ?? []).map((row, place): PlacedRow => ({ place, row: row as PreviewRow })),
    [answer],
  );
  // While loading, the table is shown even without columns, so that its loading state is seen.
  if (!columns.length && !isLoading) {
    return <Empty className="yqt-rows-empty" image={Empty.PRESENTED_IMAGE_SIMPLE} description={emptyText} />;
  }
  return (
    <DynamicTable<PlacedRow>
      rowKey="place"
      density="compact"
      columns={shown}
      dataSource={rows}
      loading={isLoading}
      enableColumnResize
      subject={answer}
    />
  );
});
