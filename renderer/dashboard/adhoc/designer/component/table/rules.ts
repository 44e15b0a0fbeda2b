/*
 * Turns the stored marks of table cells into rules that an editor can show, and turns edited rules
 * back into a new config. A scope is first resolved to places in the list of measures, the edit is
 * mapped over those places, and the new list is put back into the query. Colours and bars are
 * stored as conditions, so they pass through ruleOf when opened and conditionOf when saved, with
 * incomplete rules left out. Signs are stored as the rules themselves and are normalized on
 * opening. The field chosen for colours or signs is written by assign, and clearing it also strips
 * the effects from the measures.
 */
import { chartshow } from '../../../../../charts/core/base/chartshow';
import type { Condition, ConditionGroup } from '../../../../../contracts/condition';
import { FieldType, type WarningRule } from '../../../../../contracts/widget';
import type { ComponentPageConfig, ShelfField } from '../../../../../contracts/workspace';
import { isGiven, isRecord, type PlainRecord, recordOf, recordsIn } from '../../../../../kernel/records';
import { needsOperand, operatorsOf } from '../../../../../widgets/conditions/operators';
import { relativeDates } from '../../../../runtime/controls/date/relativeDates';
import { TABLE_SHAPE_OPTIONS } from '../../../../table';
import { shownTypeOf } from '../../../query/aggregations';
import { logicAfter } from '../../../query/conditions';
import { operandOf } from '../../../query/describeConditions';
import { type AnyField, findRuleField, keyOf, nameOf, typeOf } from '../../../query/fields';
import { normalizeShelfField } from '../../../query/shelves';
import { createBiConditionParam } from '../dialogs/conditions';
import { viewOf } from '../shelves/rules';

/*
 * What marks the cells of a table: colours, bars and signs, for all measures or for one. Which field they look at is kept with the
 * chart type, what they do with the measures themselves. None of these functions changes what it is given.
 */

type Config = ComponentPageConfig;
type Measures = readonly ShelfField[];
/**
 * A number is a zero-based place among the measures, not a key. The choice of a field is stored
 * under the measure's key instead, so it does not depend on the order of the measures.
 */
export type Scope = 'all' | number;
export type AttributeKey = 'colorField' | 'shapeField';
const RED = '#f5222d';
const AMBER = '#b39d62';

export const tableMeasures = (config: Config): ShelfField[] => viewOf(config).measures;
export const tableDimensions = (config: Config): ShelfField[] => {
  const { rows, columns } = viewOf(config);
  return [...rows, ...columns];
};
export const tableFields = (config: Config): ShelfField[] => [...tableDimensions(config), ...tableMeasures(config)];

/**
 * Writes the whole result of viewOf back as the query, with a copy of the list, so the measures
 * passed in are not shared with the new config.
 */
const withMeasures = (config: Config, measures: Measures): Config => ({
  ...config,
  query: { ...viewOf(config), measures: [...measures] },
});

/** The same list where nothing is meant. */
const change = <List extends Measures>(
  measures: List,
  places: readonly number[],
  edit: (field: ShelfField) => ShelfField,
) =>
  !Array.isArray(measures) || places.length === 0
    ? measures
    : measures.map((field, place) => (places.includes(place) && isRecord(field) ? edit(field) : field));

/**
 * A number is passed on unchecked. Callers cope with a place that does not exist: reading it gives
 * undefined, and mapping over the list never reaches it.
 */
export const placesOf = (config: Config, scope: Scope): number[] =>
  scope === 'all' ? [...tableMeasures(config).keys()] : [scope];

// The comparisons of rules.

/** What a rule of any of the editors tests. */
export interface TableRule {
  /**
   * Bars and signs keep their stored id; the rules of colours get a new one each time they are
   * opened.
   */
  id: string;
  fieldKey: string;
  type: number;
  /**
   * An empty string means that nothing was entered yet. Where dateMode is 2, this holds the name
   * of the relative date.
   */
  value: unknown;
  /** 2: a date that is named by its distance from today. */
  dateMode: 1 | 2;
  /** How it joins the rule before it: 1 and, 2 or. */
  logic: number;
  /**
   * Used by bars and signs. The colours of a cell belong to the whole colour editor, so saveColour
   * does not read this.
   */
  color: string;
  shape: string;
}

