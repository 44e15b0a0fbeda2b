/*
 * Turns groups of conditions into one short phrase. It flattens the groups into a list, then tries
 * two short forms, a plain list of values and a range, before it writes out joins, operators and
 * operands.
 */
import type { ConditionGroup } from '../../contracts/condition';
import { FieldType } from '../../contracts/widget';
import { CompareType, LogicType, valueKind } from '../../kernel/conditions';
import { listOf } from '../../kernel/records';
import { logicsOf } from './ConditionRow';
import { needsOperand, operatorsOf, type Translate } from './operators';

/**
 * The codes joined as a text, to be compared with those of the conditions, so the lower bound has
 * to come first.
 */
const RANGE = [CompareType.GreaterEqual, CompareType.LessEqual].join();

/** What a column is asked for: "大于 100 并且 不等于 500". What it equals, or lies between, is only named. */
export function conditionWords(groups: readonly ConditionGroup[], t: Translate): string {
  const conditions = groups.flatMap(({ logic, params }) =>
    params.map(({ type, value, data_type }, place) => ({
      kind: valueKind(data_type) ?? FieldType.text,
      code: Number(type) || CompareType.Equal,
      value: listOf(value).join(t('dunhao')),
      join: Number(place > 0 ? params[place - 1]!.logic : logic) || LogicType.And,
    })),
  );
  const values = conditions.map(({ value }) => value);
  // Also true for a single condition, as `every` holds for an empty list. One "equals" is thus
  // shown as its value alone.
  const areAlternatives = conditions.slice(1).every(({ join }) => join === LogicType.Or);
  if (areAlternatives && conditions.every(({ code }) => code === CompareType.Equal)) return values.join(t('dunhao'));
  const isRange = conditions.map(({ code }) => code).join() === RANGE && conditions[0]!.kind !== FieldType.text;
  // The set merges equal ends: 100 and 500 give "100 – 500", but the same day twice gives that day
  // once.
  if (isRange && !areAlternatives) return [...new Set(values)].join(' – ');
  const nameIn = (list: readonly { name: string; value: number }[], wanted: number) =>
    list.find(({ value }) => value === wanted)?.name;
  return conditions
    .flatMap(({ kind, code, value, join }, place) => [
      place > 0 && nameIn(logicsOf({ t }), join),
      nameIn(operatorsOf(kind, t), code),
      needsOperand(kind, code) && value,
    ])
    .filter(Boolean)
    .join(' ');
}
