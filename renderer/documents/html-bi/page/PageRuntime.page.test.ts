/*
 * Tests how `PageRuntime` asks the server for the rows of a page and what it sends to the frame,
 * without a frame: `send` writes down what each component would show. `open` gives most tests the
 * same document and a server whose batches wait until they are answered by hand, so that answers
 * can come in another order than the questions. Two tests at the end bring servers of their own.
 */
import { expect, test, vi } from 'vitest';
import { untilIdle } from '../../../../e2e/kit/quiet';
import { fakeHost, fakeServer } from '../../../shell/ui/testUi';
import { type ComponentQuery, clearHtmlBiQueryCache } from '../queries/client';
import { readDocument } from '../readDocument';
import type { ToFrame } from '../types';
import { PageRuntime } from './PageRuntime';

/** All that runs on the page hears from the first host that it finds. */
const host = fakeHost({});

const component = (kind: string, type: string, query: object) => ({
  kind,
  view: { renderer: 'native', type },
  query: { source: 's', dimensions: ['区'], ...query },
});
/**
 * A filter bound to a parameter of the source: its choice travels in `source_params`, not among
 * the filters of the queries.
 */
const PARAMETER = { dimensions: [], filter_binding: { kind: 'parameter', name: 'p' } };
/**
 * One component is named `constructor`, like a property that plain objects inherit, so a careless
 * lookup by id would show. `other` reads from source t while the rest read from s, which keeps
 * choices on fields of s away from it.
 */
const document = readDocument({
  page: { body_html: '' },
  components: {
    region: component('filter', 'Select', { dimensions: [], filter_binding: { kind: 'field', name: '区' } }),
    scope: component('filter', 'InputFilter', PARAMETER),
    constructor: component('chart', 'Table', {}),
    other: component('chart', 'Table', { source: 't' }),
    text: component('chart', 'Label', { dimensions: [] }),
  },
  interactions: {
    click: {
      type: 'filter',
      trigger: { component: 'other', event: 'click', field: '市' },
      targets: [{ component: 'constructor', field: '市' }],
    },
  },
})!;

/** Opens the page. Batches are answered when the test says so. */
function open(fails = false) {
  // Rows kept from an earlier test would otherwise answer in place of the server.
  clearHtmlBiQueryCache();
  const batches: { asked: ComponentQuery[]; params: unknown; answer(): void }[] = [];
  const shown = new Map<string, string>();
  fakeServer({
    'POST /api/yqt/html-bi-runtime/parameters/': () => ({ s: { parameters: [{ name: 'p', default: 'x' }] } }),
    'POST /api/yqt/html-bi-runtime/query-batch/': ({ body }) => {
      const { queries, source_params } = body as { queries: ComponentQuery[]; source_params: unknown };
      if (fails) throw new Error('too many');
      return new Promise((resolve) => {
        // The rows repeat the filters of the batch's first query, so what is shown tells which
        // question it answers.
        const data = [[JSON.stringify(queries[0]!.filters)]];
        const results = Object.fromEntries(queries.map((one) => [one.component_id, { columns: ['a'], data }]));
        batches.push({ asked: queries, params: source_params, answer: () => resolve({ results }) });
      });
    },
    'POST /api/yqt/html-bi-runtime/query/': ({ body }) => {
      const { component_id } = body as ComponentQuery;
      if (component_id === 'other') throw new Error('no such field');
      return { columns: ['a'], data: [['alone']] };
    },
  });
  const send = (message: ToFrame) => {
    // Only the first cell counts. A dataset without rows is written down as the text 'undefined',
    // so it still counts as shown.
    if (message.type === 'data') shown.set(message.component, String(message.dataset.data[0]?.[0]));
    else if (message.type === 'state' && message.state === 'error') shown.set(message.component, message.text);
  };
  const runtime = new PageRuntime({ document, resource: { type: 'report', id: 1 }, send });
  // Not awaited, as the tests act while batches are still without an answer.
  void runtime.open('zh');
  return { runtime, batches, shown };
}

test('a click before the first answer leaves nothing waiting, and what is older comes too late', async () => {
  const { runtime, batches, shown } = open();
  await vi.waitUntil(() => batches.length === 1);
  // `scope` takes its value from the parameter and `text` has neither dimensions nor measures, so
  // neither is asked for.
  expect(batches[0]!.asked.map((one) => one.component_id)).toEqual(['region', 'constructor', 'other']);
  expect(batches[0]!.params).toEqual({ s: [{ name: 'p', value: 'x' }] });
  runtime.pick('region', '华东');
  await vi.waitUntil(() => batches.length === 2);
  // Only `constructor` is asked again: it shares source s with the filter, and `other` doesn't.
  expect(batches[1]!.asked).toMatchObject([{ component_id: 'constructor', filters: [{ field: '区', value: '华东' }] }]);
  batches[1]!.answer();
  await vi.waitUntil(() => shown.has('constructor'));
  // The first batch is answered last. `region` and `other` still need its rows, but its older rows
  // for `constructor` must not replace those for 华东.
  batches[0]!.answer();
  await vi.waitUntil(() => shown.size === 5);
  expect(shown.get('constructor')).toContain('华东');
  expect(shown.get('scope')).toBe('x');
  runtime.destroy();
});

