import type { SheetPaging } from '../../../../contracts/sheet';
import type { DataProxy } from '../../../grid/model/DataProxy';
import { cardPages } from '../../pages/cardPages';
import { enabledRows, placeRepeated, withRepeated } from '../../pages/repeated';
import { countedLines, type RowPage, splitRows } from '../../pages/split';
import { groupRanges } from './byGroups';

export interface SheetPages {
  pages: RowPage[];
  /** The last page gets empty rows up to this number. */
  fill?: number;
}

const BY_ROWS = 1;
export const BY_PAPER = 2;
const BY_GROUPS = 3;

export const isByGroups = ({ type }: SheetPaging): boolean => Number(type) === BY_GROUPS || type === 'perGroup';

const isYes = (value: unknown) => value === true || Number(value) === 1;

/** The pages on which a sheet shows on the screen; nothing for one that isn't paged, or is by paper. */
export function sheetPages(data: DataProxy): SheetPages | undefined {
  const { _sheetPaging: paging, columnsPaging } = data;
  const rowCount = data.rows.len;
  if (columnsPaging) return { pages: cardPages(data, columnsPaging, rowCount) };
  if (!paging || rowCount === 0) return undefined;
  const repeated = () => placeRepeated(data, rowCount, enabledRows(paging));
  const count = Math.floor(Number(paging.count));
  if (Number(paging.type) === BY_ROWS && count > 0) {
    const isFilled = isYes(paging.tailFill) || isYes(paging.fill);
    return { pages: splitRows(countedLines, rowCount, count, repeated()), ...(isFilled && { fill: count }) };
  }
  if (!isByGroups(paging)) return undefined;
  const ranges = groupRanges(data, paging, rowCount);
  return ranges.length > 0 ? { pages: withRepeated(ranges, repeated()) } : undefined;
}
