/** Of a shown record, only the rows of its sub-tables that the filter asks for. */
import { listOf } from '../../../kernel/records';
import { comparedValue } from '../../render/displayValue';
import { readPath } from '../../render/schema/paths';
import { distance, holdsAt } from '../../render/values/distance';
import { type RecordField, rowsAt } from './fields';
import { askedCondition, type FilterCondition, type FilterState } from './filters';

const textOf = (value: unknown): string => (value === undefined || value === null ? '' : String(value));

/** Of several people, files or a linked record each part counts by itself, as it does for the server. */
function textsOf(value: unknown): string[] {
  if (typeof value !== 'object' || value === null) return [textOf(value)];
  return Object.values(value).flatMap(textsOf);
}

export function itemMatches(cell: unknown, { operator, value, dataType }: FilterCondition): boolean {
  const [texts, wanted] = [textsOf(cell), textOf(value)];
  const difference = distance(cell, value, { operator, dataType });
  const isEqual = difference === undefined ? texts.includes(wanted) : difference === 0;
  switch (operator) {
    case 'contains':
      return texts.some((text) => text.toLowerCase().includes(wanted.toLowerCase()));
    case 'eq':
      return isEqual;
    case 'neq':
      return !isEqual;
    case 'in':
      return listOf(value).some((choice) => texts.includes(textOf(choice)));
    case 'empty':
      return !texts.some(Boolean);
    case 'not_empty':
      return texts.some(Boolean);
    default:
      return difference !== undefined && holdsAt(operator, difference);
  }
}

/**
 * The places of the rows that stay, for all sub-tables of a record alike, since they stand beside one another; nothing
 * when the filter says nothing about them.
 */
export function itemsToShow(
  values: unknown,
  fields: readonly RecordField[],
  { logic, conditions }: FilterState,
): ReadonlySet<number> | undefined {
  const byTable = new Map<string, [FilterCondition, RecordField][]>();
  for (const condition of conditions) {
    const field = fields.find(({ path }) => path === condition.field);
    if (field?.subTable === undefined || field.nestedList !== undefined) continue;
    byTable.set(field.subTable, [...(byTable.get(field.subTable) ?? []), [condition, field]]);
  }
  const found = [...byTable].flatMap(([list, tests]): Set<number>[] => {
    const rows = rowsAt(values, list);
    if (!rows.length) return [];
    const matches = (row: unknown) => {
      const test = ([condition, own]: (typeof tests)[number]) =>
        itemMatches(comparedValue(own.field, readPath(row, own.inner)), askedCondition(condition, own));
      return logic === 'and' ? tests.every(test) : tests.some(test);
    };
    return [new Set(rows.flatMap((row, place) => (matches(row) ? [place] : [])))];
  });
  if (!found.length) return undefined;
  const every = [...new Set(found.flatMap((places) => [...places]))];
  return new Set(logic === 'and' ? every.filter((place) => found.every((places) => places.has(place))) : every);
}
