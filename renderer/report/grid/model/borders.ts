/*
 * Draws and removes borders, keeping a line in the styles of the cells on both sides of it.
 * setBorders walks an area, picks the sides that the mode asks for and passes them to
 * setStyleBorder, which edits styles through restyle. At the area's edges it also draws the
 * opposite side in the cells beyond. A merge counts as one cell, whose first cell carries the
 * borders.
 */
import type { BorderSide, CellArea, CellStyle, Rect } from '../../../contracts/sheet';
import { rectOf } from '../../../kernel/cells/addresses';
import { type EditedStyles, restyle } from './attributes';
import type { DataProxy } from './DataProxy';

export interface BorderChoice {
  mode: 'all' | 'inside' | 'horizontal' | 'vertical' | 'outside' | 'left' | 'top' | 'right' | 'bottom' | 'none';
  style: BorderSide[0];
  color: string;
}

type Sides = NonNullable<CellStyle['border']>;
type SideName = keyof Sides;
const SIDES: readonly SideName[] = ['top', 'right', 'bottom', 'left'];
const OPPOSITE = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;

/** Lays sides over those that a cell has; the style "none" takes one away. */
export function setStyleBorder(data: DataProxy, ri: number, ci: number, borders: Sides, edited?: EditedStyles): void {
  const withSides = (style: CellStyle) => {
    const border = { ...style.border, ...borders };
    // Removal deletes the key from this copy, and an empty border is dropped below, so a style
    // that loses its last side equals one that never had any.
    for (const side of SIDES) if (border[side]?.[0] === 'none') delete border[side];
    const { border: _, ...rest } = style;
    return Object.keys(border).length > 0 ? { ...rest, border } : rest;
  };
  restyle(data, { sri: ri, sci: ci, eri: ri, eci: ci }, withSides, edited);
}

/** Draws or removes lines in an area. A line between two cells belongs to both. */
export function setBorders(data: DataProxy, area: CellArea, { mode, style, color }: BorderChoice): void {
  const range = rectOf(area);
  const line: BorderSide = mode === 'none' ? ['none', ''] : [style, color];
  // restyle remembers which old style became which new one, and that holds for one set of sides
  // only. So each set has its own memory, under keys such as "top,left".
  const edited = new Map<string, EditedStyles>();
  const draw = ({ sr, sc }: Rect, sides: readonly SideName[]) => {
    const key = sides.join();
    const known = edited.get(key) ?? new Map();
    edited.set(key, known);
    setStyleBorder(data, sr, sc, Object.fromEntries(sides.map((side) => [side, line])), known);
  };
  for (const cell of cellsIn(data, range)) {
    const edges = edgesOf(cell, range);
    const sides = SIDES.filter((side) => isChosen(mode, side, edges[side]));
    if (sides.length === 0) continue;
    draw(cell, sides);
    // Inner lines need no such step: the cell across them lies in the area and draws its own half.
    for (const side of sides.filter((name) => edges[name])) {
      for (const next of neighbours(data, cell, side)) draw(next, [OPPOSITE[side]]);
    }
  }
}

/**
 * A merge can reach past the area, hence <= and >=: for the area D4:D5, the merge D4:E5 ends in
 * column 4, beyond 3, and still has a right edge.
 */
const edgesOf = (cell: Rect, range: Rect): Record<SideName, boolean> => ({
  top: cell.sr <= range.sr,
  right: cell.ec >= range.ec,
  bottom: cell.er >= range.er,
  left: cell.sc <= range.sc,
});

function isChosen(mode: BorderChoice['mode'], side: SideName, isOuter: boolean): boolean {
  const isHorizontal = side === 'top' || side === 'bottom';
  switch (mode) {
    case 'all':
    case 'none':
      return true;
    case 'outside':
      return isOuter;
    case 'inside':
      return !isOuter;
    case 'horizontal':
      return !isOuter && isHorizontal;
    case 'vertical':
      return !isOuter && !isHorizontal;
    default:
      return isOuter && side === mode;
  }
}

/** Merged cells count as one. */
function* cellsIn(data: DataProxy, { sr, sc, er, ec }: Rect): Iterable<Rect> {
  for (let ri = sr; ri <= er; ri++) {
    for (let ci = sc; ci <= ec; ci++) {
      // A merge comes up once, whole, at its first place inside the rectangle, which need not be
      // its first cell: for D5:E5, the merge D4:E5 is yielded at D5.
      const merge = data.merges.at(ri, ci);
      if (!merge) yield { sr: ri, sc: ci, er: ri, ec: ci };
      else if (ri === Math.max(merge.sr, sr) && ci === Math.max(merge.sc, sc)) yield merge;
    }
  }
}

function neighbours(data: DataProxy, { sr, sc, er, ec }: Rect, side: SideName): Iterable<Rect> {
  const beside: Record<SideName, Rect> = {
    top: { sr: sr - 1, sc, er: sr - 1, ec },
    bottom: { sr: er + 1, sc, er: er + 1, ec },
    left: { sr, sc: sc - 1, er, ec: sc - 1 },
    right: { sr, sc: ec + 1, er, ec: ec + 1 },
  };
  const range = beside[side];
  // Above row 0 the strip would start at -1, so a cell at the rim keeps its line alone.
  const isInSheet = range.sr >= 0 && range.sc >= 0 && range.er < data.rows.len && range.ec < data.cols.len;
  return isInSheet ? cellsIn(data, range) : [];
}
