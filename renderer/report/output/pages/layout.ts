import type { PrintOptions, SheetRecord } from '../../../contracts/sheet';
import { endOfPictures } from '../../grid/cells/overPictures';
import type { DataProxy } from '../../grid/model/DataProxy';
import type { ChartPicture } from '../../grid/view/charts/ChartsElement';
import { cardPages } from './cardPages';
import { fillsLastPage, lastOfList, placeRepeated } from './repeated';
import { defaultPrintOptions, getPaperWH, isLandscape, type PaperGeometry, repeatedRows } from './settings';
import { fillLast, type Lengths, lengthOf, type RowPage, type Span, splitColumns, splitRows } from './split';

/** A page of a sheet before it is drawn. */
export interface SheetPage {
  rows: RowPage;
  columns: Span;
}

/** How a sheet lies on its pages. */
export interface SheetLayout {
  data: DataProxy;
  paper: PaperGeometry;
  isLandscape: boolean;
  /** Below 1 for a sheet that was made as narrow as its paper. */
  scale: number;
  pages: SheetPage[];
  /** Where its lines are, and behind them as many as its charts need. */
  rows: Lengths;
  columns: Lengths;
  charts: readonly ChartPicture[];
}

const LINE = 25;

/** Lines behind the last one, as far as a chart or a picture reaches. */
function extended(lengths: Lengths, count: number, end: number): { lengths: Lengths; count: number } {
  const total = lengths.start(count);
  if (end <= total) return { lengths, count };
  const at: Lengths['at'] = (distance) => {
    if (distance < total) return lengths.at(distance);
    const step = Math.floor((distance - total) / LINE);
    return { index: count + step, start: total + step * LINE, size: LINE, beyond: false };
  };
  const start = (index: number) => (index <= count ? lengths.start(index) : total + (index - count) * LINE);
  return { lengths: { start, at }, count: count + Math.ceil((end - total) / LINE) };
}

const BY_ROWS = 1;
/** Paging by paper has repeated rows of its own. */
const BY_PAPER = 2;

/** The print settings of a sheet; on the pages of a report that is paged by paper, with the rows that repeat there. */
export function printSettingsOf({
  printOptions = defaultPrintOptions,
  _sheetPaging: paging,
}: Pick<SheetRecord, 'printOptions' | '_sheetPaging'>): PrintOptions {
  if (Number(paging?.type) !== BY_PAPER) return printOptions;
  const { repeatRowHead, repeatRowFoot } = paging!;
  const repeat = {
    ...(repeatRowHead?.enable && { repeatRowHead }),
    ...(repeatRowFoot?.enable && { repeatRowFoot }),
  };
  return { ...printOptions, repeat };
}

const scaleOf = ({ params }: PrintOptions, width: number, { iwidth }: PaperGeometry): number =>
  params?.autoFill && width > iwidth ? iwidth / width : 1;

/** Labels and cards lie on paper as on the screen; all other rows fill it. */
function rowPages(data: DataProxy, lengths: Lengths, count: number, room: number, { repeat }: PrintOptions): RowPage[] {
  if (data.columnsPaging) return cardPages(data, data.columnsPaging, count, { lengths, room });
  const pages = splitRows(lengths, count, room, placeRepeated(data, count, repeatedRows(repeat)));
  const { _sheetPaging: paging } = data;
  const isFilled = paging && [BY_ROWS, BY_PAPER].includes(Number(paging.type)) && fillsLastPage(paging);
  return isFilled ? fillLast(pages, lengths, room, lastOfList(data)) : pages;
}

/** Where printed pages end on a sheet, also behind what stands there so far. */
export function pageEnds(data: DataProxy, settings: PrintOptions): { x: number[]; y: number[] } {
  const { rows, cols } = data;
  const paper = getPaperWH(settings);
  if (paper.iwidth <= 0 || paper.iheight <= 0) return { x: [], y: [] };
  const scale = scaleOf(settings, cols.axis.start(data.contentRange().eci), paper);
  const down = rowPages(data, rows.axis, rows.len, paper.iheight / scale, settings);
  const across = splitColumns(cols.axis, cols.len, paper.iwidth / scale + 0.5);
  return {
    x: across.slice(0, -1).map(({ last }) => cols.axis.start(last + 1)),
    y: down.slice(0, -1).map((page) => rows.axis.start(page.rows.at(-1)!.last + 1)),
  };
}

/** The pages of a sheet: down first, then to the right. */
export function layOutSheet(
  data: DataProxy,
  settings = printSettingsOf(data),
  charts: readonly ChartPicture[] = [],
): SheetLayout {
  const { eri, eci } = data.contentRange();
  const paper = getPaperWH(settings);
  const pictures = endOfPictures(data.waterMaskImageConfig, { rows: data.rows.axis, cols: data.cols.axis });
  const right = Math.max(pictures.right, ...charts.map(({ x, width: chartWidth }) => x + chartWidth));
  const bottom = Math.max(pictures.bottom, ...charts.map(({ y, height }) => y + height));
  const { lengths: rows, count: rowCount } = extended(data.rows.axis, eri, bottom);
  const { lengths: columns, count: columnCount } = extended(data.cols.axis, eci, right);
  const width = columnCount > 0 ? lengthOf(columns, { first: 0, last: columnCount - 1 }) : 0;
  const scale = scaleOf(settings, width, paper);
  const down = rowPages(data, rows, rowCount, paper.iheight / scale, settings);
  // What rounding has left over gets no page.
  const columnPages = splitColumns(columns, columnCount, paper.iwidth / scale + 0.5);
  return {
    data,
    paper,
    isLandscape: isLandscape(settings),
    scale,
    pages: columnPages.flatMap((span) => down.map((page) => ({ rows: page, columns: span }))),
    rows,
    columns,
    charts,
  };
}
