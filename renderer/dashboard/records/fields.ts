import { aggregationOfLabel } from '../../charts/core/base/texts';
import { sourceColumn } from '../../charts/core/data/columns';
import { type BoundField, type FieldFormat, FieldType, type Id } from '../../contracts/widget';
import { cellAggType } from '../../kernel/aggregation';
import { deepCopy, isAbsent, isGiven, isRecord, type PlainRecord, recordOf } from '../../kernel/records';
import { SCALE_VALUE_MAP } from './upgradeFields';

/** A field as its dataset has it. Older records keep the id of a field, and answers may lack parts. */
export interface SourceField {
  name: string;
  data_type?: FieldType;
  valid?: boolean;
  o_name?: string;
  uuid?: string;
  id?: Id;
}

/** The name without what charts write behind that of a summed field, as in "金额(求和)". */
export function stripAggregateName(name: string): string {
  const [, bare, label] = /^(.+)\(([^()]+)\)$/.exec(name) ?? [];
  const isLabel = label !== undefined && (aggregationOfLabel(label) > 0 || cellAggType.resolveAggName(label));
  return isLabel ? bare! : name;
}

const NAMES = ['field', 'name', 'o_name', 'column'];

const namesOf = (field: object): string[] =>
  NAMES.map((key) => (field as PlainRecord)[key])
    .filter(isGiven)
    .map(String);

/** The field of the dataset that a binding refers to. What says most counts first, wherever it stands in the list. */
export function findSourceField<Source extends SourceField>(
  fields: readonly Source[],
  binding: object,
): Source | undefined {
  const { uuid, id } = binding as PlainRecord;
  const names = namesOf(binding);
  const bareNames = names.map(stripAggregateName);
  const isIn = (list: readonly string[], own: readonly string[]) => own.some((name) => list.includes(name));
  const rules: ((field: Source) => boolean)[] = [
    (field) => isGiven(uuid) && field.uuid === uuid,
    (field) => isGiven(id) && isGiven(field.id) && String(field.id) === String(id),
    (field) => isIn(names, namesOf(field)),
    (field) => isIn(bareNames, namesOf(field).map(stripAggregateName)),
  ];
  for (const rule of rules) {
    const found = fields.find(rule);
    if (found) return found;
  }
  return undefined;
}

const fieldTypeOf = (...types: unknown[]): FieldType | undefined =>
  types.map(Number).find((type): type is FieldType => Object.values<number>(FieldType).includes(type));

/** The type of a bound field: that of the dataset, else the one that it was saved with. */
export function resolveFieldType(
  fields: readonly SourceField[],
  binding: object,
  fallback: FieldType = FieldType.text,
): FieldType {
  const { data_type, type } = binding as PlainRecord;
  return fieldTypeOf(findSourceField(fields, binding)?.data_type, data_type, type) ?? fallback;
}

/**
 * Marks the fields that a dataset no longer has, as the engine looks for them, and gives the others their types. While
 * nobody knows what it has, everything stays. Fields that are right already are the same records as before.
 */
export function reconcileFieldBindings<Field extends BoundField>(
  bindings: readonly Field[],
  fields: readonly SourceField[] | undefined,
): readonly Field[] {
  if (!fields) return bindings;
  const available = fields.filter(({ valid }) => valid !== false);
  // Rows also come under the names in the source, for what was bound before a field got another one.
  const byName = new Map(available.flatMap((field) => (field.o_name ? [[field.o_name, field]] : [])));
  for (const field of available) byName.set(field.name, field);
  const names = [...byName.keys()];
  const match = <Bound extends BoundField>(binding: Bound): Bound => {
    const column = sourceColumn(binding, names);
    const drill = binding.drill?.map(match);
    const noSuchField = column === undefined || Boolean(drill?.some((level) => level.noSuchField));
    const source = byName.get(column ?? '');
    const type = resolveFieldType(source ? [{ ...source, name: column! }] : [], binding);
    const isSame =
      Boolean(binding.noSuchField) === noSuchField &&
      binding.data_type === type &&
      !drill?.some((level, place) => level !== binding.drill![place]);
    return isSame ? binding : { ...binding, ...(drill && { drill }), type, data_type: type, noSuchField };
  };
  const matched = bindings.map(match);
  return matched.some((binding, place) => binding !== bindings[place]) ? matched : bindings;
}

const OLDER_NAMES = { date: 'dateFormat', addPrefix: 'prefix', addSuffix: 'suffix', decimal: 'decimalValue' };

/** The format of a field as its editor shows it: the usual one with what was saved, under today's names. */
export function normalizeEditorFormat(base: FieldFormat | undefined, saved: FieldFormat | undefined): FieldFormat {
  const [usual, own] = [deepCopy(recordOf(base)), deepCopy(recordOf(saved))];
  const format: PlainRecord = { ...usual, ...own };
  for (const key of ['replaceNull', 'selectorFormat']) {
    if (isRecord(usual[key]) || isRecord(own[key])) format[key] = { ...recordOf(usual[key]), ...recordOf(own[key]) };
  }
  for (const [key, older] of Object.entries(OLDER_NAMES)) {
    if (isAbsent(own[key]) && !isAbsent(own[older])) format[key] = own[older];
  }
  if (format.decimal === 0 || format.decimal === '0') format.decimal = '';
  if (isAbsent(own.multiplying)) {
    const { scale, rateValue, percentage } = own;
    if (!isAbsent(scale)) format.multiplying = SCALE_VALUE_MAP[String(scale)] ?? Number(scale);
    else if (!isAbsent(rateValue)) format.multiplying = rateValue;
    else if (percentage === true) format.multiplying = 5;
  }
  if (isAbsent(own.quantile) && !isAbsent(own.thousandSeparator)) format.quantile = own.thousandSeparator ? 1 : 0;
  return format as FieldFormat;
}
