/*
 * Shows one grid cell as a small dashboard canvas and keeps its contents in the config of the
 * grid's chart. A change on the canvas goes through writeCell into the session; a config that came
 * from elsewhere returns through update(), which loads it with readCell. The cell size is shared
 * by both directions, and refresh() measures it anew from the drawn grid. Widgets draw the rows
 * behind the first group, and those without fields are handed the grid's own values once the
 * dashboard has answered.
 */
import type { LMChart } from '../../../charts/core/LMChart';
import type { GridCell } from '../../../charts/types/shared/ValueChart';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { DesignerOptions } from '../../../contracts/designer';
import type { ChartOptionV2, DataBlock } from '../../../contracts/widget';
import { h } from '../../../widgets/base/h';
import { DashboardCanvas } from '../../canvas/DashboardCanvas';
import { newWidget } from '../../canvas/newWidget';
import { type PaletteKey, paletteGroups } from '../../palette';
import { fieldsIn } from '../binding/fields';
import type { Session } from '../binding/Session';
import { t } from '../texts';
import { readCell, writeCell } from './contents';
import { Palette } from './Palette';
import { WidgetEditors } from './WidgetEditors';

/** What makes no sense once for each group. */
const LEFT_OUT: readonly (PaletteKey | 'custom')[] = ['filters', 'selectors', 'buttons', 'navigation', 'containers'];

interface CellWidget {
  _gridContainerRender?(cell: GridCell): void;
}

/** Until the grid has cells. */
const USUAL = { width: 360, height: 220 };

/** One cell of a grid. What its author lays out there stands in all cells. */
export class CellCanvas {
  readonly el = h('div', 'lmchart_gridContainerCellCanvas').child(
    h('div', 'lmchart-cell_title').innerText(t('danyuange')),
  );
  readonly palette: Palette;
  readonly #canvas: DashboardCanvas;
  readonly #editors: WidgetEditors;
  /**
   * Replaced as a whole, never changed in place, since it starts as the shared USUAL object.
   * Reading, writing and the canvas page all use it, so they agree on one scale.
   */
  #size = USUAL;
  /**
   * Set by destroy() and looked at after the wait in #showMeasures, which may outlast this object.
   */
  #isEnded = false;
  /** The grid as the canvas shows it. */
  #shown: unknown;

