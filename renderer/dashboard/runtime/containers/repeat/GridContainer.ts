import './repeat.css';
import { chartshow } from '../../../../charts/core/base/chartshow';
import { CAROUSEL_INTERVAL, type LoopSettings, lunboChart } from '../../../../charts/core/draw/carousel';
import { cssLength } from '../../../../charts/core/frame/cssValues';
import { LMChart } from '../../../../charts/core/LMChart';
import { ChartFactory } from '../../../../charts/types/ChartFactory';
import type { BoundField, WidgetRecord } from '../../../../contracts/widget';
import { isRecord, mergeRecords, type PlainRecord } from '../../../../kernel/records';
import { h } from '../../../../widgets/base/h';
import { readPeriod, WidgetTimer } from '../../WidgetTimer';
import { dashboardOf } from '../../widget';
import { type CellContent, Cells } from './cells';
import { boxStyleOf, type CellSettings, type GridSettings, gridStyleOf, type Paging, pagingOf } from './gridStyle';
import { PageBar } from './pages';
import { gridContainerDefaults, gridContainerSchema } from './schema';

interface Settings {
  grid: GridSettings;
  cells: CellSettings;
  gridStyle: PlainRecord;
  paddingStyle: PlainRecord;
}

/** How far a grid without pages scrolls in a step, in pixels. */
const SCROLL_STEP = 50;

