import type { BoundField } from '../../contracts';
import type { TextKey } from '../definition/Block';
import type { ChartDefinition, FieldCount } from '../definition/ChartDefinition';
import { chartshow } from './chartshow';

type Bounds = readonly [min: number, max: number];

interface Described {
  definitions: ChartDefinition;
  /** What it has so far. */
  dataHandler?: { readonly bindDimensions: readonly unknown[]; readonly bindMeasures: readonly unknown[] };
}

function boundsOf(count: FieldCount): Bounds {
  const [min, max] = typeof count === 'number' ? [count, count] : count;
  return [min, max === -1 ? Number.POSITIVE_INFINITY : max];
}

/** How many dimensions and measures a type takes. */
export const getUseCountColumns = ({ definitions }: Described) => ({
  useIndexsCount: boundsOf(definitions.indexCount),
  useColumnsCount: boundsOf(definitions.columnCount),
});

const NUMERALS = ['零', '一', '两', '三', '四', '五', '六', '七', '八', '九', '十'];

/** A count as people say it. */
function numTostr(count: number): string {
  if (count === Number.POSITIVE_INFINITY) return chartshow.t('renyi');
  return (chartshow.getLang() === 'zh' && NUMERALS[count]) || String(count);
}

/** Adds to the text how many fields of one kind a type needs. */
export function getTip1(
  text: string,
  [min, max]: Bounds,
  name: string,
  lead: string,
  join: string,
  measures?: Bounds,
): string {
  if (max === 0) return text;
  const isUnbounded = max === Number.POSITIVE_INFINITY;
  const part = (key: TextKey, number: number | string) =>
    text + chartshow.t(key, { number, min, name, lead, join: measures?.[1] === 0 ? '' : join });
  if (min === max) return part('shuliangqiahao', numTostr(max));
  if (min > 0) return isUnbounded ? part('shuliangzuishao', min) : part('shuliangfanwei', numTostr(max));
  return isUnbounded ? part('shuliangrenyi', numTostr(max)) : part('shuliangzuiduo', max);
}

/** Adds what a type needs of both kinds. */
export function getTip({ definitions }: Described, text: string, end: string, indexs: Bounds, columns: Bounds): string {
  const [lead, join] = [chartshow.t('xuyao'), chartshow.t('he')];
  const withDimensions = getTip1(text, indexs, definitions.indexName, lead, join, columns);
  return getTip1(withDimensions, columns, definitions.columnName, '', '') + end;
}

/** What to do when a widget has too few or too many fields, in two lines. */
export function columnsDescription(widget: Described): string[] {
  const { t } = chartshow;
  const { indexName, columnName } = widget.definitions;
  const { useIndexsCount, useColumnsCount } = getUseCountColumns(widget);
  const { bindDimensions = [], bindMeasures = [] } = widget.dataHandler ?? {};
  const hasSpare = bindDimensions.length > useIndexsCount[1] || bindMeasures.length > useColumnsCount[1];
  const names = [useIndexsCount[1] > 0 && indexName + t('dunhao'), useColumnsCount[1] > 0 && columnName];
  return [
    hasSpare
      ? t('ziduanguoduo')
      : t('tuoruziduandao') + names.filter(Boolean).join('') + t('quyujiangzidongshengchengtubiao'),
    getTip(widget, t('kongjianshiyongtishi'), t('tishijieshu'), useIndexsCount, useColumnsCount),
  ];
}

/** The field of that name among those bound, drill levels included; a field counts before a level. */
export function isFormatColumns(fields: readonly BoundField[], name: string): BoundField | null {
  const level = fields.findLast(({ drill }) => drill?.some((field) => field.name === name));
  return fields.find((field) => field.name === name) ?? level?.drill?.find((field) => field.name === name) ?? null;
}
