import { type CSSProperties, type Key, type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { GridRow } from './GridRow';
import type { GridColumn } from './gridColumns';
import { RowPositions } from './RowPositions';
import { useMeasuredRows } from './useMeasuredRows';

interface GridViewProps<Row extends object> {
  header: ReactNode;
  rows: readonly Row[];
  keyOf(row: Row): Key;
  leaves: GridColumn<Row>[];
  edges: (CSSProperties | undefined)[];
  /** The height of a row whose content needs no more. */
  rowHeight: number;
  /** Below this width the columns scroll sideways. */
  width: number;
  isLoading?: boolean;
  page?: number;
  selectedKeys?: ReadonlySet<Key>;
  rowClassName?(row: Row, index: number): string;
}

/** Rows that exist above the view, and as many below it, so that a quick wheel meets no blank. */
const SPARE_ROWS = 6;

/** The part that scrolls. Of the rows only those in view exist, between two blanks as high as the others. */
export function GridView<Row extends object>(props: GridViewProps<Row>) {
  const { header, rows, keyOf, leaves, edges, rowHeight, width, isLoading, page, selectedKeys, rowClassName } = props;
  const box = useRef<HTMLDivElement>(null);
  const [view, setView] = useState({ top: 0, height: 0 });
  const [measured, followRow] = useMeasuredRows(rowHeight);
  const positions = useMemo(
    () => new RowPositions(rows.map(keyOf), rowHeight, measured),
    [rows, keyOf, rowHeight, measured],
  );

  useLayoutEffect(() => {
    const scroller = box.current;
    if (!scroller) return undefined;
    const look = () => setView({ top: scroller.scrollTop, height: scroller.clientHeight });
    const drawAtOnce = () => flushSync(look); // in the frame that shows the new place
    const observer = new ResizeObserver(look);
    observer.observe(scroller);
    scroller.addEventListener('scroll', drawAtOnce, { passive: true });
    return () => {
      observer.disconnect();
      scroller.removeEventListener('scroll', drawAtOnce);
    };
  }, []);

  useLayoutEffect(() => {
    box.current?.scrollTo({ top: 0 });
  }, [page]);

  const first = Math.max(0, positions.at(view.top) - SPARE_ROWS);
  const end = Math.min(rows.length, positions.at(view.top + view.height) + 1 + SPARE_ROWS);
  return (
    <div className="yqt-grid" ref={box} style={{ '--yqt-row-height': `${rowHeight}px` } as CSSProperties}>
      <table style={{ minWidth: width }} aria-rowcount={rows.length} aria-busy={isLoading}>
        <colgroup>
          {leaves.map((column, place) => (
            <col key={place} style={{ width: column.width }} />
          ))}
        </colgroup>
        {header}
        <tbody>
          <tr aria-hidden style={{ height: positions.top(first) }} />
          {rows.slice(first, end).map((row, place) => {
            const index = first + place;
            const key = keyOf(row);
            return (
              <GridRow<Row>
                key={key}
                {...{ row, index, leaves, edges, followRow }}
                rowKey={key}
                isSelected={selectedKeys?.has(key)}
                className={rowClassName?.(row, index)}
              />
            );
          })}
          <tr aria-hidden style={{ height: positions.top(rows.length) - positions.top(end) }} />
        </tbody>
      </table>
    </div>
  );
}
