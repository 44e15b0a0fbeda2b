import type { Content } from '../base/content';

export interface ChoiceOption<Value> {
  value: Value;
  label?: Content;
  disabled?: boolean;
}

/** Options may be given as plain values that are their own labels. */
export type ChoiceOptionList<Value> = readonly (ChoiceOption<Value> | (Value & (string | number)))[];

export function toChoiceOptions<Value>(options: ChoiceOptionList<Value> | null | undefined): ChoiceOption<Value>[] {
  return (options ?? []).map((option) =>
    typeof option === 'object' ? (option as ChoiceOption<Value>) : { value: option as Value, label: String(option) },
  );
}
