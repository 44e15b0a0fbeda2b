import type { CellLink, CellStyle, SheetCell } from '../../../contracts/sheet';
import { isRecord } from '../../../kernel/records';
import type { WorkbookFace } from '../contracts';
import { rangeSetCell } from './cells';

const LINK_STYLE: CellStyle = { color: '#1677ff', underline: true };
/** Takes the look of a link off a cell again. */
const CLEARED: CellStyle = { color: '', underline: false };

/** The style that an author has switched on for one of the links. */
function openStyle(links: readonly CellLink[]): CellStyle | undefined {
  const styles = links.map((link) => ('style' in link ? link.style : undefined));
  const chosen = styles.find((style) => isRecord(style) && style.open);
  if (!chosen) return undefined;
  const { open: _, ...style } = chosen as CellStyle & { open?: unknown };
  return style.font ? { ...style, font: { ...style.font } } : style;
}

/** The style that a cell takes with its links. */
export function getLinkCellStyle(links: readonly CellLink[] | undefined): CellStyle {
  if (!links?.length) return { ...CLEARED };
  return { ...LINK_STYLE, ...openStyle(links) };
}

/** What a link adds to the look of a cell that has colours and lines of its own. */
export function getRenderLinkStyle(cell: Pick<SheetCell, 'links'>, cellStyle: CellStyle = {}): CellStyle {
  if (!cell.links?.length) return {};
  const style = openStyle(cell.links);
  if (style) return { ...LINK_STYLE, ...style };
  return {
    ...(!cellStyle.color && { color: LINK_STYLE.color }),
    ...(cellStyle.underline === undefined && { underline: LINK_STYLE.underline }),
  };
}

/** Gives all selected cells the links, and their look. */
export function saveCellLinks({ sheet: { data } }: Pick<WorkbookFace, 'sheet'>, links: readonly CellLink[]): void {
  rangeSetCell(data.selector.range, data, { links: [...links], style: getLinkCellStyle(links) }, false, true);
}
