import { expect, test } from 'vitest';
import type { FlowStep } from '../../contracts/flow';
import { settingsForm } from './designer/settings';
import { getFormFatory } from './form/factory';
import { splitFields } from './form/NodeForm';
import { outputRoots, referencesTo, searchOutputs } from './references/outputTree';
import { earlierSteps, numberSteps, stepsWithLostData, untestedSteps } from './steps';

const step = (id: number, api = 'App', ...lists: FlowStep[][]): FlowStep => ({
  id,
  label: `S${id}`,
  status: 1,
  api,
  action: 'do',
  action_info: {},
  parent: null,
  steps: lists.map((steps, place) => ({ id: id * 100 + place, steps })),
});

const nodes = [
  step(1),
  step(2, 'LoopAPI@1', [step(3)]),
  step(4, 'LoopAPI@1', [step(5), step(6, 'BranchAPI@1', [step(7), step(8)], [step(9)]), step(10)]),
  step(11),
];

test('one numbering for the whole flow, and only steps that have run by then', () => {
  expect(numberSteps(nodes).map(({ num, step: { id } }) => `${num}:${id}`)).toEqual(
    [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11].map((id, place) => `${place + 1}:${id}`),
  );
  const idsBefore = (id: number) => earlierSteps({ nodes }, id).map((entry) => entry.id);
  expect(idsBefore(1)).toEqual([]);
  expect(idsBefore(8)).toEqual([1, 3, 4, 5, 7]);
  expect(idsBefore(9)).toEqual([1, 3, 4, 5]); // not the steps of the other branch
  expect(idsBefore(11)).toEqual([1, 3, 5, 6, 7, 8, 9, 10]); // loops that have ended give nothing
  expect(idsBefore(99)).toEqual([]);
});

test('the chosen sample of a step, as the references that it offers', () => {
  const items = Array.from({ length: 30 }, (_, n) => ({ _sample_data_id: n, name: `n${n}`, tags: ['x', 'y'] }));
  const verify_data = {
    1: { state: 1, output: [{ _sample_data_id: 'a' }, { _sample_data_id: 'b', items, total: 3 }], selected_id: 'b' },
    3: { state: 1, output: items.slice(0, 2) },
  };
  const [first, second] = outputRoots(earlierSteps({ nodes, verify_data }, 4));
  expect(referencesTo(first!)).toEqual(['1', '1.items', '1.total']);
  expect(referencesTo(second!)).toEqual(['3', '3.[*]', '3.[0]', '3.[1]']);
  const find = (name: string) => searchOutputs([first!], name)[0]!;
  expect(referencesTo(find('items')).slice(0, 4)).toEqual(['1.items', '1.items[*]', '1.items[0]', '1.items[1]']);
  expect(referencesTo(find('items'))).toHaveLength(22); // the list, all elements, and the first 20
  expect(referencesTo(find('name')).slice(0, 2)).toEqual(['1.items[*].name', '1.items[0].name']);
  expect(referencesTo(find('tags')).slice(0, 3)).toEqual([
    '1.items[*].tags',
    '1.items[*].tags[*]',
    '1.items[*].tags[0]',
  ]);
});

test('steps that refer to one that is gone, or that runs later, need another look', () => {
  const using = (id: number, text: string) => ({ ...step(id), params: { rows: [{ text }] } });
  const list = [
    using(1, '{{0.user}} {{2.x}}'), // a variable, and a later step
    step(2, 'LoopAPI@1', [using(3, '{{2.item}}{{1.a}}'), using(4, '{{3.b}}')]),
    using(5, '{{3.b}}'),
    using(6, '{{2.item}}'), // the loop has ended
    using(7, '{{99.x}}'),
  ];
  expect([...stepsWithLostData(list)]).toEqual([1, 6, 7]);
  expect(untestedSteps(list, { 5: {} }).map(({ step: { id }, why }) => [id, why])).toEqual([
    [1, 'lost'],
    [5, 'unsaved'],
    [6, 'lost'],
    [7, 'lost'],
  ]);
});

test('what the server has not set yet is null in its records, and nothing to stumble over', () => {
  const flow = { id: 1, label: 'F', enable: false, nodes, verify_data: null, summary: null, retry_policy: null };
  expect(earlierSteps(flow, 11)).toHaveLength(8);
  expect(settingsForm(flow as never)).toMatchObject({ label: 'F', default_show_dag: '1', summary: {} });
  expect(splitFields({ input_fields: null })).toEqual({ fields: [], dynamicFields: [] });
  expect(getFormFatory({ fields: [{ key: 'a', type: 'str', default: 'd' }], params: null }).form).toEqual({ a: 'd' });
});
