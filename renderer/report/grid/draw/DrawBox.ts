import type { BorderSide, CellStyle } from '../../../contracts/sheet';
import type { CellBox } from '../model/DataProxy';

export type Point = [x: number, y: number];

/** The room of the icon with which a tree cell is folded, and of each icon of a header cell. */
export const FOLD_SLOT = 18;
export const ICON_SLOT = 18;

/** The rectangle of one cell in sheet pixels, with the colours that go with it. */
export class DrawBox {
  bgcolor?: string;
  /** Of icons. */
  color?: string;
  /** Of the progress bar. */
  gradient?: string;
  borderTop?: BorderSide;
  borderRight?: BorderSide;
  borderBottom?: BorderSide;
  borderLeft?: BorderSide;

  constructor(
    public x: number,
    public y: number,
    public width: number,
    public height: number,
    public padding = 0,
    public showWidth = width,
    public splitRange?: CellBox['splitRange'] | null,
    public ri = 0,
    public ci = 0,
  ) {}

  setBorders({ top, right, bottom, left }: NonNullable<CellStyle['border']>): void {
    this.borderTop = top;
    this.borderRight = right;
    this.borderBottom = bottom;
    this.borderLeft = left;
  }

  /** The room for text. */
  innerWidth(): number {
    return this.width - 2 * this.padding;
  }

  innerShowWidth(): number {
    return this.showWidth - 2 * this.padding;
  }

  /** Where text begins, has its middle or ends. It leaves room for a fold icon before it, and for icons behind it. */
  textx(align: CellStyle['align'] = 'left', fold = false, iconOffset = 0): number {
    const { x, width, padding } = this;
    if (align === 'right') return x + width - padding - iconOffset;
    const before = fold ? FOLD_SLOT : 0;
    return align === 'center' ? x + (width + before - iconOffset) / 2 : x + padding + before;
  }

  /**
   * The anchor of the first line of a text; `blockHeight` is what the further lines take. A line that has no room for the
   * padding, as in a usual row, stands closer to its edge and isn't cut at the other one.
   */
  texty(valign: CellStyle['valign'] = 'middle', blockHeight = 0, lineHeight = 0): number {
    const { y, height } = this;
    const padding = Math.min(this.padding, Math.max(0, (height - blockHeight - lineHeight) / 2));
    if (valign === 'top') return y + padding;
    return valign === 'bottom' ? y + height - padding - blockHeight : y + (height - blockHeight) / 2;
  }

  topxys(): [Point, Point] {
    const { x, y, width } = this;
    return [
      [x, y],
      [x + width, y],
    ];
  }

  rightxys(): [Point, Point] {
    const { x, y, width, height } = this;
    return [
      [x + width, y],
      [x + width, y + height],
    ];
  }

  bottomxys(): [Point, Point] {
    const { x, y, width, height } = this;
    return [
      [x, y + height],
      [x + width, y + height],
    ];
  }

  leftxys(): [Point, Point] {
    const { x, y, height } = this;
    return [
      [x, y],
      [x, y + height],
    ];
  }
}
