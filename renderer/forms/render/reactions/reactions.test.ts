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

afterEach(() => vi.restoreAllMocks());

const dependsOn = (...sources: string[]) =>
  sources.map((source) => ({ source, property: 'value' as const, name: source.split('.').at(-1)!.replace('[]', '') }));
const field = (fulfill: ReactionRule['fulfill'], ...sources: string[]): FormField => ({
  type: 'string',
  reactions: { dependencies: dependsOn(...sources), fulfill },
});

/** A form without a page: its values, and what rules have made of its fields. */
function setUp(properties: Record<string, FormField>, start: Json) {
  const index = buildReactionIndex(flatSchemaOf({ type: 'object', properties }));
  const hooks = new Map<string, HookState>();
  const form = { values: start, states: {} as Record<string, Json>, rounds: 0 };
  const host = {
    formHandle: {},
    hooksOf: (path: string) => hooks.get(path) ?? hooks.set(path, newHookState()).get(path)!,
    applyLate: (path: DataPath, state: Json) => Object.assign(form.states, { [path.join('.')]: state }),
  };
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
  change(['items', 1, 'qty'], 5);
  expect(form.values).toEqual({
    rate: 2,
    items: [
      { qty: 1, amount: 100 },
      { qty: 5, amount: 10 },
    ],
    total: 110,
  });
  change(['rate'], 3);
  expect(form.values).toMatchObject({ items: [{ amount: 3 }, { amount: 15 }], total: 18 });
  change(['items'], []);
  expect(form.values.total).toBe(0);
});

test('a chain of formulas is computed to its end, however long it is', () => {
  const months = Array.from({ length: 14 }, (_, month) => `m${month}`);
  const next = (key: string) => field({ state: { value: `{{ $deps.${key} + 1 }}` } }, key);
  const later = months.slice(1).map((key, place): [string, FormField] => [key, next(months[place]!)]);
  const { form, change } = setUp({ m0: { type: 'number' }, ...Object.fromEntries(later.toReversed()) }, {});
  change(['m0'], 100);
  expect(form.values.m13).toBe(113);
});

test('formulas that feed each other end', () => {
  const next = (name: string) => field({ state: { value: `{{ $deps.${name} + 1 }}` } }, name);
  const { form, change } = setUp({ a: next('b'), b: next('a') }, {});
  change(['a'], 0);
  expect(form.rounds).toBe(10);
});

test('lists in lists: a rule reads the rows around it, and all rows of other lists', () => {
  const values = {
    order: { items: [{ parts: [{ qty: 1 }, { qty: 2 }] }, { parts: [{ qty: 3 }] }] },
    others: [{ x: 7 }],
  };
  expect(placesOf('order.items[].parts[].qty', values, ['order', 'items', 0])).toEqual([
    ['order', 'items', 0, 'parts', 0, 'qty'],
    ['order', 'items', 0, 'parts', 1, 'qty'],
  ]);
  const owner = ['order', 'items', 0, 'parts', 1, 'total'];
  expect(readFrom('order.items[].parts[].qty', owner, values)).toBe(2);
  expect(readFrom('others[].x', owner, values)).toEqual([7]);
  expect(readFrom('order.items[].parts[].qty', ['sum'], values)).toEqual([1, 2, 3]);
  expect(readFrom('order.items[].parts', ['order', 'items', 1, 'count'], values)).toEqual([{ qty: 3 }]);
  expect(touches(['order', 'items', 0, 'name'], 'order.items[].parts[].qty')).toBe(false);
});

test.each([
  ['visible', false, { hidden: true }],
  ['loading', true, { props: { loading: true } }],
  ['dataSource', [{ value: 1, label: 'a' }], { enum: [1], props: { options: [{ value: 1, label: 'a' }] } }],
  ['dataSource', ['a'], { enum: ['a'] }],
  ['dataSource', 7, { enum: [], props: { options: [] } }],
  ['componentProps', { min: 1 }, { props: { min: 1 } }],
  ['value', 0.1 + 0.2, { value: 0.3 }],
  ['value', Number.NaN, { value: undefined }],
  ['value', null, { value: undefined }],
])('the state %s of %o becomes %o', (state, value, result) => {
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
  expect(form.states.b).toEqual({ props: { count: 1, doubled: 4, loading: true } });
  await expect.poll(() => form.states.b).toEqual({ enum: ['xy'] });
  change(['a'], 'xy');
  expect(form.states.b).toEqual({ enum: ['xy'], props: { count: 2, doubled: 4 } });
});

test('templates see the row that they stand in, and no failure', () => {
  const values = { kind: 'a', order: { items: [{ qty: 1 }, { qty: 2, parts: [{ x: 5 }] }] } };
  const at = (template: string, path: DataPath = []) => evaluateTemplate(template, values, path);
  expect(at('{{ formData.kind === "a" }}')).toBe(true);
  expect(at('{{ order.items[].qty + rootValue.qty }}', ['order', 'items', 1, 'total'])).toBe(4);
  expect(at('{{ order.items[].parts[].x }}', ['order', 'items', 1, 'parts', 0, 'y'])).toBe(5);
  expect(at('{{ formData.none.x }}')).toBeNull();
  expect(at('{{ oops')).toBe('{{ oops');
  const schema = {
    type: 'object',
    properties: { a: { default: 1 }, b: { type: 'array', items: { type: 'object', properties: { c: { value: 2 } } } } },
  };
  expect(fillSchemaDefaults(schema as FormField, { a: 0 })).toEqual({ a: 0, b: [{ c: 2 }] });
});

test.each(['SUM(all)', 'ISBLANK(all)', 'CONCAT(all)', 'AND(all, all)', 'UPPER(all)'])('%s ends soon', (call) => {
  const nested = 'let all = [""]; for (const _ of "x".repeat(25)) all = [all, all];';
  expect(() => compileScript(`${nested} return $fn.${call};`)({ $fn: functionLibrary })).toThrow('too long');
});

test.each<[string, unknown[], unknown]>([
  ['SUM', [['1', 2, null, 'x'], 3], 6],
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
