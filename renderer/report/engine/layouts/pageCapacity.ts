import type { Rect } from '../../../contracts/sheet';
import type { Id, Json } from '../../../contracts/widget';
import { DEFAULT_MARGINS, marginToPx, PAPER_SIZES, PrintUnit, switchPrintUnitToPx } from '../../../kernel/paper';
import { isRecord, recordOf } from '../../../kernel/records';
import { DEFAULT_ROW_HEIGHT, repeatedRows } from '../analyze/reportSettings';
import type { ModelRow } from '../read/model';

/** How many items of a report in columns stand in one column of a page, and where each of them goes. */
export interface PageCapacity {
  itemsPerColumn: number;
  /** Of every page after the first one, which has the rows around the items too. */
  subsequentItemsPerColumn: number;
}

export interface ColumnSlot {
  pageIndex: number;
  /** The item's row among the items of its page, and its column. */
  rowSlot: number;
  colSlot: number;
  /** The rows of items on all pages before. */
  pageRowOffset: number;
}

export interface ColumnsRuntimeConfig {
  count: number;
  direction: 'down' | 'right';
  itemGapRows: number;
  itemGapCols: number;
  defaultRowHeight: number;
}

const PAPER_PAGES = 2;
const PAGES_OF_ROWS = 1;
const LANDSCAPE = '1';

const firstOf = (record: Json, ...keys: string[]): unknown =>
  keys.map((key) => record[key]).find((value) => value !== undefined && value !== null);

const positive = (value: unknown): number | undefined => {
  const number = Number(value);
  return number > 0 && Number.isFinite(number) ? number : undefined;
};

const numberOr = (value: unknown, fallback: number) => {
  const number = Number(value);
  return value === undefined || value === null || Number.isNaN(number) ? fallback : number;
};

export const normalizeColumnsRuntimeConfig = (setting: Json): ColumnsRuntimeConfig => ({
  count: Math.max(1, Math.floor(positive(firstOf(setting, 'count', 'columns', 'columnCount')) ?? 1)),
  direction: setting.direction === 'right' ? 'right' : 'down',
  itemGapRows: numberOr(setting.itemGapRows, 0),
  itemGapCols: numberOr(firstOf(setting, 'itemGapCols', 'spacing', 'gap'), 0),
  defaultRowHeight: numberOr(setting.defaultRowHeight, 0) || DEFAULT_ROW_HEIGHT,
});

function countRepeatRows(block: unknown): number {
  const rows = repeatedRows(block);
  return rows ? rows[1] - rows[0] + 1 : 0;
}

export interface ColumnItems {
  /** The rows of the template that each item has, and their range. */
  groupRows: readonly ModelRow[];
  range: Rect;
  count: number;
  /** The row of the sheet where the first item stands. */
  startRow: number;
}

/** A number that is set counts first, then the page: its rows or its height. Without any, one page holds all. */
export function resolveColumnPageCapacity(setting: Json, items: ColumnItems): PageCapacity {
  const { groupRows, range, count, startRow } = items;
  const config = normalizeColumnsRuntimeConfig(setting);
  const everyPage = (number: number) => ({ itemsPerColumn: number, subsequentItemsPerColumn: number });
  const fixed = positive(firstOf(setting, 'itemsPerColumn', 'rowsPerColumn'));
  if (fixed) return everyPage(Math.max(1, Math.floor(fixed)));
  const balanced = everyPage(Math.max(1, Math.ceil(count / config.count)));
  if (setting.capacityMode === 'balanced') return balanced;

  const context = firstOf(setting, 'pageLayoutContext', 'pageContext', 'printContext');
  const page: Json = recordOf(context);
  const fixedByPage = positive(firstOf(page, 'itemsPerColumn', 'rowsPerColumn', 'pageSize'));
  if (fixedByPage) return everyPage(Math.max(1, Math.floor(fixedByPage)));

  const gapRows = Math.max(0, config.itemGapRows);
  /** The last item of a column needs no gap behind it. */
  const fitting = (room: number, gap: number, stride: number) => Math.max(1, Math.floor((room + gap) / stride));
  const rowsPerPage = Number(page.type) === PAGES_OF_ROWS ? positive(page.count) : undefined;
  if (rowsPerPage) {
    const stride = range.er - range.sr + 1 + gapRows;
    const foot = countRepeatRows(setting.repeatRowFoot);
    return {
      itemsPerColumn: fitting(rowsPerPage - startRow - foot, gapRows, stride),
      subsequentItemsPerColumn: fitting(rowsPerPage - countRepeatRows(setting.repeatRowHead) - foot, gapRows, stride),
    };
  }

  const available = getAvailablePageHeight(page);
  const heights = new Map(groupRows.map(({ index, height }) => [index, height]));
  let height = gapRows * config.defaultRowHeight;
  const gap = height;
  for (let row = range.sr; row <= range.er; row++) height += heights.get(row) ?? config.defaultRowHeight;
  if (available <= 0 || height <= 0) return balanced;
  const around = numberOr(firstOf(setting, 'staticTemplateHeight', 'fixedTemplateHeight', 'nonDataHeight'), 0);
  return {
    itemsPerColumn: fitting(Math.max(0, available - around), gap, height),
    subsequentItemsPerColumn: fitting(available, gap, height),
  };
}

