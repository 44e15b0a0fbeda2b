/*
 * Turns the preview of a source into a compact, sortable grid. The columns are derived first, and
 * each raw row is then cut into a list of cells in that same order, so a cell is found by the
 * place of its column. Sorting and drawing both rely on that shared place.
 */
import { useMemo } from 'react';
import type { PreviewAnswer } from '../../../contracts/data';
import { compareValues } from '../../../kernel/textOrder';
import { DataGrid } from '../../../shell/ui/table/DataGrid';
import type { GridColumn } from '../../../shell/ui/table/gridColumns';
import { cellOf, cellText, columnsOf, type PreviewRow } from '../../sheets/preview/previewTable';

interface Shown {
  key: number;
  cells: unknown[];
}

interface SourcePreviewTableProps {
  preview: { columns: unknown[]; data: unknown[] } | undefined;
  isLoading?: boolean;
  emptyText?: string;
}

/** The first rows of a source that a job reads. */
export function SourcePreviewTable({ preview, isLoading, emptyText }: SourcePreviewTableProps) {
  // Columns and rows are built together because they must agree on the places. The place also
  // leads each column key, so two columns of the same name stay apart.
  const { columns, rows } = useMemo(() => {
    const read = columnsOf((preview ?? {}) as PreviewAnswer, []);
    return {
      columns: read.map(
        (column, place): GridColumn<Shown> => ({
          key: `${place} ${column.key}`,
          title: column.title,
          width: 120,
          isResizable: true,
          ellipsis: true,
          // Compares the cells themselves, not the text that cellText makes of them for display.
          sorter: (one, other) => compareValues(one.cells[place], other.cells[place]),
          render: (_value, { cells }) => cellText(cells[place], column),
        }),
      ),
      rows: (preview?.data ?? []).map(
        (row, key): Shown => ({
          key,
          cells: read.map((column, place) => cellOf(row as PreviewRow, column, place)),
        }),
      ),
    };
  }, [preview]);
  return (
    <DataGrid
      columns={columns}
      rows={rows}
      rowKey="key"
      density="compact"
      width={columns.length * 120}
      isLoading={isLoading}
      locale={{ emptyText }}
    />
  );
}
