import { isRatio } from '../../../charts/core/data/weightedMean';
import type { ChartDefinition, FieldCount } from '../../../charts/core/definition/ChartDefinition';
import { readFields, withLevels } from '../../../charts/core/intake/binding';
import { giveFieldIds } from '../../../charts/core/intake/fieldIds';
import { liftSections } from '../../../charts/core/intake/readRecord';
import { measureOfLine } from '../../../charts/core/options/markLines';
import type { DataSource } from '../../../contracts/dashboard';
import type { DatasheetColumn } from '../../../contracts/data';
import {
  type BoundField,
  type ChartOptionV2,
  type DataBinding,
  type Extensions,
  type FieldLists,
  FieldType,
} from '../../../contracts/widget';
import { isGiven, isRecord, type PlainRecord, withoutNulls } from '../../../kernel/records';
import { reconcileFieldBindings } from '../../records/fields';

/*
 * The fields that a widget binds, edited as its record: each function gives the next one and leaves the last as it was.
 * A bound field is known by its `uuid`, since filters may hold one field twice.
 */

export type Zone = keyof FieldLists;

export interface DropPlace {
  zone: Zone;
  /** Before which of the fields there; behind all of them without it. */
  at?: number;
  /** The set of dimensions, where a type has two. */
  axis?: number;
  role?: string;
  /** The dimension that gets a next level. */
  into?: string;
}

/** Why a field was not taken. A dimension that is a selector too is taken, and said. */
export type Refusal = 'full' | 'twice' | 'isDimension';

/** They offer the values of their field, and a count of them would be a number. */
const CHOICES = ['TextDropDown', 'textMultiple', 'SinglePanel', 'MultiplePanel', 'Radio', 'CheckBox'];

const FIRST_VALUE = 'head';

const isDrawn = ({ usage }: BoundField) => !usage || usage === 'bindAxis';

const isIn: Record<Zone, (field: BoundField) => boolean> = {
  indexs: isDrawn,
  selectors: ({ usage }) => usage === 'filter',
  columns: isDrawn,
  filters: ({ usage }) => usage === 'filter',
  tooltips: ({ usage }) => usage === 'tooltip',
};

const USAGES = {
  indexs: 'bindAxis',
  columns: 'bindAxis',
  selectors: 'filter',
  filters: 'filter',
  tooltips: 'tooltip',
} as const;

/** The fields of a record that `withFields` has read. */
export function fieldsIn({ dimensions, measures }: ChartOptionV2, zone: Zone): BoundField[] {
  const fields = zone === 'indexs' || zone === 'selectors' ? dimensions : measures;
  return (fields as BoundField[]).filter(isIn[zone]);
}

export const listsOf = (chart: ChartOptionV2): FieldLists => ({
  indexs: fieldsIn(chart, 'indexs'),
  columns: fieldsIn(chart, 'columns'),
  selectors: fieldsIn(chart, 'selectors'),
  filters: fieldsIn(chart, 'filters'),
  tooltips: fieldsIn(chart, 'tooltips'),
});

/** The levels of a dimension from the first one down; of a plain one itself. */
export const levelsOf = (field: BoundField): BoundField[] => (field.drill?.length ? field.drill : [field]);

/** Many widgets were saved with the parts alone that somebody had set. */
export const wholeRecord = (saved: PlainRecord): ChartOptionV2 =>
  ({
    version: 2,
    type: '',
    dimensions: [],
    measures: [],
    chartConfig: {},
    container: {},
    interactions: {},
    extensions: {},
    ...withoutNulls(liftSections(saved)),
    id: String(saved.id || crypto.randomUUID()),
  }) as ChartOptionV2;

/** A saved record of any age with each field in full, and the levels of a dimension in the dimension itself. */
export function withFields(saved: ChartOptionV2): ChartOptionV2 {
  const chart = wholeRecord({ ...saved });
  const { dimensions, measures } = readFields({ ...chart }, { dimensions: [], measures: [] }) ?? {
    dimensions: [],
    measures: [],
  };
  const leveled = withLevels(dimensions, chart.drilldown);
  // Levels of a path that stood beside the fields have none so far.
  giveFieldIds([...leveled, ...measures]);
  const lists = listsOf({ ...chart, dimensions: leveled, measures });
  return write(chart, { ...lists, indexs: lists.indexs.map(withoutOlderLevels) });
}

