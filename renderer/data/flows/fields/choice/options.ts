/*
 * Brings the choices of a schema into one option shape and adds chosen values that are not on
 * offer, so that a list can still show them.
 */
import type { FieldSchema } from '../../../../contracts/flow';
import { isRecord } from '../../../../kernel/records';
import { res_add_def_list } from '../../form/choices';
import type { Option } from '../../form/types';
import { isEmpty } from '../../form/values';

/** Fixed choices: plain values, options, or labels by value. */
export function readChoices(choices: FieldSchema['choices']): Option[] {
  // Keys of an object are text, so { 1: "One" } gives the value "1", not the number 1.
  if (isRecord(choices)) return Object.entries(choices).map(([value, label]) => ({ value, label: String(label) }));
  if (!Array.isArray(choices)) return [];
  return choices.map((choice) => {
    // A plain 5 becomes the value 5 with the label "5"; an option without a label is named after
    // its value.
    const { value, label = value } = isRecord(choice) ? choice : { value: choice };
    return { value: value as Option['value'], label: String(label ?? '') };
  });
}

export const chosenValues = (value: unknown): unknown[] =>
  (Array.isArray(value) ? value : [value]).filter((entry) => !isEmpty(entry));

/** The options with those chosen values that they lack, under the names that `nameOf` gives. */
export function withChosen(options: readonly Option[], value: unknown, nameOf: (value: unknown) => string): Option[] {
  // Missing values are added to this array in place, so the caller's options are copied first.
  const all = options.map((option) => ({ ...option }));
  res_add_def_list(all, 'value', 'label', chosenValues(value));
  // Places from `options.length` on hold the added values, and just those are named by `nameOf`.
  return all.map((option, place) => (place < options.length ? option : { ...option, label: nameOf(option.value) }));
}
