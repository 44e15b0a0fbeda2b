import type {
  CellArea,
  CellStyle,
  CellValue,
  DataGroup,
  GroupRange,
  PictureWatermark,
  RowProvider,
  SheetCell,
  SheetRecord,
  SheetToolbarButton,
} from '../../../contracts/sheet';
import { areaOf, intersection, rectOf } from '../../../kernel/cells/addresses';
import type { StructureChange } from '../../../kernel/cells/shift';
import { mergeRecords } from '../../../kernel/records';
import type { CellPart, SheetSettings, SheetWorkbook, SizedArea } from '../contracts';
import { formulas } from '../formulas';
import { lineUnderPoint } from '../geometry/pointToCell';
import { type Box, boxOf, sized } from '../geometry/rects';
import { placeColumns, placeRows, ScrollState, scrollColumns, scrollRows } from '../geometry/scroll';
import { rangeInView } from '../geometry/viewRange';
import { createDefaultDataGroup } from '../groups/dataGroup';
import { createSheetConsumerView, getTemplateRowOf, type SheetConsumerView } from '../reader';
import { Clipboard } from '../store/Clipboard';
import { Cols } from '../store/Cols';
import { Draft } from '../store/Draft';
import { Merges } from '../store/Merges';
import { Rows } from '../store/Rows';
import { Selector } from '../store/Selector';
import { setSelectedCellAttr } from './attributes';
import { setStyleBorder } from './borders';
import { Changes } from './changes';
import { autofill, copyToSystemClipboard, paste, pasteFromText } from './clipboard';
import { isUnfolded, setUnfolded, treeIcon } from './folding';
import { syncFormulaDataType } from './formulaTypes';
import { restructure } from './insertDelete';
import { loadSheet } from './load';
import { dropMerges } from './merges';
import { canWrite, canWriteCell, isTooLarge, REFUSALS, type RefusalHandler } from './permissions';
import { saveSheet } from './save';
import { defaultSettings, defaultToolbarButtons } from './settings';
import { placeStyle } from './styles';
import { findValidation, isValid, type Validation } from './validations';
import { viewSize } from './viewSize';

type EditState = 'input' | 'finished';

/** Of a row number. */
const DIGIT_WIDTH = 7;

/** A range in view: `l` and `t` from the first cell on, `left` and `top` as it is scrolled. */
export interface SheetRect extends Box {
  l: number;
  t: number;
  scroll: ScrollState;
}

/** What lies under a point: -1 is a header. */
export interface CellHit extends Box {
  ri: number;
  ci: number;
  mergeRi?: number;
  mergeCi?: number;
  isout: boolean;
}

export interface CellBox extends Box {
  cell: SheetCell | null;
  /** The part of a merge that shows in a frozen pane or on a page. */
  splitRange?: { sri: number; sci: number; width: number; height: number };
}

/**
 * The model of one sheet. What it hands out is never changed afterwards: rows, cells, styles and lists are replaced.
 * Write inside `changeData`, only to what `rows.getOrNew` and `rows.getCellOrNew` gave there.
 */
export class DataProxy {
  readonly changes: Changes;
  readonly rows: Rows;
  readonly cols: Cols;
  readonly merges = new Merges();
  /** Reads the sheet in the same way whether its rows are stored or made on demand. */
  readonly reader: SheetConsumerView;
  readonly selector: Selector;
  readonly scroll = new ScrollState();
  readonly clipboard: Clipboard<DataProxy>;
  /** Called with the new record after each change. */
  change: (record: SheetRecord) => void = () => undefined;
  /** Called with each step that can be undone. `isNew`: it is not part of the one before. */
  stepped: (isNew: boolean) => void = () => undefined;
  /** Called before a cell is cleared. */
  cellDeleted: (cell: SheetCell, what: CellPart) => void = () => undefined;

