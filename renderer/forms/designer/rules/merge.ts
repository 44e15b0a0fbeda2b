/**
 * A field's `reactions` are one rule or a list of them, partly written by hand. The designer's editors work on the first;
 * the rest stay.
 */
import { isEqual } from 'lodash';
import type { ReactionRule } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';

export type Reactions = ReactionRule | ReactionRule[] | undefined;

export const firstRule = (reactions: Reactions): ReactionRule | undefined =>
  Array.isArray(reactions) ? reactions[0] : isRecord(reactions) ? (reactions as ReactionRule) : undefined;

/** The reactions with another first rule, or without one. */
export function withFirstRule(reactions: Reactions, rule: ReactionRule | undefined): Reactions {
  if (!Array.isArray(reactions) || reactions.length < 2) return rule;
  return rule ? [rule, ...reactions.slice(1)] : reactions.slice(1);
}

const isFilled = (record: object | undefined) => Boolean(record && Object.keys(record).length > 0);

/** The rule with its empty parts left out; nothing when nothing would happen. */
function compact({ dependencies, fulfill, ...rule }: ReactionRule): ReactionRule {
  const { state, ...outcome } = fulfill ?? {};
  const kept = { ...outcome, ...(isFilled(state) && { state }) };
  return {
    ...rule,
    ...(dependencies?.length && { dependencies }),
    ...((kept.state || kept.run) && { fulfill: kept }),
  };
}

/** Takes out what an editor had put in. An entry that the author has changed since then stays. */
export function removeBuiltReaction(
  rule: ReactionRule | undefined,
  built: ReactionRule | undefined,
): ReactionRule | undefined {
  if (!rule || !built) return rule;
  const builtState = built.fulfill?.state ?? {};
  const state = Object.fromEntries(
    Object.entries(rule.fulfill?.state ?? {}).filter(
      ([key, value]) => !(Object.hasOwn(builtState, key) && isEqual(builtState[key], value)),
    ),
  );
  const rest = compact({ ...rule, ...(rule.fulfill && { fulfill: { ...rule.fulfill, state } }) });
  return rest.fulfill || rest.otherwise ? rest : undefined;
}

const isEmpty = (rule: ReactionRule | undefined) =>
  !rule || !(rule.dependencies?.length || isFilled(rule.fulfill?.state) || rule.fulfill?.run);

export function mergeReactions(
  base: ReactionRule | undefined,
  added: ReactionRule | undefined,
): ReactionRule | undefined {
  if (!added || isEmpty(added)) return base;
  if (!base || (isEmpty(base) && !base.otherwise)) return added;
  const own = base.dependencies ?? [];
  const others = (added.dependencies ?? []).filter(
    ({ source, name }) => source && name && !own.some((one) => one.source === source && one.name === name),
  );
  return compact({
    ...base,
    ...added,
    dependencies: [...own, ...others],
    fulfill: { ...base.fulfill, ...added.fulfill, state: { ...base.fulfill?.state, ...added.fulfill?.state } },
  });
}
