import { cellAggType } from '../../../kernel/aggregation';
import { type ColumnName, DataFrame } from '../../../kernel/frame/DataFrame';
import { amountOf } from '../../../kernel/numbers';
import type { BoundField, DataBlock, FieldLists } from '../../contracts';
import { getColumnName, getMeasureLabel } from '../base/texts';

/** The ids of the columns that a run needs, by role. */
export interface ColumnLists {
  selectColumns: string[];
  /** The dimensions as they are drawn: of a drilled one its current level. */
  renderIndexs: BoundField[];
  indexs: string[];
}

export interface ColumnRequest {
  option: FieldLists;
  /** The drilled dimensions by position, each with the level to draw. */
  dict?: Readonly<Record<number, BoundField>>;
  /** Dimensions to draw in place of the bound ones. */
  __indexs?: BoundField[];
  /** Receives the name under which every column is shown, by its id. */
  renames: Record<string, string>;
}

/** The name of a field together with its aggregation, by which conditions and templates mean one column of many. */
export function columnRename(name: string, aggregate: unknown): string {
  const aggregation = cellAggType.resolveAggName(aggregate);
  return aggregation ? `${name}(${aggregation})` : name;
}

/** The measures with the names they are shown under: of a field that is bound twice each says what it shows of it. */
export function reNameAggColumns<Field extends BoundField>(columns: readonly Field[]): (Field & { newName: string })[] {
  const names = columns.map(getColumnName);
  return columns.map((column, position) => {
    const name = names[position]!;
    const label = getMeasureLabel(column);
    const isRepeated = names.filter((other) => other === name).length > 1;
    return { ...column, newName: isRepeated && label ? `${name}(${label})` : name };
  });
}

/**
 * The column of a dataset that a field stands for: one among these names, or nothing. The name of a field may be an
 * author's own, and may then even be that of another column.
 */
export const sourceColumn = ({ field, uuid, name, o_name }: BoundField, columns: readonly ColumnName[]) =>
  [field, uuid, name, o_name].find((key) => key !== undefined && columns.includes(key));

/**
 * Whether a reader gets no answer about a column: he may not see it, or sees masks in place of its values, of which nobody can
 * say how many are different.
 */
export const isUnanswered = (mask: { mask_type: string } | undefined, aggregate?: unknown): boolean =>
  mask !== undefined && (mask.mask_type === 'col_permission' || cellAggType.resolveAggName(aggregate) === 'dcount');

/**
 * The value of a column of numbers. Many databases deliver these as texts, "12.50", and people write "1,399.48": some of a column
 * or all. What stands for no number stays as it is, codes too; what was left empty is no smallest value.
 */
export const readNumber = (value: unknown): unknown => (value === '' ? null : (amountOf(value) ?? value));

export const levelsOf = (field: BoundField): BoundField[] => (field.drill?.length ? field.drill : [field]);

const idsOf = (fields: readonly BoundField[]) => fields.map(({ uuid }) => uuid);

/** A level stands where its dimension does, also across the top of a table. */
const placedAs = ({ axis }: BoundField, level: BoundField): BoundField =>
  level.axis === axis ? level : { ...level, axis };

/** The column lists of a widget. */
export function getColumns({ option, dict = {}, __indexs, renames }: ColumnRequest): ColumnLists {
  const renderIndexs =
    __indexs ??
    option.indexs.map((dimension, position) => placedAs(dimension, dict[position] ?? levelsOf(dimension)[0]!));
  for (const field of [...option.selectors, ...renderIndexs, ...option.tooltips, ...option.filters]) {
    renames[field.uuid] = getColumnName(field);
  }
  for (const { uuid, newName } of reNameAggColumns(option.columns)) renames[uuid] = newName;
  return { renderIndexs, selectColumns: idsOf(option.selectors), indexs: idsOf(renderIndexs) };
}

/** From the id of a field to its sort setting, dimensions first. */
export type SortSettings = Map<string, unknown>;

export function getAsec(fields: readonly BoundField[]): SortSettings {
  const settings: SortSettings = new Map();
  for (const { uuid, sort } of fields) if (sortDirection(sort)) settings.set(uuid, sort);
  return settings;
}

/** 1 ascending, -1 descending; nothing for an unsorted field. */
export function sortDirection(sort: unknown): 1 | -1 | undefined {
  if (sort === 'asc' || Number(sort) === 1) return 1;
  return sort === 'desc' || Number(sort) === 2 ? -1 : undefined;
}

const fieldLists = ['indexs', 'columns', 'filters', 'selectors', 'tooltips'] as const;

export type FieldListKey = (typeof fieldLists)[number];

/** The first field that goes by this name together with its aggregation; a dimension also by those of its levels. */
export function findItemByName(fields: readonly BoundField[] | undefined, name: string): BoundField | undefined {
  return fields?.find((field) => levelsOf(field).some((level) => columnRename(level.name, level.aggregate) === name));
}

export function getUuidByName(
  option: FieldLists,
  name: string,
  types: readonly FieldListKey[] = fieldLists,
): string | undefined {
  for (const type of types) {
    const field = findItemByName(option[type], name);
    if (field) return field.uuid;
  }
  return undefined;
}

/** Brings the rows of a request to one form. Of repeated column names only the first can be meant by a field. */
export function _transformData(data: unknown): DataBlock {
  if (!data) return { columns: [], data: [] };
  if (Array.isArray(data)) {
    const { $columns, $data } = new DataFrame(data);
    return { columns: $columns.map(String), data: $data };
  }
  const block = data as Partial<DataBlock>;
  if (!Array.isArray(block.columns) || !Array.isArray(block.data)) return { columns: [], data: [] };
  const seen = new Set<string>();
  const columns = block.columns.map((name) => {
    const own = seen.has(name) ? crypto.randomUUID() : name;
    seen.add(own);
    return own;
  });
  return { columns, data: block.data };
}
