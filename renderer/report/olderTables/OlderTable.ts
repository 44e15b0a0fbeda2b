import './olderTables.css';
import { isEqual } from 'lodash';
import { themeManager } from '../../charts/core/theme/ThemeManager';
import type { CellArea, CellValue, Rect, RowRecord, SheetCell, SheetRecord } from '../../contracts/sheet';
import { normalizeShow } from '../../dashboard/records/headerTree';
import type { SortEntry } from '../../dashboard/table/draw/header';
import { resizedWidths } from '../../dashboard/table/draw/resize';
import type { Carousel } from '../../dashboard/table/host/carousel';
import { Pager } from '../../dashboard/table/host/pager';
import { estimateRowHeights } from '../../dashboard/table/rules/heights';
import { resolveTableTheme, type TableTokens } from '../../dashboard/table/theme/tokens';
import { arrange, pageOf } from '../../dashboard/table/view/page';
import { isFitted } from '../../dashboard/table/view/widths';
import { deepCopy, type PlainRecord, recordOf } from '../../kernel/records';
import { listen, type Release } from '../../widgets/base/events';
import { h } from '../../widgets/base/h';
import { fitForReading } from '../grid/cells/fitRows';
import type { DataProxy } from '../grid/model/DataProxy';
import { observeSize } from '../grid/view/observeSize';
import { BAR_SIZE } from '../grid/view/Scrollbar';
import type { ViewRules } from '../grid/view/Sheet';
import { Workbook, type WorkbookOptions } from '../grid/workbook/Workbook';
import { printSheets } from '../output/pages/print';
import { EXPORTING, withProgress } from '../output/progress';
import { playSheet, settingsToPlay } from './carousel';
import type { OlderTableOptions, TableBinding, TableDefinition, TableKind, TableModel, TableRows } from './contracts';
import { FilledIn } from './FilledIn';
import { tableFormulas } from './formulas';
import { askValues, textsOf } from './headerFilter';
import { findValue, type MarkedValue } from './marks';
import { type BuiltModel, buildModel } from './model';
import { pagesOf, type TablePage } from './pages';
import { TableSheetRows } from './rows';
import { allRows, readSaved, withWarnings, writeSaved } from './saved';
import { pageSheet, type SavedPages, type WholeSheet } from './savedPages';
import { bindFields, toSettings } from './settings';
import { toSheet } from './sheet';
import { pageSpeech, type Speech } from './texts';
import { totalRow } from './totals';
import { columnWidths, draggedWidths, frozenColumns, ownWidth } from './widths';

const ROW_HEIGHT = 25;
const AUTOMATIC = 2;
const FIXED_WIDTHS = 1;
const PDF_HEIGHT = 1280;
const PDF_MARGIN = 10;
/** No page of a PDF can be wider. What goes on behind it stands on further pages. */
const PDF_MOST_WIDTH = 19_200;

const NO_ROWS: TableRows = { columns: [], data: [] };
const ORDERS = ['asc', 'desc'] as const;

interface Built extends BuiltModel {
  tokens: TableTokens;
}

const bindingOf = (binding: unknown): TableBinding => ({ indexs: [], columns: [], ...deepCopy(recordOf(binding)) });

/** A table that the script of a page has made: the model of a dashboard's table, shown in a sheet. */
export class OlderTable extends Workbook {
  readonly formulaLanguage = tableFormulas;
  sheetConfig: TableDefinition;
  sheetData: TableRows;
  dataConfig: TableBinding;
  private built?: Built;
  /** The page of the table, with the rows that a sheet shows of it. */
  private own?: { page: TablePage; rows: SheetRecord['rowProvider']; showPager(): void };
  private marked?: readonly Rect[];
  /** Where the next sheet is scrolled to. */
  private startAt?: { x: number; y: number };
  /** What the reader has chosen in the headers, until the next update. */
  #sort: SortEntry | undefined;
  #chosen = new Map<string, ReadonlySet<string>>();
  #dragged: ReturnType<typeof draggedWidths> | undefined;
  /** The table as its reader has sorted and filtered it. */
  #arranged: BuiltModel | undefined;
  #updates = 0;
  #page = 1;
  #pages = 1;
  readonly #filled = new FilledIn();
  readonly #pager: Pager;
  readonly #carousel: Carousel;
  readonly #releases: Release[];
  #closeFilter: (() => void) | undefined;
  /** Of sheets that a script has loaded itself. */
  #savedPages = new Map<DataProxy, SavedPages>();
  #lastEnd: number | undefined;
  /** Timers of a page often go on with a table that another one has replaced. */
  #isEnded = false;

