/*
 * Turns author commands into successive dashboard records and keeps the running dashboard, the
 * selection marks and the listeners in step with them. Most commands build a new DashboardConfig
 * with the edits helpers and give it to edit, which runs #show and then emits 'change'; load and
 * redraw call #show without that event, and drop calls it once or twice before a single 'change'.
 * #show stores the record first, since the steps after it read it back, then updates stage,
 * runtime, rulers, layers and selection in that order. Zoom, theme preview and active slots change
 * the view, not the record.
 */
import type {
  CanvasRecord,
  ControlLayerNode,
  DashboardConfig,
  DashboardRelation,
  LayoutItem,
} from '../../contracts/dashboard';
import { APPEARANCE_VERSION_THEME } from '../../contracts/dashboard';
import type { PaletteEntry } from '../../contracts/designer';
import type { ChartOptionV2, Id, Json, VisualTheme } from '../../contracts/widget';
import { listOf } from '../../kernel/records';
import type { Release } from '../../widgets/base/events';
import { MAX_LAYERS } from '../layers/layerTree';
import { copyLayers, findLayer, walkLayers } from '../layers/nodes';
import type { NewWidget } from '../records/newWidget';
import { readSetting } from '../records/read';
import { LMDashboard } from '../runtime/LMDashboard';
import { getLayoutSlotAncestors } from '../runtime/layout/rules';
import type {
  Box,
  DashboardCanvas as Canvas,
  CanvasChange,
  CanvasEvents,
  CanvasOptions,
  CanvasSelection,
  WidgetView,
} from './contracts';
import { addWidget, removeWidgets, withContents } from './edits/add';
import { copyEntries } from './edits/copy';
import { lockedWidgets, patchLayers } from './edits/flags';
import { groupLayers, newGroupId, ungroupLayers, widgetsBelow } from './edits/group';
import { chartsById, containerOf, isGroup, isSameTree, layersOf, withLayers } from './edits/layers';
import { type OrderCommand, reorderLayers } from './edits/order';
import { pageSizeOf, patchPage, withTheme } from './edits/page';
import { boundsOf, boxOf, patchPlaces, sizeLikeFirst, withItems } from './edits/place';
import { patchWidget, replaceWidget } from './edits/replace';
import { reassignSlot } from './edits/slots';
import { fitTabs } from './edits/tabs';
import { dropAt, itemsOf, moveInto } from './gestures/drop';
import { Hand } from './gestures/Hand';
import { Handles } from './gestures/Handles';
import { takeDrops } from './gestures/PaletteDrop';
import { Placement } from './gestures/targets';
import { listenKeys } from './keys';
import { newWidget } from './newWidget';
import { Stage } from './view/Stage';
import { Surroundings } from './view/Surroundings';
import { fittingZoom, nextZoom, type ZoomStep } from './view/zoom';

/**
 * Parameters of type never[] let listeners with differing arguments share one map. The casts in on
 * and #emit rely on both using the same event key.
 */
type Listener = (...values: never[]) => void;

/**
 * A page on which authors place widgets. It holds one record: every command makes the next one from it, and the running
 * dashboard follows.
 */
export class DashboardCanvas implements Canvas {
  readonly #stage: Stage;
  readonly #dashboard: LMDashboard;
  readonly #placement: Placement;
  readonly #surroundings: Surroundings;
  readonly #handles: Handles;
  readonly #hand: Hand;
  readonly #listeners = new Map<string, Listener[]>();
  /**
   * Assigned by the constructor and #show alone, and replaced rather than altered. Edit tells a
   * real change from an idle one by comparing references, so a mutated record would go unnoticed.
   */
  #config: DashboardConfig;
  /** As the last listener heard it. */
  #tree: readonly ControlLayerNode[] = [];
  /** The selected layers: widgets, or groups. */
  #entries: readonly string[] = [];
  /**
   * Derived from #entries and #config by #read. It holds chart records as they were at that
   * moment, so #show has it built again after each new record.
   */
  #selection: CanvasSelection = NOTHING;
  /**
   * In percent: 80 here reaches the stage and the dashboard as 0.8.
   */
  #zoom = 100;
  /**
   * Laid over the record by #shown and never stored in it, so getConfig and 'change' don't carry a
   * tried-out theme.
   */
  #preview: VisualTheme | null = null;
  readonly #releaseKeys: Release;
  readonly #size: ResizeObserver;
  /**
   * Turns true at the first resize that finds a view with width and height. A canvas made in a
   * hidden host is therefore fitted once it becomes visible.
   */
  #isFitted = false;
  #isDestroyed = false;
  /** When the marks are placed anew. */
  #frame = 0;

