import { listOf } from '../../kernel/records';
import { type Drawing, drawOption, type LegendOption, paintOnce, sharpenDrawing } from '../../platform/drawing';
import type { ChartConfig } from '../contracts';
import { getColumnName } from './base/texts';
import { lunboChart } from './draw/carousel';
import { MarkKeys } from './draw/MarkKeys';
import { describeDrawing, MOST_ROWS } from './frame/figures';
import { LMChart } from './LMChart';

/** A widget that the drawing library draws. */
export abstract class LibraryChart extends LMChart {
  /** The drawing that shows something already. */
  #drawn: Drawing | null = null;
  /** The settings with which it was drawn. */
  #settings?: ChartConfig;
  #marked: LMChart['linkedValues'] = [];
  #isDrawing = false;
  readonly #keys = new MarkKeys(this);
  /** The size for which the last option was built; empty when it suits all. */
  #fitted = '';

  get drawing(): Drawing | null {
    return this.chart as Drawing | null;
  }

  /** While labels fit themselves into the drawing, its own size counts: the page would lay itself out for each look. */
  override get size(): { width: number; height: number } {
    const { drawing } = this;
    return drawing && this.#isDrawing ? { width: drawing.getWidth(), height: drawing.getHeight() } : super.size;
  }

  /** The size of the widget, for options that follow it: another size makes them anew. */
  override get room(): { width: number; height: number } {
    const { size } = this;
    this.#fitted = [size.width, size.height].join();
    return size;
  }

  override runtimeInit(): void {
    this.chart ??= this._initChartWithTheme(this.controlEl.el);
    this.renderOnce();
  }

  /** Whether every drawing begins with an empty one. Dials move from the last value to the next. */
  protected get startsEmpty(): boolean {
    return this.reportType !== 10;
  }

  render(): void {
    const { drawing, chartOptions } = this;
    if (!drawing) return;
    for (const legend of listOf<LegendOption>(chartOptions.legend)) {
      legend.selected = { ...(legend.selected as object | undefined), ...this.legendChoice };
    }
    this.#isDrawing = true;
    try {
      paintOnce(drawing, () => {
        // Marks that stay would show the labels of other settings again, under the pointer.
        // Another choice among them only changes their look.
        const isOther = this.#settings !== this.chartConfig || (this.startsEmpty && this.#marked === this.linkedValues);
        if (isOther && this.#drawn === drawing) drawing.clear();
        drawOption(drawing, chartOptions);
      });
    } finally {
      this.#isDrawing = false;
    }
    this.#drawn = drawing;
    this.#settings = this.chartConfig;
    this.#marked = this.linkedValues;
    lunboChart(drawing, null, chartOptions, this);
    this.closeLoading();
    this.#describe();
  }

  #describe(): void {
    const { dataHandler, controlEl } = this;
    const { formatDf } = dataHandler;
    const fields = [...dataHandler.renderIndexs, ...dataHandler.bindMeasures].filter(({ uuid }) =>
      formatDf?.$columns.includes(uuid),
    );
    // Column by column: the rows of a large frame are made for nobody.
    const values = fields.map(({ uuid }) => dataHandler.getFormatDataByColumn(uuid));
    const rows = Array.from({ length: Math.min(formatDf?.size ?? 0, MOST_ROWS) }, (_, place) =>
      values.map((column) => column[place]),
    );
    describeDrawing(controlEl.el, {
      names: this.heardNames,
      columns: fields.map(getColumnName),
      rows,
    });
    this.#keys.update(this.useType !== 'isDesigner' && this.answersPresses);
  }

  /** Whether a press on a mark does something. */
  protected get answersPresses(): boolean {
    return this._clickEvents.length > 0;
  }

  override resize(): void {
    const { drawing, controlEl, autoRefresh } = this;
    const { clientWidth, clientHeight } = controlEl.el;
    // A hidden page has no size, and trees can't be laid out in none. Shown again, it calls for a new fit.
    if (clientWidth === 0 || clientHeight === 0) return;
    if (!drawing) return;
    sharpenDrawing(drawing);
    if (drawing.getWidth() !== clientWidth || drawing.getHeight() !== clientHeight) {
      const { duration, easing } = autoRefresh?.animation ?? {};
      drawing.resize(duration ? { animation: { duration, easing: easing as 'linear' } } : undefined);
      this.clearClickCard();
    }
    if (this.#fitted && this.#fitted !== [clientWidth, clientHeight].join()) this.redraw();
  }
}
