/** Choices that follow from other fields of the record, wherever no form is drawn. */
import type { FormField } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { listOf } from '../../../kernel/records';
import type { FlatSchema } from '../schema/flat';
import { type FieldOption, optionsOf } from '../schema/options';
import { type DataPath, writePath } from '../schema/paths';
import { mergeField } from '../store';
import { hasRuledChoices, kindOf } from '../values/kind';
import { stepsOf } from './changes';
import { scopeOf } from './evaluate';
import { mergeResults, type ReactionResult, toFieldKeys } from './results';
import { buildReactionIndex, type OwnedRule, sourcesOf } from './ruleIndex';
import { evaluateTemplate } from './templates';

/** The rules that say what can be chosen in a field; none where its own settings do. */
export const choiceRulesOf = (flat: FlatSchema, flatKey: string): OwnedRule[] =>
  buildReactionIndex(flat).all.filter(
    ({ owner, rule }) =>
      owner === flatKey && hasRuledChoices({ reactions: { fulfill: { state: rule.fulfill?.state } } }),
  );

/** The field with the choices that its rules give it in one place of a record. */
export function withChoices(field: FormField, rules: readonly OwnedRule[], path: DataPath, values: Json): FormField {
  let result: ReactionResult | undefined;
  for (const { rule } of rules) {
    const scope = scopeOf(rule, path, values);
    for (const [state, template] of Object.entries(rule.fulfill?.state ?? {})) {
      if (state !== 'value')
        result = mergeResults(result, toFieldKeys(state, evaluateTemplate(template, values, path, scope)));
    }
  }
  return result ? { ...mergeField(field, result), reactions: undefined } : field;
}

/** More are too many to try, and to choose from. */
const MOST_TRIES = 500;

/** All that can be chosen in any record, as far as the fields on which it depends have choices of their own. */
export function everyChoice(flat: FlatSchema, rules: readonly OwnedRule[], depth = 3): FieldOption[] {
  const found = new Map<unknown, FieldOption>();
  for (const owned of rules) {
    const sources = sourcesOf(owned.rule).map(({ source }) => source);
    const choices = sources.map((source) => choicesOf(flat, source, depth - 1));
    if (choices.reduce((count, { length }) => count * length, 1) > MOST_TRIES) return [];
    const records = choices.reduce<Json[]>(
      (all, options, place) =>
        all.flatMap((values) => options.map(({ value }) => writePath(values, firstPlace(sources[place]!), value))),
      [{}],
    );
    for (const values of records) {
      const options = optionsOf(withChoices({}, [owned], firstPlace(owned.owner), values));
      for (const option of options) if (!found.has(option.value)) found.set(option.value, option);
    }
  }
  return [...found.values()];
}

const firstPlace = (flatKey: string): DataPath => stepsOf(flatKey).map((step) => (step === '[]' ? 0 : step));

function choicesOf(flat: FlatSchema, flatKey: string, depth: number): FieldOption[] {
  const field = Object.hasOwn(flat, flatKey) ? flat[flatKey]!.schema : undefined;
  if (!field || depth < 0) return [];
  const rules = choiceRulesOf(flat, flatKey);
  return rules.length > 0 ? everyChoice(flat, rules, depth) : listOf(kindOf(field).options);
}
