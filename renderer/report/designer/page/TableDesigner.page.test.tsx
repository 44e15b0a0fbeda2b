/*
 * Drives the whole designer page in a browser against a fake server, from opening and retrying to
 * saving, merging and restoring. Each test sets the server's answers first, opens the page and
 * then types and clicks as an author would. Where timing matters, an answer is held back or polled
 * for, so that the steps in between surely fall into the wait. The requests recorded by the fake
 * server, or what it has stored, tell whether something was written.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { runSessionSteps } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';
import { i18n } from '../../../shell/core/translations';
import { fakeServer, showRoutes } from '../../../shell/ui/testUi';
import TableDesigner from './TableDesigner';

const REPORT = '/api/yqt/report';
const open = (query = '') => showRoutes([{ path: '*', element: <TableDesigner /> }], { at: `/table-designer${query}` });
/**
 * The space is optional because antd puts one between the two characters of a short Chinese label.
 * The end anchor leaves out 保存并预览, which goes on after 保存.
 */
const save = page.getByRole('button', { name: /保\s?存$/ });

const config = { version: '2.0', sheets: [{ name: 'A', rows: [{ index: 0, cells: [{ col: 0, text: '合计' }] }] }] };
const record = (setting: unknown) => ({ id: 9, name: '月报', type: 20, setting });

test('a report that could not be read can only be asked for again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // In turn: no connection, a setting cut off within its JSON, sheets that are no list, and a
  // record of another kind.
  const broken = [
    () => Promise.reject(new Error('offline')),
    () => record('{"config": {'),
    () => record({ config: { version: '2.0', sheets: 'gone' } }),
    () => ({ ...record({ version: 2, canvas: {}, charts: [] }), type: 1 }), // a dashboard
  ];
  let answer: () => unknown = broken[0]!;
  let given: unknown;
  // It may be asked more often than the user clicks: what was unreachable is read again once the server answers.
  const calls = fakeServer({
    [`GET ${REPORT}/9/`]: () => {
      given = answer;
      return answer();
    },
  });
  open('?id=9');
  for (const next of [...broken.slice(1), () => record({ config, data: { dataConfig: [] } })]) {
    // Waits until the current answer has been given out; otherwise the button of the failure
    // before could be clicked in its place.
    await expect.poll(() => given).toBe(answer);
    const again = page.getByRole('button', { name: /重\s?试/ });
    await expect.element(again).toBeVisible();
    await expect.element(save).not.toBeInTheDocument();
    // The save keys on the failed page must send nothing; the check for writes at the end would
    // catch it.
    await userEvent.keyboard('{Control>}s{/Control}');
    answer = next;
    await again.click();
  }
  await expect.element(save).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: '单元格内容' })).toHaveValue('合计');
  expect(calls.filter(({ method }) => method !== 'GET')).toEqual([]);
});

test('toolbar and panels follow another language, and what is typed stays', async () => {
  fakeServer({ [`GET ${REPORT}/9/`]: () => record({ config, data: { dataConfig: [] } }) });
  open('?id=9');
  await expect.element(page.getByRole('textbox', { name: '单元格内容' })).toHaveValue('合计');
  await userEvent.fill(page.getByRole('textbox', { name: '单元格内容' }), '总计');
  await i18n.changeLanguage('en');
  const bar = page.getByRole('textbox', { name: 'Content of the cell' });
  await expect.element(bar).toHaveValue('总计');
  // Undo still leads from 总计 back to 合计, so the change of language has kept the engine with its
  // history.
  await page.getByTitle('Undo').click();
  await expect.element(bar).toHaveValue('合计');
  await expect.element(page.getByRole('tab', { name: 'Parameters' })).toBeVisible();
  for (const title of ['Larger formula bar', 'Add a sheet'])
    await expect.element(page.getByTitle(title, { exact: true })).toBeVisible();
});

test('the first save makes one report, however often it is asked for, and what is typed meanwhile goes into that', async () => {
  // Opens the gate: the POST gets no answer until the test calls this, so typing and keys before
  // that meet an unfinished save.
  let store = () => {};
  const isStored = new Promise<void>((resolve) => (store = resolve));
  let stored = {};
  const calls = fakeServer({
    [`POST ${REPORT}/`]: async ({ body }) => {
      await isStored;
      stored = { ...(body as object), id: 31 };
      return stored;
    },
    [`GET ${REPORT}/31/`]: () => stored,
    [`PATCH ${REPORT}/31/`]: ({ body }) => {
      stored = { ...stored, ...(body as object) };
      return stored;
    },
  });
  const router = open();
  const bar = page.getByRole('textbox', { name: '单元格内容' });
  await userEvent.fill(bar, '日报');
  await userEvent.keyboard('{Enter}');
  // Two quick clicks, and one POST: the second must not make another report.
  await userEvent.dblClick(save);
  await vi.waitFor(() => expect(calls).toHaveLength(1));
  // Typed after the POST has gone out, so that request cannot hold it.
  await userEvent.fill(bar, '周报');
  await userEvent.keyboard('{Enter}');
  await userEvent.keyboard('{Control>}s{/Control}');
  store();
  await vi.waitFor(() => expect(router.state.location.search).toBe('?id=31'));
  const writes = () => calls.filter(({ method }) => method !== 'GET').map(({ method, path }) => [method, path]);
  // The later text follows as one PATCH of the report just made, not as a second POST.
  await vi.waitFor(() => {
    expect(writes()).toEqual([
      ['POST', `${REPORT}/`],
      ['PATCH', `${REPORT}/31/`],
    ]);
  });
  // Two empty objects match any two rows, but no other number of them: 日报 is in one, 周报 in the
  // other.
  expect(stored).toMatchObject({ type: 20, version: 2, setting: { config: { sheets: [{ rows: [{}, {}] }] } } });
});

