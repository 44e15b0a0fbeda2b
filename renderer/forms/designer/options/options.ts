/** The choices of a field, as authors write them. */

import type { FormField } from '../../../contracts/form';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import type { TextKey } from '../../../locales/texts';
import { settingPatch } from '../settings/fieldSettings';

export interface Option {
  label: string;
  value: unknown;
  /** Whatever else the form says about it, such as `disabled`. */
  [setting: string]: unknown;
}

export type BatchMode = 'same' | 'json';

/** The options that a text stands for, or the key of the message that says what is wrong with it. */
export function parseBatch(
  text: string,
  mode: BatchMode,
): Option[] | Extract<TextKey<'pages/formDesigner'>, `setting.batch_${string}`> {
  if (mode === 'same') {
    const lines = text
      .split('\n')
      .map((line) => line.trim())
      .filter(Boolean);
    return lines.length ? lines.map((line) => ({ label: line, value: line })) : 'setting.batch_empty';
  }
  let entries: unknown;
  try {
    entries = JSON.parse(text);
  } catch {
    return 'setting.batch_json_parse_error';
  }
  if (!Array.isArray(entries)) return 'setting.batch_json_not_array';
  if (!entries.every((entry) => isRecord(entry) && 'label' in entry && 'value' in entry)) {
    return 'setting.batch_json_invalid';
  }
  return entries.map(({ label, value }) => ({ label: String(label), value }));
}

/** One option a line, unless labels and values differ. */
export function printBatch(options: readonly Option[]): { text: string; mode: BatchMode } {
  if (options.every(({ label, value }) => label === value && !label.includes('\n'))) {
    return { text: options.map(({ label }) => label).join('\n'), mode: 'same' };
  }
  return {
    text: JSON.stringify(
      options.map(({ label, value }) => ({ label, value })),
      null,
      2,
    ),
    mode: 'json',
  };
}

const isPlain = (option: Option) => Object.keys(option).every((key) => key === 'label' || key === 'value');

/** The options in place of all that the field had. Only a list in its `props` can say more of one than its name. */
export const optionsPatch = (field: FormField, options: readonly Option[]): PlainRecord =>
  options.every(isPlain)
    ? {
        ...settingPatch(field, 'props.options', undefined),
        enum: options.map(({ value }) => value),
        enumNames: options.map(({ label }) => label),
      }
    : { ...settingPatch(field, 'props.options', options), enum: undefined, enumNames: undefined };

/** Options that were entered anew keep what is known of their values. */
export function withPresentSettings(options: readonly Option[], present: readonly Option[]): Option[] {
  const known = new Map(present.map((option) => [option.value, option]));
  return options.map((option) => ({ ...known.get(option.value), ...option }));
}
