import './designer.css';
import type { DashboardConfig, DataSource } from '../../../contracts/dashboard';
import type { PaletteEntry } from '../../../contracts/designer';
import type { VisualTheme } from '../../../contracts/widget';
import { History } from '../../../kernel/history';
import { areKeysAtRest } from '../../../platform/keysAtRest';
import { EventRegistry, listen, type Release } from '../../../widgets/base/events';
import { h } from '../../../widgets/base/h';
import { LmModal } from '../../../widgets/modal/LmModal';
import type { CanvasChange } from '../../canvas/contracts';
import { DashboardCanvas } from '../../canvas/DashboardCanvas';
import { freePlace } from '../../canvas/edits/add';
import { joinDashboards } from '../../canvas/edits/join';
import { pageSizeOf } from '../../canvas/edits/page';
import { newWidget } from '../../canvas/newWidget';
import { WidgetEditors } from '../../chart-designer/containers/WidgetEditors';
import { readSetting } from '../../records/read';
import { getSaveData } from '../../records/save';
import { Proposals } from '../assistant/Proposals';
import { MHeader } from '../header/MHeader';
import { Left } from '../left/Left';
import { LeftTab } from '../left/LeftTab';
import { applyTemplate, decideTemplateAppearance, type Template } from '../left/templates';
import { withSheets } from '../right/datasets';
import { Right } from '../right/Right';
import { say } from '../texts';
import type { DashboardDesignerOptions } from './contracts';
import { DataSheets } from './DataSheets';

interface DesignerEvents {
  /** Ctrl+S. */
  reportSave(): void;
  /** Another record is on show, or it has been saved. */
  change(): void;
  /** The dashboard shall be saved, and opened as a phone shows it. */
  pcAppPreview(mode: 'app'): void;
  /** Somebody wants to edit a data sheet of the dashboard. */
  'dataset-edited'(source: DataSource): void;
}

/**
 * The designer of a dashboard: the canvas, and toolbar and panels around it. It holds one record with its steps; all parts
 * show that record and hand over the next one.
 */
export class Designer extends EventRegistry<DesignerEvents> {
  readonly el = h('div', 'lmchart-designer').el;
  readonly canvas: DashboardCanvas;
  readonly #history: History<DashboardConfig>;
  readonly #editors: WidgetEditors;
  readonly #bar = h('div', 'lmchart-designer_bar').el;
  readonly #place = h('main', 'lmchart-designer_canvas').el;
  /** What to do first, on a page without widgets. */
  readonly #hint = h('p', 'lmchart-designer_hint');
  #header!: MHeader;
  #right!: Right;
  /** What stands beside the canvas. */
  #panels: { destroy(): void }[] = [];
  readonly sheets: DataSheets;
  readonly proposals = new Proposals(this);
  readonly #releaseKeys: Release;
  /** Names the edit that a panel is making: what follows it quickly under the same name is the same step. */
  #step?: string;
  #saved: DashboardConfig;
  #templates: readonly Template[] = [];
  isBusy = false;
  #isDestroyed = false;

