import type { Axis } from '../../grid/contracts';

/** Rows or columns that follow one another, both ends included. */
export interface Span {
  first: number;
  last: number;
}

/** What stands on one page, from the top down. */
export interface RowPage {
  /** Rows from above that stand here again. */
  head?: Span;
  rows: Span[];
  /** Empty rows that fill the last page above its foot: each is like the one with this number. */
  fill?: readonly number[];
  foot?: Span;
}

export interface RepeatedRows {
  head?: Span;
  foot?: Span;
}

/** The lengths of lines in a row: pixels for paper, 1 for pages that hold a number of rows. */
export type Lengths = Pick<Axis, 'start' | 'at'>;

/** Every line counts the same. */
export const countedLines: Lengths = {
  start: (index) => index,
  at: (distance) => ({ index: Math.floor(distance), start: Math.floor(distance), size: 1, beyond: false }),
};

export const lengthOf = (lengths: Lengths, { first, last }: Span): number =>
  lengths.start(last + 1) - lengths.start(first);

/**
 * Pages of the first `count` rows, each with `room` for them. Foot rows stand on every page and head rows on each behind
 * them; all others stand on one. Repeated rows that would leave the others no room are not repeated, and a row that no
 * page can hold has one to itself.
 */
export function splitRows(lengths: Lengths, count: number, room: number, repeated: RepeatedRows = {}): RowPage[] {
  const inside = (span: Span | undefined) =>
    span && span.first < count ? { first: span.first, last: Math.min(span.last, count - 1) } : undefined;
  const sizeOf = (span: Span | undefined) => (span ? lengthOf(lengths, span) : 0);
  let [head, foot] = [inside(repeated.head), inside(repeated.foot)];
  if (sizeOf(head) + sizeOf(foot) >= room) [head, foot] = [undefined, undefined];
  const [headSize, footSize] = [sizeOf(head), sizeOf(foot)];
  const own = foot
    ? [
        { first: 0, last: foot.first - 1 },
        { first: foot.last + 1, last: count - 1 },
      ]
    : [{ first: 0, last: count - 1 }];
  const pages: RowPage[] = [];
  let page: RowPage | undefined;
  let left = 0;
  for (const { first, last } of own) {
    for (let next = first; next <= last; ) {
      if (!page) {
        const isBehindHead = head && next > head.last;
        page = { ...(isBehindHead && { head }), rows: [], ...(foot && { foot }) };
        pages.push(page);
        left = room - footSize - (isBehindHead ? headSize : 0);
      }
      const hit = lengths.at(lengths.start(next) + Math.max(left, 0));
      const end = Math.min(hit.beyond ? last + 1 : hit.index, last + 1);
      if (end <= next && page.rows.length > 0) {
        page = undefined;
        continue;
      }
      const rows = { first: next, last: Math.max(end - 1, next) };
      page.rows.push(rows);
      left -= lengthOf(lengths, rows);
      next = rows.last + 1;
    }
  }
  if (pages.length === 0 && foot) pages.push({ rows: [foot] });
  return pages;
}

/** The pages with as many empty rows on the last one as there is room for, all like this row, or like its own last one. */
export function fillLast(pages: readonly RowPage[], lengths: Lengths, room: number, like?: number): RowPage[] {
  const page = pages.at(-1);
  if (!page) return [];
  const { head, rows, foot } = page;
  const row = like ?? rows.at(-1)!.last;
  const used = [head, ...rows, foot].reduce((sum, span) => sum + (span ? lengthOf(lengths, span) : 0), 0);
  const count = Math.floor((room - used) / lengthOf(lengths, { first: row, last: row }));
  if (!(count > 0 && count <= MOST_FILLED)) return [...pages];
  return [...pages.slice(0, -1), { ...page, fill: Array(count).fill(row) }];
}

/** A page of more rows than these is meant to hold them all. */
const MOST_FILLED = 1000;

/** The columns of each page from left to right. */
export const splitColumns = (lengths: Lengths, count: number, room: number): Span[] =>
  splitRows(lengths, count, room).map(({ rows }) => ({ first: rows[0]!.first, last: rows.at(-1)!.last }));
