/*
 * Checks rules from a changed field to what is stored: which rows are reached, how computed values
 * spread, what scripts, hooks and templates leave behind, and in which form a formula's result is
 * kept. Many tests go through setUp, whose change writes one value and lets cascadeReactions
 * compute results, write them back and learn which places changed by that. The others call the
 * path, template and formula functions directly, or fill a whole record by withFormulas. The
 * tables at the end trace single formulas and library functions.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { FormField, ReactionRule } from '../../../contracts/form';
import type { Json } from '../../../contracts/widget';
import { compileScript } from '../../../kernel/script/compile';
import { flatSchemaOf } from '../schema/flat';
import { type DataPath, writePath } from '../schema/paths';
import { cascadeReactions, computeReactions, mostRounds } from './cascade';
import { placesOf, readFrom, touches } from './changes';
import { functionLibrary } from './functions';
import { type HookState, newHookState } from './hooks';
import { toFieldKeys } from './results';
import { buildReactionIndex } from './ruleIndex';
import { evaluateTemplate, fillSchemaDefaults } from './templates';
import { withFormulas } from './withFormulas';

afterEach(() => vi.restoreAllMocks());

/**
 * A source is read in $deps under its last key: "lines[].quantity" as quantity, "order.items[]" as
 * items. Two sources of one rule that end in the same key would share one name.
 */
const dependsOn = (...sources: string[]) =>
  sources.map((source) => ({ source, property: 'value' as const, name: source.split('.').at(-1)!.replace('[]', '') }));
const field = (fulfill: ReactionRule['fulfill'], ...sources: string[]): FormField => ({
  type: 'string',
  reactions: { dependencies: dependsOn(...sources), fulfill },
});

/** A form without a page: its values, and what rules have made of its fields. */
function setUp(properties: Record<string, FormField>, start: Json, isNew = false) {
  const index = buildReactionIndex(flatSchemaOf({ type: 'object', properties }));
  const hooks = new Map<string, HookState>();
  const form = { values: start, states: {} as Record<string, Json>, rounds: 0 };
  const host = {
    isNew,
    formHandle: {},
    // One state for each path, kept over all changes of a form; with a new one each time, a
    // script's counter would start again.
    hooksOf: (path: string) => hooks.get(path) ?? hooks.set(path, newHookState()).get(path)!,
    // Late work replaces the whole state of its field, whereas the results of a round are laid
    // over what is there.
    applyLate: (path: DataPath, state: Json) => Object.assign(form.states, { [path.join('.')]: state }),
  };
  // Rules run even if the value is the same as before, which the test of the hooks relies on.
  const change = (path: DataPath, value: unknown) => {
    form.values = writePath(form.values, path, value);
    cascadeReactions(
      [path],
      (changes) => computeReactions(index, changes, form.values, host),
      (results) => {
        form.rounds++;
        return [...results].flatMap(([key, { path: place, result }]) => {
          const { value: next, ...state } = result;
          form.states[key] = { ...form.states[key], ...state };
          // A result without a value, or with the one that already stands at a top-level key,
          // reports no place and so sets off no further rules. An empty text is a value: it is
          // written and passed on.
          if (next === undefined || next === form.values[key]) return [];
          form.values = writePath(form.values, place, next);
          return [place];
        });
      },
      mostRounds(index.all),
    );
  };
  return { form, change };
}

