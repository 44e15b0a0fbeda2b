import type { BorderSide, CellStyle, SheetCell } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import { type DrawBox, ICON_SLOT, type Point } from './DrawBox';
import { type CellFont, cssFont, DEFAULT_SIZE, geometric, textWidth } from './fonts';
import { GLYPHS, glyphOf, shapeOf } from './icons';
import { fillLine, lineWidth } from './lines';
import { drawPart, placePicture } from './pictures';
import { progressOf } from './progress';
import { type DiagonalHeader, layOutSlash, type SlashText } from './slash';
import { beginningOf, linesOf, misleads } from './wrap';

/** How a cell's text looks. */
export type TextStyle = Pick<CellStyle, 'align' | 'valign' | 'font' | 'color' | 'strike' | 'underline'>;
type HeaderIcon = NonNullable<SheetCell['icon']>[number];

/** Where a header icon was drawn, from the top left of its cell: clicks look it up. */
export interface IconPlace {
  event: string;
  x: number;
  y: number;
  size: number;
}

const SHRINK = 3;
const WRAP = 2;
/** How high a line of a font stands, for its size. */
const LINE = 1.45;
const HEADER_ICON = 12;
const BUTTON = { bgcolor: '#409eff', fontSize: 12, color: '#000000' };
export const CHECKED_COLOR = '#409eff';
const UNCHECKED_COLOR = '#dcdfe6';
/** Room that a bar leaves on each side. */
const BAR_MARGIN = 3;
const BAR_COLOR = '#63c384';

/** The same colour, but that nobody sees it. A canvas gives back "#rrggbb", or "rgba(…)" for one that is seen through. */
const withoutColour = (color: string) => (color.startsWith('#') ? `${color}00` : color.replace(/[\d.]+\)$/, '0)'));

/** Canvas pixels for one pixel of the page. */
export const dpr = (): number => globalThis.devicePixelRatio || 1;

/** The painter of sheets. It takes sheet pixels, and puts lines and edges on whole pixels of its canvas. */
export class Draw {
  readonly ctx: CanvasRenderingContext2D;
  /** In pixels of the page. */
  drawW = 0;
  drawH = 0;

  /**
   * `isScale`: the canvas is scaled once and for all, and all operations take its plain pixels. `ratio`: canvas pixels
   * for each sheet pixel; an enlarged sheet and paper have more than the page.
   */
  constructor(
    readonly el: HTMLCanvasElement,
    width: number,
    height: number,
    isScale = false,
    readonly sheetType?: string,
    public ratio = dpr(),
  ) {
    this.ctx = el.getContext('2d')!;
    this.resize(width, height);
    if (isScale) {
      this.ctx.scale(ratio, ratio);
      this.ratio = 1;
    }
  }

  resize(width: number, height: number): void {
    this.drawW = width;
    this.drawH = height;
    this.el.width = Math.round(width * this.ratio);
    this.el.height = Math.round(height * this.ratio);
    geometric(this.ctx);
  }

  /** A length or position on the canvas. */
  npx(value: number): number {
    return value * this.ratio;
  }

  /** The same for edges, which are sharp only on whole pixels. */
  npxLine(value: number): number {
    return Math.round(value * this.ratio);
  }

  attr(options: Partial<CanvasRenderingContext2D>): this {
    Object.assign(this.ctx, options);
    return this;
  }

  save(): this {
    this.ctx.save();
    return this;
  }

  restore(): this {
    this.ctx.restore();
    return this;
  }

  translate(x: number, y: number): this {
    this.ctx.translate(this.npxLine(x), this.npxLine(y));
    return this;
  }

  scale(x: number, y: number): this {
    this.ctx.scale(x, y);
    return this;
  }

  fillRect(x: number, y: number, width: number, height: number): this {
    const [left, top] = [this.npxLine(x), this.npxLine(y)];
    this.ctx.fillRect(left, top, this.npxLine(x + width) - left, this.npxLine(y + height) - top);
    return this;
  }

  fillText(text: string, x: number, y: number): this {
    this.ctx.fillText(text, this.npx(x), this.npx(y));
    return this;
  }

  line(...points: Point[]): this {
    const { ctx } = this;
    ctx.beginPath();
    for (const [x, y] of points) ctx.lineTo(this.npx(x), this.npx(y));
    ctx.stroke();
    return this;
  }

