import { isRecord } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import { escapeHtml } from '../../core/base/html';
import type { Mark } from '../../core/base/mark';
import { LABEL_POSITIONS } from '../../core/options/encodings/labels';
import { themeManager } from '../../core/theme/ThemeManager';
import { MarkChart } from '../shared/MarkChart';
import { type Flow, type FlowNode, flowsOf } from './flows';
import { applySankeyExtensions, sankeyOption } from './option';
import { sankeySchema } from './schema';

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

  /** A flow is a row; a node takes part in many. */
  override rowOf({ data }: Mark): number | undefined {
    return isFlow(data) ? data.dataIndex : undefined;
  }

  protected fill(series: SeriesOption): void {
    applySankeyExtensions(series, this.chartConfig);
    Object.assign(series, flowsOf(this.rows));
    series.label!.formatter = ({ data }: PointEvent) => this.#nameOf(data as FlowNode);
  }

  /** A name in the format of its dimension. */
  #nameOf({ name, col }: Pick<FlowNode, 'name' | 'col'>): string {
    const dimension = this.dataHandler.renderIndexs.slice(-2)[col];
    return String((dimension && this.dataHandler.formatValue(dimension, name)) ?? name);
  }

  protected describe({ data, value }: PointEvent): string {
    if (!isFlow(data)) return escapeHtml(`${this.#nameOf(data as FlowNode)} ${this.shownValue(value)}`);
    const [target, source] = this.rows[data.dataIndex] ?? [];
    const ends = [this.#nameOf({ name: String(source), col: 1 }), this.#nameOf({ name: String(target), col: 0 })];
    return escapeHtml(`${ends.join('--')} ${this.shownValue(data.value)}`);
  }
}
