/** What each step of a visual table does, as a query over the rows that the step before it gives. */
import type { DatasheetColumn } from '../../../renderer/contracts/data';
import type { FieldType, Json } from '../../../renderer/contracts/widget';
import { keysIn } from '../../../renderer/kernel/processing/records';
import { type Aggregation, VISUAL_CURRENT_TIME_FIELD } from '../../../renderer/kernel/stepFormula';
import type { Select } from '../Database';
import { timeText } from '../tables';
import { quoted, whereText, wholeNumber } from '../where';
import { list, sql, value } from './compose';
import { FormulaError, formulaSql } from './formula';
import { difference, partOf } from './times';

/** A table on the way: rows with the keys of their fields, and their place in `ROW`. */
export interface StepTable {
  select: Select;
  fields: DatasheetColumn[];
}

/** The order of the rows. A query has none by itself, and "the first row stays" needs one. */
export const ROW = '"__row"';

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
  fields: DatasheetColumn[];
  now: Date;
  /** Another sheet; refused when its rows come from this table. */
  sheet(id: unknown): StepTable;
}

interface FieldChange {
  o_name?: string;
  name?: string;
  data_type?: FieldType;
  valid?: boolean;
}

type StepRule = (config: Json, context: StepContext) => StepTable;
type Records = Json[];

const recordsIn = (found: unknown): Records => (Array.isArray(found) ? found : []);
const textIn = (found: unknown): string => String(found ?? '').trim();

const column = (o_name: string, data_type: FieldType, more: Partial<DatasheetColumn> = {}): DatasheetColumn => ({
  ...{ o_name, name: o_name, data_type, axis_type: data_type === 2 ? 2 : 1, produce_type: 1, valid: true, ...more },
});

function fieldOf({ fields }: Pick<StepContext, 'fields'>, key: unknown): DatasheetColumn {
  const found = fields.find(({ o_name }) => o_name === key);
  if (!found) throw new StepError(`字段不存在：${key ?? ''}`, [String(key ?? '')]);
  return found;
}
const named = (context: Pick<StepContext, 'fields'>, key: unknown): Select => ({
  sql: quoted(fieldOf(context, key).o_name),
  values: [],
});

