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
  const condition = server.areas.flowNodes.stepsOf(server.areas.flowNodes.flows[0]!.nodes)[2]!;
  condition.params = { conditions: [[['{{710102.item.金额}}', 'greater', '1000']]] };

  const { dag_runs } = await call<{ dag_runs: DagRun[] }>('/dag_run/list/', { flow_ids: [7101], state: 'success' });
  const run = ({ dag_id, dag_run_id }: Pick<DagRun, 'dag_id' | 'dag_run_id'>) => ({
    detail: () => call<{ entries: RunStep[] }>(`/dag_run/${dag_id}/detail/`, { dag_run_id }),
    step: (node_id: number) =>
      call<{ value: Record<'input' | 'output', Json> }>(`/dag_run/${dag_id}/task_data/`, { dag_run_id, node_id }),
  });
  const outer = run(dag_runs.find(({ dag_id }) => dag_id === '7101')!);
  const items = (await outer.step(710102)).value.input.items as Json[];
  const loop = (await outer.detail()).entries.find(({ task_id }) => task_id === 710102)!;
  expect(loop.runs).toHaveLength(items.length);

  const isLarge = items.map(({ 金额: amount }) => Number(amount) > 1000);
  expect(new Set(isLarge).size).toBe(2);
  for (const [place, inner] of loop.runs!.entries()) {
    const { entries } = await run(inner).detail();
    expect(entries.map(({ task_id }) => task_id)).toEqual(isLarge[place] ? [710104, 710106] : [710104]);
    expect((await run(inner).step(710104)).value.output).toEqual({ result: isLarge[place] });
  }
  await server.close();
});

test('a flow fills in a form and tells people when it runs, not when its steps are tested', async () => {
  const server = createSampleServer();
  await server.listen();
  const { accounts, flowNodes, forms, shellFrame } = server.areas;
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const post = async (path: string) => {
    const answer = await fetch(`${server.url}/api/kr${path}`, { method: 'POST', headers, body: '{}' });
    expect(answer.status).toBe(200);
  };
  const flow = flowNodes.flows.find(({ id }) => id === 7101)!;
  const form = forms.all.find(({ fields }) => fields.some(({ path }) => path === 'load'))!;
  const record = newStep(710109, ['FormAPI@1.0', 'add_record'], {
    params: { form: form.form.id, 'field:next_time': '{{710101.data[0].客户}}', 'field:load': '42' },
  });
  flow.nodes.push(record);
  const before = form.all.length;
  await post('/node/710109/verify/');
  expect(form.all).toHaveLength(before);

  await post('/flow/7101/manual_run/');
  expect(form.all).toHaveLength(before + 1);
  expect(form.all[0]!.data).toEqual({ next_time: expect.stringMatching(/^[^{]+$/), load: 42 });
  const [told] = shellFrame.messagesOf(accounts.peopleOf(1).find(({ id }) => id === 103)!);
  expect(told).toMatchObject({ title: '订单同步', content: expect.stringMatching(/^今天有 \d+ 张订单/) });
  await server.close();
});
