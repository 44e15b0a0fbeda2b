import { FieldType } from '../../../contracts/widget';
import { entriesOf } from '../../../kernel/records';
import type { DataBinding } from '../../contracts';
import { chartshow } from '../base/chartshow';
import type { TextKey } from './Block';

interface SampleCategories {
  dimension: TextKey;
  members: readonly TextKey[];
}

/** What a new chart shows, by the keys of the names: figures of half a year, or of other categories. */
export function sampleOf(
  measures: Partial<Record<TextKey, readonly number[]>>,
  categories?: SampleCategories,
): DataBinding {
  const month = new Intl.DateTimeFormat(chartshow.getLang(), { month: 'short' });
  const fields = entriesOf(measures).map(([key, values = []]) => ({ name: chartshow.t(key), values }));
  const dimension = chartshow.t(categories?.dimension ?? 'yuefen');
  const rows = Math.max(0, ...fields.map(({ values }) => values.length));
  const nameOf = (position: number) =>
    categories ? chartshow.t(categories.members[position]!) : month.format(new Date(2026, position));
  return {
    indexs: [{ name: dimension, uuid: 'category', type: FieldType.text }],
    columns: fields.map(({ name }) => ({ name, uuid: name, type: FieldType.number, aggregate: 1 })),
    data: Array.from({ length: rows }, (_, position) => ({
      [dimension]: nameOf(position),
      ...Object.fromEntries(fields.map(({ name, values }) => [name, values[position]])),
    })),
  };
}

export const SALES: readonly number[] = [820, 932, 901, 1134, 1290, 1330];
export const COSTS: readonly number[] = [520, 632, 601, 734, 790, 830];

/** Names that are longer than months, for bars that lie. */
export function productSample(measures = 2): DataBinding {
  const { columns = [], ...sample } = sampleOf(
    { xiaoshoue: [1330, 1134, 820], chengben: [790, 734, 520] },
    { dimension: 'chanpin', members: ['bangongyongpin', 'bangongjiaju', 'dianzishebei'] },
  );
  return { ...sample, columns: columns.slice(0, measures) };
}

/** The same with a second dimension: one figure for each month and region. */
export function groupSampleOf(): DataBinding {
  const { indexs = [], columns, data } = sampleOf({ xiaoshoue: SALES });
  const region = chartshow.t('diqu');
  const regions = [chartshow.t('zhanshiyi'), chartshow.t('zhanshier'), chartshow.t('zhanshisan')];
  const [measure] = columns!;
  const rows = (data as Record<string, unknown>[]).flatMap((row) =>
    regions.map((name, place) => ({
      ...row,
      [region]: name,
      [measure!.name]: Math.round(Number(row[measure!.name]) / (1 + place / 2)),
    })),
  );
  return { indexs: [...indexs, { name: region, uuid: 'region', type: FieldType.text }], columns, data: rows };
}

/** What types without a dimension show: the first value of each measure. The others are there to be measured against. */
export function valueSampleOf(measures: Partial<Record<TextKey, readonly number[]>>): DataBinding {
  const { columns, data } = sampleOf(measures);
  return { indexs: [], columns, data };
}
