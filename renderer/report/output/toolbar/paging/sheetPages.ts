import type { ColumnsPaging, SheetPaging } from '../../../../contracts/sheet';
import type { DataProxy } from '../../../grid/model/DataProxy';
import { placeRepeated } from '../../pages/layout';
import { repeatedRows } from '../../pages/settings';
import { countedLines, type RepeatedRows, type RowPage, type Span, splitRows } from '../../pages/split';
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

const enabled = ({ repeatRowHead, repeatRowFoot }: Pick<SheetPaging, 'repeatRowHead' | 'repeatRowFoot'>) =>
  repeatedRows({
    ...(repeatRowHead?.enable && { repeatRowHead }),
    ...(repeatRowFoot?.enable && { repeatRowFoot }),
  });

/** The pages on which a sheet shows on the screen; nothing for one that isn't paged, or is by paper. */
export function sheetPages(data: DataProxy): SheetPages | undefined {
  const { _sheetPaging: paging, columnsPaging } = data;
  const rowCount = data.rows.len;
  if (columnsPaging) {
    const repeated = placeRepeated(data, rowCount, enabled(columnsPaging));
    return { pages: columnPages(columnsPaging, rowCount, repeated) };
  }
  if (!paging || rowCount === 0) return undefined;
  const repeated = () => placeRepeated(data, rowCount, enabled(paging));
  const count = Math.floor(Number(paging.count));
  if (Number(paging.type) === BY_ROWS && count > 0) {
    const isFilled = isYes(paging.tailFill) || isYes(paging.fill);
    return { pages: splitRows(countedLines, rowCount, count, repeated()), ...(isFilled && { fill: count }) };
  }
  if (!isByGroups(paging)) return undefined;
  const ranges = groupRanges(data, paging, rowCount);
  return ranges.length > 0 ? { pages: withRepeated(ranges, repeated()) } : undefined;
}

/** Pages of rows that follow one another. Each has the repeated rows that it doesn't have anyway. */
const withRepeated = (ranges: readonly Span[], { head, foot }: RepeatedRows): RowPage[] =>
  ranges.map((range) => ({
    ...(head && range.first > head.last && { head }),
    rows: [range],
    ...(foot && range.last < foot.first && { foot }),
  }));

/** A report in columns has as many rows on a page as its items take. */
function columnPages(
  { itemsPerColumn, subsequentItemsPerColumn = itemsPerColumn, startRow = 0, blockRowStride }: ColumnsPaging,
  rowCount: number,
  repeated: RepeatedRows,
): RowPage[] {
  const ranges: Span[] = [];
  let next = Math.max(1, startRow + itemsPerColumn * blockRowStride);
  const step = Math.max(1, subsequentItemsPerColumn * blockRowStride);
  for (let first = 0; first < rowCount; first = next, next += step) {
    ranges.push({ first, last: Math.min(Math.max(next, first + 1), rowCount) - 1 });
  }
  return withRepeated(ranges, repeated);
}
