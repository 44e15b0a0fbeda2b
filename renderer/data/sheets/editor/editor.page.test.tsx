import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SHEET } from '../../../contracts/data';
import { runSessionSteps } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { AddSheet } from './AddSheet';

test('a workbook that arrives while its user looks at another kind of source is there on return', async () => {
  let arrive = () => {};
  const hasArrived = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const calls = fakeServer({
    'GET /api/yqt/datasource/simplelist/': () => [],
    'POST /api/yqt/datasheet/upload/': async () => {
      await hasArrived;
      return { file: 7, filename: '门店.xlsx', sheet_names: ['华东门店'] };
    },
  });
  const ignore = () => {};
  show(<AddSheet isEditMode={false} selectedKey={1} onConfirm={async () => {}} setAddSheetVisible={ignore} />);
  const choose = (kind: string) => page.getByText(kind, { exact: true }).click();
  await choose('Excel');
  await userEvent.upload(document.querySelector('input[type=file]')!, new File(['x'], '门店.xlsx'));
  await expect.poll(() => calls.some(({ path }) => path.endsWith('/upload/'))).toBe(true);
  await choose('HTTP 接口');
  arrive();
  await choose('Excel');
  await expect.element(page.getByText('华东门店')).toBeVisible();
});

test('why a query failed stays below it until the next run', async () => {
  let failure: string | undefined = 'near ")": syntax error';
  fakeServer({
    'GET /api/yqt/datasource/simplelist/': () => [{ id: 1, name: 'ERP' }],
    'POST /api/yqt/datasheet/preview/': () =>
      failure ? Response.json({ message: failure }, { status: 400 }) : { columns: ['城市'], data: [['上海']] },
  });
  const source_config = { type: 'db', data_source: 1, sql: 'select )', params: [] };
  const sheet = { id: 9, name: '城市', type: 'db', source_config } as never;
  const ignore = () => {};
  show(<AddSheet isEditMode selectedKey={1} editData={sheet} onConfirm={async () => {}} setAddSheetVisible={ignore} />);
  const run = page.getByRole('button', { name: /执行$/ });
  await run.click();
  await expect.element(page.getByRole('alert').getByText(failure)).toBeVisible();
  failure = undefined;
  await run.click();
  await expect.element(page.getByText('上海')).toBeVisible();
  await expect.element(page.getByText('syntax error')).not.toBeInTheDocument();
});

test('of the settings of a web service none waits for the next login, since they hold its secrets', async () => {
  storage.setJSON('user', { id: 7 });
  fakeServer({});
  const request_config = { method: 'GET', path: '/rows', headers: { Authorization: 'Movara-2026' } };
  const source_config = { type: 'http_api', connection_id: 3, request_config };
  const sheet = { id: 9, name: '城市', type: SHEET.http, source_config } as never;
  const ignore = () => {};
  show(<AddSheet isEditMode selectedKey={1} editData={sheet} onConfirm={async () => {}} setAddSheetVisible={ignore} />);
  await page.getByRole('textbox', { name: '数据表名称' }).fill('门店');
  await runSessionSteps('expiry');
  expect(JSON.stringify({ ...localStorage })).toContain('门店');
  expect(JSON.stringify({ ...localStorage })).not.toContain('Movara-2026');
});
