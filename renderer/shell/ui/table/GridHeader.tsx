/*
 * Draws the header rows of the grid, with groups above their leaf columns, sort buttons and edges
 * to drag. It keeps no state: orders and widths come in with the props, a click goes out through
 * `onSort` and a drag through `onResize`. Cells are tied to leaf columns by their `leaf` index,
 * which also picks the style in `edges`.
 */
import { type CSSProperties, useRef } from 'react';
import { getLeafColumns, headerRows } from './columns';
import { type GridColumn, headerCells, type Orders, orderOf, type SortOrder } from './gridColumns';
import { ResizableTitleCell } from './ResizableTitleCell';

interface GridHeaderProps<Row extends object> {
  columns: GridColumn<Row>[];
  edges: (CSSProperties | undefined)[];
  orders: Orders;
  onSort(column: GridColumn<Row>): void;
  /** Gets the widths that changed or must now stay, by column key. */
  onResize?(widths: Record<string, number>): void;
}

const ARIA_SORT = { ascend: 'ascending', descend: 'descending' } as const;

export function GridHeader<Row extends object>({ columns, edges, orders, onSort, onResize }: GridHeaderProps<Row>) {
  const firstRow = useRef<HTMLTableRowElement>(null);

  /** Columns left of the dragged one keep the width that they are drawn with, so that its edge follows the pointer. */
  function resize(leaf: number, width: number): void {
    const leaves = getLeafColumns(columns);
    // The element before the first header row is read as having one child per leaf column. The
    // header's own cells would not do, as a group spans several columns.
    const drawn = [...(firstRow.current?.previousElementSibling?.children ?? [])];
    const widths: Record<string, number> = {};
    // Fixed columns and those without a key are passed over.
    for (const [place, { key, fixed }] of leaves.slice(0, leaf).entries()) {
      if (key !== undefined && !fixed) widths[String(key)] = drawn[place]?.clientWidth ?? 0;
    }
    // With a and b drawn 410 px wide and c dragged to 240, this reports a: 410, b: 410, c: 240.
    // Columns to the right are not named and may still change.
    onResize?.({ ...widths, [String(leaves[leaf]?.key)]: width });
  }

  return headerCells(columns, headerRows(columns)).map((cells, row) => (
    <tr key={row} ref={row ? undefined : firstRow} aria-rowindex={row + 1}>
      {cells.map(({ column, leaf, colSpan, rowSpan }) => {
        // A group fixed on the right takes the edge of its last leaf: with `leaf` 4 and `colSpan`
        // 2 that is `edges[5]`. Other cells take that of their first.
        const order = orderOf(orders, column);
        return (
          <ResizableTitleCell
            key={leaf}
            {...{ colSpan, rowSpan }}
            scope={column.children ? 'colgroup' : 'col'}
            data-fixed={column.fixed}
            style={{ ...edges[column.fixed === 'right' ? leaf + colSpan - 1 : leaf], textAlign: column.align }}
            title={typeof column.title === 'string' ? column.title : undefined}
            aria-sort={order ? ARIA_SORT[order] : undefined}
            width={column.width}
            onResizeWidth={column.isResizable ? (width) => resize(leaf, width) : undefined}
          >
            {column.sorter ? (
              <button type="button" className="yqt-grid-sort" data-align={column.align} onClick={() => onSort(column)}>
                <span>{column.title}</span>
                <SortMark order={order} />
              </button>
            ) : (
              column.title
            )}
          </ResizableTitleCell>
        );
      })}
    </tr>
  ));
}

/** No icons of the library: a sheet of 1,000 columns has two thousand. */
function SortMark({ order }: { order: SortOrder }) {
  // Both arrows are there in any order; `data-order` is what tells the states apart.
  return (
    <svg className="yqt-grid-order" data-order={order} viewBox="0 0 8 12" aria-hidden>
      <path d="m4 1 3.5 4h-7z" />
      <path d="m4 11 3.5-4h-7z" />
    </svg>
  );
}
