import type { TemplateBinding } from '../../../contracts/reportTemplate';
import type { CellBinding, SheetCell, TypeName } from '../../../contracts/sheet';
import type { Id, Json } from '../../../contracts/widget';
import type { Choice } from '../../grid/designer/choices';
import { numberComputes, strComputes } from '../../grid/designer/choices';
import { bindingToV2, fieldTypeToV2, resolveCellExpansion } from '../../template/cells';

/** What a bound cell does with its field: its role, its aggregate, and how it grows. */

export type Role = TemplateBinding['role'];
export type Expansion = 'none' | 'down' | 'right' | 'both';

export const LIST_GROUP = 2;

export const ROLES: readonly Choice<Role>[] = [
  { name: '分组', value: 'dimension' },
  { name: '汇总', value: 'measure' },
  { name: '列表', value: 'detail' },
];

/**
 * The roles that a cell may have where it stands: in a group of this type, or outside all groups. One that has another
 * role there already may have any.
 */
export function rolesIn(groupType: number | undefined, own?: Role): readonly Choice<Role>[] {
  const suits = (role: Role) => groupType === undefined || (role === 'detail') === (groupType === LIST_GROUP);
  return own && !suits(own) ? ROLES : ROLES.filter(({ value }) => suits(value));
}

export const isNumberField = (binding: Pick<CellBinding, 'fieldType'> | null | undefined): boolean =>
  binding?.fieldType === 'number' || String(binding?.fieldType) === '2';

export const aggregatesOf = (binding: Pick<CellBinding, 'fieldType'>): readonly Choice<string>[] =>
  isNumberField(binding) ? numberComputes : strComputes;

/** Names that older templates have for the same. */
const SAME: Record<string, string> = {
  mean: 'avg',
  average: 'avg',
  dcount: 'distinctcount',
  countnotempty: 'counta',
  last: 'tail',
};

/** The aggregate under the name by which authors choose it. */
export const shownAggregate = ({ aggregate = '' }: CellBinding): string => SAME[aggregate.toLowerCase()] ?? aggregate;

export const defaultAggregate = (binding: Pick<CellBinding, 'fieldType'>): string =>
  isNumberField(binding) ? 'sum' : 'max';

/** The binding with a role, and with an aggregate that suits it: the one that it has, where the type allows that. */
export function withRole(binding: CellBinding, role: Role): CellBinding {
  const { aggregate, ...rest } = binding;
  if (role !== 'measure') return { ...rest, role };
  const isAllowed = aggregatesOf(binding).some(({ value }) => value === shownAggregate(binding));
  return { ...rest, role, aggregate: isAllowed ? aggregate : defaultAggregate(binding) };
}

/** The role of a field that was dropped on a cell without one. */
export function droppedRole(groupType: number | undefined, fieldType: TypeName): Role {
  if (groupType === undefined || groupType === LIST_GROUP) return 'detail';
  return fieldType === 'number' ? 'measure' : 'dimension';
}

/** What a cell becomes with another field. It goes on with what it did, and grows as before. */
export function exchangeField(
  field: Pick<CellBinding, 'source' | 'field' | 'fieldType'>,
  cell: SheetCell | null,
  groupType: number | undefined,
): { binding: CellBinding; expansion: Expansion } {
  const { source, field: name, fieldType = 'text' } = field;
  const next: CellBinding = { source, field: name, value: `${source}.${name}`, fieldType };
  const known = cell?.binding?.field || cell?.binding?.role ? cell.binding : undefined;
  if (!known) return { binding: withRole(next, droppedRole(groupType, fieldType)), expansion: 'down' };
  const { merge, sort, aggregate } = known;
  const role = roleOf(known);
  const kept = { ...next, ...(sort && { sort }), ...(merge && role !== 'measure' && { merge }) };
  return { binding: withRole({ ...kept, aggregate }, role), expansion: expansionOf(cell) };
}

export const expansionOf = (cell: SheetCell | null): Expansion => resolveCellExpansion({ ...cell }) as Expansion;

/** Older records tell the role by codes. */
export const roleOf = (binding: CellBinding): Role => binding.role ?? bindingToV2({ ...binding } as Json).role;

/** The field type of a dataset's column. */
export const typeOfColumn = (column: { data_type?: Id } | undefined): TypeName => {
  const type = fieldTypeToV2(column?.data_type);
  return type === 'number' || type === 'date' ? type : 'text';
};

/** A loaded binding in the one form that panels know. The cell shows the same as before. */
export function completeBinding(binding: CellBinding, columnType: TypeName | undefined): CellBinding {
  const fieldType = binding.fieldType ?? columnType;
  const typed = { ...binding, role: roleOf(binding), ...(fieldType && { fieldType }) };
  return typed.role === 'measure' && !typed.aggregate ? { ...typed, aggregate: defaultAggregate(typed) } : typed;
}
