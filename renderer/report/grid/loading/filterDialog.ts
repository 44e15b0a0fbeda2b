import type { Condition } from '../../../contracts/condition';
import { FieldType } from '../../../contracts/widget';
import { relativeDates } from '../../../dashboard/runtime/controls/date/relativeDates';
import { openFilterDialog } from '../../../dashboard/table/host/filterDialog';
import { StrFilterType } from '../../../kernel/conditions';
import { needsOperand } from '../../../widgets/conditions/operators';
import type { HeaderFilter } from './headerState';

/** What nobody has filled in asks for nothing. */
const isComplete = ({ data_type, type, value, date_dynamic_value }: Condition) =>
  !needsOperand((data_type ?? FieldType.text) as FieldType, Number(type)) ||
  Boolean(date_dynamic_value) ||
  value !== '';

/** Asks which rows of a column shall show. The filter keeps the answer where it may, and `changed` hears of it. */
export function askHeaderFilter(
  filter: HeaderFilter,
  mayChange: () => Promise<boolean>,
  changed: () => void,
): () => void {
  const dataType = Number(filter.data_type) as FieldType;
  return openFilterDialog({
    name: filter.name,
    label: filter.name.slice(filter.name.indexOf('.') + 1),
    dataType,
    groups: filter._filter,
    operator: dataType === FieldType.text ? StrFilterType.Contain : 1,
    relativeDates: relativeDates(),
    onConfirm: async (groups) => {
      if (!(await mayChange())) return;
      filter._filter = groups
        .map((group) => ({ ...group, params: group.params.filter(isComplete) }))
        .filter(({ params }) => params.length > 0);
      changed();
    },
  });
}
