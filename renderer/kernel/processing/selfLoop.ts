/*
 * Turns a hierarchy told by the rows of one sheet into extra columns, one for each result field
 * and level. After the settings pass the check, a run gets a chain of rows for each row, top
 * first, either from one code column or from a node and a parent column. The longest chain decides
 * how many columns there are, and each row then reads its values from its own chain. Switching
 * between the two ways carries over the fields that still fit and clears the built relation.
 */
import type { DatasheetColumn, Diagnostic } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import { buildOneColumnChains, buildRelationChains, type Chain, resolveOneColumnRelation } from './hierarchy';
import { error, fieldNamed, keysIn, missingKeys, type ProcessKind, type Row } from './records';

/**
 * Settings without a mode, or with an unknown one, count as one column.
 */
const isOneColumn = ({ mode }: Json): boolean => mode !== 'two_column';

/** The name of a field's column for a level; the top has the number 1. */
export const levelColumnPrefix = (config: Json, field: string): string =>
  field + (isOneColumn(config) ? '-层级' : '__level_');

/** Spreads a hierarchy inside one sheet: each result field gets a column for each level. */
export const selfLoop: ProcessKind = {
  code: 'self_loop',
  labelKey: 'processingSelfLoop',
  fallback: '自循环列',
  defaults: () => ({
    ...{ mode: 'one_column', levelIdField: undefined, nodeField: undefined, parentField: undefined },
    ...{ resultFields: [], divideLength: 1, levelNames: [], maxDepth: 20, relationBuilt: false },
  }),
  // Stops at the first problem, so there is one diagnostic at most. The test for an empty
  // levelIdField has to come first: String() would turn it into the field name "undefined".
  check(config, fields) {
    const isOne = isOneColumn(config);
    if (isOne && !config.levelIdField) return [error('level_field_required', '请选择分层依据字段')];
    const resultFields = keysIn(config.resultFields);
    const lost = missingKeys(fields, isOne ? [String(config.levelIdField), ...resultFields] : resultFields);
    if (lost.length) return [error('field_missing', `字段不存在：${lost.join('、')}`, { fields: lost })];
    // No rows are needed here; the fields and settings alone show whether there is a relation.
    if (!isOne && !resolveOneColumnRelation([], fields, config).relation) {
      return [error('relation_required', '请选择两个不同的字段作为节点标识和父节点标识')];
    }
    if (!resultFields.length) return [error('result_fields_required', '请选择结果字段')];
    // Blank names vanish, as flatMap flattens the empty list. "公司", "" and " 公司" leave two equal
    // names, and the second is reported.
    const names = keysIn(config.levelNames).flatMap((name) => name.trim() || []);
    const taken = names.find(
      (name, place) => names.indexOf(name) < place || fields.some((field) => field.name === name),
    );
    return taken === undefined ? [] : [error('duplicate_column', `列名重复：${taken}`, { name: taken })];
  },
  run(rows, fields, config, isSample) {
    const found: Diagnostic[] = [];
    const chains = chainsOf(rows, fields, config, found);
    // What is missing in a sample may stand further down in the sheet.
    const diagnostics = found.map((entry) =>
      isSample && entry.code === 'orphan' ? { ...entry, level: 'warning' as const } : entry,
    );
    // A loop, because spreading one argument for each row into Math.max can exceed the engine's
    // limit on a large sheet. Without chains the depth stays 0 and no columns are added.
    let depth = 0;
    for (const chain of chains) depth = Math.max(depth, chain.length);
    const columns = keysIn(config.resultFields).flatMap((key) => levelColumns(config, fields, key, depth));
    // Chains are matched to rows by position, so they have to come in row order. The row is copied
    // first, which leaves the input unchanged; a level beyond the chain, or a gap in it, gives
    // null.
    const data = rows.map((row, place) => {
      const result = { ...row };
      const chain = chains[place];
      for (const { source, level, column } of columns) result[column.o_name] = chain?.[level]?.[source] ?? null;
      return result;
    });
    return { data, fields: [...fields, ...columns.map(({ column }) => column)], diagnostics };
  },
};

function chainsOf(
  rows: readonly Row[],
  fields: readonly DatasheetColumn[],
  config: Json,
  diagnostics: Diagnostic[],
): Chain[] {
  if (isOneColumn(config)) return buildOneColumnChains(rows, String(config.levelIdField), config, diagnostics);
  const { relation } = resolveOneColumnRelation(rows, fields, config);
  if (!relation) return [];
  // Text that is no number, 0 and a missing value all give 20; 7.9 gives 7, and -5 is raised to 1.
  const maxDepth = Math.max(1, Math.trunc(Number(config.maxDepth)) || 20);
  return buildRelationChains(rows, relation.nodeField, relation.parentField, maxDepth, diagnostics);
}

function levelColumns(config: Json, fields: readonly DatasheetColumn[], key: string, depth: number) {
  const field = fieldNamed(fields, key);
  if (!field) return [];
  // Blank names stay in the list here, unlike in the check, because a name's position is its
  // level.
  const names = keysIn(config.levelNames).map((name) => name.trim());
  // With several result fields the field's name is appended, or their columns for one level would
  // share a title.
  const isOnly = keysIn(config.resultFields).length === 1;
  return Array.from({ length: depth }, (_, level) => {
    const own = names[level] && (isOnly ? names[level] : `${names[level]}-${field.name}`);
    const { data_type, axis_type } = field;
    const column: DatasheetColumn = {
      o_name: levelColumnPrefix(config, key) + (level + 1),
      name: own || `${field.name}-层级${level + 1}`,
      ...{ data_type, axis_type, produce_type: 1, valid: true },
    };
    // The level counts from 0 as an index into the chain, while key and default title count from
    // 1.
    return { source: key, level, column };
  });
}

type Offered = (key: unknown) => boolean;

/** The settings after a switch between the two ways to tell the hierarchy; what still fits is kept. */
export function switchMode(
  config: Json,
  mode: 'one_column' | 'two_column',
  offered: { code: Offered; relation: Offered; result: Offered },
): Json {
  // Both are read from the old settings because they trade places: the node field becomes the
  // level field, or the other way round.
  const { nodeField, levelIdField } = config;
  const keep = (key: unknown, fits: Offered) => (key && fits(key) ? key : undefined);
  const isOne = mode === 'one_column';
  return {
    ...config,
    ...{ mode, relationBuilt: false, parentField: undefined, levelNames: [] },
    levelIdField: isOne ? keep(nodeField, offered.code) : undefined,
    nodeField: isOne ? undefined : keep(levelIdField, offered.relation),
    resultFields: keysIn(config.resultFields).filter(isOne ? offered.code : offered.result),
  };
}
