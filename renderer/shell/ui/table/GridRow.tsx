import {
  type CSSProperties,
  isValidElement,
  type Key,
  type KeyboardEvent,
  type MouseEvent,
  memo,
  type ReactElement,
  type ReactNode,
  type RefCallback,
} from 'react';
import { useTranslation } from 'react-i18next';
import { DrawBoundary } from '../page/DrawBoundary';
import { fieldOf, type GridColumn } from './gridColumns';
import type { CutCell } from './mergedCells';

interface GridRowProps<Row extends object> {
  row: Row;
  rowKey: Key;
  index: number;
  headerRows: number;
  leaves: GridColumn<Row>[];
  edges: (CSSProperties | undefined)[];
  followRow(key: Key): RefCallback<HTMLElement>;
  isSelected?: boolean;
  className?: string;
  /** Whether each column is drawn, by place; undefined where all are. */
  drawnColumns?: readonly boolean[];
  /** The parts of merged cells that lie in the drawn rows, by column. */
  cutCells?: (CutCell<Row> | undefined)[];
  /** A click beside the row's own buttons, and the Enter key. */
  onOpen?(row: Row): void;
  /** The focus has come into the row, or into a menu that it has opened. */
  onFocusRow(key: Key): void;
}

/** Nobody reads more of a text in a cell, and the browser needs seconds to lay out a few very long ones. */
const LONGEST_LINE = 500;
const LONGEST_TEXT = 2000;

/** Also for a list or a record that the server sends where a text was expected; the page would fail with it. */
function readable(value: unknown): ReactNode {
  if (Array.isArray(value)) return value.map(readable).join(', ');
  return typeof value === 'object' && value && !isValidElement(value) ? JSON.stringify(value) : (value as ReactNode);
}

/** What a column can't read of a record costs this cell, and not the page. */
function drawn<Row extends object>(
  render: NonNullable<GridColumn<Row>['render']>,
  value: unknown,
  { row, index }: Pick<CutCell<Row>, 'row' | 'index'>,
): ReactNode {
  try {
    const content = render(value, row, index);
    const isPart = isValidElement(content) && typeof content.type === 'function';
    if (!isPart) return content;
    return (
      <DrawBoundary subject={row} fallback={<Unreadable />}>
        {content}
      </DrawBoundary>
    );
  } catch (error) {
    console.error('[Table]', error);
    return <Unreadable />;
  }
}

function Unreadable() {
  const { t } = useTranslation('common');
  return <span style={{ color: 'var(--ant-qn-color-text-tertiary)' }}>{t('wufaxianshi')}</span>;
}

function shorten(content: ReactNode, length: number): ReactNode {
  return typeof content === 'string' && content.length > length ? `${content.slice(0, length)}…` : content;
}

const OWN_CONTROLS = 'button, a, input, textarea, select, label, [role="button"], [contenteditable="true"]';

/** What stands in the row keeps its own clicks, and so does text that the user has just selected. */
function openers(open: () => void) {
  return {
    tabIndex: 0,
    onClick({ currentTarget, target }: MouseEvent<HTMLElement>) {
      const isOwn = currentTarget.contains(target as Node) && !(target as HTMLElement).closest(OWN_CONTROLS);
      if (isOwn && getSelection()?.isCollapsed !== false) open();
    },
    onKeyDown({ currentTarget, target, key }: KeyboardEvent<HTMLElement>) {
      if (key === 'Enter' && target === currentTarget) open();
    },
  };
}

/** Blanks stand for the columns that are not drawn. */
function drawCells<Row extends object>(props: GridRowProps<Row>): ReactNode[] {
  const { row, index, leaves, edges, drawnColumns } = props;
  const cells: ReactNode[] = [];
  let blank = 0;
  const endBlank = () => {
    if (blank) cells.push(<td key={`blank ${cells.length}`} colSpan={blank} />);
    blank = 0;
  };
  for (const [place, column] of leaves.entries()) {
    const cut = props.cutCells?.[place];
    const shown = cut ?? { row, index };
    const cell = { ...column.onCell?.(shown.row, shown.index), ...(cut && { rowSpan: cut.rowSpan }) };
    const { rowSpan = 1, colSpan = 1 } = cell;
    if (drawnColumns && !drawnColumns.slice(place, place + colSpan).includes(true)) {
      blank += colSpan;
      continue;
    }
    endBlank();
    if (rowSpan === 0 || colSpan === 0) continue;
    const value = fieldOf(shown.row, column.dataIndex);
    const content = column.render ? drawn(column.render, value, shown) : readable(value);
    const isText = typeof content === 'string' || typeof content === 'number';
    const text = shorten(content, column.ellipsis ? LONGEST_LINE : LONGEST_TEXT);
    cells.push(
      <td
        key={column.key ?? place}
        aria-colindex={drawnColumns && place + 1}
        data-fixed={column.fixed}
        data-wraps={!column.ellipsis || undefined}
        className={column.className}
        title={column.ellipsis && isText ? String(shorten(content, LONGEST_TEXT)) : undefined}
        {...cell}
        style={{ ...edges[place], textAlign: column.align, ...cell.style }}
      >
        {rowSpan > 1 ? <div className="yqt-grid-merged">{text}</div> : text}
      </td>,
    );
  }
  endBlank();
  return cells;
}

/** Drawn once: it stays as it is while the list scrolls. */
export const GridRow = memo(function GridRow<Row extends object>(props: GridRowProps<Row>) {
  const { row, rowKey, index, headerRows, followRow, isSelected, className, onFocusRow, onOpen } = props;
  return (
    <tr
      ref={followRow(rowKey)}
      data-row-key={rowKey}
      className={className}
      aria-rowindex={headerRows + index + 1}
      aria-selected={isSelected}
      onFocus={() => onFocusRow(rowKey)}
      {...(onOpen && openers(() => onOpen(row)))}
    >
      {drawCells(props)}
    </tr>
  );
}) as <Row extends object>(props: GridRowProps<Row>) => ReactElement;
