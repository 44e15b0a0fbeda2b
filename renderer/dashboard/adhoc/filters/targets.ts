import type { DashboardConfig, FilterScopeEntry } from '../../../contracts/dashboard';
import type { ChartOptionV2, FieldType } from '../../../contracts/widget';
import type { AdHocDataSet } from '../../../contracts/workspace';
import { isGiven, recordOf, recordsIn } from '../../../kernel/records';
import { paletteEntry } from '../../palette';
import { isLayoutContainerType } from '../../runtime/layout/rules';
import { type AnyField, columnIdOf, dataSetOf, findColumn, nameOf, typeOf } from '../query/fields';
import { type SourceField, sourceKeyOf } from './binding';

/** Which widgets of a page a control filters, and through what of their data sets. */

export const FIELD = 1;
export const PARAMETER = 2;

export interface TargetChoice {
  value: string;
  label: string;
  dataType?: FieldType;
}

/** A widget that the control may filter. */
export interface FilterTarget {
  id: string;
  name: string;
  dataSetId: string;
  dataSetName: string;
  mappingType: typeof FIELD | typeof PARAMETER;
  /** The field or the parameter; empty while none is chosen. */
  targetValue: string;
  fields: readonly TargetChoice[];
  params: readonly TargetChoice[];
  isuse: boolean;
  dataType?: FieldType;
}

export const isFilterWidget = ({ extensions }: Pick<ChartOptionV2, 'extensions'>): boolean =>
  extensions?.dashboardFilter !== undefined;

/** The data set that a widget asks: that of its component, or its own. Empty for one that has none. */
export const dataSetIdOfWidget = ({ extensions, option }: Pick<ChartOptionV2, 'extensions' | 'option'>): string =>
  String([extensions?.adHocSource?.dataSetId, option?.dataConfig?.data_id].find(isGiven) ?? '');

export const widgetName = ({ container, type }: Pick<ChartOptionV2, 'container' | 'type'>): string => {
  const { text, content } = recordOf(container?.title);
  return String([text, content].find(isGiven) ?? paletteEntry(type)?.text ?? type);
};

export const fieldChoice = (column: AnyField): TargetChoice => ({
  value: columnIdOf(column),
  label: nameOf(column),
  dataType: typeOf(column),
});

/** Names of columns differ between data sets where people see the same one. */
export function matchesSource(column: AnyField, source: SourceField, isSameDataSet: boolean): boolean {
  if (isSameDataSet) return columnIdOf(column) === source.field;
  const isNamedAlike = columnIdOf(column) === source.field || nameOf(column) === source.name;
  return isNamedAlike && typeOf(column) === source.data_type;
}

interface Filtered {
  config: Pick<DashboardConfig, 'charts'>;
  /** The control itself; empty while it isn't on the page. */
  filterId?: string;
  source: SourceField | undefined;
  dataSets: readonly AdHocDataSet[];
  scope?: readonly FilterScopeEntry[];
  /** Another field than the one for which the scope was made: whom it drives stays, and through what is found anew. */
  isOtherField?: boolean;
}