  constructor(
    container: HTMLElement,
    options: OlderTableOptions = {},
    definition?: TableDefinition,
    rows?: TableRows,
    binding?: Partial<TableBinding>,
    private readonly speech: Speech = pageSpeech,
  ) {
    const usual = {
      mode: 'read',
      hideRowCol: true,
      isNoSelector: true,
      showGrid: false,
      showFreeze: false,
      showBottombar: false,
    };
    // They have no toolbars, and what is selected can always be seen: scripts mean the first cell by `showSelect`.
    const own = { showToolbar: false, showPreviewToolbar: false, showSelect: true };
    super(container, { ...usual, ...options, ...own });
    this.sheetConfig = deepCopy(recordOf(definition));
    this.sheetData = rows ?? NO_ROWS;
    this.dataConfig = bindingOf(binding);
    this.rootEl.classList.add('lm-older-table');
    this.#pager = new Pager((page) => this.turnTo(Number(page)), speech.language);
    // An element that has no height of its own shows as much as the window does.
    const isOpen = container.clientHeight === 0 && container.getClientRects().length > 0;
    const place = isOpen ? document.documentElement : container;
    this.rootEl.append(this.#pager.el);
    this.options.view = {
      width: () => container.clientWidth,
      height: () => place.clientHeight - this.#pager.el.offsetHeight,
      ...options.view,
    };
    const { sheet } = this;
    const table = this;
    this.#carousel = playSheet(sheet, {
      get page() {
        return table.#page;
      },
      get pages() {
        return table.#pages;
      },
      turnTo: (page) => this.turnTo(page),
      finished: () => sheet.trigger('carouselFinished', this.sheetConfig.carousel),
    });
    const pause = (isPaused: boolean) => () => {
      this.#carousel.isPaused = isPaused && Boolean(this.sheetConfig.carousel?.mouseHover);
    };
    this.#releases = [
      sheet.on('icon-click', (_cell, _ri, ci, kind) => this.#onIcon(ci, kind)),
      sheet.on('change', () => this.#recount()),
      sheet.on('cell-edited', () => {
        if (this.#savedPages.get(sheet.data)?.recompute?.()) sheet.table.render();
      }),
      listen(this.rootEl, 'pointerenter', pause(true)),
      listen(this.rootEl, 'pointermove', pause(true)),
      listen(this.rootEl, 'pointerleave', pause(false)),
      observeSize(container, () => this.#refit()),
      themeManager.onChange(() => this.updateSpecification()),
    ];
    this.#build();
    if (options.showSelect) sheet.selectorSet(false, 0, 0);
  }

  get sheetType(): string {
    return 'table';
  }

  protected override get rules(): ViewRules {
    return {
      highlights: () => this.marked ?? [],
      ground: () => this.#ground,
      headerRows: () => this.shown?.model.headerRows.length ?? 0,
      columnResized: (ci, width) => this.#resizeColumn(ci, width),
      say: (text) => this.speech.say(text),
    };
  }

  /** The page in view; nothing while a script shows a sheet of its own. The view asks for it while the table is made. */
  private get shown(): TablePage | undefined {
    return this.own && this.own.rows === this.sheet.data.rowProvider ? this.own.page : undefined;
  }

  get #ground(): string {
    return themeManager.tokens.surfaceBg;
  }

  private get table(): Built {
    return this.built!;
  }

  get #basic(): PlainRecord {
    return recordOf(this.table.chartConfig.basic);
  }

