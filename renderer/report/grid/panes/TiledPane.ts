import './pane.css';
import { h } from '../../../widgets/base/h';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { Draw } from '../draw/Draw';
import { leaveCanvas, releaseCanvas, takeCanvas } from './spareCanvases';

/** In canvas pixels. */
export interface PixelBox {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** A part of the sheet, in sheet pixels. */
export type SheetPart = PixelBox;

/** Paints a part of the sheet onto a white canvas, whose corner is the part's. */
export type TilePainter = (draw: Draw, part: SheetPart) => void;

interface Tile {
  draw: Draw;
  column: number;
  row: number;
  /** What is there already, from the corner of the tile. */
  painted: PixelBox;
}

/** Canvas pixels of a tile: large enough that few cells are painted twice, small enough for one frame. */
const LARGEST = { width: 2048, height: 768 };
const LOW = 256;
/** Widths of tiles are multiples of it, so that these stay while their pane is made a little wider. */
const WIDTH_STEP = 256;
/** Positions on the page are exact only near the point that they count from. */
const REACH = 100_000;
const REST_MS = 1000;
/** A pane that stands between two pixels of the screen shows so many more on each side. */
const SPILL = 1;
/** Canvas pixels that a tile has in common with the next one. There the ground would shine through a seam. */
const OVERLAP = 1;

/**
 * A window on a part of the sheet. Its picture is made of tiles, which stay as they are while the sheet is scrolled: only
 * what comes in is painted. `prepare` paints it, also in several steps, and `show` moves the picture there at once.
 */
export class TiledPane {
  readonly el = h('div', `${REPORT_PREFIX}-pane`).el;
  private readonly mover = h('div', `${REPORT_PREFIX}-pane-content`).el;
  private readonly tiles = new Map<string, Tile>();
  /** Canvases for the next tiles. */
  private spare: Tile[] = [];
  private size = { width: 0, height: 0 };
  private tileSize = { width: 0, height: 0 };
  private ratio = 1;
  private pagePixels = 1;
  private origin = { x: 0, y: 0 };
  private position = { x: 0, y: 0 };
  private direction = 1;
  private rest: number | undefined;

  constructor(private readonly paint: TilePainter) {
    this.el.append(this.mover);
  }

  /**
   * Where the pane stands in the view. `ratio`: canvas pixels for each sheet pixel; `pagePixels`: page pixels for each
   * canvas pixel.
   */
  place({ left, top, width, height }: PixelBox, ratio: number, pagePixels: number): void {
    const tileSize = { width: this.tileWidth(width), height: tileHeight(height) };
    const isSame = tileSize.width === this.tileSize.width && tileSize.height === this.tileSize.height;
    if (!isSame || ratio !== this.ratio || pagePixels !== this.pagePixels) this.clear();
    Object.assign(this, { size: { width, height }, tileSize, ratio, pagePixels });
    const length = (pixels: number) => `${pixels * pagePixels}px`;
    Object.assign(this.el.style, {
      left: length(left),
      top: length(top),
      width: length(width),
      height: length(height),
    });
  }

  /** A pane that gets a little narrower keeps its tiles: a dragged edge would have all painted anew, back and forth. */
  private tileWidth(width: number): number {
    const least = tileWidth(width);
    const now = this.tileSize.width;
    return width >= WIDTH_STEP && now >= least && now <= least + WIDTH_STEP ? now : least;
  }

  /** Paints all that is in view anew. */
  render(x: number, y: number): void {
    this.spare.push(...this.tiles.values());
    this.tiles.clear();
    this.prepare(x, y);
    for (const tile of this.spare) hide(tile);
    this.show(x, y);
  }

  private get isEmpty(): boolean {
    return this.size.width <= 0 || this.size.height <= 0;
  }

  private tilesAt(x: number, y: number): { left: number; top: number; right: number; bottom: number } {
    const { size, tileSize } = this;
    return {
      left: Math.floor(x / tileSize.width),
      top: Math.floor(y / tileSize.height),
      right: Math.floor((x + size.width - 1) / tileSize.width),
      bottom: Math.floor((y + size.height - 1) / tileSize.height),
    };
  }

