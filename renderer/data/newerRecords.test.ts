/*
 * Guards against losing data when an older client opens and saves a record that a newer one has
 * written. The samples carry members named `future`, which the editors don't know, at several
 * depths. Each case reads its sample into editor state, writes it back without an edit and expects
 * an equal record. A last test covers the opposite: a value that is changed on purpose.
 */
import { expect, test } from 'vitest';
import type { DataAssetTable, VisualNode } from '../contracts/data';
import type { FlowRecord } from '../contracts/flow';
import type { PipelineRecord } from '../contracts/pipelines';
import { othersOf, withOthers } from '../kernel/others';
import { settingsForm, settingsRecord } from './flows/designer/settings';
import { pipelineForm, pipelineRecord } from './pipelines/record';
import { sourceKinds } from './sheets/editor/sources';
import { loadState, toConfig } from './visual/state';

const node: VisualNode = { id: 'a', type: 'filter', name: '', note: '', enabled: true, group_id: 'g', config: {} };
/**
 * Unknown members sit on a node, on a group and on the whole, since each level is rebuilt
 * separately when the state is written.
 */
const visual_config = {
  nodes: [{ ...node, future: 1 }],
  groups: [{ id: 'g', name: 'G', node_ids: ['a'], future: 2 }],
  future: 3,
};
/**
 * The cast lets the unknown members past the type check. Only the label, the retry policy and the
 * summary are compared later.
 */
const flow = {
  ...{ id: 7, label: 'F', enable: false, nodes: [], verify_data: {} },
  retry_policy: { delay: 'PT1H', max_delay: 'PT30S', max_retries: 3, future: 1 },
  summary: {
    default_show_dag: '7',
    summary_fields: [{ index_field: 'index_float1', node_id: 5, label: 'x' }],
    future: 2,
  },
} as FlowRecord;
const schedule_config = { mode: 'scheduled', frequency: 'daily', time: '08:00', timezone: 'UTC' };
const source_config = {
  type: 'http_api',
  connection_id: '1',
  future: 1,
  request_config: {
    schema_version: 1,
    request: { method: 'GET', path: '/a', query: [{ name: 'q', value: '1', future: 2 }], headers: [], body: null },
    response: { format: 'json', records_path: '', future: 3 },
    pagination: { mode: 'none' },
    incremental: { enabled: false, future: 4 },
  },
};

/** Opened in its editor and stored without a change. */
const storedAgain: [string, object, () => object][] = [
  ['a visual table', visual_config, () => toConfig(loadState({ visual_config } as Partial<DataAssetTable>))],
  [
    'the settings of a flow',
    { label: flow.label, retry_policy: flow.retry_policy, summary: flow.summary },
    () => settingsRecord(settingsForm(flow), flow),
  ],
  [
    'the schedule of a pipeline',
    schedule_config,
    () => {
      const pipeline = { id: 1, name: 'P', schedule_config } as PipelineRecord;
      // The stored pipeline is passed along with the form, so the writer can see what the form
      // doesn't hold.
      return pipelineRecord(pipelineForm(pipeline), pipeline).schedule_config!;
    },
  ],
  [
    'a web service',
    source_config,
    () => {
      // The kind is found by what it writes for an empty form, so the test doesn't depend on its
      // place in the list.
      const kind = sourceKinds.find((one) => one.write(one.initial()).type === 'http_api')!;
      const written = kind.write(kind.read(source_config as never));
      // `write` gives only what the editor knows; the rest is worked out against the stored record
      // and merged in afterwards.
      return withOthers(written, othersOf(source_config, written));
    },
  ],
];

test.each(storedAgain)('%s keeps what a newer client has written', (_, stored, write) => {
  // `toEqual` ignores members that are undefined, so a writer may leave a member undefined where
  // the sample has none.
  expect(write()).toEqual(stored);
});

test('a wait that its author changes is stored in whole minutes or in seconds', () => {
  const after = (delay: number | null) => settingsRecord({ ...settingsForm(flow), delay }, flow).retry_policy.delay;
  // The form counts in minutes: "PT1H" becomes 60 and "PT30S" becomes 0.5.
  expect([settingsForm(flow).delay, settingsForm(flow).max_delay]).toEqual([60, 0.5]);
  // 5 is a whole number of minutes and stays in minutes, 1.5 has to become 90 seconds, and an
  // emptied field stores no delay.
  expect([after(5), after(1.5), after(null)]).toEqual(['PT5M', 'PT90S', undefined]);
});