  name: string;
  _index: number;
  settings: SheetSettings;
  styles: CellStyle[] = [];
  freeze: [rows: number, columns: number] = [0, 0];
  private keepers = 0;
  private bookThen: SheetWorkbook | undefined;
  private isLeft = false;
  sheetScale = 1;
  totalPage = 1;
  currentPage = 1;
  /** Of a page: the sheet that its formulas refer to, and which of its rows the page shows. Empty ones fill it. */
  pageOf?: { whole: DataProxy; rows: readonly (number | undefined)[] };
  /** A shown row whose cells are those of another stored one. */
  sortedRowMap: ReadonlyMap<number, number> = new Map();
  currentEditRowIdx: number | null = null;
  currentEditColIdx: number | null = null;
  _lastGroupChangeObj?: StructureChange;

  validations: SheetRecord['validations'] = [];
  conditionalFormats: SheetRecord['conditionalFormats'];
  charts: SheetRecord['charts'];
  /** Names of what else its record held: it stands here under them, and is saved again. */
  readonly others = new Set<string>();
  hyperlinks: SheetRecord['hyperlinks'] = {};
  comments: SheetRecord['comments'] = {};
  penetrates: SheetRecord['penetrates'] = {};
  groupConfig: GroupRange[] = [];
  dataGroupConfig: DataGroup[] = [createDefaultDataGroup('分组1')];
  XAxle: SheetRecord['XAxle'] = [];
  collapse: SheetRecord['collapse'] = [];
  printRepeat: SheetRecord['printRepeat'];
  printParams: SheetRecord['printParams'];
  printOptions: SheetRecord['printOptions'];
  workBookPrint: SheetRecord['workBookPrint'];
  ybi_vtotalDis: SheetRecord['ybi_vtotalDis'];
  ybi_htotalDis: SheetRecord['ybi_htotalDis'];
  error_msg: SheetRecord['error_msg'];
  warnMap: SheetRecord['warnMap'];
  waterMask: SheetRecord['waterMask'];
  waterMaskImageConfig: Record<string, PictureWatermark> = {};
  toolbarButtonList: SheetToolbarButton[] = defaultToolbarButtons();
  paramsConfig: SheetRecord['paramsConfig'] = [];
  apiConfig: SheetRecord['apiConfig'] = {};
  dataConfig: SheetRecord['dataConfig'] = [];
  thirdDatasetConfig: SheetRecord['thirdDatasetConfig'] = [];
  or: SheetRecord['or'];
  oc: SheetRecord['oc'];
  viewReportType = 0;
  _sheetPaging: SheetRecord['_sheetPaging'];
  columnsPaging: SheetRecord['columnsPaging'];
  groupPagingRanges: SheetRecord['groupPagingRanges'];
  columnsReportConfig: SheetRecord['columnsReportConfig'];
  treeReportConfig: SheetRecord['treeReportConfig'];
  sheetPageBase: SheetRecord['sheetPageBase'];
  showSheetTabs: SheetRecord['showSheetTabs'];
  pageProtection: SheetRecord['pageProtection'];
  showRowCol: SheetRecord['showRowCol'];
  hide: SheetRecord['hide'];

  constructor(
    name = 'sheet',
    index = 0,
    settings: Partial<SheetSettings> = {},
    public spreadsheet?: SheetWorkbook,
  ) {
    this.name = name || 'sheet';
    this._index = index;
    this.settings = mergeRecords(defaultSettings, settings);
    const { row, col } = this.settings;
    const draft = new Draft(() => this.changes.openLoose());
    this.rows = new Rows(row, draft);
    this.cols = new Cols(col, draft);
    this.selector = new Selector(this);
    this.clipboard = spreadsheet?.clipboard ?? new Clipboard();
    this.changes = new Changes(this, draft);
    this.reader = createSheetConsumerView(this);
  }

  get rowProvider(): RowProvider | undefined {
    return this.rows.provider;
  }

