import { type RefObject, useEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import type { GridColumn } from './gridColumns';

/** Of fewer columns all are drawn. */
const MANY_COLUMNS = 50;

/** Columns exist so far beside the view, in px, and change after as long a way: so a quick wheel meets no blank. */
const STEP = 600;

/** Which part of the columns is in view, to a step, and where a selection of the user begins and ends. */
export function columnsInView(scroller: HTMLElement): { left: number; selected: string } {
  const selection = getSelection();
  const places = [selection?.anchorNode, selection?.focusNode].map((node) => {
    const cell = node && scroller.contains(node) ? cellOf(node) : undefined;
    return Number(cell?.ariaColIndex) - 1;
  });
  return { left: Math.floor(scroller.scrollLeft / STEP) * STEP, selected: places.join() };
}

const cellOf = (node: Node | null | undefined) =>
  (node instanceof Element ? node : node?.parentElement)?.closest('.yqt-grid td');

type Places = readonly boolean[] | undefined;

interface DrawnColumns<Row extends object> {
  scroller: RefObject<HTMLElement | null>;
  leaves: readonly GridColumn<Row>[];
  widths: readonly (number | undefined)[];
  view: ReturnType<typeof columnsInView> & { width: number };
  rows: readonly Row[];
}

/**
 * Whether each column is drawn, by place, and the same for a row that has all; undefined in tables without many columns.
 * Whoever searches the page or copies from it means those out of view as well, and finds them.
 */
export function useDrawnColumns<Row extends object>(table: DrawnColumns<Row>): readonly [Places, Places] {
  const { scroller, leaves, widths, view, rows } = table;
  /** For these all are drawn. */
  const [wholeRows, setWholeRows] = useState<readonly Row[]>();
  const hasMany = hasManyColumns(leaves);
  const isWhole = wholeRows === rows;

  useEffect(() => {
    if (!hasMany || isWhole) return undefined;
    const search = ({ key, ctrlKey, metaKey }: KeyboardEvent) => {
      if (key === 'F3' || ((ctrlKey || metaKey) && key.toLowerCase() === 'f')) setWholeRows(rows);
    };
    const copy = () => {
      const selection = getSelection();
      if (!scroller.current || !selection?.containsNode(scroller.current, true)) return;
      if (cellOf(selection.anchorNode) && cellOf(selection.anchorNode) === cellOf(selection.focusNode)) return;
      flushSync(() => setWholeRows(rows)); // the browser copies what is there after this event
      setTimeout(() => setWholeRows(undefined));
    };
    window.addEventListener('keydown', search);
    document.addEventListener('copy', copy);
    return () => {
      window.removeEventListener('keydown', search);
      document.removeEventListener('copy', copy);
    };
  }, [hasMany, isWhole, rows, scroller]);

  const { left, width, selected } = view;
  const all = useMemo(() => (hasMany ? leaves.map(() => true) : undefined), [hasMany, leaves]);
  const near = useMemo(() => {
    if (!hasMany) return undefined;
    const kept = selected.split(',').map(Number);
    let end = 0;
    return leaves.map(({ fixed, width: asked = 0 }, place) => {
      const start = end;
      end += widths[place] ?? asked;
      const isNear = end > left - STEP && start < left + width + 2 * STEP;
      return isNear || Boolean(fixed) || kept.includes(place);
    });
  }, [hasMany, leaves, widths, left, width, selected]);
  return [isWhole ? all : near, all];
}

/** Where rows grow with their text, all of it must be there. */
export const hasManyColumns = <Row extends object>(leaves: readonly GridColumn<Row>[]): boolean =>
  leaves.length > MANY_COLUMNS && leaves.every(({ fixed, ellipsis }) => fixed || ellipsis);
