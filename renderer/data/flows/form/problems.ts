import type { FieldSchema } from '../../../contracts/flow';
import { isRecord, recordOf } from '../../../kernel/records';
import { childFields, type FieldName, getFieldType, hasFormInside, isShown } from './factory';
import { isNoFile } from './fileValue';
import type { Pair } from './pairs';
import { filterEmpty } from './prune';
import { isEmpty, type ValuePath } from './values';

export interface FormProblem {
  path: ValuePath;
  /** The field's label, after those of the parts that hold it. */
  labels: readonly string[];
  /** Keys of "pages/flowForm". */
  reason: 'missing' | 'repeatedKey' | 'keyWithoutName';
}

/** An entry of a dictionary whose key is empty or taken. */
export type PairStatus = FormProblem['reason'] | undefined;

/** Values that look filled in and are not, by the control. */
const isMissing: Partial<Record<FieldName, (value: unknown) => boolean>> = {
  FileFiled: isNoFile,
  ExcelFiled: (value) => !isRecord(value) || isEmpty(value.file),
  ConditionField: hasNoOperand,
  ConditionModalField: hasNoOperand,
  MappingField(value) {
    if (!isRecord(value)) return isEmpty(value);
    const isOn = value.value_map_enable ?? !isEmpty(value.value_map);
    return isEmpty(isOn ? value.value_map : value.value);
  },
  DateField: (value) => isEmpty(value) || (Array.isArray(value) && value.every(isEmpty)),
};

function hasNoOperand(value: unknown): boolean {
  if (!Array.isArray(value)) return true;
  return value.flat().every((condition) => !Array.isArray(condition) || isEmpty(condition[0]));
}

/** What keeps a form from being saved, in the order of its fields. Only what is shown can be missing. */
export function findProblems(
  fields: readonly FieldSchema[],
  values: unknown,
  elementName: (place: number) => string,
  path: ValuePath = [],
  labels: readonly string[] = [],
): FormProblem[] {
  const held = recordOf(values);
  return fields.flatMap((field): FormProblem[] => {
    const name = getFieldType(field);
    if (name === 'label' || !isShown(field, held)) return [];
    const value = Object.hasOwn(held, field.key) ? held[field.key] : undefined;
    const at = { path: [...path, field.key], labels: [...labels, field.label || field.key] };
    if (!hasFormInside(field)) {
      if (field.required && (isMissing[name] ?? isEmpty)(value)) return [{ ...at, reason: 'missing' }];
      const reason = name === 'DictField' && Array.isArray(value) ? pairStatuses(value).find(Boolean) : undefined;
      return reason ? [{ ...at, reason }] : [];
    }
    const inside = childFields(field, value);
    if (Array.isArray(value)) {
      if (field.required && value.length === 0) return [{ ...at, reason: 'missing' }];
      return value.flatMap((element, place) =>
        isRecord(element)
          ? findProblems(inside, element, elementName, [...at.path, place], [...at.labels, elementName(place)])
          : [],
      );
    }
    // A part that may be left out asks for nothing until something is filled in.
    const isUsed = isRecord(value) && !isEmpty(filterEmpty(value, inside));
    if (!isUsed && field.required && inside.every(({ required }) => !required)) return [{ ...at, reason: 'missing' }];
    return isUsed || field.required ? findProblems(inside, value, elementName, at.path, at.labels) : [];
  });
}

/** For each pair what is wrong with its key: of two equal ones the second, and one without a name that has a value. */
export function pairStatuses(pairs: readonly Pair[]): PairStatus[] {
  const seen = new Set<string>();
  return pairs.map(({ key, value }) => {
    if (key === '') return isEmpty(value) ? undefined : 'keyWithoutName';
    if (seen.has(key)) return 'repeatedKey';
    seen.add(key);
    return undefined;
  });
}
