import { expect, test } from 'vitest';
import type { DagRun, RunStep } from '../../renderer/contracts/flowRun';
import type { Json } from '../../renderer/contracts/widget';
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
