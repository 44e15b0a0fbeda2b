import type { FieldSchema } from '../../../../contracts/flow';
import { isRecord } from '../../../../kernel/records';
import type { Option } from '../../form/types';

/** Fixed choices: plain values, options, or labels by value. */
export function readChoices(choices: FieldSchema['choices']): Option[] {
  if (isRecord(choices)) return Object.entries(choices).map(([value, label]) => ({ value, label: String(label) }));
  if (!Array.isArray(choices)) return [];
  return choices.map((choice) => {
    const { value, label = value } = isRecord(choice) ? choice : { value: choice };
    return { value: value as Option['value'], label: String(label ?? '') };
  });
}
