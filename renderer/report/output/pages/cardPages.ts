import type { ColumnsPaging } from '../../../contracts/sheet';
import type { DataProxy } from '../../grid/model/DataProxy';
import { enabledRows, fillsLastPage, placeRepeated, withRepeated } from './repeated';
import { type Lengths, lengthOf, type RowPage, type Span } from './split';

/** The paper that the pages have to fit. */
interface Paper {
  lengths: Lengths;
  room: number;
}

/**
 * The pages of labels or cards in columns: each has as many rows as its cards take. One that is higher than the paper goes
 * on behind it, and no card is cut in two.
 */
export function cardPages(data: DataProxy, paging: ColumnsPaging, rowCount: number, paper?: Paper): RowPage[] {
  const { itemsPerColumn, subsequentItemsPerColumn = itemsPerColumn, startRow = 0 } = paging;
  const stride = Math.max(1, paging.blockRowStride);
  const repeated = placeRepeated(data, rowCount, enabledRows(paging));
  const isFilled = fillsLastPage(data._sheetPaging);
  const pages: Span[] = [];
  let next = Math.max(1, startRow + itemsPerColumn * stride);
  let end = 0;
  for (let first = 0; first < rowCount; first = next, next += Math.max(1, subsequentItemsPerColumn) * stride) {
    end = next;
    pages.push({ first, last: Math.min(next, rowCount) - 1 });
  }
  if (!paper) {
    const shown = withRepeated(pages, repeated);
    return isFilled ? fillCards(shown, repeated.foot, stride, end) : shown;
  }

  const { lengths, room } = paper;
  const fits = ({ first, last }: Span): boolean => {
    const [{ head, foot } = {}] = withRepeated([{ first, last }], repeated);
    // The empty rows behind its last card may lie in the margin.
    const rows = { first, last: Math.max(first, last - (paging.itemGapRows ?? 0)) };
    return [head, rows, foot].reduce((sum, span) => sum + (span ? lengthOf(lengths, span) : 0), 0) <= room;
  };
  const parts = pages.flatMap((page) => {
    const firstCard = page.first === 0 ? startRow : page.first;
    return betweenCards(page, firstCard + stride, stride, fits);
  });
  const printed = withRepeated(parts, repeated);
  return isFilled ? fillCards(printed, repeated.foot, stride) : printed;
}

/** The foot of the last page stands where it is on the others, below empty rows as high as those of a card. */
function fillCards(pages: readonly RowPage[], foot: Span | undefined, stride: number, end = 0): RowPage[] {
  const page = pages.at(-1);
  if (!page) return [];
  const { first, last } = page.rows[0]!;
  const hasFoot = foot !== undefined && foot.first > first && foot.last === last;
  const below = hasFoot ? foot.first : last + 1;
  const fill = Array.from({ length: Math.max(0, end - below) }, (_, place) => below - stride + (place % stride));
  return [...pages.slice(0, -1), { ...page, rows: [{ first, last: below - 1 }], fill, ...(hasFoot && { foot }) }];
}

/** The parts of a page that fit, each up to the end of a card. A card that is higher than the paper has one to itself. */
function betweenCards(page: Span, secondCard: number, stride: number, fits: (part: Span) => boolean): Span[] {
  if (fits(page)) return [page];
  const parts: Span[] = [];
  let part = { first: page.first, last: Math.min(secondCard - 1, page.last) };
  while (part.last < page.last) {
    const last = Math.min(part.last + stride, page.last);
    const longer = { first: part.first, last };
    if (fits(longer)) {
      part = longer;
    } else {
      parts.push(part);
      part = { first: part.last + 1, last };
    }
  }
  return [...parts, part];
}
