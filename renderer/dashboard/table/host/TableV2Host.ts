/*
 * Turns settings and bound data into a table that can be drawn, clicked and exported.
 * `_transOption()` adapts the settings, `_transData()` lets the subclass build the source model,
 * `#arrange()` sorts and filters it, and `#draw()` cuts out a page and gives it to the renderer.
 * Each step keeps its result in a field, so a change can enter halfway: folding builds the model
 * anew, sorting and filtering start at `#arrange()`, pages and sizes at `#draw()`. Events of the
 * renderer carry indexes into `tableModel`, whereas exports start from `#arranged` and so hold the
 * rows of all pages.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { csvText, downloadCsv } from '../../../charts/core/data/csv';
import { linkValues } from '../../../charts/core/draw/jumpValues';
import { LMChart } from '../../../charts/core/LMChart';
import { themeManager } from '../../../charts/core/theme/ThemeManager';
import type { ConditionGroup } from '../../../contracts/condition';
import { type ChartOptionV2, FieldType, type SelectorValue } from '../../../contracts/widget';
import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { downloadBlob, sanitizeFileName } from '../../../platform/download';
import { h } from '../../../widgets/base/h';
import type { Named } from '../../../widgets/conditions/operators';
import { conditionWords } from '../../../widgets/conditions/words';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { choicesFor } from '../../runtime/toolbar/choices';
import { dashboardOf } from '../../runtime/widget';
import { type AdaptedTableConfig, adaptCurrentTableConfig } from '../config/adapt';
import type { TableDiagnostic } from '../config/diagnostics';
import type { HeaderAction } from '../draw/buttons';
import type { SortEntry } from '../draw/header';
import { DEFAULT_ROW_HEIGHT } from '../draw/plan';
import { QuadrantDomRenderer } from '../draw/QuadrantDomRenderer';
import { writtenText } from '../export/looks';
import { writeTablePdf } from '../export/pdf';
import type { ExportSnapshot } from '../export/snapshot';
import { cellWriter, MOST_SHEET_ROWS, writeTableWorkbook } from '../export/workbook';
import { fieldOf, typeOf } from '../model/columns';
import type {
  BranchAxis,
  TableCell,
  TableColumn,
  TableField,
  TableModel,
  TableRow,
  TableType,
} from '../model/contracts';
import type { ModelRequest } from '../model/detail';
import { drawnDimensions, FrameSource } from '../model/source';
import { estimateRowHeights, type HeightRequest, lineHeight, wrapsText } from '../rules/heights';
import { resolveTableAppearanceTokens, resolveTableTheme, type TableTokens } from '../theme/tokens';
import { askedOf, completeConditions } from '../view/filter';
import { arrange, pageOf } from '../view/page';
import { updateSortState } from '../view/sort';
import { isFitted, resolveColumnWidths } from '../view/widths';
import { Carousel } from './carousel';
import { clickStyle, handleCellClick, linkageValues } from './clicks';
import { openFilterDialog } from './filterDialog';
import { Pager } from './pager';

/** Whether the branches of an axis are open, and those that are not like the others. New ones come with new data. */
interface Folding {
  /**
   * The state of the branches that `others` does not name; those it names have the opposite one.
   * With `isOpen` true and "a" in `others`, "a" is closed and the rest are open.
   */
  isOpen: boolean;
  others: ReadonlySet<string>;
}

/**
 * `fileKinds()` offers these numbers and `_export()` compares its type with them, so both must use
 * the same names.
 */
const [CSV, WORKBOOK, PDF] = [1, 2, 3];

/**
 * Decides both whether a header offers a filter and whether `getFilterField()` makes a record, so
 * the two cannot disagree.
 */
const isFilterable = (column: TableColumn) => column.kind !== 'pivot-total' && fieldOf(column) !== undefined;

/**
 * Stands in for an axis without an entry in `#folding`. All such axes share this one object, so
 * its set must be copied before a change, as `toggleGroupBranch()` does.
 */
const ALL_OPEN: Folding = { isOpen: true, others: new Set() };

/** The field of a column with the filter that the reader has set in its header. */
type FilterField = TableField & { _filter: ConditionGroup[] };

/**
 * The base of the three table widgets. Each change starts as late as it can: settings and data make a new model, a sort
 * or filter a new order of its rows, a page or a size a new picture, and a scroll is the renderer's alone.
 */
