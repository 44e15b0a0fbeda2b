import { periodOf } from '../../../charts/core/data/periods';
import { metaOf } from '../../../charts/types/catalogue';
import { type BoundField, FieldType } from '../../../contracts/widget';
import type {
  AdHocChartBinding,
  AdHocDataSet,
  ComponentPageConfig,
  ComponentQuery,
  ShelfField,
} from '../../../contracts/workspace';
import { cellAggType, joinedBy } from '../../../kernel/aggregation';
import { isGiven } from '../../../kernel/records';
import {
  createVisualEncodings,
  filterVisualEncodingsByChartType,
  VISUAL_ENCODING_CHANNELS,
} from '../encodings/capabilities';
import { t } from '../texts';
import { CROSS_TABLE, DETAIL_TABLE, getDefaultAggregate, readAggregation, SINGLE_VALUES } from './aggregations';
import {
  type AnyField,
  type BoundShelfField,
  columnIdOf,
  dataSetIdOf,
  dataSetOf,
  findColumn,
  GROUPS,
  keyOf,
  nameOf,
  typeOf,
} from './fields';
import { fitQuery, isPartitionShelfField } from './shelves';

export type FieldRole = 'dimension' | 'measure' | 'filter' | 'tooltip';

/** A data set's field by the field of a query; of several data sets the one that the field names, else the preferred one. */
export function findDataSetField(field: AnyField, dataSets: readonly AdHocDataSet[], preferredId?: unknown) {
  const wanted = dataSetIdOf(field) || preferredId;
  const searched = isGiven(wanted) ? dataSets.filter(({ id }) => String(id) === String(wanted)) : dataSets;
  for (const dataSet of searched) {
    const column = findColumn(field, dataSet.fields);
    if (column) return { dataSet, column };
  }
  return { dataSet: searched.length === 1 ? searched[0] : undefined, column: undefined };
}

const NAME_IN_FORMULA = /`([^`]+)`|([\p{L}_][\p{L}\p{N}_]*)/gu;

/** Formulas name columns as people see them, and answers as the server does. */
function formulaByIds(formula: string, { fields }: AdHocDataSet): string {
  const idOf = (name: string) => fields.find((column) => column.name === name)?.o_name ?? name;
  return formula.replace(NAME_IN_FORMULA, (_, quoted, bare) => `\`${idOf(quoted ?? bare)}\``);
}

/** A field of a query with what its data set says of it. What the author has set wins. */
export function normalizeBindingField(
  field: AnyField,
  role: FieldRole,
  dataSets: readonly AdHocDataSet[],
  preferredId?: unknown,
  chartType = '',
): BoundShelfField | undefined {
  const key = keyOf(field);
  if (!key) return undefined;
  const { dataSet, column } = findDataSetField(field, dataSets, preferredId);
  const name = [column?.name, field.name, key].find(isGiven)!;
  const isInternal = [field.field, field.o_name].filter(isGiven).map(String).includes(String(field.name));
  const shown = nameOf({ ...field, name: isInternal ? undefined : field.name, field: column?.name, o_name: name });
  const bound: BoundShelfField = {
    ...column,
    ...field,
    key,
    field: name,
    name: shown,
    data_type: typeOf(column ?? field),
    formula: column?.formula && formulaByIds(column.formula, dataSet!),
    dataSetId: dataSetIdOf(field) || String(dataSet?.id ?? preferredId ?? ''),
    columnId: column?.o_name ?? columnIdOf(field),
  };
  if (role === 'dimension') return { ...bound, role: undefined, usage: 'bindAxis' };
  const shelf = role === 'filter' ? 'filters' : 'measures';
  bound.aggregate = readAggregation(field.aggregate) ?? getDefaultAggregate(bound, shelf, chartType);
  return role === 'measure' ? { ...bound, role: 'value', usage: 'bindAxis' } : bound;
}

/** The levels below a dimension, itself the first of them. */
export function getRawDrillPath(drilldown: ComponentQuery['drilldown'] | undefined, dimension: AnyField | undefined) {
  if (!drilldown || !dimension) return [];
  const { key, field, o_name, name, id } = dimension;
  const names = [key, field, o_name, name, id].filter(isGiven).map(String);
  return names.map((own) => drilldown[own]).find(Array.isArray) ?? [];
}