export const dynamicDates = () => relativeDates().map(({ name: label, value }) => ({ label, value }));
/**
 * The order matters: the first option is the comparison that new rules and rules with an unknown
 * code get.
 */
export const getCompareOptions = (field: AnyField) =>
  operatorsOf(typeOf(field), chartshow.t).map(({ name: label, value }) => ({ label, value }));
export const conditionNeedsValue = (field: AnyField, type: number): boolean => needsOperand(typeOf(field), type);

const firstComparison = (field: AnyField): number => getCompareOptions(field)[0]?.value ?? 1;

/**
 * The random part keeps ids apart that are made within the same millisecond; the slice drops the
 * leading "0." and takes up to five characters.
 */
const newId = (kind: string) => `table-${kind}-${Date.now()}-${Math.random().toString(36).slice(2, 7)}`;

/**
 * What is in more is spread last and wins. A property that is present but undefined would replace
 * its default too, so callers should leave out what they do not set.
 */
export const createRule = (field: AnyField, more: Partial<TableRule> = {}): TableRule => ({
  ...{ id: newId('rule'), fieldKey: keyOf(field), type: firstComparison(field), value: '', dateMode: 1 },
  ...{ logic: 1, color: AMBER, shape: 'none' },
  ...more,
});

/**
 * A comparison without an operand is complete as it stands. Otherwise null and blanks count as
 * empty, while 0 becomes "0" and is a real value.
 */
const isComplete = (field: AnyField, { type, value }: TableRule): boolean =>
  !conditionNeedsValue(field, type) || String(value ?? '').trim() !== '';

/**
 * The logic is fixed at 1 because each condition is saved in a group of its own; for colours the
 * group carries how the rule joins. A relative date goes into date_dynamic_value and leaves value
 * unset.
 */
const conditionOf = (field: AnyField, { type, value, dateMode }: TableRule): Condition =>
  createBiConditionParam(field, {
    type,
    logic: 1,
    ...(dateMode === 2 ? { date_type: 2, date_dynamic_value: String(value) } : { value }),
  });

/**
 * Tolerates an empty condition: a type that is missing, zero or not a number becomes the first
 * comparison of the field, and a missing operand an empty string.
 */
const ruleOf = (condition: Condition, field: AnyField, more: Partial<TableRule>): TableRule => {
  const isRelative = Number(condition.date_type) === 2;
  return createRule(field, {
    type: Number(condition.type) || firstComparison(field),
    value: operandOf(condition) ?? '',
    dateMode: isRelative ? 2 : 1,
    ...more,
  });
};

// Which field a colour or a sign looks at.

const attributesOf = ({ chartType, chartProperties }: Config): PlainRecord =>
  recordOf(recordOf(chartProperties[chartType]).tableAttributes);

/** What holds for a measure: its own choice, else that for all. Null hides what all others have. */
export function getTableAttributeScope(config: Config, scope: Scope): Partial<Record<AttributeKey, string | null>> {
  // The shape is { all: { colorField, shapeField }, measures: { [key of measure]: the same } },
  // kept per chart type.
  const { all, measures } = attributesOf(config);
  if (scope === 'all') return recordOf(all);
  const measure = tableMeasures(config)[scope];
  const key = measure ? keyOf(measure) : '';
  // With all = { colorField: 'a' } and own = { colorField: null } the result is null, whereas an
  // own entry without colorField leaves 'a'. Assigning null is therefore not the same as having no
  // entry.
  return key ? { ...recordOf(all), ...recordOf(recordOf(measures)[key]) } : {};
}

/**
 * Gives undefined both for an explicit null and for a key whose field is no longer in the table.
 */
export function getTableAttributeField(config: Config, scope: Scope, attribute: AttributeKey): ShelfField | undefined {
  const key = getTableAttributeScope(config, scope)[attribute];
  return key ? tableFields(config).find((field) => keyOf(field) === key) : undefined;
}

