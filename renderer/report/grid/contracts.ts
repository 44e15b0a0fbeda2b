import type { ReportV2Config } from '../../contracts/reportTemplate';
import type { CellArea, ReportDataset, SpreadsheetOptions } from '../../contracts/sheet';
import type { DataProxy } from './model/DataProxy';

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
  /** Rows that formulas read by the name of their dataset. */
  formulaDatasets?: ReportDataset[];
  formulaDatasetRevision?: number;
  browserType?: string;
  sheetType?: string;
  panelParams?: unknown;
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
