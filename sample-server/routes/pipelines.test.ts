/*
 * Drives one pipeline over HTTP from an edited draft to a failed run, then compares what the run
 * reports with the table itself. The order matters: publishing copies the draft, deploying needs
 * the id of the published version, and a run reads what is deployed in its environment. The run
 * goes on after its request is answered, so the test polls for the outcome.
 */
import { expect, test } from 'vitest';
import type { DataAsset, PipelineRecord, PipelineRun, PipelineVersion } from '../../renderer/contracts/pipelines';
import { createSampleServer } from '../server';

test('a pipeline whose source lacks a chosen field says so, and has the rows of the others', async () => {
  const server = createSampleServer();
  await server.listen();
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const call = async <Answer>(method: string, path: string, body?: object): Promise<Answer> => {
    const answer = await fetch(`${server.url}/api/yqt/${path}`, { method, headers, body: JSON.stringify(body) });
    return answer.json() as Promise<Answer>;
  };
  const { draft_config } = await call<PipelineRecord>('GET', 'pipeline/603/');
  const [first, second] = draft_config!.sources!;
  const sources = [
    { ...first, resource: '库存快照' },
    { ...second, enabled: true, selected_fields: ['名称', '旧编码'] },
  ];
  await call('PATCH', 'pipeline/603/', { draft_config: { ...draft_config, sources } });
  await call('POST', 'pipeline/603/publish/', {});
  // Publishing puts the new version at the front of the list, so the first one is the version just
  // made.
  const [version] = await call<PipelineVersion[]>('GET', 'pipeline/603/versions/');
  await call('POST', 'pipeline/603/deploy/', { environment: 'test', version: version!.id });
  await call('POST', 'pipeline/603/run/', { environment: 'test' });
  const last = async () => (await call<PipelineRun[]>('GET', 'pipeline_run/'))[0]!;
  await expect.poll(async () => (await last()).status).toBe('failed');

  // The first source is the only one that can be read in full, so its table alone gives the
  // expected rows.
  const { data } = await server.store.run(1, { sql: 'select count(*) from 库存快照', values: [] });
  const rows = data[0]![0];
  expect(await last()).toMatchObject({ rows, error: expect.stringMatching(/缺少列“(名称|旧编码)”/) });
  const assets = await call<DataAsset[]>('GET', 'pipeline_asset/');
  expect(assets.find(({ name, pipeline_definition: id }) => name === 'ods_库存快照' && id === 603)).toMatchObject({
    rows,
  });
  await server.close();
});
