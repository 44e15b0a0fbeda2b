/*
 * Checks that changing how a field gets its default loses neither the author's inputs nor rules
 * written by hand. Each step merges the patch from `changeDefaultValue` into the field and hands
 * the result to the next step, so the record under `x-meta-build` builds up along the way. Later
 * steps therefore depend on the modes visited before them. The last two tests read single fields
 * without changing them.
 */
import { expect, test } from 'vitest';
import type { FormField, ReactionRule } from '../../../contracts/form';
import { changeDefaultValue, type DefaultValueBuild, readDefaultValueBuild } from './defaultValue';
import { buildFormulaReaction, tokenizeFormula } from './formula';
import { buildLinkageReaction, type LinkageRule } from './linkage';

/**
 * The trip through JSON drops keys whose value is `undefined`. The patch clears `default` that
 * way, so without it `toHaveProperty` would still find the key.
 */
const apply = (field: FormField, change: Partial<DefaultValueBuild>): FormField =>
  JSON.parse(JSON.stringify({ ...field, ...changeDefaultValue(field, change) }));

test('a default goes through all modes and back, and rules written by hand are still there', () => {
  const second: ReactionRule = { fulfill: { run: '$self.loading = true' } };
  // The hand-written `title` shares `fulfill.state` with the `value` and `visible` that the
  // editors write, so taking those out must leave it alone.
  const byHand: ReactionRule = { fulfill: { state: { title: '{{ 1 }}' } }, otherwise: { run: 'x' } };
  const start: FormField = { type: 'string', default: '甲', reactions: [byHand, second], 'x-meta-build': { own: 1 } };
  expect(readDefaultValueBuild(start)).toMatchObject({ mode: 'custom', text: '甲' });

  const formulaTokens = tokenizeFormula('$deps.a * 2');
  const formula = apply(start, { mode: 'formula', formulaTokens, reaction: buildFormulaReaction(formulaTokens, []) });
  expect(formula.reactions).toMatchObject([
    { fulfill: { state: { title: '{{ 1 }}', value: '{{ $deps.a * 2 }}' } } },
    second,
  ]);
  expect(formula).not.toHaveProperty('default');

  const quickRules: LinkageRule[] = [
    { conditions: [{ source: 'b', operator: 'true' }], conditionLogic: 'and', effect: 'hide' },
  ];
  // Hiding while `b` is true prints `{{ !!$deps.b ? false : true }}` under `visible`.
  const linkage = apply(formula, { mode: 'linkage', quickRules, reaction: buildLinkageReaction(quickRules) });
  expect(linkage.reactions).toMatchObject([
    { fulfill: { state: { title: '{{ 1 }}', visible: expect.any(String) } } },
    second,
  ]);
  expect(JSON.stringify(linkage.reactions)).not.toContain('$deps.a');

  // Neither quick nor custom has a reaction of its own, so the one from linkage moves to `kept`,
  // beside the one from formula.
  const custom = apply(apply(linkage, { mode: 'quick', quickPreset: 'currentUser' }), { mode: 'custom', text: '乙' });
  expect(custom).toMatchObject({ value: '乙', 'x-meta-build': { own: 1 } });
  expect(custom.reactions).toMatchObject([byHand, second]);
  expect(readDefaultValueBuild(custom)).toMatchObject({ quickRules, formulaTokens });

  // Whoever comes back finds the formula and the rules at work again.
  const again = apply(custom, { mode: 'formula' });
  expect(again.reactions).toMatchObject([
    { fulfill: { state: { title: '{{ 1 }}', value: '{{ $deps.a * 2 }}' } } },
    second,
  ]);
  expect(apply(again, { mode: 'linkage' }).reactions).toEqual(linkage.reactions);
  const cleared = apply(again, { mode: 'formula', formulaTokens: [], reaction: undefined });
  expect(JSON.stringify(apply(apply(cleared, { mode: 'custom' }), { mode: 'formula' }).reactions)).not.toContain(
    '$deps.a',
  );
});

test('a formula that was written by hand survives a look at the other modes', () => {
  // There is no `x-meta-build` here: the mode and the reaction are derived from `state.value` of
  // the first rule.
  const byHand: ReactionRule = { fulfill: { state: { value: '{{ formData.a ? 1 : 2 }}' } } };
  const custom = apply({ type: 'number', reactions: byHand }, { mode: 'custom' });
  expect(custom).not.toHaveProperty('reactions');
  expect(apply(custom, { mode: 'formula' }).reactions).toEqual(byHand);
});

test.each<[FormField, string]>([
  [{ type: 'boolean', default: true }, 'true'],
  [{ type: 'array', default: ['红', 2] }, '红,2'],
  [{ type: 'array', default: [{ url: '/a' }] }, ''],
  [{ type: 'number', value: 0, default: 1 }, '0'],
])('the default of %o is edited as "%s"', (field, shown) => {
  // Entries that are objects give an empty text and are filtered out. A `value` of 0 wins over
  // `default`, since `??` passes over just null and undefined.
  expect(readDefaultValueBuild(field).text).toBe(shown);
});

test('presets are read from older records, and offered for people and departments', () => {
  // An older record's `preset` comes before the widget's own preset; a widget with neither gives
  // an empty text.
  const built = (widget: string, build: object) =>
    readDefaultValueBuild({ widget, 'x-meta-build': { defaultValueBuild: build } }).quickPreset;
  expect(built('departmentPicker', {})).toBe('currentDepartment');
  expect(built('employeePicker', { preset: 'own' })).toBe('own');
  expect(built('input', {})).toBe('');
});
