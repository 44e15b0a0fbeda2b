/*
 * Tests how queries of components are shared and kept, how parameters are read and changed, and
 * how failures are put into words. `ask` sends one small query through the client, and `rows`
 * answers with the component's id as its column, so that an answer shows whose it is. The cache
 * belongs to the module and outlives a test, so the tests that use it empty it first. The bare
 * import of the session module registers the steps that empty it when the login changes.
 */
import { expect, test, vi } from 'vitest';
import { runSessionSteps } from '../../../shell/core/session';
import { fakeServer } from '../../../shell/ui/testUi';
import '../../session';
import { RequestFailure } from '../../../shell/core/service';
import { clearHtmlBiQueryCache, isCanceled, queryHtmlBiComponent } from './client';
import { getRuntimeError } from './errors';
import {
  buildRuntimeParameterValues,
  buildRuntimeSourceParams,
  readParameterDefinitions,
  setRuntimeSourceParameter,
} from './parameters';

const QUERY = 'POST /api/yqt/html-bi-runtime/query/';
/**
 * Calls differ only in component, report and options. A signal among the options is no part of the
 * cache's key.
 */
const ask = (component_id: string, how?: Parameters<typeof queryHtmlBiComponent>[1], id = 1) =>
  queryHtmlBiComponent(
    { resource: { type: 'report', id }, source_params: {}, component_id, filters: [], page: 1, page_size: 10 },
    how,
  );
const rows = ({ body }: { body: unknown }) => ({
  columns: [(body as { component_id: string }).component_id],
  data: [],
});

test('those who ask for the same share one request, until nobody wants its answer any more', async () => {
  clearHtmlBiQueryCache();
  const answers: (() => void)[] = [];
  const calls = fakeServer({
    // Holds each answer back until the test releases it by its index, so that requests stay
    // pending while callers come and go.
    [QUERY]: (call) => new Promise((resolve) => answers.push(() => resolve(rows(call)))),
  });
  const [first, second, third] = [new AbortController(), new AbortController(), new AbortController()];
  // A controller can stand for the options because it has a member `signal`.
  const one = ask('a', first).catch(isCanceled);
  const other = ask('a', second);
  // The second caller still waits, so only the first is turned away and the request goes on.
  first.abort();
  expect(await one).toBe(true);
  await vi.waitUntil(() => answers.length === 1);
  answers[0]!();
  expect(await other).toEqual({ columns: ['a'], data: [] });
  // The very same object comes back, from the cache and without a request.
  expect(await ask('a')).toBe(await other);

  const left = ask('b', third).catch(isCanceled);
  await vi.waitUntil(() => answers.length === 2);
  third.abort();
  // Leaving as the last one has already removed the pending entry, so this call starts a request
  // of its own instead of joining the aborted one.
  const next = ask('b');
  expect(await left).toBe(true);
  await vi.waitUntil(() => answers.length === 3);
  answers[2]!();
  expect(await next).toEqual({ columns: ['b'], data: [] });
  // Five calls made three requests: one for "a", and two for "b".
  expect(calls).toHaveLength(3);
});

test('an answer belongs to its login, its share and its page, and to no other', async () => {
  clearHtmlBiQueryCache();
  const calls = fakeServer({ [QUERY]: rows });
  // Tells whether a call reached the server, by the number of requests before and after it.
  const asked = async (...how: Parameters<typeof ask>) => {
    const before = calls.length;
    await ask(...how);
    return calls.length > before;
  };
  expect([await asked('a'), await asked('a'), await asked('a', { shareToken: 's' })]).toEqual([true, false, true]);
  // Another report is another key, and `useCache: false` goes to the server although "a" is kept.
  expect([await asked('a', {}, 2), await asked('a', { useCache: false })]).toEqual([true, true]);
  const authorization = 'Bearer c';
  expect([await asked('a', { authorization }), await asked('a', { authorization })]).toEqual([true, false]);
  // Empties report 2 only, so the answer for report 1 is still there in the next line.
  clearHtmlBiQueryCache(2);
  expect([await asked('a'), await asked('a', {}, 2)]).toEqual([false, true]);
  for (const moment of ['logout', 'login', 'organisation'] as const) {
    await runSessionSteps(moment);
    // The first call must ask again because the step has emptied the cache; the second finds the
    // new answer.
    expect([await asked('a'), await asked('a')]).toEqual([true, false]);
  }
});

test('parameters: defaults, what is given, and what is taken back', () => {
  const definitions = readParameterDefinitions({
    s: { parameters: [{ name: 'a', default: 0 }, { name: 'b', default: '' }, { name: 'c' }, { label: 'no name' }] },
    t: { parameters: [] },
  });
  const values = buildRuntimeParameterValues(definitions);
  // A default of 0 counts as given, while an empty text or no default leaves the parameter out.
  expect(values).toEqual({ s: { a: 0 } });
  // The order is that of the definitions, not of the values: "a" comes before "c".
  expect(buildRuntimeSourceParams(definitions, { s: { c: 'x', a: 1, b: '' } })).toEqual({
    s: [
      { name: 'a', value: 1 },
      { name: 'c', value: 'x' },
    ],
  });
  const given = { s: [{ name: 'a', value: 1 }], t: [{ name: 'b', value: 2 }] };
  // Taking out the only parameter of a source takes out the source too.
  expect(setRuntimeSourceParameter(given, 's', 'a', '')).toEqual({ t: given.t });
  expect(setRuntimeSourceParameter(given, 't', 'a', 3)).toEqual({ ...given, t: [...given.t, { name: 'a', value: 3 }] });
});

/**
 * A refusal with a message in the client's own words, which must not reach the reader.
 */
const refusedWith = (data: unknown) =>
  Object.assign(new RequestFailure('Request failed with status code 500', { url: '' }), { response: { data } });

test.each([
  [
    { response: { data: { code: 'content_conflict', details: { current_content_hash: 'h' } } } },
    'content_conflict',
    '草稿已更新，请刷新后查看最新内容',
    'h',
  ],
  [{ code: 'other', detail: '原因' }, 'other', '原因', ''],
  [{ message: 'Failed to fetch' }, 'query_failed', 'Failed to fetch', ''],
  [undefined, 'query_failed', '报表数据查询失败', ''],
  [refusedWith({}), 'query_failed', '报表数据查询失败', ''],
  [refusedWith(undefined), 'query_failed', '报表数据查询失败', ''],
])('%j is told as it is', (error, code, message, currentContentHash) => {
  expect(getRuntimeError(error)).toEqual({ code, message, currentContentHash });
});
