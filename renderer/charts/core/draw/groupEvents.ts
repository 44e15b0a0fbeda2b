import { listOf } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { LMChart } from '../LMChart';
import type { ClickData } from './clickDialog';

/** Completes the values of a click on a grouped chart, whose points stand for two dimensions. */
export function setGroupEventData(
  data: ClickData,
  widget: LMChart,
  { seriesIndex, dataIndex, name }: PointEvent,
): ClickData {
  const all = listOf<SeriesOption>(widget.chartOptions.series);
  const series = all.filter(({ type }) => type !== 'custom');
  if (series.length === all.length || seriesIndex === undefined) return data;
  // The groups are drawn by the first series, each point by one of the others.
  const member = series[seriesIndex - 1];
  const [outer, inner] = widget.dataHandler.renderIndexs;
  if (member?.xAxisIndex !== dataIndex || !outer || !inner) return data;
  const indexs = [
    { name: outer.name, value: name },
    { name: inner.name, value: member.name },
  ];
  return { ...data, indexs };
}
