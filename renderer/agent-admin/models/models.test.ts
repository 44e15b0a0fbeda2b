/*
 * Checks the rules for model rows, the saving and joining of providers, the search for the default
 * model, and the parameters and figures of the usage page. The tests call plain functions with
 * small objects, without rendering or a server. The first two share the rows a, b and c, which
 * works because the functions under test return new lists and leave their input as it is.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { findDefaultModel } from './defaultModel';
import {
  joinModels,
  type ModelRow,
  needsNewKey,
  newModelsOf,
  newRow,
  providerPayload,
  rowsOf,
  updateModelField,
} from './modelRows';
import { buildParams, cachedShare, trendHint } from './usage/usage';

/**
 * The name doubles as the key, so the rows are the same on each run and don't depend on the clock.
 */
const row = (name: string, more: Partial<ModelRow> = {}): ModelRow => ({
  ...newRow(false, name),
  model_name: name,
  ...more,
});
/**
 * Two chat models and one for embedding, each type with a default. This shows that a change in one
 * type leaves the default of the other alone.
 */
const rows = [
  row('a', { is_default: true, is_planner_default: true, supports_vision: true }),
  row('b'),
  row('c', { model_type: 'embedding', is_default: true }),
];

// Takes back the time zone that the usage test sets, also when that test fails.
afterEach(() => void vi.unstubAllEnvs());

// Each case has a title, the index of the row, the change and the expected rows. The rows are
// compared in part, so {} only says that a row is still there.
test.each<[string, number, Parameters<typeof updateModelField>[2], Partial<ModelRow>[]]>([
  [
    'a second default of its type',
    1,
    ['is_default', true],
    [{ is_default: false }, { is_default: true }, { is_default: true }],
  ],
  ['the planner’s default', 1, ['is_planner_default', true], [{ is_planner_default: false }, {}, {}]],
  [
    'a chat model that becomes one for embedding',
    0,
    ['model_type', 'embedding'],
    [
      {
        is_default: false,
        is_planner_default: false,
        supports_vision: false,
        thinking_enabled: false,
        context_size: null,
        api_protocol: 'inherit',
      },
      {},
      { is_default: true },
    ],
  ],
  ['a name known to see', 1, ['model_name', 'yl-chat-plus'], [{}, { supports_vision: true }, {}]],
  ['a name known not to see', 0, ['model_name', 'yl-code'], [{ supports_vision: false }, {}, {}]],
  ['an unknown name', 0, ['model_name', 'other'], [{ supports_vision: true }, {}, {}]],
])('%s', (_what, index, change, expected) => {
  // The kind 'new_kind' has no model list of its own, so the cases about names also cover the
  // fallback to openai_compatible.
  expect(updateModelField(rows, index, change, 'new_kind')).toMatchObject(expected);
});

test('fetched models join once, and the first of all is the default', () => {
  const fetched = [{ name: 'a' }, { name: 'x', context_size: 8000 }, { name: 'y' }];
  // The model a is already listed and drops out. y comes without a context size and gets 4096.
  expect(newModelsOf(rows, fetched).map((one) => [one.model_name, one.context_size, one.is_default])).toEqual([
    ['x', 8000, false],
    ['y', 4096, false],
  ]);
  expect(newModelsOf([], fetched).map((one) => one.is_default)).toEqual([true, false, false]);
});

test('a provider is saved with what changed, and its key only when somebody typed one', () => {
  const provider = {
    id: 1,
    name: 'p',
    base_url: 'https://a/v1',
    has_api_key: true,
    models: [{ id: 5, model_name: 'm' }],
  };
  const form = { name: ' p ', base_url: 'https://a/v1 ' };
  const payload = providerPayload(form, rowsOf(provider));
  expect(payload).toMatchObject({ name: 'p', base_url: 'https://a/v1', models: [{ id: 5 }] });
  expect(payload).not.toHaveProperty('api_key');
  // The closing quote limits the search to names that end in _key. The payload has no api_key
  // here, so a hit could only be the row's own key.
  expect(JSON.stringify(payload)).not.toContain('_key"');
  expect(providerPayload({ ...form, api_key: 'sk' }, []).api_key).toBe('sk');
  // Blanks around the address don't count as a change, but another address or none at all asks for
  // the key again.
  expect([' https://a/v1', 'https://b/v1', undefined].map((address) => needsNewKey(provider, address))).toEqual([
    false,
    true,
    true,
  ]);
});

