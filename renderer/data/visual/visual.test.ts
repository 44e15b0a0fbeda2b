/*
 * Checks the pure functions behind the visual table, without a page or a server. Small helpers
 * build fields, nodes and whole states; a test chains changes on them and compares the outcome as
 * a short string of statuses or ids. The first half covers how changes and answers move steps
 * between applied, idle, stale and error, the second what the analysis reads from the config of a
 * step.
 */
import { describe, expect, test } from 'vitest';
import type { DataAssetTable, DatasheetColumn, VisualNode } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import {
  findVisualNodeDependents,
  getChangedOutputFields,
  getVisualNodeProducedFields,
  getVisualNodeReferencedFields,
  validateVisualNode,
} from './analysis';
import {
  addStep,
  applyAnswer,
  changeSource,
  changeStep,
  createGroup,
  discardStep,
  duplicateStep,
  inputFields,
  landingPlace,
  loadState,
  moveStep,
  removeStep,
  setEnabled,
  setGroup,
  setNote,
  toConfig,
  type VisualState,
} from './state';

/**
 * `o_name` and `name` agree unless `more` sets them apart.
 */
const field = (name: string, more: Partial<DatasheetColumn> = {}): DatasheetColumn => ({
  ...{ o_name: name, name, data_type: 3, valid: true, ...more },
});
const node = (id: string, type = 'sort', config: Json = {}, more: Partial<VisualNode> = {}): VisualNode => ({
  ...{ id, type, config, name: '', note: '', group_id: null, ...more },
});
const sheet = (id: number) => ({ id, name: '', type: 1, columns: [field('a')] }) as DataAssetTable;
/**
 * The group always lists c and d, also when a test opens other nodes.
 */
const open = (...nodes: VisualNode[]) =>
  loadState({ visual_config: { nodes, groups: [{ id: 'g', name: 'g', node_ids: ['c', 'd'] }] } }, sheet(1));
/**
 * Steps a to e, of which c and d form the group g; all of them count as applied after loading.
 */
const five = () =>
  open(...'abcde'.split('').map((id) => node(id, 'sort', {}, { group_id: 'cd'.includes(id) ? 'g' : null })));

/** "a:applied b:idle", in order. */
const statuses = ({ steps }: VisualState) => steps.map(({ id, status }) => `${id.slice(0, 1)}:${status}`).join(' ');
const ids = ({ steps }: VisualState) => steps.map(({ id }) => id).join('');

// The changed step turns idle and the enabled ones behind it stale, while those before it keep
// their status. A step that is switched off passes its rows on unchanged, so it doesn't turn stale
// either.
describe('what a change does to the other steps', () => {
  const off = (state: VisualState) => setEnabled(state, 'd', false);
  // The v in the results is the first letter of the id that a new step gets. Moving c to the front
  // makes a and b stale as well, because they now stand behind it.
  test.each<[string, (state: VisualState) => VisualState, string]>([
    ['settings', (state) => changeStep(state, 'b', { config: { x: 1 } }), 'a:applied b:idle c:stale d:stale e:stale'],
    ['a name', (state) => changeStep(off(state), 'b', { name: 'x' }), 'a:applied b:idle c:stale d:applied e:stale'],
    ['a note', (state) => setNote(state, 'b', 'x'), 'a:applied b:applied c:applied d:applied e:applied'],
    ['switched off', off, 'a:applied b:applied c:applied d:applied e:stale'],
    ['and on', (state) => setEnabled(off(state), 'd', true), 'a:applied b:applied c:applied d:idle e:stale'],
    ['a new step', (state) => addStep(state, 'sort', 3), 'a:applied b:applied c:applied v:idle d:stale e:stale'],
    ['a copy', (state) => duplicateStep(state, 'a'), 'a:applied v:idle b:stale c:stale d:stale e:stale'],
    ['to the front', (state) => moveStep(state, 'c', 0), 'c:stale a:stale b:stale d:stale e:stale'],
    ['one down', (state) => moveStep(state, 'a', 1), 'b:stale a:stale c:stale d:stale e:stale'],
    ['removed', (state) => removeStep(state, 'b'), 'a:applied c:stale d:stale e:stale'],
    ['another sheet', (state) => changeSource(off(state), sheet(2)), 'a:stale b:stale c:stale d:applied e:stale'],
    ['a group', (state) => createGroup(state, 'b', 'x'), 'a:applied b:applied c:applied d:applied e:applied'],
  ])('%s', (_title, change, expected) => {
    expect(statuses(change(five()))).toBe(expected);
  });
});

