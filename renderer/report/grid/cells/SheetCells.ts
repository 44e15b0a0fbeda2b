import type { CellStyle, Rect, SheetCell } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import type { CodeKind } from '../../../platform/codes';
import type { Axis, CellPicture, CellSource } from '../contracts';
import { getRenderLinkStyle } from '../designer/links';
import { type Draw, isWrapped } from '../draw/Draw';
import type { DrawBox } from '../draw/DrawBox';
import { cssFont, inPixels } from '../draw/fonts';
import { type HtmlLook, htmlKey, htmlPicture, isHtml } from '../draw/html';
import { GRID_COLOR } from '../draw/lines';
import type { DataProxy } from '../model/DataProxy';
import { badgeBox } from './badge';
import { shownText } from './cellText';
import { type CellElement, codeAddress, elementOf } from './elements';
import type { LatePicture, LatePictures } from './LatePictures';
import { loadPicture } from './loadPicture';
import { boxAround, type OverPicture, paintOverCell, picturesIn, picturesOf } from './overPictures';
import type { TemplateValues } from './templates';

interface SheetCellsOptions {
  pictures: LatePictures;
  /** Page numbers and parameters of the report, for texts that name them. */
  templates(): TemplateValues;
  /** Whether the icons of a header cell show. */
  showsIcons?(ri: number, ci: number): boolean;
  /** Only what a printer can have: no marks, and no pictures that can't be read again. */
  isPaper?: boolean;
  /** Puts another record in place of a cell's own: one that shows something else on each page. */
  cellOf?(cell: SheetCell, ri: number, ci: number): SheetCell;
}

/** What was worked out for a cell. Its record never changes, so it holds until another one takes its place. */
interface Drawn {
  ri: number;
  ci: number;
  style: CellStyle | undefined;
  picture: CellPicture;
  /** Of texts that change with other cells, parameters or the page. */
  stamp: unknown;
}

/** Draws inside a cell, beside as many header icons. The promise: a picture is still on its way. */
type Content = (draw: Draw, box: DrawBox, icons: number) => Promise<void> | void;

const CONTROL = 10;
const FIT = 4;
const INDENT = '  ';
/** No cell has room for more letters. */
const LONGEST = 10_000;
const ICON_SIZE = 12;
const MARK_COLOR = '#1677ff';
const ICON_COLOR = '#666666';
/** Quiet, as most cells of a template may be locked, and to be seen on any ground that an author chooses. */
const LOCKED_COLOR = 'rgba(128, 136, 150, .6)';
const PLACEHOLDER_COLOR = '#bfbfbf';

/** The cells of a sheet as panes and paper paint them. */
export class SheetCells implements CellSource {
  readonly rows: Axis;
  readonly cols: Axis;
  private readonly drawn = new WeakMap<SheetCell, Drawn>();
  private stamp: unknown = {};

  constructor(
    readonly data: DataProxy,
    private readonly options: SheetCellsOptions,
  ) {
    this.rows = data.rows.axis;
    this.cols = data.cols.axis;
  }

  /** Formulas, parameters or page numbers may have changed since the last picture. */
  refresh(): void {
    this.stamp = {};
  }

  get freeze(): [rows: number, columns: number] {
    return this.data.frozen;
  }

  get grid(): string | undefined {
    return this.data.settings.showGrid ? GRID_COLOR : undefined;
  }

  get padding(): number {
    return this.data.settings.cellPadding;
  }

  merges(range: Rect): Rect[] {
    return this.data.merges.query(range);
  }

  picture(row: number, column: number): CellPicture | null {
    const { data } = this;
    const ri = data.sortedRowMap.get(row) ?? row;
    const stored = data.getCell(ri, column);
    if (!stored) return null;
    const cell = this.options.cellOf?.(stored, ri, column) ?? stored;
    const style = data.styles[cell.styleRef ?? -1];
    const known = this.drawn.get(cell);
    const isCurrent = known && known.ri === ri && known.ci === column && known.style === style;
    if (isCurrent && (known.stamp === undefined || known.stamp === this.stamp)) return known.picture;
    const drawn = this.draw(cell, ri, column, style);
    this.drawn.set(cell, { ri, ci: column, style, ...drawn });
    return drawn.picture;
  }

