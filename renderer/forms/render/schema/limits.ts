import type { FormField } from '../../../contracts/form';
import { recordOf } from '../../../kernel/records';
import { isEmptyValue } from '../displayValue';
import type { FieldRule, RuleText } from './required';
import { namedWidget } from './widgetName';

export interface Limits {
  min?: number;
  max?: number;
}

const limit = (value: unknown): number | undefined => {
  const number = isEmptyValue(value) ? Number.NaN : Number(value);
  return Number.isNaN(number) ? undefined : number;
};

const CHOICES = ['checkboxes', 'multiSelect'];

/** The least and the greatest number that a field takes, or how many choices. */
export function limitsOf(field: FormField): Limits {
  const { min, max, count } = recordOf(field.props);
  const widget = namedWidget(field) ?? '';
  if (CHOICES.includes(widget)) return { max: limit(field.max) || undefined };
  if (widget === 'percentSlider') return { min: limit(field.min) ?? 0, max: limit(field.max) ?? 100 };
  if (widget === 'slider') return { min: limit(min ?? field.min), max: limit(max ?? field.max) };
  if (widget === 'rate') return { max: limit(count) || 5 };
  return field.type === 'number' ? { min: limit(min), max: limit(max) } : {};
}

/** What limits measure: a number, that of a percentage such as "35%", or the length of a list. */
function sizeOf(value: unknown): number | undefined {
  if (isEmptyValue(value)) return undefined;
  const size = Array.isArray(value) ? value.length : Number(String(value).replace(/%$/, ''));
  return Number.isNaN(size) ? undefined : size; // another rule tells what is no number
}

/**
 * For a field with limits. The control takes any number, and its user is told which ones fit: 12000 that turned into 10000
 * by itself would be saved by whoever looks at the next field already.
 */
export function limitRule(field: FormField, text: RuleText): FieldRule | undefined {
  const limits = limitsOf(field);
  const { min, max } = limits;
  if (min === undefined && max === undefined) return undefined;
  const range = min === undefined ? 'number_most' : max === undefined ? 'number_least' : 'number_between';
  const key = CHOICES.includes(namedWidget(field) ?? '') ? 'most_choices' : range;
  return { ...{ type: 'number', transform: sizeOf, min, max }, message: text(key, undefined, limits) };
}

/** For a rule of `limitRule`. */
export function fitsLimits({ min = -Infinity, max = Infinity }: Limits, value: unknown): boolean {
  const size = sizeOf(value);
  return size === undefined || (size >= min && size <= max);
}
