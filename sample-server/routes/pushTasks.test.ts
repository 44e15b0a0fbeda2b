/*
 * Runs three push tasks on a live sample server, two of them altered so that their texts cannot be
 * filled, and expects just the intact one to be sent.
 */
import { expect, test } from 'vitest';
import { createSampleServer } from '../server';

test('a message has all values that it names, under whatever name people see them, or is not sent', async () => {
  const server = createSampleServer();
  await server.listen();
  const { tasks } = server.areas.pushTasks;
  const [usual, empty, strange] = ['销售日报', '库存预警', '门店排名'].map(
    (name) => tasks.jobs.find((job) => job.name === name)!,
  );
  // Changes the shown name and keeps o_name, so the message must still find its value.
  const columns = server.store
    .columns(101, server.areas.accounts.everybody[0]!)
    .map((column) => (column.o_name === '大区' ? { ...column, name: '区域' } : column));
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const body = JSON.stringify({ columns });
  expect((await fetch(`${server.url}/api/yqt/datasheet/101/`, { method: 'PATCH', headers, body })).status).toBe(200);
  // Meant to match no row, which leaves the text without values.
  empty!.params = [{ name: '大区', value: '海外' }];
  strange!.data_sheet = 102;
  await Promise.all([usual, empty, strange].map((job) => tasks.run(job!)));
  expect(server.control.sent.map(({ content }) => content)).toEqual([
    expect.stringMatching(/^数据截至 .*，首张订单来自 客户\d+（华东）。$/),
  ]);
  expect(tasks.log.slice(0, 3).map(({ status }) => status)).toEqual([-1, -1, 0]);
  await server.close();
});