  /** Runs a step whose settings of the canvas end with it. */
  private isolated<Result>(step: () => Result): Result {
    this.ctx.save();
    try {
      return step();
    } finally {
      this.ctx.restore();
    }
  }

  // ---- text

  private lines(text: unknown, width: number, font: CellFont | undefined, textWrap: boolean, wrapType?: Id): string[] {
    const isBroken = textWrap && Number(wrapType) !== SHRINK;
    return linesOf(String(text ?? ''), cssFont(font), isBroken ? width : undefined);
  }

  /** The height that a text needs in a cell of this width. */
  getTextHeight(text: unknown, box: DrawBox, { font }: TextStyle, textWrap = true, wrapType?: Id): number {
    return this.lines(text, box.innerShowWidth(), font, textWrap, wrapType).length * (font?.size || DEFAULT_SIZE) * 1.2;
  }

  /** `fold`: the text stands behind the icon of a tree cell; `icons`: as many header icons stand behind it. */
  text(
    text: unknown,
    box: DrawBox,
    style: TextStyle,
    textWrap = true,
    wrapType?: Id,
    slash?: SheetCell['slash'] | null,
    fold = false,
    icons = 0,
  ): this {
    const { font, color = '#000000', underline, strike } = style;
    const align = slash ? 'left' : (style.align ?? 'left');
    const valign = slash ? 'middle' : (style.valign ?? 'middle');
    const size = font?.size || DEFAULT_SIZE;
    const measure = cssFont(font);
    const room = box.innerWidth() - (box.textx('left', fold) - box.textx('left')) - icons * ICON_SLOT;
    const isCut = (line: string) => !textWrap && textWidth(measure, line) > room + box.padding;
    const lines = this.lines(text, room, font, textWrap, wrapType).map((line) =>
      isCut(line) && misleads(line, align) ? beginningOf(line, measure, room) : line,
    );
    const widest = Math.max(...lines.map((line) => textWidth(measure, line)));
    const shrink = textWrap && Number(wrapType) === SHRINK && widest > room ? Math.max(room, 1) / widest : 1;
    const x = box.textx(style.align, fold, icons * ICON_SLOT);
    let y = box.texty(style.valign, (lines.length - 1) * size * 1.2 * shrink, size * LINE * shrink);
    this.isolated(() => {
      const { ctx } = this;
      this.attr({
        font: cssFont({ ...font, size: size * shrink }, this.ratio),
        textAlign: align,
        textBaseline: valign,
        fillStyle: color,
      });
      for (const line of lines) {
        this.fillText(line, x, y);
        const width = textWidth(measure, line) * shrink;
        if (underline) this.fontLine('underline', x, y, align, valign, size * shrink, width);
        if (strike) this.fontLine('strike', x, y, align, valign, size * shrink, width);
        y += (size + 2) * shrink;
      }
      if (!slash) return;
      // An author's faulty header must not keep the rest of the sheet from being drawn.
      try {
        const header = this.createSlash(slash, style, box);
        if (header) this.analysisSlash(header, box);
      } catch (error) {
        console.error(error);
      }
      ctx.textAlign = align;
    });
    return this;
  }

  private fontLine(
    kind: 'underline' | 'strike',
    x: number,
    y: number,
    align: CellStyle['align'],
    valign: CellStyle['valign'],
    size: number,
    width: number,
  ): void {
    const up =
      kind === 'underline'
        ? { bottom: 0, top: -(size + 2), middle: -size / 2 }
        : { bottom: size / 2, top: -(size / 2 + 2), middle: 0 };
    const left = x - (align === 'center' ? width / 2 : align === 'right' ? width : 0);
    const thickness = lineWidth('thin', this.ratio);
    this.ctx.fillRect(this.npx(left), this.npxLine(y - up[valign ?? 'middle']), this.npx(width), thickness);
  }

  // ---- diagonal headers

  createSlash(
    slash: NonNullable<SheetCell['slash']>,
    { font, color }: TextStyle,
    box: DrawBox,
  ): DiagonalHeader | undefined {
    const { width, height, padding } = box;
    const measured = cssFont({ name: font?.name, size: font?.size });
    const sizeOf = (text: string) =>
      [textWidth(measured, text) / width, ((font?.size || DEFAULT_SIZE) * 1.2) / height] as const;
    return layOutSlash(slash, { font, color }, sizeOf, [padding / width, padding / height]);
  }

