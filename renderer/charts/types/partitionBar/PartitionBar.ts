/*
 * Fills in what PanelChart leaves open for bars: the mark, the direction and the axes. The
 * direction comes from the settings each time it is asked for, and the axes are built from it, so
 * both follow a changed setting.
 */
import { isRecord } from '../../../kernel/records';
import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { barStyleBlock } from '../../core/definition/blocks/charts';
import { choice } from '../../core/definition/blocks/settings';
import { PanelChart } from '../shared/PanelChart';
import { partitionOption, partitionSchema } from '../shared/panelOption';
import { axisDefaults } from '../shared/panels';

/** Bars in panels: upright ones above each other, level ones beside each other. */
export class PartitionBar extends PanelChart {
  definition(): void {
    Object.assign(this.definitions, {
      supportWarn: true,
      dataType: 1,
      dimensionRoles: ['partition'],
      defaultOption: partitionOption(),
      jsonConfig: partitionBarSchema,
    });
  }

  /**
   * The exact word "horizontal" makes the bars level; a missing block or another value leaves them
   * upright.
   */
  protected override get isLevel(): boolean {
    const { partitionBar } = this.extensions;
    return isRecord(partitionBar) && partitionBar.direction === 'horizontal';
  }

  protected override get mark(): SeriesOption {
    return { type: 'bar' };
  }

  /**
   * The first argument is ignored: the axes depend on the direction and the categories alone.
   */
  protected override axesOf(_: number, categories: readonly unknown[]): Record<'xAxis' | 'yAxis', AxisOption> {
    return axisDefaults(this.isLevel ? 'horizontal' : 'vertical', categories, true);
  }
}

/**
 * A const below the class is in time here, as definition() reads it when it is called and not
 * while the module loads.
 */
const partitionBarSchema = () =>
  partitionSchema([
    barStyleBlock(),
    {
      title: 'fangxiang',
      key: 'partitionBar',
      children: [
        choice('fangxiang', 'direction', [
          { name: 'zongxiang', value: 'vertical' },
          { name: 'hengxiang', value: 'horizontal' },
        ]),
      ],
    },
  ]);
