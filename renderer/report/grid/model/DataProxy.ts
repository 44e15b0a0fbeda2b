import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type {
  CellArea,
  CellStyle,
  CellValue,
  DataGroup,
  GroupRange,
  Rect,
  RowProvider,
  RowRecord,
  SheetCell,
  SheetReader,
  SheetRecord,
} from '../../../contracts/sheet';
import type { StructureChange } from '../../../kernel/cells/shift';
import type { Axis, CellPart, LoadedSheet, SheetSettings, SheetWorkbook, SizedArea } from '../contracts';

/** The model of one sheet. This is its face; the class that has it is being built. */
export interface DataProxy
  extends Omit<
    SheetRecord,
    'rows' | 'cols' | 'merges' | 'validations' | 'freeze' | 'settings' | 'groupConfig' | 'dataGroupConfig'
  > {
  _index: number;
  settings: SheetSettings;
  spreadsheet?: SheetWorkbook;
  rowProvider?: RowProvider;
  rows: Rows;
  cols: Cols;
  merges: Merges;
  freeze: [rows: number, columns: number];
  groupConfig: GroupRange[];
  dataGroupConfig: DataGroup[];
  totalPage: number;
  currentPage: number;
  sheetScale: number;
  /** Reads the sheet in the same way whether its rows are stored or made on demand. */
  readonly reader: SheetReader;

  // ---- one undoable step each. Records are replaced, never changed: write only to what `getOrNew` and
  // `getCellOrNew` gave inside the change, and replace the records and lists that hang on them.
  changeData(action: () => void, field?: string): void;
  undo(): boolean;
  redo(): boolean;
  readonly history: { readonly canUndo: boolean; readonly canRedo: boolean };
  change: (data: SheetRecord) => void;
  getData(): SheetRecord;
  setData(record: LoadedSheet): DataProxy;
  destroy(): void;

  // ---- cells
  getCell(ri: number, ci: number): SheetCell | null;
  getCellStyle(ri: number, ci: number): CellStyle | undefined;
  getCellStyleOrDefault(ri: number, ci: number): CellStyle;
  getCellTextOrDefault(ri: number, ci: number): string;
  setCellText(ri: number, ci: number, text: CellValue, state?: 'input' | 'finished'): void;
  setCellPlaceholder(ri: number, ci: number, text: string, state?: 'input' | 'finished'): void;
  commitFormulaCellText(ri: number, ci: number, text: string): void;
  setCellConfig(ri: number, ci: number, config: Partial<SheetCell>): void;
  addStyle(style: CellStyle): number;
  canWrite(range: CellArea): boolean;

  // ---- the selection, and what the menus do with it
  selector: Selector;
  getSelectedCell(): SheetCell | null;
  getSelectedRect(): SheetRect;
  setSelectedCellText(text: CellValue, state?: 'input' | 'finished', ri?: number | null, ci?: number | null): void;
  setSelectedCellAttr(property: string, value: unknown): void;
  insert(type: 'row' | 'column', n?: number, index?: number): void;
  insertCR(n?: number): void;
  insertRBottom(n?: number): void;
  delete(type: 'row' | 'column'): void;
  deleteCell(what?: CellPart): void;
  hideRowsOrCols(): void;
  unhideRowsOrCols(): void;
  setFreeze(rows: number, columns: number): void;
  _lastGroupChangeObj?: StructureChange;

  // ---- clipboard
  clipboard: {
    readonly range?: CellArea;
    readonly isClear: boolean;
    readonly isCopy: boolean;
    readonly isCut: boolean;
  };
  copy(): void;
  cut(): void;
  clearClipboard(): void;
  paste(what?: CellPart, error?: (message: string) => void): boolean;
  pasteFromText(text: string, error?: (message: string) => void): boolean;
  copyToSystemClipboard(): Promise<void>;
  autofill(target: CellArea): void;

  // ---- geometry, in sheet pixels
  scroll: ScrollState;
  scrollx(x: number, moved?: () => void): void;
  scrolly(y: number, moved?: () => void): void;
  viewWidth(unscaled?: boolean): number;
  viewHeight(unscaled?: boolean): number;
  viewRange(): SizedArea;
  viewAllRange(): SizedArea;
  contentRange(): SizedArea;
  freezeViewRange(): SizedArea;
  freezeTotalWidth(): number;
  freezeTotalHeight(): number;
  getRect(range: CellArea): SheetRect;
  getCellRectByXY(x: number, y: number, keepMerged?: boolean): CellHit;

  getV2Data(): ReportV2Config['sheets'][number] | undefined;
}

export interface Rows {
  readonly len: number;
  readonly height: number;
  /** Positions and sizes. What draws keeps this object: it stays the same for the life of the sheet. */
  readonly axis: Axis;
  get(ri: number): RowRecord | undefined;
  getOrNew(ri: number): RowRecord;
  getCell(ri: number, ci: number): SheetCell | null;
  getCellOrNew(ri: number, ci: number): SheetCell;
  getHeight(ri: number): number;
  setHeight(ri: number, height: number): void;
  isHide(ri: number): boolean;
  setHide(ri: number, hide: boolean): void;
  /** Whether the rows below a tree cell show, and the switch behind its icon. */
  isUnfolded(ri: number, ci: number): boolean;
  setUnfolded(ri: number, ci: number, unfolded: boolean): void;
}
export interface Cols {
  readonly len: number;
  readonly width: number;
  readonly indexWidth: number;
  readonly axis: Axis;
  getWidth(ci: number): number;
  setWidth(ci: number, width: number): void;
  isHide(ci: number): boolean;
  setHide(ci: number, hide: boolean): void;
  isUnfolded(ri: number, ci: number): boolean;
  setUnfolded(ri: number, ci: number, unfolded: boolean): void;
}
export interface Merges {
  /** The merges that share a cell with the range. */
  query(range: Rect): Rect[];
  at(ri: number, ci: number): Rect | undefined;
}
export interface Selector {
  readonly ri: number;
  readonly ci: number;
  readonly range: CellArea;
  readonly multiple: boolean;
  readonly size: [rows: number, columns: number];
  /** -1 is a header: the whole row, the whole column, or the whole sheet. Merged cells are taken in whole. */
  set(ri: number, ci: number): void;
  setEnd(ri: number, ci: number): void;
}
export interface ScrollState {
  x: number;
  y: number;
  ri: number;
  ci: number;
  subOffsetX: number;
  subOffsetY: number;
  fx: number;
  fy: number;
  XDirection: 1 | -1;
  YDirection: 1 | -1;
  lastX: number;
  lastY: number;
}
export interface SheetRect {
  l: number;
  t: number;
  left: number;
  top: number;
  width: number;
  height: number;
  scroll: ScrollState;
}
export interface CellHit {
  ri: number;
  ci: number;
  left: number;
  top: number;
  width: number;
  height: number;
  mergeRi?: number;
  mergeCi?: number;
  isout: boolean;
}