test('the keys of saving take no preview away that waits for its save', async () => {
  let store = () => {};
  const isStored = new Promise<void>((resolve) => (store = resolve));
  const calls = fakeServer({
    [`POST ${REPORT}/`]: async ({ body }) => {
      await isStored;
      return { ...(body as object), id: 31 };
    },
  });
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  open();
  await page.getByRole('button', { name: '保存并预览' }).click();
  await vi.waitFor(() => expect(calls).toHaveLength(1));
  // Pressed while the save before the preview still runs; the preview must open all the same.
  await userEvent.keyboard('{Control>}s{/Control}');
  store();
  await vi.waitFor(() => expect(String(opened.mock.calls[0]?.[0])).toContain('/report-preview?id=31'));
  opened.mockRestore();
});

test('a new name leaves the cells to a colleague, and sheets that two have changed are both kept', async () => {
  const sheet = (name: string, text: string) => ({ name, rows: [{ index: 0, cells: [{ col: 0, text }] }] });
  const setting = (...sheets: object[]) => ({ config: { version: '2.0', sheets }, data: { dataConfig: [] } });
  let stored = record(setting(sheet('甲表', '甲'), sheet('乙表', '乙')));
  const writes: object[] = [];
  fakeServer({
    [`GET ${REPORT}/9/`]: () => stored,
    [`PATCH ${REPORT}/9/`]: ({ body }) => {
      writes.push(body as object);
      stored = { ...stored, ...(body as object) };
      return stored;
    },
  });
  const texts = () =>
    (stored.setting as ReturnType<typeof setting>).config.sheets.map(
      (one) => (one as ReturnType<typeof sheet>).rows[0]?.cells[0]?.text,
    );
  open('?id=9');
  const bar = page.getByRole('textbox', { name: '单元格内容' });
  await expect.element(bar).toHaveValue('甲');
  await userEvent.fill(page.getByRole('textbox', { name: '报表名称' }), '周报');
  await save.click();
  // No setting goes along, as no cell was changed, so a rename cannot overwrite a colleague's
  // cells.
  await expect.poll(() => writes).toEqual([{ name: '周报' }]);

  // Stands for a colleague's save: 乙表 changed and 丙表 added while this page still has the old
  // setting.
  stored = { ...stored, setting: setting(sheet('甲表', '甲'), sheet('乙表', '同事的'), sheet('丙表', '新的')) };
  await userEvent.fill(bar, '我的');
  await userEvent.keyboard('{Enter}');
  await save.click();
  // The first text comes from here, the other two from the colleague: changes in different sheets
  // are joined unasked.
  await expect.poll(texts).toEqual(['我的', '同事的', '新的']);
  await page.getByText('乙表', { exact: true }).click();
  await expect.element(bar).toHaveValue('同事的');

  // Now both sides change 乙表, which is the open sheet since the click above. The save asks, and
  // cancelling writes nothing.
  stored = { ...stored, setting: setting(sheet('甲表', '我的'), sheet('乙表', '又是同事的'), sheet('丙表', '新的')) };
  await userEvent.fill(bar, '也是我的');
  await userEvent.keyboard('{Enter}');
  await save.click();
  await expect.element(page.getByText('报表设计（乙表）')).toBeVisible();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /取\s?消/ })
    .click();
  expect(texts()).toEqual(['我的', '又是同事的', '新的']);
});

test('what was not saved when the login ended is there again, and replaces no newer work unasked', async () => {
  storage.setJSON('user', { id: 1 });
  const sheet = (text: string) => ({ config: JSON.parse(JSON.stringify(config).replace('合计', text)), data: {} });
  let stored = record(sheet('合计'));
  const calls = fakeServer({
    [`GET ${REPORT}/9/`]: () => stored,
    [`PATCH ${REPORT}/9/`]: ({ body }) => {
      stored = { ...stored, ...(body as object) };
      return stored;
    },
  });
  // The first page may still be there when open runs again, so the last match is taken, that of
  // the second.
  const latest = (name: string) => page.getByRole('textbox', { name }).last();
  open('?id=9');
  await expect.element(latest('单元格内容')).toHaveValue('合计');
  await userEvent.fill(latest('单元格内容'), '我的');
  await userEvent.keyboard('{Enter}');
  await userEvent.fill(latest('报表名称'), '周报');
  await runSessionSteps('expiry');
  stored = record(sheet('同事的'));
  open('?id=9'); // in another window
  await expect.element(latest('单元格内容')).toHaveValue('我的');
  await expect.element(latest('报表名称')).toHaveValue('周报');
  // Both sides have changed the same cell since 合计, so saving asks first. Cancelling must leave
  // the server alone.
  await save.last().click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /取\s?消/ })
    .click();
  expect(calls.some(({ method }) => method === 'PATCH')).toBe(false);
  // A step back leads to what the server has.
  await page.getByTitle('撤销').last().click();
  await expect.element(latest('单元格内容')).toHaveValue('同事的');
});
