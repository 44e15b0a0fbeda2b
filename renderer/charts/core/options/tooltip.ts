import { cleanTooltip } from '../../../kernel/html/cleanTooltip';
import { listOf } from '../../../kernel/records';
import type { ChartOption, PointEvent, SeriesOption } from '../../../platform/drawing';
import { TOOLTIP_CLASS } from '../../../platform/safeOption';
import type { ChartConfig } from '../../contracts';
import { chartshow } from '../base/chartshow';
import { setAdHocFieldFormatters } from './adHocFormatters';
import { createTooltip, describePoint } from './defaultTooltip';
import { measureOfSeries } from './series';
import type { OptionTarget } from './target';
import { templateOf, templateValues, tooltipSplice } from './templates';

interface Described {
  chartConfig: ChartConfig;
  chartOptions: ChartOption;
}

/** The tooltip that the author wrote, or the one of the chart's type. */
export function setCustomTooltip({ that }: { that: OptionTarget }): void {
  customTooltip(that, 'formatterContent', that);
  setAdHocFieldFormatters(that);
}

/** Sets what the tooltip shows, from the text that stands under the key among the tooltip's settings. */
export function customTooltip({ chartConfig, chartOptions }: Described, key: string, widget: OptionTarget): void {
  const { dataHandler, dataConfig, extensions } = widget;
  const setting = chartConfig.tooltip?.[key];
  if (!setting && !extensions.adHocRuntime) {
    formatSeriesValues(widget);
    return;
  }
  const template = templateOf(setting);
  if (!template) {
    createTooltip(dataHandler, dataConfig, chartOptions, widget);
    return;
  }
  const txt = cleanTooltip(template);
  const data = templateValues(txt, dataHandler);
  const missing = chartshow.t('wushuju');
  const formatter = (hovered: PointEvent | PointEvent[]) => {
    const points = listOf(hovered);
    // A series may have no mark there.
    const point = points.find((one) => widget.rowOf(one) !== undefined) ?? points[0];
    if (data.size === 0 || !point) return txt;
    const dataIndex = widget.rowOf(point);
    return dataIndex === undefined
      ? describePoint(point)
      : tooltipSplice({ txt, data, dataIndex, dataHandler, missing });
  };
  chartOptions.tooltip = { className: TOOLTIP_CLASS, ...chartOptions.tooltip, formatter };
}

/** The library's own tooltip shows the values by the formats of their measures, where a series shows one. */
function formatSeriesValues(target: OptionTarget): void {
  const { chartOptions, dataHandler } = target;
  if (chartOptions.tooltip?.formatter) return;
  listOf<SeriesOption>(chartOptions.series).forEach((series, position) => {
    const measure = measureOfSeries(target, position);
    if (!measure?.format) return;
    const valueFormatter = (value: unknown) => String(dataHandler.formatValue(measure, value) ?? '-');
    series.tooltip = { valueFormatter, ...(series.tooltip as object | undefined) };
  });
}

/** What a series takes of a tooltip, in pixels. */
const ROW = 22;

/** Of more series than fit, the others are reached with the pointer in the tooltip and the wheel. */
export function openLongTooltip(target: OptionTarget): void {
  const { series, tooltip } = target.chartOptions;
  if (tooltip?.trigger !== 'axis') return;
  const isLong = listOf<SeriesOption>(series).length * ROW > target.size.height;
  if (isLong) target.chartOptions.tooltip = { enterable: true, ...tooltip };
}