/** A new control filters whatever has its field. One that has been set up leaves alone what came later. */
export function buildFilterTargets({
  config,
  filterId,
  source,
  dataSets,
  scope = [],
  isOtherField,
}: Filtered): FilterTarget[] {
  if (!source) return [];
  const own = config.charts.find(({ id }) => String(id) === filterId);
  const isSetUp = scope.length > 0 || (own !== undefined && readScope(own).length > 0);
  return config.charts.flatMap((chart): FilterTarget[] => {
    const id = String(chart.id);
    const dataSet = dataSetOf(dataSetIdOfWidget(chart), dataSets);
    if (chart === own || !dataSet || isFilterWidget(chart) || isLayoutContainerType(chart.type)) return [];
    const fields = dataSet.fields.map(fieldChoice);
    const params = dataSet.params.flatMap(({ name }) => (name ? [{ value: name, label: name }] : []));
    const isSameDataSet = String(dataSet.id) === source.dataSetId;
    const match = dataSet.fields.find((column) => matchesSource(column, source, isSameDataSet));
    const saved = scope.find((entry) => String(entry.id) === id);
    const kept = isOtherField ? undefined : saved;
    const mappingType = Number(kept?.type) === PARAMETER ? PARAMETER : FIELD;
    const matched = mappingType === FIELD && match ? columnIdOf(match) : '';
    const targetValue = kept?.filed ? currentName(kept.filed, mappingType, dataSet) : matched;
    const isMeant = saved ? saved.isuse !== false : !isSetUp && match !== undefined;
    return [
      {
        ...{ id, name: widgetName(chart), dataSetId: String(dataSet.id), dataSetName: dataSet.name },
        ...{ mappingType, targetValue, fields, params },
        // A widget without the other field can't be filtered by it.
        isuse: isMeant && !(isOtherField && targetValue === ''),
        dataType: typeOfChoice(mappingType === PARAMETER ? params : fields, targetValue) ?? source.data_type,
      },
    ];
  });
}

/** Older scopes name a field as people do. */
const currentName = (filed: string, mappingType: number, dataSet: AdHocDataSet): string => {
  const column = mappingType === FIELD ? findColumn({ field: filed }, dataSet.fields) : undefined;
  return column ? columnIdOf(column) : filed;
};

const typeOfChoice = (choices: readonly TargetChoice[], wanted: string): FieldType | undefined =>
  choices.find(({ value }) => value === wanted)?.dataType;

export const choicesOf = ({ mappingType, fields, params }: FilterTarget): readonly TargetChoice[] =>
  mappingType === PARAMETER ? params : fields;

type TargetPatch = Partial<Pick<FilterTarget, 'isuse' | 'mappingType' | 'targetValue'>>;

/** A row that its author has changed. What depends on the change follows. */
export function patchTarget(target: FilterTarget, patch: TargetPatch, source: SourceField): FilterTarget {
  const next = { ...target, ...patch };
  const choices = choicesOf(next);
  const named = choices.find(({ value, label }) => value === source.field || label === source.name);
  if (patch.mappingType !== undefined) next.targetValue = named?.value ?? '';
  else if (patch.isuse && !next.targetValue) next.targetValue = (named ?? choices[0])?.value ?? '';
  return { ...next, dataType: typeOfChoice(choices, next.targetValue) };
}

export const readScope = ({ interactions }: Pick<ChartOptionV2, 'interactions'>): FilterScopeEntry[] =>
  recordsIn(interactions?.filterControl?.filterScope) as unknown as FilterScopeEntry[];

export const withScope = (chart: ChartOptionV2, filterScope: readonly FilterScopeEntry[]): ChartOptionV2 => ({
  ...chart,
  interactions: {
    ...chart.interactions,
    filterControl: { ...chart.interactions?.filterControl, filterScope },
  },
});

/** Rows that are not in use stay, so that nobody has to find their fields again. */
export const buildFilterScope = (targets: readonly FilterTarget[]): FilterScopeEntry[] =>
  targets.map(({ id, targetValue, mappingType, isuse, dataType }) => ({
    id,
    filed: targetValue,
    type: mappingType,
    isuse,
    ...(mappingType === FIELD && dataType && { data_type: dataType }),
  }));

/** The fields that the widgets of a page show, by the names of `sourceKeyOf`. */
export function usedFields(
  { charts }: Pick<DashboardConfig, 'charts'>,
  dataSets: readonly AdHocDataSet[],
): Set<string> {
  const keys = charts.flatMap((chart) => {
    const dataSet = dataSetOf(dataSetIdOfWidget(chart), dataSets);
    if (!dataSet || isFilterWidget(chart)) return [];
    return [...recordsIn(chart.dimensions), ...recordsIn(chart.measures)].flatMap((field) => {
      const column = findColumn(field as AnyField, dataSet.fields);
      return column ? [sourceKeyOf({ dataSetId: String(dataSet.id), field: columnIdOf(column) })] : [];
    });
  });
  return new Set(keys);
}
