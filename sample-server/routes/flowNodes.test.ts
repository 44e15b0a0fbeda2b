/*
 * Checks over HTTP how the steps of the demo flow are tested: on the samples of earlier steps,
 * with conditions in groups, and with fields that depend on the chosen sheet. The order matters,
 * since each change to a step stays in the server for the checks after it.
 */
import { afterEach, expect, test } from 'vitest';
import type { FlowStep, Verification } from '../../renderer/contracts/flow';
import type { Json } from '../../renderer/contracts/widget';
import { createSampleServer, type SampleServer } from '../server';

let server: SampleServer;
// Closes the server even when an expectation has failed.
afterEach(() => server.close());

test('steps are tested on the samples of those before them, and conditions join with "or" between groups', async () => {
  server = createSampleServer();
  const address = await server.listen();
  const token = server.loginByName('demo');
  const call = async <Reply>(method: string, path: string, body?: object): Promise<Reply> => {
    const headers = { authorization: `token ${token}`, 'content-type': 'application/json' };
    const answer = await fetch(`${address}/api/kr${path}`, { method, headers, body: body && JSON.stringify(body) });
    return answer.json() as Promise<Reply>;
  };
  const verify = (id: number) => call<Verification>('POST', `/node/${id}/verify/`, { skip_verify: false });

  const read = await verify(710101);
  expect(read.state).toBe(1);
  expect((read.output as Json[])[0]).toMatchObject({ _sample_data_id: '710101-1', data: expect.any(Array) });

  const written = await verify(710106);
  expect(written).toMatchObject({ state: 1, output: [{ written: true, type: 'sale', customer: expect.any(String) }] });

  const orders = ((read.output as Json[])[0]!.data as Json[]).map((row) => row.大区);
  // The first group cannot match and the second is taken from the sample itself, so a true result
  // shows that one group is enough.
  const conditions = [
    [['{{710101.data[0].大区}}', 'text_equal', 'nowhere']],
    [['{{710101.data[0].大区}}', 'text_equal', orders[0]]],
  ];
  await call('PATCH', '/node/710104/', { params: { conditions } });
  expect(await verify(710104)).toMatchObject({ output: [{ result: true }] });
  const nothing = '{{710101.data[0].nothing}}';
  // Keeps the group that fails and swaps the other for a column that does not exist, so no group
  // is left to hold.
  await call('PATCH', '/node/710104/', {
    params: { conditions: [...conditions.slice(0, 1), [[nothing, 'not_empty', '']]] },
  });
  expect(await verify(710104)).toMatchObject({ output: [{ result: false }] });

  const fields = await call<Json[]>('POST', '/node/710101/dynamic_fields/', { params: { sheet: 101 } });
  expect(fields.map(({ label }) => label)).toContain('大区');
  const step = await call<FlowStep>('GET', '/node/710101/');
  expect(step.input_fields?.filter(({ is_dynamic }) => is_dynamic)).toHaveLength(fields.length);

  // With the sheet gone only the action's own fields remain, and the test reports state 3 instead
  // of the request failing.
  const gone = await call<FlowStep>('PATCH', '/node/710101/', { params: { sheet: 999 } });
  expect(gone.input_fields?.map(({ key }) => key)).toEqual(['sheet', 'filter', 'count']);
  expect(await verify(710101)).toMatchObject({ state: 3, message: '数据表不存在' });
});
