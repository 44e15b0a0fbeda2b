/*
 * Paints the header and a range of body rows onto an offscreen canvas and returns them as a JPEG.
 * `drawPage` takes offsets from one geometry across and one down, turns them into boxes, and has
 * `Painter` fill each box with ground, bar, text and lines, in that order. Body rows are counted
 * from the start of the page for placing and merging, but from the start of the table for reading
 * cells and choosing their look. The width and height that come back are in pixels of the table,
 * not of the canvas.
 */
import { flattenColor } from '../../../kernel/colour/flatten';
import { AxisGeometry } from '../draw/geometry';
import { placeHeader } from '../draw/plan';
import type { CellProgress, TableCell, TableModel } from '../model/contracts';
import { mergeDimensions, mergedCell, type Range, SpanIndex } from '../model/spans';
import { symbolOf } from '../rules/shapes';
import { type CellLook, getBodyCellStyle, headerLook, writtenText } from './looks';
import { type ExportSnapshot, heightOf } from './snapshot';

const JPEG_QUALITY = 0.7;
const PADDING = 8;
const SHAPE_GAP = 6;
const ELLIPSIS = '…';

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** Draws cells as the page shows them, without making an element for any: tables on paper are long. */
class Painter {
  constructor(private readonly context: OffscreenCanvasRenderingContext2D) {}

  /**
   * The clip holds long text inside the box, and only `restore` can lift it again, so each `save`
   * needs its pair.
   */
  cell(box: Box, look: CellLook, text: string, { progress, shape }: Partial<TableCell> = {}): void {
    const { context } = this;
    const { left, top, width, height } = box;
    context.save();
    context.beginPath();
    context.rect(left, top, width, height);
    context.clip();
    this.#fill(look.background, box);
    if (progress) this.#bar(box, progress);
    // Has to be set before `#text` runs, since wrapping, cutting and aligning all measure with the
    // current font.
    context.font = `${look.fontStyle} ${look.fontWeight} ${look.fontSize}px ${look.fontFamily}`;
    const sign = shape ? symbolOf(shape) : '';
    if (!progress?.onlyBar) this.#text(box, look, text, sign, shape?.color);
    context.restore();
    // The lines come last, so that neither ground nor bar covers them.
    this.#lines(box, look);
  }

  #fill(colour: string | undefined, { left, top, width, height }: Box): void {
    // Without this, a missing colour would paint the box in whatever fill was set before.
    if (!colour) return;
    this.context.fillStyle = colour;
    this.context.fillRect(left, top, width, height);
  }

  #bar({ left, top, width, height }: Box, { startPercent, percent, color, trackColor, opacity, ...bar }: CellProgress) {
    // Half the padding stays free on each side. In a cell 100 wide the track is 92 wide and starts
    // at 4; with a start of 25 percent and a length of 50, the bar starts at 27 and is 46 wide.
    const room = width - PADDING;
    const place = { left: left + PADDING / 2, top: top + (height - bar.height) / 2, width: room, height: bar.height };
    this.context.globalAlpha = opacity;
    this.#fill(trackColor, place);
    this.#fill(color, { ...place, left: place.left + (room * startPercent) / 100, width: (room * percent) / 100 });
    // Put back by hand because the text follows before the context is restored, and it would
    // otherwise be as faint as the bar.
    this.context.globalAlpha = 1;
  }

  #text({ left, top, width, height }: Box, look: CellLook, text: string, sign: string, signColor?: string): void {
    const { context } = this;
    // The width of the sign is taken off each line, not just the first, so wrapped lines stay in
    // line beside it.
    const signWidth = sign ? context.measureText(sign).width + SHAPE_GAP : 0;
    const room = width - 2 * PADDING - signWidth;
    const lines = look.wraps ? this.#wrap(text, room) : [this.#cut(text, room)];
    const lineHeight = look.fontSize * 1.4;
    context.textBaseline = 'middle';
    context.fillStyle = look.color ?? '#000';
    for (const [place, line] of lines.entries()) {
      const free = room - context.measureText(line).width;
      const indent = { right: free, center: free / 2 }[look.horizontal] ?? 0;
      // An ellipsis or a long word can be wider than the room, which makes the indent negative;
      // such a line then starts at the padding and loses its end, not its beginning.
      const x = left + PADDING + Math.max(0, indent);
      // Centres the block of lines on the middle of the cell. Two lines at font size 12 are 16.8
      // apart, so they sit 8.4 above and 8.4 below it.
      const y = top + height / 2 + (place - (lines.length - 1) / 2) * lineHeight;
      if (sign && place === 0) {
        context.fillStyle = signColor || (look.color ?? '#000');
        context.fillText(sign, x, y);
        context.fillStyle = look.color ?? '#000';
      }
      context.fillText(line, x + signWidth, y);
      // Canvas text carries no decoration, so the underline is a rectangle one pixel high.
      if (look.textDecoration === 'underline') {
        context.fillRect(x + signWidth, y + look.fontSize * 0.55, context.measureText(line).width, 1);
      }
    }
  }

  #cut(text: string, room: number): string {
    const { context } = this;
    if (context.measureText(text).width <= room) return text;
    // Searches by halves for the longest beginning that fits together with the ellipsis. If not
    // even one character fits, `fits` stays 0 and the ellipsis stands alone.
    let [fits, length] = [0, text.length];
    while (fits < length) {
      // Rounded up so that the search ends: with 3 and 4 left, rounding down would try 3 again and
      // again.
      const middle = Math.ceil((fits + length) / 2);
      if (context.measureText(text.slice(0, middle) + ELLIPSIS).width <= room) fits = middle;
      else length = middle - 1;
    }
    return text.slice(0, fits) + ELLIPSIS;
  }

  /** Lines end at blanks, and between Chinese characters anywhere. */
  #wrap(text: string, room: number): string[] {
    const { context } = this;
    return text.split('\n').flatMap((paragraph) => {
      if (context.measureText(paragraph).width <= room) return [paragraph];
      const lines = [''];
      // A run of printable ASCII with the blanks after it is one part, and any other character is
      // a part by itself: 'ab cd中' gives 'ab ', 'cd' and '中'.
      for (const part of paragraph.match(/[\x21-\x7e]+\s*|./gu) ?? []) {
        const last = lines.at(-1)!;
        // Blanks at the end do not count towards the width. An empty line takes any part, so a
        // word wider than the room gets a line to itself and is clipped.
        if (last && context.measureText((last + part).trimEnd()).width > room) lines.push(part);
        else lines[lines.length - 1] = last + part;
      }
      return lines;
    });
  }

  #lines({ left, top, width, height }: Box, { borderColor, borderStyle, borderWidth }: CellLook): void {
    if (!borderColor || borderStyle === 'none') return;
    // Only the right and bottom edges are drawn, inside the box, so neighbours do not double a
    // line.
    this.#fill(borderColor, { left: left + width - borderWidth, top, width: borderWidth, height });
    this.#fill(borderColor, { left, top: top + height - borderWidth, width, height: borderWidth });
  }
}