describe('changes are taken back', () => {
  test('the later steps count as applied again, with the notes they got meanwhile', () => {
    // The note comes after the change to b, so going back to an old copy of the whole state would
    // lose it.
    const changed = setNote(changeStep(five(), 'b', { config: { x: 1 } }), 'c', 'neu');
    const back = discardStep(changed, 'b');
    expect(statuses(back)).toBe('a:applied b:applied c:applied d:applied e:applied');
    expect(back.steps[1]?.config).toEqual({});
    expect(back.steps[2]?.note).toBe('neu');
  });
  test('unless another change came before them', () => {
    // With a idle, b gets its old settings back but not its old status: its input is no longer the
    // one it was applied to.
    const changed = changeStep(changeStep(five(), 'b', { config: { x: 1 } }), 'a', { config: { y: 1 } });
    expect(statuses(discardStep(changed, 'b'))).toBe('a:idle b:stale c:stale d:stale e:stale');
  });
  test('a step that was never applied goes', () => {
    // There is no applied version to go back to, so discarding removes the step and leaves the
    // order as before.
    const added = addStep(five(), 'sort', 1);
    expect(ids(discardStep(added, added.activeId!))).toBe('abcde');
  });
});

// The request is compared with the present state: results count up to the first step that was
// changed after sending.
test('an answer counts for the steps as they were sent', () => {
  const sent = changeStep(five(), 'a', { config: { x: 1 } });
  const schemas = { a: [field('n')], b: [field('n')], c: [field('n')], d: [field('n')] };
  const diagnostics = { e: [{ code: 'sql', message: '列不存在' }] };
  // This change comes while the answer is under way. It leaves c idle and also keeps the answer
  // from reaching d and e behind it, so the error of e isn't shown.
  const later = changeStep(sent, 'c', { config: { late: true } });
  const answered = applyAnswer(later, sent, { schemas, diagnostics });
  expect(statuses(answered)).toBe('a:applied b:applied c:idle d:stale e:stale');
  // The schemas of c and d are dropped too, as they describe the output of old settings.
  expect(Object.keys(answered.schemas)).toEqual(['a', 'b']);
  // Without the late change the same answer counts in full, up to the error at e.
  expect(statuses(applyAnswer(sent, sent, { schemas, diagnostics }))).toBe(
    'a:applied b:applied c:applied d:applied e:error',
  );
});

test('a step that is switched off can be changed and applied', () => {
  const sent = changeStep(setEnabled(five(), 'd', false), 'd', { name: 'x' });
  // The run ends at c, so d is not reached and stays idle.
  expect(statuses(applyAnswer(sent, sent, { schemas: {} }, 'c'))).toContain('d:idle');
  // Now the run goes up to d, which counts as applied although the answer holds no schema for it.
  const applied = applyAnswer(sent, sent, { schemas: {} }, 'd');
  expect(statuses(applied)).toContain('d:applied');
  // The applied name x has become the version that discarding returns to, not the empty one from
  // loading.
  expect(discardStep(changeStep(applied, 'd', { name: 'y' }), 'd').steps[3]?.name).toBe('x');
});

test('a new step begins with the fields that reach it', () => {
  const schemas = { a: [field('n')], b: [field('total')], c: [field('n')] };
  // At position 2 the new step stands behind b and takes in its output, `total`. The schema of c
  // goes, because c now follows a step that hasn't run.
  const added = addStep({ ...five(), schemas }, 'formula_column', 2);
  expect(inputFields(added, 2)).toEqual([field('total')]);
  expect(Object.keys(added.schemas)).toEqual(['a', 'b']);
});

test('steps of a group stand together', () => {
  const state = five(); // c and d are one group
  // Each id is paired with the position at its place in the second list. Moving a to 3 would split
  // c from d, and moving c to 0 would take it out of its group, so both are refused. Moving c to 4
  // ends at index 3, since its own removal shifts the rest by one.
  expect(['a', 'c', 'c', 'd', 'e'].map((id, place) => landingPlace(state, id, [3, 0, 4, 2, 0][place]!))).toEqual([
    'group',
    'group',
    3,
    2,
    0,
  ]);
  // Gap 2 is right behind b, which stands at 1.
  expect(landingPlace(state, 'b', 2)).toBe('same');
  // On leaving, c goes behind d, since staying in front would be just as well but between them
  // nothing may stand.
  expect(ids(setGroup(state, 'c', null))).toBe('abdce');
  expect(ids(setGroup(state, 'a', 'g'))).toBe('bcdae');
  // A group goes with its last member.
  expect(setGroup(setGroup(state, 'c', null), 'd', null).groups).toEqual([]);
  // Position 3 lies between c and d, so the new step joins their group; position 2 is only the
  // edge in front of it, and the step stays outside.
  expect(addStep(state, 'sort', 3).steps[3]?.group_id).toBe('g');
  expect(addStep(state, 'sort', 2).steps[2]?.group_id).toBeNull();
});