  analysisSlash({ slashLine, texts }: DiagonalHeader, box: DrawBox): void {
    const place = ([x, y]: readonly [number, number]): Point => [box.x + x * box.width, box.y + y * box.height];
    for (const { x: start, y: end, style } of slashLine) {
      this.attr({ strokeStyle: style.color, lineWidth: style.lineWidth * this.ratio });
      this.line(place(start), place(end));
    }
    for (const text of texts) this.drawSlashText(text, box);
  }

  private drawSlashText({ text, x = 0, y = 0, rotate = 0, scale = 1, style }: SlashText, box: DrawBox): void {
    this.isolated(() => {
      const { ctx } = this;
      ctx.translate(this.npx(box.x + box.width * x), this.npx(box.y + box.height * y));
      ctx.rotate((rotate * Math.PI) / 180);
      ctx.scale(scale, scale);
      const font = cssFont(style.font, this.ratio);
      this.attr({ font, fillStyle: style.color || '#000000', textAlign: 'center', textBaseline: 'middle' });
      ctx.fillText(text, 0, 0);
    });
  }

  // ---- borders and fills

  strokeBorders(box: DrawBox): void {
    const sides: [BorderSide | undefined, [Point, Point]][] = [
      [box.borderTop, box.topxys()],
      [box.borderRight, box.rightxys()],
      [box.borderBottom, box.bottomxys()],
      [box.borderLeft, box.leftxys()],
    ];
    for (const [side, points] of sides) if (side) this.borderLine(side[0], side[1], ...points);
  }

  /** A line along the edge of cells. */
  borderLine(style: BorderSide[0], color: string, [x, y]: Point, [endX, endY]: Point): void {
    if (style === 'none') return;
    this.ctx.fillStyle = color;
    const ends = [this.npxLine(x), this.npxLine(y), this.npxLine(endX), this.npxLine(endY)] as const;
    fillLine(this.ctx, style, this.ratio, ends);
  }

  rectCellBg(box: DrawBox): void {
    this.ctx.fillStyle = box.bgcolor || '#fff';
    this.fillRect(box.x, box.y, box.width, box.height);
  }

  /** Draws inside a cell, so that nothing reaches its borders. */
  clipped<Result>(box: DrawBox, draw: () => Result): Result {
    const { x, y, width, height } = box;
    return this.isolated(() => {
      const { ctx } = this;
      const [left, top] = [this.npxLine(x + 1), this.npxLine(y + 1)];
      ctx.beginPath();
      ctx.rect(left, top, this.npxLine(x + width - 1) - left, this.npxLine(y + height - 1) - top);
      ctx.clip();
      return draw();
    });
  }

  /** The content of a cell, with its progress bar below and its header icons above it. Returns what the content does. */
  rect<Result>(
    box: DrawBox,
    drawContent: () => Result,
    cell: SheetCell,
    value?: unknown,
    showsIcons = false,
  ): Result | undefined {
    const result = this.clipped(box, () => {
      if (cell.processBarWarn) this.drawGradient(cell, box, value);
      if (cell.bar) this.ownBar(cell.bar, box);
      return cell.bar?.onlyBar ? undefined : drawContent();
    });
    if (showsIcons && cell.icon?.length) this.headerIcons(cell.icon, box);
    return result;
  }

  /** The progress bar behind a number. */
  drawGradient({ processBarWarn, isGradient }: SheetCell, box: DrawBox, value: unknown): void {
    const { bar, zero } = progressOf(processBarWarn!, value, box.width);
    const fades = isGradient ? (Number(value) < 0 ? 'left' : 'right') : undefined;
    this.progressBar(box, { bar, zero, color: box.gradient || BAR_COLOR, fades });
  }

  /** A bar that its author has placed and coloured. */
  private ownBar({ start, length, zero, color, fades }: NonNullable<SheetCell['bar']>, box: DrawBox): void {
    const room = box.width - 2 * BAR_MARGIN;
    const placed = zero === undefined ? undefined : BAR_MARGIN + zero * room;
    const bar = { start: BAR_MARGIN + start * room, length: length * room };
    this.progressBar(box, { bar, zero: placed, color, fades });
  }

