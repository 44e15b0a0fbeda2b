import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { runSessionSteps } from '../../shell/core/session';
import { storage } from '../../shell/core/storage';
import { closePages, fakeServer, showRoutes } from '../../shell/ui/testUi';
import DataProcessingPage from './index';

test('steps that were left at the end of a login are saved together with those of a colleague', async () => {
  const columns = ['地区', '金额'].map((name) => ({ o_name: name, name, data_type: 3, valid: true }));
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
  await page.getByRole('checkbox', { name: '金额' }).click();
  await page.getByRole('button', { name: /^确\s?定$/ }).click();
  await runSessionSteps('expiry');
  closePages();
  const first = { id: 'select-fields', type: 'select_fields', config: { fields: ['地区', '金额'] } };
  const added = { id: 'a', type: 'order_fields', config: { fields: ['金额', '地区'] } };
  processing_config = { nodes: [first, added] };
  open();
  await expect.element(page.getByRole('checkbox', { name: '金额' })).not.toBeChecked();
  await page.getByRole('button', { name: /保\s?存/ }).click();
  const sent = () => calls.find(({ method }) => method === 'PATCH')?.body;
  await expect
    .poll(sent)
    .toMatchObject({ processing_config: { nodes: [{ id: 'select-fields', config: { fields: ['地区'] } }, added] } });
});
