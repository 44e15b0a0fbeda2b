/*
 * Supplies the width choices of table columns and the dialog for custom widths. Each rule gets a
 * select for the kind of width and a number input, both reporting patches through `change`. The
 * input shows only while the kind is fixed, and its value stays in the rule while it is hidden.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { LmInputNumber } from '../../../widgets/input/LmInputNumber';
import { LmSelect } from '../../../widgets/select/LmSelect';
import { t } from '../toolkit';
import type { RuleDialog } from './ColumnChoice';
import { type ColumnRule, editColumnRules, freeName } from './ColumnRules';

const FIXED = 1;
const AUTOMATIC = 2;

interface WidthRule extends ColumnRule {
  value?: unknown;
  width?: unknown;
}

const nameOf = (number: number) => t('liekuanhao', { number });

/** What a rule can do: the columns of a cross table have no share of the width. */
export const widthOptions = (type: string | undefined): { name: string; value: number }[] => [
  { name: chartshow.t('gudingliekuan'), value: FIXED },
  ...(type === 'Crosstabs' ? [] : [{ name: chartshow.t('zidongliekuan'), value: AUTOMATIC }]),
];

/** How wide which columns are. */
export const customWidths: RuleDialog<WidthRule> = {
  list: 'customWidth',
  chosen: 3,
  // The starting rule covers all columns, while one added later by `create` has none until the
  // author picks some.
  first: () => [{ name: nameOf(1), value: FIXED, width: 100, columns: 'all' }],
  edit: ({ fields, rules, context, changed }) =>
    editColumnRules({
      title: t('zidingyiliekuanshezhi'),
      addLabel: t('tianjiazidingyiliekuan'),
      clearLabel: t('qingkongsuoyouzidingyiliekuan'),
      fields,
      rules,
      changed,
      create: (all) => ({ name: freeName(all, nameOf), value: FIXED, width: 100, columns: [] }),
      cells(rule, place, change) {
        // The type is read when the cells are built: a cross table gets only the fixed kind, other
        // types get both.
        const options = widthOptions(context.chart?.type).map(({ name, value }) => ({ label: name, value }));
        const kind = new LmSelect<number>(place, {
          size: 'small',
          label: t('liekuanfangshi'),
          options,
          value: Number(rule.value),
          onChange: (value) => {
            change({ value });
            showWidth();
          },
        });
        const width = new LmInputNumber(place, {
          size: 'small',
          label: t('kuandu'),
          min: 0,
          value: Number(rule.width),
          // A cleared input is stored as an empty string, so that the patch holds no null or
          // undefined.
          onChange: (next) => change({ width: next ?? '' }),
        });
        // Declared after the select that calls it. This works because `onChange` runs on a later
        // choice, when both `width` and this function exist.
        const showWidth = () => {
          width.rootElement.hidden = kind.getValue() !== FIXED;
        };
        // Sets the first state, since `onChange` has not run yet for a rule that is automatic from
        // the start.
        showWidth();
        return [kind, width];
      },
    }),
};
