import { isRecord, listOf } from '../../../kernel/records';
import type { PointEvent } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import type { OptionTarget } from '../../core/options/target';
import type { Slice } from './slices';

const sliceOf = ({ data }: PointEvent): Partial<Slice> => (isRecord(data) ? data : {});

const line = (...parts: unknown[]) => `<span>${parts.map(escapeHtml).join('')}</span>`;

/** What a merged slice says: its dimension, its value, and how many it stands for. */
function describeOther(point: PointEvent, { dataConfig, dataHandler }: OptionTarget): string {
  const { formattedValue, mergedCount: count } = sliceOf(point);
  const dimension = dataHandler.renderIndexs.at(-1);
  const [measure] = dataConfig.columns ?? [];
  return [
    dimension && line(getColumnName(dimension), ':', chartshow.t('qita')),
    measure && (point.marker ?? '') + line(getColumnName(measure), ':', formattedValue),
    line(chartshow.t('yihebingfenleixiang', { count })),
  ]
    .filter(Boolean)
    .join('<br>');
}

/** The tooltip of slices, over the one that the author wrote or that the shared steps made. */
export function setSliceTooltip(target: OptionTarget): void {
  const { chartOptions } = target;
  const own = chartOptions.tooltip?.formatter;
  const formatter = (hovered: PointEvent | PointEvent[]) => {
    const [point] = listOf(hovered);
    if (!point) return '';
    const { isOther, formattedValue } = sliceOf(point);
    if (isOther) return describeOther(point, target);
    if (typeof own === 'function') return own(hovered);
    return `${escapeHtml(point.name)}: ${escapeHtml(formattedValue ?? point.value)}`;
  };
  chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
}