export abstract class TableV2Host extends LMChart {
  /**
   * Only narrows the type. With `declare` no field is set up here, so nothing overwrites what the
   * base class has put under this name.
   */
  declare table: QuadrantDomRenderer | null;
  /** The table as data and settings make it. */
  tableSourceModel: TableModel | null = null;
  /** What is drawn of it. The indexes of all events are those of this one. */
  tableModel: TableModel | null = null;
  tableDiagnostics: readonly TableDiagnostic[] = [];
  /**
   * Pages count from 1. The sort names columns by key and not by index, and new data leave it in
   * place.
   */
  tableViewState: { page: number; sort: readonly SortEntry[] } = { page: 1, sort: [] };
  readonly #folding = new Map<BranchAxis, Folding>();
  /** By column. They belong to this reader: no data replace them, and nobody saves them. */
  readonly #filterFields = new Map<string, FilterField>();
  /**
   * Null until `_transOption()` has run; till then `settings` answers an empty record.
   */
  #config: AdaptedTableConfig | null = null;
  /** All of it as its reader has sorted and filtered it. */
  #arranged: TableModel | null = null;
  #tokens: TableTokens = {};
  #pager: Pager | null = null;
  #carousel: Carousel | null = null;
  /** What the carousel has linked last. */
  #linked: { row: number; values: string } | null = null;
  /**
   * Closes the filter dialog opened last; `destroy()` calls it so that no dialog outlives its
   * table.
   */
  #closeFilter: (() => void) | null = null;

  // What a kind says.

  protected abstract createModel(request: ModelRequest): TableModel;

