import { type NumberStyle, PERCENT } from '../../../../kernel/numberFormat';
import { isGiven } from '../../../../kernel/records';
import { addPrefix, addSuffix, NullText, removePrefix, removeSuffix } from '../../../../kernel/valueSteps';
import type { BoundField, FieldFormat } from '../../../contracts';
import { dateDeal, groupSize, styleNumber, unitStyle } from './steps';

export type Formatter = (value: unknown) => unknown;

interface Step {
  /** The setting of a format that this step follows; nothing when it has none that changes anything. */
  setting(format: FieldFormat, largest?: number): unknown;
  apply(value: unknown, setting: never): unknown;
}

/** The older key counts before the newer one. */
const setting =
  (...keys: (keyof FieldFormat)[]) =>
  (format: FieldFormat) =>
    keys.map((key) => format[key]).find(isGiven);

const replaceNull: Step = {
  setting: ({ replaceNull: rule }) => (rule?.type ? rule : undefined),
  apply: (value, rule: { type: number; value: unknown }) => NullText(value, rule.type, rule.value),
};
const removals: Step[] = [
  { setting: setting('removePrefix'), apply: removePrefix },
  { setting: setting('removeSuffix'), apply: removeSuffix },
];
const affixes: Step[] = [
  { setting: setting('addPrefix', 'prefix'), apply: addPrefix },
  { setting: setting('addSuffix', 'suffix'), apply: addSuffix },
];

/** Unit, decimals and groups of digits in one step; nothing when none of them is set. */
export function numberStyle(format: FieldFormat, largest?: number): NumberStyle | undefined {
  const unit = setting('multiplying', 'scale')(format);
  // A share without a unit of its own.
  const units = unitStyle(format.percentage && unit === undefined ? PERCENT : (unit ?? 0), largest);
  const decimal = Number(setting('decimal', 'decimalValue')(format) ?? 0);
  const group = groupSize(setting('quantile', 'thousandSeparator')(format));
  const removed = format.removeSuffix;
  return units.scale || decimal || group !== undefined ? { ...units, decimal, group, removed } : undefined;
}

/** What a number goes through before its prefix and suffix. */
const numberCore: Step[] = [replaceNull, { setting: numberStyle, apply: styleNumber }, ...removals];

const STEPS: Record<number, Step[]> = {
  1: [replaceNull, { setting: setting('date', 'dateFormat'), apply: dateDeal }, ...removals, ...affixes],
  2: [...numberCore, ...affixes],
  3: [replaceNull, ...removals, ...affixes],
};

type Formatted = Pick<BoundField, 'type' | 'data_type' | 'dataType' | 'format'>;

export const fieldType = ({ type, data_type, dataType }: Formatted): number =>
  Number(type || data_type || dataType || 3);

/**
 * The whole format of a field as one function; nothing for a field whose values show as they are. Values that stand
 * together, as on an axis, have the unit of the `largest`.
 */
export function createFormatter(field: Formatted, largest?: number): Formatter | undefined {
  return field.format && join(STEPS[fieldType(field)] ?? STEPS[3]!, field.format, largest);
}

function join(steps: readonly Step[], format: FieldFormat, largest?: number): Formatter | undefined {
  const active = steps
    .map((step) => ({ apply: step.apply, setting: step.setting(format, largest) }))
    .filter((step) => step.setting !== undefined);
  if (active.length === 0) return undefined;
  return (value) => active.reduce((shown, step) => step.apply(shown, step.setting as never), value);
}

/** The display text of one value. */
export function format(field: Formatted, value: unknown): unknown {
  return createFormatter(field)?.(value) ?? value;
}

export const affixesOf = (record: FieldFormat = {}) => ({
  prefix: setting('addPrefix', 'prefix')(record) ?? '',
  suffix: setting('addSuffix', 'suffix')(record) ?? '',
});

/** The same in parts; a unit stays inside `value`. */
export function formatResObj(field: Formatted, value: unknown) {
  const record = field.format ?? {};
  return {
    ...affixesOf(record),
    unit: '',
    value: fieldType(field) === 2 ? (join(numberCore, record)?.(value) ?? value) : value,
  };
}