function assign(config: Config, scope: Scope, attribute: AttributeKey, fieldKey: string | null): Config {
  const { chartType, chartProperties } = config;
  const attributes = attributesOf(config);
  const measure = scope === 'all' ? undefined : tableMeasures(config)[scope];
  const key = measure ? keyOf(measure) : '';
  // A place without a measure has no key to store under, so the config comes back as it was.
  if (scope !== 'all' && !key) return config;
  const own = recordOf(attributes.measures);
  // For all measures only the shared entry is replaced. Own entries of single measures stay and
  // still win when they are read.
  const tableAttributes =
    scope === 'all'
      ? { ...attributes, all: { ...recordOf(attributes.all), [attribute]: fieldKey } }
      : { ...attributes, measures: { ...own, [key]: { ...recordOf(own[key]), [attribute]: fieldKey } } };
  const properties = { ...chartProperties[chartType], tableAttributes };
  return { ...config, chartProperties: { ...chartProperties, [chartType]: properties } };
}

/** Without a field, what the attribute has done to the measures goes too. */
export function updateTableAttribute(config: Config, scope: Scope, attribute: AttributeKey, fieldKey: string | null) {
  const next = assign(config, scope, attribute, fieldKey);
  // Choosing a field only records it. The rules that use it are written separately by saveColour
  // or persistTableShapeRules.
  if (fieldKey !== null) return next;
  return withMeasures(next, clearTableAttributeEffects(tableMeasures(config), placesOf(config, scope), attribute));
}

/** Whether the colours of a table have made it, and not the dialog of warnings. */
export const isTableColorWarning = (warning: unknown): boolean => isRecord(warning) && warning.tableColor === true;

/**
 * Without a known attribute the same list comes back. For signs both properties are removed, for
 * colours only the warnings that carry the table's mark.
 */
export function clearTableAttributeEffects<List extends Measures>(
  measures: List,
  places: readonly number[],
  attribute = '',
): List | ShelfField[] {
  if (attribute === 'colorField') return change(measures, places, (field) => withWarnings(field, []));
  if (attribute !== 'shapeField') return measures;
  return change(measures, places, ({ shape: _shape, shapeRules: _rules, ...field }) => field);
}

// Colours.

/** The warnings of the dialog stay before those of the table, which win over them. */
function withWarnings({ warn = [], ...field }: ShelfField, own: readonly WarningRule[]): ShelfField {
  // The earlier warnings of the table are filtered out before the new ones are added, so saving
  // repeatedly replaces them and does not pile them up. An empty list for own removes them.
  const next = [...warn.filter((warning) => !isTableColorWarning(warning)), ...own];
  // The destructuring has already taken warn out of field, so an empty result leaves no warn
  // property behind.
  return next.length > 0 ? { ...field, warn: next } : field;
}

export interface ColourEditor {
  places: number[];
  /** The one that is tested. */
  field: ShelfField;
  backgroundColor: string | null;
  fontColor: string;
  rules: TableRule[];
}

/**
 * A setting can be stored bare or wrapped as { value }, and both give the same result here.
 */
const plainValue = (setting: unknown): unknown => (isRecord(setting) && 'value' in setting ? setting.value : setting);

export function getTableWarningColor(warning: unknown, part: 'background' | 'font'): string {
  const effect = recordOf(recordOf(warning).styleEffect);
  const table = recordOf(effect.tableWarn);
  // The first colour that is given wins, with the table's own entries before the general ones. For
  // textStyle { value: { color: '#112233' } } the wrapper is removed first and then color is read.
  const colour =
    part === 'background'
      ? [table.backgroundColor, effect.backgroundColor]
      : [recordOf(plainValue(table.textStyle)).color, effect.fontColor, effect.color];
  return String(colour.map(plainValue).find(isGiven) ?? '');
}

