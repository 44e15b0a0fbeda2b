import { Empty } from 'antd';
import { useMemo } from 'react';
import type { DatasheetColumn, PreviewAnswer } from '../../../contracts/data';
import { DataGrid } from '../../../shell/ui/table/DataGrid';
import type { GridColumn } from '../../../shell/ui/table/gridColumns';
import './preview.css';
import { cellOf, cellText, columnsOf, type PreviewColumn, type PreviewRow } from './previewTable';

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
  header?(column: PreviewColumn, place: number): GridColumn<PlacedRow>['title'];
}

const NO_COLUMNS: DatasheetColumn[] = [];

/** The first rows of something that is still being made. */
export function RowsTable({ answer, isLoading, emptyText, width = 120, header }: RowsTableProps) {
  const columns = useMemo(() => columnsOf(answer ?? {}, NO_COLUMNS), [answer]);
  const shown = columns.map(
    (column, place): GridColumn<PlacedRow> => ({
      key: `${place} ${column.key}`,
      title: header?.(column, place) ?? column.title,
      width: column.data_type === 1 ? Math.max(width, 160) : width,
      isResizable: true,
      render: (_value, { row }) => cellText(cellOf(row, column, place), column),
    }),
  );
  const rows = useMemo(
    () => (answer?.data ?? []).map((row, place): PlacedRow => ({ place, row: row as PreviewRow })),
    [answer],
  );
  if (!columns.length && !isLoading)
    return <Empty className="yqt-rows-empty" image={Empty.PRESENTED_IMAGE_SIMPLE} description={emptyText} />;
  return (
    <DataGrid
      rowKey="place"
      density="compact"
      columns={shown}
      rows={rows}
      isLoading={isLoading}
      width={shown.reduce((sum, column) => sum + Number(column.width), 0)}
      subject={answer}
      locale={{ emptyText }}
    />
  );
}