  constructor(
    host: HTMLElement,
    private readonly options: CanvasOptions = {},
  ) {
    // Names pulled out here are kept from the runtime's options, even where the constructor has no
    // use for them: resize, deleteSelection and #addFromPalette read theirs from this.options.
    const {
      config = readSetting({ version: 2, appearanceVersion: APPEARANCE_VERSION_THEME }),
      type,
      canvasScale,
      confirmDelete: _,
      takeDrop: _palette,
      ...runtime
    } = options;
    this.#config = config;
    this.#stage = new Stage(host);
    this.#stage.setSize(pageSizeOf(config));
    const page = { ...config, useType: 'isDesigner', reportType: type };
    // Clicks choose and link here as they do for readers, but they lead nowhere.
    const keepColumns = (id: Id, basic: Json) => void this.updateControl(id, { chartConfig: { basic } });
    // The order of the spread decides: a caller's keepColumns replaces the one above, while
    // openAddress comes last and overrides whatever the caller passes.
    const own = { keepColumns, ...runtime, openAddress: () => {} };
    this.#dashboard = LMDashboard.create(this.#stage.page.el, page, { options: own });
    void this.#dashboard.updateData(config.data.dataConfig);
    // Placement needs the dashboard and the stage, and the hand needs placement and handles. All
    // of them must exist before resize runs below, because it redraws rulers and marks.
    this.#placement = new Placement(this.#dashboard, this.#stage);
    this.#surroundings = this.#createSurroundings();
    this.#handles = new Handles(this.#stage, {
      edit: () => this.editSelection(),
      copy: () => this.duplicateSelection(),
      remove: () => void this.deleteSelection(),
    });
    this.#hand = this.#createHand();
    this.#watchPage();
    this.#releaseKeys = listenKeys(this, options.clipboard);
    takeDrops(this.#stage.view, (...drop) => this.#addFromPalette(...drop));
    this.#coverLinks();
    this.#size = new ResizeObserver(() => this.resize());
    this.#size.observe(this.#stage.view.el);
    // The first zoom is normally set here, before anyone can listen, so its 'scaleChange' goes
    // unheard. Listeners that need the starting value can ask getScale.
    this.resize();
    // Whoever makes a canvas listens to it only afterwards.
    queueMicrotask(() => {
      // A canvas destroyed in the same turn in which it was made never reports 'ready'.
      if (this.#isDestroyed) return;
      this.#tellLayers();
      this.#emit('ready');
    });
  }

  #createSurroundings(): Surroundings {
    const canvas = this;
    return new Surroundings(this.#stage, {
      // A getter, because #config is replaced with each edit; a plain property would keep handing
      // out the record from construction time. The hand gets its config, entries and selected ids
      // in the same way.
      get config() {
        return canvas.#config;
      },
      change: (patch) => this.updateCanvas(patch),
      // Resizes stage and runtime while leaving the record alone, so nothing is emitted. The next
      // #show takes the page size from the record again, which ends a preview that was not
      // followed by a change.
      previewHeight: (height) => {
        if (height === this.#stage.size.height) return;
        this.#stage.setSize({ ...this.#stage.size, height });
        this.#dashboard.updateCanvas({ ...this.#config.canvas, height });
        this.#surroundings.drawRulers();
      },
      zoom: (step) => this.scale_change(step),
    });
  }

  #createHand(): Hand {
    const canvas = this;
    return new Hand({
      stage: this.#stage,
      dashboard: this.#dashboard,
      placement: this.#placement,
      handles: this.#handles,
      get config() {
        return canvas.#config;
      },
      get entries() {
        return canvas.#entries;
      },
      get selected() {
        return canvas.#selection.ids;
      },
      selectEntries: (ids) => this.#select(ids),
      edit: (change, next) => this.edit(change, next),
      widgetAt: (target) => this.#widgetAt(target),
      echo: (boxes) => this.#echo(boxes),
      refreshMarks: () => this.#refreshMarks(),
    });
  }

  /** What leads out of the page or swallows the pointer rests while an author lays it out. */
  #coverLinks(): void {
    for (const { definitions, rootEl } of Object.values(this.#dashboard.charts)) {
      // An inert element takes neither clicks nor focus, and the pointer reaches what lies around
      // or beneath it. An update can bring new widgets, so #show calls this again after each one.
      rootEl.el.inert = LEADING_OUT.includes(definitions.type);
    }
  }

  /** The marks stay at their widgets when something else moves these: a scrolled panel, another tab, a late layout. */
  #watchPage(): void {
    const { view } = this.#stage;
    const follow = ({ target }: Event) => (target === view.el ? this.#handles.keepBarInView() : this.#marksLater());
    // Scroll events of inner elements don't bubble, so only a capturing listener hears a panel
    // scroll. When the view itself scrolls, just the bar needs attention; for anything inside, the
    // marks are placed anew.
    view.el.addEventListener('scroll', follow, { capture: true });
    view.on('bi-tab-change', () => this.#marksLater());
  }

  #marksLater(): void {
    // Cancelling the waiting frame merges bursts: ten scroll events before the next paint lead to
    // one refresh. Destroy cancels the same handle, so no refresh runs on a destroyed stage.
    cancelAnimationFrame(this.#frame);
    this.#frame = requestAnimationFrame(() => this.#refreshMarks());
  }

  #refreshMarks(): void {
    const { ids } = this.#selection;
    const locked = lockedWidgets(this.#config);
    // Handles learn that the selection is locked only if each widget in it is. The length check is
    // needed because every answers true for an empty list.
    this.#handles.show([...this.#placement.allSeen(ids).values()], ids.length > 0 && ids.every((id) => locked.has(id)));
  }

  /** Asks whoever has made the canvas to edit the selected widget. */
  editSelection(): void {
    // Works for exactly one widget. With none, with several, or with a group holding more than
    // one, nothing is emitted.
    const [id, ...others] = this.#selection.ids;
    const view = id !== undefined && others.length === 0 ? this.getControl(id) : undefined;
    if (view) this.#emit('editChart', view);
  }

  get el(): HTMLElement {
    return this.#stage.el.el;
  }

  get reportInstance(): LMDashboard | null {
    return this.#isDestroyed ? null : this.#dashboard;
  }

  destroy(): void {
    // The flag goes up before the teardown, so a late resize, load or edit returns early and
    // reportInstance gives null. Frame, observer and keys are released first, as their callbacks
    // use the parts destroyed after them; the stage goes after the dashboard that was created in
    // its page.
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    cancelAnimationFrame(this.#frame);
    this.#size.disconnect();
    this.#releaseKeys();
    this.#surroundings.destroy();
    this.#hand.destroy();
    this.#dashboard.destroy();
    this.#stage.destroy();
    this.#listeners.clear();
  }

  // Events.

  on<K extends keyof CanvasEvents>(event: K, listener: (...args: CanvasEvents[K]) => void): void {
    // Builds a new array instead of pushing, so a listener added while an event is being emitted
    // is first called at the next one. The same function added twice is called twice, and
    // listeners stay until destroy.
    this.#listeners.set(event, [...(this.#listeners.get(event) ?? []), listener as Listener]);
  }

  #emit<K extends keyof CanvasEvents>(event: K, ...args: CanvasEvents[K]): void {
    // Listeners run synchronously in the order they were added; one that throws stops those after
    // it and the command that emitted.
    for (const listener of this.#listeners.get(event) ?? []) listener(...(args as never[]));
  }

  // The record.

  getConfig(): DashboardConfig {
    return this.#config;
  }

  load(config: DashboardConfig): void {
    if (this.#isDestroyed) return;
    // Emits no 'change', so an owner that stores each change doesn't get its own record back.
    // 'selection', and 'updatelayer' if the tree differs, are still emitted.
    this.#show(config);
  }

  edit(change: CanvasChange, next: DashboardConfig): void {
    // A command whose helper hands back the very same record ends here without an event. By the
    // time 'change' is emitted, 'updatelayer' and 'selection' have already gone out for the new
    // record.
    if (this.#isDestroyed || next === this.#config) return;
    this.#show(next);
    this.#emit('change', change, next);
  }

  #addFromPalette(entry: PaletteEntry, clientX: number, clientY: number): void {
    const { takeDrop, type } = this.options;
    // A caller's takeDrop replaces the built-in handling entirely: no widget is made here, and the
    // caller has to add one itself.
    if (takeDrop) {
      takeDrop(entry, clientX, clientY);
      return;
    }
    // On a page of type 2 the new widget is told the page width; elsewhere it gets undefined. An
    // entry for which newWidget makes nothing is dropped silently.
    const made = newWidget(entry.type, entry.text, type === 2 ? this.#stage.size.width : undefined);
    if (made) this.drop(made, clientX, clientY);
  }

  /**
   * A new widget falls where it is dropped, perhaps into a container, in one step. `settle` sees the page with it, and may
   * make room.
   */
  drop(
    { chart, ...size }: NewWidget,
    clientX: number,
    clientY: number,
    settle = (config: DashboardConfig, _id: string) => config,
  ): string {
    const place = this.#stage.pointAt(clientX, clientY);
    const id = crypto.randomUUID();
    // Rounds to whole units and keeps the widget from starting left of or above the page: a point
    // at (-3.4, 12.6) becomes (0, 13).
    const [x, y] = [place.x, place.y].map((value) => Math.max(0, Math.round(value)));
    const added = addWidget(this.#config, chart, { x, y, ...size }, id);
    // The runtime tells into which container, once it knows the widget.
    this.#show(added);
    // When dropAt returns nothing, the widget stays where addWidget put it on the page. Settle
    // then runs in either case and must return a record, its argument if it changes nothing.
    const next = settle(dropAt(added, this.#dashboard, id, { x: clientX, y: clientY }) ?? added, id);
    if (next !== added) this.#show(next);
    // Sent once with the final record, after one or two calls of #show, so an undo history built
    // on 'change' sees a single step.
    this.#emit('change', { kind: 'add', chartIds: [id] }, next);
    this.#select([id]);
    this.#stage.view.el.focus({ preventScroll: true });
    return id;
  }

  /** Makes all widgets anew: they keep the texts with which they began. */
  redraw(): void {
    if (this.#isDestroyed) return;
    // Showing an empty page first takes the widgets away from the runtime, so the second update
    // has to create them again instead of adjusting them. The record stays as it is and no
    // 'change' is emitted.
    this.#dashboard.update({ ...this.#shown, charts: [] });
    this.#show(this.#config);
  }

  #show(config: DashboardConfig): void {
    const before = this.#config;
    this.#config = config;
    const [sources, known] = [config.data?.dataConfig, before.data?.dataConfig];
    // The reference check spares the comparison when nothing was touched. The text comparison
    // keeps a rebuilt but equal list from counting as new; the same sources in another order, or
    // with keys in another order, do count.
    const hasOtherSources = sources !== known && JSON.stringify(sources) !== JSON.stringify(known);
    this.#stage.setSize(pageSizeOf(config));
    // Undefined tells the runtime that the sources are unchanged, while an empty list tells it
    // that they are gone.
    this.#dashboard.update(this.#shown, hasOtherSources ? (sources ?? []) : undefined);
    this.#coverLinks();
    this.#surroundings.update();
    this.#tellLayers();
    // Runs even if the same ids remain, because #selection still holds chart records of the
    // previous config. Ids that the new layer tree lacks drop out here, which is how a deletion
    // clears its own selection.
    this.#select(this.#entries, 'always');
  }

  /** The record with the look that somebody tries out. */
  get #shown(): DashboardConfig {
    if (!this.#preview) return this.#config;
    return withTheme(this.#config, this.#preview);
  }

  #tellLayers(): void {
    const tree = layersOf(this.#config);
    // Edits that leave the tree alike, such as a new title, don't trouble the layer listeners.
    if (isSameTree(tree, this.#tree)) return;
    this.#tree = tree;
    this.#emit('updatelayer', tree);
  }

  // The view.

  getScale(): number {
    return this.#zoom;
  }

  scale_change(step?: ZoomStep): void {
    this.#setZoom(nextZoom(this.#zoom, step));
  }

  #setZoom(zoom: number): void {
    const isOther = zoom !== this.#zoom;
    this.#zoom = zoom;
    this.#stage.setScale(zoom / 100);
    // Drawings are as fine as they are shown.
    if (isOther) this.#dashboard.setScalen(zoom / 100);
    this.#surroundings.update();
    this.#refreshMarks();
    this.#emit('scaleChange', { scale: zoom });
  }

  /** The canvas has another size. The first one decides how large the page is shown. */
  resize(): void {
    const { view, page } = this.#stage.room;
    // A hidden view measures 0 by 0. Fitting to it would use up the one automatic fit on a
    // meaningless size.
    if (this.#isDestroyed || view.width === 0 || view.height === 0) return;
    const { type, canvasScale } = this.options;
    if (!this.#isFitted) {
      this.#isFitted = true;
      // A given canvasScale wins, then type 2 starts at 100, and other pages are fitted to the
      // view. Centring follows because it depends on the scale just set. Later size changes leave
      // the zoom to the author.
      this.#setZoom(canvasScale ?? (type === 2 ? 100 : fittingZoom(view, page)));
      this.#stage.centre();
    }
    this.#surroundings.drawRulers();
    this.#refreshMarks();
  }

  getCanvasPoint(clientX: number, clientY: number): { x: number; y: number } | null {
    const { left, top, right, bottom } = this.#stage.page.box();
    const isInside = clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
    // The page's edges count as inside. Null tells the caller that the point missed the page,
    // which (0, 0) could not.
    if (!isInside) return null;
    const { x, y } = this.#stage.pointAt(clientX, clientY);
    return { x: Math.max(0, x), y: Math.max(0, y) };
  }

  // The selection.

  select(ids: Id | Id[]): void {
    this.#select(listOf(ids).map(String));
  }

  clearSelection(): void {
    this.#select([]);
  }

  getSelection(): CanvasSelection {
    return this.#selection;
  }

  #select(ids: readonly string[], isAlways?: 'always'): void {
    // Repeated ids are merged and ids without a layer are dropped, with the order kept: ['a', 'a',
    // 'x'] becomes ['a'] if the tree has no x. New widgets must therefore be in #config before
    // they are selected.
    const nodes = [...new Set(ids)].flatMap((id) => findLayer(layersOf(this.#config), id, MAX_LAYERS)?.node ?? []);
    const entries = nodes.map(({ id }) => id);
    // Order counts: going from [a, b] to [b, a] is a new selection, since the first one can serve
    // as the model, as in equalWidthAndHeight.
    const isSame = entries.length === this.#entries.length && entries.every((id, place) => id === this.#entries[place]);
    if (isSame && !isAlways) return;
    this.#entries = entries;
    this.#selection = this.#read(nodes);
    this.#refreshMarks();
    // Containers place their widgets once more when they have started.
    if (isAlways) this.#marksLater();
    const { ids: widgets } = this.#selection;
    if (widgets.length > 0) this.#echo(widgets.map((id) => boxOf(this.#config.layout.items[id])));
    this.#emit('selection', this.#selection);
  }

  #read(nodes: readonly ControlLayerNode[]): CanvasSelection {
    const [first] = nodes;
    const charts = chartsById(this.#config);
    const group = nodes.length === 1 && isGroup(first!, charts) ? first! : null;
    // A group stands for the widgets below it, anything else for itself. The Set then counts a
    // widget once even if it is selected both directly and through its group.
    const below = nodes.flatMap((node) => (isGroup(node, charts) ? widgetsBelow(this.#config, [node]) : [node.id]));
    const controls = [...new Set(below)].flatMap((id) => this.getControl(id) ?? []);
    const ids = controls.map(({ chartId }) => chartId);
    // A single widget lends its chartId, chart, layout and type to the selection itself. A
    // selected group doesn't, even with one widget in it, so readers can tell the two apart by
    // group.
    const own = group || controls.length !== 1 ? {} : controls[0]!;
    return { ...own, ids, controls, chartGroupId: group?.id ?? null, group };
  }

  /** Widgets and groups. */
  get selectedLayers(): readonly string[] {
    return this.#entries;
  }

  getSelectionBounds(relativeTo: Element = this.el): DOMRect | null {
    const boxes = this.#selection.ids.flatMap((id) => this.getControlElement(id)?.getBoundingClientRect() ?? []);
    // Widgets that aren't displayed, for instance in a closed tab, measure 0 by 0 and would pull
    // the bounds to the window's corner.
    const seen = boxes.filter(({ width, height }) => width > 0 && height > 0);
    if (seen.length === 0) return null;
    const origin = relativeTo?.getBoundingClientRect() ?? { left: 0, top: 0 };
    const left = Math.min(...seen.map((box) => box.left));
    const top = Math.min(...seen.map((box) => box.top));
    const right = Math.max(...seen.map((box) => box.right));
    const bottom = Math.max(...seen.map((box) => box.bottom));
    // Boxes spanning 100 to 200 and 150 to 300 from the left, with an origin at 40, give x 60 and
    // width 200. The values are screen pixels, so they include the zoom.
    return new DOMRect(left - origin.left, top - origin.top, right - left, bottom - top);
  }

  /** Tells how large the selection is, and where it lies. */
  #echo(boxes: readonly Box[]): void {
    // One widget reports its own box and rotation; several report the box around them all.
    const { x, y, width: w, height: h, rotate: r } = boxes.length === 1 ? boxes[0]! : boundsOf(boxes);
    this.#emit('chartEchoLayout', { r, x, y, w, h });
  }

  #widgetAt(target: EventTarget | null): string | undefined {
    const boxes = new Map(
      this.#config.charts.map(({ id }) => [this.#dashboard.placedWidget(String(id))?.targetEl.el, String(id)]),
    );
    // Climbs from the target outwards, so a widget inside a container is found before the
    // container. Widgets not placed yet share the key undefined, which is never looked up because
    // the loop ends at null.
    for (let element = target as Element | null; element; element = element.parentElement) {
      const id = boxes.get(element as HTMLElement);
      if (id !== undefined) return id;
    }
    return undefined;
  }

  // Widgets.

  getControl(id: Id): WidgetView | null {
    // Ids are compared as text, so 7 finds '7'. An empty id or the number 0 finds nothing.
    const chart = id ? this.#config.charts.find((one) => String(one.id) === String(id)) : undefined;
    if (!chart) return null;
    const chartId = String(chart.id);
    return { chartId, chart, layout: this.#config.layout.items[chartId] ?? null, type: chart.type };
  }

  getControlElement(id: Id): HTMLElement | null {
    return this.reportInstance?.placedWidget(String(id))?.targetEl.el ?? null;
  }

  addConfiguredControl(chart: Omit<ChartOptionV2, 'id'>, layout?: LayoutItem): WidgetView {
    const id = crypto.randomUUID();
    this.edit({ kind: 'add', chartIds: [id] }, addWidget(this.#config, chart, layout, id));
    this.#select([id]);
    return this.getControl(id)!;
  }

  updateControl(id: Id, patch: Json | ((chart: ChartOptionV2) => Json)): WidgetView | null {
    const view = this.getControl(id);
    if (!view) return null;
    // A function receives the current chart and returns a patch, not a finished chart; patchWidget
    // applies either form.
    const given = typeof patch === 'function' ? patch(view.chart) : patch;
    this.edit({ kind: 'controlUpdate', chartIds: [id] }, patchWidget(this.#config, view.chart, given));
    // Read again after the edit, because the view from before still points at the replaced chart.
    return this.getControl(id);
  }

  updateControlTitle(id: Id, container: Json = {}): WidgetView | null {
    const view = this.getControl(id);
    if (!view) return null;
    this.edit({ kind: 'controlTitleUpdate', chartIds: [id] }, patchWidget(this.#config, view.chart, { container }));
    return this.getControl(id);
  }

  replaceControl(id: Id, chart: Partial<ChartOptionV2>): WidgetView | null {
    const view = this.getControl(id);
    if (!view || !chart.type) return null;
    this.edit({ kind: 'controlUpdate', chartIds: [id] }, replaceWidget(this.#config, view.chart, chart));
    return this.getControl(id);
  }

  updateSelectedLayout(patch: Parameters<Canvas['updateSelectedLayout']>[0]): void {
    const { ids } = this.#selection;
    // FitTabs receives the record from before as well, so it can compare the new places with the
    // old.
    const next = fitTabs(patchPlaces(this.#config, ids, patch), this.#config);
    this.edit({ kind: 'layoutUpdate', chartIds: ids }, next);
  }

  equalWidthAndHeight(): boolean {
    const { ids } = this.#selection;
    if (ids.length < 2) return false;
    const next = fitTabs(sizeLikeFirst(this.#config, ids), this.#config);
    this.edit({ kind: 'equalWidthAndHeight', chartIds: ids }, next);
    return true;
  }

  duplicateSelection(): string[] {
    // Copies layers rather than widget ids, so a selected group is copied as a group.
    return this.paste(this.#entries);
  }

  /** Copies layers, perhaps as they were in an earlier state of the page. */
  paste(layers: readonly string[], page?: DashboardConfig): string[] {
    const { next, ids, entries } = copyEntries(this.#config, layers, page);
    if (ids.length === 0) return [];
    this.edit({ kind: 'add', chartIds: ids }, next);
    // Selects the copied layers, which may be groups, while the caller gets the ids of the new
    // widgets.
    this.#select(entries);
    return ids;
  }

  async deleteSelection(): Promise<void> {
    // A container takes its contents along, so the question to the user and the event list more
    // widgets than were selected.
    const ids = withContents(this.#config, this.#selection.ids);
    if (ids.length === 0) return;
    const gone = new Set(ids);
    const charts = this.#config.charts.filter((chart) => gone.has(String(chart.id)));
    if (this.options.confirmDelete && !(await this.options.confirmDelete(charts))) return;
    // Reads #config again after the wait, so edits made while the question was open survive. The
    // ids are those from before it, even if the selection has changed meanwhile.
    this.edit({ kind: 'delete', chartIds: ids }, removeWidgets(this.#config, ids));
  }

  // Layers.

  groupSelection(): boolean {
    const groupId = newGroupId(this.#config);
    const next = groupLayers(this.#config, this.#entries, groupId);
    if (!next) return false;
    this.edit({ kind: 'group', groupId, chartIds: this.#selection.ids }, next);
    this.#select([groupId]);
    return true;
  }

  ungroupSelection(): boolean {
    const { chartGroupId: groupId, ids } = this.#selection;
    const { next, members } = ungroupLayers(this.#config, groupId ?? '');
    if (!groupId || members.length === 0) return false;
    this.edit({ kind: 'ungroup', groupId, chartIds: ids }, next);
    this.#select(members);
    return true;
  }

  getSelectionLockState(): boolean {
    const tree = layersOf(this.#config);
    const isLocked = (id: string) => findLayer(tree, id, MAX_LAYERS)?.node.chartLock === true;
    // A mixed selection counts as unlocked: with a locked and b not, toggleSelectionLock locks
    // both and returns true, and the next call unlocks both. An empty one counts as unlocked too.
    return this.#entries.length > 0 && this.#entries.every(isLocked);
  }

  toggleSelectionLock(): boolean {
    if (this.#entries.length === 0) return false;
    const chartLock = !this.getSelectionLockState();
    this.edit({ kind: 'lock', chartIds: [...this.#entries] }, patchLayers(this.#config, this.#entries, { chartLock }));
    return chartLock;
  }

  /** Hides the selected layers, or shows them when all of them are hidden. */
  toggleSelectionShown(): void {
    const tree = layersOf(this.#config);
    const isHidden = (id: string) => findLayer(tree, id, MAX_LAYERS)?.node.chartShow === false;
    // Only an explicit false counts as hidden. If one of two layers is visible, both are hidden; a
    // second call shows both.
    const next = patchLayers(this.#config, this.#entries, { chartShow: this.#entries.every(isHidden) });
    this.edit({ kind: 'layerUpdate', chartIds: [...this.#entries] }, next);
  }

  zIndex(command: OrderCommand): void {
    if (this.#entries.length === 0) return;
    const next = reorderLayers(this.#config, this.#entries, command);
    this.edit({ kind: 'zIndex', type: command, chartIds: [...this.#entries] }, next);
  }

  updateControlLayer(layers: ControlLayerNode[]): void {
    const charts = chartsById(this.#config);
    // Entries that are neither a known widget nor have children are left out, which removes
    // emptied groups and widgets deleted in the meantime.
    const isKept = ({ id, children }: ControlLayerNode) => charts.has(String(id)) || Boolean(children?.length);
    const tree = copyLayers(layers, MAX_LAYERS, isKept);
    // The runtime moves widgets so that they stay where they are seen, and refuses what can't be nested.
    const dashboard = this.#dashboard;
    let hasMoved = false;
    for (const place of walkLayers(tree, MAX_LAYERS)) {
      const id = String(place.node.id);
      if (!charts.has(id)) continue;
      let above = place.parent;
      // Groups don't hold widgets in the layout, so they are skipped: for a widget in a group in a
      // container, the parent is the container. Undefined stands for the page itself.
      while (above && isGroup(above.node, charts)) above = above.parent;
      const parent = above ? String(above.node.id) : undefined;
      if (parent === containerOf(id, dashboard.getLayoutItems(), charts)) continue;
      // MoveInto stands first on purpose. With hasMoved in front, the first success would
      // short-circuit the rest and later widgets would stay put.
      hasMoved = moveInto(dashboard, id, parent) || hasMoved;
    }
    // The moves took place in the runtime, so its layout items are carried over into the record.
    // Without a move the existing items stay, and only the tree is replaced.
    const next = hasMoved ? withItems(this.#config, itemsOf(dashboard)) : this.#config;
    this.edit({ kind: 'layerUpdate' }, withLayers(next, tree));
  }

  updateControlLayerState(id: Id, patch: Partial<ControlLayerNode>): void {
    this.edit({ kind: 'layerUpdate', chartIds: [id] }, patchLayers(this.#config, [String(id)], patch));
  }

  selectControlLayer(node: ControlLayerNode, more: Id[] = []): void {
    const id = String(node?.id ?? '');
    // A widget is selected alone and more is ignored. For a group, the ids in more come first and
    // the group last.
    this.#select(chartsById(this.#config).has(id) ? [id] : [...more.map(String), id]);
  }

  // Containers.

  activateSelectionSlots(ids: Id[]): void {
    for (const { parentId, slotId } of getLayoutSlotAncestors(this.#config.layout.items, ids)) {
      // Opens the slots around the given widgets with emit switched off, as this only brings them
      // into view and edits nothing.
      this.#dashboard.charts[parentId]?.setActiveSlot?.(slotId, { emit: false });
    }
    // Until now these widgets may have had no place to be marked.
    this.#marksLater();
  }

  setControlActiveSlot(parent: Id, slotId: string): void {
    this.#dashboard.charts[parent]?.setActiveSlot?.(slotId);
  }

  reassignControlSlot(parentId: Id, from: string, to: string): string[] {
    const { next, moved } = reassignSlot(this.#config, String(parentId ?? ''), String(from ?? ''), to);
    this.edit({ kind: 'layoutSlotUpdate', chartIds: moved, parentId }, next);
    // The ids of the moved widgets, which the event reports as well.
    return moved;
  }

  moveControlToLayoutContainerAtPoint(id: Id, x: number, y: number): boolean {
    const next = dropAt(this.#config, this.#dashboard, String(id), { x, y });
    if (!next) return false;
    this.edit({ kind: 'layoutParentUpdate', chartIds: [id] }, next);
    return true;
  }

  // The page.

  updateRelations(relations: DashboardRelation[]): void {
    this.edit({ kind: 'relationsUpdate' }, { ...this.#config, relations });
  }

  updateCanvas(patch: Partial<CanvasRecord>): void {
    // The event names the patched keys, so listeners can tell what was set without comparing
    // records.
    this.edit({ kind: 'canvasUpdate', keys: Object.keys(patch) }, patchPage(this.#config, patch));
  }

  applyVisualTheme(theme: VisualTheme): void {
    // A theme still being previewed stays on show over this one until previewVisualTheme gets
    // null.
    this.edit({ kind: 'themeUpdate' }, withTheme(this.#config, theme));
  }

  previewVisualTheme(theme: VisualTheme | null): void {
    if (theme === this.#preview) return;
    this.#preview = theme;
    const { appearanceVersion, visualTheme } = this.#shown;
    const isThemed = this.#config.appearanceVersion === appearanceVersion && visualTheme;
    // If the preview leaves the appearance version alone and yields a theme, the theme by itself
    // is enough. Otherwise, as when a preview ends on a page without a theme, the runtime needs
    // the whole record to return to its look.
    this.#dashboard.update(isThemed ? { visualTheme } : this.#shown);
  }
}

/** Their links would open, and a page in a frame would keep the pointer. */
const LEADING_OUT = ['Richtext', 'Label', 'WebPage', 'ImageData'];

/**
 * Shared as the starting selection of each canvas, so it must not be altered. Once something is
 * selected, #read builds a fresh object.
 */
const NOTHING: CanvasSelection = { ids: [], controls: [], chartGroupId: null, group: null };