/** Opens with what the first of the measures has, which may test another field. */
export function openColour(config: Config, scope: Scope): ColourEditor | undefined {
  const places = placesOf(config, scope);
  const measures = tableMeasures(config);
  // Place -1 never exists, so a scope without measures ends in undefined.
  const first = measures[places[0] ?? -1];
  if (!first) return undefined;
  const warning = first.warn?.find(isTableColorWarning);
  const groups = recordsIn(warning?.conditions) as unknown as ConditionGroup[];
  // The field in the first saved condition goes before the chosen colorField, because the saved
  // operands were entered for that field. The first measure is the last resort.
  const tested = groups[0]?.params[0] && findRuleField(groups[0].params[0], tableFields(config));
  const field = tested ?? getTableAttributeField(config, scope, 'colorField') ?? first;
  const rules = groups.flatMap((group, at) =>
    group.params.map((condition, place) => {
      // The very first condition joins nothing and gets 1. The first one of a later group takes
      // the logic of its group, the others what logicAfter gives for the condition before them.
      // Two groups of one condition with logic 1 and 2 thus open as rules with 1 and 2.
      const joined = place === 0 ? (at === 0 ? 1 : group.logic) : logicAfter(group, place - 1);
      return ruleOf(condition, field, { logic: Number(joined) || 1 });
    }),
  );
  return {
    ...{ places, field, rules: rules.length > 0 ? rules : [createRule(field)] },
    backgroundColor: getTableWarningColor(warning, 'background') || null,
    fontColor: getTableWarningColor(warning, 'font') || RED,
  };
}

/** Without any complete rule the colours go. */
export function saveColour(config: Config, { places, field, backgroundColor, fontColor, rules }: ColourEditor): Config {
  // Prefers the field as the table has it now over the editor's copy, matched by key.
  const tested = tableFields(config).find((one) => keyOf(one) === keyOf(field)) ?? field;
  // Filtering comes before numbering, so whichever rule is left first gets logic 1. If an empty
  // rule is followed by one with value 9 and logic 2, only the 9 is saved, with logic 1.
  const conditions = rules
    .filter((rule) => isComplete(tested, rule))
    .map((rule, place) => ({ logic: place === 0 ? 1 : rule.logic || 1, params: [conditionOf(tested, rule)] }));
  const time = Date.now();
  const measures = tableMeasures(config).map((measure, place) => {
    if (!places.includes(place)) return measure;
    if (conditions.length === 0) return withWarnings(measure, []);
    const styleEffect = {
      tableWarn: {
        ...(backgroundColor && { backgroundColor }),
        textStyle: { color: fontColor },
      },
    } as WarningRule['styleEffect'];
    // The time is shared by all measures of one save, and the place keeps their ids apart. Without
    // tableColor the next save would take this for a warning of the dialog and keep it forever.
    const own = {
      id: `table-color-${time}-${place}`,
      name: chartshow.t('yanse'),
      tableColor: true,
      conditions,
      styleEffect,
    };
    return withWarnings(measure, [own as WarningRule]);
  });
  return withMeasures(config, measures);
}

// Bars.

export interface TableProgress extends PlainRecord {
  /**
   * A closed bar keeps its other settings, so it can be opened again unchanged.
   */
  open: boolean;
  min: PlainRecord;
  max: PlainRecord;
  baseline: PlainRecord;
  showValue: boolean;
  onlyBar: boolean;
  positiveValue: PlainRecord;
  negativeValue: PlainRecord;
  /**
   * Held in their stored form; openProgress makes rules of them and saveProgress turns the rules
   * back.
   */
  warnings: PlainRecord[];
}

/** Bars begin at zero, so that the shortest one is seen too. */
export const createDefaultTableProgress = (): TableProgress => ({
  ...{ open: true, min: { type: 1, value: 0 }, max: { type: 1, value: 100 }, baseline: { type: 'zero', value: 0 } },
  ...{ showValue: true, onlyBar: false, positiveValue: { color: '#29b6f6' }, negativeValue: { color: '#ff7875' } },
  warnings: [],
});

export function normalizeTableProgress(stored?: PlainRecord): TableProgress {
  // No record at all means a new bar, which gets the defaults with the baseline at zero. An empty
  // record goes on to the lines below.
  if (!stored) return createDefaultTableProgress();
  // Where a bar that is there already says nothing, it begins at the smallest value.
  const usual = { ...createDefaultTableProgress(), baseline: { type: 'auto', value: 0 } };
  const given = recordOf(stored);
  // Merges one level down, so a stored min of { value: 7 } still gets its type and becomes { type:
  // 1, value: 7 }.
  const part = (key: 'min' | 'max' | 'baseline' | 'positiveValue' | 'negativeValue') => ({
    ...usual[key],
    ...recordOf(given[key]),
  });
  const { showValue, onlyBar } = given;
  // The order of the spreads matters: unknown stored properties pass through from given, then the
  // merged parts and flags replace their raw versions.
  return {
    ...usual,
    ...given,
    ...{ min: part('min'), max: part('max'), baseline: part('baseline') },
    ...{ positiveValue: part('positiveValue'), negativeValue: part('negativeValue') },
    showValue: showValue === undefined || showValue === null ? !onlyBar : Boolean(showValue),
    onlyBar: showValue === false || onlyBar === true,
    warnings: recordsIn(given.warnings),
  };
}

