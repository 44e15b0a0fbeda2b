import './sheet.css';
import '../texts';
import type { ChartOption } from '../../../contracts/chartOption';
import type { CellArea, Rect, SheetCell } from '../../../contracts/sheet';
import { listen, type Release } from '../../../widgets/base/events';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { loadingOutlined } from '../../../widgets/base/icons';
import { scaleOf } from '../../../widgets/base/scale';
import { displayText } from '../../../widgets/base/texts';
import { REPORT_PREFIX } from '../../../widgets/report/dom';
import { Editor } from '../../formula/edit/Editor';
import { kindOf } from '../cells/elements';
import type { NamedParameter } from '../cells/templates';
import type {
  CellEditor,
  Direction,
  EditContext,
  EditedCell,
  EditorState,
  FormulaEditHost,
  SheetEvents,
  SheetOwner,
} from '../contracts';
import type { CellHit, DataProxy } from '../model/DataProxy';
import { showPanel } from '../panelSettings';
import { bindClipboard, type SheetClipboard } from './bindClipboard';
import { bindKeys } from './bindKeys';
import { CellMenu } from './CellMenu';
import type { ChartsElement, SheetChart } from './charts/ChartsElement';
import { FloatingCharts } from './charts/FloatingCharts';
import { toolbarChange } from './commands';
import { EventMap } from './EventMap';
import { observeSize } from './observeSize';
import { bindPointer } from './pointer/bindPointer';
import { BAR_SIZE, Scrollbar } from './Scrollbar';
import { SelectionLayer } from './SelectionLayer';
import { SizeDialogs } from './SizeDialogs';
import { SortMenu } from './SortMenu';
import { Table } from './Table';
import { WatermarkLayer } from './WatermarkLayer';

/** What differs between the kinds of tables that a view can show. */
export interface ViewRules {
  /** Sheet pixels for one notch of a wheel: the height of the first row in view. */
  wheelStep?(data: DataProxy): number;
  /** How much of its end lies under buttons, in pixels of the page. */
  coveredEnd?(): number;
  /** The colour below all cells, in place of the white of paper. */
  ground?(): string | undefined;
  /** Ranges that stay marked, wherever the sheet is scrolled to. */
  highlights?(): readonly Rect[];
  /** Takes a click on a header icon; false leaves it to the sort menu and the event "icon-click". */
  iconClick?(cell: SheetCell, ri: number, ci: number, kind: string): boolean;
  /** How many rows name the columns where no letters do: there readers take hold of a column's edge. */
  headerRows?(): number;
  /** The reader wants a column to be so wide; true when the widths have been set already. */
  columnResized?(ci: number, width: number): boolean;
  /** What its menus say, in a language of its own. */
  say?(chinese: string): string;
}

const CONTROL = 10;
const CHECKBOX = 1;
/** Of the last cells, which lies beyond them. */
const BORDER = 1;

const layer = (name: string) => h('div', `${REPORT_PREFIX}-${name}`);

/** One workbook on the page: it shows a sheet at a time, and does what the user does with it. */
export class Sheet {
  readonly el: ElementWrapper = layer('sheet');
  /** Where the preview toolbar stands. */
  readonly toolbarEl = layer('sheet-toolbar');
  readonly tableEl = layer('sheet-table');
  /** Shows a printed page in place of the cells. */
  readonly printTableEl = layer('sheet-print').hide();
  readonly overlayerEl = layer('overlayer');
  /** From the corner of the first cell on, in sheet pixels. */
  readonly overlayerCEl = layer('overlayer-content');
  private readonly gridEl = layer('sheet-grid');
  private readonly loadingEl = layer('loading').attr('role', 'status').hide();

  readonly table: Table;
  readonly selector: SelectionLayer;
  readonly editor: CellEditor;
  readonly charts: FloatingCharts;
  readonly verticalScrollbar = new Scrollbar(true, (distance) => this.verticalScrollbarMove(distance));
  readonly horizontalScrollbar = new Scrollbar(false, (distance) => this.horizontalScrollbarMove(distance));
  readonly contextMenu: CellMenu;
  readonly tooltipMenu: SortMenu;
  readonly clipboard: SheetClipboard;
  private readonly sizeDialogs = new SizeDialogs(this);
  private readonly watermark = new WatermarkLayer();
  private readonly events = new EventMap<SheetEvents>();
  private readonly releases: Release[];

