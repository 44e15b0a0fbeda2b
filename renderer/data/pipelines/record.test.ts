/*
 * Checks the way of a pipeline from the stored record to the editor's form and back, along with
 * the rules that guard it: keys of sources, schedules, mistakes in JSON texts, missing entries and
 * the joining of two people's drafts. The functions are called directly, without a page or a
 * server. Most cases start from one valid form and change only the members they are about.
 */
import { expect, test } from 'vitest';
import type { PipelineRecord, PipelineSource } from '../../contracts/pipelines';
import {
  joinDrafts,
  jsonMistake,
  missingIn,
  newSource,
  type PipelineForm,
  pipelineForm,
  pipelineRecord,
  toScheduleConfig,
  withResource,
} from './record';

/**
 * A form with one new source and a manual schedule. It has a name, so `missingIn` has nothing to
 * say about that unless a test takes it away.
 */
const form = (change: Partial<PipelineForm> = {}): PipelineForm => ({ ...pipelineForm(), name: ' 订单 ', ...change });

test.each([
  ['external_connection', { source_type: 'external_connection', datasource_id: '', external_connection_id: 7 }],
  ['datasource', { source_type: 'db', datasource_id: 7, external_connection_id: null }],
] as const)('all sources take the connection of a pipeline over a %s', (connection_kind, expected) => {
  const { draft_config, connection_ref } = pipelineRecord(form({ connection_kind, connection_id: 7 }));
  expect(connection_ref).toEqual({ kind: connection_kind, id: 7 });
  expect(draft_config?.sources?.[0]).toMatchObject(expected);
  expect(draft_config?.resources).toEqual(draft_config?.sources);
});

test('a source without a key gets the next free one', () => {
  const keys = (...names: string[]) =>
    pipelineRecord(
      form({ sources: names.map((source_key) => ({ ...newSource(), source_key })) }),
    ).draft_config?.sources?.map(({ source_key }) => source_key);
  // The blank key stands at place 1 and so tries source_2 first; that one is taken, which leads to
  // source_3.
  expect(keys('source_2', ' ')).toEqual(['source_2', 'source_3']);
  expect(keys('', '', ' a ')).toEqual(['source_1', 'source_2', 'a']);
});

test.each<[Partial<PipelineForm>, object]>([
  [{ schedule_mode: 'manual' }, {}],
  [{ schedule_frequency: 'daily' }, { mode: 'scheduled', frequency: 'daily', time: '08:00' }],
  [{ schedule_frequency: 'weekly' }, { mode: 'scheduled', frequency: 'weekly', time: '08:00', weekday: 1 }],
  [{ schedule_frequency: 'interval' }, { mode: 'scheduled', frequency: 'interval', interval_minutes: 60 }],
])('the schedule %j', (change, expected) =>
  expect(toScheduleConfig(form({ schedule_mode: 'scheduled', ...change }))).toEqual(expected),
);

test('a pipeline that nobody has changed is saved as it was, with all that the editor does not know', () => {
  // Holds members that the form has no field for, such as `retries`, and empty records, which pass
  // through an empty text and must come back as `{}`.
  const source = {
    source_key: 'a',
    resource: 'orders',
    source_type: 'external_connection' as const,
    datasource_id: '' as const,
    external_connection_id: 7,
    resource_kind: 'endpoint',
    selected_fields: ['no'],
    extraction_mode: 'incremental',
    filter_config: { day: { from: 1 } },
    pagination_config: {},
    ods: {},
    enabled: false,
    retries: 3,
  };
  const stored: PipelineRecord = {
    id: 1,
    name: '订单',
    draft_config: { sources: [source], resources: [source], days: 30 },
  };
  // The id is left out, and the connection, which the stored record only names in its source, now
  // stands at the top and in the draft as well.
  expect(pipelineRecord(pipelineForm(stored), stored)).toEqual({
    name: '订单',
    description: '',
    connection_ref: { kind: 'external_connection', id: 7 },
    draft_config: { ...stored.draft_config, connection_ref: { kind: 'external_connection', id: 7 } },
    schedule_config: {},
    enabled: false,
  });
});

test.each([
  ['', undefined],
  ['{"a": 1}', undefined],
  ['[1]', 1],
  ['{\n  "a": 1\n  "b": 2\n}', 3],
  ['{\n"a":', 2],
])('%j is wrong in line %s', (text, line) => expect(jsonMistake(text)).toBe(line));

test('another resource has another schema', () => {
  const source = { ...newSource(), schema: 'x', schema_hash: 'old' };
  expect(withResource(source, { resource: 'orders' })).toMatchObject({
    resource: 'orders',
    resource_kind: 'table',
    schema: '',
    schema_hash: '',
  });
});

test('a new pipeline can be saved without a resource, since only a stored one can look for resources', () => {
  // The translator returns its key, so the expected text is the key itself and doesn't depend on a
  // language.
  const missing = missingIn(form({ connection_id: 7 }), (key) => key);
  expect(missing).toEqual([{ step: 'sources', text: 'missing.resource', isHint: true }]);
});

test('sources that two people have added are two, though both got the same key', () => {
  const source = (source_key: string, resource: string) => ({ source_key, resource, enabled: true }) as PipelineSource;
  const draft = (...sources: PipelineSource[]) => ({ sources });
  const old = source('source_1', 'orders');
  const [own, theirs] = [source('source_2', 'products'), source('source_2', 'customers')];
  // Both lists hold a new source_2 with different resources. Theirs keeps the key; the own one
  // moves to source_3, and as nothing is lost, there is no clash.
  expect(joinDrafts(draft(old), draft(old, own), draft(old, theirs))).toEqual({
    value: draft(old, theirs, { ...own, source_key: 'source_3' }),
    clashes: [],
  });
});