export const applyTableProgressConfig = <List extends Measures>(
  measures: List,
  places: readonly number[],
  progress: PlainRecord,
) => change(measures, places, (field) => ({ ...field, processbar: normalizeTableProgress(progress) }));

/**
 * A measure without a bar gets a complete default one here, even when it is being switched off.
 */
export const setTableProgressOpen = <List extends Measures>(
  measures: List,
  places: readonly number[],
  isOpen: unknown,
) =>
  change(measures, places, (field) => ({
    ...field,
    processbar: { ...normalizeTableProgress(field.processbar), open: Boolean(isOpen) },
  }));

/** Only numbers have bars. A count is one, whatever is counted. */
export const numericPlaces = (config: Config, places: readonly number[]): number[] => {
  const measures = tableMeasures(config);
  // Also drops places that have no measure. The type is that of the shown result, so the
  // aggregation counts and not just the field.
  return places.filter((place) => measures[place] && shownTypeOf(measures[place]) === FieldType.number);
};

export const switchProgress = (config: Config, scope: Scope, isOpen: boolean): Config =>
  withMeasures(
    config,
    setTableProgressOpen(tableMeasures(config), numericPlaces(config, placesOf(config, scope)), isOpen),
  );

export interface ProgressEditor {
  places: number[];
  /**
   * Empty when the editor stands for all measures, otherwise the name of the one it was opened
   * for.
   */
  title: string;
  config: TableProgress;
  rules: TableRule[];
}

export function openProgress(config: Config, scope: Scope): ProgressEditor | undefined {
  const places = numericPlaces(config, placesOf(config, scope));
  const measures = tableMeasures(config);
  const first = measures[places[0] ?? -1];
  if (!first) return undefined;
  const progress = normalizeTableProgress(first.processbar);
  const rules = progress.warnings.map((warning, place) => {
    // Reads only the first condition of the first group, which is the form saveProgress writes.
    // Anything less complete falls back to an empty condition.
    const condition = (recordsIn(warning.conditions)[0]?.params as Condition[] | undefined)?.[0] ?? {};
    const field = findRuleField(condition, measures) ?? first;
    const colour = [warning.color, warning.progressColor].find(isGiven);
    // The derived id is stable from one opening to the next as long as field and place stay the
    // same.
    const id = String(warning.id ?? `progress-rule-${keyOf(field)}-${place}`);
    return ruleOf(condition, field, { id, color: String(colour ?? AMBER) });
  });
  return { places, title: scope === 'all' ? '' : nameOf(first), config: progress, rules };
}

export function saveProgress(config: Config, { places, config: progress, rules }: ProgressEditor): Config {
  const measures = tableMeasures(config);
  const warnings = rules.flatMap((rule) => {
    // Rules of bars can test measures only, so one on a dimension or on a field that has left the
    // table is dropped.
    const field = measures.find((one) => keyOf(one) === rule.fieldKey);
    if (!field || !isComplete(field, rule)) return [];
    return [
      { id: rule.id, conditions: [{ logic: 1, params: [conditionOf(field, rule)] }], color: rule.color || AMBER },
    ];
  });
  // The visible value decides alone: onlyBar is set to its opposite, whatever the editor's config
  // held. Saving also opens the bar.
  const showValue = progress.showValue !== false;
  const next = { ...progress, open: true, showValue, onlyBar: !showValue, warnings };
  return withMeasures(config, applyTableProgressConfig(measures, places, next));
}

// Signs.

const optionOf = (shape: unknown) =>
  TABLE_SHAPE_OPTIONS.find(({ value }) => value === shape) ?? TABLE_SHAPE_OPTIONS[0]!;
