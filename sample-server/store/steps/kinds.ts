/** What each step of a visual table does, as a query over the rows that the step before it gives. */
import type { DatasheetColumn, StepCode } from '../../../renderer/contracts/data';
import { FieldType, type Json } from '../../../renderer/contracts/widget';
import { keysIn } from '../../../renderer/kernel/processing/records';
import { type Aggregation, getFormulaFields, VISUAL_CURRENT_TIME_FIELD } from '../../../renderer/kernel/stepFormula';
import type { Select } from '../Database';
import { type Mask, unmarked } from '../rights';
import { timeText } from '../tables';
import { numberOrText, quoted, whereText } from '../where';
import { list, sql, value } from './compose';
import { FormulaError, formulaSql } from './formula';
import { difference, partOf } from './times';

export interface StepField extends DatasheetColumn {
  /** Its reader sees it only so; its values have their marks as long as steps work with them. */
  mask?: Mask;
}

/** A table on the way: rows with the keys of their fields, and their place in `ROW`. */
export interface StepTable {
  select: Select;
  fields: StepField[];
}

/** The order of the rows. A query has none by itself, and "the first row stays" needs one. */
export const ROW = '"__row"';

/**
 * `compileSteps` turns this error into a diagnostic of its step and ends there; an error of
 * another kind passes through it. Empty names in `fields` are left out of the diagnostic.
 */
export class StepError extends Error {
  constructor(
    message: string,
    readonly fields: string[] = [],
  ) {
    super(message);
  }
}

export interface StepContext {
  /** The query before this one, in a FROM. */
  input: string;
  /**
   * `fieldOf` looks names up here, and `extended` refuses names that are taken here. Rules that
   * drop columns give `extended` a copy with fewer fields, so a name that vanishes in the step can
   * be used again.
   */
  fields: StepField[];
  now: Date;
  /** Another sheet; refused when its rows come from this table. */
  sheet(id: unknown): StepTable;
}

/**
 * A name that is missing or blank and a type that is missing leave what the source has. Only
 * `valid: false` drops the column.
 */
interface FieldChange {
  o_name?: string;
  name?: string;
  data_type?: FieldType;
  valid?: boolean;
}

type StepRule = (config: Json, context: StepContext) => StepTable;
type Records = Json[];

/**
 * What is no array counts as empty, so a rule that needs entries has one check of `length` for
 * both.
 */
const recordsIn = (found: unknown): Records => (Array.isArray(found) ? found : []);
const textIn = (found: unknown): string => String(found ?? '').trim();

/**
 * `more` is spread last and wins over the defaults: `extract_time` makes a number with `axis_type`
 * 1 this way, where numbers otherwise have 2.
 */
const column = (o_name: string, data_type: FieldType, more: Partial<StepField> = {}): StepField => ({
  ...{
    o_name,
    name: o_name,
    data_type,
    axis_type: data_type === FieldType.number ? 2 : 1,
    produce_type: 1,
    valid: true,
    ...more,
  },
});

/**
 * Gives the very object from the list, not a copy. `union`, `split` and `field_settings` compare
 * fields by identity and depend on that.
 */
function fieldOf({ fields }: Pick<StepContext, 'fields'>, key: unknown): StepField {
  const found = fields.find(({ o_name }) => o_name === key);
  if (!found) throw new StepError(`字段不存在：${key ?? ''}`, [String(key ?? '')]);
  return found;
}
const named = (context: Pick<StepContext, 'fields'>, key: unknown): Select => ({
  sql: quoted(fieldOf(context, key).o_name),
  values: [],
});

/** All that is there, with columns beside it. A name that exists already is refused. */
function extended(context: StepContext, columns: readonly StepField[]): StepField[] {
  // `findIndex` gives the first column of a name, so the second of two new ones called "a" finds
  // place 0 instead of its own 1 and is refused.
  const taken = columns.find(
    ({ o_name }, place) =>
      !o_name ||
      context.fields.some((field) => field.o_name === o_name) ||
      columns.findIndex((other) => other.o_name === o_name) !== place,
  );
  if (taken) {
    throw new StepError(taken.o_name ? `列名已存在：${taken.o_name}，请先重命名` : '请输入列名', [taken.o_name]);
  }
  return [...context.fields, ...columns];
}

