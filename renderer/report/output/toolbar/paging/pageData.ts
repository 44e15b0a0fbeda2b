import type { CellStyle, Rect, RowRecord, SheetCell, SheetRecord } from '../../../../contracts/sheet';
import { cellName, intersection, rangeName } from '../../../../kernel/cells/addresses';
import { cloneRowDeep } from '../../../engine';
import { hasTemplate } from '../../../grid/cells/templates';
import type { DataProxy } from '../../../grid/model/DataProxy';
import { formulaOf } from '../../../grid/model/formulaTypes';
import { placeStyle } from '../../../grid/model/styles';
import { getTemplateRowOf, valueOfCell } from '../../../grid/reader';
import { readsPage, withPageValue } from '../../pages/pageFormulas';
import type { RowPage, Span } from '../../pages/split';

/** Rows of the whole sheet, or an empty one that only has the lines of that row. */
interface Part extends Span {
  isEmpty?: boolean;
}

/** What a page shows, from the top down. */
const partsOf = ({ head, rows, fill = [], foot }: RowPage): Part[] => [
  ...(head ? [head] : []),
  ...rows,
  ...fill.map((row) => ({ first: row, last: row, isEmpty: true })),
  ...(foot ? [foot] : []),
];

/** The rows of the whole sheet that a page shows, from the top down; nothing where it has an empty one. */
export const rowsOfPage = (page: RowPage): (number | undefined)[] =>
  partsOf(page).flatMap(({ first, last, isEmpty }) =>
    Array.from({ length: last - first + 1 }, (_, step) => (isEmpty ? undefined : first + step)),
  );

/**
 * A formula shows what it comes to in the whole sheet, or for the page that it names. One with page numbers or parameters
 * is computed when it is shown.
 */
function cellOfPage(whole: DataProxy, cell: SheetCell, row: number, column: number, page: RowPage): SheetCell {
  if (readsPage(cell)) return withPageValue(whole, cell, row, column, page);
  const isFixed = formulaOf(cell.text) !== undefined && !hasTemplate(String(cell.text));
  return isFixed ? { ...cell, cacheResult: valueOfCell(whole, cell, row, column) } : cell;
}

function rowOfPage(whole: DataProxy, row: number, page: RowPage): RowRecord {
  const record = whole.rows.get(row);
  const { cells } = cloneRowDeep(record ?? undefined);
  for (const key in cells) cells[key] = cellOfPage(whole, cells[key]!, row, Number(key), page);
  return { cells, height: whole.rows.getHeight(row), ...(whole.rows.isHide(row) && { hide: true }) };
}

/** The lines of a row go on where its table ends. Cards have none between them. */
function emptyRow(whole: DataProxy, row: number, styles: CellStyle[]): RowRecord {
  const cells: RowRecord['cells'] = {};
  for (const key in whole.columnsPaging ? undefined : whole.rows.get(row)?.cells) {
    const { border } = whole.getCellStyle(row, Number(key)) ?? {};
    if (border) cells[Number(key)] = { text: '', styleRef: placeStyle(styles, { border }) };
  }
  return { cells, height: whole.rows.getHeight(row) };
}

/** One page of a sheet as the grid loads it: all but its rows, merges and styles is that of the whole sheet. */
export function pageRecord(whole: DataProxy, page: RowPage): Partial<SheetRecord> {
  const rowNumbers = rowsOfPage(page);
  const rows: SheetRecord['rows'] = { len: rowNumbers.length };
  const styles = page.fill ? [...whole.styles] : whole.styles;
  const or: Record<number, number> = {};
  let filled = 0;
  for (const [place, row] of rowNumbers.entries()) {
    if (row === undefined) {
      rows[place] = emptyRow(whole, page.fill![filled++]!, styles);
      continue;
    }
    rows[place] = rowOfPage(whole, row, page);
    or[place] = getTemplateRowOf(whole, row) ?? row;
  }
  const merges = mergesOfPage(whole, page);
  for (const { range, anchor, isContinued } of merges) {
    const { cells } = rows[range.sr]!;
    const first = isContinued ? rowOfPage(whole, anchor.sr, page).cells[anchor.sc] : undefined;
    cells[range.sc] = { ...cells[range.sc], ...first, merge: [range.er - range.sr, range.ec - range.sc] };
  }
  // Only rows that are there can stand still.
  const [frozenRows, frozenColumns] = whole.freeze;
  const isFrozen = rowNumbers.slice(0, frozenRows).every((row, place) => row === place);
  const frozen = isFrozen ? frozenRows : page.head ? page.head.last - page.head.first + 1 : 0;
  return {
    rows,
    styles,
    or,
    merges: merges.map(({ range }) => rangeName(range)),
    freeze: cellName(frozen, frozenColumns),
    waterMaskImageConfig: picturesOfPage(whole, rowNumbers),
  };
}

/** The pictures over the cells of these rows, where they stand on the page. */
function picturesOfPage({ waterMaskImageConfig = {} }: DataProxy, rows: readonly (number | undefined)[]) {
  const pictures = Object.entries(waterMaskImageConfig);
  const places = new Map(pictures.length > 0 ? rows.map((row, place) => [row, place]) : []);
  return Object.fromEntries(
    pictures.flatMap(([key, picture]) => {
      const [row, column] = key.split(':').map(Number);
      const place = places.get(row!);
      return place === undefined ? [] : [[`${place}:${column}`, picture]];
    }),
  );
}

interface PageMerge {
  /** By the rows of the page. */
  range: Rect;
  /** The whole one, in the whole sheet. */
  anchor: Rect;
  /** It began on another page. */
  isContinued: boolean;
}

function mergesOfPage(whole: DataProxy, page: RowPage): PageMerge[] {
  let top = 0;
  return partsOf(page).flatMap(({ first, last, isEmpty }) => {
    const offset = top - first;
    top += last - first + 1;
    const span = { sr: first, er: last, sc: 0, ec: whole.cols.len - 1 };
    return whole.merges.query(span).flatMap((anchor) => {
      const part = intersection(anchor, span);
      if (!part || (isEmpty && (part.sc === part.ec || whole.columnsPaging))) return [];
      const range = { ...part, sr: part.sr + offset, er: part.er + offset };
      return [{ range, anchor, isContinued: !isEmpty && part.sr !== anchor.sr }];
    });
  });
}