/** How many fields tables need, which the catalogue of charts doesn't know. */
const TABLES: ReadonlyMap<string, readonly [dimensions: number, measures: number]> = new Map([
  [DETAIL_TABLE, [0, 1]],
  ['GroupTable', [1, 1]],
  [CROSS_TABLE, [1, 1]],
]);

/** What the catalogue says of charts, for tables. */
export function tableNeeds(type: string) {
  const [minDimensions, minMeasures] = TABLES.get(type) ?? [];
  if (minDimensions === undefined || minMeasures === undefined) return undefined;
  return { minDimensions, minMeasures, maxDimensions: minDimensions === 0 ? 0 : -1, maxMeasures: -1 };
}

/** Their readers see totals of groups. */
const WITH_TOTALS = ['GroupTable', CROSS_TABLE, 'RectTree', 'Flora'];
const SHOWS_DAYS = 'CalendarHeatmap';
/** Whether results for several groups together follow from those of each. */
function isJoinable({ aggregate }: ShelfField): boolean {
  const name = cellAggType.resolveAggName(aggregate);
  return name ? joinedBy(name) !== undefined : aggregate === 'none';
}

const isMeasure = ({ encodingRole }: ShelfField) => encodingRole === 'measure';

/**
 * Whether the widget has to group single rows itself: a mean of means is none. That is so wherever it draws several groups of the
 * answer as one, such as all days of a month.
 */
function needsRows(binding: Omit<AdHocChartBinding, 'error' | 'rawRows'>, chartType: string): boolean {
  const { dimensions, partitionDimensions, measures, drilldown, encodings } = binding;
  if (SINGLE_VALUES.includes(chartType)) return true;
  if (Object.values(drilldown).some(({ length }) => length > 1)) return true;
  const encoded = VISUAL_ENCODING_CHANNELS.flatMap((channel) => encodings[channel].fields);
  const areJoinable = [...measures, ...encoded.filter(isMeasure)].every(isJoinable);
  if (areJoinable || chartType === DETAIL_TABLE) return false;
  const drawn = [...dimensions, ...partitionDimensions];
  const ids = new Set(drawn.map(columnIdOf));
  return (
    WITH_TOTALS.includes(chartType) ||
    encoded.some((field) => !isMeasure(field) && !ids.has(columnIdOf(field))) ||
    drawn.some(
      (field) =>
        typeOf(field) === FieldType.date && (chartType === SHOWS_DAYS || periodOf(field as unknown as BoundField)),
    )
  );
}