  sheetScale = 1;
  /** When set, no chart floats over the sheet. */
  limitUse = false;
  /** What is selected: whole rows, whole columns, or a range. */
  adjustRC: 'row' | 'col' | 'range' = 'range';
  /** The selected cells, for whoever makes a group of them. */
  Groupmanagement: CellArea = { sri: 0, sci: 0, eri: 0, eci: 0 };
  activeFormulaEditHost: FormulaEditHost | undefined;
  /** The cell under the pointer: it shows its icons. */
  currentCell: { ri: number; ci: number } | undefined;
  isPaintingFormat = false;

  constructor(
    root: HTMLElement,
    public data: DataProxy,
    readonly $parent: SheetOwner,
    readonly rules: ViewRules = {},
  ) {
    this.table = new Table(data, {
      tableRender: (range) => this.afterPicture(range),
      parameters: () => this.runtimeParameters(),
      ground: () => rules.ground?.(),
      // Whoever reads a total must see that a filter holds.
      showsIcons: (ri, ci) => this.isCurrent(ri, ci) || Boolean(this.$parent.isHeaderInUse?.(ri, ci)),
    });
    this.selector = new SelectionLayer(data, rules.highlights);
    this.editor = new Editor(this);
    this.editor.change = (state, text, context) => this.onEdit(state, text, context);
    this.charts = new FloatingCharts(this);
    this.contextMenu = new CellMenu(this);
    this.tooltipMenu = new SortMenu(this);

    this.tableEl.child(this.table.el);
    this.overlayerCEl.children(this.selector.el, this.editor.el);
    this.overlayerEl.child(this.overlayerCEl);
    this.gridEl.children(this.tableEl, this.printTableEl, this.watermark.el, this.overlayerEl);
    this.gridEl.children(this.charts.layer, this.verticalScrollbar.el, this.horizontalScrollbar.el);
    this.loadingEl.child(layer('loading-note').children(loadingOutlined(), displayText('加载中')));
    this.el.children(this.toolbarEl, this.gridEl, this.loadingEl);
    root.append(this.el.el);

    this.clipboard = bindClipboard(this);
    this.releases = [
      this.clipboard.release,
      bindPointer(this),
      bindKeys(this, this.selector.input),
      // The root is as high as what is in it; its place on the page says how high that may be.
      observeSize(root.parentElement ?? root, () => this.layOut(() => this.table.complete())),
      listen(window, 'resize', () => this.reload()),
    ];
    this.sheetReset();
  }

  // ---- events

  on: EventMap<SheetEvents>['on'] = (name: string, listener: (...values: never[]) => unknown) =>
    this.events.on(name, listener);

  trigger: EventMap<SheetEvents>['trigger'] = (name: string, ...values: unknown[]) =>
    this.events.trigger(name, ...values);

  /** Whether somebody beside the workbook itself listens: then that one decides. */
  hasListener(name: keyof SheetEvents, own = 1): boolean {
    return this.events.count(name) > own;
  }

  get isDesign(): boolean {
    return this.$parent.sheetType === 'design';
  }

  // ---- sizes and places

  /** The part of the view for cells and headers, in pixels of the page. */
  getRect(): { width: number; height: number } {
    return { width: this.data.viewWidth(true), height: this.data.viewHeight(true) };
  }

  /** The room for cells and how far the headers push them, in sheet pixels. */
  getTableOffset(): { width: number; height: number; left: number; top: number } {
    const { width: left, height: top } = this.data.headers;
    return { width: this.data.viewWidth() - left, height: this.data.viewHeight() - top, left, top };
  }

  /** Brings everything in step with the sheet, its zoom and the size of the view. */
  sheetReset(): void {
    this.layOut(() => this.table.render());
  }

  private layOut(paint: () => void): void {
    const { data, sheetScale: scale } = this;
    data.sheetScale = scale;
    const { width, height } = this.getRect();
    this.gridEl.offset({ width, height });
    const cells = this.getTableOffset();
    const place = { left: cells.left * scale, top: cells.top * scale, width: cells.width, height: cells.height };
    for (const content of [this.overlayerCEl, this.charts.layer]) {
      content.offset(place).css('transform', scale === 1 ? '' : `scale(${scale})`);
    }
    this.resetScrollbars();
    this.editor.setFreezeLengths(data.freezeTotalWidth(), data.freezeTotalHeight());
    this.table.layOut();
    paint();
    this.selector.place();
    if (this.isDesign) this.charts.follow();
    this.charts.sharpen();
    this.watermark.update(data);
  }

