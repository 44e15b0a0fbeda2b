/*
 * Describes the form in which a masking rule is made or changed. The chosen algorithm decides
 * which replacement settings apply: the kept counts and the single character depend on one
 * condition, the replacement text on its opposite.
 */
import type { Say } from '../../../locales/texts';
import type { MaskingRuleDraft } from '../../../services/masking_rule';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { WHOLE } from './rules';

export function maskingFields(t: Say<'pages/dataDesensitization'>): SettingsField<MaskingRuleDraft>[] {
  // This and the next condition test the same field against `WHOLE` from opposite sides; a further
  // algorithm would fall under this one.
  const characters = { condition: { field: 'algorithm', operator: 'not_equals', value: WHOLE } };
  const whole = { condition: { field: 'algorithm', value: WHOLE } };
  // Shared by both counts, which add their own name and label. `as const` keeps the type a literal
  // instead of widening it to string.
  const count = { type: 'inputNumber' as const, dependency: characters, extraProps: { min: 0, precision: 0 } };
  return [
    {
      name: 'name',
      label: t('columns.name'),
      rules: [{ required: true, whitespace: true, message: t('form.nameRequired') }],
      extraProps: { maxLength: 50 },
    },
    {
      name: 'algorithm',
      label: t('columns.algorithm'),
      type: 'segmented',
      options: [
        { value: 0, label: t('algorithm.characters') },
        { value: WHOLE, label: t('algorithm.whole') },
      ],
    },
    { ...count, name: 'keep_prefix', label: t('form.keepPrefix') },
    { ...count, name: 'keep_suffix', label: t('form.keepSuffix') },
    {
      name: 'replace_char',
      label: t('form.replaceChar'),
      dependency: characters,
      extraProps: { maxLength: 1 },
      componentWidth: 80,
    },
    { name: 'replace_value', label: t('form.replaceValue'), dependency: whole, extraProps: { maxLength: 50 } },
    { name: 'show_full_on_hover', label: t('form.showFullOnHover'), type: 'switch' },
  ];
}