  private progressBar(
    box: DrawBox,
    { bar, zero, color, fades }: ReturnType<typeof progressOf> & { color: string; fades?: 'left' | 'right' },
  ): void {
    const { ctx } = this;
    if (zero !== undefined) {
      this.attr({ strokeStyle: '#8c8c8c', lineWidth: lineWidth('thin', this.ratio) });
      ctx.setLineDash([this.npx(2), this.npx(2)]);
      this.line([box.x + zero, box.y], [box.x + zero, box.y + box.height]);
      ctx.setLineDash([]);
    }
    if (!bar || bar.length <= 0) return;
    const [left, width] = [this.npx(box.x + bar.start), this.npx(bar.length)];
    const [top, height] = [this.npx(box.y + 3), this.npx(box.height - 6)];
    // One that the canvas can't read changes nothing.
    this.attr({ fillStyle: BAR_COLOR, strokeStyle: BAR_COLOR, lineWidth: this.npx(0.5) });
    this.attr({ fillStyle: color, strokeStyle: color });
    if (fades) {
      const fade = ctx.createLinearGradient(left, 0, left + width, 0);
      fade.addColorStop(fades === 'left' ? 1 : 0, String(ctx.fillStyle));
      fade.addColorStop(fades === 'left' ? 0 : 1, withoutColour(String(ctx.fillStyle)));
      this.attr({ fillStyle: fade, strokeStyle: fade });
    }
    ctx.beginPath();
    ctx.rect(left, top, width, height);
    ctx.fill();
    ctx.stroke();
  }

  /** In pixels of the canvas. */
  drawArrow(
    ctx: CanvasRenderingContext2D,
    fromX: number,
    fromY: number,
    toX: number,
    toY: number,
    theta = 30,
    headLength = 10,
    width = 1,
    color = '#000',
  ): void {
    const angle = (Math.atan2(fromY - toY, fromX - toX) * 180) / Math.PI;
    ctx.save();
    ctx.beginPath();
    ctx.moveTo(fromX, fromY);
    ctx.lineTo(toX, toY);
    for (const side of [theta, -theta]) {
      const turn = ((angle + side) * Math.PI) / 180;
      const length = (headLength * this.ratio) / 2;
      ctx.moveTo(toX, toY);
      ctx.lineTo(toX + length * Math.cos(turn), toY + length * Math.sin(turn));
    }
    ctx.strokeStyle = color;
    ctx.lineWidth = width;
    ctx.stroke();
    ctx.restore();
  }

  // ---- controls and marks

  /** A button that fills its cell. */
  buttonControl(box: DrawBox, given: SheetCell['btnStyle'], text: string): void {
    const style = { ...BUTTON, ...given } as typeof BUTTON & {
      showIcon?: boolean;
      radius?: number;
      icon?: string;
      iconSize?: number;
      iconColor?: string;
    };
    const { ctx } = this;
    const { x, y, width, height } = box;
    ctx.beginPath();
    ctx.roundRect(
      this.npx(x + 8),
      this.npx(y + 3),
      this.npx(width - 16),
      this.npx(height - 6),
      this.npx(style.radius ?? 1),
    );
    ctx.fillStyle = style.bgcolor || '#fff';
    ctx.fill();
    ctx.clip();
    const hasIcon = style.showIcon && style.icon;
    if (hasIcon) this.glyph(style.icon!, x + 17, y + height / 2, style.iconSize || 14, style.iconColor || style.color);
    this.attr({
      font: cssFont({ size: style.fontSize }, this.ratio),
      fillStyle: style.color,
      textAlign: 'left',
      textBaseline: 'middle',
    });
    this.fillText(text, x + (hasIcon ? 28 : 12), y + height / 2);
  }

  checkbox(box: DrawBox, isChecked: boolean): void {
    const [icon, color] = isChecked ? [GLYPHS.checked, CHECKED_COLOR] : [GLYPHS.unchecked, UNCHECKED_COLOR];
    this.glyph(icon, box.x + box.width / 2, box.y + box.height / 2, 16, color);
  }

  /** An icon of the icon font around a point: by class names, or as the text of a code point. */
  glyph(icon: string, x: number, y: number, size: number, color: string, family?: string): void {
    const glyph = glyphOf(icon, family);
    if (!glyph) return;
    this.isolated(() => {
      this.attr({
        font: `${glyph.weight}${this.npx(size)}px ${glyph.family}`,
        fillStyle: color,
        textAlign: 'center',
        textBaseline: 'middle',
      });
      this.fillText(glyph.character, x, y);
    });
  }