  /**
   * With `isOpen` true, a key outside `others` gives true !== false, which is open. With `isOpen`
   * false it gives false !== false, which is closed.
   */
  #isExpanded(axis: BranchAxis, key: string): boolean {
    const { isOpen, others } = this.#folding.get(axis) ?? ALL_OPEN;
    return isOpen !== others.has(key);
  }

  // From settings and data to a picture.

  /** The header shows also without rows. */
  protected override get lacksRows(): boolean {
    return false;
  }

  protected get settings(): PlainRecord {
    return this.#config?.chartConfig ?? {};
  }

  _transOption(): void {
    const { chartConfig, dimensions, measures } = this;
    // Has to come before `_transData()`, which reads the settings and the theme profile from this
    // result.
    this.#config = adaptCurrentTableConfig({
      option: { chartConfig, dimensions, measures },
      schema: this.getJsonConfig(),
      type: this.definitions.type as TableType,
    });
    this.tableDiagnostics = this.#config.diagnostics;
  }

  _transData(): void {
    // Comes first, because the request below takes the text colour from these tokens. `#draw()`
    // and the exports use the same ones later.
    this.#tokens = this.#resolveTokens();
    const measures = this.dataHandler.bindMeasures.map((measure) => this.dataHandler.shownField(measure));
    const dimensions = drawnDimensions(this.dataHandler);
    this.tableSourceModel = this.createModel({
      data: new FrameSource(this.dataHandler, [...dimensions, ...measures]),
      dimensions,
      measures,
      chartConfig: this.settings,
      clickStyle: (column) => clickStyle(this._clickEvents, column),
      textColour: this.#tokens.text,
      // Undefined says that no branch of the axis is closed, which spares a test for each key.
      // Where `isOpen` is false a test is handed out even if `others` is empty, since then all
      // branches are closed.
      foldedOf: (axis) => {
        const { isOpen, others } = this.#folding.get(axis) ?? ALL_OPEN;
        return isOpen && others.size === 0 ? undefined : (key) => !this.#isExpanded(axis, key);
      },
    });
  }

  override runtimeInit(): void {
    if (this._destroyed) return;
    // The layout is made once, and ahead of the base class's own start, because `#draw()` does
    // nothing while there is no renderer.
    if (!this.table) this.createTableLayout();
    super.runtimeInit();
  }

  createTableLayout(): void {
    const { controlEl } = this;
    const root = h('div', 'lm-table-v2__root');
    this.#pager = new Pager((page) => this.changePage(page));
    controlEl.el.replaceChildren(h('div', 'lm-table-v2__viewport').child(root).el, this.#pager.el);
    controlEl.addClass('lm-table-v2-host');
    // The frame shows and hides it by "display".
    controlEl.el.style.setProperty('display', 'flex', 'important');
    const table = new QuadrantDomRenderer(root.el);
    this.table = table;
    // The change made by the latest "column-resize", kept until "column-resized" arrives. The
    // first event only saves widths; the second draws with them, hands the change to the parent
    // once and clears it, so a later event cannot report it again.
    let resized: PlainRecord | undefined;
    table
      .on('resize', () => this.#draw())
      .on('column-resize', (change) => {
        resized = this.persistManualColumnWidths();
        this.trigger('table-v2:column-resize', change);
      })
      .on('column-resized', () => {
        this.#draw();
        if (resized) this.$parent?.options?.keepColumns?.(this.id, resized);
        resized = undefined;
      })
      .on('cell-selected', (...selected) => this.#cellSelected(...selected))
      .on('group-toggle', (...toggled) => this.toggleGroupBranch(...toggled))
      .on('group-toggle-all', ({ expanded, axis, event }) => this.toggleAllGroupBranches(expanded, event, axis))
      .on('header-action', ({ action, columnIndex, event }) => this.#headerAction(action, columnIndex, event));
    this.#carousel = new Carousel({
      renderer: table,
      pages: this.#pages,
      changePage: (page) => this.changePage(page),
      linkTopRow: (isForced) => this.#linkTopRow(isForced),
    });
    // A finger that has gone is no longer over it, where a mouse would stay.
    root.on('pointerenter', () => this.#pauseCarousel(Boolean(this.interactions.tooltipCarousel?.mouseHover)));
    root.on('pointerleave', () => this.#pauseCarousel(false));
  }

  /** Draws the table after its data, settings, theme or branches have changed. */
  render(): void {
    // Sort and filters live apart from the model, so they are applied anew to each model that
    // `_transData()` makes.
    this.#arrange();
  }

  /** Draws the table after the reader has sorted or filtered it. */
  #arrange(): void {
    const filters = new Map(Array.from(this.#filterFields, ([key, { _filter }]) => [key, _filter]));
    // Needs a source model, so `_transData()` must have run before. The source itself stays in its
    // field, and another sort or filter starts from it and not from the last result.
    this.#arranged = arrange(this.tableSourceModel!, { sort: this.tableViewState.sort, filters });
    this.#draw();
  }

  #resolveTokens(): TableTokens {
    const { themeRuntime, appearance, definitions, settings } = this;
    return resolveTableTheme({
      chartConfig: settings,
      tableType: definitions.type,
      themeProfile: this.#config?.theme.profile,
      appearanceTokens: resolveTableAppearanceTokens(themeRuntime?.resolveWidgetAppearance(appearance).table),
      pageTokens: themeManager.tokens,
    });
  }

  get #basic(): PlainRecord {
    return recordOf(this.settings.basic);
  }

  get #headerHeight(): number {
    const { fixedRowHeight } = recordOf(recordOf(this.settings.head).heightSetting);
    // A height that is missing, zero or not a number gives way to the default, and no setting can
    // make the header lower than one line of its text.
    return Math.max(lineHeight(this.#tokens.fontSize || 12), Number(fixedRowHeight) || DEFAULT_ROW_HEIGHT);
  }

  /**
   * Drawing and exporting both ask here, so that their row heights follow from the same font and
   * settings.
   */
  #heightsOf(model: TableModel, widths: readonly number[]): HeightRequest {
    const { fontSize, fontFamily } = this.#tokens;
    return { model, widths, chartConfig: this.settings, fontSize: fontSize || 12, fontFamily };
  }

  #draw(): void {
    const { table, settings } = this;
    // A resize can be reported before there are data, and a late callback can come after the end;
    // neither has anything to draw.
    if (!table || !this.#arranged || this._destroyed) return;
    const basic = this.#basic;
    const pagination = recordOf(recordOf(settings.basic).pagination);
    const { page } = this.tableViewState;
    // Without pagination no size is passed, as in `getTableExportOptions()`, which wants all rows.
    const pageSize = pagination.show ? Number(recordOf(pagination.pagination).size) : undefined;
    const model = pageOf(this.#arranged, { page, pageSize });
    this.tableModel = model;
    // The model has the last word on the page it holds, so the state follows it; a model that
    // names none counts as page 1.
    this.tableViewState.page = model.meta.currentPage ?? 1;
    const tokens = this.#tokens;
    // It takes some of the room.
    this.#pager!.show(pagination, model, tokens);
    const { columns } = model;
    const columnWidths = resolveColumnWidths({ basic, columns, viewportWidth: table.size.width });
    // Heights are estimated from the widths of the columns, so the widths have to be settled
    // first.
    const heights = this.#heightsOf(model, columnWidths);
    table.root.classList.toggle('lm-table-v2--wrapped', wrapsText(heights));
    table.scroller.ariaLabel = this.heardNames.join(', ');
    // Sort and filter buttons are compared with false, so settings that say nothing about them
    // leave both on.
    table.update({
      model,
      tokens,
      columnWidths,
      columnWidthMode: isFitted(basic) ? 2 : 1,
      rowHeights: estimateRowHeights(heights),
      headerHeight: this.#headerHeight,
      answersClicks: this._clickEvents.length > 0,
      headerActions: {
        sort: basic.headerSort !== false,
        filter: basic.headerFilter !== false,
        sortState: this.tableViewState.sort,
        isFilterable,
        // Groups from which `completeConditions()` leaves nothing do not mark the header as
        // filtered, though they stay in the record.
        isFiltered: ({ key }) => completeConditions(this.#filterFields.get(key)?._filter ?? []).length > 0,
      },
    });
    this.#carousel!.update(this.interactions);
  }

  // Pages and carousel.

  get #pages(): { current: number; total: number } {
    // The carousel gets this object once, when the layout is made. Getters look up `tableModel` at
    // each read, so it sees the numbers of the latest picture; plain values would stay at those of
    // the start.
    const host = this;
    return {
      get current() {
        return host.tableModel?.meta.currentPage ?? 1;
      },
      get total() {
        return host.tableModel?.meta.totalPages ?? 1;
      },
    };
  }

  changePage(page: number | string): void {
    // Brings any input into the range from 1 to the last page. Of 5 pages, "9" gives 5, 2.7 gives
    // 2, and 0 or a word gives 1.
    const wanted = Math.max(1, Math.min(Math.trunc(Number(page)) || 1, this.#pages.total));
    // Asking for the page already shown neither scrolls nor draws.
    if (wanted === this.tableViewState.page) return;
    this.tableViewState.page = wanted;
    this.table?.scrollTo({ top: 0 });
    this.#draw();
  }

  #pauseCarousel(isPaused: boolean): void {
    if (this.#carousel) this.#carousel.isPaused = isPaused;
  }

  /** Lets linked widgets follow the row at the top. */
  #linkTopRow(isForced: boolean): void {
    const { table, tableModel: model, id } = this;
    const rowIndex = table!.rowGeometry.findIndex(table!.scrollTop);
    const row = model?.rows[rowIndex];
    // An empty table has no row at its top and links nothing. The same row is linked again only
    // when forced.
    if (!model || !row || (!isForced && this.#linked?.row === rowIndex)) return;
    // The first column that holds no numbers stands for the row. If all hold numbers, `findIndex`
    // answers -1, which becomes 0.
    const columnIndex = Math.max(
      0,
      model.columns.findIndex(({ isNumber }) => !isNumber),
    );
    const indexs = linkValues(linkageValues(model, row), this.dataHandler);
    const values = JSON.stringify(indexs);
    // The same choice once more would take it back.
    if (values !== this.#linked?.values) this.emitSelectData({ id, indexs, isShown: true });
    // Kept even when nothing was emitted. If rows 3 and 4 have equal values, row 4 sends no second
    // selection but still triggers the interaction below.
    this.#linked = { row: rowIndex, values };
    const place = { row, column: model.columns[columnIndex]!, rowIndex, columnIndex };
    // No click lies behind this, so `clickEvent` is null and `events` is empty; listeners can tell
    // it by `carousel`.
    this.trigger('table-v2:interaction', {
      cell: row.cell(columnIndex),
      ...place,
      clickEvent: null,
      events: [],
      carousel: true,
    });
  }

  // Clicks.

  #cellSelected(cell: TableCell, rowIndex: number, columnIndex: number, event: MouseEvent): void {
    // The indexes belong to the page drawn, so they must be looked up in `tableModel` and not in
    // `#arranged`, where row 0 is the first row of all pages.
    const row = this.tableModel!.rows[rowIndex]!;
    const column = this.tableModel!.columns[columnIndex]!;
    const place = { row, column, rowIndex, columnIndex };
    const events = handleCellClick(this, place, event);
    // Only a click that set off events counts as an interaction, while "cell-selected" below is
    // triggered for each selected cell.
    if (events.length > 0) this.trigger('table-v2:interaction', { cell, ...place, clickEvent: event, events });
    this.trigger('table-v2:cell-selected', { cell, ...place, event });
  }

  /** The row is marked since it was clicked. */
  override markChosen(chosen: readonly SelectorValue[]): void {
    // Only an empty choice matters here: it takes the mark away.
    if (chosen.length === 0) this.table?.unselect();
  }

  #headerAction(action: HeaderAction, columnIndex: number, event: Event): void {
    const column = this.tableModel?.columns[columnIndex];
    if (!column) return;
    if (action === 'filter') this.#openFilter(column, event);
    else this.#sort(column);
  }

  #sort(column: TableColumn): void {
    const sort = updateSortState(this.tableViewState.sort, column.key);
    // Another order puts other rows on each page, so the reader starts again at the first.
    this.tableViewState = { page: 1, sort };
    // Null tells listeners that the column no longer takes part in the sort.
    const direction = sort.find(({ columnKey }) => columnKey === column.key)?.direction ?? null;
    // Listeners hear of it before the rows are arranged, so `tableModel` still has the old order.
    // "table-v2:filter-change" comes after the arranging.
    this.trigger('table-v2:sort-change', { column, direction, sort });
    this.#arrange();
  }

  /** The record with the filter of a column: always the same one, however often the table is built. */
  getFilterField(column: TableColumn): FilterField | null {
    if (!isFilterable(column)) return null;
    let own = this.#filterFields.get(column.key);
    if (!own) {
      // A copy, so that `_filter` and the changed name and type do not land on the field of the
      // column itself.
      own = { ...fieldOf(column)!, name: column.label, data_type: this.#dataTypeOf(column), _filter: [] };
      this.#filterFields.set(column.key, own);
    }
    return own;
  }

  /** A count of texts is a number. */
  #dataTypeOf(column: TableColumn): FieldType {
    const { rowCount, value } = this.tableSourceModel!.source;
    // Looks at no more than the first 100 rows, and one number among them is enough. Empty values
    // at the start therefore do not hide a column of numbers; without any, the type of the column
    // decides.
    for (let row = 0; row < Math.min(rowCount, 100); row++) {
      if (typeof value(row, column.index) === 'number') return FieldType.number;
    }
    return typeOf(column);
  }

  #openFilter(column: TableColumn, event: Event): void {
    const field = this.getFilterField(column);
    if (!field) return;
    this.#closeFilter = openFilterDialog({
      name: field.name,
      dataType: field.data_type as FieldType,
      groups: field._filter,
      // The record outlives a rebuild of the model, so a dialog still open after new data have
      // come writes to the one that `#arrange()` reads.
      onConfirm: (groups) => {
        field._filter = groups;
        this._filter_fn();
      },
    });
    this.trigger('table-v2:filter-open', { column, event });
  }

  /** Applies the filters after one of them has changed. */
  _filter_fn(): void {
    // The dialog may confirm when the widget has already gone.
    if (this._destroyed) return;
    this.tableViewState.page = 1;
    this.#arrange();
    // Reports only filters of columns in the current model. One whose column has gone stays in
    // `#filterFields` and counts again if that key returns.
    const filters = this.tableSourceModel!.columns.flatMap((column) => {
      const field = this.#filterFields.get(column.key);
      return field?._filter.length ? [{ column, field }] : [];
    });
    this.trigger('table-v2:filter-change', { filters });
  }

  // Branches.

  toggleGroupBranch(cell: TableCell, row: TableRow | undefined, rowIndex: number, event: Event): boolean {
    const { branchKey, branchAxis: axis = 'group' } = cell;
    if (branchKey === undefined) return false;
    const { isOpen, others } = this.#folding.get(axis) ?? ALL_OPEN;
    // The state after this click, worked out before the set changes.
    const expanded = !this.#isExpanded(axis, branchKey);
    const next = new Set(others);
    // `delete` answers whether the key was there. From all open, a first click on "a" adds it and
    // closes the branch; a second finds and removes it, and the branch is open again.
    if (!next.delete(branchKey)) next.add(branchKey);
    this.#folding.set(axis, { isOpen, others: next });
    this.trigger('table-v2:group-toggle', { cell, row, rowIndex, axis, branchKey, expanded, event });
    this.#rebuild();
    return true;
  }

  toggleAllGroupBranches(expanded: boolean, event: Event, axis: BranchAxis = 'group'): boolean {
    // Copied for the listeners. An axis with nothing to expand answers false, and neither folding
    // nor page changes.
    const branchKeys = [...(this.tableSourceModel!.meta.expandableKeys?.[axis] ?? [])];
    if (branchKeys.length === 0) return false;
    // Emptying `others` drops the exceptions made one by one, so branches that come with later
    // data follow this choice too.
    this.#folding.set(axis, { isOpen: expanded, others: new Set() });
    this.trigger('table-v2:group-toggle-all', { expanded, axis, branchKeys, event });
    this.#rebuild();
    return true;
  }

  #rebuild(): void {
    // Folding changes the number of rows, so the old page may not exist any more. The settings are
    // not adapted again, since folding does not touch them.
    this.tableViewState.page = 1;
    this._withThemeTokenContext(() => this._transData());
    this.#arrange();
  }

  // Widths and saving.

  /** The widths as they are saved: shares of a table that fills its place, else pixels. */
  getStoredColumnWidths(): (string | number)[] {
    const widths = this.table?.getWidthCols() ?? [];
    const total = widths.reduce((sum, width) => sum + width, 0);
    // Fitted columns of 100 and 300 pixels are saved as "25.0000%" and "75.0000%". A total of 0
    // would divide by zero, so the plain widths are answered then.
    return isFitted(this.#basic) && total > 0
      ? widths.map((width) => `${((width / total) * 100).toFixed(4)}%`)
      : widths;
  }

  /** Answers what has changed in the settings. */
  persistManualColumnWidths(): PlainRecord | undefined {
    const { columns } = this.tableModel!;
    const widthCols = this.getStoredColumnWidths();
    // Widths are matched to columns by place, so a list of another length is not saved at all.
    if (widthCols.length !== columns.length) return undefined;
    const customWidth = columns.map(({ key }, place) => {
      return { name: `列宽${place + 1}`, value: 1, width: widthCols[place], columns: key };
    });
    const change = isFitted(this.#basic) ? { widthCols } : { widthCols, widthType: 3, customWidth };
    // Written twice: `#draw()` reads the adapted settings, while `getOption()` takes `basic` from
    // `chartConfig`.
    Object.assign(this.#basic, change);
    this.chartConfig.basic = { ...recordOf(this.chartConfig.basic), ...change };
    return change;
  }

  override getOption(): ChartOptionV2 {
    // A table that never had a size has no widths of its own, and keeps those that it was saved with.
    const { basic } = this.chartConfig;
    if (this.table && this.table.size.width > 0 && isRecord(basic)) basic.widthCols = this.getStoredColumnWidths();
    const record = super.getOption();
    const { chartConfig, option } = record;
    // A `dataConfig` already in the record wins; the widget's own fills in only where there is
    // none.
    return { ...record, option: { ...option, chartConfig, dataConfig: option?.dataConfig ?? this.dataConfig } };
  }

  // Export.

  override fileKinds(): [number, string][] {
    return [
      [WORKBOOK, 'Excel'],
      [PDF, 'PDF'],
      [CSV, 'CSV'],
    ];
  }

  /** All rows that the filters leave, in the order shown and folded as shown, not only those of the page. */
  getTableExportOptions(): ExportSnapshot {
    // Without a page size all arranged rows stay together. Callers check `#arranged` first, since
    // it is taken for granted here.
    const model = this.#withFileLabels(pageOf(this.#arranged!, { page: 1 }));
    const sizes = { basic: this.#basic, columns: model.columns, viewportWidth: this.table?.size.width ?? 0 };
    const columnWidths = resolveColumnWidths(sizes);
    const heights = this.#heightsOf(model, columnWidths);
    return {
      model,
      tokens: this.#tokens,
      columnWidths,
      rowHeights: estimateRowHeights(heights),
      headerHeight: this.#headerHeight,
      wrapsText: wrapsText(heights),
    };
  }

  #withFileLabels(model: TableModel): TableModel {
    const { dataHandler } = this;
    if (Object.keys(this.maskedColumns).length === 0) return model;
    // Labels stand in two places: CSV files take theirs from the columns, workbooks from the
    // header rows. Both are copied before they change, so the table on screen keeps its own.
    const columns = model.columns.map((column) => ({
      ...column,
      label: dataHandler.fileLabel(column.key, column.label),
    }));
    const headerRows = model.headerRows.map((cells) =>
      cells.map((cell) => ({ ...cell, text: dataHandler.fileLabel(cell.columnKey ?? '', cell.text) })),
    );
    return { ...model, columns, headerRows };
  }

  /** As the table shows them, and not as they came. */
  override toCSV(filename = chartshow.t('shuju')): void {
    if (!this.#arranged) return;
    const { columns, rows } = this.getTableExportOptions().model;
    const header = columns.map(({ label }) => label);
    const texts = rows.map(({ cells }) => cells.map(writtenText));
    downloadCsv(csvText(header, texts), filename);
  }

  /** Saves the table as a file of one of these kinds. */
  override async _export(type: number): Promise<boolean> {
    // A title that is missing or empty gives way to a name with the current time in milliseconds.
    const name = sanitizeFileName(this.container.title?.text || `download_${Date.now()}`);
    if (type === CSV) {
      this.toCSV(`${name}.csv`);
      return true;
    }
    if ((type !== WORKBOOK && type !== PDF) || !this.#arranged) return false;
    const snapshot = this.getTableExportOptions();
    const isWorkbook = type === WORKBOOK;
    // Header rows take up room on the sheet too: under one of them 1,048,575 rows still fit, and
    // one more is refused. Only workbooks have this limit.
    if (isWorkbook && snapshot.model.rows.length + snapshot.model.headerRows.length > MOST_SHEET_ROWS) {
      LmMessage.warning(chartshow.t('hangshutaiduo', { number: MOST_SHEET_ROWS }));
      return false;
    }
    this.openLoading();
    try {
      // Awaited inside the `try`, so that a writer failing halfway ends in the message below, and
      // the loading sign goes away in either case.
      const file = await (isWorkbook ? writeTableWorkbook(snapshot, this.#choices) : writeTablePdf(snapshot));
      downloadBlob(file, `${name}.${isWorkbook ? 'xlsx' : 'pdf'}`);
      return true;
    } catch (error) {
      console.error(`[LMChart] ${this.definitions.type} ${this.id}:`, error);
      LmMessage.error(chartshow.t(isWorkbook ? 'daochuexcelshibai' : 'daochupdfshibai'));
      return false;
    } finally {
      this.closeLoading();
    }
  }

  /** What the reader has filtered by in the headers. */
  get #headerFilters(): Named<string>[] {
    const model = this.tableSourceModel!;
    return model.columns.flatMap((column) => {
      // Columns for which nothing is asked are left out, so an untouched header adds no choice.
      const groups = askedOf(model, column, this.#filterFields.get(column.key)?._filter);
      return groups.length > 0 ? [{ name: column.label, value: conditionWords(groups, chartshow.t) }] : [];
    });
  }

  /** All that narrows the table. */
  get #choices(): Named<string>[] {
    const dashboard = dashboardOf(this);
    // A table outside a dashboard has only the filters of its own headers.
    return [...(dashboard ? choicesFor(dashboard, this) : []), ...this.#headerFilters];
  }

  /** The rows for the workbook of the whole dashboard, each made when it is read: there may be millions of cells. */
  exportData(): { name?: string; data: Iterable<unknown[]>; choices: Named<string>[] } | null {
    if (!this.#arranged) return null;
    const { columns, rows } = this.getTableExportOptions().model;
    // One writer for each column, made once and used for all its rows.
    const writers = columns.map(cellWriter);
    const data = {
      // Each loop over `data` starts again at the header, and a row is converted only when the
      // loop reaches it.
      *[Symbol.iterator]() {
        yield columns.map(({ label }) => label);
        for (const { cells } of rows) yield cells.map((cell, column) => writers[column]!(cell));
      },
    };
    // Only the header filters go along here, whereas `#choices` adds those of the dashboard for a
    // file of this table alone.
    return { name: this.container.title?.text, data, choices: this.#headerFilters };
  }

  /** The renderer watches its place itself. */
  override resize(): void {}

  override destroy(): void {
    // The carousel and the dialog can both call back into this table, so they end before the base
    // class takes it down.
    this.#carousel?.stop();
    this.#closeFilter?.();
    super.destroy();
  }
}
