import type { SheetCell } from '../../../contracts/sheet';
import { isWrapped } from '../draw/Draw';
import { cssFont, inPixels } from '../draw/fonts';
import { htmlHeight, isHtml } from '../draw/html';
import { linesOf } from '../draw/wrap';
import type { DataProxy } from '../model/DataProxy';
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
  const width = axis.start((merge?.ec ?? ci) + 1) - axis.start(ci) - padding;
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
