import type { BorderSide, CellStyle } from '../../../contracts/sheet';
import { flattenColor } from '../../../kernel/colour/flatten';
import { DEFAULT_SIZE } from '../../grid/draw/fonts';

export const POINTS_PER_PIXEL = 0.75;
const CHARACTER_WIDTH = 7;
const CELL_PADDING = 5;

/** Pixels as workbooks count the widths of columns: in characters. */
export const widthInCharacters = (pixels: number): number =>
  Math.round((Math.max(pixels - CELL_PADDING, 1) / CHARACTER_WIDTH) * 100) / 100;

export const pixelsOfCharacters = (characters: number): number =>
  Math.round(characters * CHARACTER_WIDTH + CELL_PADDING);

let pen: CanvasRenderingContext2D | undefined;

/** Names such as "red", which only the browser knows by heart. */
function digitsOfName(colour: string): string | undefined {
  if (!CSS.supports('color', colour)) return undefined;
  pen ??= document.createElement('canvas').getContext('2d')!;
  pen.fillStyle = colour;
  return flattenColor(pen.fillStyle);
}

/** A colour of any form that a page can read. Files know no transparency. */
export function argbOf(colour: string | undefined): { argb: string } | undefined {
  const digits = colour && (flattenColor(colour) ?? digitsOfName(colour));
  return digits ? { argb: `FF${digits}` } : undefined;
}

const BORDERS: Readonly<Record<string, string>> = {
  thin: 'thin',
  medium: 'medium',
  thick: 'thick',
  dashed: 'dashed',
  dotted: 'dotted',
  double: 'double',
};

function borderOf(side: BorderSide | undefined) {
  const style = side && BORDERS[side[0]];
  return style && { style, color: argbOf(side[1]) ?? { argb: 'FF000000' } };
}

/** The font of a cell in the words of workbooks. */
export const fontOf = ({ font, color, underline, strike }: CellStyle) => ({
  name: font?.name?.split(',')[0]?.replace(/["']/g, '').trim() || 'Arial',
  size: Number(font?.size) || DEFAULT_SIZE * POINTS_PER_PIXEL,
  bold: Boolean(font?.bold),
  italic: Boolean(font?.italic),
  underline: Boolean(underline),
  strike: Boolean(strike),
  color: argbOf(color) ?? { argb: 'FF000000' },
});
export type RunFont = ReturnType<typeof fontOf>;

const WRAP = 2;
const SHRINK = 3;

/** What a cell has beside its style. */
interface OwnLook {
  numFmt?: string;
  /** Where its style has none. */
  wrapType?: number;
}

function styleOf(style: CellStyle, { numFmt, wrapType: ownWrap }: OwnLook) {
  const { bgcolor, border = {}, align, valign = 'middle', indent, textwrap, wrapType = ownWrap } = style;
  const fill = argbOf(bgcolor);
  const sides = { top: border.top, right: border.right, bottom: border.bottom, left: border.left };
  const lines = Object.entries(sides).flatMap(([name, side]) => {
    const line = borderOf(side);
    return line ? [[name, line] as const] : [];
  });
  return {
    font: fontOf(style),
    ...(fill && { fill: { type: 'pattern', pattern: 'solid', fgColor: fill } }),
    ...(lines.length > 0 && { border: Object.fromEntries(lines) }),
    alignment: {
      horizontal: align || 'left', // as the client draws it, dates and numbers too
      vertical: valign,
      ...(indent && { indent }),
      wrapText: Boolean(textwrap) || Number(wrapType) === WRAP,
      ...(Number(wrapType) === SHRINK && { shrinkToFit: true }),
    },
    ...(numFmt && { numFmt }),
  };
}

const NO_STYLE: CellStyle = {};

/** The looks of a file, each once: cells by the thousand share a handful of them. */
export class FileStyles {
  private readonly known = new Map<CellStyle, Map<string, ReturnType<typeof styleOf>>>();

  get(style: CellStyle = NO_STYLE, own: OwnLook = {}): ReturnType<typeof styleOf> {
    const looks = this.known.get(style) ?? new Map<string, ReturnType<typeof styleOf>>();
    const key = `${own.wrapType ?? ''} ${own.numFmt ?? ''}`;
    let look = looks.get(key);
    if (!look) {
      look = styleOf(style, own);
      this.known.set(style, looks.set(key, look));
    }
    return look;
  }
}
