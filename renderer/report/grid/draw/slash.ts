import type { SheetCell } from '../../../contracts/sheet';
import type { CellFont } from './fonts';

/** A cell that is both a row's and a column's header: lines from one corner, and a text between each two. */
export interface DiagonalHeader {
  /** Start and end of each line. All positions are fractions of the cell, from its top left. */
  slashLine: { x: Fractions; y: Fractions; style: { lineWidth: number; color: string } }[];
  texts: SlashText[];
}

type Fractions = readonly [x: number, y: number];

export interface SlashText {
  text: string;
  x?: number;
  y?: number;
  rotate?: number;
  scale?: number;
  style: { font?: CellFont; color?: string };
}

const FROM_TOP_LEFT = 0;

const mean = (...points: Fractions[]): Fractions => [
  points.reduce((sum, [x]) => sum + x, 0) / points.length,
  points.reduce((sum, [, y]) => sum + y, 0) / points.length,
];

/**
 * Lays out a diagonal header. `sizeOf` measures a text, and `padding` is the room beside one, both as fractions of the
 * cell.
 */
export function layOutSlash(
  { text = '', type, lineStyle, lineColor }: NonNullable<SheetCell['slash']>,
  style: SlashText['style'],
  sizeOf: (text: string) => Fractions,
  [paddingX, paddingY]: Fractions,
): DiagonalHeader | undefined {
  const parts = text.split('|').filter(Boolean);
  if (parts.length < 2) return undefined;
  const isFromTop = Number(type ?? FROM_TOP_LEFT) === FROM_TOP_LEFT;
  const origin: Fractions = isFromTop ? [0, 0] : [0, 1];
  const farCorner: Fractions = isFromTop ? [1, 1] : [1, 0];
  // Runs along the two sides across from the origin.
  const boundary = (at: number): Fractions => {
    if (isFromTop) return at <= 0.5 ? [1, 2 * at] : [2 - 2 * at, 1];
    return at <= 0.5 ? [2 * at, 0] : [1, 2 * at - 1];
  };
  const count = parts.length;
  const line = { lineWidth: Number(lineStyle) || 1, color: lineColor || '#000' };

  const place = (part: string, index: number): Fractions => {
    const [width, height] = sizeOf(part);
    const [nearLeft, nearRight] = [paddingX + width / 2, 1 - paddingX - width / 2];
    if (index === 0) return [isFromTop ? nearRight : nearLeft, paddingY + height / 2];
    if (index === count - 1) return [isFromTop ? nearLeft : nearRight, 1 - paddingY - height / 2];
    const [start, end] = [index / count, (index + 1) / count];
    const corners = [origin, boundary(start), boundary(end)];
    return start < 0.5 && end > 0.5 ? mean(...corners, farCorner) : mean(...corners);
  };

  return {
    slashLine: parts.slice(1).map((_, index) => ({ x: origin, y: boundary((index + 1) / count), style: line })),
    texts: parts.map((part, index) => {
      const [x, y] = place(part, index);
      return { text: part, rotate: 0, scale: 1, style, x, y };
    }),
  };
}
