import { createDefaultVisualTheme } from '../../../charts/core/theme/dashboardPresets';
import { APPEARANCE_VERSION_THEME, type Dashboard, type WidgetData } from '../../../contracts/dashboard';
import type { ChartOptionV2, DataBlock, VisualTheme } from '../../../contracts/widget';
import type { AdHocDataSet, AdHocPage } from '../../../contracts/workspace';
import { asDashboard, type Size } from '../../../dashboard/adhoc/chart/asDashboard';
import { type ComponentPage, widgetOfPage } from '../../../dashboard/adhoc/chart/component';
import { CannotAsk } from '../../../dashboard/runtime/data/CannotAsk';
import type { ExportSnapshot } from '../../../dashboard/table/export/snapshot';
import type { TableV2Host } from '../../../dashboard/table/host/TableV2Host';
import { loadDashboardEngine } from '../../../shell/ui/charts/loadChartEngine';
import { displayText } from '../../../widgets/base/texts';
import { type ComponentStatus, setEmbeddedComponentStatus } from './status';

/** The analysis around a document, as it is now. */
export interface DocumentWorkspace {
  pages: readonly AdHocPage[];
  /** None while they are being read. */
  dataSets?: readonly AdHocDataSet[];
}

export interface DrawingContext {
  workspace(): DocumentWorkspace;
  widgetData: WidgetData;
}

/** How far from the view charts are drawn already. */
const NEAR = '600px';

const white = { type: 'color', color: '#ffffff' } as const;

/** Documents are paper in every theme. */
const paper = (): VisualTheme => {
  const theme = createDefaultVisualTheme();
  const component = { background: white, border: { width: 0 }, radius: 0 };
  return { ...theme, overrides: { ...theme.overrides, dashboard: { background: white }, component } };
};

/** The document has a title for it, and a text stands still while it is read. */
const withoutTitle = (widget: ChartOptionV2): ChartOptionV2 => ({
  ...widget,
  chartConfig: { ...widget.chartConfig, animation: false },
  container: { ...widget.container, title: { ...widget.container.title, show: false } },
});

/** Draws a component page of the analysis into a document: when it comes near the view, and again when its page changes. */
export class ComponentDrawing {
  private dashboard?: Dashboard;
  private drawn?: { page: ComponentPage; dataSets: readonly AdHocDataSet[]; size: Size };
  private isNear = false;
  private isGone = false;
  /** The newest question, and what has become of it. */
  private question?: Promise<DataBlock>;
  private outcome: 'ready' | 'empty' | 'error' | undefined;
  private readonly near: IntersectionObserver;
  private readonly sizes: ResizeObserver;

  constructor(
    private readonly preview: HTMLElement,
    private readonly mount: HTMLElement,
    private readonly pageId: () => string,
    private readonly context: DrawingContext,
  ) {
    // A busy page hears of several moves at once; the last one counts.
    this.near = new IntersectionObserver((seen) => seen.at(-1)!.isIntersecting && this.draw(), { rootMargin: NEAR });
    this.sizes = new ResizeObserver(() => this.follow());
    this.near.observe(preview);
    this.sizes.observe(preview);
    setEmbeddedComponentStatus(preview, 'loading', displayText('加载中…'));
  }

  /** Draws it wherever it is. */
  draw(): void {
    this.isNear = true;
    this.near.disconnect();
    this.follow();
  }

  /** Brings the chart in line with its page, its data and its place. */
  follow(): void {
    if (!this.isNear || this.isGone) return;
    const { pages, dataSets } = this.context.workspace();
    const size = { width: this.preview.clientWidth, height: this.preview.clientHeight };
    if (!dataSets || size.width === 0 || size.height === 0) return;
    const page = pages.find(({ id }) => String(id) === this.pageId());
    if (page?.pageKind !== 'component') {
      this.drawn = undefined;
      this.say('error', displayText('组件已不存在'));
      return;
    }
    const { drawn } = this;
    const isSame = drawn?.page.config === page.config && drawn.dataSets === dataSets;
    if (isSame && drawn.size.width === size.width && drawn.size.height === size.height) return;
    this.drawn = { page, dataSets, size };
    const { binding, widget } = widgetOfPage(page, dataSets);
    const needsNone = page.config.chartType === 'Richtext';
    if (binding.fieldNames.length === 0 && !needsNone) this.say('idle', displayText('请先配置组件字段'));
    else if (binding.error) this.say('error', binding.error);
    else void this.show(withoutTitle(widget), size);
  }

  /** The table that it shows, with all its rows; nothing while it shows none. */
  get table(): ExportSnapshot | undefined {
    const [widget] = Object.values(this.dashboard?.charts ?? {});
    const isTable = this.outcome === 'ready' && widget !== undefined && 'getTableExportOptions' in widget;
    return isTable ? (widget as unknown as TableV2Host).getTableExportOptions() : undefined;
  }

  destroy(): void {
    this.isGone = true;
    this.near.disconnect();
    this.sizes.disconnect();
    this.dashboard?.destroy();
  }

  /** Asks again for rows that did not come. */
  retry(): void {
    if (this.outcome !== 'error') return;
    if (this.dashboard) this.dashboard.readLost();
    else {
      this.drawn = undefined;
      this.follow();
    }
  }

  refresh(): void {
    this.dashboard?.refreshEvent();
  }

  private say(status: ComponentStatus, message?: string, onRetry?: () => void): void {
    setEmbeddedComponentStatus(this.preview, status, message, onRetry);
  }

  private async show(widget: ChartOptionV2, size: Size): Promise<void> {
    const { drawn } = this;
    if (!this.outcome) this.say('loading', displayText('加载中…'));
    try {
      const { LMDashboard } = await loadDashboardEngine();
      if (this.isGone || this.drawn !== drawn) return;
      const options = { staticPath: '/static', widgetData: this.ask };
      this.dashboard ??= LMDashboard.create(this.mount, {}, { options });
      const theme = { appearanceVersion: APPEARANCE_VERSION_THEME, visualTheme: paper() };
      this.dashboard.update({ ...asDashboard(widget, size), ...theme });
      if (widget.type === 'Richtext') this.outcome = 'ready';
      // Another look of the same rows asks for nothing.
      if (this.outcome) this.tell();
    } catch {
      if (this.drawn === drawn) this.tell('error');
    }
  }

  private readonly ask: WidgetData = (widget, filters) => {
    const answer = this.context.widgetData(widget, filters);
    if (answer) void this.follows(answer);
    return answer;
  };

  private async follows(answer: Promise<DataBlock>): Promise<void> {
    this.question = answer;
    // A chart that is there already stays until the next one is.
    if (this.outcome !== 'ready') this.say('loading', displayText('加载中…'));
    const isNewest = () => !this.isGone && this.question === answer;
    try {
      const { data } = await answer;
      await this.dashboard?.answered();
      if (isNewest()) this.tell(data.length > 0 ? 'ready' : 'empty');
    } catch (error) {
      if (isNewest()) this.tell('error', error instanceof CannotAsk ? error.message : undefined);
    }
  }

  private tell(outcome = this.outcome!, reason = displayText('数据没有加载出来')): void {
    this.outcome = outcome;
    if (outcome === 'error') this.say('error', reason, () => this.retry());
    else this.say(outcome, displayText('暂无数据'));
  }
}
