import type { WorkbookFace } from '../contracts';

/** A part of the view with its own scroll position. All in sheet pixels, from the corner of the view. */
export interface Pane {
  tX: number;
  tY: number;
  cx: number;
  cy: number;
  cw: number;
  ch: number;
}

/**
 * Draws over the cells: once for each pane in view, clipped to it, on a canvas whose origin is then the first cell of the
 * sheet.
 */
export function forEachFreezeRegion(
  { sheet }: Pick<WorkbookFace, 'sheet'>,
  callback: (context: CanvasRenderingContext2D, pane: Pane) => void,
): void {
  const context = sheet.overlay?.();
  if (!context) return;
  const { data } = sheet;
  const { width, height } = data.headers;
  const [frozenRows, frozenColumns] = data.frozen;
  const [tx, ty] = [data.freezeTotalWidth(), data.freezeTotalHeight()];
  const { x, y } = data.scroll;
  const restWidth = data.viewWidth() - width - tx;
  const restHeight = data.viewHeight() - height - ty;
  const panes: Pane[] = [{ tX: -x, tY: -y, cx: width + tx, cy: height + ty, cw: restWidth, ch: restHeight }];
  if (frozenRows > 0) panes.push({ tX: -x, tY: 0, cx: width + tx, cy: height, cw: restWidth, ch: ty });
  if (frozenColumns > 0) panes.push({ tX: 0, tY: -y, cx: width, cy: height + ty, cw: tx, ch: restHeight });
  if (frozenRows > 0 && frozenColumns > 0) panes.push({ tX: 0, tY: 0, cx: width, cy: height, cw: tx, ch: ty });
  for (const pane of panes) {
    if (pane.cw <= 0 || pane.ch <= 0) continue;
    context.save();
    try {
      context.beginPath();
      context.rect(pane.cx, pane.cy, pane.cw, pane.ch);
      context.clip();
      context.translate(width + pane.tX, height + pane.tY);
      callback(context, pane);
    } finally {
      context.restore();
    }
  }
}
