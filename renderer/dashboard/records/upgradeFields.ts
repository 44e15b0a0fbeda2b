import { savedLevels } from '../../charts/core/intake/fieldIds';
import type { BoundField, ChartOptionV2, DataBinding, FieldFormat, SavedField } from '../../contracts/widget';
import { cellAggType } from '../../kernel/aggregation';
import { isGiven, isRecord, omitKeys, type PlainRecord, recordsIn } from '../../kernel/records';

/** Brings the bound fields of an older widget to the form of today. */

type OldField = PlainRecord & { name?: string };
type Usage = 'filter' | 'tooltip';
type FieldRecord = Partial<BoundField>;

const SORT_MAP: Readonly<Record<string, string>> = { 0: 'none', 1: 'asc', 2: 'desc' };
const AGG_MAP: Readonly<Record<string, string>> = { 0: 'none', ...cellAggType.AggDict };

/** These show raw values where no aggregation was chosen. */
const PASSTHROUGH_CHARTCONFIG_TYPES = ['BaseTable'];

const SCALE_MAP: Readonly<Record<string, string>> = {
  1: 'thousand',
  2: 'tenThousand',
  3: 'million',
  4: 'hundredMillion',
  5: 'percent',
};
export const SCALE_VALUE_MAP: Readonly<Record<string, number>> = Object.fromEntries(
  Object.entries(SCALE_MAP).map(([code, name]) => [name, Number(code)]),
);

/** Keys of formats with their newer names. Readers look for either. */
const FORMAT_ALIASES = [
  ['date', 'dateFormat'],
  ['addPrefix', 'prefix'],
  ['addSuffix', 'suffix'],
  ['decimal', 'decimalValue'],
] as const;

const fieldsOf = (list: unknown): OldField[] => recordsIn(list);

const cloneFormat = (format: PlainRecord): PlainRecord =>
  Object.fromEntries(Object.entries(format).map(([key, value]) => [key, isRecord(value) ? { ...value } : value]));

export function upgradeFieldFormat(format: unknown): FieldFormat | undefined {
  if (!isRecord(format)) return undefined;
  const result = cloneFormat(format);
  const fill = (key: string, value: unknown) => {
    result[key] ??= value;
    if (result[key] === undefined) delete result[key];
  };
  for (const [older, newer] of FORMAT_ALIASES) {
    if (older in format && !(newer in format)) result[newer] = format[older];
    if (newer in format && !(older in format)) result[older] = format[newer];
  }
  const { multiplying, rateValue, scale, quantile, thousandSeparator } = format;
  const nameOf = (code: unknown) => SCALE_MAP[String(code)] ?? code;
  if (isGiven(multiplying)) {
    fill('scale', nameOf(multiplying));
    fill('rateValue', multiplying);
  } else if (isGiven(rateValue)) {
    fill('multiplying', rateValue);
    fill('scale', nameOf(rateValue));
  } else if (isGiven(scale)) {
    fill('multiplying', typeof scale === 'number' ? scale : (SCALE_VALUE_MAP[String(scale)] ?? Number(scale)));
  } else if (format.percentage === true) {
    Object.assign(result, { multiplying: 5, scale: 'percent' });
  }
  if (thousandSeparator !== undefined && quantile === undefined) result.quantile = thousandSeparator ? 1 : 0;
  if (quantile !== undefined && thousandSeparator === undefined && Number(quantile) === 1)
    result.thousandSeparator = true;
  return Object.keys(result).length > 0 ? (result as FieldFormat) : undefined;
}

const sortOf = (sort: unknown): string | undefined =>
  sort === undefined || sort === null || sort === '' || Number(sort) === 0
    ? undefined
    : (SORT_MAP[String(sort)] ?? (typeof sort === 'string' && Number.isNaN(Number(sort)) ? sort : 'none'));

/** Settings that are of the same form today. */
const UNCHANGED = [
  'type',
  'uuid',
  'axis',
  'show',
  'conditions',
  'warn',
  'processbar',
  'shape',
  'shapeColor',
  'shapeRules',
  'advancedCalculation',
  'aggregateConfigured',
  'indexsType',
  'switchMj',
];

/** What is read in another way, or follows from the dataset. */
const READ = [
  ...['name', 'field', 'usage', 'data_type', 'dataType', 'aggregate', 'sort', 'format', 'default', 'role', 'o_name'],
  ...['drill', 'drills', 'drillIndex', 'fieldRole', 'nameArr', 'noSuchField', '_filter', 'styleEffect', 'id'],
];

const saysSomething = (value: unknown) => isGiven(value) && !(Array.isArray(value) && value.length === 0);

