/*
 * Cuts a sheet into the pages shown on the screen, each with its ranges of rows. Paging by columns
 * is looked at first and goes to cardPages; then rows are split by a fixed count, or each range
 * that groupRanges finds becomes a page. Where none of this applies the answer is undefined.
 */
import type { SheetPaging } from '../../../../contracts/sheet';
import type { DataProxy } from '../../../grid/model/DataProxy';
import { cardPages } from '../../pages/cardPages';
import { enabledRows, fillsLastPage, lastOfList, placeRepeated, repeatInGroups } from '../../pages/repeated';
import { countedLines, fillLast, type RowPage, splitRows } from '../../pages/split';
import { groupRanges } from './byGroups';

const BY_ROWS = 1;
export const BY_PAPER = 2;
const BY_GROUPS = 3;

export const isByGroups = ({ type }: SheetPaging): boolean => Number(type) === BY_GROUPS || type === 'perGroup';

/** The pages on which a sheet shows on the screen; nothing for one that isn't paged, or is by paper. */
export function sheetPages(data: DataProxy): RowPage[] | undefined {
  const { _sheetPaging: paging, columnsPaging } = data;
  const rowCount = data.rows.len;
  if (columnsPaging) return cardPages(data, columnsPaging, rowCount);
  if (!paging || rowCount === 0) return undefined;
  // A count of 2.7 becomes 2; 0.5, or a text that is no number, fails the test below and leaves
  // the sheet without pages.
  const count = Math.floor(Number(paging.count));
  if (Number(paging.type) === BY_ROWS && count > 0) {
    const pages = splitRows(countedLines, rowCount, count, placeRepeated(data, rowCount, enabledRows(paging)));
    return fillsLastPage(paging) ? fillLast(pages, countedLines, count, lastOfList(data)) : pages;
  }
  if (!isByGroups(paging)) return undefined;
  const pages = groupRanges(data, paging, rowCount).map((range) => ({ rows: [range] }));
  return pages.length > 0 ? repeatInGroups(data, pages, enabledRows(paging)) : undefined;
}