test('models that two people have added and priced are all kept, and one of them is the default', () => {
  const model = (id: number, more = {}) => ({ id, model_name: `m${id}`, is_default: false, ...more });
  const before = [model(1, { is_default: true }), model(2), model(3)];
  const own = [model(1), model(2, { is_default: true }), { model_name: 'mine' }];
  // The other person priced m1 and added a model, while the own side moved the default to m2,
  // removed m3 and added one too. The result holds all of these changes.
  const theirs = [model(1, { input_price: 4 }), model(2), model(3), { model_name: 'theirs' }];
  expect(joinModels(before, own, theirs)).toMatchObject({
    value: [
      model(1, { input_price: 4 }),
      model(2, { is_default: true }),
      { model_name: 'theirs' },
      { model_name: 'mine' },
    ],
    clashes: [],
  });
  // Now both sides moved the default away from m1, to different models. The own choice m2 stands,
  // and m3 is named as the clash.
  const rival = [model(1), model(2), model(3, { is_default: true })];
  const chosen = [model(1), model(2, { is_default: true }), model(3)];
  expect(joinModels(before, chosen, rival)).toEqual({ value: chosen, clashes: ['m3'] });
});

test('the default model stands anywhere in the tree, and a group is none', () => {
  // Marked as default but not selectable, so the mark must be ignored.
  const group = { title: 'g', value: 'g', selectable: false, isDefault: true };
  const tree = [
    { ...group, children: [{ title: 'a', value: 1 }] },
    { ...group, children: [{ ...group, children: [{ title: 'b', value: 2, is_default: true }] }] },
  ];
  expect(findDefaultModel(tree)?.value).toBe(2);
  // With no marked model left, the first selectable one is taken.
  expect(findDefaultModel(tree.slice(0, 1))?.value).toBe(1);
  expect(findDefaultModel([group])).toBeUndefined();
});

test('usage is asked for with what was chosen, in the time of the reader', () => {
  // Fixes the offset at +08:00, or the expected times would depend on the machine.
  vi.stubEnv('TZ', 'Asia/Shanghai');
  const dateRange = ['2026-03-01', '2026-03-31T23:59:59'];
  expect(buildParams({ groupBy: ['user_id', 'model_name'], dateRange, modelName: ' ', userId: '' })).toEqual({
    group_by: 'user_id,model_name',
    date_from: '2026-03-01T00:00:00+08:00',
    date_to: '2026-03-31T23:59:59+08:00',
  });
  expect(buildParams({ dateRange: [dateRange[0]] })).toEqual({ date_from: '2026-03-01T00:00:00+08:00' });
  // An end without a start is dropped, while a start alone is kept.
  expect(buildParams({ dateRange: [undefined, dateRange[1]] })).toEqual({});
  // 50 of 200 gives 25 percent. A total of 0 and a value that is no number both give 0 instead of
  // NaN or Infinity.
  expect([cachedShare(50, 200), cachedShare(5, 0), cachedShare('x', 9)]).toEqual([25, 0, 0]);
  const hint = trendHint(
    [
      { axisValueLabel: '<i>', seriesName: 'in', value: 1234567 },
      { seriesName: 'cost', value: 12.5 },
    ],
    'cost',
  );
  // The label arrives as markup and must come out escaped. The count is formatted by the same call
  // as in the code, so the test holds in any locale, and the cost has two decimals.
  expect(hint).toBe(`&lt;i&gt;<br>in ${(1234567).toLocaleString()}<br>cost 12.50`);
});