/** A column that is made of others. Of masked ones it shows nothing, but their rows stay apart. */
function made(added: StepField, expression: Select, sources: readonly StepField[]): { field: StepField; sql: Select } {
  // One masked source is enough. The mask and the `mark()` around the value have to come together,
  // since later steps tell by `mask` alone whether a field needs care.
  const isMasked = sources.some(({ mask }) => mask);
  const field: StepField = isMasked ? { ...added, mask: 'hidden' } : added;
  return { field, sql: sql`${isMasked ? sql`mark(${expression})` : expression} as ${quoted(added.o_name)}` };
}

function withColumn(
  context: StepContext,
  added: StepField,
  expression: Select,
  sources: readonly StepField[],
): StepTable {
  const { field, sql: value } = made(added, expression, sources);
  // The star passes `ROW` on unchanged, so a new column leaves the order of the rows as it was.
  return { select: sql`select *, ${value} from ${context.input}`, fields: extended(context, [field]) };
}

/** Of a column that holds the values of several. */
const jointMask = ([first, ...others]: readonly StepField[]): Mask | undefined =>
  others.every(({ mask }) => mask === first?.mask) ? first?.mask : 'masked';

/** Conditions see what the reader sees, or they would tell what a mask hides. */
function seen(test: Select, fields: readonly StepField[]): Select {
  const masked = fields.filter(({ mask }) => mask).map(({ o_name }) => quoted(o_name));
  if (!masked.length) return test;
  // The inner select has no FROM: it makes one row out of the current one, in which the masked
  // columns pass through `unmarked` and keep their names. The test needs no change, and names that
  // it doesn't find there still mean the outer row.
  return sql`(select ${test} from (select ${masked.map((name) => `${unmarked(name)} as ${name}`).join(', ')}))`;
}

const namedIn = (expression: unknown, { fields }: StepContext): StepField[] => {
  const names = getFormulaFields(expression);
  return fields.filter(({ o_name }) => names.includes(o_name));
};

function formula(expression: unknown, context: StepContext): Select {
  try {
    return formulaSql(String(expression ?? ''), new Set(context.fields.map(({ o_name }) => o_name)), context.now);
  } catch (error) {
    // Without this change of class, a mistake in a formula would escape the `catch` in
    // `compileSteps` and end the whole compilation instead of becoming a diagnostic.
    throw error instanceof FormulaError ? new StepError(error.message) : error;
  }
}

const TOTALS: Record<Aggregation, (operand: Select) => Select> = {
  sum: (operand) => sql`sum(${operand})`,
  count: (operand) => sql`count(${operand})`,
  dcount: (operand) => sql`count(distinct ${operand})`,
  avg: (operand) => sql`avg(${operand})`,
  min: (operand) => sql`min(${operand})`,
  max: (operand) => sql`max(${operand})`,
};

function total(code: unknown, operand: Select, { data_type }: DatasheetColumn): Select {
  const name = (code || 'sum') as Aggregation;
  const aggregate = TOTALS[name];
  if (!aggregate) throw new StepError(`不支持的汇总方式：${code}`);
  // Texts may hold amounts: "1,250.00" would count as 1. What is no number is neither the largest one nor 0 in a mean.
  const isAmong =
    data_type === FieldType.number ? name !== 'count' && name !== 'dcount' : name === 'sum' || name === 'avg';
  // Counts take the value as it is, and so do min and max of a field that isn't numeric. A sum of
  // the texts "1,250.00", "50%" and "待定" adds 1250 and 0.5 and passes over the last, which gives
  // 1250.5.
  return aggregate(isAmong ? sql`amount(${operand}, 0)` : operand);
}