  /** The paper ends with the last cell. Charts and the picture of a printed form may lie beside the cells. */
  private cutPaper(): void {
    const { rows, cols, headers, charts, scroll } = this.data;
    const { width, height } = this.getRect();
    const isWhole = Object.keys(charts ?? {}).length > 0 || this.table._showPrintBgUrl;
    const beyond = [
      width - (headers.width + cols.axis.total() - scroll.x) * this.sheetScale - BORDER,
      height - (headers.height + rows.axis.total() - scroll.y) * this.sheetScale - BORDER,
    ].map((free) => (isWhole ? 0 : Math.max(0, free)));
    this.tableEl.css('clipPath', beyond.some(Boolean) ? `inset(0 ${beyond[0]}px ${beyond[1]}px 0)` : '');
  }

  /** The room for cells beside the scroll bars and above the buttons, which lie over them. */
  private clearRoom(): [width: number, height: number] {
    const { rows, cols } = this.data;
    const { width, height } = this.getTableOffset();
    const bar = BAR_SIZE / this.sheetScale;
    const isWide = cols.axis.total() > width;
    const end = Math.max(isWide ? bar : 0, (this.rules.coveredEnd?.() ?? 0) / this.sheetScale);
    const isHigh = rows.axis.total() > height - end;
    return [width - (isHigh ? bar : 0), height - end];
  }

  private resetScrollbars(): void {
    const { data } = this;
    const { rows, cols, scroll } = data;
    const [viewWidth, viewHeight] = this.clearRoom();
    // The bars also lie beside the headers.
    const { width, height } = this.getRect();
    this.horizontalScrollbar.setSize(viewWidth, cols.axis.total(), width - BAR_SIZE);
    this.verticalScrollbar.setSize(viewHeight, rows.axis.total(), height - BAR_SIZE);
    // What is no longer there can't be in view.
    data.scrollx(Math.min(scroll.x, this.horizontalScrollbar.end));
    data.scrolly(Math.min(scroll.y, this.verticalScrollbar.end));
    this.horizontalScrollbar.reset(scroll.x);
    this.verticalScrollbar.reset(scroll.y);
  }

  /** After the size of the view has changed. */
  reload(): void {
    this.sheetReset();
  }

  setSheetScale(scale: number): void {
    this.sheetScale = scale;
    this.sheetReset();
  }

  /** Freezes the rows above and the columns before a cell. */
  freeze(ri: number, ci: number): void {
    this.data.setFreeze(ri, ci);
    this.resetScrollXY();
    this.sheetReset();
  }

  get isShowRC(): boolean {
    return !this.data.settings.hideRowCol;
  }

  /** The sheet pixels of a point in the window, from the corner of the view on. */
  pointOf({ clientX, clientY }: { clientX: number; clientY: number }): { x: number; y: number } {
    const box = this.overlayerEl.box();
    const scale = scaleOf(this.overlayerEl.el) * this.sheetScale;
    return { x: (clientX - box.left) / scale, y: (clientY - box.top) / scale };
  }

  cellAt(event: { clientX: number; clientY: number }): CellHit {
    const { x, y } = this.pointOf(event);
    return this.data.getCellRectByXY(x, y);
  }

  // ---- scrolling

  verticalScrollbarMove(distance: number): void {
    this.data.scrolly(distance, () => this.table.scroll());
  }

  horizontalScrollbarMove(distance: number): void {
    this.data.scrollx(distance, () => this.table.scroll());
  }

  scrollBy(x: number, y: number): void {
    const { scroll } = this.data;
    if (x) this.horizontalScrollbar.move({ left: scroll.x + x });
    if (y) this.verticalScrollbar.move({ top: scroll.y + y });
  }

  resetScrollXY(): void {
    this.data.scrollx(0);
    this.data.scrolly(0);
    this.horizontalScrollbar.reset(0);
    this.verticalScrollbar.reset(0);
  }

  /** Scrolls as far as it takes to see a cell. */
  scrollIntoView(ri: number, ci: number): void {
    const { data } = this;
    const [width, height] = this.clearRoom();
    const { l, t, width: cellWidth, height: cellHeight } = data.getRect({ sri: ri, sci: ci, eri: ri, eci: ci });
    const { x, y } = data.scroll;
    const [frozenWidth, frozenHeight] = [data.freezeTotalWidth(), data.freezeTotalHeight()];
    if (l >= frozenWidth) {
      if (l - frozenWidth < x) this.horizontalScrollbar.move({ left: l - frozenWidth });
      else if (l + cellWidth > x + width) {
        this.horizontalScrollbar.move({ left: Math.min(l + cellWidth - width, l - frozenWidth) });
      }
    }
    if (t >= frozenHeight) {
      if (t - frozenHeight < y) this.verticalScrollbar.move({ top: t - frozenHeight });
      else if (t + cellHeight > y + height) {
        this.verticalScrollbar.move({ top: Math.min(t + cellHeight - height, t - frozenHeight) });
      }
    }
  }