/** What a field says besides its name; only what it has. */
function extrasOf(old: OldField): FieldRecord {
  const unchanged = UNCHANGED.map((key) => [key, old[key]] as const).filter(([, value]) => saysSomething(value));
  const [sort, format] = [sortOf(old.sort), upgradeFieldFormat(old.format)];
  const others = Object.entries(omitKeys(old, [...UNCHANGED, ...READ])).filter(([, value]) => saysSomething(value));
  return {
    ...Object.fromEntries(others),
    ...(sort !== undefined && { sort }),
    ...(format && { format }),
    ...Object.fromEntries(unchanged),
  };
}

/** A field with nothing to say besides its name is its name. */
const nameOrRecord = (field: string, extras: object): SavedField =>
  Object.keys(extras).length > 0 ? { field, ...extras } : field;

export function upgradeDimensionField(old: OldField, usage?: 'filter'): SavedField {
  const extras = {
    ...(usage && { usage }),
    ...extrasOf(old),
    ...(old.default !== undefined && { default: old.default }),
  };
  return nameOrRecord(String(old.name ?? ''), extras);
}

/** A dimension that can be drilled is converted at the level that it was saved at. */
function atCurrentLevel(index: OldField): OldField {
  const level = fieldsOf(savedLevels(index))[Number(index.drillIndex) || 0];
  return level ? { ...index, ...level, name: level.name ?? (level.field as string | undefined) ?? index.name } : index;
}

export const upgradeDimensions = ({ indexs, selectors }: DataBinding): SavedField[] => [
  ...fieldsOf(indexs).map((index) => upgradeDimensionField(atCurrentLevel(index))),
  ...fieldsOf(selectors).map((selector) => upgradeDimensionField(selector, 'filter')),
];

export function upgradeMeasureField(old: OldField, usage?: Usage, defaultAggregation = 'sum'): SavedField {
  const { aggregate: code } = old;
  const known = typeof code === 'string' && Number.isNaN(Number(code)) ? code : AGG_MAP[String(code)];
  const aggregate = (isGiven(code) && known) || defaultAggregation;
  // A measure without an aggregation is a sum. A filter without one looks at single rows, a table of details shows them.
  const isImplied = aggregate === 'sum' && !(isGiven(code) && (usage === 'filter' || old.aggregateConfigured));
  const extras = { ...(!isImplied && { aggregate }), ...(usage && { usage }), ...extrasOf(old) };
  return nameOrRecord(String(old.name ?? ''), extras);
}

export function upgradeMeasures({ columns, filters, tooltips }: DataBinding, type: string): SavedField[] {
  const aggregation = PASSTHROUGH_CHARTCONFIG_TYPES.includes(type) ? 'none' : 'sum';
  return [
    ...fieldsOf(columns).map((field) => upgradeMeasureField(field, undefined, aggregation)),
    ...fieldsOf(filters).map((field) => upgradeMeasureField(field, 'filter', aggregation)),
    ...fieldsOf(tooltips).map((field) => upgradeMeasureField(field, 'tooltip', aggregation)),
  ];
}

/** The levels of each dimension that can be drilled, by the field of the first one. */
export function upgradeDrilldown(indexs: unknown): ChartOptionV2['drilldown'] {
  const entries = fieldsOf(indexs).flatMap((index) => {
    const levels = fieldsOf(savedLevels(index));
    if (levels.length === 0) return [];
    return [[String(levels[0]!.field || levels[0]!.name || index.name), levels.map(drillLevelToV2)] as const];
  });
  return entries.length > 0 ? Object.fromEntries(entries) : undefined;
}

/** A level of a drill path from the form of the designers' fields. One that says nothing but its field is its name. */
export function drillLevelToV2(level: OldField | string): SavedField {
  if (typeof level === 'string') return level;
  const field = fieldOfLevel(level);
  const name = level.name && level.name !== field ? { name: level.name } : {};
  return nameOrRecord(field, { ...name, ...extrasOf(level), ...(level.noSuchField === true && { noSuchField: true }) });
}

const fieldOfLevel = ({ field, name }: OldField): string => String(field || name || '');

const SORT_CODES = Object.fromEntries(Object.entries(SORT_MAP).map(([code, name]) => [name, Number(code)]));

/** The same back. */
export function drillLevelToLegacy(level: SavedField): OldField {
  const own: OldField = typeof level === 'string' ? { field: level } : { ...level };
  const field = fieldOfLevel(own);
  const { sort, format, type } = own;
  return {
    ...own,
    field,
    name: own.name || field,
    sort: SORT_CODES[String(sort)] ?? 0,
    format: format ?? {},
    type: [1, 2, 3].includes(Number(type)) ? type : '',
  };
}
