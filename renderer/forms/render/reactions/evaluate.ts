import type { ReactionRule } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { askedAmount, tidy } from '../../../kernel/numbers';
import { compileSum } from '../../../kernel/script/compile';
import type { DataPath } from '../schema/paths';
import { isPercent, kindOf, percentText } from '../values/kind';
import { readFrom } from './changes';
import { functionLibrary } from './functions';
import { mergeResults, type ReactionResult, toFieldKeys } from './results';
import { type OwnedRule, sourcesOf } from './ruleIndex';
import { runReactionScript, type ScriptHost } from './runScript';
import { evaluateTemplate, isTemplate } from './templates';

/** What a rule's templates and script may read. */
export const scopeOf = (rule: ReactionRule, path: DataPath, values: Json) => ({
  $deps: Object.fromEntries(sourcesOf(rule).map(({ name, source }) => [name, readFrom(source, path, values)])),
  $values: values,
  $fn: functionLibrary,
});

/** What a rule computes for the value of its field. */
export function computeValue({ rule, field }: OwnedRule, path: DataPath, values: Json): unknown {
  const formula = rule.fulfill?.state?.value;
  const holdsPercent = isPercent(kindOf(field));
  const compile = holdsPercent || field.type === 'number' ? compileSum : undefined;
  const value = evaluateTemplate(formula, values, path, scopeOf(rule, path, values), compile);
  if (field.type === 'number') return askedAmount(value) ?? value;
  if (!holdsPercent || !isTemplate(formula) || typeof value !== 'number' || !Number.isFinite(value)) return value;
  // 0.35 is 35%. Authors who multiply by 100 themselves have the number that stands before the sign.
  return percentText(tidy(/\b100\b/.test(formula) ? value : value * 100));
}

/** A rule's script wins over its states. Values are computed from those that count: not from what a rule has hidden. */
export function evaluateRule(
  owned: OwnedRule,
  path: DataPath,
  values: Json,
  host: ScriptHost,
): ReactionResult | undefined {
  const { rule } = owned;
  const scope = scopeOf(rule, path, values);
  let result: ReactionResult | undefined;
  for (const [state, value] of Object.entries(rule.fulfill?.state ?? {})) {
    const computed =
      state === 'value'
        ? computeValue(owned, path, host.counted ?? values)
        : evaluateTemplate(value, values, path, scope);
    result = mergeResults(result, toFieldKeys(state, computed));
  }
  return mergeResults(result, runReactionScript(rule.fulfill?.run, path, scope, host));
}
