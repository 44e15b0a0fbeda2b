/*
 * Runs flows through the HTTP interface of the sample server and checks what they leave behind:
 * loop runs, form records, messages and the book of runs. Each test starts a server of its own and
 * changes its flows directly or by request. Runs can outlast the request that starts them, so
 * their results are polled for, and the steps within a test build on the state that earlier ones
 * have left.
 */
import { expect, test } from 'vitest';
import type { DagRun, RunStep } from '../../renderer/contracts/flowRun';
import type { Json } from '../../renderer/contracts/widget';
import { newStep } from '../data/flows';
import { createSampleServer } from '../server';

test('a loop runs once for each element, and each run takes the side that its condition says', async () => {
  const server = createSampleServer();
  await server.listen();
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const call = async <Reply>(path: string, body: object): Promise<Reply> => {
    const answer = await fetch(`${server.url}/api/kr${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    return answer.json() as Promise<Reply>;
  };
  // Index 2 is the third step in flow order, counting those inside the loop.
  const condition = server.areas.flowNodes.stepsOf(server.areas.flowNodes.flows[0]!.nodes)[2]!;
  // Compares the element of the current pass, so the outcome can differ from one pass to the next.
  condition.params = { conditions: [[['{{710102.item.金额}}', 'greater', '1000']]] };

  const { dag_runs } = await call<{ dag_runs: DagRun[] }>('/dag_run/list/', { flow_ids: [7101], state: 'success' });
  const run = ({ dag_id, dag_run_id }: Pick<DagRun, 'dag_id' | 'dag_run_id'>) => ({
    // `run` serves for the outer run and for those inside the loop, as both are identified by the
    // same pair of ids.
    detail: () => call<{ entries: RunStep[] }>(`/dag_run/${dag_id}/detail/`, { dag_run_id }),
    step: (node_id: number) =>
      call<{ value: Record<'input' | 'output', Json> }>(`/dag_run/${dag_id}/task_data/`, { dag_run_id, node_id }),
  });
  const outer = run(dag_runs.find(({ dag_id }) => dag_id === '7101')!);
  const items = (await outer.step(710102)).value.input.items as Json[];
  const loop = (await outer.detail()).entries.find(({ task_id }) => task_id === 710102)!;
  expect(loop.runs).toHaveLength(items.length);

  const isLarge = items.map(({ 金额: amount }) => Number(amount) > 1000);
  // Makes sure that the orders include amounts on both sides of 1000; otherwise the checks below
  // would cover only one branch.
  expect(new Set(isLarge).size).toBe(2);
  for (const [place, inner] of loop.runs!.entries()) {
    const { entries } = await run(inner).detail();
    // The condition is listed in both cases, the step behind it only where the amount is above
    // 1000. An order of exactly 1000 would not count as large.
    expect(entries.map(({ task_id }) => task_id)).toEqual(isLarge[place] ? [710104, 710106] : [710104]);
    expect((await run(inner).step(710104)).value.output).toEqual({ result: isLarge[place] });
  }
  await server.close();
});

test('a flow fills in a form and tells people when it runs, not when its steps are tested', async () => {
  const server = createSampleServer();
  await server.listen();
  const { accounts, flowNodes, flowRuns, forms, shellFrame } = server.areas;
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const post = async (path: string) => {
    const answer = await fetch(`${server.url}/api/kr${path}`, { method: 'POST', headers, body: '{}' });
    expect(answer.status).toBe(200);
  };
  const flow = flowNodes.flows.find(({ id }) => id === 7101)!;
  const form = forms.all.find(({ fields }) => fields.some(({ path }) => path === 'load'))!;
  // The number is given as text on purpose: the record is expected to hold 42 as a number, while
  // the other field takes its value from an earlier step.
  const record = newStep(710109, ['FormAPI@1.0', 'add_record'], {
    params: { form: form.form.id, 'field:next_time': '{{710101.data[0].客户}}', 'field:load': '42' },
  });
  flow.nodes.push(record);
  const before = form.all.length;
  await post('/node/710109/verify/');
  // A test of the step succeeds without adding a record; only the run below may do that.
  expect(form.all).toHaveLength(before);

  await post('/flow/7101/manual_run/');
  await expect.poll(() => form.all.length).toBe(before + 1);
  // The pattern allows no opening brace, which shows that the reference was replaced by a value.
  expect(form.all[0]!.data).toEqual({ next_time: expect.stringMatching(/^[^{]+$/), load: 42 });
  const [told] = shellFrame.messagesOf(accounts.peopleOf(1).find(({ id }) => id === 103)!);
  // Counts the orders directly in the store, so that the message is compared with a number the
  // flow did not supply.
  const { data } = await server.store.run(1, { sql: 'select count(*) from 销售订单 where 金额 > 500', values: [] });
  expect(told).toMatchObject({ title: '订单同步', content: expect.stringContaining(`共有 ${data[0]![0]} 张订单`) });

  const permissions = { operations: ['see'], scope: 'all', fields: {} };
  const changes = [{ targetType: 'resource', instanceId: form.form.id, permissions }];
  const body = JSON.stringify({ module: 'form_data', principal: { type: 'user', id: 103 }, changes });
  // Has to be sent while the headers still carry the first account, whose rights allow the change.
  await fetch(`${server.url}/api/yqt/permissions/explicit/batch/`, { method: 'PUT', headers, body });
  // `post` reads this same object at each call, so from here on its requests come from the other
  // account.
  headers.authorization = `token ${server.loginByName('chenhao')}`;
  await post('/flow/7101/manual_run/');
  const { book } = flowRuns;
  await expect
    .poll(() => book.shown(book.runs[0]!))
    .toMatchObject({ state: 'failed', note: '{"msg":"您没有这个表单的相应权限"}' });
  // One more than at the start, from the first run alone: the refused run has added nothing.
  expect(form.all).toHaveLength(before + 1);
  await server.close();
});

test('a run takes all rows, ends where a step fails, and does what was mended when it is started again', async () => {
  const server = createSampleServer();
  await server.listen();
  const { accounts, flowNodes, flowRuns, shellFrame } = server.areas;
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const post = (path: string, body: object) =>
    fetch(`${server.url}/api/kr${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  const flow = flowNodes.flows.find(({ id }) => id === 7106)!;
  // Kept in a constant because its value is changed further down for a run that finds no orders.
  const filter = [{ column: '金额', type: 'greater', value: '1400' }];
  const send: [string, string] = ['MessageAPI@1.0', 'send_message'];
  const lines = [{ product: '{{2.item.产品}}', price: '{{2.item.金额}}' }];
  // Has no recipient yet, so the run gets through the loop and fails at this step.
  const last = newStep(6, send, { params: { text: '共 {{1.total}} 张' } });
  // Removes all steps of the flow and puts these in their place, within the same array.
  flow.nodes.splice(
    0,
    Number.POSITIVE_INFINITY,
    newStep(1, ['DatasheetAPI@1.0', 'read_sheet'], { params: { sheet: 101, count: '', filter } }),
    newStep(2, ['LoopAPI@1.0', 'loop_items'], {
      params: { items: '{{1.data}}' },
      steps: [
        {
          id: 3,
          steps: [
            newStep(4, ['DocumentAPI@2.1', 'write_document'], { params: { type: 'sale', customer: 'A', lines } }),
            newStep(5, send, { params: { to: [104], text: '{{4.total}}' } }),
          ],
        },
      ],
    }),
    last,
  );
  // Keeps only the messages of this flow and turns their order round, so that the oldest comes
  // first, like the rows they are compared with.
  const told = () =>
    shellFrame
      .messagesOf(accounts.peopleOf(1).find(({ id }) => id === 104)!)
      .flatMap(({ title, content }) => (title === flow.label ? [content] : []))
      .toReversed();
  const { data } = await server.store.run(1, { sql: 'select 金额 from 销售订单 where 金额 > 1400', values: [] });
  const amounts = data.map(([amount]) => String(amount));
  // With only a few orders, a run that was cut short to a sample could pass unnoticed.
  expect(amounts.length).toBeGreaterThan(20);

  await post(`/flow/${flow.id}/manual_run/`, {});
  const run = flowRuns.book.runs[0]!;
  await expect
    .poll(() => flowRuns.book.shown(run))
    .toMatchObject({ state: 'failed', note: '{"msg":"请填写“接收人”"}' });
  // The messages from inside the loop were sent before the last step failed, and they are not
  // taken back.
  expect(told()).toEqual(amounts);
  // Mends the flow and not the run: the retry has to take up the step as it is now.
  last.params!.to = [104];
  await post(`/dag_run/${flow.id}/retry/`, { dag_run_ids: [run.id] });
  await expect.poll(() => flowRuns.book.shown(run).state).toBe('success');
  // The retry starts from the beginning, so each amount is told a second time before the total
  // arrives.
  expect(told()).toEqual([...amounts, ...amounts, `共 ${amounts.length} 张`]);
  flow.nodes.push(newStep(7, send));
  // A step added after the run does not appear in it. Nor do 4 and 5, which belong to the runs
  // inside the loop.
  expect(flowRuns.book.entries(run).map(({ task_id }) => task_id)).toEqual([1, 2, 6]);
  // Takes the extra step away again, as it has no params and would take part in the runs below.
  flow.nodes.pop();

  const before = told().length;
  await post(`/flow/${flow.id}/manual_run/`, {});
  // Sent right after the start. The expectation at the end of this test also shows that the
  // stopped run has sent no message.
  await post(`/dag_run/${flow.id}/terminate/`, { dag_run_id: flowRuns.book.runs[0]!.id });
  filter[0]!.value = '1000000'; // without orders a loop has nothing to do
  await post(`/flow/${flow.id}/manual_run/`, {});
  await expect.poll(() => flowRuns.book.shown(flowRuns.book.runs[0]!).state).toBe('success');
  expect(told().slice(before)).toEqual(['共 0 张']);
  await server.close();
});

test('a long loop lets others in and can be stopped, and one that is too long fails', async () => {
  const server = createSampleServer();
  await server.listen();
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const post = (path: string, body: object) =>
    fetch(`${server.url}/api/kr${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  const { flowNodes, flowRuns } = server.areas;
  const flow = flowNodes.flows.find(({ id }) => id === 7106)!;
  // The content hardly matters here; the step only gives each pass of the loop something to do.
  const write = newStep(4, ['DocumentAPI@2.1', 'write_document'], {
    params: { type: 'sale', customer: 'A', lines: [1] },
  });
  const loop = newStep(2, ['LoopAPI@1.0', 'loop_numbers'], { steps: [{ id: 3, steps: [write] }] });
  flow.nodes.splice(0, Number.POSITIVE_INFINITY, loop);
  // The newest run stands first in the book, so the one just started is found at index 0.
  const start = async (to: string) => {
    loop.params = { to };
    await post(`/flow/${flow.id}/manual_run/`, {});
    return flowRuns.book.runs[0]!;
  };
  const long = await start('100000');
  // Counts the passes of step 2 so far. Before the loop has begun there is nothing to read, which
  // counts as 0.
  const done = () => long.given?.loops?.get(2)?.length ?? 0;
  // Can be met during the loop only if the loop gives way now and then, since the polling and the
  // loop share one thread.
  await expect.poll(done).toBeGreaterThan(0);
  await post(`/dag_run/${flow.id}/terminate/`, { dag_run_id: long.id });
  // Read without polling: the state has to be set by the time the request is answered.
  expect(flowRuns.book.shown(long).state).toBe('terminated');
  expect(done()).toBeLessThan(100_000);
  // One more than the limit. The run before was allowed to start with exactly 100000.
  const tooLong = await start('100001');
  await expect
    .poll(() => flowRuns.book.shown(tooLong))
    .toMatchObject({ state: 'failed', note: '{"msg":"循环超过 100000 次"}' });
  await server.close();
});

test('a flow starts with each new record of its form, and tells of that one, as long as it is switched on', async () => {
  const server = createSampleServer();
  await server.listen();
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const call = async <Reply>(method: string, path: string, body?: object): Promise<Reply> => {
    // Without a body `JSON.stringify` gives undefined, so a GET request is sent without one, as
    // `fetch` demands.
    const answer = await fetch(`${server.url}/api${path}`, { method, headers, body: JSON.stringify(body) });
    return answer.json() as Promise<Reply>;
  };
  const actions = async (isFirst: boolean) =>
    (await call<{ key: string }[]>('GET', `/kr/action/simplelist/?api=FormAPI&is_trigger=${isFirst}`)).map(
      ({ key }) => key,
    );
  // `add_record` may stand in either place, but `record_added` is offered only as the first step.
  expect([await actions(true), await actions(false)]).toEqual([['record_added', 'add_record'], ['add_record']]);

  const form = (await call<{ id: number }>('POST', '/yqt/form/', { name: '报修', folder: 'all' })).id;
  const properties = { place: { type: 'string', title: '地点', widget: 'input' } };
  await call('PATCH', `/yqt/form/${form}/`, { config: { type: 'object', properties } });
  const { flows } = await call<{ flows: { id: number }[] }>('POST', '/kr/implement/', {
    label: '派工',
    interface: 'custom_flow',
  });
  const flow = flows[0]!.id;
  const add = async (api: string, action: string, params: Json, dependency?: number) => {
    // The order counts: the step must exist before it can take params, and it needs them before it
    // can be verified.
    const { id } = await call<{ id: number }>('POST', '/kr/node/', { flow, api, action, dependency });
    await call('PATCH', `/kr/node/${id}/`, { params });
    return { id, result: await call<{ state: number }>('POST', `/kr/node/${id}/verify/`, {}) };
  };
  const trigger = await add('FormAPI@1.0', 'record_added', { form });
  // Refers to the id that the server has given the trigger, so the trigger has to be added first.
  const text = `{{${trigger.id}.地点}} 需要维修`;
  const message = await add('MessageAPI@1.0', 'send_message', { to: [103], text }, trigger.id);
  // The trigger passes although the form has no records at this point.
  expect([trigger.result.state, message.result.state]).toEqual([1, 1]);

  const told = () =>
    server.areas.shellFrame
      .messagesOf(server.areas.accounts.peopleOf(1).find(({ id }) => id === 103)!)
      .filter(({ title }) => title === '派工')
      .map(({ content }) => content);
  const report = (place: string) => call('POST', `/yqt/form/${form}/data/`, { data: { place } });
  // Sent before the flow is switched on; its place must be absent from the messages expected at
  // the end.
  await report('一号楼');
  // Comes after all changes to the steps, because each of them switches the flow off again.
  await call('PATCH', `/kr/flow/${flow}/`, { enable: true });
  await report('二号楼');
  // Two records in one request have to start the flow twice.
  await call('POST', `/yqt/form/${form}/data/batch/`, { data_list: [{ place: '三号楼' }, { place: '四号楼' }] });
  // Sorted because the order in which the runs finish is not fixed. The sort goes by character
  // code, which puts 三 before 二 and 四 last.
  await expect.poll(() => told().toSorted()).toEqual(['三号楼 需要维修', '二号楼 需要维修', '四号楼 需要维修']);
  await server.close();
});
