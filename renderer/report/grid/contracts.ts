import type { QueryParamValue, QueryPlan } from '../../contracts/query';
import type { ReportV2Config } from '../../contracts/reportTemplate';
import type {
  CellArea,
  CellStyle,
  Rect,
  ReportDataset,
  ReportSettings,
  SheetCell,
  SheetRecord,
  SheetToolbarButton,
  SpreadsheetOptions,
} from '../../contracts/sheet';
import type { FormulaWorkbook } from '../formula/contracts';
import type { Draw } from './draw/Draw';
import type { DrawBox } from './draw/DrawBox';
import type { DataProxy, SheetRect } from './model/DataProxy';
import type { Clipboard } from './store/Clipboard';

/** Sizes in one direction. Hidden entries and those left out by a filter have size 0. */
export interface Axis {
  readonly count: number;
  readonly revision: number; // changes with every size
  size(index: number): number;
  start(index: number): number; // sum of the sizes before it
  total(): number;
  at(distance: number): AxisHit; // past the end: the last entry
}
export interface AxisHit {
  index: number;
  start: number;
  size: number;
  beyond: boolean;
}

/** As much of a workbook as cell links, data groups and the designer's helpers ask for. */
export interface WorkbookFace {
  datas: DataProxy[];
  sheet: {
    data: DataProxy;
    trigger(event: string, ...values: unknown[]): void;
    /** The transparent canvas over the cells, scaled to sheet pixels, from the corner of the headers on. */
    overlay?(): CanvasRenderingContext2D | null;
  };
  /** Shows the sheet of this name, as a click on its tab does. */
  showSheet?(name: string): void;
  reportConfig?: unknown;
  _v2Config?: ReportV2Config | null;
}

/** What a sheet asks of the workbook that it belongs to. A sheet also works without one. */
export interface SheetWorkbook {
  datas: DataProxy[];
  getSheetByName(name: string): DataProxy | undefined; // without regard to case, as the next
  getSheetIndexByName(name: string): number;
  reportConfig?: unknown;
  _v2Config?: ReportV2Config | null;
  /** In the designer: what the report has beside its sheets. */
  report?: ReportSettings;
  /** Rows that formulas read by the name of their dataset. */
  formulaDatasets?: ReportDataset[];
  formulaDatasetRevision?: number;
  formulaLanguage?: FormulaWorkbook['formulaLanguage'];
  browserType?: string;
  sheetType?: string;
  panelParams?: unknown;
  /** What was copied on any sheet can be pasted on the others. */
  clipboard?: Clipboard<DataProxy>;
  /** Makes one step of what changes several sheets. */
  history?: { run(action: () => void): void };
}

/** An area of cells with its size in pixels. */
export interface SizedArea extends CellArea {
  w: number;
  h: number;
}

/** The options of the workbook, and what only a sheet has. */
export interface SheetSettings extends SpreadsheetOptions {
  row: { len: number; height: number; minHeight: number };
  col: { len: number; width: number; indexWidth: number; minWidth: number };
  cellPadding: number;
}

export type CellPart = 'all' | 'text' | 'format';

// ---- the sheet on screen

/** What `Sheet` asks of the workbook that owns it. The report workbook has all of it, the older tables the first line. */
export interface SheetOwner {
  datas: DataProxy[];
  rootEl: HTMLElement;
  sheetType?: string;
  browserType?: string;
  reportConfig?: unknown;
  /** The panel beside the sheet in which a report is asked. */
  panelParams?: unknown;
  /** The tab bar. */
  bottombar?: { getSheetIndex(): number };
  /** Shows the sheet at a place, and its tab as the chosen one. */
  selectSheet?(index: number): void;
  applyZoom?(scale: number): void;
  /** Takes back what was done last, on whichever sheet. Without these each sheet has steps of its own. */
  undo?(): boolean;
  redo?(): boolean;
  /** A sheet with all its rows, also while it shows a page of them. */
  getSheetByName?(name: string): DataProxy | undefined;
  /** The values that the rows in view were asked with, for `$PARAM(name)` in their texts. */
  askedValues?: readonly QueryParamValue[];
  /** Whether the reader has sorted or filtered the sheet in front by this header. */
  isHeaderInUse?(ri: number, ci: number): boolean;
  /** What is chosen in the query panel now. */
  getRuntimeParamsSync?(): QueryParamValue[];
}

/** What a pane paints. No DataProxy and no workbook: paper and the older tables bring sources of their own. */
export interface CellSource {
  rows: Axis;
  cols: Axis;
  freeze: [rows: number, columns: number];
  /** The colour of lines between cells that have neither a fill nor borders. Without one there are none. */
  grid?: string;
  /** Between text and the edge of its cell. */
  padding?: number;
  merges(range: Rect): Rect[];
  picture(row: number, column: number): CellPicture | null;
  /** Paints what lies over these cells. `at`: the place of the sheet that lies on the corner of the canvas. */
  paintOver?(draw: Draw, range: Rect, at?: { left: number; top: number }): Promise<void>[];
}

