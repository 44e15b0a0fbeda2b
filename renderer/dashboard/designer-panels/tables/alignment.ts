/*
 * Supplies the dialog that sets text alignment for chosen table columns. The existing rules go
 * into the shared column-rule editor, which draws one alignment select per rule, and a choice
 * there comes back as a patch through `change`.
 */
import { LmSelect } from '../../../widgets/select/LmSelect';
import { t } from '../toolkit';
import type { RuleDialog } from './ColumnChoice';
import { type ColumnRule, editColumnRules, freeName } from './ColumnRules';

interface AlignmentRule extends ColumnRule {
  value?: unknown;
}

const nameOf = (number: number) => t('yangshihao', { number });

/** Where the texts of which columns stand. */
export const customAlignments: RuleDialog<AlignmentRule> = {
  list: 'customTextAlign',
  chosen: 'custom',
  first: () => [{ name: nameOf(1), value: 'default', columns: 'all' }],
  edit: ({ fields, rules, changed }) =>
    editColumnRules({
      title: t('zidingyiduiqifangshi'),
      addLabel: t('tianjiayangshi'),
      clearLabel: t('qingkongsuoyouyangshi'),
      fields,
      rules,
      changed,
      // An added rule starts at 'left' with no columns, unlike the rule of `first`, which covers
      // all columns with 'default'. The select shows 'default' as its placeholder, since it is not
      // among the options.
      create: (all) => ({ name: freeName(all, nameOf), value: 'left', columns: [] }),
      cells: (rule, place, change) => [
        new LmSelect<string>(place, {
          size: 'small',
          label: t('duiqifangshi'),
          options: [
            { label: t('juzuo'), value: 'left' },
            { label: t('juzhong'), value: 'center' },
            { label: t('juyou'), value: 'right' },
          ],
          value: rule.value === 'default' ? undefined : String(rule.value),
          placeholder: t('moren'),
          onChange: (value) => change({ value }),
        }),
      ],
    }),
};