/** What a page has between its margins and repeated rows, in pixels; 0 when its settings tell no height. */
export function getAvailablePageHeight(context: unknown): number {
  if (!isRecord(context)) return 0;
  const given = positive(firstOf(context, 'printableHeight', 'contentHeight', 'availableHeight'));
  if (given) return given;
  const layout = getPrintPageLayout(context) ?? pixelLayout(context);
  if (!layout) return 0;
  const repeated =
    numberOr(firstOf(context, 'headerHeight', 'repeatHeaderHeight'), 0) +
    numberOr(firstOf(context, 'footerHeight', 'repeatFooterHeight'), 0);
  const room = layout.paperHeight - layout.marginTop - layout.marginBottom - repeated;
  return Math.max(0, room / (numberOr(context.scale, 1) || 1));
}

interface PrintPageLayout {
  paperHeight: number;
  marginTop: number;
  marginBottom: number;
}

function getPrintPageLayout(context: Json): PrintPageLayout | undefined {
  const isPaper = context.type === PAPER_PAGES || (context.type === 'preview' && context.mode === 'paper');
  const own = isRecord(context.paper) && isRecord(context.paper.params) ? context.paper.params : undefined;
  const paper = own ?? (isPaper ? { unit: PrintUnit.Inch, ...PAPER_SIZES[2] } : undefined);
  if (!paper) return undefined;
  const toPixels = (length: unknown) => positive(switchPrintUnitToPx(length, (paper.unit ?? PrintUnit.Inch) as Id));
  const [width, height] = [toPixels(paper.width), toPixels(paper.height)];
  if (!width || !height) return undefined;
  const params: Json = recordOf(context.params);
  const padding = firstOf(params, 'padding') ?? context.padding ?? (isRecord(context.params) ? {} : DEFAULT_MARGINS);
  const marginOf = (side: 'top' | 'bottom') => marginToPx(recordOf(recordOf(padding)[side]), params.paddingType);
  const isLandscape = String(params.direction ?? context.direction) === LANDSCAPE;
  return { paperHeight: isLandscape ? width : height, marginTop: marginOf('top'), marginBottom: marginOf('bottom') };
}

/** A page may also be given in pixels. */
function pixelLayout(context: Json): PrintPageLayout | undefined {
  const paperHeight = positive(firstOf(context, 'paperHeight', 'height'));
  if (!paperHeight) return undefined;
  const margins: Json = recordOf(context.margins);
  return {
    paperHeight,
    marginTop: numberOr(firstOf(context, 'marginTop', 'top') ?? margins.top, 0),
    marginBottom: numberOr(firstOf(context, 'marginBottom', 'bottom') ?? margins.bottom, 0),
  };
}

/** Items fill a page across, or one column of it after the other. */
export function getColumnSlot(
  item: number,
  { count, direction }: Pick<ColumnsRuntimeConfig, 'count' | 'direction'>,
  { itemsPerColumn, subsequentItemsPerColumn }: PageCapacity,
): ColumnSlot {
  const [firstPage, laterPage] = [count * itemsPerColumn, count * subsequentItemsPerColumn];
  const isFirst = item < firstPage;
  const later = item - firstPage;
  const pageIndex = isFirst ? 0 : 1 + Math.floor(later / laterPage);
  const place = isFirst ? item : later % laterPage;
  const perColumn = isFirst ? itemsPerColumn : subsequentItemsPerColumn;
  return {
    pageIndex,
    rowSlot: direction === 'right' ? Math.floor(place / count) : place % perColumn,
    colSlot: direction === 'right' ? place % count : Math.floor(place / perColumn),
    pageRowOffset: isFirst ? 0 : itemsPerColumn + (pageIndex - 1) * subsequentItemsPerColumn,
  };
}