/** How a cell looks. Plain ones describe themselves, and are painted in groups. */
export interface CellPicture {
  fill?: string;
  borders?: CellStyle['border'];
  text?: string;
  /** As in CSS, in sheet pixels: "bold 12px Arial". */
  font?: string;
  color?: string;
  align?: CellStyle['align'];
  valign?: CellStyle['valign'];
  underline?: boolean;
  strike?: boolean;
  /** Other cells paint themselves. The promise: a picture is still loading, and paper waits for it. */
  paint?(draw: Draw, box: DrawBox): void | Promise<void>;
  /** What it paints is a text. */
  isText?: boolean;
}

/** What `Sheet` raises. Links raise the event that they name, too, with (link, values). */
export interface SheetEvents {
  /** `event`: that of the pointer, where it was one. */
  'cell-selected': [cell: SheetCell | null, ri: number, ci: number, event?: MouseEvent];
  'cells-selected': [cell: SheetCell | null, range: CellArea];
  'cell-editing': [cell: SheetCell | null, ri: number, ci: number];
  'cell-edited': [cell: SheetCell | null, ri: number, ci: number];
  dbclick: [cell: SheetCell | null, ri: number, ci: number];
  'icon-click': [cell: SheetCell, ri: number, ci: number, kind: string];
  'insert-delete-rc': [command: string];
  groupment: [];
  importXlsx: [];
  deleteCell: [cell: SheetCell, what: string];
  change: [data: SheetRecord];
  /** Something was done that can be undone, or was undone or done again. */
  step: [];
  /** The next selected cells take a copied look, or no longer do. */
  paintformat: [isOn: boolean];
  /** A table that plays by itself has come to its end, and begins anew. */
  carouselFinished: [carousel: unknown];
  /** Another sheet is in front. */
  'sheet-selected': [];
  tableRender: [range: CellArea];
  toolbar_print: [];
  toolbar_download: [];
  'toolbar-item-click': [type: number, element: unknown];
  'toolbar-event': [button: SheetToolbarButton];
  'query-request': [values: QueryParamValue[]];
  /** What the newest question for the rows of the report has brought. */
  answered: [datasets: readonly ReportDataset[]];
  /** Other figures show. Each name in these columns may be that of several people, with the figures of all of them. */
  'names-shared': [columns: readonly string[]];
  'query-plan': [plan: QueryPlan, action: 'add' | 'edit' | 'delete', done: (id?: string | number) => void];
}

/** Where an edit belongs: another sheet may be shown meanwhile. */
export interface EditedCell {
  ri: number;
  ci: number;
  sheetName?: string;
  dataProxy: DataProxy;
}
export type Direction = 'up' | 'down' | 'left' | 'right';
export interface EditContext {
  cell?: EditedCell;
  move?: Direction;
}
export type EditorState = 'input' | 'finished' | 'placeholder' | 'formula-finished' | 'formula-cancelled';

/** Edits a formula: the cell editor, or the designer's formula bar. One of them holds the draft. */
export interface FormulaEditHost {
  hasActiveEditSession(): boolean;
  /** Ends the edit because something else is selected; false when the formula can't stay as it is. */
  commitForExternalSelection(): boolean;
  /** Takes the cells that are pointed at into the formula; false where it misses none. */
  pointAt(data: DataProxy, area: CellArea): boolean;
  releaseFormulaSession?(): { cell?: unknown; draftText: string } | undefined;
}

/** What a cell editor asks of the view that it lies in. */
export interface EditorView {
  data: DataProxy;
  /** The cells in view, in sheet pixels. */
  getTableOffset(): { width: number; height: number };
  /** Makes a host the one that edits; it goes on with what another one held. */
  setActiveFormulaEditHost(host: FormulaEditHost): unknown;
}

/** The text area over the selected cell. Its element lies in that of the view, whose corner is that of the first cell. */
export interface CellEditor extends FormulaEditHost {
  readonly el: HTMLElement;
  readonly textEl: HTMLTextAreaElement;
  change: (state: EditorState, text: string, context?: EditContext) => void;
  /** Opens on a cell. `text`: what was typed to open it takes the place of the cell's own. */
  setCell(cell: SheetCell | null, validator: unknown, editCell: EditedCell, text?: string): void;
  setOffset(rect: SheetRect, suggestPosition?: 'top' | 'bottom'): void;
  /** Ends the edit, whose text is kept; false when a formula can't be. */
  clear(): boolean;
  isFormulaEditing(): boolean;
  setDataProxy(data: DataProxy): void;
  setFreezeLengths(width: number, height: number): void;
  /** Hears of the datasets that formulas may name. */
  setFormulaDatasets?(datasets: unknown): void;
  destroy(): void;
}
