import { expect, test } from 'vitest';
import { createSampleServer } from '../server';

test('a task answers its prompt, and leaves the file that it shall write or says that it did not', async () => {
  const server = createSampleServer();
  await server.listen();
  server.areas.agentChat.pace = 0;
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const call = async <Reply>(method: string, path: string, body?: object): Promise<Reply> => {
    const answer = await fetch(`${server.url}/api/agents/${path}`, { method, headers, body: JSON.stringify(body) });
    return answer.json() as Promise<Reply>;
  };
  const { runs } = server.areas.agentCatalog.tasks;
  const answersTo = async (prompt: string, place: object = {}) => {
    const task = { name: '汇总', prompt, schedule_type: 'manual', execution_target: 'server', ...place };
    const { id } = await call<{ id: string }>('POST', 'automation/tasks/', task);
    const run = await call<{ id: string; conversation_id: string }>('POST', `automation/${id}/run/`, {});
    await expect.poll(() => runs.find((one) => one.id === run.id)?.status).toBe('success');
    const { messages, files = {} } = server.areas.agentService.conversations.get(run.conversation_id)!;
    return { last: messages.at(-1)!.content, count: messages.length, files: Object.values(files) };
  };
  const exported = await answersTo('把上半年各大区的销售额导出为 csv 文件。');
  expect(exported.last).toContain('在上面的回答里');
  expect(exported.files[0]).toContain('华东');
  expect((await answersTo('把上半年各大区的销售额存成 csv 文件。', { execution_target: 'client' })).last).toBe(
    '没有写入文件：您的电脑没有连接。',
  );
  expect((await answersTo('把会议照片写成一份清单。')).last).toMatch(/^没有写入文件/);
  expect((await answersTo('上半年各大区的销售额')).count).toBe(2);
  expect((await answersTo('Save the sales by region as a csv file.')).last).toMatch(/in the answer above/);
  await server.close();
});
