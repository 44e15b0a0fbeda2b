/*
 * Drives the pipeline detail page in a browser against a fake server whose handlers are keyed by
 * method and path. Each test sets up its handlers, loads the permission summary from them, and
 * only then shows the page at `/7`. From there on it works through visible roles and texts, as a
 * user would. The pipeline is handed out as a clone, so the page can't change the record that the
 * handlers keep by editing what it was given.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { PERMISSIONS } from '../../contracts/permissions';
import type { PipelineRecord } from '../../contracts/pipelines';
import { refreshPermissionSummary } from '../../shell/core/permissionSummary';
import { fakeServer, showRoutes } from '../../shell/ui/testUi';
import PipelineDetail from './PipelineDetail';

test('what runs is the deployed version, and says so beside changes that nobody has saved', async () => {
  const pipeline: PipelineRecord = {
    ...{ id: 7, name: '库存', connection_ref: { kind: 'datasource', id: 3 } },
    draft_config: { sources: [{ source_key: 'a', resource: '门店' }] },
  };
  const calls = fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: Object.values(PERMISSIONS.m_pipeline) }),
    'GET /api/yqt/pipeline/7/': () => structuredClone(pipeline),
    'GET /api/yqt/pipeline/7/versions/': () => [{ id: 71, number: 4, status: 'superseded', pipeline_definition: 7 }],
    'GET /api/yqt/pipeline/7/deployments/': () => [
      { id: 1, environment: 'production', pipeline_definition: 7, active_version: 71 },
    ],
    'POST /api/yqt/pipeline/7/run/': () => ({}),
  });
  await refreshPermissionSummary();
  showRoutes([{ path: '/:id', element: <PipelineDetail /> }], { at: '/7' });
  await page.getByRole('textbox', { name: '说明' }).fill('只含门店');
  await page.getByRole('button', { name: /^运\s?行$/ }).click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog).toHaveTextContent('库存 · 版本 4 · 生产此版本发布之后的修改不包含在内。');
  await dialog.getByRole('button', { name: /^运\s?行$/ }).click();
  // Polled, since the request leaves some time after the click. Reads are filtered out, so the
  // list would also show a PATCH: running must not save the edited description on the way.
  await expect
    .poll(() => calls.filter(({ method }) => method !== 'GET').map(({ path }) => path))
    .toEqual(['/api/yqt/pipeline/7/run/']);
  await expect.element(page.getByText('已开始运行')).toBeVisible();
  // The edit outlives the run: the page must not fill its form again from the stored record, which
  // has no description.
  await expect.element(page.getByRole('textbox', { name: '说明' })).toHaveValue('只含门店');
});

test('what was found in a source stays over a save, and its rows until it reads others', async () => {
  const source = { source_type: 'db', datasource_id: 3 } as const;
  const pipeline: PipelineRecord = {
    ...{ id: 7, name: '库存', connection_ref: { kind: 'datasource', id: 3 } },
    draft_config: {
      sources: [
        { ...source, source_key: 'a', resource: '门店' },
        { ...source, source_key: 'b', resource: '销售明细' },
      ],
    },
  };
  let saves = 0;
  fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: Object.values(PERMISSIONS.m_pipeline) }),
    'GET /api/yqt/pipeline/7/': () => structuredClone(pipeline),
    'GET /api/yqt/pipeline/7/versions/': () => [],
    'GET /api/yqt/pipeline/7/deployments/': () => [],
    'PATCH /api/yqt/pipeline/7/': ({ body }) => {
      // The count goes into the name, so each save brings a text that was not on the page before.
      // The body is assigned to the kept record itself, so later reads return what was saved.
      saves += 1;
      return Object.assign(pipeline, body, { name: `库存${saves}` });
    },
    'POST /api/yqt/pipeline/7/resources/': () => ({ resources: [{ resource: '库存快照' }, { resource: '销售明细' }] }),
    'POST /api/yqt/pipeline/7/preview/': () => ({ columns: ['型号'], data: [['X-100']] }),
  });
  await refreshPermissionSummary();
  showRoutes([{ path: '/:id', element: <PipelineDetail /> }], { at: '/7' });
  const resource = page.getByRole('combobox', { name: '资源' });
  const rows = page.getByText('X-100');
  const save = async () => {
    // Must be read before the click, because the handler raises the count: with `saves` at 0 the
    // name to wait for is 库存1.
    const name = `库存${saves + 1}`;
    await page.getByRole('button', { name: /^保\s?存$/ }).click();
    await expect.element(page.getByText(name, { exact: true })).toBeVisible(); // the page has what was stored
  };

  await page.getByRole('navigation', { name: '步骤' }).getByRole('button', { name: '数据源' }).click();
  // Opens the second source on purpose. If a save threw the editor back to the first one, the
  // resource would read 门店 and the checks below would fail.
  await page.getByRole('button', { name: '销售明细' }).click();
  await page.getByRole('button', { name: '发现资源' }).click();
  await resource.click();
  await page.getByTitle('库存快照').click();
  await page.getByRole('button', { name: '预览' }).click();
  await expect.element(rows).toBeVisible();
  await save();
  await expect.element(resource).toHaveValue('库存快照');
  await expect.element(rows).toBeVisible();

  // The rows on show were read from 库存快照, so they have to go once the source names 销售明细.
  await resource.click();
  await page.getByTitle('销售明细').click();
  await save();
  await expect.element(resource).toHaveValue('销售明细');
  await expect.element(rows).not.toBeInTheDocument();
});