  /** What lies over the cells moves in the same frame as they do. */
  private afterPicture(range: CellArea): void {
    this.cutPaper();
    const { x, y } = this.data.scroll;
    this.selector.place({ x, y });
    this.placeEditor();
    this.charts.scrollTo(x, y);
    this.watermark.scrollTo(x, y);
    this.trigger('tableRender', range);
  }

  // ---- selecting

  /** Selects a cell, or with `multiple` all up to it; -1 is a header. */
  selectorSet(multiple: boolean, ri: number, ci: number, isMoving = false): void {
    if (ri === -1 && ci === -1) return;
    this.adjustRC = ri === -1 ? 'col' : ci === -1 ? 'row' : 'range';
    this.unSelectedChart();
    const { data } = this;
    if (multiple) {
      this.selector.setEnd(ri, ci);
      this.Groupmanagement = { ...this.selector.range };
    } else {
      const isKept = data.settings.isNoSelector && Boolean(data.getCell(ri, ci)?.customIcon);
      if (!isKept) this.selector.set(ri, ci);
      this.Groupmanagement = { sri: ri, sci: ci, eri: ri, eci: ci };
    }
    this.table.renderHeaders(isMoving);
  }

  triggerSelectEvent(ri: number, ci: number, event?: MouseEvent): void {
    const { range } = this.selector;
    const cell = this.data.getCell(ri, ci);
    const { sr = -1, sc = -1, er, ec } = this.data.merges.at(range.sri, range.sci) ?? {};
    const isOneMerge = sr === range.sri && sc === range.sci && er === range.eri && ec === range.eci;
    if (this.data.selector.multiple && !isOneMerge) this.trigger('cells-selected', cell, { ...range });
    else this.trigger('cell-selected', cell, ri, ci, event);
  }

  /** Takes the selection one cell on; with `isExtending` its end. */
  moveSelection(direction: Direction, isExtending = false): void {
    const { data } = this;
    const { range, ri, ci } = data.selector;
    const isBack = direction === 'up' || direction === 'left';
    const isUpright = direction === 'up' || direction === 'down';
    const axis = isUpright ? data.rows.axis : data.cols.axis;
    let [row, column] = [ri, ci];
    if (isExtending) {
      // The end that isn't the active cell moves.
      row = range.sri < ri ? range.sri : range.eri;
      column = range.sci < ci ? range.sci : range.eci;
    } else if (!isBack) {
      [row, column] = [isUpright ? range.eri : row, isUpright ? column : range.eci];
    }
    let index = isUpright ? row : column;
    const step = isBack ? -1 : 1;
    // Hidden lines are passed over.
    do index += step;
    while (index >= 0 && index < axis.count && axis.size(index) <= 0);
    if (index < 0 || index >= axis.count) return;
    const [nextRow, nextColumn] = isUpright ? [index, column] : [row, index];
    this.selectorSet(isExtending, nextRow, nextColumn);
    this.scrollIntoView(nextRow, nextColumn);
    this.triggerSelectEvent(data.selector.ri, data.selector.ci);
  }

  /** Header icons show on the cell under the pointer. */
  setCurrentCell(cell: { ri: number; ci: number } | undefined): void {
    const before = this.currentCell;
    if (before?.ri === cell?.ri && before?.ci === cell?.ci) return;
    this.currentCell = cell;
    for (const place of [before, cell]) {
      if (place && this.data.getCell(place.ri, place.ci)?.icon?.length) this.table.renderCell(place.ri, place.ci);
    }
  }

  private isCurrent(ri: number, ci: number): boolean {
    return this.currentCell?.ri === ri && this.currentCell.ci === ci;
  }

  // ---- editing

