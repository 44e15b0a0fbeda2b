import type { Condition } from '../../../../../contracts/condition';
import type { WarningRule } from '../../../../../contracts/widget';
import type { AdHocChartBinding, ShelfField } from '../../../../../contracts/workspace';
import { findColumnItem } from '../../../../designer-panels/conditions/params';
import type { PanelContext } from '../../../../designer-panels/contracts';
import { editWarnings } from '../../../../designer-panels/warnings/WarnDialog';
import { keyOf } from '../../../query/fields';
import { resultColumns } from '../../../query/request';
import { isTableColorWarning } from '../table/rules';

interface Marked {
  field: ShelfField;
  binding: AdHocChartBinding;
  context: PanelContext;
  /** Hears of what is tried out, and of nothing when that is over. */
  onTry(warn?: WarningRule[]): void;
}

/** Asks which values of a measure are marked, and how. Null means cancelled. Colours of tables are set elsewhere and stay. */
export async function editMarks({ field, binding, context, onTry }: Marked): Promise<WarningRule[] | null> {
  const { columnOf } = resultColumns(binding);
  const { dimensions, measures, drilldown } = binding;
  const keys = new Map(
    [...dimensions, ...Object.values(drilldown).flat(), ...measures].map((own) => [columnOf(own), keyOf(own)]),
  );
  const { indexs, columns } = context.fields();
  // Names change; the key of a field doesn't.
  const keyed = (condition: Condition): Condition => {
    const tested = findColumnItem([...indexs, ...columns], condition.column ?? '');
    const key = keys.get(tested?.field ?? '');
    return key ? ({ ...condition, field: key } as Condition) : condition;
  };
  const kept = (field.warn ?? []).filter(isTableColorWarning);
  const stored = (rules: readonly WarningRule[]): WarningRule[] => [
    ...rules.map((rule) => ({
      ...rule,
      conditions: rule.conditions?.map((group) => ({ ...group, params: group.params.map(keyed) })),
    })),
    ...kept,
  ];
  const shown = columns.find(({ field: column }) => column === columnOf(field))?.warn ?? field.warn ?? [];
  const rules = await editWarnings({
    rules: shown.filter((rule) => !isTableColorWarning(rule)),
    context,
    changed: (tried) => onTry(stored(tried)),
  });
  onTry();
  return rules && stored(rules);
}
