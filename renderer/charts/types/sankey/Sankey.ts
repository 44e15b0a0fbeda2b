import { isRecord, listOf, recordOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import type { Mark } from '../../core/base/mark';
import { lengthOf } from '../../core/options/categoryLabels';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { paletteOf } from '../../core/options/nameColours';
import { themeManager } from '../../core/theme/ThemeManager';
import { crowdedAmong } from '../shared/largest';
import { MarkChart } from '../shared/MarkChart';
import { type Flow, type FlowNode, flowsOf, withRows } from './flows';
import { applySankeyExtensions, sankeyOption } from './option';
import { sankeySchema } from './schema';

/** The part of the widget that is kept free at its right edge. */
const FREE = 0.1;

/** Of the drawing, what the gaps between its nodes take at most. */
const MOST_GAPS = 0.75;

/** Between a node and its name. */
const GAP = 8;

const isFlow = (data: unknown): data is Flow => isRecord(data) && 'source' in data;

/** What flows between the members of two dimensions. */
export class Sankey extends MarkChart {
  definition(): void {
    Object.assign(this.definitions, {
      dataType: 1,
      defaultOption: sankeyOption(themeManager.tokens),
      jsonConfig: sankeySchema,
      labelPlace: 'none',
      categoryAxis: 'none',
      encoding: { labelPosition: LABEL_POSITIONS.beside },
    });
  }

  protected override get crowded(): string[] {
    return crowdedAmong(this, this.dataHandler.renderIndexs);
  }

  /** A flow is a row; a node takes part in many. */
  override rowOf({ data }: Mark): number | undefined {
    return isFlow(data) ? data.dataIndex : undefined;
  }

  protected fill(series: SeriesOption): void {
    applySankeyExtensions(series, this.chartConfig);
    const { data: nodes, links } = flowsOf(this.rows);
    const data = withRows(nodes, links);
    Object.assign(series, { data, links });
    this.#fitGaps(series, links);
    series.label!.formatter = ({ data }: PointEvent) => this.#nameOf(data as FlowNode);
    if (series.label!.position === 'right' && series.orient !== 'vertical') this.#keepInside(series, data, links);
  }

  /** Gaps between very many nodes would leave no room for these, and push them out of the drawing. */
  #fitGaps(series: SeriesOption, flows: readonly Flow[]): void {
    const { width, height } = this.room;
    const most = Math.max(...[0, 1].map((end) => new Set(flows.map(({ ends }) => ends[end])).size));
    const room = series.orient === 'vertical' ? width : height;
    const gap = (MOST_GAPS * room) / most;
    if (gap < Number(series.nodeGap)) Object.assign(series, { nodeGap: gap, labelLayout: { hideOverlap: true } });
  }

  /** Names that the right edge would cut off stand over their flows. */
  #keepInside({ label }: SeriesOption, nodes: readonly FlowNode[], flows: readonly Flow[]): void {
    const sources = new Set(flows.map(({ source }) => source));
    const last = nodes.filter(({ id, name }) => !sources.has(id ?? name));
    const size = Number.parseFloat(String(label!.fontSize)) || themeManager.tokens.chartTextSize;
    const most = (this.room.width * FREE - GAP) / size;
    if (last.some((node) => lengthOf(this.#nameOf(node)) > most)) {
      for (const node of last) node.label = { position: 'left' };
    }
  }

  /** The library would mix colours for nodes, by their size. */
  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    const [series] = listOf<SeriesOption>(this.chartOptions.series);
    const nodes = (series?.data ?? []) as FlowNode[];
    const names = [...new Set(nodes.map(({ name }) => name))];
    const palette = paletteOf(this);
    const colours = new Map(names.map((name, position) => [name, palette[position % palette.length]]));
    if (!series) return;
    series.data = nodes.map((node) => ({
      ...node,
      itemStyle: { color: colours.get(node.name), ...recordOf(node.itemStyle) },
    }));
  }

  /** A name in the format of its dimension. */
  #nameOf({ name, col }: Pick<FlowNode, 'name' | 'col'>): string {
    const dimension = this.dataHandler.renderIndexs.slice(-2)[col];
    return String((dimension && this.dataHandler.formatValue(dimension, name)) ?? name);
  }

  protected describe({ data, value }: PointEvent): string {
    if (!isFlow(data)) return escapeHtml(`${this.#nameOf(data as FlowNode)} ${this.shownValue(value)}`);
    const [target, source] = data.ends;
    const ends = [this.#nameOf({ name: source, col: 1 }), this.#nameOf({ name: target, col: 0 })];
    return escapeHtml(`${ends.join('--')} ${this.shownValue(data.value)}`);
  }
}