  constructor(
    host: HTMLElement,
    readonly options: DashboardDesignerOptions,
    config: DashboardConfig,
  ) {
    super();
    this.#history = new History(config);
    this.#saved = config;
    this.sheets = new DataSheets(options.biDataConfig, () => this.#right.update());
    this.el.append(this.#bar, h('div', 'lmchart-designer_main').child(this.#place).el);
    this.#showPanels();
    host.append(this.el);
    // It shows the page as large as the room beside the panels allows.
    this.canvas = new DashboardCanvas(this.#place, { ...options, config });
    this.#showWholePage(this.#place);
    this.#place.append(this.#hint.el);
    this.#showHeader();
    this.#showHint();
    this.#editors = new WidgetEditors(this.canvas, options);
    void this.sheets.load(config.data.dataConfig);
    this.canvas.on('selection', () => this.#header.showSelection());
    this.canvas.on('chartEchoLayout', (box) => this.#header.showPlace(box));
    this.canvas.on('change', (change, next) => {
      this.#history.push(next, this.#step ?? stepOf(change));
      this.#tell();
    });
    this.canvas.on('editChart', (view) => this.#editors.open(view));
    // Before the canvas hears of them.
    this.#releaseKeys = listen(window, 'keydown', (event) => this.#pressed(event), { capture: true });
  }

  #showPanels(): void {
    const left = new Left(this.options, (entry) => tab.show(entry));
    const tab = new LeftTab(this, () => left.close());
    this.#right = new Right(this);
    this.#place.before(left.el.el, tab.el);
    this.#place.after(this.#right.el);
    this.#panels = [left, tab, this.#right];
  }

  #showHeader(): void {
    this.#header = new MHeader(this);
    this.#bar.append(this.#header.el.el);
  }

  /** Says everything anew, in the language that the page speaks by now. Open dialogs and editors go on as they are. */
  speakAnew(): void {
    this.finishEditing();
    for (const part of [this.#header, ...this.#panels]) part.destroy();
    this.#showPanels();
    this.#showHeader();
    this.#showHint();
    this.canvas.redraw();
  }

  #showHint(): void {
    const isEmpty = this.config.charts.length === 0;
    this.#hint.innerText(isEmpty ? say('从左侧把图表放到页面上，再点它旁边的“编辑”选择数据') : '');
    this.#hint.el.hidden = !isEmpty;
  }

  #pressed(event: KeyboardEvent): void {
    const target = event.target as Node | null;
    if (this.isBusy && (target === document.body || this.el.contains(target))) {
      event.stopImmediatePropagation();
      return;
    }
    if (!event.ctrlKey && !event.metaKey) return;
    const key = event.key.toLowerCase();
    const isBack = key === 'z' && !event.shiftKey;
    const run = {
      s: () => this.trigger('reportSave'),
      y: () => this.redo(),
      z: () => (isBack ? this.undo() : this.redo()),
    }[key];
    if (!run || areKeysAtRest(event)) return;
    event.preventDefault();
    run();
  }

  /** The canvas begins with the nearest step, at which the edges may be out of sight. */
  #showWholePage({ clientWidth, clientHeight }: HTMLElement): void {
    const { width, height } = pageSizeOf(this.config);
    const scale = this.canvas.getScale() / 100;
    const isLarger = width * scale > clientWidth - RULER || height * scale > clientHeight - RULER;
    if (this.options.type !== 2 && clientWidth > 0 && isLarger) this.canvas.scale_change('reduce');
  }

  #tell(): void {
    this.#showHint();
    this.#header.update();
    this.#right.update();
    void this.sheets.load(this.config.data.dataConfig);
    this.trigger('change');
  }

  // The record.

  get config(): DashboardConfig {
    return this.#history.state;
  }

  /** One step of the author. Those with the same `step` join while they follow each other. */
  edit(change: CanvasChange, next: DashboardConfig, step?: string): void {
    this.#step = step;
    this.canvas.edit(change, next);
    this.#step = undefined;
  }

  get canUndo(): boolean {
    return this.#history.canUndo;
  }

  get canRedo(): boolean {
    return this.#history.canRedo;
  }

  undo(): void {
    this.#go('undo');
  }

  redo(): void {
    this.#go('redo');
  }

  #go(way: 'undo' | 'redo'): void {
    const before = this.config;
    const next = this.#history[way]();
    if (next === before) return;
    this.canvas.load(next);
    this.#tell();
  }

  /** Takes in what somebody is typing: fields count when they are left. */
  finishEditing(): void {
    this.#right.applyDraft();
    const field = document.activeElement;
    if (!(field instanceof HTMLElement) || !this.el.contains(field)) return;
    field.blur();
    field.focus({ preventScroll: true });
  }

  /** The record with what is done so far in an open editor of a widget. */
  get draft(): DashboardConfig {
    return this.#editors.withDraft(this.config);
  }

  /** Shows a look that somebody tries out; null shows that of the record again. */
  previewTheme(theme: VisualTheme | null): void {
    this.canvas.previewVisualTheme(theme);
    this.trigger('change');
  }

  /** While the dashboard is restyled, nobody works on it: that would be lost when the old one comes back. */
  setBusy(isBusy: boolean): void {
    this.isBusy = isBusy;
    this.el.inert = isBusy;
    this.el.classList.toggle('is-busy', isBusy);
    this.trigger('change');
  }

  get templatePath(): string {
    return this.options.customTemplatePath ?? '/static';
  }

  /** The catalogue of templates, read once. One that is empty or lost is asked for again. */
  async readTemplates(): Promise<readonly Template[]> {
    if (this.#templates.length === 0) {
      const answer = await this.options.onCustomTemplates?.().catch(() => undefined);
      this.#templates = answer?.customTemplates ?? [];
    }
    return this.#templates;
  }

  /** Puts a template in the place of the dashboard, in one step. Answers whether it suits the look of that. */
  templateUpdateData(payload: unknown): boolean {
    if (!decideTemplateAppearance(this.config, payload).allowed) {
      LmModal.warning({
        title: say('主题'),
        content: say('模板与当前看板的主题版本不同，无法使用'),
        centered: true,
      });
      return false;
    }
    this.canvas.clearSelection();
    this.edit({ kind: 'layerUpdate' }, applyTemplate(this.config, payload));
    return true;
  }

  /** The datasets with what the server says of them. */
  get sources(): readonly DataSource[] {
    return withSheets(this.config, this.sheets.known).data.dataConfig;
  }

  /** Reads names, fields and parameters of all datasets again. What has changed there is a step. */
  async refreshSheets(): Promise<void> {
    await this.sheets.load(this.config.data.dataConfig, true);
    if (this.#isDestroyed) return;
    this.edit({ kind: 'canvasUpdate', keys: ['data'] }, withSheets(this.config, this.sheets.known));
  }

  /** What is saved of the record. */
  getSaveData(): DashboardConfig {
    return getSaveData(withSheets(this.config, this.sheets.known));
  }

  /** Whether the record differs from what was opened or saved. */
  get isChanged(): boolean {
    return this.config !== this.#saved || this.#right.hasDraft;
  }

  /**
   * Takes in what the server has since it got `sent`, a state of this designer, into all steps: none of them undoes the work
   * of a colleague. Gives that state with it. Nothing where the author has gone on with the same since: the next save asks.
   */
  join(latest: DashboardConfig, sent: DashboardConfig): DashboardConfig | undefined {
    if (joinDashboards(sent, this.config, latest).clashes.length > 0) return undefined;
    const known = new Map<DashboardConfig, DashboardConfig>();
    const joined = (state: DashboardConfig) => {
      const next = known.get(state) ?? joinDashboards(sent, state, latest).value;
      known.set(state, next);
      return next;
    };
    this.#history.amend(joined);
    this.canvas.load(this.config);
    this.#tell();
    return joined(sent);
  }

  markSaved(config: DashboardConfig): void {
    this.#saved = config;
    this.#tell();
  }

  /** A new widget in the next free place, from where it is dragged to its own. */
  add({ type, text }: PaletteEntry): void {
    const phoneWidth = this.options.type === 2 ? (this.config.canvas.width ?? undefined) : undefined;
    const made = newWidget(type, text, phoneWidth);
    if (!made) return;
    const { chart, ...size } = made;
    this.canvas.addConfiguredControl(chart, freePlace(this.config, size));
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#releaseKeys();
    for (const part of [this.#editors, this.#header, ...this.#panels, this.sheets, this.canvas]) part.destroy();
    this.el.remove();
  }
}

/** Opens a dashboard of any age in its designer, for scripts of host pages. */
export function lMChartDesigner(selectors: string, options: DashboardDesignerOptions, config: unknown): Designer {
  const place = document.querySelector<HTMLElement>(selectors);
  if (!place) throw new Error(`No element for a designer: ${selectors}`);
  return new Designer(place, options, readSetting(config));
}

/** As wide as the rulers beside the page. */
const RULER = 20;

/** An arrow key that is held moves by many single pixels. */
const stepOf = ({ kind, chartIds = [] }: CanvasChange) => (kind === 'move' ? `move ${chartIds.join()}` : undefined);