test('what needs a price that this reader may not see is left empty, and so is its total', () => {
  // The type comes after the spread, since field() makes every field a string.
  const sum = (value: string, ...sources: string[]) => ({ ...field({ state: { value } }, ...sources), type: 'number' });
  const properties = {
    quantity: { type: 'number' },
    price: { type: 'number', hidden: true, keepsValue: true },
    amount: sum('{{ $deps.quantity * $deps.price }}', 'lines[].quantity', 'lines[].price'),
  };
  const total = sum('{{ $fn.SUM($deps.amount) }}', 'lines[].amount');
  // No line has a price, as when the reader doesn't get to see it. The stored amounts, 30 and 7,
  // were computed by somebody who did.
  const lines = [
    { quantity: 3, amount: 30 },
    { quantity: 1, amount: 7 },
  ];
  const fields = { lines: { type: 'array', items: { type: 'object', properties } }, total };
  const { form, change } = setUp(fields as Record<string, FormField>, { lines, total: 37 });
  change(['lines', 0, 'quantity'], 5);
  // Only the edited row loses its amount: 5 times an unknown price is unknown. The other keeps its
  // 7, but a total of 7 would be wrong, so that is emptied as well.
  expect(form.values).toEqual({ lines: [{ quantity: 5, amount: '' }, lines[1]], total: '' });
  change(['lines'], [lines[1]]);
  // With the edited row gone, the amounts that remain are known again, and the total is their sum.
  expect(form.values).toMatchObject({ total: 7 });
});

test('a total needs the lines of a list that this reader does not see, and a new record has no more than he enters', () => {
  const unseen = { hidden: true, keepsValue: true };
  const lines = { type: 'array', ...unseen, items: { type: 'object', properties: { amount: { type: 'number' } } } };
  const sum = { value: '{{ $fn.SUM($deps.amount, $deps.freight, $deps.extra) }}' };
  const total = { ...field({ state: sum }, 'lines[].amount', 'freight', 'extra'), type: 'number' };
  const fields = { lines, freight: { type: 'number' }, extra: { type: 'number' }, total } as Record<string, FormField>;
  // The stored record has no lines, which may only mean that they are unseen. So the total becomes
  // empty, and neither stays 100 nor turns into 5 + 1 = 6.
  const stored = setUp(fields, { extra: 1, total: 100 });
  stored.change(['freight'], 5);
  expect(stored.form.values.total).toBe('');
  // The same input in a new record: the absent list reads as [], adds nothing, and 6 is right.
  const created = setUp(fields, { extra: 1 }, true);
  created.change(['freight'], 5);
  expect(created.form.values.total).toBe(6);
  const flat = flatSchemaOf({ type: 'object', properties: fields });
  expect(withFormulas({ freight: 5, extra: 1 }, flat)).toMatchObject({ total: 6 }); // an imported one is new, too
});

test('a change reaches its own row, and the totals of all rows', () => {
  const column = { type: 'number' } as const;
  const { form, change } = setUp(
    {
      rate: column,
      items: {
        type: 'array',
        items: {
          type: 'object',
          properties: {
            qty: column,
            amount: field({ state: { value: '{{ $deps.qty * $deps.rate }}' } }, 'items[].qty', 'rate'),
          },
        },
      },
      total: field({ state: { value: '{{ $fn.SUM($deps.amount) }}' } }, 'items[].amount'),
    },
    { rate: 2, items: [{ qty: 1, amount: 100 }, { qty: 2 }] },
  );
  // The stored 100 is deliberately not 1 * 2. It would turn into 2 if the change of row 1 reached
  // row 0 too; the total is therefore 100 + 10.
  change(['items', 1, 'qty'], 5);
  expect(form.values).toEqual({
    rate: 2,
    items: [
      { qty: 1, amount: 100 },
      { qty: 5, amount: 10 },
    ],
    total: 110,
  });
  // The rate stands outside the list, so its change concerns every row: 1 * 3 and 5 * 3.
  change(['rate'], 3);
  expect(form.values).toMatchObject({ items: [{ amount: 3 }, { amount: 15 }], total: 18 });
  change(['items'], []);
  expect(form.values.total).toBe(0);
});

test('a chain of formulas is computed to its end, however long it is', () => {
  const months = Array.from({ length: 14 }, (_, month) => `m${month}`);
  const next = (key: string) => field({ state: { value: `{{ $deps.${key} + 1 }}` } }, key);
  // Each month adds 1 to the one before it: place counts from the sliced list, so months[place] is
  // the predecessor of key. Reversed, the fields stand last to first, and going through them once
  // in their order would not do. After 13 steps, 100 has become 113.
  const later = months.slice(1).map((key, place): [string, FormField] => [key, next(months[place]!)]);
  const { form, change } = setUp({ m0: { type: 'number' }, ...Object.fromEntries(later.toReversed()) }, {});
  change(['m0'], 100);
  expect(form.values.m13).toBe(113);
});

