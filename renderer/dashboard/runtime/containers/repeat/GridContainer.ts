import './repeat.css';
import { chartshow } from '../../../../charts/core/base/chartshow';
import { CAROUSEL_INTERVAL, type LoopSettings, lunboChart } from '../../../../charts/core/draw/carousel';
import { cssLength } from '../../../../charts/core/frame/cssValues';
import { LMChart } from '../../../../charts/core/LMChart';
import { ChartFactory } from '../../../../charts/types/ChartFactory';
import type { GridCell } from '../../../../charts/types/shared/ValueChart';
import type { BoundField, DataBlock, WidgetRecord } from '../../../../contracts/widget';
import { isRecord, mergeRecords, type PlainRecord, recordOf, recordsIn } from '../../../../kernel/records';
import { h } from '../../../../widgets/base/h';
import { readPeriod, WidgetTimer } from '../../WidgetTimer';
import { dashboardOf } from '../../widget';
import { type CellContent, Cells } from './cells';
import { boxStyleOf, type CellSettings, type GridSettings, gridStyleOf, type Paging, pagingOf } from './gridStyle';
import { PageBar } from './pages';
import { placeInCell } from './place';
import { drawnGrid, gridContainerDefaults, gridContainerSchema } from './schema';

interface Settings {
  grid: GridSettings;
  cells: CellSettings;
  gridStyle: PlainRecord;
  paddingStyle: PlainRecord;
}

/** A widget that can stand for one row of the grid. */
type CellWidget = LMChart & { _gridContainerRender?(cell: GridCell): void };

/** How far a grid without pages scrolls in a step, in pixels. */
const SCROLL_STEP = 50;

/** Repeats one small widget, or several that its author has placed, for each value of a dimension. */
export class GridContainer extends LMChart {
  readonly #grid = h('div', 'gridContainer');
  readonly #pages = new PageBar((page) => this.#turnTo(page));
  readonly #wrapper = h('div', 'grid_wrapper').children(this.#grid, this.#pages.el);
  readonly #timer = new WidgetTimer();
  readonly #cells = new Cells({
    grid: this.#grid.el,
    create: (cell) => this.#createChildren(cell),
    fill: (widget, content) => this.#fill(widget, content),
    hasNames: () => !this.#isAlone || !this.#hasFrame,
    themed: (draw) => this._withThemeTokenContext(draw),
  });
  #groups: CellContent[] = [];
  /** What the grid draws: the value of the dimension and those of its measures. */
  #rows: unknown[][] = [];
  #paging: Paging = { isPaged: false, pageSize: 0 };
  #page = 1;
  /** The page that the carousel showed last, whatever users have turned to since. */
  #turned = 1;
  /** The records of the widgets in the cells, as text. */
  #shownChildren = '';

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
      drawn: drawnGrid,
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

  /** Whether a single widget fills each cell. Its title may name the group; those that were placed show parts of it. */
  get #isAlone(): boolean {
    return isRecord(recordOf(this.option.config).child);
  }

  /** The widgets that are repeated: one that fills its cell, or those that have a place in it. */
  get #children(): WidgetRecord[] {
    const { child, childs } = recordOf(this.option.config);
    return isRecord(child) ? [child] : recordsIn(childs);
  }

  /** Whether the widgets in the cells have a frame and a title of their own. */
  get #hasFrame(): boolean {
    return this.#children.some(({ container }) => Object.keys(container ?? {}).length > 0);
  }

  get #pageCount(): number {
    // Without a single group a page holds none, and there is one page all the same.
    return Math.max(1, Math.ceil(this.#groups.length / (this.#paging.pageSize || 1)));
  }

  /** Each value of the dimension; or each row of the dataset, where the author wants that. */
  #readGroups(): CellContent[] {
    const { dataHandler } = this;
    const [dimension] = dataHandler.renderIndexs;
    this.#rows = [];
    if (!dimension) return [];
    const { switchMj = 1 } = dimension as BoundField & { switchMj?: unknown };
    const hasEachRow = Number(switchMj) !== 1;
    const fields = [dimension, ...dataHandler.bindMeasures];
    const columns = fields.map((field) =>
      hasEachRow ? dataHandler.filteredValues(field) : dataHandler.getDataByColumn(field.uuid),
    );
    this.#rows = columns[0]!.map((_value, row) => columns.map((column) => column[row]));
    const groups = hasEachRow ? this.#rows.map((_row, place) => [place]) : samePlaces(columns[0]!);
    let behind: { source: DataBlock; places: number[][] } | undefined;
    const rowsOf = (group: readonly number[]): DataBlock => {
      behind ??= { source: dataHandler.drawnRows, places: hasEachRow ? groups : dataHandler.rowsBehind };
      const { source, places } = behind;
      return { ...source, data: group.flatMap((row) => (places[row] ?? []).map((place) => source.data[place]!)) };
    };
    return groups.map((group) => ({
      name: String(dataHandler.formatValue(dimension, this.#rows[group[0]!]![0]) ?? ''),
      realIndex: group[0]!,
      rows: () => rowsOf(group),
    }));
  }

  /** A widget with fields of its own draws them for its group. Any other one shows a measure of the grid. */
  #fill(widget: CellWidget, { realIndex, rows }: CellContent): void {
    const hasFields = widget.dimensions.length + widget.measures.length > 0;
    if (widget._gridContainerRender && (this.#isAlone || !hasFields)) {
      const columns = this.dataHandler.bindMeasures;
      const colIndexs = [shownMeasure(widget, columns)];
      widget._gridContainerRender({ childData: { data: this.#rows, columns }, realIndex, colIndexs });
    } else if (hasFields) {
      widget.setFormulaColumns(this.$formulaColumns ?? {});
      widget.setMaskedColumns(this.maskedColumns);
      // A single value is that of the whole group.
      void widget.update(widget._gridContainerRender ? { dimensions: [] } : null, rows());
    }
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

  /** Other widgets in the cells take the place of all that are there. */
  #renewChildren(): void {
    const children = JSON.stringify([this.#children, recordOf(this.option.config).layout]);
    if (children !== this.#shownChildren) this.#cells.clear();
    this.#shownChildren = children;
  }

  #createChildren(cell: HTMLElement): LMChart[] {
    const { themeRuntime, staticPath, $parent: parent } = this;
    const factory = dashboardOf(this)?.chartFactory ?? new ChartFactory([], themeRuntime);
    const boxes = recordOf(recordOf(this.option.config).layout);
    return this.#children.flatMap((child) => {
      const element = h('div', 'cell_widget');
      h(cell).child(
        h('div', 'cell_place')
          .css(placeInCell(boxes[String(child.id)]))
          .child(element),
      );
      const record = { ...child, id: undefined, data: undefined, showRealData: true, staticPath, parent };
      // Without a frame of its own it stands on the ground of its cell.
      if (!this.#hasFrame) record.displayMode = 'bare';
      return factory.createChart(String(child.type), element.el, record) ?? [];
    });
  }
}

/** The one that the widget names, else the first. */
function shownMeasure({ measures: [own] }: LMChart, measures: readonly BoundField[]): number {
  const name = own?.field ?? own?.name;
  return Math.max(
    0,
    measures.findIndex((measure) => [measure.field, measure.name].includes(name)),
  );
}

/** For each value the places where it stands, in the order in which the values first come. */
function samePlaces(values: readonly unknown[]): number[][] {
  const places = new Map<unknown, number[]>();
  for (const [place, value] of values.entries()) {
    const known = places.get(value);
    if (known) known.push(place);
    else places.set(value, [place]);
  }
  return [...places.values()];
}
