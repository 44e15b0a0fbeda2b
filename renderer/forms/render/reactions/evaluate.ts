import type { ReactionRule } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { askedAmount, tidy } from '../../../kernel/numbers';
import { isMissing } from '../../../kernel/records';
import { compileSum } from '../../../kernel/script/compile';
import { comparedValue } from '../displayValue';
import type { DataPath } from '../schema/paths';
import { isPercent, kindOf, percentText } from '../values/kind';
import { readWritten } from '../values/storedValue';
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

/** Where 100 says nothing of a result: in texts, in comparisons, and where it only rounds, as in "ROUND(x * 100) / 100". */
const OTHER_USES = /'[^']*'|"[^"]*"|[<>=]\s*100\b|\b100\s*[<>=!]|\*\s*100\s*(?:,\s*0\s*)?\)\s*\/\s*100\b/g;

/** What still is a percentage once it is divided by 100: that of another one, or what is multiplied by 100 in the end. */
const STAYS_PERCENT = /\*(?!\s*(?:100\b|0?\.\d))|\/\s*\(|\*\s*100\b(?!.*\/\s*100\b)/s;

/** Authors who reckon with 100 have the number that stands before the sign, and those who divide by it a share. */
function givesPercent(formula: string): boolean {
  const reckoned = formula.replace(OTHER_USES, '');
  return /\/\s*100\b/.test(reckoned) ? STAYS_PERCENT.test(reckoned) : /\b100\b/.test(reckoned);
}

/** What a rule computes for the value of its field, as the field would store it if somebody had typed it there. */
export function computeValue({ rule, field }: OwnedRule, path: DataPath, values: Json): unknown {
  const formula = rule.fulfill?.state?.value;
  const kind = kindOf(field);
  const holdsPercent = isPercent(kind);
  const compile = holdsPercent || field.type === 'number' ? compileSum : undefined;
  const value = evaluateTemplate(formula, values, path, scopeOf(rule, path, values), compile);
  if (field.type === 'number') return askedAmount(value) ?? value;
  if (holdsPercent && isTemplate(formula) && typeof value === 'number') {
    // As in a spreadsheet 0.35 is 35%, and 1 is 100%: by their size nobody could tell 1% from it.
    return Number.isFinite(value) ? percentText(tidy(givesPercent(formula) ? value : value * 100)) : value;
  }
  if (value === '' || !['string', 'number', 'boolean'].includes(typeof value)) return value;
  const read = readWritten(kind, value, {});
  return read && !read.problem ? read.value : value;
}

/** Whether a value may be missing only because this reader doesn't see it. A new record has none. */
const lacksUnseen = ({ unseen }: OwnedRule, path: DataPath, values: Json, { isNew }: ScriptHost): boolean =>
  !isNew && unseen.some((source) => [readFrom(source, path, values)].flat().some(isMissing));

/** What is computed without such a value would be wrong, so it stays empty, and what is hidden for it stays stored. */
const withoutGuess = (result: ReactionResult): ReactionResult => ({
  ...result,
  ...('value' in result && { value: '', required: false, isUnknown: true }),
  ...('hidden' in result && { keepsValue: true }),
});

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
  result = mergeResults(result, runReactionScript(rule.fulfill?.run, path, scope, host));
  return result && lacksUnseen(owned, path, values, host) ? withoutGuess(result) : result;
}