/** Older records keep the levels under another name, from where they would come back. */
function withoutOlderLevels(field: BoundField): BoundField {
  const {
    fieldRole: _role,
    drills: _levels,
    ...rest
  } = field as BoundField & { fieldRole?: unknown; drills?: unknown };
  return rest;
}

/**
 * Both forms of the lists. Readers take the older one where the others are empty, so that a widget would get its last
 * field back.
 */
function write(chart: ChartOptionV2, lists: FieldLists): ChartOptionV2 {
  const { drilldown: _inDimensions, ...rest } = chart;
  const { data: _sample, ...binding }: DataBinding = chart.option?.dataConfig ?? {};
  return {
    ...rest,
    dimensions: [...lists.indexs, ...lists.selectors],
    measures: [...lists.columns, ...lists.tooltips, ...lists.filters],
    option: { ...chart.option, dataConfig: { ...binding, ...lists } },
  };
}

const mostOf = (count: FieldCount): number => {
  const most = typeof count === 'number' ? count : count[1];
  return most < 0 ? Number.POSITIVE_INFINITY : most;
};

/** How many fields a place takes. */
export function roomIn({ zone, axis }: Pick<DropPlace, 'zone' | 'axis'>, type: ChartDefinition): number {
  if (zone === 'columns') return mostOf(type.columnCount);
  if (zone !== 'indexs') return Number.POSITIVE_INFINITY;
  return mostOf(type.multiIndex?.find((one) => one.axis === axis)?.indexCount ?? type.indexCount);
}

/** How a new field is summed up. Filters on texts and dates look at single rows. */
export function aggregationOf(
  zone: Zone,
  { data_type, formula }: Pick<DatasheetColumn, 'data_type' | 'formula'>,
  type: ChartDefinition,
): string | undefined {
  if (zone === 'indexs' || zone === 'selectors') return undefined;
  const isNumber = Number(data_type) === FieldType.number;
  const ofNumbers = isRatio(formula) ? 'weightMean' : 'sum';
  if (zone === 'filters') return isNumber ? ofNumbers : FIRST_VALUE;
  if (zone === 'columns') {
    if (CHOICES.includes(type.type)) return FIRST_VALUE;
    if (type.dataType === 2 || type.dataType === 3) return 'none';
  }
  return isNumber ? ofNumbers : 'count';
}

/** Days are shown and grouped as days, whatever the dataset writes behind them. */
const formatOf = (zone: Zone, fieldType: FieldType) =>
  Number(fieldType) === 1 && (zone === 'indexs' || zone === 'selectors') ? { format: { date: 'yyyy-MM-dd' } } : {};

function bind(column: DatasheetColumn, { zone, axis, role }: DropPlace, type: ChartDefinition): BoundField {
  const { name, data_type } = column;
  const aggregate = aggregationOf(zone, column, type);
  return {
    field: name,
    name,
    uuid: crypto.randomUUID(),
    usage: USAGES[zone],
    type: data_type,
    data_type,
    ...(aggregate && { aggregate }),
    ...formatOf(zone, data_type),
    ...(axis !== undefined && { axis }),
    ...(role && { role }),
  };
}

/** Whether two dimensions stand in one list, for types that have several. */
export const isBeside =
  ({ axis, role }: Pick<BoundField, 'axis' | 'role'>) =>
  (other: BoundField) =>
    (other.axis ?? 1) === (axis ?? 1) && other.role === role;

/** Puts fields before one of those that they stand with. Dimensions that split a chart come before all others. */
function insert(
  list: readonly BoundField[],
  fields: readonly BoundField[],
  at = Number.POSITIVE_INFINITY,
): BoundField[] {
  if (fields.length === 0) return [...list];
  const beside = list.filter(isBeside(fields[0]!));
  const next = beside[Math.max(0, at)];
  const last = beside.at(-1);
  const place = next ? list.indexOf(next) : last ? list.indexOf(last) + 1 : fields[0]!.role ? 0 : list.length;
  return list.toSpliced(place, 0, ...fields);
}

const isOf =
  (name: string) =>
  (bound: BoundField): boolean =>
    levelsOf(bound).some((level) => (level.field ?? level.name) === name);

