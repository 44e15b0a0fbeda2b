import type { PenetrationConfig } from '../../contracts/dashboard';
import type { DataAssetTable, PickedData } from '../../contracts/data';
import type {
  CellArea,
  ReportDatasetEntry,
  ReportSettings,
  SheetCell,
  SpreadsheetOptions,
} from '../../contracts/sheet';
import type { Id } from '../../contracts/widget';
import type { DataProxy } from '../grid/model/DataProxy';
import type { DesignSheet } from '../grid/workbook/DesignSheet';

/** What the page does for its designer. */
export interface DesignOptions {
  readSheet(id: Id): Promise<DataAssetTable>;
  /** The rows of datasets, as viewers ask for them. */
  readRows: SpreadsheetOptions['onUpdateData'];
  /** Opens the dialog in which data sheets are chosen. It waits for what `submit` promises. */
  pickData(
    datasets: readonly ReportDatasetEntry[],
    submit: (picked: (PickedData | ReportDatasetEntry)[]) => Promise<void>,
  ): void;
  /** Asks which report or form a click opens, and with which values of these fields; null: the author has cancelled. */
  askTarget(link: PenetrationConfig | undefined, fields: NamedField[]): Promise<PenetrationConfig | null>;
  /** Opens the editor of a data sheet. */
  editData(entry: ReportDatasetEntry): void;
  /** An address of the active server as one that the page can load. */
  serverAddress(address: string): string;
}
export interface DesignHost {
  readonly options: DesignOptions;
  readonly spreadSheet: DesignSheet;
  selected(): Selected | null;
  /** One step of undo. `field`: further edits of the same field and cell join that step. */
  edit(change: (data: DataProxy) => void, field?: string): void;
  readonly report: Readonly<ReportSettings>;
  set(settings: Partial<ReportSettings>): void; // also one step
  replace(template: unknown, datasets: ReportDatasetEntry[]): void; // and so is another report in its place
  fieldLabel(source: string, field: string): string; // "订单.金额", also where the source is called kd07
  on(event: 'selection' | 'datasets' | 'sheet', listener: () => void): () => void;
}
export interface NamedField {
  name: string;
  value: string; // "orders.amount"
}
export interface Selected {
  range: CellArea;
  cell: SheetCell | null;
  name: string;
  title: string;
} // name "B2"; title "B2-D5", or "B2" for one cell or one merged cell
/** Settings as a table of rows: the same rows serve a panel and a dialog. */
export interface Row<Value> {
  key: keyof Value & string;
  label: string;
  control: Control;
  shown?(value: Value): boolean;
  /** An optional setting: its label is a box that switches it on, with this value at first. Switched off it has none. */
  first?: unknown;
  /** What else changes with it. */
  also?(value: Value, before: Value): Partial<Value>;
}
export type Control =
  | { kind: 'text' | 'textarea' | 'colour' | 'switch' | 'picture'; placeholder?: string }
  | { kind: 'number'; min?: number; max?: number; unit?: string }
  | {
      kind: 'select' | 'many' | 'radio' | 'checks';
      options: (stored?: unknown) => readonly { name: string; value: Id }[];
    }
  | { kind: 'own'; create(value: unknown, change: (value: unknown) => void): OwnControl };
export interface OwnControl {
  el: HTMLElement;
  destroy?(): void;
}
/** The controls of some rows, with the value that they show. */
export interface SettingsForm<Value extends object> {
  el: HTMLElement;
  load(value: Value): void;
  value(): Value;
  /** What the user has changed since the last `load`. */
  changed(): Partial<Value>;
  destroy(): void;
}
