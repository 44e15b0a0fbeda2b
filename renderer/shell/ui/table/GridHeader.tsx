import { CaretDownOutlined, CaretUpOutlined } from '@ant-design/icons';
import type { CSSProperties } from 'react';
import { headerRows } from './columns';
import { type GridColumn, headerCells, type Orders, orderOf, type SortOrder } from './gridColumns';
import { ResizableTitleCell } from './ResizableTitleCell';

interface GridHeaderProps<Row extends object> {
  columns: GridColumn<Row>[];
  edges: (CSSProperties | undefined)[];
  orders: Orders;
  onSort(column: GridColumn<Row>): void;
}

const ARIA_SORT = { ascend: 'ascending', descend: 'descending' } as const;

export function GridHeader<Row extends object>({ columns, edges, orders, onSort }: GridHeaderProps<Row>) {
  return (
    <thead>
      {headerCells(columns, headerRows(columns)).map((cells, row) => (
        <tr key={row}>
          {cells.map(({ column, leaf, colSpan, rowSpan }) => {
            const order = orderOf(orders, column);
            return (
              <ResizableTitleCell
                key={leaf}
                {...{ colSpan, rowSpan }}
                scope={column.children ? 'colgroup' : 'col'}
                data-fixed={column.fixed}
                style={{ ...edges[leaf], textAlign: column.align }}
                title={typeof column.title === 'string' ? column.title : undefined}
                aria-sort={order ? ARIA_SORT[order] : undefined}
                width={column.width}
                onResizeWidth={column.onResizeWidth}
              >
                {column.sorter ? (
                  <button type="button" className="yqt-grid-sort" onClick={() => onSort(column)}>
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
      ))}
    </thead>
  );
}

function SortMark({ order }: { order: SortOrder }) {
  return (
    <span className="yqt-grid-order" data-order={order} aria-hidden>
      <CaretUpOutlined />
      <CaretDownOutlined />
    </span>
  );
}