  /**
   * The pictures that authors have laid over cells. On paper the rows around a cell may be others than on the sheet: there
   * a picture is whole where its own row stands.
   */
  paintOver(
    draw: Draw,
    range: Rect,
    at = { left: this.cols.start(range.sc), top: this.rows.start(range.sr) },
  ): Promise<void>[] {
    const { data, rows, cols } = this;
    const { isPaper } = this.options;
    const found = picturesIn(picturesOf(data), range, isPaper ? undefined : rows);
    if (found.length === 0) return [];
    const { ctx, ratio } = draw;
    const clip = (left: number, top: number, right: number, bottom: number) => {
      ctx.beginPath();
      ctx.rect(left, top, right - left, bottom - top);
      ctx.clip();
    };
    ctx.save();
    ctx.scale(ratio, ratio);
    ctx.translate(-at.left, -at.top);
    // Behind the last column there is room.
    const right = range.ec < cols.count - 1 ? cols.start(range.ec + 1) : at.left + draw.drawW;
    clip(cols.start(range.sc), at.top - draw.drawH, right, at.top + draw.drawH);
    const loading = found.flatMap(({ row, col, picture }) => {
      const late = this.overPicture(row, col, picture);
      if (!late) return [];
      if (late instanceof Promise) return late;
      const { left, top, width, height } = data.cellRect(row, col);
      ctx.save();
      ctx.translate(left, top);
      if (picture.isInCell) clip(0, 0, width, height);
      paintOverCell(ctx, late, picture);
      ctx.restore();
      return [];
    });
    ctx.restore();
    return loading;
  }

  /** The picture, or the promise of it; nothing for one that can't be shown. */
  private overPicture(row: number, col: number, picture: OverPicture): LatePicture | Promise<void> | undefined {
    const { data, rows, cols } = this;
    const { pictures, isPaper } = this.options;
    const { url } = picture;
    const box = boxAround(picture);
    const [left, top] = [cols.start(col) + box.left, rows.start(row) + box.top];
    const last = { row: rows.at(top + box.height).index, col: cols.at(left + box.width).index };
    const load = () => loadPicture(url, data.settings.serverAddress);
    const entry = pictures.get(`over ${url}`, load, row, col);
    // All cells under it are painted again when it has come.
    if (!entry.picture) {
      for (let ri = rows.at(Math.max(top, 0)).index; ri <= last.row; ri++) {
        for (let ci = cols.at(Math.max(left, 0)).index; ci <= last.col; ci++) pictures.get(`over ${url}`, load, ri, ci);
      }
      return entry.isBroken ? undefined : entry.loading;
    }
    return isPaper && entry.picture.isForeign ? undefined : entry.picture;
  }

