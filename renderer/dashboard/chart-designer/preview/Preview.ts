import type { LMChart } from '../../../charts/core/LMChart';
import type { DashboardConfig, LayoutItem } from '../../../contracts/dashboard';
import type { ChartConfig, ChartOptionV2 } from '../../../contracts/widget';
import type { CleanHtml } from '../../../kernel/html/markup';
import { mergeRecords, type PlainRecord } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { icon, MINUS_CIRCLE_OUTLINED_SVG, PLUS_CIRCLE_OUTLINED_SVG } from '../../../widgets/base/icons';
import { LMDashboard } from '../../runtime/LMDashboard';
import type { Session } from '../binding/Session';
import { t } from '../texts';

const SMALLEST_ZOOM = 40;
const LARGEST_ZOOM = 200;
const ZOOM_STEP = 10;

/** What the panels take of a window, about: a widget that is made before its editor shows is then drawn once. */
const PANELS = { width: 700, height: 132 };

/** The edited widget as a dashboard of its own: with the ground and the look of its page, and with real rows. */
export class Preview {
  readonly el = h('div', 'lmchart-cm_preview');
  readonly #area = h('div', 'lmchart-cm_area');
  readonly #page = h('div', 'lmchart-cm_page');
  readonly #notice = h('div', 'lmchart-cm_notice').hide();
  readonly #zoomText = h('span', 'lmchart-cm_zoom_text');
  readonly #size: ResizeObserver;
  #zoom = 80;
  #isFitted = false;
  #dashboard?: LMDashboard;
  #shown?: ChartOptionV2;
  #limit = -1;
  #frame = 0;

  constructor(
    private readonly session: Session,
    /** Hears when other fields or rows are drawn: some settings offer what they make of the chart. */
    private readonly redrawn: () => void,
  ) {
    const step = (markup: CleanHtml, change: number, label: string) => {
      const button = h('button', 'lmchart-cm_zoom_button').attr({ type: 'button', 'aria-label': label, title: label });
      return button.child(icon(markup)).on('click', () => this.#setZoom(this.#zoom + change));
    };
    const zoom = h('div', 'lmchart-cm_zoom').children(
      step(MINUS_CIRCLE_OUTLINED_SVG, -ZOOM_STEP, t('suoxiao')),
      this.#zoomText.innerText(`${this.#zoom}%`),
      step(PLUS_CIRCLE_OUTLINED_SVG, ZOOM_STEP, t('fangda')),
    );
    this.el.children(this.#area.child(this.#page), this.#notice, zoom);
    session.widget = () => this.#widget;
    session.redraw = () => this.update();
    session.readRows = () => this.#dashboard?.readLost();
    this.#start();
    this.#size = new ResizeObserver(() => this.#fit());
    this.#size.observe(this.#area.el);
  }

  get #widget(): LMChart | undefined {
    return this.#dashboard?.charts[this.session.chart.id] as LMChart | undefined;
  }

  /** The rows of the preview are fewer, and its totals those of these rows. */
  get #record(): ChartOptionV2 {
    const { shown: chart, rowLimit } = this.session;
    const dataConfig = { ...chart.option?.dataConfig, preview_row: rowLimit };
    // Every step of a drag is drawn: marks that grow from nothing each time would never be seen.
    const chartConfig = { ...chart.chartConfig, animation: false };
    return { ...chart, chartConfig, option: { ...chart.option, dataConfig } };
  }

