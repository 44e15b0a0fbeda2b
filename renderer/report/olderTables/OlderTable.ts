import './olderTables.css';
import { themeManager } from '../../charts/core/theme/ThemeManager';
import type { CellArea, Rect, SheetCell, SheetRecord } from '../../contracts/sheet';
import type { Id } from '../../contracts/widget';
import { Carousel } from '../../dashboard/table/host/carousel';
import { Pager } from '../../dashboard/table/host/pager';
import type { TableRow, TableType } from '../../dashboard/table/model/contracts';
import { resolveTableTheme, type TableTokens } from '../../dashboard/table/theme/tokens';
import { pageOf } from '../../dashboard/table/view/page';
import { sortPositions } from '../../dashboard/table/view/sort';
import { resolveColumnWidths } from '../../dashboard/table/view/widths';
import { deepCopy, type PlainRecord, recordOf } from '../../kernel/records';
import { listen, type Release } from '../../widgets/base/events';
import { LmMessage } from '../../widgets/message/LmMessage';
import type { ViewRules } from '../grid/view/Sheet';
import { Workbook, type WorkbookOptions } from '../grid/workbook/Workbook';
import { printSheets } from '../output/pages/print';
import type { OlderTableOptions, TableBinding, TableDefinition, TableKind, TableModel, TableRows } from './contracts';
import { withTrees } from './fold';
import { tableFormulas } from './formulas';
import { askValues } from './headerFilter';
import { buildModel } from './model';
import { bindFields, toSettings } from './settings';
import { toSheet } from './sheet';

const ROW_HEIGHT = 25;
const BY_ROWS = 1;
const BY_COLUMNS = 2;
const BY_GROUPS = 3;
const PDF_HEIGHT = 1280;
const PDF_MARGIN = 10;
/** Who plays a table without a pause moves it so far in a second, for each step of speed. */
const PIXELS_PER_SECOND = 30;

const NO_ROWS: TableRows = { columns: [], data: [] };
const ORDERS = ['asc', 'desc'] as const;

interface Built {
  model: TableModel;
  chartConfig: PlainRecord;
  tokens: TableTokens;
}

/** A table that the script of a page has made: the model of a dashboard's table, shown in a sheet. */
export class OlderTable extends Workbook {
  readonly formulaLanguage = tableFormulas;
  sheetConfig: TableDefinition;
  sheetData: TableRows;
  dataConfig: TableBinding;
  /** What the reader has chosen in the headers, until the next update. */
  #sort: { columnKey: string; direction: 'asc' | 'desc' } | undefined;
  #chosen = new Map<string, ReadonlySet<string>>();
  private built?: Built;
  #arranged: readonly TableRow[] = [];
  #page = 1;
  #pages = 1;
  /** The view asks for these two while the workbook is still being made. */
  private marked?: readonly Rect[];
  /** What readers have typed, by row and column: it outlasts a turned page. */
  readonly #typed = new Map<string, SheetCell['text']>();
  readonly #pager = new Pager((page) => this.turnTo(Number(page)));
  readonly #carousel: Carousel;
  readonly #releases: Release[];
  #closeFilter: (() => void) | undefined;

  constructor(
    container: HTMLElement,
    options: OlderTableOptions = {},
    definition: TableDefinition = {},
    rows: TableRows = NO_ROWS,
    binding: Partial<TableBinding> = {},
  ) {
    const usual = {
      mode: 'read',
      hideRowCol: true,
      showBottombar: false,
      showToolbar: false,
      showPreviewToolbar: false,
    };
    super(container, { ...usual, ...options });
    this.sheetConfig = deepCopy(definition);
    this.sheetData = rows;
    this.dataConfig = { indexs: [], columns: [], ...binding };
    this.rootEl.append(this.#pager.el);
    this.options.view = {
      width: () => container.clientWidth,
      height: () => container.clientHeight - this.#pager.el.offsetHeight,
      ...options.view,
    };
    const { sheet } = this;
    const rowHeight = () => this.#rowHeight;
    this.#carousel = new Carousel({
      renderer: {
        get scrollTop() {
          return sheet.data.scroll.y;
        },
        get maxScrollTop() {
          return sheet.verticalScrollbar.end;
        },
        scrollTo: ({ top }) => sheet.verticalScrollbar.move({ top }),
        rowGeometry: {
          findIndex: (offset) => Math.floor(offset / rowHeight()),
          getOffset: (index) => index * rowHeight(),
        },
      },
      pages: Object.defineProperties({} as { current: number; total: number }, {
        current: { get: () => this.#page },
        total: { get: () => this.#pages },
      }),
      pixelsPerSecond: PIXELS_PER_SECOND,
      changePage: (page) => this.turnTo(page),
      linkTopRow: () => {},
      finished: () => sheet.trigger('carouselFinished', this.sheetConfig.carousel),
    });
    const pause = (isPaused: boolean) => () => {
      this.#carousel.isPaused = isPaused && Boolean(this.sheetConfig.carousel?.mouseHover);
    };
    this.#releases = [
      sheet.on('icon-click', (_cell, _ri, ci, kind) => this.#onIcon(ci, kind)),
      sheet.on('cell-edited', (cell, ri, ci) => this.#keepTyped(cell, ri, ci)),
      listen(this.rootEl, 'mouseenter', pause(true)),
      listen(this.rootEl, 'mouseleave', pause(false)),
    ];
    this.#build();
  }

  get sheetType(): string {
    return 'table';
  }

  protected override get rules(): ViewRules {
    return { highlights: () => this.marked ?? [], ground: () => this.#ground };
  }

  get #ground(): string {
    return themeManager.tokens.surfaceBg;
  }

  private get table(): Built {
    return this.built!;
  }

  get #kind(): TableKind {
    return ([2, 3] as const).find((kind) => kind === Number((this.options as OlderTableOptions).type)) ?? 1;
  }

  get #rowHeight(): number {
    return Number(this.sheetConfig.body?.height) || ROW_HEIGHT;
  }

