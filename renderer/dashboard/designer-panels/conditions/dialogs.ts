/*
 * Opens two dialogs for conditions and hands back their results as promises. Stored groups pass
 * through `groupsIn` on the way in, which fits each condition to its field, and through
 * `finishedGroups` on the way out, which drops what is incomplete. A confirmed result can
 * therefore be an empty list, which differs from the null of a cancelled dialog.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { getAggLabel } from '../../../charts/core/base/texts';
import { filtersValues } from '../../../charts/core/data/conditions';
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import { type BoundField, FieldType } from '../../../contracts/widget';
import { ConditionEditor } from '../../../widgets/conditions/ConditionEditor';
import { relativeDates } from '../../runtime/controls/date/relativeDates';
import { openFilterDialog } from '../../table/host/filterDialog';
import { openDialog } from '../openDialog';
import { cssPrefix, t } from '../toolkit';
import {
  conditionKey,
  conditionName,
  findColumnItem,
  finishedGroups,
  groupsIn,
  normalizeParam,
  valueTypeOf,
} from './params';

/** Asks which values of one field count. Null means cancelled. */
export function editFieldFilter(field: BoundField): Promise<ConditionGroup[] | null> {
  // The type comes from the field and replaces the one stored with each condition, which may no
  // longer fit.
  const dataType = valueTypeOf(field);
  const aggregation = filtersValues(field) ? '' : getAggLabel(field.aggregate);
  return new Promise((resolve) => {
    openFilterDialog({
      title: t('guolvpeizhi', { name: field.name, aggregation: aggregation || t('bujuhe') }),
      name: conditionKey(field),
      label: conditionName(field),
      dataType,
      groups: groupsIn(field._filter ?? field.conditions, (condition) => ({ ...condition, data_type: dataType })),
      relativeDates: relativeDates(),
      onConfirm: (groups) => resolve(finishedGroups(groups)),
      // A promise settles once, so a close that follows a confirmation does not undo it.
      onClose: () => resolve(null),
    });
  });
}

/** Asks for conditions that each test a field of their own. Null means cancelled. `changed` lets the preview follow. */
export function editConditions(
  groups: readonly ConditionGroup[],
  fields: readonly BoundField[],
  changed?: (groups: ConditionGroup[]) => void,
): Promise<ConditionGroup[] | null> {
  const complete = (condition: Condition) => normalizeParam(condition, fields);
  // A column that matches no field gives a text condition with an empty name; a blank one starts
  // that way too.
  const template = (column = ''): Condition => {
    const field = findColumnItem(fields, column);
    const data_type = field ? valueTypeOf(field) : FieldType.text;
    return {
      column,
      showName: field ? conditionName(field) : '',
      data_type,
      type: 1,
      value: '',
      date_type: 1,
      logic: 1,
    };
  };
  const stored = groupsIn(groups, complete);
  // With nothing stored, one blank condition gives the author a row to fill in. Left as it is, it
  // has no column and `finishedGroups` drops it.
  const editor = new ConditionEditor({
    prefix: cssPrefix,
    t: chartshow.t,
    groups: stored.length > 0 ? stored : [{ logic: 1, params: [template()] }],
    fields: fields.map((field) => ({
      name: conditionName(field),
      value: conditionKey(field),
      dataType: valueTypeOf(field),
    })),
    relativeDates: relativeDates(),
    template,
    // `read` and `editor` are set only after the constructor returns, so this must not run during
    // construction when `changed` is given. Without `changed`, `read` is not called at all.
    onChange: () => changed?.(read()),
  });
  const read = () => finishedGroups(groupsIn(editor.getGroups(), complete));
  return openDialog({
    title: t('bianjitiaojian'),
    width: 760,
    content: editor.el,
    isBeside: changed !== undefined,
    read,
    end: () => editor.destroy(),
  });
}
