import { migrateLabelConfig } from '../../charts/types/label/migrateLabelConfig';
import type { DashboardConfig, LayoutItem } from '../../contracts/dashboard';
import type { ChartOptionV2 } from '../../contracts/widget';
import { recordOf } from '../../kernel/records';
import { groupsOf, insetOf, PHONE, phoneHeight, withGroups } from '../adhoc/dashboards/phone';
import { FILTER_TYPES } from '../adhoc/filters/types';
import { chartsById, containerOf, isFlow, layersOf } from '../canvas/edits/layers';
import { type Area, boxOf } from '../canvas/edits/place';
import { hiddenWidgets } from '../layers/layerTree';

/*
 * An ordinary dashboard, which has no page of its own for phones, as these show it: in one column, in the order in which
 * people read the page.
 */

const COLUMN = PHONE.width - 2 * PHONE.margin;
/** Reports of type 1 are screens on walls, and those of type 2 are made for phones. */
const DASHBOARD = 3;
/** A wider page is made for a desk. */
const WIDEST_PHONE = 480;

/** What is lower on the page is a line, which keeps its height. */
const LOW = 180;
const LEAST_LINE = 72;
/** Title and legend take a third of it. */
const LEAST_CHART = 240;
const HIGHEST_LIST = 420;
const BUTTON = 48;
const LEAST_COLUMN = 72;
/** Of its page, for a widget that shares its line with another one. */
const NARROW = 0.16;

const TABLES = ['BaseTable', 'GroupTable', 'Crosstabs'];
/** What they show stands below each other, and needs as much height as on a wide page. */
const LISTS = [
  ...TABLES,
  ...['GanttTable', 'YBar', 'ClusteredYBar', 'YStackLineBar', 'Bidirectional', 'ComparisonBar', 'textProgressBar'],
  ...['VerticalEvent', 'Richtext'],
];
/** One figure each, which needs no more height than this. */
const FIGURES = ['IndicatorCard', 'textValData', 'FlipNumber'];
const HIGHEST_FIGURE = 132;
const BUTTONS = ['SearchButton', 'ResetButton'];

/** Widgets that stay together, and the room that they take on the page. */
interface Unit extends Area {
  ids: readonly string[];
}

/** The same dashboard for phones, or itself where it is no such dashboard, or a picture as a whole. */
export function phonePage<Config extends DashboardConfig>(config: Config, reportType: unknown): Config {
  const isWide = (Number(config.canvas.width) || 1920) > WIDEST_PHONE;
  if (!isWide || Number(reportType) !== DASHBOARD || config.charts.length === 0) return config;
  const column = new Column(config);
  return column.isPicture ? config : { ...config, ...column.page() };
}

class Column {
  readonly #before: DashboardConfig['layout']['items'];
  readonly #charts: ReadonlyMap<string, ChartOptionV2>;
  readonly #groups: string[][];
  /** The widgets that can be seen, by the container and its tab in which they stand. */
  readonly #contents = new Map<string, Map<string, string[]>>();
  readonly #items: Record<string, LayoutItem>;
  readonly #gap: number;