  /** Rows that a filter leaves out: they take no room. */
  get exceptRowSet(): ReadonlySet<number> {
    return this.rows.exceptSet;
  }

  set exceptRowSet(rows: ReadonlySet<number>) {
    this.rows.exceptSet = rows;
  }

  // ---- changes

  /**
   * Runs an action as one step of undo. Changes that name the same field of the same cell, one after the other, are one
   * step together.
   */
  changeData(action: () => void, field?: string): void {
    this.changes.run(action, field);
  }

  get history(): Pick<Changes, 'canUndo' | 'canRedo'> {
    return this.changes;
  }

  undo(): boolean {
    return this.changes.undo();
  }

  redo(): boolean {
    return this.changes.redo();
  }

  /** Called when something has changed, also by undo. */
  changed(): void {
    this.selector.follow();
    placeRows(this.scroll, this.rows.axis, this.frozen[0]);
    placeColumns(this.scroll, this.cols.axis, this.frozen[1]);
    this.invalidateFormulaCache();
    this.change(this.getData());
  }

  invalidateFormulaCache(): void {
    formulas.invalidateFormulaCache(this.spreadsheet ?? this);
  }

  getData(): SheetRecord {
    return saveSheet(this);
  }

  /** Loads a record, or a part of one. Inside a change it belongs to that change; otherwise undo begins anew. */
  setData(record: Partial<SheetRecord>): this {
    this.changes.load(() => loadSheet(this, record));
    return this;
  }

  /**
   * Keeps the sheet for what reads it over a longer time, also when another query puts others in its place. From then on
   * it belongs to `book`: its workbook as it was. Returns the function that lets it go.
   */
  keep(book?: SheetWorkbook): () => void {
    this.keepers++;
    this.bookThen ??= book;
    return () => {
      if (--this.keepers > 0) return;
      this.bookThen = undefined;
      if (this.isLeft) this.destroy();
    };
  }

  destroy(): void {
    if (this.keepers > 0) {
      this.isLeft = true;
      this.spreadsheet = this.bookThen;
      return;
    }
    this.changes.clear();
    if (this.clipboard.sheet === this) this.clipboard.clear();
    this.change = () => undefined;
    this.stepped = () => undefined;
    this.invalidateFormulaCache();
    this.rows.setProvider(undefined);
    this.rows.setData({ len: 0 });
    this.cols.setData({ len: 0 });
    this.merges.names = [];
    this.exceptRowSet = new Set();
    this.sortedRowMap = new Map();
    const lists = {
      styles: [],
      validations: [],
      groupConfig: [],
      dataGroupConfig: [],
      collapse: [],
      waterMaskImageConfig: {},
    };
    const reports = { paramsConfig: [], thirdDatasetConfig: [], dataConfig: [] };
    Object.assign(this, lists, reports);
    this.spreadsheet = undefined;
  }

  // ---- cells

  getCell(ri: number, ci: number): SheetCell | null {
    return this.rows.getCell(ri, ci);
  }

  getCellStyle(ri: number, ci: number): CellStyle | undefined {
    return this.styles[this.getCell(ri, ci)?.styleRef ?? -1];
  }

  getCellStyleOrDefault(ri: number, ci: number): CellStyle {
    return this.getCellStyle(ri, ci) ?? {};
  }

  getCellTextOrDefault(ri: number, ci: number): string {
    return String(this.getCell(ri, ci)?.text ?? '');
  }

  canWrite(area: CellArea): boolean {
    return canWrite(this, area);
  }

  /** Text as it is typed, or as it is at the end. All that is typed into a cell at one time is one step. */
  setCellText(ri: number, ci: number, text: CellValue, state: EditState = 'finished'): void {
    if (this.canWrite({ sri: ri, sci: ci, eri: ri, eci: ci })) {
      this.changeData(() => this.writeText(ri, ci, text), `text ${ri},${ci}`);
    }
    if (state === 'input') {
      this.isStartEditing(ri, ci);
    } else {
      this.stopEditing();
      this.changes.seal();
    }
  }

