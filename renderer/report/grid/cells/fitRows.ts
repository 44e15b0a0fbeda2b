import type { RowProvider, SheetCell } from '../../../contracts/sheet';
import { isWrapped } from '../draw/Draw';
import { cssFont, inPixels } from '../draw/fonts';
import { htmlHeight, isHtml } from '../draw/html';
import { linesOf } from '../draw/wrap';
import type { DataProxy } from '../model/DataProxy';
import { isForReading } from '../model/settings';
import { shownText } from './cellText';
import { kindOf } from './elements';
import type { TemplateValues } from './templates';

const NO_VALUES: TemplateValues = { TOTAL_PAGE: 1, CUR_PAGE: 1, $PARAM: [] };
const SHRINK = 3;

/** The height that a cell needs to show all of its text. One that is merged over several rows needs none of its own. */
function neededHeight(data: DataProxy, cell: SheetCell, ri: number, ci: number): number {
  const merge = data.merges.at(ri, ci);
  if (merge && (merge.sr !== merge.er || merge.sr !== ri || merge.sc !== ci)) return 0;
  const style = data.styles[cell.styleRef ?? -1] ?? {};
  const { text } = shownText(data, cell, ri, ci, style.format, () => NO_VALUES);
  const wrapType = style.wrapType ?? cell.wrapType;
  if (text === '' || kindOf(cell) || Number(wrapType) === SHRINK) return 0;
  const padding = 2 * data.settings.cellPadding;
  const { axis } = data.cols;
  const whole = axis.start((merge?.ec ?? ci) + 1) - axis.start(ci);
  // Nobody sees the text of a hidden column.
  if (whole <= 0) return 0;
  const width = whole - padding;
  if (isHtml(text)) return htmlHeight(text, { width, style, wrapType }) + padding;
  const wraps = Boolean(style.textwrap) || isWrapped(wrapType);
  const font = inPixels(style.font);
  const lines = linesOf(text, cssFont(font), wraps ? width : undefined);
  return lines.length * font.size * 1.2 + padding;
}

/** Makes rows as high as their content needs, and never lower than others. */
export function fitRows(data: DataProxy, first = 0, last = data.rows.len - 1): void {
  const heights = new Map<number, number>();
  const range = { sri: first, sci: 0, eri: last, eci: data.cols.len - 1 };
  for (const { cells } of data.rows.iterateRange(range)) {
    for (const { row, col, cell } of cells) {
      const height = Math.ceil(neededHeight(data, cell, row, col));
      if (height > (heights.get(row) ?? data.rows.height)) heights.set(row, height);
    }
  }
  data.changeData(() => {
    for (let ri = first; ri <= last; ri++) {
      const height = heights.get(ri) ?? data.rows.height;
      if (!data.rows.isHide(ri) && data.rows.getHeight(ri) !== height) data.rows.setHeight(ri, height);
    }
  });
}

/** Sheets with more rows would be late on the screen. */
const MOST_FITTED = 50_000;

/**
 * Whoever reads a sheet sees wrapped texts whole: rows without a height of their own are as high as these need. The heights
 * are worked out when they are first asked for, and are never stored.
 */
export function fitForReading(data: DataProxy): void {
  if (isForReading(data.settings) && data.rows.len <= MOST_FITTED) data.rows.fit(() => wrappedHeights(data));
}

function wrappedHeights(data: DataProxy): Map<number, number> {
  const { rows, styles } = data;
  const heights = new Map<number, number>();
  const wrapping = styles.map(({ textwrap, wrapType }) => Boolean(textwrap) || isWrapped(wrapType));
  const wraps = ({ styleRef, wrapType }: SheetCell) => wrapping[styleRef ?? -1] || isWrapped(wrapType);
  const { columns, hasOwnHeight } = rows.provider
    ? providedRows(rows.provider, wraps)
    : {
        columns: { sc: 0, ec: data.cols.len - 1 },
        hasOwnHeight: (row: number) => Boolean(rows.get(row)?.height),
      };
  if (columns.ec < 0) return heights;
  const room = rows.height + 2 * data.settings.cellPadding;
  for (const { cells } of rows.iterateRange({ sr: 0, er: rows.len - 1, ...columns })) {
    for (const { row, col, cell } of cells) {
      if (!wraps(cell) || hasOwnHeight(row)) continue;
      const height = Math.ceil(neededHeight(data, cell, row, col));
      // One line that fits without the room around it leaves the row as it is.
      if (height > room) heights.set(row, Math.max(height, heights.get(row) ?? 0));
    }
  }
  return new Map([...heights].sort(([one], [other]) => one - other));
}

/** Rows that are made on demand: one of each kind tells which columns wrap, so that no other cells have to be made. */
function providedRows(provider: RowProvider, wraps: (cell: SheetCell) => boolean) {
  const own = new Map<number, boolean>();
  const columns = { sc: Number.POSITIVE_INFINITY, ec: -1 };
  for (let row = 0; row < provider.rowCount; row++) {
    const kind = provider.getTemplateRow(row);
    if (own.has(kind)) continue;
    const { cells = {}, height } = provider.getRow(row) ?? {};
    own.set(kind, Boolean(height));
    if (height) continue;
    for (const key in cells) {
      const column = Number(key);
      if (!wraps(cells[column]!)) continue;
      columns.sc = Math.min(columns.sc, column);
      columns.ec = Math.max(columns.ec, column);
    }
  }
  return { columns, hasOwnHeight: (row: number) => own.get(provider.getTemplateRow(row)) === true };
}
