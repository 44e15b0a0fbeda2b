/*
 * Runs a FlowSession against a listening sample server, to see what stands in the store and on the
 * server when answers come late, get lost or fail. Each test opens a fresh session, and
 * server.control delays, drops or fails chosen requests and lists those that came in. The server
 * is shared by the tests, so what one adds is still there for the next; step counts are therefore
 * compared with a count taken at the start of the test.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createSampleServer } from '../../../../sample-server/server';
import type { FlowStep } from '../../../contracts/flow';
import type { Json } from '../../../contracts/widget';
import { createNodeAPI } from '../../../services/flow';
import { getNodeById } from '../../../services/flowNode';
import { updateServiceBaseUrl } from '../../../shell/core/service';
import { storage } from '../../../shell/core/storage';
import { fakeHost } from '../../../shell/core/testPage';
import { numberSteps } from '../steps';
import { FlowSession } from './FlowSession';

const server = createSampleServer();
beforeAll(async () => {
  fakeHost();
  updateServiceBaseUrl(await server.listen());
  storage.set('token', server.loginByName('demo'));
});
afterAll(() => server.close());

async function openFlow(id: number) {
  const session = new FlowSession(id);
  await session.load();
  // A function, because a list taken here would go stale with the next change.
  const steps = () => numberSteps(session.store.getState().flow!.nodes).map(({ step }) => step);
  return { session, steps, view: () => session.store.getState() };
}

test('of two quick additions both stay, however late the first answer comes', async () => {
  const { session, steps, view } = await openFlow(7101);
  const before = steps().length;
  const add = () => createNodeAPI({ api: '', action: 'read', flow: 7101, parent: null, dependency: 710108 });
  let areBothSent = false;
  const one = session.change('one', async () => {
    const answer = await add();
    // The first answer is held back until the second change is through. The flag prevents a
    // deadlock: if the session sent changes one after the other, waiting here for the second would
    // never end.
    if (areBothSent) await two;
    return answer;
  });
  const two = session.change('two', () => {
    areBothSent = true;
    return add();
  });
  expect(await Promise.all([one, two])).toEqual([true, true]);
  expect(steps()).toHaveLength(before + 2);
  expect(view().selected).toBe(view().flow!.nodes.at(-2)!.id); // the second one stands behind the same step
});

test('a step whose answer was lost shows, so that nobody adds it again', async () => {
  const { session, steps } = await openFlow(7101);
  const before = steps().length;
  // The server carries out the request and only its answer is lost. So change reports false, yet
  // the new step must appear in the session.
  server.control.next('/api/kr/node/', { method: 'POST', drop: 'answer' });
  const add = () => createNodeAPI({ api: '', action: 'read', flow: 7101, parent: null });
  expect(await session.change('point', add)).toBe(false);
  expect(steps()).toHaveLength(before + 1);
});

test('a result belongs to the step that was tested, whatever is selected or changed meanwhile', async () => {
  const { session, steps, view } = await openFlow(7102);
  const step = await getNodeById(710209);
  session.keepDraft(step.id, { params: { to: [103], text: '完成' } });
  let answer = () => {};
  const until = new Promise<void>((resolve) => (answer = resolve));
  // The verify request hangs until answer() is called, which leaves time to select another step
  // and change the flow while the test is running.
  server.control.next('/api/kr/node/710209/verify/', { until });
  const fill = async () => ({ params: { to: [103], text: '完成' }, dynamic_fields: [], labels: {} });
  const testing = session.test(step, false, fill);
  expect(await session.test(step, false, fill)).toBeUndefined(); // it is under way
  session.select(710201);
  await session.change(
    'point',
    () => createNodeAPI({ api: '', action: 'read', flow: 7102, parent: 710208 }),
    () => undefined,
  );
  answer();
  expect((await testing)?.params).toEqual({ to: [103], text: '完成' });
  expect(view()).toMatchObject({
    selected: 710201,
    drafts: {},
    flow: { verify_data: { 710209: { state: 1, output: [{ text: '完成' }] } } },
  });
  expect(steps().find(({ id }) => id === 710209)?.status).toBe(1);
  expect(server.control.calls('/api/kr/node/710209/verify/')).toHaveLength(1);
});

test('a skipped test asks the server for no test, and is remembered there', async () => {
  const { session, view } = await openFlow(7102);
  const step = await getNodeById(710204);
  await session.test(step, true, async () => ({ params: { to: [103], text: '好' }, dynamic_fields: [], labels: {} }));
  expect(view().flow!.verify_data[710204]).toEqual({ state: 2 });
  expect(server.control.calls('/api/kr/node/710204/verify/')).toEqual([]);
  expect((await getNodeById(710204)).status).toBe(2);
});

test('a test that breaks off leaves no older result standing as if it were its own', async () => {
  const { session, steps, view } = await openFlow(7101);
  const step = await getNodeById(710101);
  // The sample begins with a result for this step; otherwise its absence at the end would prove
  // nothing.
  expect(view().flow!.verify_data[step.id]?.state).toBe(1);
  server.control.next('/api/kr/node/710101/verify/', { status: 500 });
  await session.test(step, false);
  expect(view().flow!.verify_data[step.id]).toBeUndefined();
  expect(steps()[0]!.status).toBe(0);
});

test('what a colleague saves in a step stays, also when its form goes on showing what was there before', async () => {
  const { session } = await openFlow(7102);
  // This is the server's own record, so setting its params below acts like a colleague's save that
  // the session hasn't heard of.
  const stored = server.areas.flowNodes.flows.flatMap(({ nodes }) => nodes).find(({ id }) => id === 710201)!;
  const opened = await getNodeById(710201);
  const typed: Json = { ...opened.params, limit: '5' };
  // The typing started from what known holds. Compared with that only limit differs, so saving
  // must write limit 5 and leave the note 乙 alone, although typed was made before that note.
  session.keepDraft(opened.id, { params: typed, known: opened.params });
  stored.params = { ...stored.params, note: '乙' };
  // Its user has looked at other steps, and comes back to what he had typed.
  const shown = await getNodeById(710201);
  const save = (step: FlowStep, params: Json) =>
    session.test(step, true, async () => ({ params, dynamic_fields: [], labels: {} }));
  const saved = await save(shown, typed);
  expect(stored.params).toMatchObject({ limit: '5', note: '乙' });
  // The form still passes its old params, now with the step that the first save returned. Again
  // only limit may change, from 5 to 6, and the note must survive a second time.
  await save(saved!, { ...typed, limit: '6' });
  expect(stored.params).toMatchObject({ limit: '6', note: '乙' });
});