/** The merged cells of some rows alone: no cell reaches over the end of a page. */
function spansOf({ rows: all, spans, meta }: TableModel, { start, end }: Range): SpanIndex {
  // Indexes into this slice start at 0, as do the rows in `drawPage`. A group of five rows that is
  // split after the third is merged over three here and over two on the next page.
  const rows = all.slice(start, end);
  const { dimensionColumnIndexes: dimensions } = meta;
  return dimensions ? new SpanIndex(mergeDimensions(rows, dimensions), (row) => rows[row]?.label) : spans;
}

/** The header and some rows of a table as a picture, with so many of its points for each pixel of the table. */
export async function drawPage(snapshot: ExportSnapshot, rows: Range, sharpness: number) {
  const { model, tokens, columnWidths, headerHeight } = snapshot;
  const { headerRows, columns } = model;
  const across = AxisGeometry.of(columnWidths);
  const headerBottom = headerHeight * headerRows.length;
  const count = rows.end - rows.start;
  const down = AxisGeometry.of(Array.from({ length: count }, (_, row) => heightOf(snapshot, rows.start + row)));
  // Rounded up so that a fraction of a pixel does not cut off the last lines.
  const [width, height] = [Math.ceil(across.totalSize), Math.ceil(headerBottom + down.totalSize)];
  const canvas = new OffscreenCanvas(width * sharpness, height * sharpness);
  const context = canvas.getContext('2d')!;
  // From here on all drawing is in pixels of the table: at a sharpness of 2, a table of 300 by 200
  // fills a canvas of 600 by 400.
  context.scale(sharpness, sharpness);
  // JPEG has no transparency, so the whole page gets an opaque ground first, white if the surface
  // yields no colour.
  context.fillStyle = `#${flattenColor(tokens.surface) ?? 'FFFFFF'}`;
  context.fillRect(0, 0, width, height);
  const painter = new Painter(context);
  const header = headerLook(tokens);
  for (const { rowIndex, columnIndex, rowSpan, colSpan, text } of placeHeader(headerRows, columns.length)) {
    const left = across.getOffset(columnIndex);
    const box = {
      left,
      top: rowIndex * headerHeight,
      width: across.getOffset(columnIndex + colSpan) - left,
      height: rowSpan * headerHeight,
    };
    painter.cell(box, header, text);
  }
  const spans = spansOf(model, rows);
  for (let row = 0; row < count; row++) {
    for (const column of columns.keys()) {
      const span = spans.get(row, column) ?? { row, column, rowSpan: 1, colSpan: 1 };
      // A merged cell is drawn once, from its top left corner; the other places it covers are
      // passed over.
      if (span.row !== row || span.column !== column) continue;
      // `row` must come after the spread to replace the row within the page: row 2 of a page that
      // starts at 40 is row 42 of the model.
      const cell = mergedCell(model.rows, { ...span, row: rows.start + row });
      const [left, top] = [across.getOffset(column), down.getOffset(row)];
      const box = {
        left,
        top: headerBottom + top,
        width: across.getOffset(column + span.colSpan) - left,
        height: down.getOffset(row + span.rowSpan) - top,
      };
      // The row of the whole table goes in, so the striping runs on from one page to the next.
      painter.cell(box, getBodyCellStyle(cell, rows.start + row, snapshot), writtenText(cell), cell);
    }
  }
  // Cells have no lines on these sides.
  context.fillStyle = tokens.borderColor ?? 'transparent';
  context.fillRect(0, 0, width, 1);
  context.fillRect(0, 0, 1, height);
  const picture = await canvas.convertToBlob({ type: 'image/jpeg', quality: JPEG_QUALITY });
  return { picture, width, height };
}