  writeText(ri: number, ci: number, text: CellValue): void {
    if ((this.getCell(ri, ci)?.text ?? '') === (text ?? '')) return;
    this.ensureSize(ri + 1, ci + 1);
    syncFormulaDataType(this, ri, ci, text);
    this.rows.setCellText(ri, ci, text);
  }

  /** A formula from the cell editor or the formula bar. */
  commitFormulaCellText(ri: number, ci: number, text: string): void {
    this.setCellText(ri, ci, text, 'finished');
  }

  setCellPlaceholder(ri: number, ci: number, text: string, state: EditState = 'finished'): void {
    this.changeData(() => this.rows.setCellPlaceholder(ri, ci, text), `placeholder ${ri},${ci}`);
    if (state === 'finished') this.changes.seal();
  }

  setCellConfig(ri: number, ci: number, config: Partial<SheetCell>): void {
    this.changeData(() => Object.assign(this.rows.getCellOrNew(ri, ci), config));
  }

  /** The place of a style in the sheet's list. It must not be changed any more. */
  addStyle(style: CellStyle): number {
    this.styles = this.changes.own(this.styles);
    return placeStyle(this.styles, style);
  }

  /** Empties a cell, or takes away only its text or its look. */
  clearCell(ri: number, ci: number, what: CellPart): void {
    const cell = this.getCell(ri, ci);
    if (!cell) return;
    if (what !== 'format') this.cellDeleted(cell, what);
    if (what === 'all') {
      this.rows.removeCell(ri, ci);
    } else if (what === 'format') {
      const { styleRef: _, merge: __, ...rest } = cell;
      this.rows.setCell(ri, ci, rest);
    } else if (this.settings.mode === 'edit') {
      // A form keeps what its author made of the cell.
      this.rows.setCellText(ri, ci, undefined);
    } else {
      const { styleRef, merge } = cell;
      this.rows.setCell(ri, ci, { ...(styleRef !== undefined && { styleRef }), ...(merge && { merge }) });
    }
  }

  /** Whether a cell is being edited; with a cell, it begins. */
  isStartEditing(ri?: number | null, ci?: number | null): boolean {
    if (ri !== undefined && ri !== null) {
      this.currentEditRowIdx = ri;
      this.currentEditColIdx = ci ?? null;
    }
    return this.currentEditRowIdx !== null;
  }

  stopEditing(): void {
    this.currentEditRowIdx = null;
    this.currentEditColIdx = null;
  }

  // ---- what menus and toolbars do with the selection

  getSelectedCell(): SheetCell | null {
    const { sri, sci } = this.selector.active;
    return this.getCell(sri, sci);
  }

  getSelectedValidator(): Validation | undefined {
    const { sri, sci } = this.selector.active;
    return this.validationOf(sri, sci);
  }

  /** The ranges of a finished report are those of its template. */
  private validationOf(ri: number, ci: number): Validation | undefined {
    if (!this.validations?.length) return undefined;
    return findValidation(this.validations, getTemplateRowOf(this, ri) ?? ri, this.oc?.[ci] ?? ci);
  }

  /** Whether the text of a cell is one that its validation refuses. */
  isInvalid(ri: number, ci: number): boolean {
    const validation = this.validationOf(ri, ci);
    return validation !== undefined && !isValid(validation, this.getCell(ri, ci)?.text);
  }

  setSelectedCellText(text: CellValue, state: EditState = 'input', ri?: number | null, ci?: number | null): void {
    const { sri, sci } = this.selector.active;
    this.setCellText(ri ?? sri, ci ?? sci, text, state);
  }

  setSelectedCellAttr(property: string, value: unknown): void {
    setSelectedCellAttr(this, property, value);
  }

  setSelectedCellFormat(value: CellStyle['format']): void {
    setSelectedCellAttr(this, 'format', value);
  }

