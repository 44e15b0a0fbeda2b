/*
 * Drives the sheet editor in a browser against a fake server and checks what its user sees and
 * keeps when answers are slow, refused or lost, or when a login ends in between. A test first sets
 * up its routes with `fakeServer`, then renders `AddSheet` alone or the whole window through
 * `showRoutes`, and acts by visible labels. The handlers are closures over variables of the test,
 * so an assignment between two clicks changes the next answer. Expectations on elements retry
 * until they hold, while `elements()` and the recorded calls are read once, so their place in the
 * order matters.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle } from '../../../../e2e/kit/quiet';
import { SHEET } from '../../../contracts/data';
import { runSessionSteps } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';
import { closePages, fakeServer, show, showRoutes } from '../../../shell/ui/testUi';
import { AddSheet } from './AddSheet';
import SheetEditorWindow from './index';

test('a workbook that arrives while its user looks at another kind of source is there on return', async () => {
  // The executor of the promise runs at once, so `arrive` is the real resolver before the handler
  // of the upload can wait for it; the empty function only gives the variable a value to begin
  // with.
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
  // The request has to be under way before the panel changes. Without this wait the user might
  // leave before anything was sent, and no answer would arrive in his absence.
  await expect.poll(() => calls.some(({ path }) => path.endsWith('/upload/'))).toBe(true);
  await choose('HTTP 接口');
  // This only releases the handler. The answer still has to travel, so the last expectation waits
  // for the name of the worksheet.
  arrive();
  await choose('Excel');
  await expect.element(page.getByText('华东门店')).toBeVisible();
});

test('an upload says how many values of a column are not what it is declared to hold', async () => {
  const columns = [{ o_name: '金额', name: '金额', data_type: 3 }];
  // Of the three rows '1,800' with its separator and 12 count as numbers and '待定' does not, which
  // gives the "3 行中有 1 个" expected below.
  const data = [['1,800'], ['待定'], [12]];
  const preview = { file: 7, sheet_name: '订单', success: true, columns, data };
  fakeServer({
    'GET /api/yqt/datasource/simplelist/': () => [],
    'POST /api/yqt/datasheet/upload/': () => ({ file: 7, filename: '订单.xlsx', sheet_names: ['订单'] }),
    'POST /api/yqt/datasheet/preview_batch/': () => ({ results: [preview] }),
  });
  const ignore = () => {};
  show(<AddSheet isEditMode={false} selectedKey={1} onConfirm={async () => {}} setAddSheetVisible={ignore} />);
  await page.getByText('Excel', { exact: true }).click();
  await userEvent.upload(document.querySelector('input[type=file]')!, new File(['x'], '订单.xlsx'));
  await page.getByRole('button', { name: '切换金额的字段类型' }).click();
  // The menu is open but the column still has its first type. The warning must come from the
  // choice of 数字, not from the upload alone.
  expect(page.getByText('不计入合计').elements()).toEqual([]);
  await page.getByRole('menuitem', { name: '数字' }).click();
  await expect.element(page.getByText('“金额”的前 3 行中有 1 个值不是数字，如“待定”，不计入合计')).toBeVisible();
});

test('why a query failed stays below it until the next run', async () => {
  // The handler reads this at each run: a text makes it answer 400, undefined makes it answer with
  // rows.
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
  // The pattern is open at the front because the icon adds its own label to the name of the
  // button, and the icon changes while a run is under way.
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
  // This shows that something was kept at all; with an empty storage the next expectation would
  // hold for nothing.
  expect(JSON.stringify({ ...localStorage })).toContain('门店');
  expect(JSON.stringify({ ...localStorage })).not.toContain('Movara-2026');
});

test('a query that was left at the end of a login asks before it takes the place of a colleague’s, and keeps his name', async () => {
  storage.setJSON('user', { id: 7 });
  // Both states of sheet 9 come from here, so that they differ in nothing but the database and the
  // name.
  const sheet = (data_source: number, name: string) => {
    const source_config = { type: 'db', data_source, sql: 'select 1', params: [] };
    return { id: 9, name, type: SHEET.sql, columns: [], params: [], source_config };
  };
  let stored = sheet(1, '城市');
  // The ids follow the places: ERP is 1, WMS 2 and CRM 3. The user goes from 1 to 3 while the
  // colleague stores 2. The tree lists sheet 9 among one's own, so the window opens it without
  // asking for a right.
  const calls = fakeServer({
    'GET /api/yqt/datasource/simplelist/': () => ['ERP', 'WMS', 'CRM'].map((name, place) => ({ id: place + 1, name })),
    'GET /api/yqt/data_asset/tree/': () => ({ id: 1, name: '', datasheets: [{ id: 9, name: '城市', type: 1 }] }),
    'GET /api/yqt/datasheet/9/': () => stored,
    'POST /api/yqt/datasheet/preview/': () => ({ columns: [{ name: 'a', o_name: 'a', data_type: 2 }], data: [] }),
  });
  const open = () => showRoutes([{ path: '*', element: <SheetEditorWindow /> }], { at: '/?id=9' });
  const database = page.getByRole('combobox', { name: '来源数据库' });
  open();
  await database.click();
  await page.getByTitle('CRM').click();
  // The login ends while the editor is still open, and the pages close only afterwards. The
  // colleague's version is put in place between the two visits.
  await runSessionSteps('expiry');
  closePages();
  stored = sheet(2, '门店');
  open();
  // The database is the user's own change and comes back from what was left. He never touched the
  // name, so the one now stored on the server, 门店, is shown.
  await expect.element(page.getByTitle('CRM')).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: '数据表名称' })).toHaveValue('门店');
  await page.getByRole('button', { name: /确\s?定/ }).click();
  await expect.element(page.getByText(/修改过：/)).toBeVisible();
  // The confirmation has led to the question and no further: nothing may be written before it is
  // answered.
  expect(calls.filter(({ method }) => method === 'PATCH')).toEqual([]);
});

test('whoever wants no second sheet after a lost answer hears of no failure, and keeps what he has typed', async () => {
  let isLost = true;
  // The list already has a sheet with the name typed below, as it would if the lost request had
  // been carried out. That makes the second save ask first.
  const listed = { id: 8, name: '城市', type: SHEET.sql };
  fakeServer({
    'GET /api/yqt/datasource/simplelist/': () => [{ id: 1, name: 'ERP' }],
    'GET /api/yqt/data_asset/tree/': () => ({ id: 1, name: '' }),
    'GET /api/yqt/datasheet/simplelist/': () => [listed],
    'POST /api/yqt/datasheet/preview/': () => ({ columns: [{ name: 'a', o_name: 'a', data_type: 2 }], data: [] }),
    'POST /api/yqt/datasheet/': () => Response.json({}, { status: isLost ? 504 : 200 }),
  });
  showRoutes([{ path: '*', element: <SheetEditorWindow /> }]);
  await page.getByRole('combobox', { name: '来源数据库' }).click();
  await page.getByTitle('ERP').click();
  await page.getByRole('textbox', { name: /SQL/ }).fill('select 1');
  const name = page.getByRole('textbox', { name: '数据表名称' });
  const save = () => page.getByRole('button', { name: /确\s?定/ }).click();
  await name.fill('城市');
  await save();
  const failures = page.getByText('添加数据表失败');
  await expect.element(failures).toBeVisible();
  // From here on a request to add the sheet would succeed, so a second failure message could only
  // come from the cancelled question.
  isLost = false;
  await page.getByRole('textbox', { name: '数据表说明' }).fill('新');
  await save();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /取\s?消/ })
    .click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The count is read once, so a message that comes late has to be given its time. The one that
  // remains belongs to the first save.
  await untilIdle();
  expect(failures.elements()).toHaveLength(1);
  await expect.element(name).toHaveValue('城市');
});
