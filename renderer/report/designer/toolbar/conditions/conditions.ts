import { chartshow } from '../../../../charts/core/base/chartshow';
import type { Condition, ConditionGroup } from '../../../../contracts/condition';
import type { FilterRecord, ReportDatasetEntry } from '../../../../contracts/sheet';
import { FieldType } from '../../../../contracts/widget';
import { relativeDates } from '../../../../dashboard/runtime/controls/date/relativeDates';
import { valueKind } from '../../../../kernel/conditions';
import { displayText } from '../../../../widgets/base/texts';
import { ConditionEditor, type ConditionField } from '../../../../widgets/conditions/ConditionEditor';
import { kindsOf } from '../../../../widgets/conditions/operators';
import { LmMessage } from '../../../../widgets/message/LmMessage';
import { filter_condition, str_filter_condition } from '../../../grid/designer/choices';
import type { DesignHost } from '../../contracts';
import { fieldsOf } from '../../engine/sources';
import { openDialog } from '../../openDialog';

/** Conditions on the rows of datasets, and on the cells of a sheet. */

const AND = 1;

/** The fields of all datasets, by the names that filters use. */
export const datasetFields = (
  datasets: readonly ReportDatasetEntry[],
  host: Pick<DesignHost, 'fieldLabel'>,
): ConditionField[] =>
  datasets.flatMap((entry) =>
    fieldsOf(entry).map(({ name, data_type }) => ({
      name: host.fieldLabel(entry.name, name),
      value: `${entry.name}.${name}`,
      dataType: valueKind(data_type) ?? FieldType.text,
    })),
  );

export const groupsOf = (filter: FilterRecord | readonly ConditionGroup[] | null | undefined): ConditionGroup[] => [
  ...((Array.isArray(filter) ? filter : (filter as FilterRecord | null)?.params) ?? []),
];

interface Conditions {
  groups: readonly ConditionGroup[];
  fields: readonly ConditionField[];
  /** Of a new condition, before it has a field. */
  dataType?: FieldType;
  onChange?(groups: ConditionGroup[]): void;
}

/** Edits conditions. It works on a copy, and begins with an empty one where there are none. */
export function conditionEditor({
  groups,
  fields,
  dataType = FieldType.number,
  onChange,
}: Conditions): ConditionEditor {
  const template = (column = ''): Condition => {
    const field = fields.find(({ value }) => value === column);
    return { column, data_type: field?.dataType ?? dataType, type: 1, value: '', logic: AND };
  };
  // Nobody can choose among one.
  const only = fields.length === 1 ? fields[0]!.value : '';
  return new ConditionEditor({
    prefix: 'lm-report',
    t: chartshow.t,
    groups: groups.length > 0 ? groups : [{ logic: AND, params: [template(only)] }],
    fields,
    kinds: kindsOf(chartshow.t),
    relativeDates: relativeDates(),
    template,
    onChange,
  });
}

/** Asks for conditions. `store` gets them once each has a field. */
export function openConditions(
  title: string,
  conditions: Omit<Conditions, 'onChange'>,
  store: (groups: ConditionGroup[]) => void,
): void {
  const editor = conditionEditor(conditions);
  openDialog({
    title,
    content: editor.el,
    width: 760,
    onOk: () => {
      const groups = editor.getGroups();
      const isComplete = groups.every(({ params }) => params.every(({ column }) => column));
      if (isComplete) store(groups);
      else LmMessage.warning(displayText('没有选择字段'), 1);
      return isComplete;
    },
    closed: () => editor.destroy(),
  });
}

/** As a group keeps them: nothing while no condition has a field yet. */
export function filterOf(groups: ConditionGroup[]): FilterRecord | null {
  const hasField = groups.some(({ params }) => params.some(({ column }) => column));
  return hasField ? { logic: AND, params: groups } : null;
}

const joinOf = (logic: unknown) => (Number(logic) === 2 ? 'or' : 'and');

/**
 * The conditions in words. `labels`: what the author calls the compared cells or fields. Stored in Chinese; `say` puts
 * them in the language of the page.
 */
export function createFilterDescribe(
  groups: readonly ConditionGroup[],
  labels?: Readonly<Record<string, string>>,
  say: (text: string) => string = (text) => text,
  fields: readonly Pick<ConditionField, 'value' | 'dataType'>[] = [],
): string {
  const typeOf = ({ type, data_type, column }: Condition) => {
    const kind = valueKind(data_type) ?? fields.find(({ value }) => value === column)?.dataType ?? FieldType.text;
    const list = kind === FieldType.text ? str_filter_condition : filter_condition;
    return say(list.find(({ value }) => value === Number(type))?.name ?? '');
  };
  const describe = (condition: Condition) => {
    const { column = '', value = '' } = condition;
    const field = `(${say('字段：')}${labels?.[column] ?? column})${labels ? ' ' : ''}`;
    return `${field} ${typeOf(condition)} ${value}`;
  };
  return groups
    .map(({ logic, params }, place) => {
      const joined = params.map((condition, index) =>
        index < params.length - 1 ? `${describe(condition)} ${joinOf(condition.logic)} ` : describe(condition),
      );
      return `${place > 0 ? ` \n ${joinOf(logic)} ` : ''}(${joined.join('')})`;
    })
    .join('');
}
