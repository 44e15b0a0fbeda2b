/*
 * Paints the edge of the sheet: the strip of row numbers or column letters, and the corner where
 * the two meet. One routine serves both directions, and a flag swaps the positions along the strip
 * and across it. Sizes come in sheet pixels and are rounded to canvas pixels. The order of
 * painting matters: ground, selection, borders and text, then the closing lines on top.
 */
import { columnName } from '../../../kernel/cells/addresses';
import type { Axis } from '../contracts';
import type { Draw } from '../draw/Draw';
import { lineWidth } from '../draw/lines';
import { getCanvasThemeColor } from '../theme';
import type { SheetPart } from './TiledPane';

const MARK_MARGIN = 5;

/**
 * Both ends of the selection are included and count from 0; a pair whose last is below its first
 * marks nothing.
 */
interface Header {
  axis: Axis;
  /** Its height, or for the row numbers its width. */
  thickness: number;
  /** The selected rows or columns. */
  selected: readonly [first: number, last: number];
}

const FONT_SIZE = 12;
export const HEADER_FONT = '"Source Sans 3", sans-serif';

/** Paints the row numbers, or the column letters, of a part of the sheet. */
export function paintHeader(
  draw: Draw,
  isLevel: boolean,
  { axis, thickness, selected }: Header,
  part: SheetPart,
): void {
  const { ctx, ratio } = draw;
  const [from, length] = isLevel ? [part.left, part.width] : [part.top, part.height];
  // Places are rounded before the origin is taken off, so that parts painted separately agree. At
  // ratio 1.1 a column starting at 75 lands on 83, which is 33 in a part that begins at canvas
  // pixel 50.
  const origin = Math.round(from * ratio);
  const depth = Math.round(thickness * ratio);
  // The cap at 1 keeps lines from growing with larger ratios.
  const line = lineWidth('thin', Math.min(ratio, 1));
  // Along the header, and across it.
  const fill = (start: number, size: number, top: number, height: number) =>
    isLevel ? ctx.fillRect(start, top, size, height) : ctx.fillRect(top, start, height, size);
  const colors = {
    ground: getCanvasThemeColor('--lm-report-sheet-header-bg'),
    selected: getCanvasThemeColor('--lm-report-sheet-header-selected'),
    border: getCanvasThemeColor('--lm-report-sheet-header-border'),
    text: getCanvasThemeColor('--lm-report-sheet-header-text'),
    hidden: getCanvasThemeColor('--lm-report-sheet-header-hidden-line'),
  };
  // Behind the last row or column nothing is filled.
  const end = Math.round(Math.min(axis.total(), from + length) * ratio) - origin;
  ctx.fillStyle = colors.ground;
  fill(0, end, 0, depth);
  ctx.font = `500 ${FONT_SIZE * ratio}px ${HEADER_FONT}`;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';

  const last = axis.at(from + length).index;
  for (let index = axis.at(from).index; index <= last; index++) {
    const size = axis.size(index);
    if (size <= 0) continue;
    const start = Math.round(axis.start(index) * ratio) - origin;
    const stop = Math.round(axis.start(index + 1) * ratio) - origin;
    if (index >= selected[0] && index <= selected[1]) {
      ctx.fillStyle = colors.selected;
      fill(start, stop - start, 0, depth);
    }
    ctx.fillStyle = colors.border;
    if (index > 0) fill(start, line, 0, depth);
    // Only the first visible one after a hidden run carries the mark. With a thickness of 25 at
    // ratio 2 it runs from 10 to 40 across.
    if (index > 0 && axis.size(index - 1) <= 0) {
      const margin = Math.round(MARK_MARGIN * ratio);
      ctx.fillStyle = colors.hidden;
      fill(start + margin, line, margin, depth - 2 * margin);
    }
    ctx.fillStyle = colors.text;
    const [middle, center] = [(start + stop) / 2, depth / 2];
    const name = isLevel ? columnName(index) : String(index + 1);
    if (isLevel) ctx.fillText(name, middle, center);
    else ctx.fillText(name, center, middle);
  }
  // Selected cells are filled over the full depth, so the line along the edge has to come after
  // them.
  ctx.fillStyle = colors.border;
  fill(end, line, 0, depth);
  fill(0, end, depth - line, line);
}

/** The corner between the row numbers and the column letters. */
export function paintCorner(draw: Draw): void {
  const { ctx, el, ratio } = draw;
  const line = lineWidth('thin', Math.min(ratio, 1));
  ctx.fillStyle = getCanvasThemeColor('--lm-report-sheet-header-bg');
  ctx.fillRect(0, 0, el.width, el.height);
  ctx.fillStyle = getCanvasThemeColor('--lm-report-sheet-header-border');
  ctx.fillRect(0, el.height - line, el.width, line);
  ctx.fillRect(el.width - line, 0, line, el.height);
}
