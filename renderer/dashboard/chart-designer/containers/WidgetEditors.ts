/*
 * Opens one editor at a time over a canvas and carries its result back into the canvas config.
 * Layout containers and grids are handed their contents along with the chart and return both;
 * other widgets go to ControlDesigner and return just a chart. Saving and drafts use the same two
 * functions, withContents and withChart, so a draft looks like the page would after saving. The
 * config is read anew at each save, because the canvas may have changed since the editor opened.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { DesignerOptions, EditedWidget, SavedContainer } from '../../../contracts/designer';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { recordsIn } from '../../../kernel/records';
import { LmMessage } from '../../../widgets/message/LmMessage';
import type { DashboardCanvas, WidgetView } from '../../canvas/contracts';
import { settled } from '../../canvas/edits/layers';
import { paletteEntry } from '../../palette';
import { getLayoutDescendantIds, isLayoutContainerType } from '../../runtime/layout/rules';
import { isControlType } from '../../runtime/types';
import type { Surroundings } from '../binding/Session';
import { ControlDesigner } from '../ControlDesigner';
import { t } from '../texts';
import { ContainerDesigner } from './ContainerDesigner';
import { GridDesigner } from './GridDesigner';

/** Opens the editor that suits a widget of a canvas, over that, and hands the canvas what it saves. */
export class WidgetEditors {
  /**
   * The last editor opened. It stays here after saving and is replaced by the next open().
   */
  #editor?: { readonly draft: ChartOptionV2 | SavedContainer | undefined; destroy(): void };

  constructor(
    private readonly canvas: DashboardCanvas,
    private readonly options: DesignerOptions,
    /** What the container of the canvas says of its widgets. */
    private readonly surroundings: () => Surroundings = () => ({}),
  ) {}

  open({ chart, chartId, type }: WidgetView): void {
    // The editor before this one ends here, and its draft no longer counts in withDraft.
    this.#editor?.destroy();
    const page = this.canvas.getConfig();
    const edited: EditedWidget = {
      chartData: chart,
      headerOption: { title: titleOf(chart) },
      dataSheets: page.data.dataConfig,
      // It lies over the dashboard, not over one widget.
      page: { ...page, watermark: {} },
    };
    if (isLayoutContainerType(type) || type === 'GridContainer') {
      const editor = new (type === 'GridContainer' ? GridDesigner : ContainerDesigner)(this.options);
      this.#editor = editor;
      // Ids are compared as text, since a chart's id may be a number while the keys of the layout
      // items are strings.
      const inside = new Set(getLayoutDescendantIds(page.layout.items, chartId));
      editor.on('saveData', (saved) => this.#apply(chartId, (now) => withContents(now, saved)));
      editor.echoData({
        ...edited,
        children: page.charts.filter(({ id }) => inside.has(String(id))),
        items: Object.fromEntries(Object.entries(page.layout.items).filter(([id]) => inside.has(id))),
      });
      editor.show();
      return;
    }
    const editor = new ControlDesigner(this.options);
    this.#editor = editor;
    editor.on('saveData', (saved) => {
      this.#apply(chartId, (now) => withChart(now, saved));
      // The hint is for a widget that moved to another dataset. Controls are left out, and so is a
      // save that keeps the dataset.
      const isMeant = sheetOf(saved) !== sheetOf(chart) && !isControlType(type);
      // page is the state at opening, so the edited widget still appears in it with its former
      // dataset.
      const missed = isMeant ? filtersWithout(page.charts, saved) : [];
      const names = missed.map(titleOf).join(chartshow.t('dunhao'));
      if (names) LmMessage.info(t('haimeiyoushaixuan', { names }));
    });
    editor.echoData({ ...edited, ...this.surroundings() });
    editor.show();
  }

  /** A widget that is gone by now stays gone. */
  #apply(id: string, change: (config: DashboardConfig) => DashboardConfig): void {
    const config = this.canvas.getConfig();
    // Without this, a save for a deleted widget would still report an edit, and a container would
    // bring its children back.
    if (!has(config, id)) return;
    this.canvas.edit({ kind: 'controlUpdate', chartIds: [id] }, change(config));
  }

  /** The page with what is done so far in an open editor. */
  withDraft(config: DashboardConfig): DashboardConfig {
    // Without a draft the same object is returned, not a copy; callers compare by identity to
    // learn whether anything is open.
    const draft = this.#editor?.draft;
    if (!draft) return config;
    // A saved container wraps its chart, while a plain widget is the chart itself, so the key
    // 'chart' tells the two apart.
    const isContainer = 'chart' in draft;
    const { id } = isContainer ? draft.chart : draft;
    if (!has(config, String(id))) return config;
    return isContainer ? withContents(config, draft) : withChart(config, draft);
  }

  destroy(): void {
    this.#editor?.destroy();
  }
}

/**
 * An empty title counts as none: the palette's text comes next, and the bare type last.
 */
const titleOf = ({ container, type }: ChartOptionV2): string =>
  container?.title?.text || paletteEntry(type)?.text || type;

const sheetOf = ({ option }: ChartOptionV2): string => String(option?.dataConfig?.data_id ?? '');

/** The controls that filter others of the same data, but not this widget: they were set up before it had any. */
const filtersWithout = (charts: readonly ChartOptionV2[], saved: ChartOptionV2): ChartOptionV2[] =>
  charts.filter(({ interactions }) => {
    // Say a control drives widget A on dataset 7, and widget B is saved with dataset 7. If B has
    // no entry in the scope, the control is reported. An entry for B that is switched off counts
    // as known, and the control is not reported.
    const scope = recordsIn(interactions?.filterControl?.filterScope);
    const isDriven = (own: ChartOptionV2) => scope.some((entry) => entry.isuse && String(entry.id) === String(own.id));
    const isKnown = scope.some((entry) => String(entry.id) === String(saved.id));
    return !isKnown && charts.some((own) => isDriven(own) && sheetOf(own) === sheetOf(saved));
  });

const has = ({ charts }: DashboardConfig, id: string): boolean => charts.some((chart) => String(chart.id) === id);

/**
 * The chart is replaced at its position, so the order of the charts stays; an id that is not found
 * changes none of them.
 */
const withChart = (config: DashboardConfig, saved: ChartOptionV2): DashboardConfig => ({
  ...config,
  charts: config.charts.map((chart) => (String(chart.id) === saved.id ? saved : chart)),
});

/** The page with other contents in one of its containers. */
function withContents(config: DashboardConfig, { chart, children, items }: SavedContainer): DashboardConfig {
  // All former contents go first, by the layout as it is now, and the saved ones are added after.
  // With a and b inside before and a and c saved, b disappears, a is replaced and c is new. The
  // container's own layout item is not among its descendants and is kept.
  const gone = new Set(getLayoutDescendantIds(config.layout.items, chart.id));
  const kept = Object.entries(config.layout.items).filter(([id]) => !gone.has(id));
  const { charts } = withChart(config, chart);
  return settled({
    ...config,
    charts: [...charts.filter(({ id }) => !gone.has(String(id))), ...children],
    layout: { ...config.layout, items: { ...Object.fromEntries(kept), ...items } },
  });
}
