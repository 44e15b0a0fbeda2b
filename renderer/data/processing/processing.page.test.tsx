/*
 * Drives the processing page in a browser against a fake server, from opening a sheet to saving
 * its steps. One test carries unsaved work across the end of a login and expects it to be merged
 * with steps stored meanwhile. The other saves a conversion that would lose a value, or that could
 * not be tried on all rows, and expects a question before anything is sent.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { runSessionSteps } from '../../shell/core/session';
import { storage } from '../../shell/core/storage';
import { closePages, fakeServer, showRoutes } from '../../shell/ui/testUi';
import DataProcessingPage from './index';

test('steps that were left at the end of a login are saved together with those of a colleague', async () => {
  const columns = ['地区', '金额'].map((name) => ({ o_name: name, name, data_type: 3, valid: true }));
  // Read by the handler at each request, so assigning it later changes what the next opening of
  // the page receives.
  let processing_config: object | undefined;
  const calls = fakeServer({
    'GET /api/yqt/datasheet/1/': () => ({ id: 1, name: '订单', type: 1, columns, processing_config }),
    'GET /api/yqt/datasheet/1/processing_source/': () => ({ columns, data: [['华东', '1']], total_count: 1 }),
    'POST /api/yqt/datasheet/1/processing_preview/': () => ({ columns, data: [] }),
    'PATCH /api/yqt/datasheet/1/': () => ({}),
  });
  storage.setJSON('user', { id: 7 });
  const open = () => showRoutes([{ path: '/:tableId', element: <DataProcessingPage /> }], { at: '/1' });
  open();
  // Unticks the field, since a sheet without stored steps starts with its fields chosen.
  await page.getByRole('checkbox', { name: '金额' }).click();
  await page.getByRole('button', { name: /^确\s?定$/ }).click();
  // Has to run before closePages, while the page with the unsaved steps is still open.
  await runSessionSteps('expiry');
  closePages();
  const first = { id: 'select-fields', type: 'select_fields', config: { fields: ['地区', '金额'] } };
  const added = { id: 'a', type: 'order_fields', config: { fields: ['金额', '地区'] } };
  // Plays the colleague: the work left behind began from a sheet without steps, and now the server
  // has two.
  processing_config = { nodes: [first, added] };
  open();
  // The stored first step names both fields, so an unticked box shows that the work left behind
  // has come back.
  await expect.element(page.getByRole('checkbox', { name: '金额' })).not.toBeChecked();
  await page.getByRole('button', { name: /保\s?存/ }).click();
  // Gives undefined until the PATCH has been made, which is why the expectation polls it.
  const sent = () => calls.find(({ method }) => method === 'PATCH')?.body;
  await expect
    .poll(sent)
    .toMatchObject({ processing_config: { nodes: [{ id: 'select-fields', config: { fields: ['地区'] } }, added] } });
});

test.each([
  ['would empty values behind the first thousand rows', 1200, '金额：1 个值'],
  ['can be tried with the first thousand rows alone', 1000, '只检查了前 1000 行，共 1200 行'],
])('a conversion that %s asks before it is saved', async (_, most, warning) => {
  const columns = [{ o_name: '金额', name: '金额', data_type: 3, valid: true }];
  // The single text that is no number stands at index 1100, behind the first 1000 rows but within
  // the 1200, so only a check of the whole sheet can meet it.
  const data = Array.from({ length: 1200 }, (_, row) => [row === 1100 ? '待定' : String(row)]);
  const first = { id: 'select-fields', type: 'select_fields', config: { fields: ['金额'] } };
  const cast = { id: 'c', type: 'cast_fields', config: { fields: ['金额'], castTypes: { 金额: 2 } } };
  const calls = fakeServer({
    'GET /api/yqt/datasheet/1/': () => ({
      ...{ id: 1, name: '订单', type: 1, columns },
      processing_config: { nodes: [first, cast] },
    }),
    'GET /api/yqt/datasheet/1/processing_source/': ({ query }) => {
      // With a limit of 1200 the full request succeeds and the warning counts the lost value. With
      // 1000 it fails, and the warning has to say that 1000 of 1200 rows were checked.
      if (Number(query.rows) > most) throw new Error('too many rows');
      return { columns, total_count: data.length, data: data.slice(0, Number(query.rows)) };
    },
    'POST /api/yqt/datasheet/1/processing_preview/': () => ({ columns, data: [] }),
    'PATCH /api/yqt/datasheet/1/': () => ({}),
  });
  showRoutes([{ path: '/:tableId', element: <DataProcessingPage /> }], { at: '/1' });
  const save = page.getByRole('button', { name: /^保\s?存$/ });
  await save.click();
  const question = page.getByRole('dialog');
  await expect.element(question).toHaveTextContent(warning);
  await question.getByRole('button', { name: /取\s?消/ }).click();
  // Cancelling must send no PATCH; the filter leaves out the other requests the page makes.
  expect(calls.filter(({ method }) => method === 'PATCH')).toEqual([]);
});