export function dropFields(
  chart: ChartOptionV2,
  fields: readonly DatasheetColumn[],
  place: DropPlace,
  type: ChartDefinition,
): { chart: ChartOptionV2; refused: Refusal[] } {
  const { zone, at, into } = place;
  const lists = listsOf(chart);
  const refused: Refusal[] = [];
  if (into) {
    const dimension = lists.indexs.find(({ uuid }) => uuid === into);
    if (!dimension) return { chart, refused };
    const levels = [...levelsOf(dimension)];
    for (const field of fields) {
      if (levels.some(isOf(field.name))) refused.push('twice');
      else levels.push(bind(field, { zone }, type));
    }
    return { chart: changeField(chart, into, { drill: levels }), refused };
  }
  const room = roomIn(place, type) - lists[zone].filter(isBeside(place)).length;
  const taken: BoundField[] = [];
  for (const field of fields) {
    const isSame = isOf(field.name);
    if (taken.length >= room) refused.push('full');
    else if (zone === 'selectors' && lists.indexs.some(isSame)) refused.push('isDimension');
    else if ((zone === 'selectors' || zone === 'tooltips') && [...lists[zone], ...taken].some(isSame)) {
      refused.push('twice');
    } else {
      if (zone === 'indexs' && lists.selectors.some(isSame)) refused.push('isDimension');
      taken.push(bind(field, place, type));
    }
  }
  if (taken.length === 0) return { chart, refused };
  const next: FieldLists = { ...lists, [zone]: insert(lists[zone], taken, at) };
  return { chart: write(chart, withBothSides(next, zone, fields, type)), refused };
}

/**
 * The choices of a control have a name, from a dimension, and a value, from a measure. Whoever drops one field alone means
 * it for both.
 */
function withBothSides(lists: FieldLists, zone: Zone, fields: readonly DatasheetColumn[], type: ChartDefinition) {
  const other = ({ indexs: 'columns', columns: 'indexs' } as const)[zone as 'indexs'];
  if (!other || !CHOICES.includes(type.type) || lists[other].length > 0) return lists;
  return { ...lists, [other]: [bind(fields[0]!, { zone: other }, type)] };
}

/** Finds the field in any list, and writes the list that takes its place. */
function replaceList(
  chart: ChartOptionV2,
  uuid: string,
  next: (list: BoundField[], field: BoundField) => BoundField[],
): ChartOptionV2 {
  const lists = listsOf(chart);
  for (const [zone, list] of Object.entries(lists)) {
    const field = (list as BoundField[]).find((one) => one.uuid === uuid);
    if (field) return write(chart, { ...lists, [zone]: next(list, field) });
  }
  return chart;
}

/** `at` counts among those that it stands with. */
export const moveField = (chart: ChartOptionV2, uuid: string, at: number): ChartOptionV2 =>
  replaceList(chart, uuid, (list, field) =>
    insert(
      list.filter((one) => one !== field),
      [field],
      at,
    ),
  );

/** Of a field, or of a level below one. Null takes it out. A new `drill` changes the levels of a dimension; one that has a single level left is plain again. */
export const changeField = (chart: ChartOptionV2, uuid: string, change: Partial<BoundField> | null): ChartOptionV2 => {
  const isMeant = (field: BoundField) => field.uuid === uuid;
  const above = fieldsIn(chart, 'indexs').find((field) => !isMeant(field) && field.drill?.some(isMeant));
  if (above) {
    const drill = above.drill!.flatMap((level) => (isMeant(level) ? (change ? { ...level, ...change } : []) : level));
    return changeField(chart, above.uuid, { drill });
  }
  return replaceList(chart, uuid, (list, field) => {
    if (!change || change.drill?.length === 0) return list.filter((one) => one !== field);
    return list.map((one) => (one === field ? changed(field, change) : one));
  });
};

function changed(field: BoundField, { drill: levels = field.drill, ...change }: Partial<BoundField>): BoundField {
  if (!levels?.length) return { ...field, ...change };
  const { axis, role, usage } = field;
  const [first, ...below] = levels;
  const { drill: _levels, ...top } = { ...first!, ...change };
  const place = { usage, ...(axis !== undefined && { axis }), ...(role && { role }) };
  return { ...top, ...place, ...(below.length > 0 && { drill: [top, ...below] }) };
}

