import { cssPrefix } from '../../charts/core/base/cssPrefix';
import { enterFullScreen } from '../../charts/core/base/page';
import type { Dashboard } from '../../contracts/dashboard';
import type { QueryParamValue, QueryPlan } from '../../contracts/query';
import type { Json } from '../../contracts/widget';
import type { CanvasView } from './layout/view';
import {
  type Overlay,
  type QueryFace,
  type QueryOptions,
  type QueryPanel,
  type QueryPanelHost,
  surroundings,
  type ToolbarStrip,
} from './types';

interface PanelStyles extends Json {
  isOpen: boolean;
  /** "1" a panel beside the canvas, "2" a button above it. */
  queryStyle: string;
  /** "1" above the canvas, "2" on its left. */
  position: string;
  defaultUnfold: boolean;
  /** False waits for the first query. */
  initLoad: boolean;
  /** Every full load takes the values that the panel shows. */
  defaultQuery?: unknown;
}

/** How the query panel of a dashboard looks. What older records lack is written into them, where other readers look. */
export function panelStylesOf({ reportConfig }: Pick<Dashboard, 'reportConfig'>): PanelStyles | undefined {
  const styles = reportConfig.paramsConfig?.panelStyles as Partial<PanelStyles> | undefined;
  if (!styles) return undefined;
  styles.isOpen ??= false;
  styles.queryStyle ??= '2';
  styles.position ??= '1';
  styles.defaultUnfold ??= true;
  styles.initLoad ??= true;
  return styles as PanelStyles;
}

/** What stands around the canvas and over it: toolbar, query panel and watermark. Designers show none of it. */
export class Frame {
  toolbar?: ToolbarStrip;
  panelParams?: QueryPanel;
  mobileToolbar?: QueryPanel;
  readonly #watermark?: Overlay;

  constructor(
    private readonly dashboard: Dashboard,
    private readonly view: CanvasView,
    private readonly host: QueryPanelHost,
  ) {
    if (this.#isDesigner) return;
    this.update();
    this.#watermark = surroundings.watermark?.(dashboard);
  }

  get #isDesigner(): boolean {
    return this.dashboard.reportConfig.useType === 'isDesigner';
  }

  get #isPhone(): boolean {
    return this.dashboard.reportConfig.previewType === 'app';
  }

  /** Where readers ask for data of their own: beside the canvas, in a dialog, or on the form of a phone. */
  get #face(): QueryFace | undefined {
    const { isOpen, queryStyle } = panelStylesOf(this.dashboard) ?? {};
    if (this.#isDesigner || isOpen !== true) return undefined;
    if (this.#isPhone) return 'phone';
    return queryStyle === '1' ? 'inline' : 'dialog';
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
    const { position = '1', defaultUnfold = true } = panelStylesOf(this.dashboard) ?? {};
    return { isOpen: this.#face === 'inline', position, defaultUnfold };
  }

  /** Follows the record of the dashboard. */
  update(): void {
    if (this.#isDesigner) return;
    const { toolbar, queryPanel } = surroundings;
    const face = this.#face;
    if (face && !this.#panel && queryPanel) {
      const panel = queryPanel(this.dashboard, face, this.host);
      if (face === 'phone') this.mobileToolbar = panel;
      else this.panelParams = panel;
      if (face !== 'dialog') this.view.addBeside(panel.el);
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
    this.#watermark?.update();
  }

  get #panel(): QueryPanel | undefined {
    return this.mobileToolbar ?? this.panelParams;
  }

  /** Whether readers can ask for data of their own. */
  get hasQuery(): boolean {
    return this.#panel !== undefined;
  }

  setQueryPlan(plans: QueryPlan[]): void {
    this.#panel?.setQueryPlan?.(plans);
  }

  setOptions(options: QueryOptions[]): void {
    this.#panel?.setSheetData(options);
  }

  /** The values that the query shows. While something is missing there, it has none to give. */
  async getParams(): Promise<QueryParamValue[]> {
    return (await this.#panel?.getParams('sheet')) || [];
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