  private draw(cell: SheetCell, ri: number, ci: number, stored: CellStyle = {}): Omit<Drawn, 'ri' | 'ci' | 'style'> {
    const style = cell.links?.length ? { ...stored, ...getRenderLinkStyle(cell, stored) } : stored;
    const { text, value, isLive } = shownText(this.data, cell, ri, ci, style.format, this.options.templates);
    const picture: CellPicture = {
      ...lookOf(style),
      text: (INDENT.repeat(style.indent ?? 0) + text).slice(0, LONGEST),
    };
    if (text === '' && cell.placeholder && !this.options.isPaper)
      Object.assign(picture, { text: cell.placeholder, color: PLACEHOLDER_COLOR });
    const stamp = isLive ? this.stamp : undefined;

    const content = this.contentOf(cell, ri, ci, { style, text, picture });
    const marks = this.marksOf(cell, ri, ci);
    if (!content && !marks && !cell.processBarWarn && !cell.bar && !cell.icon?.length) return { picture, stamp };
    const drawText: Content = (draw, box, icons) => {
      draw.text(
        picture.text,
        box,
        { ...style, font: inPixels(style.font), color: picture.color },
        false,
        0,
        null,
        false,
        icons,
      );
    };
    const paint = (draw: Draw, box: DrawBox) => {
      const { icon } = cell;
      const showsIcons = !this.options.isPaper && Boolean(icon?.length && this.options.showsIcons?.(ri, ci));
      Object.assign(box, { bgcolor: style.bgcolor, color: style.color });
      const drawContent = () => (content ?? drawText)(draw, box, showsIcons ? icon!.length : 0);
      const loading = draw.rect(box, drawContent, cell, value, showsIcons);
      marks?.(draw, box);
      return loading;
    };
    const isText = !elementOf(cell) && !cell.slash && Number(cell.type) !== CONTROL && !isHtml(text);
    return { picture: { ...picture, paint, isText }, stamp };
  }

  /** What is inside a cell that isn't simply one line of text. */
  private contentOf(
    cell: SheetCell,
    ri: number,
    ci: number,
    { style, text, picture }: { style: CellStyle; text: string; picture: CellPicture },
  ): Content | undefined {
    if (Number(cell.type) === CONTROL) {
      return (draw, box) => {
        if (Number(cell.controlType) === 1) draw.checkbox(box, Boolean(cell.isChecked));
        if (Number(cell.controlType) === 2) draw.buttonControl(box, cell.btnStyle, cell.btnText ?? '');
      };
    }
    const element = elementOf(cell);
    if (element && text) return (draw, box) => this.drawPicture(draw, box, element, text, cell);
    const wrapType = style.wrapType ?? cell.wrapType;
    if (isHtml(text)) {
      return (draw, box) => this.drawHtml(draw, box, text, { width: box.innerWidth(), style, wrapType });
    }
    const wraps = Boolean(style.textwrap) || isWrapped(wrapType);
    const slash = cell.slash?.isShow || cell.slash?.text ? cell.slash : undefined;
    const treeIcon = cell.tree && this.data.treeIcon(ri, ci);
    const ownIcon = typeof cell.customIcon === 'string' ? cell.customIcon : undefined;
    const { badge } = cell;
    if (!wraps && !slash && !treeIcon && !ownIcon && !badge && !picture.text!.includes('\n')) return undefined;
    return (draw, box, icons) => {
      const look = { ...style, font: inPixels(style.font), color: picture.color };
      const middle = box.y + box.height / 2;
      const iconColor = style.color || ICON_COLOR;
      const place = badge ? badgeBox(box, picture.text!, style, icons) : undefined;
      draw.text(picture.text, box, look, wraps, wrapType, slash, Boolean(treeIcon || place), icons);
      if (treeIcon) {
        const own = this.data.isUnfolded(ri, ci) ? cell.tree!.foldColor : cell.tree!.unfoldColor;
        draw.glyph(treeIcon, box.x + box.padding + ICON_SIZE / 2, middle, ICON_SIZE, own || iconColor);
      }
      if (ownIcon) draw.glyph(ownIcon, box.x + box.width - ICON_SIZE, middle, ICON_SIZE, iconColor);
      return badge && place ? this.drawBadge(draw, box, badge, place) : undefined;
    };
  }

  /** What only an author sees, and texts that a validation refuses. */
  private marksOf(cell: SheetCell, ri: number, ci: number): ((draw: Draw, box: DrawBox) => void) | undefined {
    const { data } = this;
    const { renderArrow, mode } = data.settings;
    if (!renderArrow || this.options.isPaper || mode === 'read' || mode === 'print') return undefined;
    const isInvalid = data.isInvalid(ri, ci);
    const isLocked = mode !== 'edit' && cell.editable === false;
    const expansion = mode === 'edit' ? 'none' : expansionOf(cell);
    if (!isInvalid && !isLocked && expansion === 'none') return undefined;
    return (draw, box) => {
      if (isInvalid) draw.error(box);
      else if (isLocked) draw.frozen(box, LOCKED_COLOR);
      if (expansion !== 'right' && expansion !== 'none') drawExpansion(draw, box, 0, 1);
      if (expansion !== 'down' && expansion !== 'none') drawExpansion(draw, box, 1, 0);
    };
  }

