import type { ReferenceLine } from '../../../contracts/widget';
import { isGiven, type PlainRecord } from '../../../kernel/records';

/** A line at a value that shall not be passed. It stays in view, wherever the data lie. */
export function buildScatterWarningReferenceLine(
  { enabled, value, color, label, lineStyle }: PlainRecord,
  axis: 'xAxis' | 'yAxis',
): ReferenceLine | undefined {
  const fixedValue = Number(value);
  if (!enabled || !isGiven(value) || !Number.isFinite(fixedValue)) return undefined;
  return {
    Axis: axis,
    color: String(color || '#f5222d'),
    title: String(label ?? '').trim() || `${axis === 'xAxis' ? 'X' : 'Y'}轴警戒线`,
    columns: '',
    lineStyle: String(lineStyle || 'dashed'),
    linewidth: 1,
    valueType: '固定值',
    xPosition: 'middle',
    yPosition: 'end',
    fixedValue,
    calculation: 'max',
    contentShow: '全显示',
  };
}