/** All that is there, with columns beside it. A name that exists already is refused. */
function extended(context: StepContext, columns: readonly DatasheetColumn[]): DatasheetColumn[] {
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

const withColumn = (context: StepContext, added: DatasheetColumn, expression: Select): StepTable => ({
  select: sql`select *, ${expression} as ${quoted(added.o_name)} from ${context.input}`,
  fields: extended(context, [added]),
});

function formula(expression: unknown, context: StepContext): Select {
  try {
    return formulaSql(String(expression ?? ''), new Set(context.fields.map(({ o_name }) => o_name)), context.now);
  } catch (error) {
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
  // A column of texts may have amounts: "1,250.00" would count as 1.
  const addsTexts = data_type === 3 && (name === 'sum' || name === 'avg');
  return aggregate(addsTexts ? sql`amount(${operand}, 0)` : operand);
}

/** The smallest and the largest of a field are of its kind; all else counts or adds. */
const totalType = (code: unknown, field: DatasheetColumn): FieldType =>
  code === 'min' || code === 'max' ? field.data_type : 2;

function condition(entry: Json, context: StepContext): Select {
  if (entry.formula !== undefined) return sql`coalesce(${formula(entry.formula, context)}, 0)`;
  const { o_name, data_type } = fieldOf(context, entry.field);
  const test = { column: o_name, data_type, type: Number(entry.operator ?? 1), value: entry.value };
  return whereText([{ params: [test] }], context.now);
}

const conditions = ({ logic, conditions: found }: Json, context: StepContext): Select => {
  const tests = recordsIn(found).map((entry) => sql`(${condition(entry, context)})`);
  if (!tests.length) throw new StepError('请完善条件');
  return sql`(${list(tests, logic === 'or' ? ' or ' : ' and ')})`;
};

const time = (operand: unknown, context: StepContext): Select =>
  operand === VISUAL_CURRENT_TIME_FIELD ? value(timeText(context.now)) : named(context, operand);

/** The chosen fields of another sheet, to stand beside those of this one. */
const taken = (config: Json, other: StepTable): DatasheetColumn[] =>
  keysIn(config.select_fields).map((key) => fieldOf(other, key));

const selectAll = (fields: readonly DatasheetColumn[], table: string): string =>
  [...fields.map(({ o_name }) => `${table}.${quoted(o_name)}`), `${table}.${ROW}`].join(', ');

const partsOf = (operand: Select, separator: unknown): Select => {
  const sign = String(separator ?? '');
  if (!sign) throw new StepError('请输入分隔符');
  const marked = sql`json_quote(replace(coalesce(cast(${operand} as text), ''), ${value(sign)}, char(31)))`;
  return sql`'[' || replace(${marked}, '\\u001f', '","') || ']'`;
};

export const stepRules: Record<string, StepRule> = {
  formula_column(config, context) {
    const type = Number(config.data_type ?? 2) as FieldType;
    return withColumn(context, column(textIn(config.name), type), formula(config.expression, context));
  },
  aggregate_column(config, context) {
    const groups = keysIn(config.group_fields).map((key) => named(context, key));
    const field = fieldOf(context, config.field);
    const added = column(textIn(config.name), totalType(config.function, field));
    const operand = named(context, field.o_name);
    // A window has no distinct count: the highest rank among the values is the same.
    const isDistinct = config.function === 'dcount';
    const by = groups.length ? sql`partition by ${list(groups)}` : '';
    if (!isDistinct) return withColumn(context, added, sql`${total(config.function, operand, field)} over (${by})`);
    const rank = sql`case when ${operand} is not null then dense_rank() over (${by} order by ${operand} nulls last) end`;
    const ranked = sql`select *, ${rank} as "__rank" from ${context.input}`;
    const fields = extended(context, [added]);
    const highest = sql`coalesce(max("__rank") over (${by}), 0)`;
    const kept = selectAll(context.fields, 'r');
    return { select: sql`select ${kept}, ${highest} as ${quoted(added.o_name)} from (${ranked}) r`, fields };
  },
  assign_column(config, context) {
    const operand = sql`cast(${named(context, config.field)} as text)`;
    const rules = recordsIn(config.rules).map(
      (rule) => sql`when ${operand} = ${value(String(rule.value ?? ''))} then ${value(String(rule.result ?? ''))}`,
    );
    if (!rules.length) throw new StepError('请至少添加一条赋值规则');
    const result = sql`case ${list(rules, ' ')} else ${value(String(config.other ?? '') || null)} end`;
    return withColumn(context, column(textIn(config.name), 3), result);
  },
  condition_label(config, context) {
    const labels = recordsIn(config.labels).map(
      (label) => sql`when ${conditions(label, context)} then ${value(String(label.label ?? ''))}`,
    );
    if (!labels.length) throw new StepError('请至少添加一个标签');
    const result = sql`case ${list(labels, ' ')} else ${value(String(config.other ?? '') || null)} end`;
    return withColumn(context, column(textIn(config.name), 3), result);
  },
  add_columns(config, context) {
    const other = context.sheet(config.sheet);
    const columns = taken(config, other);
    const match = named(other, config.right_field);
    const first = sql`select *, row_number() over (partition by ${match} order by ${ROW}) as "__first" from (${other.select})`;
    const added = columns.map(({ o_name }) => `o.${quoted(o_name)}`).join(', ');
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
    const order = `row_number() over (order by l.${ROW}, o.${ROW}) as ${ROW}`;
    const join = config.kind === 'inner' ? 'join' : 'left join';
    return {
      select: sql`select ${[...own, order, ...added].join(', ')} from ${context.input} l ${join} (${other.select}) o on ${list(tests, ' and ')}`,
      fields: extended(context, columns),
    };
  },
  union(config, context) {
    const other = context.sheet(config.sheet);
    const pairs = new Map(
      recordsIn(config.mappings).map(({ left_field, right_field }) => [
        fieldOf(context, left_field).o_name,
        quoted(fieldOf(other, right_field).o_name),
      ]),
    );
    const { input, fields } = context;
    const own = fields.map(({ o_name }) => quoted(o_name)).join(', ');
    const others = fields.map(({ o_name }) => pairs.get(o_name) ?? 'null').join(', ');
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
      return { added, sql: sql`${total(code, named(context, field.o_name), field)} as ${quoted(name)}` };
    });
    const fields = extended(
      { ...context, fields: groups },
      totals.map(({ added }) => added),
    );
    const keys = groups.map(({ o_name }) => quoted(o_name));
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
      return sql`coalesce(${key}, '') = '', ${key} ${direction === 'desc' ? 'desc' : 'asc'}`;
    });
    if (!rules.length) throw new StepError('请选择排序字段');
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
    const others = context.fields.filter((field) => !rows.some(({ source }) => source === field));
    const fields = kept.map(({ source, o_name, name, data_type }): DatasheetColumn => {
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
      const isSame = data_type === source.data_type || data_type === 1;
      const cast = data_type === 2 ? wholeNumber(key) : `cast(${key} as text)`;
      return `${isSame ? key : cast} as ${quoted(o_name)}`;
    });
    const all = extended({ ...context, fields: [] }, [...fields, ...others]);
    const rest = others.map(({ o_name }) => quoted(o_name));
    return { select: sql`select ${[...columns, ...rest, ROW].join(', ')} from ${context.input}`, fields: all };
  },
  time_diff: (config, context) =>
    withColumn(
      context,
      column(textIn(config.name), 2),
      difference(time(config.left_field, context), time(config.right_field, context), String(config.unit ?? 'day')),
    ),
  extract_time: (config, context) =>
    withColumn(
      context,
      column(textIn(config.name), 2, { axis_type: 1 }),
      partOf(named(context, config.field), String(config.part ?? 'month')),
    ),
  pivot(config, context) {
    const rows = keysIn(config.row_fields).map((key) => fieldOf(context, key));
    const by = named(context, config.column_field);
    const field = fieldOf(context, config.value_field);
    const values = keysIn(config.values);
    if (!values.length) throw new StepError('请选择要转为列的值');
    const names = keysIn(config.output_names);
    const columns = values.map((_value, place) =>
      column(names[place] || values[place]!, totalType(config.function, field)),
    );
    const cells = values.map((one, place) => {
      const cell = sql`case when cast(${by} as text) = ${value(one)} then ${named(context, field.o_name)} end`;
      return sql`${total(config.function, cell, field)} as ${quoted(columns[place]!.o_name)}`;
    });
    const keys = rows.map(({ o_name }) => quoted(o_name));
    const groups = keys.length ? `group by ${keys.join(', ')}` : '';
    return {
      select: sql`select ${list([...keys, ...cells, `min(${ROW}) as ${ROW}`])} from ${context.input} ${groups}`,
      fields: extended({ ...context, fields: rows }, columns),
    };
  },
  unpivot(config, context) {
    const kept = keysIn(config.id_fields).map((key) => fieldOf(context, key));
    const turned = keysIn(config.value_fields).map((key) => fieldOf(context, key));
    if (!turned.length) throw new StepError('请选择要转为行的字段');
    const type = turned.every(({ data_type }) => data_type === turned[0]!.data_type) ? turned[0]!.data_type : 3;
    const added = [column(textIn(config.attribute_name), 3), column(textIn(config.value_name), type)];
    const fields = extended({ ...context, fields: kept }, added);
    const keys = kept.map(({ o_name }) => `${quoted(o_name)}, `).join('');
    const [attribute, amount] = added.map(({ o_name }) => quoted(o_name));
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
    if (config.into === 'rows') {
      const columns = context.fields.map(({ o_name }) =>
        o_name === field.o_name ? `trim(j.value) as ${quoted(o_name)}` : `l.${quoted(o_name)}`,
      );
      const order = `row_number() over (order by l.${ROW}, j.key) as ${ROW}`;
      const split = sql`select *, ${parts} as "__parts" from ${context.input}`;
      return {
        select: sql`select ${[...columns, order].join(', ')} from (${split}) l, json_each(l."__parts") j`,
        fields: context.fields.map((entry) => (entry === field ? { ...entry, data_type: 3, axis_type: 1 } : entry)),
      };
    }
    const columns = keysIn(config.output_names).map((name) => column(name, 3));
    if (!columns.length) throw new StepError('请输入列名');
    const added = columns.map(
      ({ o_name }, place) => `trim(json_extract("__parts", '$[${place}]')) as ${quoted(o_name)}`,
    );
    return {
      select: sql`select ${[...own, ROW, ...added].join(', ')} from (select *, ${parts} as "__parts" from ${context.input})`,
      fields: extended(context, columns),
    };
  },
  deduplicate(config, context) {
    const keys = keysIn(config.fields).map((key) => named(context, key));
    if (!keys.length) throw new StepError('请选择判断重复的字段');
    const first = sql`select *, row_number() over (partition by ${list(keys)} order by ${ROW}) as "__first" from ${context.input}`;
    const own = selectAll(context.fields, 'd');
    return { select: sql`select ${own} from (${first}) d where d."__first" = 1`, fields: context.fields };
  },
};