  get #kind(): TableKind {
    return ([2, 3] as const).find((kind) => kind === Number((this.options as OlderTableOptions).type)) ?? 1;
  }

  get #viewWidth(): number {
    return this.options.view?.width() ?? 0;
  }

  // ---- from the definition to the sheet

  /** `keepsPlace`: readers, and a table that plays by itself, go on where they are. */
  #build(keepsPlace = false): void {
    this.#keepTyped();
    this.own = undefined;
    try {
      this.built = this.#made(this.sheetData);
    } catch (error) {
      // Old numbers under a new definition would be wrong ones.
      console.error('[lmtable]', error);
      this.built = this.#made(NO_ROWS);
    }
    this.visableScrollBar(this.sheetConfig.basic?.scrollbar);
    this.#arrange(keepsPlace);
    this.#play();
  }

  #made(rows: TableRows): Built {
    const { sheetConfig, speech } = this;
    const binding = bindFields(this.#kind, this.dataConfig, sheetConfig.warn);
    const { adaptive = true } = this.options as OlderTableOptions;
    const basic = adaptive ? sheetConfig.basic : { widthType: FIXED_WIDTHS, ...sheetConfig.basic };
    const settings = toSettings(this.#kind, { ...sheetConfig, basic }, binding, speech.say);
    const built = buildModel(this.#kind, settings, rows, binding, sheetConfig.filters);
    return { ...built, tokens: this.#tokensOf(built) };
  }

  #tokensOf({ chartConfig, type: tableType }: BuiltModel): TableTokens {
    const tokens = resolveTableTheme({ chartConfig, tableType, appearanceTokens: {}, pageTokens: themeManager.tokens });
    // Light text of a dark page stays readable on paper.
    const opaque = (colour: string | undefined) => (!colour || colour === 'transparent' ? this.#ground : colour);
    return {
      ...tokens,
      oddRowBackground: opaque(tokens.oddRowBackground),
      evenRowBackground: opaque(tokens.evenRowBackground),
    };
  }

  #arrange(keepsPlace = false): void {
    const { table, speech } = this;
    this.#keepTyped();
    const model = this.#asChosen(this.#chosen, this.#sort);
    const { rows } = model;
    const hasTotal = this.#kind === 1 && normalizeShow(this.sheetConfig.basic?.total, false) && rows.length > 0;
    const total = () => totalRow(table, rows, speech.say('合计'), () => this.#filled.over(table).source);
    this.#arranged = { ...table, model: hasTotal ? { ...model, rows: [...rows, total()] } : model };
    if (!keepsPlace) this.#page = 1;
    this.#show(keepsPlace);
  }

  /** The table as these choices in its headers leave it. They are made by what readers see, and so by what they have filled in. */
  #asChosen(chosen: ReadonlyMap<string, ReadonlySet<string>>, order?: SortEntry): TableModel {
    const { table } = this;
    const valuesOf = (model: TableModel) => this.#filled.over({ ...table, model }).source;
    return arrange(table.model, { sort: order ? [order] : [], chosen, valuesOf });
  }

  #widths(rows = this.#arranged!.model.rows.length): number[] {
    const { model } = this.table;
    const view = this.#viewWidth - this.sheet.data.headers.width;
    // A scroll bar takes some of the room, where one is needed.
    const { height } = this.options.view ?? {};
    const isHigh = (rows + model.headerRows.length) * this.#rowHeight > (height?.() ?? 0);
    const bar = isHigh && this.#hasBars ? BAR_SIZE : 0;
    return columnWidths({
      basic: this.#basic,
      columns: model.columns,
      view,
      room: Math.max(0, view - bar),
      widthCols: this.sheetConfig.basic?.widthCols,
      dragged: this.#dragged,
    });
  }

  get #rowHeight(): number {
    const { row } = this.options as OlderTableOptions;
    return Number(this.sheetConfig.body?.height) || Number(row?.height) || ROW_HEIGHT;
  }

  /** Rows are as high as their texts where the definition says so. */
  #heights(model: TableModel, widths: readonly number[]): number | Float64Array {
    const { chartConfig, tokens } = this.table;
    if (Number(recordOf(this.#basic.heightSetting).type) !== AUTOMATIC) return this.#rowHeight;
    const { fontSize = 12, fontFamily } = tokens;
    // A total and empty rows stand behind those of the dataset.
    const rows = model.rows.filter(({ position }) => position < model.source.rowCount);
    return estimateRowHeights({ model: { ...model, rows }, widths, chartConfig, fontSize, fontFamily });
  }

  #record({ model, isHidden }: TablePage, order = this.#order): SheetRecord {
    const { filter, sort } = this.sheetConfig.basic ?? {};
    const { type, fixedRowHeight } = recordOf(recordOf(this.table.chartConfig.head).heightSetting);
    const widths = this.#widths(model.rows.length);
    const record = toSheet(model, {
      tokens: this.table.tokens,
      widths,
      heights: this.#heights(model, widths),
      headerHeight: Number(type) === 1 ? Number(fixedRowHeight) : undefined,
      frozenColumns: frozenColumns(widths, model.frozenColumnCount, this.#viewWidth),
      icons: [...(filter ? (['filter'] as const) : []), ...(sort ? (['sort'] as const) : [])],
      isForm: this.options.mode === 'edit',
      typed: this.#filled.texts(this.#arranged!, order),
    });
    for (let column = 0; isHidden && column < model.columns.length; column++) {
      if (isHidden(column)) record.cols[column]!.hide = true;
    }
    return record;
  }

  /** Names the rows of the page and their places. */
  get #order(): string {
    const chosen = Array.from(this.#chosen, ([key, texts]) => [key, ...texts]);
    return JSON.stringify([this.#updates, this.#sort, chosen, this.#page]);
  }

  #show(keepsPlace = false): void {
    this.#keepTyped();
    this.#dropSavedPages();
    const { model } = this.#arranged!;
    const { total, size, rowCount, page } = pagesOf({
      model,
      basic: this.#basic,
      widths: () => this.#widths(),
      view: this.#viewWidth,
    });
    this.#pages = total;
    if (this.#page > total) this.#page = 1;
    const number = this.#page;
    const next = page(number);
    const showPager = () => {
      this.#page = number;
      this.#pages = total;
      this.#showPager(next.model.rows.length, rowCount, size);
    };
    showPager();
    const { x, y } = this.sheet.data.scroll;
    this.startAt = keepsPlace ? { x, y } : undefined;
    this.marked = [];
    this.sheet.el.css('background', this.#ground);
    this.#filled.turn(this.#order);
    const record = this.#record(next);
    const before = this.datas.length > 1 ? this.#ownData : undefined;
    this.own = { page: next, rows: record.rowProvider, showPager };
    if (before) this.#replace(before, record);
    else super.loadData(record);
    this.startAt = undefined;
  }

  /** Sheets that a script has added stay beside the table. */
  #replace(before: DataProxy, record: SheetRecord): void {
    const next = this.createData(before.name, record);
    next.sheetScale = before.sheetScale;
    fitForReading(next);
    this.datas = this.datas.map((data) => (data === before ? next : data));
    if (this.sheet.data === before) this.sheet.resetData(next);
    this.history.clear();
    before.destroy();
  }

  /** So many rows are on the page, of so many in all. */
  #showPager(length: number, totalRows: number, pageSize = length): void {
    const pagination = recordOf(this.#basic.pagination);
    const show = normalizeShow(pagination.show, false);
    const meta = { currentPage: this.#page, totalPages: this.#pages, totalRows, ...(show && { pageSize }) };
    this.#pager.show({ ...pagination, show }, { rows: { length }, meta }, this.table.tokens);
  }

  override createData(name: string, record?: Partial<SheetRecord>): DataProxy {
    const data = super.createData(name, record);
    const { change } = data;
    data.change = (changed) => {
      // Scripts that listen save it, and can't ask for rows that come about later.
      Object.defineProperty(changed, 'rows', { get: () => allRows(data), enumerable: true, configurable: true });
      change(changed);
    };
    if (this.startAt) {
      data.scrollx(this.startAt.x);
      data.scrolly(this.startAt.y);
    }
    return data;
  }

  /** The view has another size: columns that fill it take another width, and others may stand on another page. */
  #refit(): void {
    if (!this.shown) {
      const pages = this.#savedPages.get(this.sheet.data);
      if (!pages?.fitsView) return;
      pages.destroy();
      this.#savedPages.delete(this.sheet.data);
      this.#pageSaved(this.#page);
      return;
    }
    const isAutomatic = typeof this.#heights(this.shown.model, this.#widths()) !== 'number';
    if (this.shown.isHidden || isAutomatic) this.#show(true);
    else this.#setWidths(this.#widths(this.shown.model.rows.length));
  }

  #setWidths(widths: readonly number[]): void {
    const { sheet, shown } = this;
    const { data } = sheet;
    const frozen = frozenColumns(widths, shown!.model.frozenColumnCount, this.#viewWidth);
    if (frozen === data.freeze[1] && widths.every((width, ci) => width === data.cols.getWidth(ci))) return;
    // That is no step which anybody would take back.
    data.cols.setData({ len: widths.length, ...Object.fromEntries(widths.map((width, ci) => [ci, { width }])) });
    data.freeze = [data.freeze[0], frozen];
    sheet.sheetReset();
  }

  /** A table that fills its view keeps its width: the other columns give or take. */
  #resizeColumn(ci: number, width: number): boolean {
    const { shown } = this;
    if (!shown) return false;
    const fills = isFitted(this.#basic) && !shown.isHidden;
    this.#dragged = draggedWidths(resizedWidths(this.#widths(shown.model.rows.length), ci, width, fills), fills);
    this.#refit();
    return true;
  }

  /** Numbers that there are no pages of lead to the first one. */
  turnTo(page: number): void {
    const next = Number.isInteger(page) && page >= 1 && page <= this.#pages ? page : 1;
    if (next === this.#page) return;
    this.#page = next;
    if (this.shown) this.#show();
    else this.#turnSaved();
  }

  // ---- sheets that scripts load

  /** The pages of the sheet in front, as the definition says. */
  #pageSaved(page = 1): void {
    const { data } = this.sheet;
    const { indexs: dimensions } = this.dataConfig;
    const pages =
      this.#savedPages.get(data) ?? pageSheet(data, { basic: this.#basic, view: this.#viewWidth, dimensions });
    if (pages) this.#savedPages.set(data, pages);
    this.#pages = pages?.total ?? 1;
    this.#page = Math.min(page, this.#pages);
    this.#turnSaved();
  }

  #turnSaved(): void {
    const { sheet } = this;
    const pages = this.#savedPages.get(sheet.data);
    h(this.#pager.el).is_show(Boolean(pages));
    if (!pages) return;
    sheet.editor.clear();
    pages.show(this.#page);
    sheet.resetScrollXY();
    sheet.resetData(sheet.data);
    this.#showPager(sheet.data.rows.len - sheet.data.freeze[0], pages.rowCount);
  }

  #dropSavedPages(): void {
    for (const pages of this.#savedPages.values()) pages.destroy();
    this.#savedPages.clear();
  }

  /** Another tab comes to the front. Its sheet begins with the first page. */
  override selectSheet(index: number): void {
    const before = this.sheet.data;
    super.selectSheet(index);
    if (this.sheet.data === before) return;
    if (this.shown) this.own!.showPager();
    else this.#pageSaved();
  }

  // ---- what readers fill in

  /** The page of the table, also behind another tab. */
  get #ownData(): DataProxy | undefined {
    return this.own && this.datas.find(({ rowProvider }) => rowProvider === this.own!.rows);
  }

  /** Takes what readers have filled in on the page. */
  #keepTyped(): void {
    const data = this.#ownData;
    if (!data) return;
    this.sheet.editor.clear();
    this.#filled.read(data, this.own!.page.model, this.table);
  }

  /** Totals follow what readers fill in. The next picture shows them. */
  #recount(): void {
    const data = this.#ownData;
    const provider = data?.rowProvider;
    if (!data || !(provider instanceof TableSheetRows)) return;
    const { model } = this.own!.page;
    const sums = model.columns.filter(({ kind }) => kind === 'pivot-total');
    if (sums.length === 0 && !model.rows.some(({ type }) => type === 'total')) return;
    this.#filled.read(data, model, this.table);
    provider.forget();
    if (sums.length === 0) return;
    // Rows that were written to have copies of all their cells.
    const state = data.rows.state.copy();
    data.rows.each((ri, row) => {
      const made = provider.getRow(ri)?.cells ?? {};
      const totals = sums.flatMap(({ index }) => (made[index] ? [[index, made[index]] as const] : []));
      state.lines[ri] = { ...row, cells: { ...row.cells, ...Object.fromEntries(totals) } };
    });
    data.rows.state = state;
  }

  // ---- what readers do in the header

  #onIcon(ci: number, kind: string): void {
    // A script that listens itself decides alone.
    const column = this.sheet.hasListener('icon-click') ? undefined : this.shown?.model.columns[ci];
    if (!column) return;
    if (kind === 'filter') {
      this.#openFilter(ci);
      return;
    }
    const direction = ORDERS.find((order) => order === kind);
    this.#sort = direction && { columnKey: column.key, direction };
    this.#arrange();
  }

  #openFilter(ci: number): void {
    const { sheet, speech } = this;
    this.#keepTyped();
    const { key } = this.table.model.columns[ci]!;
    // What the other columns hide isn't there to be chosen.
    const others = new Map([...this.#chosen].filter(([other]) => other !== key));
    const texts = textsOf(this.#filled.over({ ...this.table, model: this.#asChosen(others) }), ci);
    this.#closeFilter?.();
    const row = this.shown!.model.headerRows.length - 1;
    const place = sheet.data.getRect({ sri: 0, sci: ci, eri: row, eci: ci });
    const host = h('div', 'lm-older-table_header-place').offset(place);
    sheet.overlayerCEl.child(host);
    this.#closeFilter = askValues({
      host: host.el,
      texts,
      chosen: this.#chosen.get(key),
      say: speech.say,
      onChange: (chosen) => {
        if (chosen) this.#chosen.set(key, chosen);
        else this.#chosen.delete(key);
        this.#arrange();
      },
      onClose: () => {
        host.el.remove();
        this.#closeFilter = undefined;
      },
    });
  }

  isHeaderInUse(ri: number, ci: number): boolean {
    const { headerRows = [], columns = [] } = this.shown?.model ?? {};
    const key = ri < headerRows.length ? columns[ci]?.key : undefined;
    return key !== undefined && (this.#sort?.columnKey === key || this.#chosen.has(key));
  }

  // ---- what scripts call

  /** Shows sheets that a script has saved, in pages as the definition says. */
  override loadData(records: SheetRecord | readonly SheetRecord[], options?: WorkbookOptions, shown = 0): this {
    if (this.#isEnded) return this;
    const saved = ([records].flat() as SheetRecord[]).map(readSaved);
    this.own = undefined;
    this.marked = [];
    this.#dropSavedPages();
    super.loadData(saved, options, shown);
    this.#pageSaved();
    this.carouselEvent();
    return this;
  }

  /** The same, for records that may be damaged: then nothing shows, for old numbers would pass for theirs. */
  pageLoad(records: SheetRecord | readonly SheetRecord[]): void {
    this.#loadRead(() => records);
  }

  #loadRead(read: () => SheetRecord | readonly SheetRecord[]): void {
    try {
      this.loadData(read());
    } catch (error) {
      console.error('[lmtable]', error);
      this.loadData([]);
    }
  }

  /** Shows a sheet that a script has put together, with the warnings that it has marked in the cells. */
  dealSheet(built?: SheetRecord | readonly SheetRecord[]): void {
    if (built) this.#loadRead(() => ([built].flat() as SheetRecord[]).map(withWarnings));
  }

  #wholeSheets(): WholeSheet[] {
    this.#keepTyped();
    const own = this.#ownData;
    return this.datas.map((data) =>
      data === own ? this.#wholeTable() : (this.#savedPages.get(data)?.whole() ?? { data }),
    );
  }

  #wholeTable(): WholeSheet {
    const model = pageOf(this.#arranged!.model, { page: 1 });
    const record = this.#record({ model }, this.#pages > 1 ? '' : this.#order);
    const data = this.createData(this.#ownData!.name, record);
    return { data, end: () => data.destroy() };
  }

  /** All sheets with all their rows, as scripts save them and load them again. */
  override getData(): SheetRecord[] {
    const sheets = this.#wholeSheets();
    const records = sheets.map(({ data }) => writeSaved(data));
    for (const { end } of sheets) end?.();
    return records;
  }

  getCurrentSheet(): DataProxy {
    return this.sheet.data;
  }

  /** Shows another definition, other rows or both. What is left out stays, but for the filters of the last definition. */
  update(definition?: TableDefinition, rows?: TableRows, binding?: Partial<TableBinding>): void {
    if (this.#isEnded || (!definition && !rows)) return;
    const { filters: _filters, ...known } = this.sheetConfig;
    const next = definition ? deepCopy(recordOf(definition)) : known;
    const fields = binding ? bindingOf(binding) : this.dataConfig;
    // Scripts hand in the same definition with each new set of rows.
    const isSame =
      Boolean(this.shown) &&
      isEqual({ ...next, filters: undefined }, { ...known, filters: undefined }) &&
      isEqual(fields, this.dataConfig);
    this.dataConfig = fields;
    this.sheetConfig = next;
    this.#closeFilter?.();
    if (rows) {
      this.sheetData = rows;
      this.own = undefined;
      this.#filled.clear();
    }
    this.#sort = undefined;
    this.#chosen = new Map();
    this.#updates++;
    if (!isSame) {
      this.#carousel.stop();
      this.#dragged = undefined;
    }
    this.#build(isSame);
  }

  /** Whether another definition or other rows make another table, and not only another look. */
  isCreateTable(definition: TableDefinition | undefined, rows: TableRows | undefined): boolean {
    if (!rows || !definition || Object.keys(definition).length === 0) return true;
    const parts = ['numberColumns', 'numberColumnsName', 'numberColumnsWidth', 'total'];
    // biome-ignore lint/suspicious/noDoubleEquals: scripts write numbers as texts, too
    return parts.some((part) => definition.basic?.[part] != this.sheetConfig.basic?.[part]);
  }

  /** Takes another look from the definition, or from the theme of the page. */
  updateSpecification(): void {
    if (this.shown) this.#build(true);
  }

  /** Whether scroll bars show; they do unless a script switches them off. */
  visableScrollBar(isShown: unknown): void {
    this.rootEl.classList.toggle('lm-older-table_without-bars', !normalizeShow(isShown));
  }

  get #hasBars(): boolean {
    return !this.rootEl.classList.contains('lm-older-table_without-bars');
  }

  /** Gives the columns of a record the widths of the definition. */
  setWidth(record: SheetRecord): void {
    const { widthCols } = this.sheetConfig.basic ?? {};
    if (!widthCols) return;
    for (const [place, width] of Object.entries(widthCols)) {
      const own = ownWidth(width, this.#viewWidth);
      const column = record.cols[Number(place)];
      if (column && own !== undefined) column.width = own;
    }
  }

  /** The widths of the columns; those that are fitted to the view in percent of it. */
  getWidthCols(): (number | string)[] {
    const view = this.#viewWidth;
    const { cols } = this.sheet.data;
    const { columns = [], rows } = this.shown?.model ?? {};
    const widths = rows ? this.#widths(rows.length) : Array.from({ length: cols.len }, (_, ci) => cols.getWidth(ci));
    const isShare = Number(this.sheetConfig.basic?.widthType) === 2 && view > 0;
    return widths.map((width, ci) => (isShare && !columns[ci]?.isNumber ? `${(width * 100) / view}%` : width));
  }

  /** Marks the rows of a value, or ranges, until the next call; without either nothing is marked. */
  highLight(target?: MarkedValue | CellArea | readonly CellArea[], isRange = false): void {
    const ranges = isRange ? ([target ?? []].flat() as CellArea[]) : this.highLightRange(target as MarkedValue);
    this.marked = ranges.map(({ sri: sr, eri: er, sci: sc, eci: ec }) => ({ sr, er, sc, ec }));
    this.sheet.selector.place();
  }

  highLightRange(target?: MarkedValue): CellArea[] {
    return findValue(this.sheet.data, target, this.shown?.model);
  }

  /** The rows of the sheet with a check box that is set. */
  getCheckedRows(): RowRecord[] {
    const checked: RowRecord[] = [];
    this.sheet.data.rows.each((_, row) => {
      if (Object.values(row.cells).some((cell: SheetCell) => cell.isChecked === true)) checked.push(row);
    });
    return checked;
  }

  /** What a loaded sheet has in its `interfaceData`; the empty text where that says nothing. */
  getCellValue(ri: number, ci: number): CellValue {
    const { rows } = recordOf(Reflect.get(this.sheet.data, 'interfaceData'));
    const cell = recordOf(recordOf(recordOf(recordOf(rows)[ri]).cells)[ci]);
    return (cell.text as CellValue) ?? '';
  }

  /** Plays the table by itself, anew and from the settings of the moment. */
  carouselEvent(): void {
    this.#carousel.stop();
    this.#play();
  }

  clearCarouselEvent(): void {
    this.#carousel.stop();
  }

  /**
   * Whether a script that scrolls the table itself has come to its end there, and goes back to the top. Each end is told
   * once, as when the table plays by itself.
   */
  isResetScroll(top: number): boolean {
    const { end } = this.sheet.verticalScrollbar;
    const isEnd = Number(top) >= end - 1;
    if (isEnd && this.#lastEnd !== end) this.sheet.trigger('carouselFinished', this.sheetConfig.carousel);
    this.#lastEnd = isEnd ? end : undefined;
    return isEnd;
  }

  #play(): void {
    if (this.#isEnded) return;
    const settings = settingsToPlay(this.sheetConfig.carousel);
    if (!settings) this.#carousel.stop();
    this.#carousel.update({ tooltipCarousel: settings as never });
  }

  /** The whole table as a file, with its header on every page. */
  async export_pdf(options?: { filename?: string } | null): Promise<void> {
    const { filename = 'table' } = options ?? {};
    const whole = this.#wholeSheets();
    const sheets = whole.map(({ data }) => data);
    const [first] = sheets;
    if (!first) return;
    const width = Math.min(first.cols.axis.total() + 2 * PDF_MARGIN, PDF_MOST_WIDTH);
    const margin = { value: PDF_MARGIN };
    const settings = {
      paper: { type: 0, params: { width, height: PDF_HEIGHT } },
      params: { direction: 2, padding: { top: margin, bottom: margin, left: margin, right: margin } },
      repeat: { repeatRowHead: { start: 1, end: first.freeze[0], enable: first.freeze[0] > 0 } },
    };
    await withProgress(EXPORTING, (step) =>
      printSheets(sheets, settings, { ...step, mode: 'pdf', fileName: filename, parameters: () => [] }),
    );
    for (const { end } of whole) end?.();
  }

  override destroy(): void {
    if (this.#isEnded) return;
    this.#isEnded = true;
    this.#carousel.stop();
    this.#closeFilter?.();
    this.#dropSavedPages();
    for (const release of this.#releases) release();
    super.destroy();
  }
}
