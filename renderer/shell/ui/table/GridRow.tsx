import { type CSSProperties, type Key, memo, type ReactElement, type ReactNode, type RefCallback } from 'react';
import { fieldOf, type GridColumn } from './gridColumns';

interface GridRowProps<Row extends object> {
  row: Row;
  rowKey: Key;
  index: number;
  leaves: GridColumn<Row>[];
  edges: (CSSProperties | undefined)[];
  followRow(key: Key): RefCallback<HTMLElement>;
  isSelected?: boolean;
  className?: string;
}

/** Drawn once: it stays as it is while the list scrolls. */
export const GridRow = memo(function GridRow<Row extends object>(props: GridRowProps<Row>) {
  const { row, rowKey, index, leaves, edges, followRow, isSelected, className } = props;
  return (
    <tr
      ref={followRow(rowKey)}
      data-row-key={rowKey}
      className={className}
      aria-rowindex={index + 1}
      aria-selected={isSelected}
    >
      {leaves.map((column, place) => {
        const value = fieldOf(row, column.dataIndex);
        const content = column.render ? column.render(value, row, index) : (value as ReactNode);
        const isText = typeof content === 'string' || typeof content === 'number';
        return (
          <td
            key={column.key ?? place}
            data-fixed={column.fixed}
            data-wraps={!column.ellipsis || undefined}
            className={column.className}
            title={column.ellipsis && isText ? String(content) : undefined}
            {...column.onCell?.(row, index)}
            style={{ ...edges[place], textAlign: column.align }}
          >
            {content}
          </td>
        );
      })}
    </tr>
  );
}) as <Row extends object>(props: GridRowProps<Row>) => ReactElement;
