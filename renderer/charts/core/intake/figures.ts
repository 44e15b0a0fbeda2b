import { FieldType } from '../../../contracts/widget';
import { isRecord, listOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import type { ChartConfig, DataBinding } from '../../contracts';
import { getUseCountColumns } from '../base/fieldCounts';
import type { ChartDefinition } from '../definition/ChartDefinition';
import { axesAt } from '../options/axes';

const figureOf = (point: unknown): unknown => (isRecord(point) ? point.value : point);
const nameAt = (point: unknown): unknown => (isRecord(point) ? point.name : undefined);

/** Whether each point is one number, not a place, a node of a tree or the end of a link. */
const areNumbers = ({ data, links, edges }: SeriesOption): boolean =>
  !links && !edges && !data!.some((point) => Array.isArray(figureOf(point)) || (isRecord(point) && point.children));

/**
 * The figures that stand in the settings of a chart, as if a dataset had brought them: charts that a script wrote may have
 * no fields. Where they are no plain numbers, nothing is bound, and the settings alone are drawn.
 */
export function figuresOf(chartConfig: ChartConfig, definitions: ChartDefinition): DataBinding | undefined {
  const series = listOf<SeriesOption>(chartConfig.series).filter((one) => isRecord(one) && listOf(one.data).length > 0);
  if (series.length === 0) return undefined;
  const { useIndexsCount, useColumnsCount } = getUseCountColumns({ definitions });
  const [least, most] = useIndexsCount;
  if (least > 2 || !series.every(areNumbers)) return { indexs: [], columns: [], data: [] };
  const { categoryAxis, indexName, columnName } = definitions;
  const [axis] = categoryAxis === 'none' ? [] : axesAt(chartConfig, categoryAxis);
  const longest = Math.max(...series.map(({ data }) => data!.length));
  const categories = Array.from(
    { length: longest },
    (_, row) => nameAt(series[0]!.data![row]) ?? figureOf(axis?.data?.[row]) ?? row + 1,
  );
  const nameOfSeries = (place: number) => String(series[place]!.name ?? columnName);
  const dimension = (name: string) =>
    ({ name, uuid: name, type: FieldType.text, format: { newName: indexName } }) as const;
  const measure = (name: string, newName: string) =>
    ({ name, uuid: name, type: FieldType.number, aggregate: 1, format: { newName } }) as const;
  if (least === 2) {
    const rows = series.flatMap(({ data }, place) =>
      categories.map((category, row) => ({ category, group: nameOfSeries(place), figure: figureOf(data![row]) })),
    );
    return {
      indexs: [dimension('category'), dimension('group')],
      columns: [measure('figure', columnName)],
      data: rows,
    };
  }
  const drawn = series.slice(0, useColumnsCount[1]);
  return {
    indexs: most > 0 ? [dimension('category')] : [],
    columns: drawn.map((_, place) => measure(`figure${place}`, nameOfSeries(place))),
    data: categories.map((category, row) => ({
      category,
      ...Object.fromEntries(drawn.map(({ data }, place) => [`figure${place}`, figureOf(data![row])])),
    })),
  };
}