  constructor(private readonly config: DashboardConfig) {
    this.#before = config.layout.items;
    this.#items = { ...this.#before };
    this.#charts = chartsById(config);
    this.#groups = groupsOf(config);
    const themeGap = Number.parseFloat(String(config.visualTheme?.overrides?.dashboard?.gap));
    this.#gap = Math.max(PHONE.gap, themeGap || 0);
    const hidden = hiddenWidgets(layersOf(config));
    for (const id of this.#charts.keys()) {
      if (hidden.has(id)) continue;
      const container = containerOf(id, this.#before, this.#charts) ?? '';
      const slot = container && String(this.#before[id]?.slotId ?? '');
      const slots = this.#contents.get(container) ?? new Map<string, string[]>();
      this.#contents.set(container, slots.set(slot, [...(slots.get(slot) ?? []), id]));
    }
  }

  /** Whether widgets lie on each other, as texts on a picture do. */
  get isPicture(): boolean {
    return [...this.#contents].some(
      ([container, slots]) =>
        !isFlow(this.#charts.get(container)?.type) &&
        [...slots.values()].some((ids) => hasStacks(ids.map((id) => boxOf(this.#before[id])))),
    );
  }

  page(): Pick<DashboardConfig, 'canvas' | 'charts' | 'layout'> {
    const { canvas, charts, layout } = this.config;
    const end = this.#stack('', this.#contents.get('')?.get('') ?? [], PHONE.margin, COLUMN);
    const { padding: _, ...style } = canvas.style ?? {};
    return {
      canvas: { ...canvas, style, width: PHONE.width, height: end + PHONE.margin },
      charts: charts.map(readable),
      layout: { ...layout, items: this.#items },
    };
  }

  /** Writes widgets below each other. Answers where the last one ends. */
  #stack(container: string, ids: readonly string[], margin: number, width: number): number {
    let top = margin;
    for (const line of this.#linesOf(container, ids)) {
      const own = (width - (line.length - 1) * this.#gap) / line.length;
      const height = Math.max(...line.map((id) => this.#heightOf(id, own)));
      for (const [place, id] of line.entries()) {
        const { rotate: _, transformOrigin: _origin, ...item } = this.#before[id] ?? {};
        this.#items[id] = { ...item, x: margin + place * (own + this.#gap), y: top, width: own, height };
      }
      top += height + this.#gap;
    }
    return Math.max(0, top - this.#gap);
  }

  /** The lines of the column, each with one widget or two small ones. */
  #linesOf(container: string, ids: readonly string[]): string[][] {
    const rows = isFlow(this.#charts.get(container)?.type)
      ? [ids.toSorted((one, other) => this.#orderOf(one) - this.#orderOf(other))]
      : rowsOf(withGroups(ids, this.#groups).map((unit) => this.#unitOf(unit))).flatMap((row) => this.#read(row));
    return rows.flatMap((row) => this.#pairs(row));
  }

  /** A row of the page, with the rows of a group in its place. */
  #read(row: readonly Unit[]): string[][] {
    if (row.every(({ ids }) => ids.length === 1)) return [row.flatMap(({ ids }) => ids)];
    return row.flatMap(({ ids }) =>
      rowsOf(ids.map((id) => this.#unitOf([id]))).map((own) => own.flatMap((unit) => unit.ids)),
    );
  }

  #pairs(row: readonly string[]): string[][] {
    const lines: string[][] = [];
    for (const id of row) {
      const last = lines.at(-1);
      if (last?.length === 1 && this.#isHalf(last[0]!) && this.#isHalf(id)) last.push(id);
      else lines.push([id]);
    }
    return lines;
  }

  #orderOf = (id: string): number => Number(this.#before[id]?.order) || 0;

  #unitOf(ids: readonly string[]): Unit {
    const boxes = ids.map((id) => boxOf(this.#before[id]));
    const [x, y] = [Math.min(...boxes.map((box) => box.x)), Math.min(...boxes.map((box) => box.y))];
    const width = Math.max(...boxes.map((box) => box.x + box.width)) - x;
    const height = Math.max(...boxes.map((box) => box.y + box.height)) - y;
    return { ids, x, y, width, height };
  }

  /** Whether it has room enough beside another one. */
  #isHalf(id: string): boolean {
    const { type } = this.#charts.get(id)!;
    const { width, height } = boxOf(this.#before[id]);
    if (type === 'IndicatorCard' || BUTTONS.includes(type)) return true;
    const isLow = height <= LOW && !this.#contents.has(id);
    return isLow && width / (Number(this.config.canvas.width) || 1920) <= NARROW;
  }

  #heightOf(id: string, width: number): number {
    const chart = this.#charts.get(id)!;
    const contents = this.#contents.get(id);
    if (contents) return this.#fill(id, contents, width);
    const { height } = boxOf(this.#before[id]);
    if (BUTTONS.includes(chart.type)) return BUTTON;
    if (chart.type === 'Label') return textHeight(chart, width);
    if (FIGURES.includes(chart.type)) return Math.min(Math.max(LEAST_LINE, height), HIGHEST_FIGURE);
    if (height <= LOW) return Math.max(LEAST_LINE, height);
    if (LISTS.includes(chart.type)) return Math.min(Math.max(LEAST_CHART, height), HIGHEST_LIST);
    const own = phoneHeight(chart, this.#before[id], width);
    return Object.hasOwn(FILTER_TYPES, chart.type) ? own : Math.min(Math.max(LEAST_CHART, own), PHONE.height);
  }

  /** A container is as high as the tab that needs most. What stands alone on another one has all of that room. */
  #fill(id: string, contents: ReadonlyMap<string, readonly string[]>, width: number): number {
    const inset = insetOf(readable(this.#charts.get(id)!));
    const slots = [...contents.values()];
    const height = Math.max(...slots.map((ids) => this.#stack(id, ids, 0, width - inset.width)));
    for (const [only, ...others] of slots) {
      if (others.length === 0 && !this.#contents.has(only!)) this.#items[only!] = { ...this.#items[only!], height };
    }
    return height + inset.height;
  }
}

/** As people read: what begins beside the upper half of the first one of a row stands in that row. */
function rowsOf(units: readonly Unit[]): Unit[][] {
  const rows: Unit[][] = [];
  for (const unit of units.toSorted((one, other) => one.y - other.y)) {
    const first = rows.at(-1)?.[0];
    if (first && unit.y < first.y + first.height / 2) rows.at(-1)!.push(unit);
    else rows.push([unit]);
  }
  return rows.map((row) => row.toSorted((one, other) => one.x - other.x || one.y - other.y));
}

/** Whether one of them lies on another by more than half. */
function hasStacks(boxes: readonly Area[]): boolean {
  const shared = (from: number, size: number, otherFrom: number, otherSize: number) =>
    Math.max(0, Math.min(from + size, otherFrom + otherSize) - Math.max(from, otherFrom));
  return boxes.some((one, place) =>
    boxes.slice(place + 1).some((other) => {
      const area = shared(one.x, one.width, other.x, other.width) * shared(one.y, one.height, other.y, other.height);
      return area > 0.5 * Math.min(one.width * one.height, other.width * other.height);
    }),
  );
}

/** A text gets as many lines as it needs. */
function textHeight({ chartConfig, container }: ChartOptionV2, width: number): number {
  const { content, textStyle } = migrateLabelConfig(recordOf(chartConfig));
  const size = Number.parseFloat(String(recordOf(textStyle).fontSize)) || 14;
  const lines = String(recordOf(content).text ?? '')
    .split('\n')
    // Letters of Latin scripts are half as wide as those of others.
    .map((line) => Math.ceil(((line.length + line.replace(/[\u0020-\u024f]/g, '').length) * size) / 2 / (width - 24)));
  const rows = lines.reduce((sum, count) => sum + Math.max(1, count), 0);
  return Math.ceil(rows * size * 1.5) + 24 + (container?.title?.show ? 36 : 0);
}

/** In a column there is nothing to arrange, and a table of many columns is scrolled. */
const readable = (chart: ChartOptionV2): ChartOptionV2 =>
  isFlow(chart.type) ? { ...chart, type: 'PanelContainer' } : withWideColumns(chart);

/** A table for a phone: what would have to fit many columns into it is scrolled instead. */
export function withWideColumns(chart: ChartOptionV2): ChartOptionV2 {
  if (!TABLES.includes(chart.type)) return chart;
  const basic = { ...recordOf(recordOf(chart.chartConfig).basic), leastWidth: LEAST_COLUMN };
  return { ...chart, chartConfig: { ...chart.chartConfig, basic } };
}
