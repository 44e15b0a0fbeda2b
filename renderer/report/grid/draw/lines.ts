import type { BorderSide } from '../../../contracts/sheet';

type LineStyle = BorderSide[0];

/** Between cells without borders. */
export const GRID_COLOR = '#e6e6e6';

/** In canvas pixels. Every line is at least one wide, and whole, so that it is sharp. */
export function lineWidth(style: LineStyle, ratio: number): number {
  const width = style === 'thick' ? 3 : style === 'medium' ? 2 : 1;
  return Math.max(1, Math.round(width * ratio));
}

/** Lines and gaps in sheet pixels; a solid line has none. */
const DASHES: Partial<Record<LineStyle, [line: number, gap: number]>> = { dashed: [3, 2], dotted: [1, 1] };

/**
 * Draws a level or upright line along the edge of cells, from one point to another one further right or down. All is in
 * canvas pixels. The fill colour must be set.
 */
export function fillLine(
  context: CanvasRenderingContext2D,
  style: LineStyle,
  ratio: number,
  [x, y, endX, endY]: readonly [x: number, y: number, endX: number, endY: number],
): void {
  const width = lineWidth(style, ratio);
  const [left, top] = [x - (width >> 1), y - (width >> 1)];
  const isLevel = y === endY;
  // It reaches as far as the lines that cross its ends, and so makes whole corners.
  const length = (isLevel ? endX - x : endY - y) + width;
  const dash = DASHES[style];
  if (!dash) {
    if (isLevel) context.fillRect(left, top, length, width);
    else context.fillRect(left, top, width, length);
    return;
  }
  const [line, gap] = dash.map((part) => Math.max(1, Math.round(part * ratio))) as [number, number];
  for (let at = 0; at < length; at += line + gap) {
    const part = Math.min(line, length - at);
    if (isLevel) context.fillRect(left + at, top, part, width);
    else context.fillRect(left, top + at, width, part);
  }
}
