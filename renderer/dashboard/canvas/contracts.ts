import type {
  CanvasRecord,
  ControlLayerNode,
  Dashboard,
  DashboardConfig,
  DashboardRelation,
  LayoutItem,
  RuntimeOptions,
} from '../../contracts/dashboard';
import type { PaletteEntry } from '../../contracts/designer';
import type { ChartOptionV2, Id, Json, VisualTheme } from '../../contracts/widget';
import type { NewWidget } from '../records/newWidget';

/** A widget's place: canvas pixels, degrees. Gestures compute with it; it comes from a `LayoutItem` and goes back into one. */
export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
  rotate: number;
}
export interface WidgetView {
  chartId: string;
  chart: ChartOptionV2;
  layout: LayoutItem | null;
  type: string;
}
export interface CanvasSelection extends Partial<WidgetView> {
  // the view of the widget, when it is one
  ids: string[]; // widgets, those of a selected group too
  controls: WidgetView[];
  chartGroupId: string | null;
  group: ControlLayerNode | null;
}
export type ChangeKind =
  | 'add'
  | 'delete'
  | 'move'
  | 'resize'
  | 'rotate'
  | 'zIndex'
  | 'layerUpdate'
  | 'layoutSlotUpdate'
  | 'layoutParentUpdate'
  | 'controlUpdate'
  | 'controlTitleUpdate'
  | 'relationsUpdate'
  | 'layoutUpdate'
  | 'equalWidthAndHeight'
  | 'lock'
  | 'group'
  | 'ungroup'
  | 'canvasUpdate'
  | 'themeUpdate';
export interface CanvasChange {
  kind: ChangeKind;
  chartIds?: Id[];
  parentId?: Id;
  groupId?: string;
  type?: string;
  keys?: string[];
}
export interface CanvasEvents {
  ready: [];
  change: [change: CanvasChange, config: DashboardConfig]; // once for each step that the user takes: an undo step, a save
  selection: [selection: CanvasSelection];
  scaleChange: [event: { scale: number }];
  chartEchoLayout: [box: { r: number; x: number; y: number; w: number; h: number }]; // while a gesture runs, too
  updatelayer: [tree: ControlLayerNode[]]; // also after `load`
  editChart: [widget: WidgetView]; // somebody wants to edit it
}
/** What was copied last, with its page as it was then. */
export interface CanvasClipboard {
  copied?: { page: DashboardConfig; layers: readonly string[] };
}
export interface CanvasOptions extends RuntimeOptions {
  config?: DashboardConfig;
  clipboard?: CanvasClipboard; // that of several canvases; without it one of its own
  type?: 1 | 2 | 3;
  canvasScale?: number;
  confirmDelete?(widgets: ChartOptionV2[]): Promise<boolean>;
  takeDrop?(entry: PaletteEntry, clientX: number, clientY: number): void; // in place of a plain new widget: calls `drop`, perhaps later
}
/** One canvas for all designers, made with an element and `CanvasOptions`. */
export interface DashboardCanvas {
  readonly reportInstance: Dashboard | null;
  on<K extends keyof CanvasEvents>(event: K, listener: (...args: CanvasEvents[K]) => void): void;
  load(config: DashboardConfig): void;
  getConfig(): DashboardConfig; // the record of the moment; nobody writes into it
  edit(change: CanvasChange, next: DashboardConfig): void; // the one way to change anything: the dashboard follows, "change" is raised
  getScale(): number;
  scale_change(step?: 'add' | 'reduce'): void;
  resize(): void;
  destroy(): void;
  select(ids: Id | Id[]): void;
  getSelection(): CanvasSelection;
  clearSelection(): void;
  getSelectionBounds(relativeTo?: Element): DOMRect | null;
  getControl(id: Id): WidgetView | null;
  getControlElement(id: Id): HTMLElement | null;
  addConfiguredControl(chart: Omit<ChartOptionV2, 'id'>, layout?: LayoutItem): WidgetView;
  drop(
    made: NewWidget,
    clientX: number,
    clientY: number,
    settle?: (config: DashboardConfig, id: string) => DashboardConfig,
  ): string;
  updateControl(id: Id, patch: Json | ((chart: ChartOptionV2) => Json)): WidgetView | null;
  updateControlTitle(id: Id, containerPatch?: Json): WidgetView | null;
  replaceControl(id: Id, chart: Partial<ChartOptionV2>): WidgetView | null;
  updateSelectedLayout(patch: Partial<Box & { w: number; h: number; zIndex: Id }>): void;
  duplicateSelection(): string[];
  deleteSelection(): Promise<void>;
  groupSelection(): boolean;
  ungroupSelection(): boolean;
  equalWidthAndHeight(): boolean;
  getSelectionLockState(): boolean;
  toggleSelectionLock(): boolean;
  zIndex(command: 'zIndex_top' | 'zIndex_bottom' | 'zIndex_top_one' | 'zIndex_bottom_one'): void;
  updateControlLayer(tree: ControlLayerNode[]): void;
  updateControlLayerState(id: Id, patch: Partial<ControlLayerNode>): void;
  selectControlLayer(node: ControlLayerNode, more?: Id[]): void;
  activateSelectionSlots(ids: Id[]): void;
  setControlActiveSlot(parent: Id, slotId: string): void;
  reassignControlSlot(parent: Id, from: string, to: string): string[];
  moveControlToLayoutContainerAtPoint(id: Id, x: number, y: number): boolean;
  getCanvasPoint(clientX: number, clientY: number): { x: number; y: number } | null;
  updateRelations(relations: DashboardRelation[]): void;
  updateCanvas(patch: Partial<CanvasRecord>): void;
  applyVisualTheme(theme: VisualTheme): void;
  previewVisualTheme(theme: VisualTheme | null): void; // a look laid over the record, until null
}
