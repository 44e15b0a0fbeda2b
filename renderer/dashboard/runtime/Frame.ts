import { cssPrefix } from '../../charts/core/base/cssPrefix';
import { enterFullScreen } from '../../charts/core/base/page';
import type { Dashboard } from '../../contracts/dashboard';
import type { PanelStyles, QueryParamValue, QueryPlan } from '../../contracts/query';
import { getParamsButtonConfig, type SheetResult } from '../../query';
import type { CanvasView } from './layout/view';
import {
  type Overlay,
  type QueryFace,
  type QueryPanel,
  type QueryPanelHost,
  surroundings,
  type ToolbarStrip,
} from './types';

/** What stands around the canvas and over it. Toolbar and query panel are for readers, the watermark is for designers too. */
export class Frame {
  toolbar?: ToolbarStrip;
  panelParams?: QueryPanel;
  mobileToolbar?: QueryPanel;
  readonly #watermark?: Overlay;
  /** The face that the query panel has. */
  #made?: QueryFace;
  #hasOptions = false;

  constructor(
    private readonly dashboard: Dashboard,
    private readonly view: CanvasView,
    private readonly host: QueryPanelHost,
  ) {
    this.update();
    this.#watermark = surroundings.watermark?.(dashboard);
  }

  get #isDesigner(): boolean {
    return this.dashboard.page.useType === 'isDesigner';
  }

  get #isPhone(): boolean {
    return this.dashboard.page.previewType === 'app';
  }

  get #styles(): PanelStyles {
    return getParamsButtonConfig(this.dashboard.page.paramsConfig);
  }

  /** Where readers ask for data of their own. Phones have a strip of buttons for that, which also refreshes. */
  get #face(): QueryFace | undefined {
    const { isOpen, queryStyle } = this.#styles;
    if (this.#isDesigner) return undefined;
    if (this.#isPhone) return 'phone';
    if (isOpen !== true) return undefined;
    return String(queryStyle) === '1' ? 'inline' : 'dialog';
  }

  /** Whether there are buttons to show, that of the query among them. */
  showToolbar(): boolean {
    if (this.#isDesigner) return false;
    return this.#opensQuery || surroundings.toolbar?.hasButtons(this.dashboard) === true;
  }

  get #opensQuery(): boolean {
    return this.#face === 'dialog' && this.panelParams !== undefined;
  }

  /** How the panel beside the canvas stands. */
  showPanel(): { isOpen: boolean; position: string; defaultUnfold: boolean } {
    const { position, defaultUnfold } = this.#styles;
    return { isOpen: this.#face === 'inline', position: String(position), defaultUnfold: defaultUnfold !== false };
  }

  /** Follows the record of the dashboard. */
  update(): void {
    this.#watermark?.update();
    if (this.#isDesigner) return;
    const { toolbar, queryPanel } = surroundings;
    const face = this.#face;
    if (face && face !== this.#made) {
      this.#panel?.destroy();
      this.#made = face;
      const panel = queryPanel(this.dashboard, face, this.host);
      this.mobileToolbar = face === 'phone' ? panel : undefined;
      this.panelParams = face === 'phone' ? undefined : panel;
      if (panel.el) this.view.addBeside(panel.el);
    }
    if (!face) this.#panel?.hide();
    else if (face !== 'dialog') this.#panel?.show();
    this.view.setDirection(this.showPanel().position === '2' && !this.#isPhone ? 'row' : 'column');

    if (this.showToolbar()) {
      if (!this.toolbar && toolbar) {
        this.toolbar = toolbar.create(this.dashboard);
        this.view.addAbove(this.toolbar.el);
      }
      this.toolbar?.show(this.#opensQuery ? () => this.panelParams?.show() : undefined);
    } else this.toolbar?.hide();
  }

  get #panel(): QueryPanel | undefined {
    return this.mobileToolbar ?? this.panelParams;
  }

  /** Whether readers can ask for data of their own. */
  get hasQuery(): boolean {
    return this.#panel !== undefined && this.#styles.isOpen === true;
  }

  setQueryPlan(plans: QueryPlan[]): void {
    this.#panel?.setQueryPlan?.(plans);
  }

  setAround(colour: string): void {
    this.#panel?.setAround?.(colour);
  }

  /** Hands over the rows from which lists take their options. The first ones open a dialog that opens by itself. */
  setOptions(results: SheetResult[]): void {
    this.#panel?.setSheetData(results);
    if (this.#face === 'dialog' && this.#styles.defaultOpen && !this.#hasOptions) this.#panel?.show();
    this.#hasOptions = true;
  }

  /** What the query shows. */
  getParams(): QueryParamValue[] {
    return this.hasQuery ? (this.#panel?.getData() ?? []) : [];
  }

  /** The dashboard alone fills the screen until the user leaves that. Its popups hang on the page, so all of it grows. */
  async modeFullScreen(): Promise<void> {
    const { rootEl } = this.view;
    const name = `${cssPrefix}-dashboard-full`;
    const isFull = await enterFullScreen(document.documentElement, () => {
      rootEl.removeClass(name);
      this.update();
    });
    if (!isFull) return;
    rootEl.addClass(name);
    this.toolbar?.hide();
  }

  destroy(): void {
    this.toolbar?.destroy();
    this.#panel?.destroy();
    this.#watermark?.destroy();
  }
}
