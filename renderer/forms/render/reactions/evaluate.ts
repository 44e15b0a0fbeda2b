import type { ReactionRule } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import type { DataPath } from '../schema/paths';
import { readFrom } from './changes';
import { functionLibrary } from './functions';
import { mergeResults, type ReactionResult, toFieldKeys } from './results';
import { sourcesOf } from './ruleIndex';
import { runReactionScript, type ScriptHost } from './runScript';
import { evaluateTemplate } from './templates';

/** What a rule's templates and script may read. */
export const scopeOf = (rule: ReactionRule, path: DataPath, values: Json) => ({
  $deps: Object.fromEntries(sourcesOf(rule).map(({ name, source }) => [name, readFrom(source, path, values)])),
  $values: values,
  $fn: functionLibrary,
});

/** A rule's script wins over its states. Values are computed from those that count: not from what a rule has hidden. */
export function evaluateRule(
  rule: ReactionRule,
  path: DataPath,
  values: Json,
  host: ScriptHost,
): ReactionResult | undefined {
  const scope = scopeOf(rule, path, values);
  const counted = host.counted ?? values;
  let result: ReactionResult | undefined;
  for (const [state, value] of Object.entries(rule.fulfill?.state ?? {})) {
    const computed =
      state === 'value' && counted !== values
        ? evaluateTemplate(value, counted, path, scopeOf(rule, path, counted))
        : evaluateTemplate(value, values, path, scope);
    result = mergeResults(result, toFieldKeys(state, computed));
  }
  return mergeResults(result, runReactionScript(rule.fulfill?.run, path, scope, host));
}