/** A detail table that counts or sums up one column has a row for each combination of the others. */
function groupDetails(measures: readonly BoundShelfField[]): BoundShelfField[] {
  const isPlain = ({ aggregate }: ShelfField) => aggregate === 'none';
  if (measures.every(isPlain)) return [...measures];
  return measures.map((measure) => (isPlain(measure) ? { ...measure, usage: GROUPS } : measure));
}
/** A component's query, resolved against the data sets for one chart type. What it can't be asked for says `error`. */
export function resolveAdHocChartBinding(
  query: Partial<ComponentQuery> | undefined,
  dataSets: readonly AdHocDataSet[],
  chartType: string,
): AdHocChartBinding {
  const stored: ComponentQuery = {
    ...{
      rows: [],
      columns: [],
      measures: [],
      filters: [],
      drilldown: {},
      sorts: [],
      encodings: createVisualEncodings(),
    },
    ...query,
  };
  const { rows, columns, measures: listed, filters, drilldown, encodings: bound } = fitQuery(stored, chartType);
  const encodings = filterVisualEncodingsByChartType(bound, chartType);
  const used = [
    ...[...rows, ...columns, ...listed, ...filters],
    ...VISUAL_ENCODING_CHANNELS.flatMap((channel) => encodings[channel].fields),
  ];
  const ids = new Set(used.map(dataSetIdOf).filter(Boolean));
  const dataSetId = [...ids][0] ?? String(dataSets[0]?.id ?? '');
  const lost: ShelfField[] = [];
  const bind = <Field extends ShelfField>(fields: readonly Field[], role: FieldRole): BoundShelfField[] =>
    fields.flatMap((field) => {
      if (!findDataSetField(field, dataSets, dataSetId).column) lost.push(field);
      return normalizeBindingField(field, role, dataSets, dataSetId, chartType) ?? [];
    });

  const isPartition = (field: ShelfField) => isPartitionShelfField(field, chartType);
  const dimensions = bind([...rows, ...columns], 'dimension').filter(
    (field, place, all) => all.findIndex(({ columnId }) => columnId === field.columnId) === place,
  );
  const partitionDimensions = bind(listed.filter(isPartition), 'dimension').map((field) => ({
    ...field,
    role: 'partition' as const,
  }));
  const values = bind(
    listed.filter((field) => !isPartition(field)),
    'measure',
  );
  const measures = chartType === DETAIL_TABLE ? groupDetails(values) : values;
  const paths = dimensions.flatMap((dimension) => {
    const path = bind(getRawDrillPath(drilldown, dimension), 'dimension');
    const levels: ShelfField[] = [dimension, ...path.slice(1)];
    return levels.length > 1 ? [[dimension.key, levels] as const] : [];
  });
  for (const channel of VISUAL_ENCODING_CHANNELS) {
    encodings[channel] = {
      ...encodings[channel],
      fields: encodings[channel].fields.flatMap((field) => {
        const [own] = bind([field], isMeasure(field) ? 'measure' : 'dimension');
        return own ? { ...own, encodingRole: isMeasure(field) ? ('measure' as const) : ('dimension' as const) } : [];
      }),
    } as never;
  }
  const binding = {
    dataSetId,
    fieldNames: [...dimensions, ...partitionDimensions, ...measures].map(({ name }) => name),
    dimensions,
    measures,
    filters: bind(filters, 'filter'),
    partitionDimensions,
    drilldown: Object.fromEntries(paths),
    encodings,
  };
  const dataSet = dataSetOf(dataSetId, dataSets);
  const setName = dataSet?.name || nameOfDataSet(used, dataSetId);
  const error =
    (ids.size > 1 && t('severalDataSets')) ||
    (used.length > 0 && !dataSet && t('dataSetGone', { name: setName })) ||
    // Without its fields nobody knows whether one of them is missing.
    (lost.length > 0 && dataSet?.fields.length === 0 && t('dataSetUnread', { name: setName })) ||
    (lost.length > 0 && t('fieldGone', { name: nameOf(lost[0]!) })) ||
    lackOf(binding, chartType);
  return { ...binding, error, rawRows: needsRows(binding, chartType) };
}

/** Fields remember what their data set was called. */
const nameOfDataSet = (fields: readonly AnyField[], id: string): string =>
  String(fields.map((field) => (field as { dataSetName?: string }).dataSetName).find(isGiven) ?? id);

/** What a chart type still needs; empty when it has all. */
function lackOf({ dimensions, measures, fieldNames }: Omit<AdHocChartBinding, 'error' | 'rawRows'>, chartType: string) {
  const needs = metaOf(chartType)?.dataRequirements;
  const [leastDimensions, leastMeasures] = TABLES.get(chartType) ?? [
    needs?.minDimensions ?? 0,
    needs?.minMeasures ?? 0,
  ];
  if (fieldNames.length === 0 && leastDimensions + leastMeasures > 0) return t('needsFields');
  if (dimensions.length < leastDimensions) return t('needsDimensions', { count: leastDimensions - dimensions.length });
  if (chartType === CROSS_TABLE && !dimensions.some(({ axis }) => axis === 2)) return t('needsColumns');
  if (measures.length < leastMeasures) return t('needsMeasures', { count: leastMeasures - measures.length });
  return '';
}

/** The same for a component as its page has it. */
export const bindingOfPage = (
  { query, chartType }: Pick<ComponentPageConfig, 'query' | 'chartType'>,
  dataSets: readonly AdHocDataSet[],
): AdHocChartBinding => resolveAdHocChartBinding(query, dataSets, chartType);