test('formulas that feed each other end', () => {
  const next = (name: string) => field({ state: { value: `{{ $deps.${name} + 1 }}` } }, name);
  const { form, change } = setUp({ a: next('b'), b: next('a') }, {});
  change(['a'], 0);
  // Each value is one more than the other, so no round finds them unchanged. Only the limit from
  // mostRounds ends this, which is 10 for these two rules.
  expect(form.rounds).toBe(10);
});

test('lists in lists: a rule reads the rows around it, and all rows of other lists', () => {
  const values = {
    order: { items: [{ parts: [{ qty: 1 }, { qty: 2 }] }, { parts: [{ qty: 3 }] }] },
    others: [{ x: 7 }],
  };
  // The change names row 0 of items and goes no deeper, so that row is fixed while parts is opened
  // into both of its rows. Row 1 of items is left out.
  expect(placesOf('order.items[].parts[].qty', values, ['order', 'items', 0])).toEqual([
    ['order', 'items', 0, 'parts', 0, 'qty'],
    ['order', 'items', 0, 'parts', 1, 'qty'],
  ]);
  const owner = ['order', 'items', 0, 'parts', 1, 'total'];
  // Owner and source share both lists, so the value comes from row 0 of items and row 1 of parts.
  expect(readFrom('order.items[].parts[].qty', owner, values)).toBe(2);
  expect(readFrom('others[].x', owner, values)).toEqual([7]);
  // From outside the lists all rows are read, and [[1, 2], [3]] is flattened to one list.
  expect(readFrom('order.items[].parts[].qty', ['sum'], values)).toEqual([1, 2, 3]);
  // Without "[]" at its end the source still gives the list itself, here that of the owner's own
  // item.
  expect(readFrom('order.items[].parts', ['order', 'items', 1, 'count'], values)).toEqual([{ qty: 3 }]);
  // The paths agree up to the row, then name stands against parts.
  expect(touches(['order', 'items', 0, 'name'], 'order.items[].parts[].qty')).toBe(false);
});

test.each([
  ['visible', false, { hidden: true }],
  ['loading', true, { props: { loading: true } }],
  ['dataSource', [{ value: 1, label: 'a' }], { enum: [1], props: { options: [{ value: 1, label: 'a' }] } }],
  ['dataSource', ['a'], { enum: ['a'], props: {} }],
  ['dataSource', 7, { enum: [], props: { options: [] } }],
  ['componentProps', { min: 1 }, { props: { min: 1 } }],
  ['value', 0.1 + 0.2, { value: 0.3 }],
  ['value', Number.NaN, { value: undefined }],
  ['value', null, { value: undefined }],
])('the state %s of %o becomes %o', (state, value, result) => {
  // toEqual takes a key that is undefined for an absent one, so the rows with undefined or with
  // empty props don't tell these two apart.
  expect(toFieldKeys(state, value)).toEqual(result);
});

test('a script that fails is told and changes nothing; the others go on', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { form, change } = setUp(
    {
      a: { type: 'string' },
      b: field({ run: '$self.title = "x"; $deps.a.b.c' }, 'a'),
      c: field({ run: '$self.title = $deps.a' }, 'a'),
    },
    {},
  );
  change(['a'], 'neu');
  // The title "x" was set before the script of b threw, and still b has no state: what a failed
  // run had done until then is dropped.
  expect(form.states).toEqual({ c: { title: 'neu' } });
  expect(warn).toHaveBeenCalledWith('[Reactions] fulfill.run error for "b":', expect.any(Error));
});