  /** Opens the editor on the selected cell. `text`: what was typed to open it. */
  editorSet(text?: string): void {
    const { data } = this;
    const { active } = data.selector;
    const { sri: ri, sci: ci } = active;
    const cell = data.getCell(ri, ci);
    // Nobody would see a text behind a check box or a button.
    if (Number(cell?.type) === CONTROL && !this.isDesign) return;
    if ((cell && kindOf(cell) === 'image') || !data.canWrite({ sri: ri, sci: ci, eri: ri, eci: ci })) return;
    this.scrollIntoView(ri, ci);
    const place: EditedCell = { ri, ci, sheetName: data.name, dataProxy: data };
    this.trigger('cell-editing', cell, ri, ci);
    this.editor.setOffset(data.getRect(active));
    this.editor.setCell(cell, data.getSelectedValidator(), place, text);
    this.clipboard.clear();
  }

  /** Answers whether there is a check box that readers may set. */
  toggleCheckbox(ri: number, ci: number): boolean {
    const { data } = this;
    const cell = data.getCell(ri, ci);
    const isBox = Number(cell?.type) === CONTROL && Number(cell?.controlType) === CHECKBOX;
    if (!isBox || this.isDesign || !data.canWrite({ sri: ri, sci: ci, eri: ri, eci: ci })) return false;
    data.setCellConfig(ri, ci, { isChecked: !cell?.isChecked });
    this.table.render();
    this.trigger('cell-edited', data.getCell(ri, ci), ri, ci);
    return true;
  }

  private placeEditor(): void {
    this.editor.setOffset(this.data.getRect(this.data.selector.active));
  }

  private onEdit(state: EditorState, text: string, context: EditContext = {}): void {
    if (state === 'placeholder') {
      const { sri, sci } = this.data.selector.active;
      this.data.setCellPlaceholder(sri, sci, text);
    } else if (state === 'formula-finished') {
      this.submitFormulaInput(text, context);
    } else if (state === 'formula-cancelled') {
      if (context.cell) this.returnToFormulaOrigin(context.cell);
    } else {
      this.dataSetCellText(text, state);
    }
  }

  /** Writes a cell: the selected one, unless another is named. */
  dataSetCellText(text: string, state: EditorState = 'finished', ri?: number, ci?: number, target = this.data): void {
    const { sri, sci } = target.selector.active;
    const [row, column] = [ri ?? sri, ci ?? sci];
    if (!target.canWrite({ sri: row, sci: column, eri: row, eci: column })) return;
    if (state === 'formula-finished') target.commitFormulaCellText(row, column, text);
    else target.setCellText(row, column, text, state === 'finished' ? 'finished' : 'input');
    const cell = target.getCell(row, column);
    if (state === 'input') {
      this.trigger('cell-editing', cell, row, column);
      return;
    }
    this.trigger('cell-edited', cell, row, column);
    if (target === this.data) this.table.render();
  }

  /** A formula is done. Its cell may lie in another sheet than the one that is shown. */
  submitFormulaInput(text: string, { cell, move }: EditContext): void {
    const { ri, ci } = cell ?? this.data.selector;
    const target = cell?.dataProxy ?? this.data;
    const isElsewhere = target !== this.data;
    this.dataSetCellText(text, 'formula-finished', ri, ci, target);
    const finish = () => {
      this.returnToFormulaOrigin({ ri, ci, dataProxy: target });
      if (move) this.moveSelection(move);
    };
    if (isElsewhere) requestAnimationFrame(finish);
    else finish();
  }

  /** Shows the cell that a formula was written in. */
  returnToFormulaOrigin({ ri, ci, dataProxy }: EditedCell): void {
    if (!dataProxy) return;
    if (dataProxy !== this.data) {
      const index = this.$parent.datas.indexOf(dataProxy);
      // Its sheet was deleted while the formula was typed.
      if (index < 0) return;
      if (this.$parent.selectSheet) this.$parent.selectSheet(index);
      else this.resetData(dataProxy);
    }
    this.selectorSet(false, ri, ci);
    this.selector.focus();
  }

  /** One host holds the draft of a formula; the next one goes on with it. */
  setActiveFormulaEditHost(host: FormulaEditHost): unknown {
    const before = this.activeFormulaEditHost;
    this.activeFormulaEditHost = host;
    if (!before || before === host || !before.hasActiveEditSession()) return undefined;
    const released = before.releaseFormulaSession?.();
    return released && { originalText: '', ...released };
  }

  setFormulaDatasets(datasets: unknown): void {
    this.editor.setFormulaDatasets?.(datasets);
  }

  undo(): void {
    if (this.$parent.undo?.() ?? this.data.undo()) this.sheetReset();
  }

  redo(): void {
    if (this.$parent.redo?.() ?? this.data.redo()) this.sheetReset();
  }

