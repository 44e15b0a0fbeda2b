import type { BorderSide, Rect } from '../../../contracts/sheet';
import type { CellPicture, CellSource } from '../contracts';
import type { Draw } from '../draw/Draw';
import { DrawBox } from '../draw/DrawBox';
import { textWidth } from '../draw/fonts';
import { fillLine, lineWidth } from '../draw/lines';
import { beginningOf, misleads } from '../draw/wrap';

export const CELL_PADDING = 5;

/** Edges without a border: most show a grid line, but not around a filled cell nor inside a merged one. */
const GRID = 0;
const BARE = 1;

/** Every kind of border that was ever seen has a number, from 2 on. */
const sides: BorderSide[] = [
  ['none', ''],
  ['none', ''],
];
const sideNumbers = new Map<string, number>();
const knownSides = new WeakMap<BorderSide, number>();

function numberOf(side: BorderSide): number {
  let number = knownSides.get(side);
  if (number === undefined) {
    const key = side.join(' ');
    number = side[0] === 'none' || !side[0] ? GRID : (sideNumbers.get(key) ?? sides.length);
    if (number === sides.length) {
      sides.push([side[0], side[1]]);
      sideNumbers.set(key, number);
    }
    knownSides.set(side, number);
  }
  return number;
}

/** The lines of one direction that have a size, and where they begin and end on the canvas. */
interface Lines {
  index: number[];
  edges: number[];
}

function linesIn(axis: CellSource['rows'], first: number, last: number, ratio: number, origin: number): Lines {
  const index: number[] = [];
  const edges = [Math.round(axis.start(first) * ratio) - origin];
  for (let line = first; line <= last; line++) {
    if (axis.size(line) <= 0) continue;
    index.push(line);
    edges.push(Math.round(axis.start(line + 1) * ratio) - origin);
  }
  return { index, edges };
}

/** The place of the first line that is not before `line`. */
function placeOf({ index }: Lines, line: number): number {
  const place = index.findIndex((known) => known >= line);
  return place < 0 ? index.length : place;
}

/** A cell that is to be painted, on the canvas. */
interface Painted {
  picture: CellPicture;
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/**
 * The edges of the cells in a range, as numbers of borders: those above each cell and below the last ones, and those to
 * the left of each and to the right of the last ones.
 */
class Edges {
  readonly level: Uint16Array;
  readonly upright: Uint16Array;

  constructor(
    readonly rows: readonly number[],
    readonly cols: readonly number[],
    readonly height = rows.length - 1,
    readonly width = cols.length - 1,
  ) {
    this.level = new Uint16Array((height + 1) * width);
    this.upright = new Uint16Array(height * (width + 1));
  }

  private set(edges: Uint16Array, place: number, number: number): void {
    const present = edges[place]!;
    if (number === BARE ? present === GRID : present <= BARE || isAsWide(number, present)) edges[place] = number;
  }

  private above(row: number, left: number, right: number, number: number): void {
    for (let column = left; column < right; column++) this.set(this.level, row * this.width + column, number);
  }

  private before(column: number, top: number, bottom: number, number: number): void {
    for (let row = top; row < bottom; row++) this.set(this.upright, row * (this.width + 1) + column, number);
  }

  /** Takes note of a cell that fills these places. Of a merged one perhaps only a part is in the range. */
  add({ picture, ...box }: Painted, top: number, left: number, bottom: number, right: number): void {
    const { borders, fill } = picture;
    if (!borders && !fill) return;
    const bare = fill ? BARE : GRID;
    const upper = (borders?.top && box.top === this.rows[top] && numberOf(borders.top)) || bare;
    const lower = (borders?.bottom && box.bottom === this.rows[bottom] && numberOf(borders.bottom)) || bare;
    const before = (borders?.left && box.left === this.cols[left] && numberOf(borders.left)) || bare;
    const behind = (borders?.right && box.right === this.cols[right] && numberOf(borders.right)) || bare;
    if (upper) this.above(top, left, right, upper);
    if (lower) this.above(bottom, left, right, lower);
    if (before) this.before(left, top, bottom, before);
    if (behind) this.before(right, top, bottom, behind);
  }

