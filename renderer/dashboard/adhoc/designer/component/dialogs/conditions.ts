/*
 * Turns the conditions of one field from what the filter dialog gives into what an analysis
 * stores, and back. On confirming, completeGroups settles how each condition joins the next, then
 * drops those without an operand, then splits groups where that keeps the meaning; joining first
 * matters, since places shift once conditions are dropped. On opening, inOneGroup reverses the
 * split. A group's logic joins it to the group before, a condition's logic joins it to the
 * condition after.
 */
import type { Condition, ConditionGroup } from '../../../../../contracts/condition';
import { FieldType } from '../../../../../contracts/widget';
import type { ShelfField } from '../../../../../contracts/workspace';
import { needsOperand } from '../../../../../widgets/conditions/operators';
import { relativeDates } from '../../../../runtime/controls/date/relativeDates';
import { openFilterDialog } from '../../../../table/host/filterDialog';
import { logicAfter } from '../../../query/conditions';
import { operandOf } from '../../../query/describeConditions';
import { type AnyField, keyOf, nameOf, typeOf } from '../../../query/fields';

const RELATIVE = 2;

/** A condition as analyses keep it. It names its field also by its key, which outlives another name. */
export function createBiConditionParam(field: AnyField, condition: Condition): Condition & { field: string } {
  const [type, code] = [typeOf(field), Number(condition.type)];
  const name = String(field.name ?? nameOf(field));
  const stored = { field: keyOf(field), column: name, showName: name, data_type: type, type: code };
  const logic = Number(condition.logic) || 1;
  // An operand left over from an earlier operator is dropped here, so that it isn't stored with
  // one that takes none.
  if (!needsOperand(type, code)) return { ...stored, logic };
  if (type !== FieldType.date) return { ...stored, logic, value: condition.value };
  // date_value_type wins over date_type, which is asked only where the first is missing or 0.
  const isRelative = (condition.date_value_type || condition.date_type) === RELATIVE;
  const own = String(operandOf(condition) ?? '');
  return {
    ...stored,
    logic,
    ...(isRelative ? { date_type: RELATIVE, date_dynamic_value: own } : { date_type: 1, date_value: own }),
  };
}

/**
 * Comparing as text keeps 0, which becomes "0", while null, undefined and blanks count as empty.
 */
const isComplete = (field: AnyField, condition: Condition): boolean =>
  !needsOperand(typeOf(field), Number(condition.type)) || String(operandOf(condition) ?? '').trim() !== '';

/** The groups without conditions that compare with nothing. */
export const completeGroups = (field: AnyField, groups: readonly ConditionGroup[]): ConditionGroup[] =>
  eachAlone(
    groups
      .map((group) => ({
        logic: Number(group.logic) || 1,
        params: group.params
          .map((condition, place) => ({ ...condition, logic: logicAfter(group, place) }))
          .filter((condition) => isComplete(field, condition))
          .map((condition) => createBiConditionParam(field, condition)),
      }))
      .filter(({ params }) => params.length > 0)
      .map((group, place) => (place === 0 ? { ...group, logic: 1 } : group)),
  );

/**
 * A group for each condition: others join all that stand in one group by the logic of the group. Where a later group means something
 * by its brackets, all stay.
 */
function eachAlone(groups: ConditionGroup[]): ConditionGroup[] {
  // The first group is left out, as brackets around what comes first change nothing. Because of
  // the slice, place is that of the condition before the joint: in a group of logic 1 whose
  // conditions are joined by 2, the first joint differs and the brackets count.
  const hasBrackets = groups
    .slice(1)
    .some((group) => group.params.slice(1).some((_, place) => logicAfter(group, place) !== group.logic));
  if (hasBrackets) return groups;
  return groups.flatMap((group) =>
    group.params.map((condition, place) => ({
      logic: place === 0 ? group.logic! : logicAfter(group, place - 1),
      params: [{ ...condition, logic: 1 }],
    })),
  );
}

/** The same in one group, as its editor shows them best. */
export function inOneGroup(groups: readonly ConditionGroup[]): ConditionGroup[] {
  const areAlone = groups.length > 1 && groups.every(({ params }) => params.length === 1);
  if (!areAlone)
    return groups.map((group) => ({
      ...group,
      params: group.params.map((condition, place) => ({ ...condition, logic: logicAfter(group, place) })),
    }));
  // The logic moves one place forward: groups with logic 1, 2, 1 give conditions with 2, 1, 1. The
  // last has no follower and gets 1.
  const params = groups.map((group, place) => ({ ...group.params[0]!, logic: Number(groups[place + 1]?.logic) || 1 }));
  return [{ logic: 1, params }];
}

/** Asks which rows count. */
export const editConditions = (field: ShelfField, onConfirm: (groups: ConditionGroup[]) => void): (() => void) =>
  openFilterDialog({
    name: field.name,
    label: nameOf(field),
    dataType: typeOf(field),
    groups: inOneGroup(field.conditions ?? []),
    relativeDates: relativeDates(),
    // Where all conditions were left blank, this hands on an empty list.
    onConfirm: (groups) => onConfirm(completeGroups(field, groups)),
  });