/** How many there are tells nothing of masked values; all other totals do. */
const totalled = (code: unknown, field: StepField): StepField[] =>
  code === 'count' || code === 'dcount' ? [] : [field];

/** The smallest and the largest of a field are of its kind; all else counts or adds. */
const totalType = (code: unknown, field: DatasheetColumn): FieldType =>
  code === 'min' || code === 'max' ? field.data_type : 2;

/**
 * A formula wins when an entry has both. `condition_label` uses the same list to decide whether
 * its column has to be hidden.
 */
const readBy = (entry: Json, context: StepContext): StepField[] =>
  entry.formula === undefined ? [fieldOf(context, entry.field)] : namedIn(entry.formula, context);

function condition(entry: Json, context: StepContext): Select {
  const fields = readBy(entry, context);
  // A formula that gives null counts as not met.
  if (entry.formula !== undefined) return seen(sql`coalesce(${formula(entry.formula, context)}, 0)`, fields);
  const { o_name, data_type } = fields[0]!;
  const test = { column: o_name, data_type, type: Number(entry.operator ?? 1), value: entry.value };
  return seen(whereText([{ params: [test] }], context.now), fields);
}

/**
 * Anything but "or" joins with "and". Each test and the whole have parentheses, as in `((a) or
 * (b))`, so the result fits into a `where` or a `when`. An empty list would give `()`, which is no
 * SQL, so it is refused first.
 */
const conditions = ({ logic, conditions: found }: Json, context: StepContext): Select => {
  const tests = recordsIn(found).map((entry) => sql`(${condition(entry, context)})`);
  if (!tests.length) throw new StepError('请完善条件');
  return sql`(${list(tests, logic === 'or' ? ' or ' : ' and ')})`;
};

const time = (operand: unknown, context: StepContext): Select =>
  operand === VISUAL_CURRENT_TIME_FIELD ? value(timeText(context.now)) : named(context, operand);

/** The chosen fields of another sheet, to stand beside those of this one. */
const taken = (config: Json, other: StepTable): StepField[] =>
  keysIn(config.select_fields).map((key) => fieldOf(other, key));

/**
 * Names the columns instead of using a star, so helper columns such as "__rank" and "__first" end
 * with the step that made them.
 */
const selectAll = (fields: readonly DatasheetColumn[], table: string): string =>
  [...fields.map(({ o_name }) => `${table}.${quoted(o_name)}`), `${table}.${ROW}`].join(', ');

const partsOf = (operand: Select, separator: unknown): Select => {
  const sign = String(separator ?? '');
  if (!sign) throw new StepError('请输入分隔符');
  // The separator gives way to char(31), which `json_quote` writes as an escape of six characters.
  // Quotes and backslashes of the text are escaped in the same call, so they can't end a part
  // early.
  const marked = sql`json_quote(replace(coalesce(cast(${operand} as text), ''), ${value(sign)}, char(31)))`;
  // Each escape becomes the border between two strings: "a,b" split at a comma turns into
  // ["a","b"]. An empty or null text turns into [""], one empty part, so a split into rows still
  // keeps its row.
  return sql`'[' || replace(${marked}, '\\u001f', '","') || ']'`;
};

/**
 * A rule has to yield the fields it returns and `ROW`, with a different place for each row. Places
 * may have gaps, as after a filter, because only their order counts.
 */