  /** Merged cells have no lines between them. */
  clear(top: number, left: number, bottom: number, right: number): void {
    for (let row = top + 1; row < bottom; row++) this.above(row, left, right, BARE);
    for (let column = left + 1; column < right; column++) this.before(column, top, bottom, BARE);
  }
}

/**
 * Paints a range of cells. `at` is the place of the sheet that lies on the corner of the canvas: the corner of the range
 * when nothing else is said. Of merged cells that are `isApart` somebody else paints the text. Each cell is asked for once; those that are plain are sorted, so that the canvas changes its
 * colours and fonts a few times instead of a thousand. The promises are pictures that are still on their way.
 */
export function paintRange(
  draw: Draw,
  source: CellSource,
  range: Rect,
  at = { left: source.cols.start(range.sc), top: source.rows.start(range.sr) },
  isApart?: (merge: Rect, picture: CellPicture) => boolean,
): Promise<void>[] {
  const { ctx, ratio } = draw;
  const [originX, originY] = [Math.round(at.left * ratio), Math.round(at.top * ratio)];
  const rows = linesIn(source.rows, range.sr, range.er, ratio, originY);
  const cols = linesIn(source.cols, range.sc, range.ec, ratio, originX);
  const edges = new Edges(rows.edges, cols.edges);
  const { height, width } = edges;
  const fills = new Map<string, number[]>();
  const texts = new Map<string, Painted[]>();
  const painters: (() => void | Promise<void>)[] = [];
  const covered = new Uint8Array(height * width);

  const paintLater = ({ paint }: CellPicture, { sr, sc, er, ec }: Rect) => {
    const [left, top] = [source.cols.start(sc), source.rows.start(sr)];
    const [right, bottom] = [source.cols.start(ec + 1), source.rows.start(er + 1)];
    const box = new DrawBox(left - at.left, top - at.top, right - left, bottom - top, source.padding ?? CELL_PADDING);
    painters.push(() => paint!(draw, Object.assign(box, { ri: sr, ci: sc })));
  };
  const sortIn = (cell: Painted) => {
    const { fill, text, paint, font = '' } = cell.picture;
    if (fill) addFill(fills, fill, cell);
    if (paint || !text) return;
    const known = texts.get(font);
    if (known) known.push(cell);
    else texts.set(font, [cell]);
  };

  for (const merge of source.merges(range)) {
    const { sr, sc, er, ec } = merge;
    const [top, left, bottom, right] = [
      placeOf(rows, sr),
      placeOf(cols, sc),
      placeOf(rows, er + 1),
      placeOf(cols, ec + 1),
    ];
    if (top === bottom || left === right) continue;
    for (let row = top; row < bottom; row++) covered.fill(1, row * width + left, row * width + right);
    edges.clear(top, left, bottom, right);
    const whole = source.picture(sr, sc);
    if (!whole) continue;
    const picture = isApart?.(merge, whole) ? { ...whole, text: undefined, paint: undefined } : whole;
    const cell = {
      picture,
      left: Math.round(source.cols.start(sc) * ratio) - originX,
      top: Math.round(source.rows.start(sr) * ratio) - originY,
      right: Math.round(source.cols.start(ec + 1) * ratio) - originX,
      bottom: Math.round(source.rows.start(er + 1) * ratio) - originY,
    };
    edges.add(cell, top, left, bottom, right);
    sortIn(cell);
    if (picture.paint) paintLater(picture, merge);
  }

  for (let row = 0; row < height; row++) {
    const ri = rows.index[row]!;
    for (let column = 0; column < width; column++) {
      if (covered[row * width + column]) continue;
      const ci = cols.index[column]!;
      const picture = source.picture(ri, ci);
      if (!picture) continue;
      const cell = {
        picture,
        left: cols.edges[column]!,
        top: rows.edges[row]!,
        right: cols.edges[column + 1]!,
        bottom: rows.edges[row + 1]!,
      };
      edges.add(cell, row, column, row + 1, column + 1);
      sortIn(cell);
      if (picture.paint) paintLater(picture, { sr: ri, sc: ci, er: ri, ec: ci });
    }
  }

  for (const [color, rects] of fills) {
    ctx.fillStyle = color;
    for (let place = 0; place < rects.length; place += 4) {
      const [left, top, right, bottom] = [rects[place]!, rects[place + 1]!, rects[place + 2]!, rects[place + 3]!];
      ctx.fillRect(left, top, right - left, bottom - top);
    }
  }
  const lines = joinEdges(edges);
  const grid = lines.get(GRID);
  if (source.grid && grid) strokeAll(ctx, ['thin', source.grid], grid, Math.min(ratio, 1));
  const loading = painters.flatMap((paint) => paint() ?? []);
  writeTexts(draw, texts, (source.padding ?? CELL_PADDING) * ratio);
  for (const [number, ends] of lines) if (number > BARE) strokeAll(ctx, sides[number]!, ends, ratio);
  return loading;
}

/** Of two borders on one edge the wider one shows, otherwise the later one. */
const isAsWide = (number: number, other: number) => lineWidth(sides[number]![0], 1) >= lineWidth(sides[other]![0], 1);

/** Neighbours in a row become one rectangle. */
function addFill(fills: Map<string, number[]>, color: string, { left, top, right, bottom }: Painted): void {
  const rects = fills.get(color);
  if (!rects) {
    fills.set(color, [left, top, right, bottom]);
    return;
  }
  const last = rects.length - 4;
  if (rects[last + 2] === left && rects[last + 1] === top && rects[last + 3] === bottom) rects[last + 2] = right;
  else rects.push(left, top, right, bottom);
}

/** Neighbouring edges of one kind as one line, by the number of their border: x, y, end x, end y. */
function joinEdges({ level, upright, rows, cols, height, width }: Edges): Map<number, number[]> {
  const lines = new Map<number, number[]>();
  const add = (number: number, x: number, y: number, endX: number, endY: number) => {
    const known = lines.get(number);
    if (known) known.push(x, y, endX, endY);
    else lines.set(number, [x, y, endX, endY]);
  };
  for (let row = 0; row <= height; row++) {
    for (let column = 0, first = 0; column < width; column++) {
      const number = level[row * width + column]!;
      if (column + 1 < width && level[row * width + column + 1] === number) continue;
      if (number !== BARE) add(number, cols[first]!, rows[row]!, cols[column + 1]!, rows[row]!);
      first = column + 1;
    }
  }
  for (let column = 0; column <= width; column++) {
    for (let row = 0, first = 0; row < height; row++) {
      const number = upright[row * (width + 1) + column]!;
      if (row + 1 < height && upright[(row + 1) * (width + 1) + column] === number) continue;
      if (number !== BARE) add(number, cols[column]!, rows[first]!, cols[column]!, rows[row + 1]!);
      first = row + 1;
    }
  }
  return lines;
}

function strokeAll(ctx: CanvasRenderingContext2D, [style, color]: BorderSide, ends: number[], ratio: number): void {
  ctx.fillStyle = '#000000';
  // One that the canvas can't read leaves it black.
  ctx.fillStyle = color;
  for (let at = 0; at < ends.length; at += 4) {
    fillLine(ctx, style, ratio, [ends[at]!, ends[at + 1]!, ends[at + 2]!, ends[at + 3]!]);
  }
}

const scaledFonts = new Map<string, string>();

function scaled(font: string, ratio: number): string {
  const key = `${ratio} ${font}`;
  let known = scaledFonts.get(key);
  if (known === undefined) {
    if (scaledFonts.size > 1000) scaledFonts.clear();
    known = font.replace(/([\d.]+)px/, (_, size: string) => `${Number(size) * ratio}px`);
    scaledFonts.set(key, known);
  }
  return known;
}

/** Only a text that is wider or higher than its cell is cut off at the cell's edges, which costs more than the text. */
export function writeTexts({ ctx, ratio }: Draw, texts: Map<string, Painted[]>, padding: number): void {
  for (const [font, boxes] of texts) {
    ctx.font = scaled(font, ratio);
    const size = Number(/([\d.]+)px/.exec(font)?.[1]) * ratio;
    for (const { picture, left, top, right, bottom } of boxes) {
      const { align = 'left', valign = 'middle', color = '#000000', underline, strike } = picture;
      let { text = '' } = picture;
      let width = textWidth(font, text) * ratio;
      const x = align === 'left' ? left + padding : align === 'right' ? right - padding : (left + right) / 2;
      const y = valign === 'top' ? top + padding : valign === 'bottom' ? bottom - padding : (top + bottom) / 2;
      ctx.fillStyle = color;
      ctx.textAlign = align;
      ctx.textBaseline = valign;
      const isCut = width > right - left - padding || size * 1.2 > bottom - top;
      if (width > right - left - padding && misleads(text, align)) {
        text = beginningOf(text, font, (right - left - 2 * padding) / ratio);
        width = textWidth(font, text) * ratio;
      }
      if (isCut) {
        ctx.save();
        ctx.beginPath();
        ctx.rect(left + 1, top + 1, right - left - 2, bottom - top - 2);
        ctx.clip();
      }
      ctx.fillText(text, x, y);
      if (underline || strike) {
        const start = align === 'left' ? x : align === 'right' ? x - width : x - width / 2;
        const thickness = lineWidth('thin', ratio);
        const middle = valign === 'middle' ? y : valign === 'top' ? y + size / 2 : y - size / 2;
        if (strike) ctx.fillRect(start, Math.round(middle), width, thickness);
        if (underline) ctx.fillRect(start, Math.round(middle + size / 2), width, thickness);
      }
      if (isCut) ctx.restore();
    }
  }
}