/** Older lines only say how their measure is written. From now on they know it by its id, and follow it. */
function tieLines(chart: ChartOptionV2, uuid: string): ChartOptionV2 {
  const measures = fieldsIn(chart, 'columns');
  const tied = <Settings extends Extensions | undefined>(extensions: Settings): Settings => {
    const { referenceLines } = extensions ?? {};
    if (!referenceLines?.markLine) return extensions;
    const markLine = referenceLines.markLine.map((line) =>
      line.columns && measureOfLine(measures, line)?.uuid === uuid ? { ...line, uuid } : line,
    );
    return { ...extensions!, referenceLines: { ...referenceLines, markLine } };
  };
  const { chartConfig, extensions } = chart;
  const ofSettings = chartConfig?.extensions && { ...chartConfig, extensions: tied(chartConfig.extensions) };
  return { ...chart, extensions: tied(extensions), ...(ofSettings && { chartConfig: ofSettings }) };
}

/** What a table keeps for a field, its header and its subtotals, is about the new one from now on. */
function switchInTable(chart: ChartOptionV2, { uuid, name, field }: BoundField, next: string): ChartOptionV2 {
  const { chartConfig } = chart;
  const inLists = (key: 'head' | 'total', change: (entry: PlainRecord) => PlainRecord) => {
    const section = chartConfig?.[key];
    if (!isRecord(section)) return {};
    const lists = Object.entries(section).map(([own, list]) => [own, Array.isArray(list) ? list.map(change) : list]);
    return { [key]: Object.fromEntries(lists) };
  };
  const head = inLists('head', (entry) => (entry.id === uuid ? { ...entry, name: next, fieldName: next } : entry));
  const total = inLists('total', (entry) =>
    isGiven(entry.TotalSelection) && [name, field].includes(entry.TotalSelection as string)
      ? { ...entry, TotalSelection: next }
      : entry,
  );
  return { ...chart, chartConfig: { ...chartConfig, ...head, ...total } };
}

/**
 * The same binding with another field of the dataset, under its own name: numbers, dates and texts are summed up in their
 * own way.
 */
export function switchField(
  chart: ChartOptionV2,
  uuid: string,
  column: DatasheetColumn,
  zone: Zone,
  type: ChartDefinition,
): ChartOptionV2 {
  const { name, data_type } = column;
  const first = aggregationOf(zone, column, type);
  // Of a text that is chosen on purpose, how many there are says more than how many rows have one.
  const aggregate = first === 'count' && Number(data_type) === FieldType.text ? 'dcount' : first;
  const types = { type: data_type, data_type, noSuchField: false };
  const bound = fieldsIn(chart, zone)
    .flatMap(levelsOf)
    .find((field) => field.uuid === uuid);
  if (!bound) return chart;
  const { newName: _ofLast, ...own } = bound.format ?? {};
  const format = { ...formatOf(zone, data_type).format, ...own };
  const change = { field: name, name, o_name: undefined, format, ...types, ...(aggregate && { aggregate }) };
  return changeField(tieLines(switchInTable(chart, bound, name), uuid), uuid, change);
}

/** Marks the fields that the dataset doesn't have, and gives the others its types. The same record when that is so already. */
export function matchFields(chart: ChartOptionV2, columns: readonly DatasheetColumn[] | undefined): ChartOptionV2 {
  const lists = Object.entries(listsOf(chart)) as [Zone, BoundField[]][];
  const matched = lists.map(([zone, fields]) => [zone, reconcileFieldBindings(fields, columns)] as const);
  const isSame = matched.every(([, fields], place) => fields === lists[place]![1]);
  return isSame ? chart : write(chart, Object.fromEntries(matched) as unknown as FieldLists);
}

/**
 * Binds a widget to another dataset, or to none. Its fields stay, matched with those of the new one where they are known.
 * A row limit belonged to the old binding.
 */
export function changeSource(
  chart: ChartOptionV2,
  source?: DataSource,
  fields?: readonly DatasheetColumn[],
): ChartOptionV2 {
  const dataConfig = {
    ...chart.option?.dataConfig,
    data_name: source?.name ?? '',
    data_id: source?.id,
    preview_row: 0,
  };
  return matchFields({ ...chart, option: { ...chart.option, dataConfig } }, fields);
}