test('hooks keep what a script made, run effects when their values change, and late work reaches the field', async () => {
  const script = `
    const seen = $observable({ count: 0 });
    seen.count += 1;
    const doubled = $memo(() => $deps.a.length * 2, [$deps.a.length]);
    $props({ count: seen.count, doubled });
    $effect(() => {
      $self.loading = true;
      $fn.loadOptions({}).then((options) => { $self.dataSource = options.concat([$deps.a]); });
    }, [$deps.a]);`;
  const { form, change } = setUp({ a: { type: 'string' }, b: field({ run: script }, 'a') }, {});
  change(['a'], 'xy');
  // The length 2 doubled is 4. The effect ran within the same round, so its loading state is
  // already there, while the options come later.
  expect(form.states.b).toEqual({ props: { count: 1, doubled: 4, loading: true } });
  await expect.poll(() => form.states.b).toEqual({ enum: ['xy'], props: {} });
  change(['a'], 'xy');
  // The same text again: $observable still has its object and counts to 2, but the effect finds
  // its dependencies unchanged and neither loads nor sets loading. The earlier enum stays, as the
  // round only replaces props.
  expect(form.states.b).toEqual({ enum: ['xy'], props: { count: 2, doubled: 4 } });
});

test('templates see the row that they stand in, and no failure', () => {
  const values = { kind: 'a', order: { items: [{ qty: 1 }, { qty: 2, parts: [{ x: 5 }] }] } };
  const at = (template: string, path: DataPath = []) => evaluateTemplate(template, values, path);
  expect(at('{{ formData.kind === "a" }}')).toBe(true);
  // "[]" stands for the row of the path, and rootValue is that row itself: 2 + 2.
  expect(at('{{ order.items[].qty + rootValue.qty }}', ['order', 'items', 1, 'total'])).toBe(4);
  expect(at('{{ order.items[].parts[].x }}', ['order', 'items', 1, 'parts', 0, 'y'])).toBe(5);
  expect(at('{{ formData.none.x }}')).toBeNull();
  // Without its closing braces it is no template, and comes back as plain text.
  expect(at('{{ oops')).toBe('{{ oops');
  const schema = {
    type: 'object',
    properties: { a: { default: 1 }, b: { type: 'array', items: { type: 'object', properties: { c: { value: 2 } } } } },
  };
  // The given 0 wins over the default 1. The absent list gets one row, as a field within it has a
  // value to start with.
  expect(fillSchemaDefaults(schema as FormField, { a: 0 })).toEqual({ a: 0, b: [{ c: 2 }] });
});

/**
 * A formula may give the name that people see: 甲 is stored as "a". 丙 names no choice and stays as
 * computed, and a list is stored as it is, since only single texts, numbers and booleans are read
 * as if typed.
 */
const choices = { enum: ['a', 'b'], enumNames: ['甲', '乙'] };
/**
 * A result counts as a share and is multiplied by 100, unless the formula itself reckons with 100.
 * So 60 / 50 = 1.2 and 60 / 50 * 100 = 120 both give 120%. Dividing by 100 makes a share again, 1
 * / 100 being 1%, but 80 * 30 / 100 = 24 multiplies by another percentage and is 24% already. A
 * 100 that is only compared with, quoted or used for rounding is ignored.
 */
const percent: FormField = { type: 'string', widget: 'percentSlider' };