  setStyleBorder(ri: number, ci: number, borders: NonNullable<CellStyle['border']>): void {
    this.changeData(() => setStyleBorder(this, ri, ci, borders));
  }

  merge(): void {
    this.setSelectedCellAttr('merge', true);
  }

  unmerge(): void {
    this.setSelectedCellAttr('merge', false);
  }

  /** Rows above the selection, or columns to the left of it; `index` names another place. */
  insert(type: 'row' | 'column', n = 1, index?: number): void {
    const { sri, sci } = this.selector.range;
    if (type === 'row') restructure(this, { type: 'ir', index: index ?? sri, n });
    else restructure(this, { type: 'ic', index: index ?? sci, n });
  }

  /** Columns to the right of the selection. */
  insertCR(n = 1): void {
    restructure(this, { type: 'ic', index: this.selector.range.eci + 1, n });
  }

  /** Rows below the selection. */
  insertRBottom(n = 1): void {
    restructure(this, { type: 'ir', index: this.selector.range.eri + 1, n });
  }

  delete(type: 'row' | 'column'): void {
    const { sri, sci, eri, eci } = this.selector.range;
    if (type === 'row') restructure(this, { type: 'dr', index: eri, n: eri - sri + 1 });
    else restructure(this, { type: 'dc', index: eci, n: eci - sci + 1 });
  }

  /** Clears the selected cells. Locked cells of a form stay as they are. */
  deleteCell(what: CellPart = 'all', error?: RefusalHandler): void {
    const { range } = this.selector;
    if (this.settings.mode === 'read') return;
    if (isTooLarge(this, range)) {
      error?.(REFUSALS.large);
      return;
    }
    this.changeData(() => {
      if (what !== 'text' && this.canWrite(range)) dropMerges(this, rectOf(range));
      for (const { cells } of this.rows.iterateRange(range)) {
        for (const { row, col, cell } of cells) if (canWriteCell(this, cell)) this.clearCell(row, col, what);
      }
    });
  }

  /** Hides the selected columns, or rows. Where nobody says which, they are columns when whole ones are selected. */
  hideRowsOrCols(isColumns?: boolean): void {
    this.setHide(true, isColumns);
  }

  unhideRowsOrCols(isColumns?: boolean): void {
    this.setHide(false, isColumns);
  }

  private setHide(hide: boolean, isColumns?: boolean): void {
    const { sri, sci, eri, eci } = this.selector.range;
    const areColumns = isColumns ?? (sri === 0 && eri >= this.rows.len - 1);
    const lines = areColumns ? this.cols : this.rows;
    let [first, last] = areColumns ? [sci, eci] : [sri, eri];
    // Hidden lines at an end of the sheet can't be selected: they come back with their neighbour.
    if (!hide && lines.axis.start(first) === 0) first = 0;
    if (!hide && lines.axis.start(last + 1) === lines.axis.total()) last = lines.len - 1;
    this.changeData(() => lines.setHide(first, hide, last));
  }

  /** The icon of a tree cell, as a class of the icon font. */
  treeIcon(ri: number, ci: number): string | undefined {
    return treeIcon(this, ri, ci);
  }

  isUnfolded(ri: number, ci: number): boolean {
    return isUnfolded(this, ri, ci);
  }

  setUnfolded(ri: number, ci: number, unfolded: boolean): void {
    setUnfolded(this, ri, ci, unfolded);
  }

  setFreeze(rows: number, columns: number): void {
    this.changeData(() => {
      this.freeze = [rows, columns];
    });
  }

  /** Makes the sheet large enough for what is pasted or written behind its end. */
  ensureSize(rows: number, columns: number): void {
    this.rows.grow(rows);
    this.cols.grow(columns);
  }

  // ---- clipboard

  copy(): void {
    this.clipboard.take(this, this.selector.range, false);
  }

