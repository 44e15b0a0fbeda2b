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

/** Of a tree the entries of all levels. */
export const flatOptions = (options: readonly FieldOption[]): FieldOption[] =>
  options.flatMap((option) => [option, ...flatOptions(option.children ?? [])]);

/** The names that lead to an entry of a tree: "华东 / 上海". */
export function wayTo(options: readonly FieldOption[], value: unknown): string | undefined {
  for (const option of options) {
    if (option.value === value) return String(option.label);
    const below = wayTo(option.children ?? [], value);
    if (below !== undefined) return `${option.label} / ${below}`;
  }
  return undefined;
}

/** Whether these values lead through a tree, each to an entry below the one before. */
const isWay = (options: readonly FieldOption[], [first, ...rest]: readonly unknown[]): boolean =>
  options.some(
    ({ value, children = [] }) => String(value) === String(first) && (rest.length === 0 || isWay(children, rest)),
  );

/** What is left of a choice, now that these are the options. In a cascader a choice is the way to it. */
export function stillChosen(value: unknown, options: readonly FieldOption[], isCascader = false): unknown {
  const known = new Set(flatOptions(options).map((option) => String(option.value)));
  const isKnown = (one: unknown) => (Array.isArray(one) ? isWay(options, one) : known.has(String(one)));
  if (!Array.isArray(value)) return isKnown(value) ? value : undefined;
  if (isCascader && value.length > 0 && !value.some(Array.isArray)) return isWay(options, value) ? value : undefined;
  const left = value.filter(isKnown);
  if (left.length === value.length) return value;
  return left.length > 0 ? left : undefined;
}