  private drawHtml(draw: Draw, box: DrawBox, text: string, look: HtmlLook): Promise<void> | undefined {
    const entry = this.options.pictures.get(htmlKey(text, look), () => htmlPicture(text, look), box.ri, box.ci);
    if (entry.picture) draw.drawHtml(entry.picture.image, entry.picture, box, look.wrapType, look.style);
    return entry.picture || entry.isBroken ? undefined : entry.loading;
  }

  private drawBadge(draw: Draw, { ri, ci }: DrawBox, address: string, place: DrawBox): Promise<void> | undefined {
    const { pictures, isPaper } = this.options;
    const load = () => loadPicture(address, this.data.settings.serverAddress);
    const { picture, isBroken, loading } = pictures.get(`image ${address}`, load, ri, ci);
    if (!picture) return isBroken ? undefined : loading;
    if (!(isPaper && picture.isForeign)) draw.picture(place, picture.image, FIT);
    return undefined;
  }

  private drawPicture(
    draw: Draw,
    box: DrawBox,
    element: CellElement,
    text: string,
    cell: SheetCell,
  ): Promise<void> | undefined {
    const { pictures, isPaper } = this.options;
    const load =
      element === 'image'
        ? () => loadPicture(text, this.data.settings.serverAddress)
        : () => codePicture(element, text);
    const entry = pictures.get(`${element} ${text}`, load, box.ri, box.ci);
    if (!entry.picture && !entry.isBroken) return entry.loading;
    if (isPaper && entry.picture?.isForeign) return undefined;
    const display: Id | undefined = element === 'image' ? cell.scaleType : FIT;
    draw.drawImageCell(box, entry.picture?.image, text, display);
    return undefined;
  }
}

async function codePicture(kind: CodeKind, text: string): Promise<LatePicture> {
  const image = new Image();
  image.src = await codeAddress(kind, text);
  await image.decode();
  return { image, width: image.naturalWidth, height: image.naturalHeight };
}

/** A canvas ignores a colour that it can't read, and goes on with the one before. */
const readable = (color: string | undefined) => (color && CSS.supports('color', color) ? color : undefined);

type Look = Omit<CellPicture, 'text' | 'paint'>;
const looks = new WeakMap<CellStyle, Look>();

/** Thousands of cells share a style. */
function lookOf(style: CellStyle): Look {
  let look = looks.get(style);
  if (!look) {
    const { bgcolor, border, font, color, align, valign, underline, strike } = style;
    look = {
      fill: readable(bgcolor),
      borders: border,
      font: cssFont(inPixels(font)),
      color: readable(color),
      align,
      valign,
      underline,
      strike,
    };
    looks.set(style, look);
  }
  return look;
}

function expansionOf({ expandDown, expandRight, expansion }: SheetCell): string {
  if (expandDown === undefined && expandRight === undefined) return expansion ?? 'none';
  if (expandDown && expandRight) return 'both';
  return expandDown ? 'down' : expandRight ? 'right' : 'none';
}

/** A small arrow at the top left, in the direction in which the cell will grow. */
function drawExpansion(draw: Draw, { x, y }: DrawBox, right: number, down: number): void {
  const [fromX, fromY] = [x + 3, y + 3].map((value) => draw.npx(value)) as [number, number];
  const length = draw.npx(8);
  draw.drawArrow(draw.ctx, fromX, fromY, fromX + right * length, fromY + down * length, 30, 6, draw.ratio, MARK_COLOR);
}