/**
 * An unknown sign gets the colour of the first option.
 */
export const colourOfShape = (shape: unknown): string => optionOf(shape).color;

export function normalizeTableShapeRule(field: AnyField, stored: PlainRecord = {}, defaultShape = 'none'): TableRule {
  const codes = getCompareOptions(field).map(({ value }) => value);
  const { type, dateMode, date_type, value } = stored;
  const shape = String(stored.shape ?? defaultShape);
  // Stored properties are spread over a new rule and the checked ones over both, so extra
  // properties survive but an invalid comparison does not. The colour falls back on an empty
  // string too, not just on a missing one.
  return {
    ...createRule(field),
    ...stored,
    fieldKey: keyOf(field),
    id: String(stored.id ?? newId('shape')),
    type: codes.includes(Number(type)) ? Number(type) : (codes[0] ?? 1),
    dateMode: Number(dateMode ?? date_type) === 2 ? 2 : 1,
    value: value === 'all' || value === 'not-empty' || !isGiven(value) ? '' : value,
    shape,
    color: String(stored.color || colourOfShape(shape)),
  };
}

/** The rules of the first measure, or a new one on the field that was chosen for signs. */
export function openShapes(config: Config, scope: Scope): TableRule[] {
  const first = tableMeasures(config)[placesOf(config, scope)[0] ?? -1];
  if (!first) return [];
  const field = getTableAttributeField(config, scope, 'shapeField') ?? tableDimensions(config)[0] ?? first;
  const shape = String(first.shape ?? 'none');
  const fields = tableFields(config);
  const stored = recordsIn(first.shapeRules);
  if (stored.length === 0) return [normalizeTableShapeRule(field, {}, shape)];
  // A rule whose field is no longer in the table moves to the field found above, and its
  // comparison is checked against that field.
  return stored.map((rule) =>
    normalizeTableShapeRule(fields.find((own) => keyOf(own) === rule.fieldKey) ?? field, rule, shape),
  );
}

/** Each change holds at once. */
export function persistTableShapeRules(
  config: Config,
  scope: Scope,
  rules: readonly TableRule[],
  fieldKey?: string,
): Config {
  // The sign of the first rule is also kept on the measure itself, where openShapes uses it as the
  // default for rules without one; no rules give 'none'. Each measure gets copies, so none shares
  // a rule object with another or with the editor.
  const measures = change(tableMeasures(config), placesOf(config, scope), (field) => ({
    ...field,
    shape: rules[0]?.shape ?? 'none',
    shapeRules: rules.map((rule) => ({ ...rule })),
  }));
  const next = withMeasures(config, measures);
  return fieldKey === undefined ? next : assign(next, scope, 'shapeField', fieldKey);
}

/** A rule with changes. Another field or another comparison begins with an empty value, and another sign brings its colour. */
export function changeRule(rule: TableRule, changes: Partial<TableRule>, fields: Measures): TableRule {
  const next = { ...rule, ...changes };
  if (changes.fieldKey !== undefined) {
    // A key that is not among the fields rejects the whole change and returns the old rule. A
    // known one resets the comparison too, since the old code may not exist for the new type of
    // field.
    const field = fields.find((one) => keyOf(one) === changes.fieldKey);
    return field ? { ...next, type: firstComparison(field), dateMode: 1, value: '' } : rule;
  }
  if (changes.type !== undefined) return { ...next, dateMode: 1, value: '' };
  return changes.shape === undefined ? next : { ...next, color: colourOfShape(changes.shape) };
}

/** The first of the dropped fields that the table shows decides; nothing where it shows none of them. */
export function dropOnAttribute(
  config: Config,
  scope: Scope,
  attribute: AttributeKey,
  dropped: readonly AnyField[],
): Config | undefined {
  const keys = new Set(tableFields(config).map(keyOf));
  // Dropped fields are normalized as shelf fields before their key is taken, so that they compare
  // with the keys of the table; a field that cannot be normalized is compared as it came.
  const key = dropped
    .map((field) => keyOf(normalizeShelfField(field, 'rows', config.chartType) ?? field))
    .find((own) => keys.has(own));
  return key === undefined ? undefined : updateTableAttribute(config, scope, attribute, key);
}
