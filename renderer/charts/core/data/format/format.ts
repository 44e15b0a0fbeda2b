import { PERCENT } from '../../../../kernel/numberFormat';
import type { BoundField, FieldFormat } from '../../../contracts';
import {
  addPrefix,
  addSuffix,
  dateDeal,
  myFormatDecimal,
  myFormatMultiplying,
  myFormatQuantile,
  myFormatRemoveNextText,
  myFormatRemovePreText,
  NullText,
  unitTexts,
} from './steps';

export type Formatter = (value: unknown) => unknown;

interface Step {
  /** The setting of a format that this step follows; nothing when it has none that changes anything. */
  setting(format: FieldFormat): unknown;
  apply(value: unknown, setting: never): unknown;
}

const isSet = (setting: unknown) => setting !== null && setting !== undefined && setting !== '';

/** The older key counts before the newer one. Settings that do nothing are left out, so that such a field costs nothing. */
const setting =
  (...keys: (keyof FieldFormat)[]) =>
  (format: FieldFormat) =>
    keys.map((key) => format[key]).find(isSet);

const code =
  (...keys: (keyof FieldFormat)[]) =>
  (format: FieldFormat) => {
    const found = setting(...keys)(format);
    return found === false || Number(found) === 0 ? undefined : found;
  };

const replaceNull: Step = {
  setting: ({ replaceNull: rule }) => (rule?.type ? rule : undefined),
  apply: (value, rule: { type: number; value: unknown }) => NullText(value, rule.type, rule.value),
};
const removePrefix: Step = { setting: setting('removePrefix'), apply: myFormatRemovePreText };
const removeSuffix: Step = { setting: setting('removeSuffix'), apply: myFormatRemoveNextText };
const affixes: Step[] = [
  { setting: setting('addPrefix', 'prefix'), apply: addPrefix },
  { setting: setting('addSuffix', 'suffix'), apply: addSuffix },
];
const multiplying: Step = {
  setting(format) {
    // A share without a unit of its own.
    const isShare = format.percentage && !isSet(setting('multiplying', 'scale')(format));
    const score = isShare ? PERCENT : code('multiplying', 'scale')(format);
    return score === undefined ? undefined : { score, units: unitTexts() };
  },
  apply: (value, { score, units }: { score: unknown; units: string[] }) => myFormatMultiplying(value, score, units),
};

/** What a number goes through before its prefix and suffix. */
const numberCore: Step[] = [
  replaceNull,
  multiplying,
  { setting: code('decimal'), apply: myFormatDecimal },
  { setting: code('quantile', 'thousandSeparator'), apply: myFormatQuantile },
  removePrefix,
  removeSuffix,
];

const STEPS: Record<number, Step[]> = {
  1: [
    replaceNull,
    { setting: (format) => setting('date', 'dateFormat')(format), apply: dateDeal },
    removePrefix,
    removeSuffix,
    ...affixes,
  ],
  2: [...numberCore, ...affixes],
  3: [replaceNull, removePrefix, removeSuffix, ...affixes],
};

type Formatted = Pick<BoundField, 'type' | 'data_type' | 'dataType' | 'format'>;

export const fieldType = ({ type, data_type, dataType }: Formatted): number =>
  Number(type || data_type || dataType || 3);

/** The whole format of a field as one function; nothing for a field whose values show as they are. */
export function createFormatter(field: Formatted): Formatter | undefined {
  return field.format && join(STEPS[fieldType(field)] ?? STEPS[3]!, field.format);
}

function join(steps: readonly Step[], format: FieldFormat): Formatter | undefined {
  const active = steps
    .map((step) => ({ apply: step.apply, setting: step.setting(format) }))
    .filter((step) => step.setting !== undefined);
  if (active.length === 0) return undefined;
  return (value) => active.reduce((shown, step) => step.apply(shown, step.setting as never), value);
}

/** The display text of one value. */
export function format(field: Formatted, value: unknown): unknown {
  return createFormatter(field)?.(value) ?? value;
}

/** The same in parts; a unit stays inside `value`. */
export function formatResObj(field: Formatted, value: unknown) {
  const record = field.format ?? {};
  return {
    prefix: setting('addPrefix', 'prefix')(record) ?? '',
    suffix: setting('addSuffix', 'suffix')(record) ?? '',
    unit: '',
    value: fieldType(field) === 2 ? (join(numberCore, record)?.(value) ?? value) : value,
  };
}