  cut(): void {
    const { range } = this.selector;
    if (!isTooLarge(this, range) && this.canWrite(range)) this.clipboard.take(this, range, true);
  }

  clearClipboard(): void {
    this.clipboard.clear();
  }

  paste(what: CellPart = 'all', error?: RefusalHandler): boolean {
    return paste(this, what, error);
  }

  pasteFromText(text: string, error?: RefusalHandler): boolean {
    return pasteFromText(this, text, error);
  }

  copyToSystemClipboard(): Promise<void> {
    return copyToSystemClipboard(this);
  }

  /** Goes on with the selected cells into the cells beside them. */
  autofill(target: CellArea, error?: RefusalHandler): boolean {
    return autofill(this, target, error);
  }

  // ---- geometry, in sheet pixels

  get frozen(): [rows: number, columns: number] {
    return this.settings.disableFreeze ? [0, 0] : this.freeze;
  }

  /** The room of the row numbers and of the column letters. */
  get headers(): { width: number; height: number } {
    if (this.settings.hideRowCol) return { width: 0, height: 0 };
    // The numbers of a million rows take more room than those of a page.
    const digits = String(this.rows.len).length;
    return { width: Math.max(this.cols.indexWidth, digits * DIGIT_WIDTH + 12), height: this.rows.height };
  }

  freezeTotalWidth(): number {
    return this.cols.axis.start(this.frozen[1]);
  }

  freezeTotalHeight(): number {
    return this.rows.axis.start(this.frozen[0]);
  }

  scrollx(x: number, moved?: () => void): void {
    if (scrollColumns(this.scroll, this.cols.axis, this.frozen[1], x)) moved?.();
  }

  scrolly(y: number, moved?: () => void): void {
    if (scrollRows(this.scroll, this.rows.axis, this.frozen[0], y)) moved?.();
  }

  /** The room for cells and headers in sheet pixels; unscaled, in those of the page. */
  viewWidth(unscaled = false): number {
    return Math.floor(viewSize(this).width / (unscaled ? 1 : this.sheetScale));
  }

  viewHeight(unscaled = false): number {
    return Math.floor(viewSize(this).height / (unscaled ? 1 : this.sheetScale));
  }

  viewRange(): SizedArea {
    const size = { width: this.viewWidth(), height: this.viewHeight() };
    return rangeInView(this.rows.axis, this.cols.axis, this.frozen, this.scroll, size);
  }

  viewAllRange(): SizedArea {
    return this.sized({ sri: 0, sci: 0, eri: this.rows.len - 1, eci: this.cols.len - 1 });
  }

  /** The corner that never scrolls. */
  freezeViewRange(): SizedArea {
    const [rows, columns] = this.frozen;
    return this.sized({ sri: 0, sci: 0, eri: rows - 1, eci: columns - 1 });
  }

  /** All that anything shows in. Its end lies one behind the last used row and column, its size is without these. */
  contentRange(rows?: number, columns?: number): SizedArea {
    const [lastUsed, lastColumn] = this.rows.maxCell(this.styles);
    // Rows that are made on demand don't tell how far their merged cells reach.
    const below = { sr: lastUsed + 1, sc: 0, er: this.rows.len - 1, ec: lastColumn };
    const merges = this.rowProvider ? this.merges.query(below).filter(({ sr }) => sr <= lastUsed) : [];
    const lastRow = merges.reduce((last, { er }) => Math.max(last, er), lastUsed);
    const [eri, eci] = rows && columns ? [rows, columns] : [lastRow + 1, Math.min(lastColumn + 1, this.cols.len)];
    return { sri: 0, sci: 0, eri, eci, w: this.cols.axis.start(eci), h: this.rows.axis.start(eri) };
  }

  private sized(area: CellArea): SizedArea {
    return sized(this.rows.axis, this.cols.axis, area);
  }

  getSelectedRect(): SheetRect {
    return this.getRect(this.selector.range);
  }