test.each<[formula: string, field: FormField, given: Json, stored: unknown]>([
  ['$fn.ADDDAYS($deps.x, 30)', { type: 'string', widget: 'date', format: 'month' }, { x: '2026-01-05' }, '2026-02'],
  ['$deps.x', { type: 'string', widget: 'time' }, { x: '8:30' }, '08:30:00'],
  ['$deps.x > 5 ? "甲" : "乙"', { type: 'string', widget: 'select', ...choices }, { x: 7 }, 'a'],
  ['$deps.x > 5 ? "甲" : "丙"', { type: 'string', widget: 'select', ...choices }, { x: 3 }, '丙'],
  ['["a"]', { type: 'array', widget: 'multiSelect', ...choices }, { x: 3 }, ['a']],
  ['$deps.x ? "是" : "否"', { type: 'boolean', widget: 'switch' }, { x: 0 }, false],
  ['$deps.x', { type: 'string' }, { x: '2026/1/5' }, '2026/1/5'],
  ['$deps.x', percent, { x: 0.35 }, '35%'],
  ['$deps.x / 50', percent, { x: 60 }, '120%'],
  ['$deps.x / 50 * 100', percent, { x: 60 }, '120%'],
  ['$deps.x / 100', percent, { x: 1 }, '1%'],
  ['$deps.x >= 100 ? 1 : $deps.x / 100', percent, { x: 35 }, '35%'],
  ['$deps.x * 30 / 100', percent, { x: 80 }, '24%'],
  ['$deps.x / 100 * 0.3', percent, { x: 80 }, '24%'],
  ['$fn.ROUND($deps.x / 160 * 100, 0) / 100', percent, { x: 60 }, '38%'],
  ['$fn.MIN($deps.x, 100) / 100', percent, { x: 60 }, '60%'],
  ['100 - $deps.x', percent, { x: 60 }, '40%'],
  ['$deps.x ? $deps.x / 160 : "100%"', percent, { x: 60 }, '37.5%'],
  ['$fn.ROUND($deps.x / 160 * 10000, 0) / 100', percent, { x: 60 }, '37.5%'],
  ['$deps.x * 2', percent, { x: '60%' }, '120%'],
])('what "%s" gives is stored as its field %o stores it', (formula, own, given, stored) => {
  const { fulfill, dependencies } = { fulfill: { state: { value: `{{ ${formula} }}` } }, dependencies: dependsOn('x') };
  const properties: Record<string, FormField> = { x: {}, own: { ...own, reactions: { dependencies, fulfill } } };
  expect(withFormulas(given, flatSchemaOf({ type: 'object', properties })).own).toEqual(stored);
});

test.each(['SUM(all)', 'ISBLANK(all)', 'CONCAT(all)', 'AND(all, all)', 'UPPER(all)'])('%s ends soon', (call) => {
  // Each pass puts the list into a new one twice. After 25 passes there are few arrays, but 2^25
  // or some 33 million ways to the text within, so a function that walked them all would hang the
  // page.
  const nested = 'let all = [""]; for (const _ of "x".repeat(25)) all = [all, all];';
  expect(() => compileScript(`${nested} return $fn.${call};`)({ $fn: functionLibrary })).toThrow('too long');
});

// Within a list "007" is a code and left out, but the single "03" is a number: 2 + 3 = 5. MID
// counts from 1, so 6 and 2 cut "01" out of the date. MOD takes the sign of its divisor, where the
// % of JavaScript would give -1. 1.005 is stored slightly below its written value and must still
// round up. 2024 has a 29 February and 2026 has none, hence the two days to 1 March.
test.each<[string, unknown[], unknown]>([
  ['SUM', [['1', 2, null, 'x'], 3], 6],
  ['SUM', [['007', 2], '03'], 5],
  ['INT', [functionLibrary.LEFT!('08:30', 2)], 8],
  ['INT', [functionLibrary.MID!('2026-01-05', 6, 2)], 1],
  ['AVERAGE', [[1, 2]], 1.5],
  ['MAX', [[]], 0],
  ['ROUND', [1.005, 2], 1.01],
  ['MOD', [-1, 3], 2],
  ['MID', ['差旅报销单', 3, 2], '报销'],
  ['RIGHT', ['abc', 2], 'bc'],
  ['ISBLANK', [' '], true],
  ['DAYS', ['2026-03-01', '2026-02-27'], 2],
  ['ADDDAYS', ['2024-02-28', 1], '2024-02-29'],
  ['ADDDAYS', ['', 1], undefined],
])('%s(%o) is %o', (name, values, result) => {
  expect(functionLibrary[name]!(...values)).toBe(result);
});
