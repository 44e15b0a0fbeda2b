import { listOf, recordOf } from '../../../kernel/records';
import type { PointEvent } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import { escapeHtml } from '../../core/base/html';
import { getColumnName } from '../../core/base/texts';
import type { OptionTarget } from '../../core/options/target';
import type { Slice } from './slices';

const sliceOf = ({ data }: PointEvent): Partial<Slice> => recordOf(data);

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

/** Says what is under the pointer; a merged slice has no row that could tell. */
export function describeSlice(point: PointEvent, target: OptionTarget): string {
  const { isOther, formattedValue } = sliceOf(point);
  if (isOther) return describeOther(point, target);
  return `${escapeHtml(point.name)}: ${escapeHtml(formattedValue ?? point.value)}`;
}

/** The same with a line for each part, as it stands beside a solid. */
export function describeSolid(point: PointEvent): string {
  const { isOther, formattedValue, mergedCount: count } = sliceOf(point);
  const value = (point.marker ?? '') + escapeHtml(formattedValue ?? point.value);
  const merged = isOther && line(chartshow.t('yihebingfenleixiang', { count }));
  return [escapeHtml(point.name), value, merged].filter(Boolean).join('<br/>');
}

/** The tooltip of slices, below the one that the author wrote or that the shared steps made. */
export function setSliceTooltip(target: OptionTarget, describe = describeSlice): void {
  const { chartOptions } = target;
  const own = chartOptions.tooltip?.formatter;
  const formatter = (hovered: PointEvent | PointEvent[]) => {
    const [point] = listOf(hovered);
    if (!point) return '';
    return typeof own === 'function' && !sliceOf(point).isOther ? own(hovered) : describe(point, target);
  };
  chartOptions.tooltip = { ...chartOptions.tooltip, formatter };
}
