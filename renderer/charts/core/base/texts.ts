import type { CalculationCode } from '../../../contracts/widget';
import { type AggregationName, cellAggType } from '../../../kernel/aggregation';
import type zh from '../../../locales/zh/chartshow.json';
import type { BoundField } from '../../contracts';
import { chartshow } from './chartshow';

const LANGUAGES = ['zh', 'en'];

const textsOf = (key: keyof typeof zh): string[] => LANGUAGES.map((lng) => chartshow.t(key, { lng }));

/** Whether a saved text is the one of this key. Records keep texts in the language in which they were written. */
export const isTextOfKey = (text: unknown, key: keyof typeof zh): boolean => textsOf(key).some((own) => own === text);

/** The same for a text that also holds other words. */
export const holdsTextOfKey = (text: string, key: keyof typeof zh): boolean =>
  textsOf(key).some((own) => text.includes(own));

/** The keys of the aggregations' names. */
export const AGGREGATION_KEYS: Readonly<Record<AggregationName, keyof typeof zh>> = {
  sum: 'qiuhe',
  count: 'jishu',
  min: 'zuixiaozhi',
  max: 'zuidazhi',
  mean: 'pingjunzhi',
  dcount: 'quzhongjishu',
  head: 'shouxingzhi',
  tail: 'moxingzhi',
  sumEmpty: 'qiuhebaoliukong',
  meanEmpty: 'pingjunzhibaoliukong',
  weightMean: 'jiaquanpingjun',
};

/** The names of the aggregations as templates write them: a name's position plus one is its code. @public */
export const _staticAggList = (): string[] =>
  Object.values(cellAggType.AggDict).map((name) => chartshow.t(AGGREGATION_KEYS[name]));

/** The code of an aggregation by its name in any language; 0 when there is none of that name. */
export function aggregationOfLabel(label: string): number {
  const name = Object.values(cellAggType.AggDict).find((one) => isTextOfKey(label, AGGREGATION_KEYS[one]));
  return name ? cellAggType.NameToNum[name] : 0;
}

export function getAggLabel(aggregate: unknown): string {
  const name = cellAggType.resolveAggName(aggregate);
  return name ? chartshow.t(AGGREGATION_KEYS[name]) : '';
}

/** What a calculation makes of a measure, by `calculateType`; of a comparison of periods, by what that shows. */
const CALCULATION_KEYS: Readonly<Record<Exclude<CalculationCode, 2>, keyof typeof zh>> = {
  ...{ 3: 'paiming', 4: 'zhanbi', 5: 'leiji', 6: 'suoyouzhi' },
};
const COMPARISON_KEYS: Readonly<Record<number, keyof typeof zh>> = {
  1: 'duibizhi',
  2: 'zengzhangzhi',
  3: 'zengzhanglv',
};

/** What a measure says of its field: the calculation that it carries, else its aggregation. */
export function getMeasureLabel({
  aggregate,
  advancedCalculation,
}: Pick<BoundField, 'aggregate' | 'advancedCalculation'>) {
  const { calculateType = 0, detailConfig = {} } = advancedCalculation ?? {};
  const comparison = calculateType === 2 && (COMPARISON_KEYS[detailConfig.calcOrder ?? 1] ?? 'tongbihuanbi');
  const key = comparison || CALCULATION_KEYS[calculateType as keyof typeof CALCULATION_KEYS];
  return key ? chartshow.t(key) : getAggLabel(aggregate);
}

/** The name under which a field is shown. */
export const getColumnName = ({ format, name }: Pick<BoundField, 'name' | 'format'>): string => format?.newName || name;