  #start(): void {
    const { edited, options } = this.session;
    const { page, dataSheets } = edited;
    const config: DashboardConfig & { useType: string } = {
      ...page,
      ...this.#place(),
      charts: [this.#record],
      relations: [],
      watermark: {},
      toolbar: {},
      toolbarConfig: undefined,
      controlLayer: [],
      paramsConfig: {},
      useType: 'isDesigner',
    };
    this.#dashboard = new LMDashboard(this.#page.el, {
      ...config,
      reportData: dataSheets,
      options: {
        ...options,
        // Links lead nowhere here.
        openAddress: () => {},
        keepGrid: (grid: ChartConfig['grid']) => {
          const { chart } = this.session;
          this.session.edit({ ...chart, chartConfig: { ...chart.chartConfig, grid } });
        },
        keepColumns: (_id: string, basic: PlainRecord) =>
          this.session.edit(mergeRecords(this.session.chart, { chartConfig: { basic } })),
        ...(edited.rows && { widgetData: () => edited.rows!() }),
      },
    });
    this.#note();
    void this.#dashboard.updateData(dataSheets).then(() => this.#drawn(true));
  }

  #note(): void {
    this.#shown = this.session.shown;
    this.#limit = this.session.rowLimit;
  }

  /** Shows the record of the moment, once a frame. */
  update(): void {
    const { shown, rowLimit } = this.session;
    if (this.#frame || (shown === this.#shown && rowLimit === this.#limit)) return;
    this.#frame = requestAnimationFrame(() => {
      this.#frame = 0;
      const before = this.#shown;
      this.#note();
      const { dimensions, measures } = this.session.shown;
      const bound = before?.dimensions !== dimensions || before.measures !== measures;
      this.#dashboard?.update({ charts: [this.#record] });
      void this.#drawn(bound);
    });
  }

  /** Totals of the first rows must not pass for those of all. */
  async #drawn(hasOtherFields: boolean): Promise<void> {
    await this.#dashboard?.answered();
    if (!this.#dashboard) return;
    const { rowLimit } = this.session;
    const rows = this.#widget?.getData().data.length ?? 0;
    const isCut = rowLimit > 0 && rows === rowLimit;
    this.#notice.innerText(isCut ? t('yulanqianjihang', { count: rowLimit }) : '').is_show(isCut);
    if (hasOtherFields) this.redrawn();
  }

  #setZoom(zoom: number): void {
    this.#zoom = Math.min(LARGEST_ZOOM, Math.max(SMALLEST_ZOOM, zoom));
    this.#zoomText.innerText(`${this.#zoom}%`);
    this.#fit();
  }

  /** Some types make sense at the size alone that they have on their page. */
  get #ownSize(): { width: number; height: number } | undefined {
    const { edited, type } = this.session;
    const { width, height } = edited.page.layout.items[edited.chartData.id] ?? {};
    const keepsSize = type.designerScale === 2 || type.synchronization;
    return keepsSize && width && height ? { width, height } : undefined;
  }

  /** The widget in the middle of a page that fills the area at every zoom. */
  #place(): Pick<DashboardConfig, 'canvas' | 'layout'> {
    const { edited } = this.session;
    const scale = this.#zoom / 100;
    const { clientWidth, clientHeight } = this.#area.el;
    const area = {
      width: clientWidth || Math.max(320, innerWidth - PANELS.width),
      height: clientHeight || Math.max(240, innerHeight - PANELS.height),
    };
    const { width, height } = this.#ownSize ?? area;
    const page = { width: Math.max(area.width / scale, width), height: Math.max(area.height / scale, height) };
    const item: LayoutItem = { x: (page.width - width) / 2, y: (page.height - height) / 2, width, height };
    this.#page.css({
      width: `${page.width}px`,
      height: `${page.height}px`,
      transform: `scale(${scale})`,
      // The scaled page takes the room that it shows.
      marginRight: `${page.width * (scale - 1)}px`,
      marginBottom: `${page.height * (scale - 1)}px`,
    });
    const { padding: _padding, ...style } = edited.page.canvas.style ?? {};
    return {
      canvas: { ...edited.page.canvas, ...page, singleHeight: page.height, style },
      layout: { mode: 'free', items: { [edited.chartData.id]: item } },
    };
  }

  #fit(): void {
    const { clientWidth, clientHeight } = this.#area.el;
    if (!this.#dashboard || clientWidth === 0) return;
    if (!this.#isFitted) {
      // A widget that keeps its size may be larger than the place for it.
      this.#isFitted = true;
      const { width = 0, height = 0 } = this.#ownSize ?? {};
      const fitting = Math.min(clientWidth / width, clientHeight / height) * 100;
      this.#setZoom(Math.min(this.#zoom, Math.floor(fitting / ZOOM_STEP) * ZOOM_STEP));
    }
    const place = this.#place();
    if (JSON.stringify(place.layout) === JSON.stringify(this.#dashboard.v2Layout)) return;
    this.#dashboard.update(place);
    this.#dashboard.setScalen(this.#zoom / 100);
  }

  destroy(): void {
    cancelAnimationFrame(this.#frame);
    this.#size.disconnect();
    this.#dashboard?.destroy();
    this.#dashboard = undefined;
  }
}
