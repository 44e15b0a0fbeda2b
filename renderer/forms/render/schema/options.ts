import type { FormField } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';

export interface FieldOption {
  value?: unknown;
  label?: unknown;
  disabled?: boolean;
  hidden?: boolean;
  children?: FieldOption[];
  [setting: string]: unknown;
}

/** Leaves out hidden options at every level of a tree. What is no list comes back as it is. */
export function filterHiddenOptions<Options>(options: Options): Options {
  if (!Array.isArray(options)) return options;
  return options
    .filter((option) => !(isRecord(option) && option.hidden === true))
    .map((option) => {
      if (!isRecord(option)) return option;
      const copy = { ...option };
      for (const key of ['children', 'items']) {
        if (Array.isArray(copy[key])) copy[key] = filterHiddenOptions(copy[key]);
      }
      return copy;
    }) as Options;
}

const toOption = (value: unknown, label: unknown): FieldOption => ({
  value,
  label: typeof label === 'object' && label !== null ? JSON.stringify(label) : (label ?? String(value)),
});

/** The choices of a field as its widget gets them, hidden ones included. */
export function optionsOf({ props, enum: values, enumNames }: FormField): FieldOption[] {
  const own = isRecord(props) ? props.options : undefined;
  if (Array.isArray(own)) {
    return own.map((option) =>
      isRecord(option) ? { ...option, ...toOption(option.value, option.label) } : toOption(option, option),
    );
  }
  if (!Array.isArray(values)) return [];
  return values.map((value, place) => toOption(value, Array.isArray(enumNames) ? enumNames[place] : undefined));
}
