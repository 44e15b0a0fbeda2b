import {
  type CSSProperties,
  Fragment,
  type Key,
  type ReactNode,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import type { RowHeightMode } from '../../core/theme';
import { GridRow } from './GridRow';
import { drawnWidths, type GridColumn, LEAST_SHARE, totalWidth } from './gridColumns';
import { cutCells, uncutPlace } from './mergedCells';
import { moveBetweenRows } from './moveBetweenRows';
import { RowPositions } from './RowPositions';
import { columnsInView, hasManyColumns, useDrawnColumns } from './useDrawnColumns';
import { useMeasuredRows } from './useMeasuredRows';
import { useNeededWidths } from './useNeededWidths';
import '../plainButtons.css';

interface GridViewProps<Row extends object> {
  header: ReactNode;
  headerRows: number;
  rows: readonly Row[];
  keyOf(row: Row): Key;
  leaves: GridColumn<Row>[];
  edges: (CSSProperties | undefined)[];
  density: RowHeightMode;
  /** The height of a row whose content needs no more. */
  rowHeight: number;
  /** What the columns want together, if more than the sum of their widths. */
  width: number;
  isLoading?: boolean;
  /** What the list shows, such as its page: anything else begins at the first row. */
  subject?: unknown;
  selectedKeys?: ReadonlySet<Key>;
  rowClassName?(row: Row, index: number): string;
  onOpenRow?(row: Row): void;
}

/** The share of the view that fixed columns may take; where they would leave less to the others, all scroll. */
const MOST_FIXED = 2 / 3;

/** Rows that exist above the view, and as many below it, so that a quick wheel meets no blank. */
const SPARE_ROWS = 6;

/** The part that scrolls. Of the rows only those in view exist, and the one with the focus; blanks stand for the others. */
export function GridView<Row extends object>(props: GridViewProps<Row>) {
  const { header, headerRows, rows, keyOf, leaves, edges, density, rowHeight, width, isLoading, subject } = props;
  const box = useRef<HTMLDivElement>(null);
  const table = useRef<HTMLTableElement>(null);
  const [view, setView] = useState({ top: 0, height: 0, width: 0, left: 0, selected: '' });
  const [focusedKey, setFocusedKey] = useState<Key>();
  const [measured, followRow] = useMeasuredRows(rowHeight, density);
  const positions = useMemo(
    () => new RowPositions(rows.map(keyOf), rowHeight, measured),
    [rows, keyOf, rowHeight, measured],
  );
  const focused = useMemo(() => rows.findIndex((row) => keyOf(row) === focusedKey), [rows, keyOf, focusedKey]);
  const leastWidth = width > totalWidth(leaves) ? width * LEAST_SHARE : 0;
  const isNarrow = totalWidth(leaves.filter(({ fixed }) => fixed)) > view.width * MOST_FIXED;
  const isShort = view.width > 0 && view.width < totalWidth(leaves) && !hasManyColumns(leaves);
  const needed = useNeededWidths(table, leaves, rows, isShort, positions.at(view.top + view.height));
  const room = Math.max(view.width, leastWidth);
  const widths = useMemo(() => drawnWidths(leaves, room, needed), [leaves, room, needed]);

  useLayoutEffect(() => {
    const scroller = box.current;
    if (!scroller) return undefined;
    const look = () => {
      const { scrollTop: top, clientHeight: height, clientWidth: width } = scroller;
      setView({ top, height, width, ...columnsInView(scroller) });
    };
    const drawAtOnce = () => flushSync(look); // in the frame that shows the new place
    look();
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
  }, [subject]);

  const above = Math.max(0, positions.at(view.top) - SPARE_ROWS);
  const below = Math.min(rows.length, positions.at(view.top + view.height) + 1 + SPARE_ROWS);
  const first = uncutPlace(leaves, rows, above, -1, SPARE_ROWS);
  const end = uncutPlace(leaves, rows, below, 1, SPARE_ROWS);
  const drawn = Array.from({ length: end - first }, (_, place) => first + place);
  if (focused >= end) drawn.push(focused);
  else if (focused >= 0 && focused < first) drawn.unshift(focused);

  const [drawnColumns, allColumns] = useDrawnColumns({ scroller: box, leaves, widths, view, rows });
  const merges = useMemo(() => leaves.some(({ onCell }) => onCell), [leaves]);
  /** Where rows that follow each other end: the focused one may stand apart. */
  const endOf = (index: number) => (index >= first && index < end ? end : index + 1);
  const cutOf = (index: number, place: number) =>
    merges ? cutCells(leaves, rows, index, drawn[place - 1] !== index - 1, endOf(index)) : undefined;

  const blank = (from: number, to: number) =>
    from < to && <tr aria-hidden style={{ height: positions.top(to) - positions.top(from) }} />;
  return (
    <div
      ref={box}
      className="yqt-grid yqt-plain-buttons"
      data-narrow={isNarrow || undefined}
      style={{ '--yqt-row-height': `${rowHeight}px` } as CSSProperties}
    >
      <table
        ref={table}
        style={{ minWidth: leastWidth }}
        aria-rowcount={headerRows + rows.length}
        aria-colcount={drawnColumns?.length}
        aria-busy={isLoading}
        onKeyDown={moveBetweenRows}
      >
        <thead>
          {/* Not a <colgroup>: with one the browser doesn't keep rows in place when those above them grow. */}
          <tr aria-hidden className="yqt-grid-widths">
            {widths.map((one, place) => (
              <td key={place} style={{ width: one }} />
            ))}
          </tr>
          {header}
        </thead>
        <tbody tabIndex={-1}>
          {drawn.map((index, place) => {
            const row = rows[index] as Row;
            const key = keyOf(row);
            return (
              <Fragment key={key}>
                {blank(place ? (drawn[place - 1] as number) + 1 : 0, index)}
                <GridRow<Row>
                  {...{ row, index, headerRows, leaves, edges, followRow }}
                  rowKey={key}
                  isSelected={props.selectedKeys?.has(key)}
                  className={props.rowClassName?.(row, index)}
                  cutCells={cutOf(index, place)}
                  // The keys lead from the focus to any part of its row, and to the rows beside it.
                  drawnColumns={focused >= 0 && Math.abs(index - focused) <= 1 ? allColumns : drawnColumns}
                  onOpen={props.onOpenRow}
                  onFocusRow={setFocusedKey}
                />
              </Fragment>
            );
          })}
          {blank((drawn.at(-1) ?? -1) + 1, rows.length)}
        </tbody>
      </table>
      <span tabIndex={-1} />
    </div>
  );
}
