import type { CellArea, Rect } from '../../../contracts/sheet';
import { h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import type { CellSource } from '../contracts';
import { type Draw, dpr } from '../draw/Draw';
import { BAND_KINDS, type Band, type BandKind, bandsOf } from './bands';
import { paintCorner, paintHeader } from './headers';
import { paintRange } from './paintRange';
import { TallTexts } from './TallTexts';
import { type SheetPart, TiledPane } from './TiledPane';

const NOTHING: CellArea = { sri: -1, sci: -1, eri: -1, eci: -1 };
/** What the panes show of a sheet. All lengths are in sheet pixels. */
export interface PaneLayout {
  width: number;
  height: number;
  /** The room of the row numbers and of the column letters. */
  headers: { width: number; height: number };
  /** Page pixels for each sheet pixel. */
  scale: number;
}

interface ScrollPlace {
  x: number;
  y: number;
}

/** More would take memory that nobody sees. */
const MOST_RATIO = 4;
/** Script of one frame of a steady movement: what it paints then takes the browser several times as long. */
const STEP_MS = 6;
/** Sheet pixels that count as a step. Farther on, as with a dragged bar, users look for rows, not for smoothness. */
const STEP = 200;
/** A border reaches over the edge of its cell. */
const BORDER = 3;

/**
 * A sheet in up to nine panes: cells that are scrolled in both directions, in one, or not at all, and the headers. They
 * move together, and when a whole page of new cells comes in, they move when all of it is there.
 */
export class SheetPanes {
  readonly el = h('div', `${REPORT_PREFIX}-panes`).el;
  ratio = 1;
  private readonly tallTexts = new TallTexts(this.el);
  private readonly panes = new Map<string, { pane: TiledPane; row: BandKind; column: BandKind }>();
  private layout: PaneLayout = { width: 0, height: 0, headers: { width: 0, height: 0 }, scale: 1 };
  private shown: ScrollPlace = { x: 0, y: 0 };
  private wanted = this.shown;
  /** Where the panes are going to be as soon as they are painted. */
  private target: ScrollPlace | undefined;
  private frame = 0;

  /**
   * `background` paints below the cells of a part, and `shown` is called with each picture that is seen: at once after
   * `render`, and when the panes have moved.
   */
  constructor(
    private source: CellSource,
    private readonly options: {
      selection(): CellArea | undefined;
      background?(draw: Draw, part: SheetPart): void;
      shown?(place: ScrollPlace): void;
    },
  ) {}

  setSource(source: CellSource): void {
    this.source = source;
  }

  setLayout(layout: PaneLayout): void {
    // It decides whose texts are painted over the cells.
    if (layout.height !== this.layout.height) for (const { pane } of this.panes.values()) pane.clear();
    this.layout = layout;
    const { width, height, headers, scale } = layout;
    this.ratio = Math.min(dpr() * scale, MOST_RATIO);
    const { rows, cols, freeze } = this.source;
    const across = bandsOf(headers.width, cols.start(freeze[1]), width, this.ratio);
    const down = bandsOf(headers.height, rows.start(freeze[0]), height, this.ratio);
    for (const row of BAND_KINDS)
      for (const column of BAND_KINDS) this.placePane(row, column, down[row], across[column]);
  }

  private placePane(row: BandKind, column: BandKind, down: Band, across: Band): void {
    const key = `${row} ${column}`;
    const isNeeded = down.length > 0 && across.length > 0;
    let known = this.panes.get(key);
    if (!isNeeded) {
      known?.pane.destroy();
      this.panes.delete(key);
      return;
    }
    if (!known) {
      known = { pane: new TiledPane((draw, part) => this.paint(draw, row, column, part)), row, column };
      this.panes.set(key, known);
      known.pane.el.dataset.pane = key;
      this.el.append(known.pane.el);
    }
    const box = { left: across.start, top: down.start, width: across.length, height: down.length };
    known.pane.place(box, this.ratio, this.layout.scale / this.ratio);
  }

  private paint(draw: Draw, row: BandKind, column: BandKind, part: SheetPart): void {
    const { source, layout } = this;
    const { sri, sci, eri, eci } = this.options.selection() ?? NOTHING;
    if (row === 'header' && column === 'header') {
      paintCorner(draw);
    } else if (row === 'header') {
      paintHeader(draw, true, { axis: source.cols, thickness: layout.headers.height, selected: [sci, eci] }, part);
    } else if (column === 'header') {
      paintHeader(draw, false, { axis: source.rows, thickness: layout.headers.width, selected: [sri, eri] }, part);
    } else {
      this.options.background?.(draw, part);
      const range = rangeIn(source, part);
      paintRange(draw, source, range, part, (merge, picture) => this.tallTexts.isTall(source, layout, merge, picture));
      source.paintOver?.(draw, range, part);
    }
  }

  /** Where a pane is scrolled to, in canvas pixels. */
  private placeOf(row: BandKind, column: BandKind, { x, y }: ScrollPlace): [x: number, y: number] {
    const { rows, cols, freeze } = this.source;
    return [
      column === 'scrolled' ? Math.round((cols.start(freeze[1]) + x) * this.ratio) : 0,
      row === 'scrolled' ? Math.round((rows.start(freeze[0]) + y) * this.ratio) : 0,
    ];
  }

  /** Paints all that is in view anew, scrolled to this place. */
  render(place: ScrollPlace): void {
    this.fill(place, (pane, x, y) => pane.render(x, y));
  }

  /** Paints what is in view and wasn't before. */
  complete(place: ScrollPlace): void {
    this.fill(place, (pane, x, y) => {
      pane.prepare(x, y);
      pane.show(x, y);
    });
  }

  private fill(place: ScrollPlace, paint: (pane: TiledPane, x: number, y: number) => void): void {
    this.wanted = place;
    this.target = undefined;
    for (const { pane, row, column } of this.panes.values()) paint(pane, ...this.placeOf(row, column, place));
    this.arriveAt(place);
    // What is next to it gets ready while nothing else happens.
    this.requestFrame();
  }

  /** Moves the picture with the next frame, or as soon as what comes in is painted. */
  scrollTo(place: ScrollPlace): void {
    this.wanted = place;
    this.requestFrame();
  }

  private arriveAt(place: ScrollPlace): void {
    this.shown = place;
    this.tallTexts.show(this.source, this.layout, this.ratio, place);
    this.options.shown?.(place);
  }

  private requestFrame(): void {
    this.frame ||= requestAnimationFrame(() => {
      this.frame = 0;
      if (this.moveOn()) this.requestFrame();
    });
  }

  /** The work of one frame. Answers whether there is more to do. */
  private moveOn(): boolean {
    const panes = [...this.panes.values()];
    const target = this.target ?? this.wanted;
    if (target.x === this.shown.x && target.y === this.shown.y) {
      // In view all is there: time for what comes next.
      return panes.some(({ pane, row }) => row === 'scrolled' && pane.prepareNext());
    }
    this.target = target;
    const distance = Math.max(Math.abs(target.x - this.shown.x), Math.abs(target.y - this.shown.y));
    const until = distance <= STEP ? performance.now() + STEP_MS : undefined;
    const places = panes.map(({ pane, row, column }) => ({ pane, at: this.placeOf(row, column, target) }));
    if (!places.every(({ pane, at }) => pane.prepare(...at, until))) return true;
    for (const { pane, at } of places) pane.show(...at);
    this.target = undefined;
    this.arriveAt(target);
    return true;
  }

  /** Paints the headers again: others are selected. */
  renderHeaders(): void {
    for (const { pane, row, column } of this.panes.values()) {
      if (row !== 'header' && column !== 'header') continue;
      pane.render(...this.placeOf(row, column, this.shown));
    }
  }

  /** Paints these cells again. */
  repaint({ sr, sc, er, ec }: Rect): void {
    const { rows, cols } = this.source;
    const [left, top] = [cols.start(sc), rows.start(sr)];
    const part = { left, top, width: cols.start(ec + 1) - left, height: rows.start(er + 1) - top };
    for (const { pane, row, column } of this.panes.values()) {
      if (row !== 'header' && column !== 'header') pane.repaint(part);
    }
  }

  destroy(): void {
    cancelAnimationFrame(this.frame);
    for (const { pane } of this.panes.values()) pane.destroy();
    this.panes.clear();
    this.el.remove();
  }
}

/** The cells that reach into a part of the sheet, also with a border alone. */
function rangeIn({ rows, cols }: CellSource, { left, top, width, height }: SheetPart): Rect {
  return {
    sr: rows.at(Math.max(top - BORDER, 0)).index,
    sc: cols.at(Math.max(left - BORDER, 0)).index,
    er: rows.at(top + height + BORDER).index,
    ec: cols.at(left + width + BORDER).index,
  };
}