/** Repeats one small widget for each value of a dimension. */
export class GridContainer extends LMChart {
  readonly #grid = h('div', 'gridContainer');
  readonly #pages = new PageBar((page) => this.#turnTo(page));
  readonly #wrapper = h('div', 'grid_wrapper').children(this.#grid, this.#pages.el);
  readonly #timer = new WidgetTimer();
  readonly #cells = new Cells({
    grid: this.#grid.el,
    create: (element) => this.#createChild(element),
    hasNames: () => !this.#hasFrame,
    themed: (draw) => this._withThemeTokenContext(draw),
  });
  #groups: CellContent[] = [];
  #paging: Paging = { isPaged: false, pageSize: 0 };
  #page = 1;
  /** The page that the carousel showed last, whatever users have turned to since. */
  #turned = 1;
  /** The record of the widgets in the cells, as text. */
  #shownChild = '';

  override CLEAR_LOOP = () => this.#timer.stop();

  definition(): void {
    Object.assign(this.definitions, {
      type: 'GridContainer',
      indexCount: 1,
      columnCount: [0, -1],
      indexName: chartshow.t('fenzu'),
      showDataConfig: false,
      useEventTag: false,
      dataType: 4,
      jsonConfig: gridContainerSchema,
    });
  }

  _transOption(): void {}

  _transData(): void {}

  render(): void {
    const { df } = this.dataHandler;
    if (df) {
      if (!this.controlEl.contains(this.#wrapper)) this.controlEl.child(this.#wrapper);
      this.#renewChildren();
      this.#groups = this.#readGroups();
      this.#show();
    }
    lunboChart(null, null, this.chartOptions, this);
    this.closeLoading();
  }

  override setLunbo({ interval }: LoopSettings): void {
    this.#timer.start(readPeriod(interval, CAROUSEL_INTERVAL), () => {
      if (!this.#paging.isPaged) return this.#scroll();
      this.#turned = (this.#turned % this.#pageCount) + 1;
      if (this.#turned !== this.#page) this.#turnTo(this.#turned);
    });
  }

  override destroy(): void {
    this.#cells.clear();
    super.destroy();
  }

  get #settings(): Settings {
    return mergeRecords(gridContainerDefaults, this.option.chartConfig) as unknown as Settings;
  }

  /** The widget that is repeated. */
  get #child(): WidgetRecord | undefined {
    const { config } = this.option;
    return isRecord(config) && isRecord(config.child) ? (config.child as WidgetRecord) : undefined;
  }

  /** Whether the widgets in the cells have a frame and a title of their own. */
  get #hasFrame(): boolean {
    return Object.keys(this.#child?.container ?? {}).length > 0;
  }

  get #pageCount(): number {
    return Math.max(1, Math.ceil(this.#groups.length / this.#paging.pageSize));
  }

  /** Each value of the dimension with its first row; or each row of the dataset, where the author wants that. */
  #readGroups(): CellContent[] {
    const { dataHandler } = this;
    const [dimension] = dataHandler.renderIndexs;
    if (!dimension) return [];
    const measures = dataHandler.bindMeasures;
    const { switchMj = 1 } = dimension as BoundField & { switchMj?: unknown };
    const hasEachRow = Number(switchMj) !== 1;
    const { columns, data } = hasEachRow ? dataHandler.data : dataHandler.getData();
    const places = [dimension, ...measures].map(({ uuid }) => columns.indexOf(uuid));
    const rows = data.map((row) => places.map((place) => row[place]));
    const childData = { data: rows, columns: measures, dataHandler };
    const colIndexs = [this.#shownMeasure(measures)];
    return (hasEachRow ? [...rows.keys()] : firstRows(rows)).map((realIndex) => ({
      name: String(dataHandler.formatValue(dimension, rows[realIndex]![0]) ?? ''),
      data: { childData, realIndex, colIndexs },
    }));
  }

  /** The one that the repeated widget names, else the first. */
  #shownMeasure(measures: readonly BoundField[]): number {
    const [own] = this.#child?.measures ?? [];
    const name = typeof own === 'string' ? own : (own?.field ?? own?.name);
    return Math.max(
      0,
      measures.findIndex((measure) => [measure.field, measure.name].includes(name)),
    );
  }

  /** New data leave readers on their page. */
  #show(): void {
    const { grid, gridStyle, cells, paddingStyle } = this.#settings;
    this.#paging = pagingOf(grid, this.#groups.length);
    const { isPaged, pageSize } = this.#paging;
    const { top, right, bottom, left } = paddingStyle;
    this.#wrapper.css({ padding: [top, right, bottom, left].map((side) => cssLength(side) || '0').join(' ') });
    this.#grid.css({
      order: grid.pagination?.position === 'bottom' ? 0 : 1,
      ...boxStyleOf(gridStyle),
      ...gridStyleOf(grid, cells, pageSize),
    });
    this.#pages.el.is_show(isPaged);
    this.#turnTo(Math.min(this.#page, this.#pageCount));
  }

  #turnTo(page: number): void {
    if (page < 1 || page > this.#pageCount) return;
    this.#page = page;
    const { isPaged, pageSize } = this.#paging;
    const { grid, cells } = this.#settings;
    if (isPaged) this.#pages.show(page, this.#pageCount, grid.pagination?.show !== false);
    const shown = this.#groups.slice((page - 1) * pageSize, page * pageSize);
    const style = this._withThemeTokenContext(() => boxStyleOf(cells));
    this.#cells.show(shown, { ...style, padding: cssLength(cells.padding) });
  }

  #scroll(): void {
    const { el } = this.#grid;
    const isAtEnd = el.scrollTop + el.clientHeight >= el.scrollHeight - 1;
    el.scrollTop = isAtEnd ? 0 : el.scrollTop + SCROLL_STEP;
  }

  /** Another widget in the cells takes the place of all that are there. */
  #renewChildren(): void {
    const child = JSON.stringify(this.#child ?? null);
    if (child !== this.#shownChild) this.#cells.clear();
    this.#shownChild = child;
  }

  #createChild(element: HTMLElement): LMChart | null | undefined {
    const child = this.#child;
    if (!child) return undefined;
    const { themeRuntime, staticPath, $parent: parent } = this;
    const factory = dashboardOf(this)?.chartFactory ?? new ChartFactory([], themeRuntime);
    const record = { ...child, id: undefined, showRealData: true, staticPath, parent };
    // Without a frame of its own it stands on the ground of its cell.
    if (!this.#hasFrame) record.displayMode = 'bare';
    return factory.createChart(String(child.type), element, record);
  }
}

/** The rows in which a first value comes for the first time. */
function firstRows(rows: readonly unknown[][]): number[] {
  const places = new Map<unknown, number>();
  for (const [place, [value]] of rows.entries()) if (!places.has(value)) places.set(value, place);
  return [...places.values()];
}
