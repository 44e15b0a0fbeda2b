/*
 * Edits a container together with the widgets in it, with a History of SavedContainer records as
 * the single source of truth. Canvas changes are folded into the record by takePage, and settings
 * replace its chart; undo, redo and settings then go through #follow, which brings tabs, canvas,
 * header and settings panel in line with the record. The open tab is kept outside the history and
 * decides which page pageOf cuts from the record. Older tabs are drawn as one page per tab with a
 * strip above, while other containers stand on the canvas themselves.
 */
import isEqual from 'lodash/isEqual';
import { updateRootStyle } from '../../../charts/core/frame/root';
import type { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import type { DesignerOptions, EditedContainer, PaletteEntry, SavedContainer } from '../../../contracts/designer';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { History } from '../../../kernel/history';
import { recordOf } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { SidePanel } from '../../../widgets/layout/SidePanel';
import { DashboardCanvas } from '../../canvas/DashboardCanvas';
import { freePlace } from '../../canvas/edits/add';
import { newWidget } from '../../canvas/newWidget';
import type { PanelContext } from '../../designer-panels/contracts';
import { paletteGroups } from '../../palette';
import { createdLabel, styleLabels } from '../../runtime/containers/oldTabs/labels';
import { TabStrip } from '../../runtime/containers/tabs/TabStrip';
import { isTabContainerType, OLD_TABS } from '../../runtime/layout/rules';
import { widgetTypes } from '../../runtime/types';
import type { Exits, Workspace } from '../frame/DesignerFrame';
import { Header, type Steps } from '../frame/Header';
import { SettingsPanel } from '../settings/SettingsPanel';
import { t } from '../texts';
import { pageOf, readContents, tabsIn, takePage, writeContents } from './contents';
import { Palette } from './Palette';
import { WidgetEditors } from './WidgetEditors';

/** A container with its widgets on a canvas. Older tabs show a page for each tab. */
export class ContainerWorkbench implements Workspace<SavedContainer>, Steps {
  readonly el = h('div', 'lmchart-controlDesigner');
  /**
   * The record as it was read, kept for isChanged to compare with.
   */
  readonly #opened: SavedContainer;
  readonly #history: History<SavedContainer>;
  readonly #header: Header;
  readonly #palette: Palette;
  readonly #canvas: DashboardCanvas;
  readonly #editors: WidgetEditors;
  readonly #settings: SettingsPanel;
  readonly #side: SidePanel;
  readonly #root = h('div', 'lmchart-td_main');
  readonly #strip: TabStrip;
  /** The container itself, which tells its settings. Nobody sees it where only its pages are shown. */
  readonly #hidden?: LMChart;
  /**
   * Type of the open tab, or empty where the container has none.
   */
  #tab = '';

  constructor(
    private readonly edited: EditedContainer,
    options: DesignerOptions,
    exits: Exits<SavedContainer>,
  ) {
    this.#opened = readContents(edited);
    this.#history = new History(this.#opened);
    const { chartData, page } = edited;
    // Reads the history when called, so it saves the state of that moment and not the one at
    // opening.
    const save = () => exits.save(writeContents(this.#history.state));
    this.#header = new Header(edited, this, { save, leave: exits.leave }, options.onUnsaved);
    // Tab containers are not offered inside a tab container, but remain on offer for other
    // containers. A group may end up empty; the palette drops such groups when it shows them.
    const groups = paletteGroups(options.customModules).map((group) => ({
      ...group,
      childArr: group.childArr.filter(({ type }) => !isTabContainerType(type) || !isTabContainerType(chartData.type)),
    }));
    this.#palette = new Palette(groups, (entry) => this.#add(entry));
    this.#strip = new TabStrip(h('div', 'lmdashboard-tabsDiv_labels').el, {
      activeClass: 'active',
      open: (tab) => this.#open(tab),
    });
    this.#tab = tabsIn(this.#chart)[0]?.type ?? '';
    const place = h('div', 'lmchart-td_canvas');
    this.#root.children(this.#strip.el, place);
    this.#canvas = new DashboardCanvas(place.el, {
      ...options,
      config: pageOf(this.#history.state, this.#tab, page),
      // The container itself stays.
      confirmDelete: async (widgets) => !widgets.some(({ id }) => id === chartData.id),
    });
    this.#editors = new WidgetEditors(this.#canvas, options);
    // The canvas already shows its own change, so #update suffices here and #follow with its
    // reload is left to changes from elsewhere.
    this.#canvas.on('change', (_change, next) => {
      this.#history.push(takePage(this.#history.state, this.#tab, next));
      // What was moved out of the container is in it again.
      if (chartData.type !== OLD_TABS) this.#canvas.load(this.#page);
      this.#update();
    });
    // The edited container stands on the canvas too, and opening it there would start a second
    // editor for the same thing.
    this.#canvas.on('editChart', (view) => {
      if (view.chartId !== chartData.id) this.#editors.open(view);
    });
    // Older tabs are not on the canvas, so the settings panel would have no chart to ask. This one
    // is created in a div outside the document, from a shallow copy of the opened chart.
    if (chartData.type === OLD_TABS) {
      const factory = new ChartFactory(widgetTypes, this.#canvas.reportInstance?.themeRuntime);
      this.#hidden = factory.createChart(OLD_TABS, document.createElement('div'), { ...chartData }) ?? undefined;
    }
    const context = this.#context(options);
    // Settings can change the tabs and the look of the container, which is why they go through
    // #follow and not just #update.
    const edit = (chart: ChartOptionV2, key: string) => {
      this.#history.push({ ...this.#history.state, chart }, key);
      this.#follow();
    };
    this.#settings = new SettingsPanel({ context, chart: () => this.#chart, edit }, ['style', 'dynamic']);
    this.#side = new SidePanel({ side: 'right', name: t('shezhi'), width: 260, least: 200, most: 480 });
    this.#side.content.append(this.#settings.el.el);
    const main = h('div', 'lmchart-controlDesigner_main').children(this.#palette.el, this.#root, this.#side.el);
    this.el.children(this.#header.el, main);
    this.#showStrip();
  }

  get #chart(): ChartOptionV2 {
    return this.#history.state.chart;
  }

  get #page() {
    return pageOf(this.#history.state, this.#tab, this.edited.page);
  }

  #context(options: DesignerOptions): PanelContext {
    // Inside the getter below, this would be the returned object, so the current chart is reached
    // through this closure. A plain property would keep the chart of the time of construction.
    const chart = () => this.#chart;
    return {
      options,
      get chart() {
        return chart();
      },
      page: this.edited.page,
      sources: this.edited.dataSheets,
      // A container has no fields of its own to offer, so each list is empty.
      fields: () => ({ indexs: [], columns: [], selectors: [], filters: [], tooltips: [] }),
      preview: () => this.#hidden ?? (this.#canvas.reportInstance?.charts[this.#chart.id] as LMChart | undefined),
    };
  }

  // Steps.

  get isChanged(): boolean {
    // Compared by content: undoing all steps, or setting a value back by hand, makes it unchanged
    // again.
    return !isEqual(this.#history.state, this.#opened);
  }

  get canUndo(): boolean {
    return this.#history.canUndo;
  }

  get canRedo(): boolean {
    return this.#history.canRedo;
  }

  undo(): void {
    this.#history.undo();
    this.#follow();
  }

  redo(): void {
    this.#history.redo();
    this.#follow();
  }

  /** Canvas and strip show the record of the moment. */
  #follow(): void {
    const tabs = tabsIn(this.#chart).map(({ type }) => type);
    // A step may take away the open tab. With 'b' open and only 'a' and 'c' left, 'a' opens; with
    // none left the tab is empty. This comes before the load, because #page reads #tab.
    if (!tabs.includes(this.#tab)) this.#tab = tabs[0] ?? '';
    this.#canvas.load(this.#page);
    this.#showStrip();
    this.#update();
  }

  #update(): void {
    this.#header.update();
    // The panel is assigned late in the constructor, so an update before that passes it by.
    this.#settings?.update();
  }

  #open(tab: string): void {
    // Set first, since #page below cuts out the page of this tab.
    this.#tab = tab;
    this.#canvas.clearSelection();
    this.#canvas.load(this.#page);
    this.#strip.mark(tab);
  }

  #showStrip(): void {
    const tabs = tabsIn(this.#chart);
    const { tabStyle, containerStyle } = this.#chart.chartConfig;
    const strip = h(this.#strip.el).is_show(tabs.length > 0);
    // Without tabs the strip is hidden and the root keeps its style untouched.
    if (tabs.length === 0) return;
    styleLabels(this.#root, strip, recordOf(tabStyle));
    // The sizes belong to the container on its dashboard. They are taken out so that the root here
    // gets the rest of the style but not those measures.
    const { width: _width, height: _height, displayHeight: _shown, ...style } = recordOf(containerStyle);
    updateRootStyle(this.#root, { style });
    this.#strip.setTabs(tabs, ({ type }) => type, createdLabel);
    this.#strip.mark(this.#tab);
  }

  #add({ type, text }: PaletteEntry): void {
    const made = newWidget(type, text);
    if (!made) return;
    // The widget is cut down to the canvas: one of 400 by 300 on a canvas 320 wide and 600 high
    // becomes 320 by 300. A canvas without a measure falls back to the widget's own, which leaves
    // it uncut.
    const { width = made.width, height = made.height } = this.#page.canvas;
    const size = { width: Math.min(made.width, width), height: Math.min(made.height, height) };
    const { id, type: own } = this.#chart;
    // The widget goes into the slot that is active in the container; 'content' serves where the
    // chart names none.
    const slotId = this.#canvas.reportInstance?.charts[id]?.getActiveSlotId?.() ?? 'content';
    // Both the search for a free place and the new layout entry need the parent and slot. On a
    // page of older tabs the widget lies directly on the canvas, so there is neither.
    const inside = own === OLD_TABS ? {} : { parentId: id, slotId };
    this.#canvas.addConfiguredControl(made.chart, { ...freePlace(this.#page, size, inside), ...inside });
  }

  /**
   * An open inner editor comes first, and its draft is laid over the current record, so earlier
   * changes are included. Otherwise the record counts if it differs from the opened one, and
   * undefined means there is nothing to keep.
   */
  get draft(): SavedContainer | undefined {
    const page = this.#canvas.getConfig();
    const next = this.#editors.withDraft(page);
    if (next !== page) return writeContents(takePage(this.#history.state, this.#tab, next));
    return this.isChanged ? writeContents(this.#history.state) : undefined;
  }

  destroy(): void {
    // The open editor goes before the canvas that it reads from and writes to.
    this.#editors.destroy();
    this.#side.destroy();
    this.#settings.destroy();
    this.#canvas.destroy();
    this.#hidden?.destroy();
    this.#palette.destroy();
    this.#header.destroy();
    this.el.el.remove();
  }
}