test('a second click takes a choice back, and the page’s own scripts choose nothing that it does not offer', async () => {
  const { runtime, batches } = open();
  await vi.waitUntil(() => batches.length === 1);
  const filtersOf = (place: number) => batches[place]!.asked[0]!.filters.map(({ value }) => value);
  // Only the first and the last pick may count: the same value twice, chosen and taken back.
  // Between them come an object that can't be made a string, a component that triggers nothing, an
  // id that is no component, and a nested array.
  for (const [id, value] of [
    ['other', '昆明'],
    ['other', { toString: 1 }],
    ['constructor', 'x'],
    ['__proto__', 'x'],
    ['other', [['a']]],
    ['other', '昆明'],
  ] as const) {
    runtime.pick(id, value);
    // Gives each pick time to send a batch of its own, so that one too many would be counted.
    await untilIdle();
  }
  // The opening batch and one for each pick that counts: the first filters by 昆明, the second no
  // longer does.
  await vi.waitUntil(() => batches.length === 3);
  expect([filtersOf(1), filtersOf(2)]).toEqual([['昆明'], []]);
  runtime.pick('scope', 'y');
  await vi.waitUntil(() => batches.length === 4);
  // A parameter isn't bound to one field, and here all three components are asked for again with
  // it.
  expect(batches[3]).toMatchObject({ params: { s: [{ name: 'p', value: 'y' }] }, asked: { length: 3 } });
  runtime.destroy();
});

test('what did not come is asked for again when the server is back, and nothing else', async () => {
  const { runtime, shown } = open(true);
  // All five have something to show by now, `other` its error.
  await vi.waitUntil(() => shown.size === 5);
  const calls = fakeServer({
    'POST /api/yqt/html-bi-runtime/query-batch/': ({ body }) => {
      const { queries } = body as { queries: ComponentQuery[] };
      return {
        results: Object.fromEntries(queries.map((one) => [one.component_id, { columns: ['a'], data: [['back']] }])),
      };
    },
  });
  // Offline comes first, so that online is a return.
  for (const isOnline of [false, true]) host.send('network:statusChanged', isOnline);
  await vi.waitUntil(() => shown.get('other') === 'back');
  // `toMatchObject` wants arrays of the same length, so `other` was asked for alone. `region` had
  // its rows and keeps them.
  expect(calls.at(-1)!.body).toMatchObject({ queries: [{ component_id: 'other' }] });
  expect(shown.get('region')).toBe('alone');
  runtime.destroy();
});

test('where all can’t be had at once each component is asked for alone, and tells its own reason', async () => {
  const { runtime, shown } = open(true);
  await vi.waitUntil(() => shown.size === 5);
  // `scope` shows the parameter's default though no batch came, and `text` is sent a dataset
  // without rows. The error of `other` leaves its neighbours as they are.
  expect(Object.fromEntries(shown)).toEqual({
    ...{ scope: 'x', region: 'alone', other: 'Error: no such field' },
    ...{ constructor: 'alone', text: 'undefined' },
  });
  runtime.destroy();
});

test('a component whose rows end where the server stops is told so', async () => {
  clearHtmlBiQueryCache();
  // `rowsOf(3)` gives [[0], [1], [2]].
  const rowsOf = (count: number) => ({ columns: ['a'], data: Array.from({ length: count }, (_, place) => [place]) });
  fakeServer({
    'POST /api/yqt/html-bi-runtime/parameters/': () => ({}),
    'POST /api/yqt/html-bi-runtime/query-batch/': () => ({
      results: { region: rowsOf(3), constructor: rowsOf(999), other: rowsOf(1000) },
    }),
  });
  const cut = new Map<string, boolean>();
  const send = (message: ToFrame) => {
    if (message.type === 'data') cut.set(message.component, message.dataset.isCut === true);
  };
  void new PageRuntime({ document, resource: { type: 'report', id: 1 }, send }).open('zh');
  await vi.waitUntil(() => cut.has('other'));
  // 999 and 1000 rows lie on the two sides of the limit: only a full thousand counts as cut.
  expect([...cut].filter(([, isCut]) => isCut)).toEqual([['other', true]]);
});

test('a server that never takes the hash of a page gives its rows all the same', async () => {
  const asked: unknown[] = [];
  // Refuses whatever carries a hash, however often it is asked, and answers the same request
  // without one.
  const answer = ({ body }: { body: unknown }) => {
    const { resource } = body as { resource: object };
    asked.push(resource);
    return 'content_hash' in resource ? Response.json({ code: 'content_conflict' }, { status: 409 }) : {};
  };
  fakeServer({
    'POST /api/yqt/html-bi-runtime/parameters/': answer,
    'POST /api/yqt/html-bi-runtime/query-batch/': answer,
    'POST /api/yqt/html-bi-runtime/query/': answer,
  });
  const onError = vi.fn();
  const resource = { type: 'report', id: 1 } as const;
  // `open` isn't called: the test counts on the runtime asking as soon as it is made.
  const runtime = new PageRuntime({ document, resource: { ...resource, content_hash: 'a' }, onError, send() {} });
  await vi.waitUntil(() => asked.length > 2);
  // After the refusal, the next two requests name the resource without its hash, as `toEqual`
  // would not let one pass.
  expect(asked.slice(1, 3)).toEqual([resource, resource]);
  expect(onError).toHaveBeenCalledOnce(); // whoever shows it reads it again
  runtime.destroy();
});
