import type { DataBinding } from '../../contracts';
import { chartshow } from '../base/chartshow';
import type { TextKey } from './Block';

/** What a new chart shows: half a year of figures, by the keys of their names. */
export function sampleOf(measures: Partial<Record<TextKey, readonly number[]>>): DataBinding {
  const month = new Intl.DateTimeFormat(chartshow.getLang(), { month: 'short' });
  const fields = Object.entries(measures).map(([key, values]) => ({ name: chartshow.t(key), values }));
  const dimension = chartshow.t('yuefen');
  const rows = Math.max(0, ...fields.map(({ values }) => values.length));
  return {
    indexs: [{ name: dimension, uuid: 'month', type: 3 }],
    columns: fields.map(({ name }) => ({ name, uuid: name, type: 2, aggregate: 1 })),
    data: Array.from({ length: rows }, (_, position) => ({
      [dimension]: month.format(new Date(2026, position)),
      ...Object.fromEntries(fields.map(({ name, values }) => [name, values[position]])),
    })),
  };
}

export const SALES: readonly number[] = [820, 932, 901, 1134, 1290, 1330];
export const COSTS: readonly number[] = [520, 632, 601, 734, 790, 830];
