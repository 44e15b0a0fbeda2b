/** What the designers of dashboards, charts and reports hand to each other. */
import type { DashboardConfig, DataSource, LayoutItem, PenetrationConfig, RuntimeOptions } from './dashboard';
import type { DataAssetTable } from './data';
import type { ChartOptionV2, Id } from './widget';

export interface PaletteEntry {
  type: string;
  text: string;
  url?: string;
  cType?: 'custom';
  pageId?: string; // of an analysis: the component that it stands for
}
export interface PaletteGroup {
  text: string;
  index: number;
  childArr: PaletteEntry[];
}
/** What a designer page hands to its engine, panels, canvas and chart designers; the runtime's options are among it. */
export interface DesignerOptions extends RuntimeOptions {
  type: 1 | 2 | 3; // computer, phone, both
  biDataConfig(id: Id): Promise<DataAssetTable>; // `getColmunById`
  uploadImage?(file: File): Promise<string>; // gives the stored address (`upload` of `services/sheet`); without it no upload is offered
  customModules?: { folder: string; text: string; type: string }[];
  /** The page's dialog for where a click leads, with the fields whose values may go along. Null: cancelled. */
  askTarget?(
    target: PenetrationConfig | null,
    fields: readonly { name: string; value: string }[],
  ): Promise<PenetrationConfig | null>;
  /** Hears which editors have work that their widget lacks, so that the page isn't closed over it. */
  onUnsaved?(editor: object, isUnsaved: boolean): void;
}
/** What a canvas hands to an editor. */
export interface EditedWidget {
  chartData: ChartOptionV2;
  headerOption: { title: string };
  dataSheets: DataSource[];
  page: DashboardConfig; // ground and look of the preview, and the other widgets, which filters drive
}
/** `children` and `items` are those of a layout container. Older tabs and grids keep theirs in `option.config`. */
export interface EditedContainer extends EditedWidget {
  children: ChartOptionV2[];
  items: Record<string, LayoutItem>;
}
export interface SavedContainer {
  chart: ChartOptionV2;
  children: ChartOptionV2[];
  items: Record<string, LayoutItem>;
}
export interface WidgetEditor<Edited = EditedWidget, Saved = ChartOptionV2> {
  readonly isOpen: boolean;
  show(): void;
  echoData(edited: Edited): void;
  destroy(): void;
  on(event: 'saveData', listener: (saved: Saved) => void): this;
  on(event: 'canel', listener: (type: string) => void): this;
}