  /** Marks a cell whose value its validation refuses. */
  error(box: DrawBox): void {
    this.corner(box, 'rgba(255, 0, 0, .65)');
  }

  /** Marks a cell that its author has locked. */
  frozen(box: DrawBox, color = 'rgba(0, 255, 0, .85)'): void {
    this.corner(box, color);
  }

  private corner({ x, y, width }: DrawBox, color: string): void {
    const { ctx } = this;
    const right = x + width - 1;
    ctx.fillStyle = color;
    ctx.beginPath();
    ctx.moveTo(this.npx(right - 8), this.npx(y + 1));
    ctx.lineTo(this.npx(right), this.npx(y + 1));
    ctx.lineTo(this.npx(right), this.npx(y + 9));
    ctx.fill();
  }

  private headerIcons(icons: readonly HeaderIcon[], box: DrawBox): void {
    const left = box.x + box.width - icons.length * ICON_SLOT;
    this.ctx.fillStyle = box.bgcolor || '#fff';
    this.fillRect(left, box.y + 1, icons.length * ICON_SLOT - 1, box.height - 2);
    for (const [index, place] of placeHeaderIcons(icons, box).entries()) {
      const { event, icon } = icons[index]!;
      const [x, y] = [box.x + place.x, box.y + place.y];
      const name = event === 'sort' ? 'caret-down' : event;
      const shape = shapeOf(name);
      if (!shape) {
        const middle = HEADER_ICON / 2;
        this.glyph(icon, x + middle, y + middle, HEADER_ICON, box.color || '#000', 'lmicon');
        continue;
      }
      this.isolated(() => {
        const { ctx } = this;
        ctx.translate(this.npx(x), this.npx(y));
        ctx.scale(this.npx(HEADER_ICON) / 16, this.npx(HEADER_ICON) / 16);
        ctx.fillStyle = box.color || '#000';
        ctx.fill(shape);
      });
    }
  }

  // ---- pictures

  /** `fallbackText` shows in place of a broken picture. */
  drawImageCell(box: DrawBox, image: CanvasImageSource | undefined, fallbackText: unknown, display?: Id): void {
    this.clipped(box, () => {
      if (!image || !this.picture(box, image, display)) {
        this.text(fallbackText, box, { font: { name: 'Arial', size: 13 }, align: 'left', valign: 'middle' }, false);
      }
    });
  }

  /** Answers whether there was anything to draw. */
  picture(box: DrawBox, image: CanvasImageSource, display?: Id): boolean {
    const size = sizeOfImage(image);
    if (!size.width || !size.height) return false;
    for (const place of placePicture(size, box, display)) drawPart(this.ctx, image, size, place, this.ratio);
    return true;
  }

  /** A cell of rich text, which was made into a picture of this size. */
  drawHtml(
    image: CanvasImageSource,
    { width, height }: { width: number; height: number },
    box: DrawBox,
    wrapType?: Id,
    { valign = 'top' }: TextStyle = {},
  ): void {
    if (Number(wrapType) === SHRINK) {
      this.drawImageCell(box, image, '', 4);
      return;
    }
    const top = { top: box.padding, middle: (box.height - height) / 2, bottom: box.height - box.padding - height };
    const [x, y] = [box.x + box.padding, box.y + top[valign]];
    this.clipped(box, () => {
      this.ctx.drawImage(image, this.npxLine(x), this.npxLine(y), this.npx(width), this.npx(height));
    });
  }
}

const sizeOfImage = (image: CanvasImageSource): { width: number; height: number } =>
  image instanceof HTMLImageElement
    ? { width: image.naturalWidth, height: image.naturalHeight }
    : { width: Number((image as HTMLCanvasElement).width), height: Number((image as HTMLCanvasElement).height) };

/** Icons stand at the right edge of their header cell, the first one outermost. */
export function placeHeaderIcons(
  icons: readonly HeaderIcon[],
  { width, height }: Pick<DrawBox, 'width' | 'height'>,
): IconPlace[] {
  return icons.map(({ event }, index) => ({
    event,
    x: width - (index + 1) * (ICON_SLOT - 1),
    y: (height - HEADER_ICON) / 2,
    size: HEADER_ICON,
  }));
}

export const isWrapped = (wrapType: Id | undefined): boolean =>
  Number(wrapType) === WRAP || Number(wrapType) === SHRINK;
