/*
 * Fills in what PanelChart leaves open for lines: the mark and the axes, and accepts one more form
 * of the data limit.
 */
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { PanelChart } from '../shared/PanelChart';
import { partitionOption, partitionSchema } from '../shared/panelOption';
import { buildPartitionAxes } from '../shared/panels';

/** Lines in panels, one above the other. */
export class PartitionLine extends PanelChart {
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      dimensionRoles: ['partition'],
      defaultOption: partitionOption(),
      jsonConfig: partitionSchema,
    });
  }

  protected override get mark(): SeriesOption {
    return { type: 'line' };
  }

  /**
   * The builder returns lists of axes, of which the first of each is taken. The categories are
   * copied, so that a change to the axis data cannot reach the caller's list.
   */
  protected override axesOf(_: number, categories: readonly unknown[]): Record<'xAxis' | 'yAxis', AxisOption> {
    const { xAxis, yAxis } = buildPartitionAxes({ showXAxisLabel: 'all' });
    return { xAxis: { ...xAxis[0], data: [...categories] }, yAxis: yAxis[0]! };
  }

  /** The limit may also be a bare number. */
  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    // A limit of 5 becomes a truncation with num 5, marked as coming from the settings. A limit in
    // another form causes no call here.
    const dataLimit: unknown = this.extensions.dataLimit;
    if (typeof dataLimit === 'number') this.OUT_EXEC_TRUNCATION({ use: true, num: dataLimit, isOfSettings: true });
  }
}