export const stepRules: Readonly<Record<StepCode, StepRule>> = {
  formula_column(config, context) {
    // Numbers are the default, and only for them is the result converted. The subselect calls it
    // `v`, so the expression and its bound values stand in the SQL once. The text "1250" becomes
    // 1250, while "待定" stays a text.
    const type = Number(config.data_type ?? 2) as FieldType;
    const result = formula(config.expression, context);
    // Later steps and charts count with what it is declared to be.
    const typed = type === 2 ? sql`(select ${numberOrText('v')} from (select ${result} as v))` : result;
    return withColumn(context, column(textIn(config.name), type), typed, namedIn(config.expression, context));
  },
  aggregate_column(config, context) {
    const groups = keysIn(config.group_fields).map((key) => named(context, key));
    const field = fieldOf(context, config.field);
    const added = column(textIn(config.name), totalType(config.function, field));
    const operand = named(context, field.o_name);
    // A window has no distinct count: the highest rank among the values is the same.
    const isDistinct = config.function === 'dcount';
    const by = groups.length ? sql`partition by ${list(groups)}` : '';
    const sources = totalled(config.function, field);
    if (!isDistinct) {
      return withColumn(context, added, sql`${total(config.function, operand, field)} over (${by})`, sources);
    }
    // Nulls get no rank and sort last, so they take none from the values: 3, null, 5, 3 get 1,
    // null, 2, 1, and the maximum 2 is the count.
    const rank = sql`case when ${operand} is not null then dense_rank() over (${by} order by ${operand} nulls last) end`;
    // The rank needs a query of its own, as a window function can't take the result of another one
    // at the same level.
    const ranked = sql`select *, ${rank} as "__rank" from ${context.input}`;
    const fields = extended(context, [added]);
    const highest = sql`coalesce(max("__rank") over (${by}), 0)`;
    const kept = selectAll(context.fields, 'r');
    return { select: sql`select ${kept}, ${highest} as ${quoted(added.o_name)} from (${ranked}) r`, fields };
  },
  assign_column(config, context) {
    const field = fieldOf(context, config.field);
    const operand = sql`cast(${quoted(field.o_name)} as text)`;
    const rules = recordsIn(config.rules).map(
      (rule) => sql`when ${operand} = ${value(String(rule.value ?? ''))} then ${value(String(rule.result ?? ''))}`,
    );
    if (!rules.length) throw new StepError('请至少添加一条赋值规则');
    // An empty `other` leaves the cell null. `String` comes before `||`, so a 0 is kept as "0". A
    // null in the field equals no rule value and ends here too.
    const result = sql`case ${list(rules, ' ')} else ${value(String(config.other ?? '') || null)} end`;
    return withColumn(context, column(textIn(config.name), 3), result, [field]);
  },
  condition_label(config, context) {
    const labels = recordsIn(config.labels).map(
      (label) => sql`when ${conditions(label, context)} then ${value(String(label.label ?? ''))}`,
    );
    if (!labels.length) throw new StepError('请至少添加一个标签');
    const result = sql`case ${list(labels, ' ')} else ${value(String(config.other ?? '') || null)} end`;
    // Which label a row gets depends on the conditions of the labels before it as well, so one
    // masked field in any of them hides the whole column.
    const tests = recordsIn(config.labels).flatMap((label) => recordsIn(label.conditions));
    const sources = tests.flatMap((entry) => readBy(entry, context));
    return withColumn(context, column(textIn(config.name), 3), result, sources);
  },
  add_columns(config, context) {
    const other = context.sheet(config.sheet);
    const columns = taken(config, other);
    const match = named(other, config.right_field);
    // Numbers the other sheet's rows within each match value. Joining only number 1 keeps rows
    // from multiplying: where "华东" has 10 and then 20, only 10 is added.
    const first = sql`select *, row_number() over (partition by ${match} order by ${ROW}) as "__first" from (${other.select})`;
    const added = columns.map(({ o_name }) => `o.${quoted(o_name)}`).join(', ');
    // The test on "__first" belongs in the `on`: in a `where` it would drop the rows that have no
    // match.
    const test = sql`l.${named(context, config.left_field)} = o.${match} and o."__first" = 1`;
    return {
      select: sql`select ${selectAll(context.fields, 'l')}, ${added} from ${context.input} l left join (${first}) o on ${test}`,
      fields: extended(context, columns),
    };
  },
  left_join(config, context) {
    const other = context.sheet(config.sheet);
    const columns = taken(config, other);
    const tests = recordsIn(config.conditions).map(
      ({ left_field, right_field }) => sql`l.${named(context, left_field)} = o.${named(other, right_field)}`,
    );
    if (!tests.length) throw new StepError('请选择匹配字段');
    const own = context.fields.map(({ o_name }) => `l.${quoted(o_name)}`);
    const added = columns.map(({ o_name }) => `o.${quoted(o_name)}`);
    // A row with several matches is repeated together with its place, so all rows are numbered
    // anew: by their place here, then by that of the match.
    const order = `row_number() over (order by l.${ROW}, o.${ROW}) as ${ROW}`;
    const join = config.kind === 'inner' ? 'join' : 'left join';
    return {
      select: sql`select ${[...own, order, ...added].join(', ')} from ${context.input} l ${join} (${other.select}) o on ${list(tests, ' and ')}`,
      fields: extended(context, columns),
    };
  },
  union(config, context) {
    const other = context.sheet(config.sheet);
    // The keys are field objects, which works because `fieldOf` gives those of `context.fields`.
    // When a left field is mapped twice, the later mapping holds.
    const pairs = new Map(
      recordsIn(config.mappings).map(({ left_field, right_field }) => [
        fieldOf(context, left_field),
        fieldOf(other, right_field),
      ]),
    );
    const { input } = context;
    // These are copies and so no keys of `pairs`, which is why the lookups below go through
    // `context.fields`. A column without a partner is compared with itself and keeps its mask.
    const fields = context.fields.map((field) => ({ ...field, mask: jointMask([field, pairs.get(field) ?? field]) }));
    const own = fields.map(({ o_name }) => quoted(o_name)).join(', ');
    const otherOf = (field: StepField) => pairs.get(field)?.o_name;
    const others = context.fields.map((field) => (pairs.has(field) ? quoted(otherOf(field)!) : 'null')).join(', ');
    // Puts the other rows behind the last one here: after places 1 to 4, its places 1 to 3 become
    // 5 to 7. An empty input has no maximum, which counts as 0.
    const below = `(select coalesce(max(${ROW}), 0) from ${input}) + ${ROW}`;
    return {
      select: sql`select ${own}, ${ROW} from ${input} union all select ${others}, ${below} from (${other.select})`,
      fields,
    };
  },
  group_by(config, context) {
    const groups = keysIn(config.group_fields).map((key) => fieldOf(context, key));
    const totals = recordsIn(config.aggregations).map((entry) => {
      const field = fieldOf(context, entry.field);
      const code = entry.function || 'sum';
      const name = textIn(entry.name) || `${code}_${field.o_name}`;
      const shown = textIn(entry.name) || `${code}_${field.name}`;
      const added = column(name, totalType(code, field), { name: shown });
      return made(added, total(code, named(context, field.o_name), field), totalled(code, field));
    });
    // Only the group fields remain beside the totals, so a total may take the name of any other
    // field, even of the one it adds up.
    const fields = extended(
      { ...context, fields: groups },
      totals.map(({ field }) => field),
    );
    const keys = groups.map(({ o_name }) => quoted(o_name));
    // A group stands where its first row stood. Without group fields the whole input gives one
    // row.
    const columns = list([...keys, ...totals.map((entry) => entry.sql), `min(${ROW}) as ${ROW}`]);
    const by = keys.length ? `group by ${keys.join(', ')}` : '';
    return { select: sql`select ${columns} from ${context.input} ${by}`, fields };
  },
  filter: (config, context) => ({
    select: sql`select * from ${context.input} where ${conditions(config, context)}`,
    fields: context.fields,
  }),
  sort(config, context) {
    const rules = recordsIn(config.rules).map(({ field, direction }) => {
      const key = named(context, field);
      // The first key is 0 for a filled value and 1 for null or an empty text, so empty ones come
      // last in both directions.
      return sql`coalesce(${key}, '') = '', ${key} ${direction === 'desc' ? 'desc' : 'asc'}`;
    });
    if (!rules.length) throw new StepError('请选择排序字段');
    // The columns are named because a star would bring the old `ROW` along beside the new one. The
    // old one is the last sort key, so equal rows keep their order.
    const own = context.fields.map(({ o_name }) => quoted(o_name)).join(', ');
    const order = sql`row_number() over (order by ${list([...rules, ROW])})`;
    return { select: sql`select ${own}, ${order} as ${ROW} from ${context.input}`, fields: context.fields };
  },
  field_settings(config, context) {
    const rows = recordsIn(config.fields).map((entry) => ({
      ...(entry as FieldChange),
      source: fieldOf(context, entry.field),
    }));
    const kept = rows.filter(({ valid }) => valid !== false);
    // Fields that no entry mentions stay, behind the listed ones. A dropped field is mentioned, so
    // it doesn't come back here.
    const others = context.fields.filter((field) => !rows.some(({ source }) => source === field));
    const fields = kept.map(({ source, o_name, name, data_type }): StepField => {
      const type = Number(data_type ?? source.data_type) as FieldType;
      const axis_type = type === source.data_type ? source.axis_type : type === 2 ? 2 : 1;
      return {
        ...source,
        o_name: textIn(o_name) || source.o_name,
        name: textIn(name) || source.name,
        data_type: type,
        axis_type,
      };
    });
    const columns = kept.map(({ source }, place) => {
      const { o_name, data_type } = fields[place]!;
      const key = quoted(source.o_name);
      // Masked values go on as they are, because their marks have to last through the steps; dates
      // aren't cast either.
      const isSame = data_type === source.data_type || data_type === FieldType.date || source.mask;
      const cast = data_type === FieldType.number ? numberOrText(key) : `cast(${key} as text)`;
      return `${isSame ? key : cast} as ${quoted(o_name)}`;
    });
    // Names are checked against the outcome alone, so two fields can swap their names in one step.
    const all = extended({ ...context, fields: [] }, [...fields, ...others]);
    const rest = others.map(({ o_name }) => quoted(o_name));
    return { select: sql`select ${[...columns, ...rest, ROW].join(', ')} from ${context.input}`, fields: all };
  },
  // It is left minus right: from 2026-01-31 10:00 to 2026-06-15 12:00 there are 4 whole months.
  // The current time is no field and so adds no source.
  time_diff: (config, context) =>
    withColumn(
      context,
      column(textIn(config.name), 2),
      difference(time(config.left_field, context), time(config.right_field, context), String(config.unit ?? 'day')),
      context.fields.filter(({ o_name }) => o_name === config.left_field || o_name === config.right_field),
    ),
  extract_time: (config, context) =>
    withColumn(
      context,
      column(textIn(config.name), 2, { axis_type: 1 }),
      partOf(named(context, config.field), String(config.part ?? 'month')),
      [fieldOf(context, config.field)],
    ),
  pivot(config, context) {
    const rows = keysIn(config.row_fields).map((key) => fieldOf(context, key));
    const by = fieldOf(context, config.column_field);
    const field = fieldOf(context, config.value_field);
    const values = keysIn(config.values);
    if (!values.length) throw new StepError('请选择要转为列的值');
    const names = keysIn(config.output_names);
    const columns = values.map((_value, place) =>
      column(names[place] || values[place]!, totalType(config.function, field)),
    );
    const cells = values.map((one, place) => {
      // Rows with another value give null, which the totals pass over. With "华东" at 3 and 4 and
      // "华南" at 5, the two columns get 7 and 5.
      const cell = sql`case when cast(${quoted(by.o_name)} as text) = ${value(one)} then ${quoted(field.o_name)} end`;
      // The column field is a source even of counts, since the place of a value tells what that
      // field holds.
      return made(columns[place]!, total(config.function, cell, field), [by, ...totalled(config.function, field)]);
    });
    const keys = rows.map(({ o_name }) => quoted(o_name));
    const groups = keys.length ? `group by ${keys.join(', ')}` : '';
    const selected = list([...keys, ...cells.map((cell) => cell.sql), `min(${ROW}) as ${ROW}`]);
    return {
      select: sql`select ${selected} from ${context.input} ${groups}`,
      fields: extended(
        { ...context, fields: rows },
        cells.map((cell) => cell.field),
      ),
    };
  },
  unpivot(config, context) {
    const kept = keysIn(config.id_fields).map((key) => fieldOf(context, key));
    const turned = keysIn(config.value_fields).map((key) => fieldOf(context, key));
    if (!turned.length) throw new StepError('请选择要转为行的字段');
    // Fields of different types can only share a column as texts.
    const type = turned.every(({ data_type }) => data_type === turned[0]!.data_type) ? turned[0]!.data_type : 3;
    const mask = jointMask(turned);
    const added = [column(textIn(config.attribute_name), 3), column(textIn(config.value_name), type, { mask })];
    const fields = extended({ ...context, fields: kept }, added);
    const keys = kept.map(({ o_name }) => `${quoted(o_name)}, `).join('');
    const [attribute, amount] = added.map(({ o_name }) => quoted(o_name));
    // Leaves room for one place per turned field: with two fields, row 3 gives places 6 and 7, and
    // row 4 gives 8 and 9. The rows made from one row stay together, in the order of the fields.
    const parts = turned.map(
      ({ o_name, name }, place) =>
        sql`select ${keys}${value(name)} as ${attribute!}, ${quoted(o_name)} as ${amount!}, ${ROW} * ${String(turned.length)} + ${String(place)} as ${ROW} from ${context.input}`,
    );
    return { select: list(parts, ' union all '), fields };
  },
  split(config, context) {
    const field = fieldOf(context, config.field);
    const parts = partsOf(named(context, field.o_name), config.separator);
    const own = context.fields.map(({ o_name }) => quoted(o_name));
    const part = (text: string, to: StepField) =>
      made({ ...to, data_type: 3, axis_type: 1 }, sql`trim(${text})`, [field]);
    if (config.into === 'rows') {
      // Only the SQL text of this part is used below. That loses nothing, as it is built from
      // plain text and has no bound values.
      const rest = part('j.value', field);
      const columns = context.fields.map((entry) => (entry === field ? rest.sql.sql : `l.${quoted(entry.o_name)}`));
      const order = `row_number() over (order by l.${ROW}, j.key) as ${ROW}`;
      const split = sql`select *, ${parts} as "__parts" from ${context.input}`;
      return {
        select: sql`select ${[...columns, order].join(', ')} from (${split}) l, json_each(l."__parts") j`,
        fields: context.fields.map((entry) => (entry === field ? rest.field : entry)),
      };
    }
    // The number of names decides how many parts are kept. Further parts are dropped, and a row
    // with fewer parts has null in the rest.
    const columns = keysIn(config.output_names).map((name) => column(name, 3));
    if (!columns.length) throw new StepError('请输入列名');
    const added = columns.map((entry, place) => part(`json_extract("__parts", '$[${place}]')`, entry));
    const selected = list([...own, ROW, ...added.map((entry) => entry.sql)]);
    return {
      select: sql`select ${selected} from (select *, ${parts} as "__parts" from ${context.input})`,
      fields: extended(
        context,
        added.map((entry) => entry.field),
      ),
    };
  },
  deduplicate(config, context) {
    const keys = keysIn(config.fields).map((key) => named(context, key));
    if (!keys.length) throw new StepError('请选择判断重复的字段');
    // The first row by `ROW` stays, so a sort before this step decides which one that is. A
    // partition puts nulls together, so rows without a key count as duplicates of each other.
    const first = sql`select *, row_number() over (partition by ${list(keys)} order by ${ROW}) as "__first" from ${context.input}`;
    const own = selectAll(context.fields, 'd');
    return { select: sql`select ${own} from (${first}) d where d."__first" = 1`, fields: context.fields };
  },
};