  /** The part of a tile that is in view when the sheet is scrolled to a place. */
  private partInView(row: number, column: number, x: number, y: number): PixelBox {
    const { size, tileSize } = this;
    const [tileX, tileY] = [column * tileSize.width, row * tileSize.height];
    const [left, top] = [Math.max(x - SPILL - tileX, 0), Math.max(y - SPILL - tileY, 0)];
    const width = Math.min(x + size.width + SPILL - tileX, tileSize.width) - left;
    return { left, top, width, height: Math.min(y + size.height + SPILL - tileY, tileSize.height) - top };
  }

  /** Paints what the place needs until the time is up. Answers whether all of it is there. */
  prepare(x: number, y: number, until = Number.POSITIVE_INFINITY): boolean {
    if (this.isEmpty) return true;
    const { left, top, right, bottom } = this.tilesAt(x, y);
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) {
        const tile = this.tiles.get(`${row},${column}`);
        const needed = this.partInView(row, column, x, y);
        if (tile && holds(tile.painted, needed)) continue;
        if (performance.now() > until) return false;
        // The rest of a new tile waits until there is time for it.
        if (tile) this.complete(tile);
        else this.addTile(row, column, needed);
      }
    }
    return true;
  }

  /** Moves the picture to a place that is prepared. */
  show(x: number, y: number): void {
    if (this.isEmpty) return;
    if (y !== this.position.y) this.direction = Math.sign(y - this.position.y);
    this.position = { x, y };
    const { left, top, right, bottom } = this.tilesAt(x, y);
    for (const [key, tile] of this.tiles) {
      const { row, column } = tile;
      if (column >= left && column <= right && row >= top - 1 && row <= bottom + 1) continue;
      this.tiles.delete(key);
      this.spare.push(tile);
      hide(tile);
    }
    if (Math.abs(x - this.origin.x) > REACH || Math.abs(y - this.origin.y) > REACH) {
      this.origin = { x, y };
      for (const tile of this.tiles.values()) this.placeTile(tile);
    }
    const [moveX, moveY] = [(this.origin.x - x) * this.pagePixels, (this.origin.y - y) * this.pagePixels];
    this.mover.style.transform = `translate(${moveX}px, ${moveY}px)`;
    this.rest ??= window.setTimeout(() => this.dropSpare(), REST_MS);
  }

  /** Paints one more tile of what is near; false when all is there. */
  prepareNext(): boolean {
    if (this.isEmpty) return false;
    const { left, top, right, bottom } = this.tilesAt(this.position.x, this.position.y);
    const [edge, next] = this.direction > 0 ? [bottom, bottom + 1] : [top, top - 1];
    for (const row of [edge, next]) {
      for (let column = left; column <= right && row >= 0; column++) {
        const tile = this.tiles.get(`${row},${column}`);
        if (tile && holds(tile.painted, this.wholeTile)) continue;
        if (tile) this.complete(tile);
        else this.addTile(row, column, this.wholeTile);
        return true;
      }
    }
    return false;
  }

  /** Paints a part of the sheet again, where it is painted already. */
  repaint(part: SheetPart): void {
    const { ratio, tileSize } = this;
    const [left, top] = [Math.floor(part.left * ratio), Math.floor(part.top * ratio)];
    const [right, bottom] = [Math.ceil((part.left + part.width) * ratio), Math.ceil((part.top + part.height) * ratio)];
    for (const tile of this.tiles.values()) {
      const [tileX, tileY] = [tile.column * tileSize.width, tile.row * tileSize.height];
      const { painted } = tile;
      const [x, y] = [Math.max(left - tileX, painted.left), Math.max(top - tileY, painted.top)];
      const width = Math.min(right - tileX, painted.left + painted.width) - x;
      const height = Math.min(bottom - tileY, painted.top + painted.height) - y;
      this.fill(tile, { left: x, top: y, width, height });
    }
  }

  /** Nothing of its picture holds any more. */
  clear(): void {
    window.clearTimeout(this.rest);
    this.rest = undefined;
    for (const { draw } of [...this.spare.splice(0), ...this.tiles.values()]) leaveCanvas(draw.el);
    this.tiles.clear();
  }

  destroy(): void {
    this.clear();
    this.el.remove();
  }

  private get wholeTile(): PixelBox {
    return { left: 0, top: 0, ...this.tileSize };
  }

  private addTile(row: number, column: number, part: PixelBox): void {
    const tile = this.spare.pop() ?? this.createTile();
    Object.assign(tile, { row, column, painted: part });
    this.tiles.set(`${row},${column}`, tile);
    tile.draw.el.style.display = '';
    this.placeTile(tile);
    this.fill(tile, part);
  }

  /** Paints what a tile lacks around its painted part. */
  private complete(tile: Tile): void {
    const { width, height } = this.tileSize;
    const { left, top, width: across, height: down } = tile.painted;
    const [right, bottom] = [left + across, top + down];
    this.fill(tile, { left: 0, top: 0, width, height: top });
    this.fill(tile, { left: 0, top: bottom, width, height: height - bottom });
    this.fill(tile, { left: 0, top, width: left, height: down });
    this.fill(tile, { left: right, top, width: width - right, height: down });
    tile.painted = this.wholeTile;
  }

  private createTile(): Tile {
    const [width, height] = [this.tileSize.width + OVERLAP, this.tileSize.height + OVERLAP];
    const el = takeCanvas(width, height);
    const draw = new Draw(el, width / this.ratio, height / this.ratio, false, undefined, this.ratio);
    el.style.width = `${width * this.pagePixels}px`;
    el.style.height = `${height * this.pagePixels}px`;
    this.mover.append(el);
    return { draw, row: 0, column: 0, painted: this.wholeTile };
  }

  private placeTile({ draw, row, column }: Tile): void {
    const x = (column * this.tileSize.width - this.origin.x) * this.pagePixels;
    const y = (row * this.tileSize.height - this.origin.y) * this.pagePixels;
    draw.el.style.transform = `translate(${x}px, ${y}px)`;
  }

  private fill({ draw, row, column }: Tile, part: PixelBox): void {
    if (part.width <= 0 || part.height <= 0) return;
    const { ratio, tileSize } = this;
    const { left, top } = part;
    const width = part.width + (left + part.width === tileSize.width ? OVERLAP : 0);
    const height = part.height + (top + part.height === tileSize.height ? OVERLAP : 0);
    const { ctx } = draw;
    ctx.save();
    ctx.beginPath();
    ctx.rect(left, top, width, height);
    ctx.clip();
    ctx.fillStyle = '#ffffff';
    ctx.fillRect(left, top, width, height);
    ctx.translate(left, top);
    this.paint(draw, {
      left: (column * tileSize.width + left) / ratio,
      top: (row * tileSize.height + top) / ratio,
      width: width / ratio,
      height: height / ratio,
    });
    ctx.restore();
  }

  /** While the sheet is moved, canvases wait for the next tiles; at rest they would only take memory. */
  private dropSpare(): void {
    this.rest = undefined;
    for (const { draw } of this.spare.splice(0)) releaseCanvas(draw.el);
  }
}

const tileWidth = (width: number): number =>
  width < WIDTH_STEP ? width : Math.min(Math.ceil(width / WIDTH_STEP) * WIDTH_STEP, LARGEST.width);

/** A pane that shows many rows has at least two tiles, so that one can stay when rows come in. */
const tileHeight = (height: number): number =>
  height < LOW ? height : Math.min(Math.ceil(height / 2), LARGEST.height);

const holds = (outer: PixelBox, inner: PixelBox): boolean =>
  inner.left >= outer.left &&
  inner.top >= outer.top &&
  inner.left + inner.width <= outer.left + outer.width &&
  inner.top + inner.height <= outer.top + outer.height;

/** A spare canvas must not cover others with its old picture. */
const hide = ({ draw }: Tile): void => {
  draw.el.style.display = 'none';
};