  // ---- from the definition to the sheet

  #build(): void {
    const kind = this.#kind;
    const binding = bindFields(kind, this.dataConfig);
    try {
      this.built = this.#made(kind, binding, this.sheetData);
    } catch (error) {
      // Old numbers under a new definition would be wrong ones.
      console.error('[lmtable]', error);
      this.built = this.#made(kind, binding, NO_ROWS);
    }
    this.#arrange();
    this.carouselEvent();
  }

  #made(kind: TableKind, binding: TableBinding, rows: TableRows): Built {
    const { model, chartConfig, type } = buildModel(kind, toSettings(kind, this.sheetConfig), rows, binding);
    return { model, chartConfig, tokens: this.#tokensOf(chartConfig, type) };
  }

  #tokensOf(chartConfig: PlainRecord, tableType: TableType): TableTokens {
    const tokens = resolveTableTheme({ chartConfig, tableType, appearanceTokens: {}, pageTokens: themeManager.tokens });
    // Light text of a dark page stays readable on paper.
    const opaque = (colour: string | undefined) => (!colour || colour === 'transparent' ? this.#ground : colour);
    return {
      ...tokens,
      oddRowBackground: opaque(tokens.oddRowBackground),
      evenRowBackground: opaque(tokens.evenRowBackground),
    };
  }

  #arrange(): void {
    const { model } = this.table;
    const positions = new Int32Array(model.rows.length).map((_, place) => place);
    const kept = positions.filter((row) =>
      [...this.#chosen].every(([key, texts]) => {
        const column = model.columns.find((one) => one.key === key);
        return !column || texts.has(model.source.text(row, column.index));
      }),
    );
    sortPositions(kept, model, this.#sort ? [this.#sort] : []);
    this.#arranged = Array.from(kept, (position) => model.rows[position]!);
    this.#page = 1;
    this.#show();
  }

  /** The rows or columns of the page, and how many pages there are. */
  #pageModel(): { model: TableModel; hidden?: (column: number) => boolean } {
    const { model } = this.table;
    const { show, type, size } = this.sheetConfig.basic?.pagination ?? {};
    const kind = show ? Number(type ?? BY_ROWS) : 0;
    this.#pages = 1;
    if (kind === BY_ROWS && Number(size) > 0) {
      const shown = pageOf(model, this.#arranged, { page: this.#page, pageSize: Number(size) });
      this.#pages = shown.meta.totalPages ?? 1;
      return { model: shown };
    }
    const first = model.columns.find(({ kind: own }) => own === 'dimension' || own === 'row-dimension');
    if (kind === BY_GROUPS && first) {
      const groups = new Map<string, TableRow[]>();
      for (const row of this.#arranged) {
        const text = model.source.text(row.position, first.index);
        const known = groups.get(text);
        if (known) known.push(row);
        else groups.set(text, [row]);
      }
      this.#pages = Math.max(groups.size, 1);
      return { model: pageOf(model, [...groups.values()][this.#page - 1] ?? [], { page: 1 }) };
    }
    const whole = pageOf(model, this.#arranged, { page: 1 });
    if (kind !== BY_COLUMNS) return { model: whole };
    const places = columnPages(this.#widths(), whole, this.options.view?.width() ?? 0);
    this.#pages = Math.max(1, ...places);
    return { model: whole, hidden: (column) => places[column] !== 0 && places[column] !== this.#page };
  }

  #widths(): number[] {
    const { model, chartConfig } = this.table;
    const viewportWidth = this.options.view?.width() ?? 0;
    const widths = resolveColumnWidths({ basic: recordOf(chartConfig.basic), columns: model.columns, viewportWidth });
    const { widthCols } = this.sheetConfig.basic ?? {};
    return widths.map((width, column) => ownWidth(widthCols?.[column], viewportWidth) ?? width);
  }

  #record(model: TableModel, hidden?: (column: number) => boolean): SheetRecord {
    const { filter, sort } = this.sheetConfig.basic ?? {};
    const record = toSheet(model, {
      tokens: this.table.tokens,
      widths: this.#widths(),
      rowHeight: this.#rowHeight,
      icons: [...(filter ? (['filter'] as const) : []), ...(sort ? (['sort'] as const) : [])],
      typed: (row, column) => this.#typed.get(`${row}:${column}`),
    });
    for (let column = 0; hidden && column < model.columns.length; column++) {
      if (hidden(column)) record.cols[column]!.hide = true;
    }
    return record;
  }

  #show(): void {
    const { model, hidden } = this.#pageModel();
    const record = this.#record(model, hidden);
    this.marked = [];
    this.sheet.resetScrollXY();
    const { show, size } = this.sheetConfig.basic?.pagination ?? {};
    const meta = { currentPage: this.#page, totalPages: this.#pages, totalRows: this.#arranged.length };
    const paged = { ...model, meta: { ...meta, ...(this.#pages > 1 || show ? { pageSize: Number(size) || 0 } : {}) } };
    this.#pager.show({ show: Boolean(show) }, paged, this.table.tokens);
    this.loadData(record);
  }

  /** Numbers that there are no pages of lead to the first one. */
  turnTo(page: number): void {
    const next = Number.isInteger(page) && page >= 1 && page <= this.#pages ? page : 1;
    if (next === this.#page) return;
    this.#page = next;
    this.#show();
  }

  #keepTyped(cell: SheetCell | null, ri: number, ci: number): void {
    const { model } = this.#pageModel();
    const row = model.rows[ri - model.headerRows.length];
    if (row) this.#typed.set(`${row.key}:${model.columns[ci]?.key}`, cell?.text);
  }

  // ---- what readers do in the header

  #onIcon(ci: number, kind: string): void {
    // A script that listens itself decides alone.
    if (this.sheet.hasListener('icon-click')) return;
    const { model } = this.table;
    const column = model.columns[ci];
    if (!column) return;
    if (kind === 'filter') {
      const texts = new Map<string, number>();
      for (let row = 0; row < model.source.rowCount; row++) {
        if (model.rows[row]!.type === 'total') continue;
        const text = model.source.text(row, ci);
        texts.set(text, (texts.get(text) ?? 0) + 1);
      }
      this.#closeFilter?.();
      this.#closeFilter = askValues({
        title: column.label,
        texts,
        chosen: this.#chosen.get(column.key),
        onConfirm: (chosen) => {
          if (chosen) this.#chosen.set(column.key, chosen);
          else this.#chosen.delete(column.key);
          this.#arrange();
        },
      });
      return;
    }
    const direction = ORDERS.find((order) => order === kind);
    this.#sort = direction && { columnKey: column.key, direction };
    this.#arrange();
  }

  isHeaderInUse(ri: number, ci: number): boolean {
    const { model } = this.built ?? {};
    if (!model || ri >= model.headerRows.length) return false;
    const key = model.columns[ci]?.key;
    return key !== undefined && (this.#sort?.columnKey === key || this.#chosen.has(key));
  }

  // ---- what scripts call

  /** Shows a sheet that a script has saved. */
  override loadData(records: SheetRecord | readonly SheetRecord[], options?: WorkbookOptions, shown = 0): this {
    const sheets = [records].flat() as SheetRecord[];
    return super.loadData(
      sheets.map((sheet) => (sheet.rowProvider ? sheet : withTrees(sheet))),
      options,
      shown,
    );
  }

  /** Shows another definition, other rows or both. What is left out stays, but for the filters of the last definition. */
  update(definition?: TableDefinition, rows?: TableRows, binding?: Partial<TableBinding>): void {
    if (!definition && !rows) return;
    this.#carousel.stop();
    if (binding) this.dataConfig = { indexs: [], columns: [], ...deepCopy(binding) };
    const { filters: _filters, ...known } = this.sheetConfig;
    this.sheetConfig = definition ? deepCopy(definition) : known;
    if (rows) {
      this.sheetData = rows;
      this.#typed.clear();
    }
    this.#sort = undefined;
    this.#chosen = new Map();
    this.#build();
  }

  /** Whether another definition or other rows make another table, and not only another look. */
  isCreateTable(definition: TableDefinition | undefined, rows: TableRows | undefined): boolean {
    if (!rows || !definition || Object.keys(definition).length === 0) return true;
    const parts = ['numberColumns', 'numberColumnsName', 'numberColumnsWidth', 'total'];
    // biome-ignore lint/suspicious/noDoubleEquals: scripts write numbers as texts, too
    return parts.some((part) => definition.basic?.[part] != this.sheetConfig.basic?.[part]);
  }

  updateSpecification(): void {
    this.built = {
      ...this.table,
      ...this.#made(this.#kind, bindFields(this.#kind, this.dataConfig), this.sheetData),
    };
    this.#show();
  }

  /** The widths of the columns; those that are fitted to the view in percent of it. */
  getWidthCols(): (number | string)[] {
    const view = this.options.view?.width() ?? 0;
    const isShare = Number(this.sheetConfig.basic?.widthType) === 2 && view > 0;
    return this.#widths().map((width, column) =>
      isShare && !this.table.model.columns[column]?.isNumber ? `${(width * 100) / view}%` : width,
    );
  }

  /** Marks the rows of a value, or ranges, until the next call. */
  highLight(target: { name: string; value: unknown } | readonly CellArea[], isRange = false): void {
    const ranges = isRange
      ? ([target].flat() as CellArea[])
      : this.highLightRange(target as { name: string; value: unknown });
    this.marked = ranges.map(({ sri: sr, eri: er, sci: sc, eci: ec }) => ({ sr, er, sc, ec }));
    this.sheet.selector.place();
  }

  highLightRange({ name, value }: { name: string; value: unknown }): CellArea[] {
    const { model } = this.#pageModel();
    const column = model.columns.find(({ key, field }) => key === name || field?.uuid === name);
    if (!column) return [];
    const top = model.headerRows.length;
    return model.rows.flatMap((row, place) =>
      row.cell(column.index).text === String(value ?? '')
        ? [{ sri: top + place, eri: top + place, sci: column.index, eci: model.columns.length - 1 }]
        : [],
    );
  }

  /** Plays the table by itself, from the settings of the moment. */
  carouselEvent(): void {
    const { carousel } = this.sheetConfig;
    this.#carousel.stop();
    this.#carousel.update({ tooltipCarousel: carousel?.open ? (carousel as never) : undefined });
  }

  /** The whole table as a file, with its header on every page. */
  async export_pdf({ filename = 'table' }: { filename?: string } = {}): Promise<void> {
    const model = pageOf(this.table.model, this.#arranged, { page: 1 });
    const data = this.createData('table', this.#record(model));
    const width = this.#widths().reduce((sum, one) => sum + one, 0) + 2 * PDF_MARGIN;
    const margin = { value: PDF_MARGIN };
    try {
      await printSheets(
        [data],
        {
          paper: { type: 0, params: { width, height: PDF_HEIGHT } },
          params: { direction: 2, padding: { top: margin, bottom: margin, left: margin, right: margin } },
          repeat: { repeatRowHead: { start: 1, end: model.headerRows.length, enable: true } },
        },
        { mode: 'pdf', fileName: filename, parameters: () => [] },
      );
    } catch (error) {
      console.error('[lmtable]', error);
      LmMessage.error(String(error instanceof Error ? error.message : error));
    } finally {
      data.destroy();
    }
  }

  override destroy(): void {
    this.#carousel.stop();
    this.#closeFilter?.();
    for (const release of this.#releases) release();
    super.destroy();
  }
}

/** A width as scripts write it: pixels, or a share of the view. */
function ownWidth(width: Id | undefined, view: number): number | undefined {
  if (width === undefined || width === '') return undefined;
  const number = Number.parseFloat(String(width));
  if (!Number.isFinite(number)) return undefined;
  return String(width).trim().endsWith('%') ? (view * number) / 100 : number;
}

/** The page of each column, as many whole ones as fit beside the row numbers, which stand on all (0). */
function columnPages(widths: readonly number[], { columns }: TableModel, view: number): number[] {
  const fixed = columns.reduce((sum, { isNumber, index }) => sum + (isNumber ? widths[index]! : 0), 0);
  let page = 1;
  let taken = fixed;
  return columns.map(({ isNumber, index }) => {
    if (isNumber) return 0;
    const width = widths[index]!;
    if (taken > fixed && taken + width > view) {
      page++;
      taken = fixed;
    }
    taken += width;
    return page;
  });
}