  constructor(
    private readonly session: Session,
    options: DesignerOptions,
  ) {
    const groups = paletteGroups(options.customModules).filter(({ key }) => !LEFT_OUT.includes(key));
    // The callback runs only on a later click, so it may use #canvas, which is assigned further
    // down. A clicked widget fills the cell: with the usual size it lies at 0, 0 and measures 360
    // by 220.
    this.palette = new Palette(groups, ({ type, text }) => {
      const made = newWidget(type, text);
      if (made) this.#canvas.addConfiguredControl(this.#bound(made.chart), { x: 0, y: 0, ...this.#size });
    });
    const place = h('div', 'lmchart-cell_canvas');
    this.el.child(place);
    this.#canvas = new DashboardCanvas(place.el, {
      ...options,
      config: this.#page,
      widgetData: () => Promise.resolve(this.#rows),
    });
    this.#shown = session.chart.option?.config;
    // The function is called for each editor that opens, so the locked field and the rows are
    // those of that moment.
    this.#editors = new WidgetEditors(this.#canvas, options, () => ({
      lockedField: fieldsIn(session.chart, 'indexs')[0],
      rows: () => Promise.resolve(this.#rows),
    }));
    this.#canvas.on('change', (_change, cell) => {
      // #shown takes the new config before the session gets it. An update() that follows then
      // finds the same object and does not reload the canvas under the user's hands.
      const next = this.#withCell(cell);
      this.#shown = next.option?.config;
      session.edit(next);
      void this.#showMeasures();
    });
    this.#canvas.on('editChart', (view) => this.#editors.open({ ...view, chart: this.#bound(view.chart) }));
  }

  /** Widgets in the cells draw the rows of the grid's dataset. */
  #bound<Chart extends Omit<ChartOptionV2, 'id'>>(chart: Chart): Chart {
    // The grid's dataset goes in last and replaces what the widget had, even with undefined when
    // the grid has none.
    const { data_id, data_name } = this.session.chart.option?.dataConfig ?? {};
    const dataConfig = { ...chart.option?.dataConfig, data_id, data_name };
    return { ...chart, option: { ...chart.option, dataConfig } };
  }

  #withCell({ charts, layout }: DashboardConfig): ChartOptionV2 {
    return writeCell(this.session.chart, this.#size, { charts: charts.map((chart) => this.#bound(chart)), layout });
  }

  /** Those of the first group. */
  get #rows(): DataBlock {
    const handler = this.session.widget()?.dataHandler;
    const { columns = [], data = [] } = handler?.drawnRows ?? {};
    // rowsBehind holds positions in the drawn rows: with [2, 5] for the first group, the result is
    // data[2] and data[5]. Without a handler or groups there are no rows.
    const places = handler?.rowsBehind[0] ?? [];
    return { columns, data: places.map((place) => data[place]!) };
  }

  get #page(): DashboardConfig {
    const { page } = this.session.edited;
    return {
      ...page,
      canvas: { ...page.canvas, ...this.#size, singleHeight: this.#size.height, guides: undefined },
      ...readCell(this.session.chart, this.#size),
      relations: [],
      controlLayer: [],
      watermark: {},
      toolbar: {},
      toolbarConfig: undefined,
      paramsConfig: {},
    };
  }

  /** A step back, or another dataset. */
  update(): void {
    const { config } = this.session.chart.option ?? {};
    // Compared by reference, so a config that was rebuilt with equal contents still counts as
    // another one and is loaded.
    if (config === this.#shown) return;
    this.#shown = config;
    this.#canvas.load(this.#page);
    void this.#showMeasures();
  }

  /** The grid has other groups, or cells of another size. */
  refresh(): void {
    const cell = this.session.widget()?.rootEl.el.querySelector<HTMLElement>('.cell_control');
    const { offsetWidth: width = 0, offsetHeight: height = 0 } = cell ?? {};
    // A grid that is missing or not laid out measures 0 and leaves the last size in force. An
    // unchanged size skips the reload.
    if (width > 0 && height > 0 && (width !== this.#size.width || height !== this.#size.height)) {
      this.#size = { width, height };
      this.#canvas.load(this.#page);
    }
    this.#canvas.reportInstance?.refreshEvent();
    void this.#showMeasures();
  }

  /** What stands for a single value shows that of the grid, until it has fields of its own. */
  async #showMeasures(): Promise<void> {
    const dashboard = this.#canvas.reportInstance;
    await dashboard?.answered();
    const grid = this.session.widget()?.dataHandler;
    // The wait may end after destroy(), or find the grid without a data handler; then nothing is
    // drawn.
    if (!dashboard || this.#isEnded || !grid) return;
    const { bindMeasures: columns, renderIndexs } = grid;
    // One row from the first value of each column, index columns before measures. One index and
    // two measures give three values, while columns names just the two measures.
    const row = [...renderIndexs, ...columns].map(({ uuid }) => grid.getDataByColumn(uuid)[0]);
    for (const widget of Object.values(dashboard.charts) as (LMChart & CellWidget)[]) {
      if (widget.dimensions.length + widget.measures.length > 0) continue;
      widget._gridContainerRender?.({ childData: { data: [row], columns }, realIndex: 0, colIndexs: [0] });
    }
  }

  /** The grid with what is done so far in an open editor of its cell. */
  get draft(): ChartOptionV2 | undefined {
    // withDraft returns the very object it was given when no editor adds anything, so identity
    // tells whether there is a draft.
    const cell = this.#canvas.getConfig();
    const next = this.#editors.withDraft(cell);
    return next === cell ? undefined : this.#withCell(next);
  }

  destroy(): void {
    this.#isEnded = true;
    this.#editors.destroy();
    this.#canvas.destroy();
    this.palette.destroy();
  }
}
