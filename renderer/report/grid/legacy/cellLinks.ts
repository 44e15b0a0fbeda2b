import type { CellLink, CellValue, SheetCell } from '../../../contracts/sheet';
import { openAddress } from '../../../platform/openAddress';
import type { WorkbookFace } from '../contracts';
import type { DataProxy } from '../model/DataProxy';
import { getTemplateRowOf, valueOfCell } from '../reader';

type CellDict = Record<string, CellValue>;

/** The field that a cell shows: "orders.amount"; empty where it shows none. */
export function getBindingKey({ binding, bindObj }: Pick<SheetCell, 'binding' | 'bindObj'>): string {
  if (binding?.source && binding.field) return `${binding.source}.${binding.field}`;
  if (bindObj?.value) return bindObj.value;
  return bindObj?.source && bindObj.field ? `${bindObj.source}.${bindObj.field}` : '';
}

/**
 * The values around a cell by their fields: of its row, and for a data cell of the headers above it. Its own drill
 * values win.
 */
export function getCellDict(ri: number, ci: number, cell: SheetCell, data: DataProxy): CellDict {
  const dict: CellDict = {};
  const add = (other: SheetCell, row: number, column: number) => {
    const key = getBindingKey(other);
    if (key) dict[key] = valueOfCell(data, other, row, column);
  };
  const origin = cell.o_r ?? ri;
  if (getBindingKey(cell) || cell.o_r !== undefined) {
    for (let row = ri - 1; row >= 0; row--) {
      // Rows of the same or a later row of the template are no headers, and need not be made to see that.
      if ((getTemplateRowOf(data, row) ?? -1) >= origin) continue;
      const merge = data.merges.at(row, ci);
      const [top, left] = merge ? [merge.sr, merge.sc] : [row, ci];
      const above = data.getCell(top, left);
      if (above?.o_r !== undefined && above.o_r < origin) add(above, top, left);
      row = top;
    }
  }
  for (const { cells } of data.rows.iterateRange({ sr: ri, er: ri, sc: 0, ec: data.cols.len - 1 })) {
    for (const found of cells) add(found.cell, found.row, found.col);
  }
  return { ...dict, ...cell.PenetrateDict };
}

/** By which viewers know that another report is to open. */
const DRILL = 'penetrate';
const TARGETS: Record<number, string> = { 1: '_blank', 2: '_self' };

/** Does what a cell's link says: opens an address, shows another sheet, or tells the viewer. */
export function linksEvent(
  link: CellLink | undefined,
  cell: SheetCell,
  workbook: Pick<WorkbookFace, 'sheet' | 'showSheet'>,
  ri: number,
  ci: number,
): void {
  if (!link || (!('url' in link && link.url) && !('reportId' in link && link.reportId))) return;
  const { sheet } = workbook;
  const dict = getCellDict(ri, ci, cell, sheet.data);
  if (link.type === 2 && 'url' in link) {
    const open = sheet.data.settings.openAddress ?? openAddress;
    const target = TARGETS[link.openType];
    if (target) open(addressOf(link, getBindingKey(cell) ? dict : {}), target);
  } else if (link.type === 3 && 'url' in link) {
    if (link.url !== sheet.data.name) workbook.showSheet?.(link.url);
  } else if ('reportId' in link) {
    // Viewers open the report, and scripts may wait for the name that their author has given it.
    for (const event of new Set([DRILL, link.event || DRILL])) sheet.trigger(event, link, dict);
  }
}

/** The address with the link's parameters: fixed ones, and fields of the cell's row that have a value. */
function addressOf({ url, params }: Extract<CellLink, { url: string }>, dict: CellDict): string {
  const pairs = (params ?? []).flatMap(({ key, type, value }) => {
    if (!key && !value) return [];
    const found = Number(type) === 1 ? dict[value] : value;
    return found === undefined || found === null ? [] : [`${encodeURIComponent(key)}=${encodeURIComponent(found)}`];
  });
  if (pairs.length === 0) return url;
  const [address = '', hash] = url.split(/(?=#)/);
  const joint = /[?&]$/.test(address) ? '' : address.includes('?') ? '&' : '?';
  return address + joint + pairs.join('&') + (hash ?? '');
}
