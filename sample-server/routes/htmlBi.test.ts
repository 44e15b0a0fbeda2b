import { expect, test } from 'vitest';
import type { DataBlock } from '../../renderer/contracts/widget';
import { createSampleServer } from '../server';

test('a chart by month has all orders of each month', async () => {
  const server = createSampleServer();
  await server.listen();
  const answer = await fetch(`${server.url}/api/yqt/html-bi-runtime/query/`, {
    method: 'POST',
    headers: { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' },
    body: JSON.stringify({ resource: { type: 'report', id: 9041 }, component_id: 'months', page_size: 1000 }),
  });
  const { data } = (await answer.json()) as DataBlock;
  await server.close();
  expect(data.length).toBeLessThan(14);
  expect(data.reduce((sum, [, amount]) => sum + Number(amount), 0)).toBe(5_527_454);
});