  getClipboardRect(): SheetRect | { left: number; top: number } {
    const range = this.clipboard.rangeOn(this);
    return range ? this.getRect(range) : { left: -100, top: -100 };
  }

  getRect(area: CellArea): SheetRect {
    const { scroll } = this;
    if (area.sri < 0 && area.sci < 0) return { l: 0, t: 0, left: 0, top: 0, width: 0, height: 0, scroll };
    const { left, top, width, height } = boxOf(this.rows.axis, this.cols.axis, rectOf(area));
    return {
      l: left,
      t: top,
      left: left < this.freezeTotalWidth() ? left : left - scroll.x,
      top: top < this.freezeTotalHeight() ? top : top - scroll.y,
      width,
      height,
      scroll,
    };
  }

  /**
   * Where a cell lies, with all that it is merged with, counted from the given row and column. A range, such as a frozen
   * pane or a page, also tells which part of a merge lies inside it.
   */
  cellRect(ri: number, ci: number, firstRow = 0, firstColumn = 0, range?: CellArea): CellBox {
    const { rows, cols } = this;
    const cell = this.getCell(ri, ci);
    const [moreRows, moreColumns] = cell?.merge ?? [0, 0];
    const whole = { sr: ri, sc: ci, er: ri + moreRows, ec: ci + moreColumns };
    const { left, top, width, height } = boxOf(rows.axis, cols.axis, whole);
    const inside = range && cell?.merge ? intersection(whole, rectOf(range)) : undefined;
    const part = inside && boxOf(rows.axis, cols.axis, inside);
    return {
      left: left - cols.axis.start(firstColumn),
      top: top - rows.axis.start(firstRow),
      width,
      height,
      cell,
      splitRange: inside && part && { sri: inside.sr, sci: inside.sc, width: part.width, height: part.height },
    };
  }

  /** The row under a point of the view; -1 in the column letters. */
  getCellRowByY(y: number, scrolled: number): { ri: number; top: number; height: number; isouty: boolean } {
    const hit = lineUnderPoint(this.rows.axis, this.frozen[0], this.headers.height, scrolled, y);
    return { ri: hit.index, top: hit.start, height: hit.size, isouty: hit.isBeyond };
  }

  getCellColByX(x: number, scrolled: number): { ci: number; left: number; width: number; isoutx: boolean } {
    const hit = lineUnderPoint(this.cols.axis, this.frozen[1], this.headers.width, scrolled, x);
    return { ci: hit.index, left: hit.start, width: hit.size, isoutx: hit.isBeyond };
  }

  /** What lies under a point of the view. Of merged cells it is the first, unless the cell itself is asked for. */
  getCellRectByXY(x: number, y: number, isMerge = false): CellHit {
    const { ri, top, height, isouty } = this.getCellRowByY(y, this.scroll.y);
    const { ci, left, width, isoutx } = this.getCellColByX(x, this.scroll.x);
    const hit: CellHit = { ri, ci, left, top, width, height, isout: isouty || isoutx };
    if (ci < 0) hit.width = this.cols.axis.total();
    if (ri < 0) hit.height = this.rows.axis.total();
    const merge = ri >= 0 && ci >= 0 ? this.merges.at(ri, ci) : undefined;
    if (!merge) return hit;
    Object.assign(hit, { mergeRi: merge.sr, mergeCi: merge.sc });
    if (isMerge) return hit;
    const { left: l, top: t, width: whole, height: high } = this.getRect(areaOf(merge));
    const { headers } = this;
    return {
      ...hit,
      ri: merge.sr,
      ci: merge.sc,
      left: l + headers.width,
      top: t + headers.height,
      width: whole,
      height: high,
    };
  }

  xyInSelectedRect(x: number, y: number): boolean {
    const { left, top, width, height } = this.getSelectedRect();
    const [column, row] = [x - this.headers.width, y - this.headers.height];
    return column > left && column < left + width && row > top && row < top + height;
  }
}
