import type { ReactionRule } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { askedAmount, tidy } from '../../../kernel/numbers';
import { compileSum } from '../../../kernel/script/compile';
import { comparedValue } from '../displayValue';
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

/** States that hold or don't, and so follow from conditions. */
const YES_OR_NO = ['visible', 'hidden', 'disabled', 'readOnly', 'required'];

/** What its conditions may read: of rich texts the words. */
function conditionScope({ richTexts }: OwnedRule, scope: ReturnType<typeof scopeOf>): typeof scope {
  if (richTexts.length === 0) return scope;
  const words = richTexts.map(([name, field]) => [name, comparedValue(field, scope.$deps[name])]);
  return { ...scope, $deps: { ...scope.$deps, ...Object.fromEntries(words) } };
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
  const conditions = conditionScope(owned, scope);
  let result: ReactionResult | undefined;
  for (const [state, value] of Object.entries(rule.fulfill?.state ?? {})) {
    const computed =
      state === 'value'
        ? computeValue(owned, path, host.counted ?? values)
        : evaluateTemplate(value, values, path, YES_OR_NO.includes(state) ? conditions : scope);
    result = mergeResults(result, toFieldKeys(state, computed));
  }
  return mergeResults(result, runReactionScript(rule.fulfill?.run, path, scope, host));
}
