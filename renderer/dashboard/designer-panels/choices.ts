import { isTextOfKey } from '../../charts/core/base/texts';
import type { TextKey } from '../../charts/core/definition/Block';
import type { SchemaItem } from './contracts';

type Choice = NonNullable<SchemaItem['option']>[number] & { textKey?: TextKey };

/** A number and its digits are the same value, and so are true and 1. */
// biome-ignore lint/suspicious/noDoubleEquals: that is what the rule says
export const isAlike = (one: unknown, other: unknown): boolean => one == other;

/**
 * The choice that a stored value stands for. Records may have a number as text, and those choices that are saved as
 * texts in the language of whoever made them.
 */
export function choiceOf({ option = [] }: SchemaItem, value: unknown): Choice | undefined {
  const choices = option as Choice[];
  return (
    choices.find((choice) => choice.value === value) ??
    choices.find((choice) => isAlike(choice.value, value)) ??
    choices.find(({ textKey }) => textKey !== undefined && isTextOfKey(value, textKey))
  );
}

/** The value of a setting as its dependents and its control know it. */
export const chosenValue = (item: SchemaItem): unknown => choiceOf(item, item.default)?.value ?? item.default;

/** Whether a dependent setting shows beside a value of the one above it. */
export const showsFor = (show: unknown, value: unknown): boolean =>
  Array.isArray(show) ? show.includes(value) : show !== undefined && value !== undefined && isAlike(show, value);
