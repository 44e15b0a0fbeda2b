import { listOf } from '../../../kernel/records';
import type { AxisOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import { LibraryChart } from '../../core/LibraryChart';
import { setChartColor, setColor } from '../../core/options/colours';
import { setCustomLabel } from '../../core/options/labels';
import { mergeChartOption } from '../../core/options/merge';
import { createSeriesData } from '../../core/options/series';
import { processExtensions } from '../../core/options/seriesExtensions';
import { setCustomTooltip } from '../../core/options/tooltip';
import { setTruncationData, type Truncation } from '../../core/options/zoom';
import { themeManager } from '../../core/theme/ThemeManager';
import { defaultOption, standardOption, stepOption } from './option';
import { barSchema } from './schema';

/** Vertical bars, in three modes: one category and any measures, one measure coloured by value, or steps. */
export class Bar extends LibraryChart {
  declare _mode?: 'standard' | 'step';

  definition(): void {
    const { tokens } = themeManager;
    Object.assign(this.definitions, {
      type: 'Bar',
      supportWarn: true,
      indexCount: 1,
      columnCount: this._mode === 'standard' ? 1 : [1, -1],
      columnName: chartshow.t('duliang'),
      dataType: 1,
      jsonConfig: barSchema(),
      defaultOption:
        this._mode === 'standard'
          ? standardOption(tokens)
          : this._mode === 'step'
            ? stepOption(tokens)
            : defaultOption(),
    });
  }

  _transOption(chartConfig: ChartConfig): void {
    mergeChartOption([], chartConfig, this.chartOptions);
    processExtensions(chartConfig, this.chartOptions);
    const { dataLimit } = this.extensions;
    if (dataLimit) this.OUT_EXEC_TRUNCATION({ use: dataLimit.show, num: dataLimit.dataTruncationLength });
  }

  _transData(): void {
    const { dataHandler, chartOptions } = this;
    const dimension = dataHandler.renderIndexs.at(-1);
    if (!dimension) return;
    setTruncationData({
      that: this,
      fn: (filter) => {
        const [axis] = listOf<AxisOption>(chartOptions.xAxis);
        if (axis) axis.data = filter(dataHandler.getFormatDataByColumn(dimension.uuid));
        createSeriesData(this.dataConfig, chartOptions, dataHandler, null, filter);
      },
    });
    setChartColor({ that: this });
    setCustomTooltip({ that: this });
    setCustomLabel({ that: this });
    setColor({ that: this });
  }

  override OUT_EXEC_TRUNCATION({ use, num }: Truncation): void {
    this.TRUNCATION_PARMAS = { use, num };
  }
}