test('a saved table holds nothing of its editing', () => {
  const [first] = toConfig(changeStep(five(), 'a', { name: 'x' })).nodes;
  // Status, diagnostics and the like are left out, while `enabled` is written even though the
  // loaded node had none.
  expect(Object.keys(first!).sort()).toEqual(['config', 'enabled', 'group_id', 'id', 'name', 'note', 'type']);
});

// Each row holds a type, its config, the fields it reads and those it yields. A field used twice
// is read once, and a formula takes precedence over the `field` beside it. An aggregation without
// a function is named as a sum, so c gives `sum_c`. `__now__` is no field, and a join reads only
// its left side from the steps before. Hidden fields are read but not yielded, and an empty output
// name yields nothing.
test.each([
  ['formula_column', { name: 'n', expression: '`a` + `b` + `a`' }, 'a b a', 'n'],
  ['aggregate_column', { name: 'n', group_fields: ['a'], field: 'b' }, 'a b', 'n'],
  [
    'condition_label',
    { name: 'n', labels: [{ conditions: [{ field: 'a' }, { formula: '`b`>1', field: 'c' }] }] },
    'a b',
    'n',
  ],
  [
    'group_by',
    { group_fields: ['a'], aggregations: [{ field: 'b', function: 'max' }, { field: 'c' }] },
    'a b c',
    'max_b sum_c',
  ],
  ['time_diff', { name: 'n', left_field: '__now__', right_field: 'a' }, 'a', 'n'],
  [
    'field_settings',
    { fields: [{ field: 'a', valid: false }, { field: 'b' }, { field: 'c', o_name: 'd' }] },
    'a b c',
    'b d',
  ],
  ['left_join', { conditions: [{ left_field: 'a', right_field: 'x' }], select_fields: ['y'] }, 'a', 'y'],
  ['unpivot', { id_fields: ['a'], value_fields: ['b'], attribute_name: 'k', value_name: '' }, 'a b', 'k'],
  ['other', {}, '', ''],
])('%s reads and yields fields', (type, config, reads, yields) => {
  const step = node('a', type, config);
  expect(getVisualNodeReferencedFields(step).join(' ')).toBe(reads);
  expect(getVisualNodeProducedFields(step).join(' ')).toBe(yields);
});

test('what hangs on a step, also through others', () => {
  // A makes c, which B filters by and C turns into d; D needs only d and so hangs on A through C
  // alone.
  const nodes = [
    node('A', 'formula_column', { name: 'c', expression: '1' }),
    node('B', 'filter', { conditions: [{ field: 'c' }] }),
    node('C', 'formula_column', { name: 'd', expression: '`c`' }),
    node('D', 'sort', { rules: [{ field: 'd' }] }),
  ];
  const dependents = (list: VisualNode[]) =>
    findVisualNodeDependents({ nodes: list, targetNodeId: 'A' }).nodes.map(({ id }) => id);
  expect(dependents(nodes)).toEqual(['B', 'C', 'D']);
  // With C switched off nothing carries A on to D, so only B is left. `with` copies the list and
  // leaves `nodes` as it was.
  expect(dependents(nodes.with(2, { ...nodes[2]!, enabled: false }))).toEqual(['B']);
  // The fields are named by `o_name`: a has another `name` in the second list and c is new there.
  // That b is gone is not reported.
  expect(getChangedOutputFields([field('a'), field('b')], [field('a', { name: 'x' }), field('c')])).toEqual(['a', 'c']);
});

// Whether a value is needed depends on the operator and the type of the field together: operator 7
// does without one on n but not on t, and operator 3 the other way round. Blanks don't count as a
// value, and a formula needs neither operator nor value.
test.each([
  [{ field: 'n', operator: 3, value: 5 }, true],
  [{ field: 'n', operator: 3, value: ' ' }, false],
  [{ field: 'n', operator: 3 }, false],
  [{ field: 'n', operator: 7 }, true],
  [{ field: 't', operator: 7 }, false],
  [{ field: 't', operator: 3 }, true],
  [{ formula: '`n` > 5' }, true],
])('the filter %j is complete: %s', (condition, isComplete) => {
  const fields = [field('n', { data_type: 2 }), field('t', { data_type: 3 })];
  expect(validateVisualNode(node('a', 'filter', { conditions: [condition] }), fields).valid).toBe(isComplete);
});

test('a step names the fields that do not reach it', () => {
  const step = node('a', 'deduplicate', { fields: ['a', 'gone'] });
  // Only the missing field is named; a does reach the step.
  expect(validateVisualNode(step, [field('a')])).toMatchObject({ valid: false, diagnostics: [{ fields: ['gone'] }] });
  // With the check of references off, the same step passes even when no fields are known, which is
  // how `apply` validates before it asks the server.
  expect(validateVisualNode(step, [], { validateFieldReferences: false }).valid).toBe(true);
  expect(validateVisualNode(node('a', 'deduplicate', { fields: [] })).diagnostics[0]?.code).toBe('fields_required');
});