  /** What a toolbar asks for. */
  toolbarChange(command: string, value?: unknown): void {
    toolbarChange(this, command, value);
  }

  /** Opens the dialog for the height of the selected rows, or the width of the selected columns. */
  buildDialog(): void {
    this.sizeDialogs.open();
  }

  // ---- showing sheets

  /** Shows another sheet. A formula that is being typed goes on. */
  resetData(next: DataProxy): void {
    this._resetData(next);
  }

  /** The same, for a page of a sheet that the preview toolbar itself has loaded. */
  _resetData(next: DataProxy): void {
    if (!this.editor.isFormulaEditing()) this.editor.clear();
    if (next !== this.data) this.unSelectedChart();
    this.data = next;
    this.currentCell = undefined;
    this.sheetScale = next.sheetScale || 1;
    this.editor.setDataProxy(next);
    this.selector.resetData(next);
    this.charts.showSheet(next);
    this.table.resetData(next);
    this.sheetReset();
    this.trigger('sheet-selected');
  }

  // ---- the report around the sheet

  /** Shows or hides the query panel beside the sheet. */
  setPamel(): boolean {
    if (this.isDesign) return false;
    const { isOpen, queryStyle } = showPanel(this.$parent);
    const panel = this.$parent.panelParams as { show?(settings: unknown): void; hide?(): void } | undefined;
    if (isOpen && String(queryStyle) === '1') panel?.show?.(this.getParamsConfig());
    else panel?.hide?.();
    this.sheetReset();
    return true;
  }

  /** The query settings of the report. */
  getParamsConfig(): unknown {
    const config = this.$parent.reportConfig;
    const template = Array.isArray(config) ? config[0] : undefined;
    return template?.SheetData?.paramsConfig ?? this.data.paramsConfig;
  }

  /** The values that the report was asked with, each with the name that its authors know. */
  private runtimeParameters(): readonly NamedParameter[] {
    try {
      const config = this.getParamsConfig() as { paramsManagement?: { paramsConfig?: NamedParameter[] } } | undefined;
      const known = config?.paramsManagement?.paramsConfig ?? [];
      const { askedValues = this.$parent.getRuntimeParamsSync?.() ?? [] } = this.$parent;
      return askedValues.map((parameter) => ({
        ...parameter,
        showName: known.find(({ linkColumn }) => linkColumn === parameter.name)?.name,
      }));
    } catch (error) {
      console.error('[report parameters]', error);
      return [];
    }
  }

  /** Covers the sheet while something is loaded; with `isBlank` it isn't seen either. */
  showLoading(isLoading: boolean, isBlank = false): void {
    this.loadingEl.is_show(isLoading).el.classList.toggle(`${REPORT_PREFIX}-loading-blank`, isBlank);
  }

  /** Shows what stands in `printTableEl` in place of the cells and all that lies over them. */
  showPrintedPage(isShown: boolean): void {
    this.printTableEl.is_show(isShown);
    this.gridEl.active(isShown, `${REPORT_PREFIX}-sheet-printed`);
  }

  /** The canvas over the cells, for what the designer marks. */
  overlay(): CanvasRenderingContext2D {
    return this.table.overlayContext();
  }

  updateWatermark(): void {
    this.watermark.update(this.data);
  }

  // ---- charts over the cells

  /** Places a stored chart on a sheet, that in front unless another is named. */
  initChart(chart: SheetChart, id: string, isDesign?: boolean, sheetName?: string): void {
    if (!this.limitUse) this.charts.place(chart, id, isDesign, sheetName);
  }

  /** A new chart for a data group, ready to be moved. */
  createChart({ option, type }: { option: ChartOption; type: string }, group: string, isDesign?: boolean): void {
    if (this.limitUse) return;
    const { x, y } = this.data.scroll;
    const id = `${REPORT_PREFIX}-${Date.now()}`;
    const chart: SheetChart = { position: { x: x + 40, y: y + 40 }, chartOption: option, group, type };
    this.data.changeData(() => this.charts.place(chart, id, isDesign));
    this.charts.select(id);
  }

  getSelectedChart(): ChartsElement | null {
    return this.charts.getSelected();
  }

  unSelectedChart(): void {
    this.charts.select(undefined);
  }

  destroy(): void {
    for (const release of this.releases) release();
    this.editor.destroy();
    this.contextMenu.destroy();
    this.tooltipMenu.destroy();
    this.sizeDialogs.destroy();
    this.charts.destroy();
    this.table.destroy();
    this.events.clear();
    this.el.el.remove();
  }
}
