import type { SheetPaging } from '../../../contracts/sheet';
import type { DataProxy } from '../../grid/model/DataProxy';
import { getTemplateRowOf } from '../../grid/reader';
import { repeatedRows } from './settings';
import type { RepeatedRows, RowPage, Span } from './split';

/** Whether a row of the finished sheet is one of these of its template. */
const isOf = (data: DataProxy, span: Span) => (row: number) => {
  const templateRow = getTemplateRowOf(data, row) ?? row;
  return templateRow >= span.first && templateRow <= span.last;
};

/**
 * Where the repeated rows of a template stand in the finished sheet: its head rows where they come first, its foot rows
 * where they come last.
 */
export function placeRepeated(data: DataProxy, count: number, { head, foot }: RepeatedRows): RepeatedRows {
  const find = (span: Span | undefined, from: number, step: 1 | -1): Span | undefined => {
    if (!span) return undefined;
    const isOwn = isOf(data, span);
    let row = from;
    while (row >= 0 && row < count && !isOwn(row)) row += step;
    if (row < 0 || row >= count) return undefined;
    let end = row;
    while (end + step >= 0 && end + step < count && isOwn(end + step)) end += step;
    return { first: Math.min(row, end), last: Math.max(row, end) };
  };
  return { head: find(head, 0, 1), foot: find(foot, count - 1, -1) };
}

/** The repeated rows that paging settings have switched on. */
export const enabledRows = ({
  repeatRowHead,
  repeatRowFoot,
}: Pick<SheetPaging, 'repeatRowHead' | 'repeatRowFoot'>): RepeatedRows =>
  repeatedRows({
    ...(repeatRowHead?.enable && { repeatRowHead }),
    ...(repeatRowFoot?.enable && { repeatRowFoot }),
  });

const isYes = (value: unknown) => value === true || Number(value) === 1;

/** Whether the last page is to be as long as the others. */
export const fillsLastPage = ({ tailFill, fill }: Partial<SheetPaging> = {}): boolean => isYes(tailFill) || isYes(fill);

/** The last row of a list, below another one of its kind. What stands under the list may look otherwise. */
export function lastOfList(data: DataProxy): number | undefined {
  let below = getTemplateRowOf(data, data.rows.len - 1);
  for (let row = data.rows.len - 1; row > 0; row--) {
    const above = getTemplateRowOf(data, row - 1);
    if (above !== undefined && above === below) return row;
    below = above;
  }
  return undefined;
}

/** Pages of rows that follow one another. Each has the repeated rows that it doesn't have anyway. */
export const withRepeated = (ranges: readonly Span[], { head, foot }: RepeatedRows): RowPage[] =>
  ranges.map((range) => ({
    ...(head && range.first > head.last && { head }),
    rows: [range],
    ...(foot && range.last < foot.first && { foot }),
  }));

/** The same for pages of groups: one that has such rows of its own goes without those of another group. */
export function repeatInGroups(data: DataProxy, pages: readonly RowPage[], repeated: RepeatedRows): RowPage[] {
  const placed = placeRepeated(data, data.rows.len, repeated);
  const lacks = ({ rows }: RowPage, span: Span | undefined) => {
    const isOwn = span && isOf(data, span);
    return isOwn && !rows.some(({ first, last }) => rowsFrom(first, last).some(isOwn));
  };
  return pages.map((page) => ({
    ...(lacks(page, repeated.head) && { head: placed.head }),
    ...(lacks(page, repeated.foot) && { foot: placed.foot }),
    ...page,
  }));
}

const rowsFrom = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, step) => first + step);
