/*
 * Plays one story in the page against a fake server whose create call stores the app but answers
 * 504. The user submits the same form twice, then closes the dialog. The second submit has to
 * notice the stored app, and closing has to show the secret that the rotate call returns.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { fetchFeaturePermissions } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { DigitalEmployeeIntegrationModal } from './DigitalEmployeeIntegrationModal';

test('an app whose answer was lost gets a secret that its maker can see', async () => {
  const EMPLOYEE = '/api/agents/digital-employees/5/';
  // One array for the whole test: record() hands out this same array, so what the POST pushes
  // shows in later reads of the employee.
  const apps: object[] = [];
  const record = () => ({ id: 5, name: '排班助手', embed_apps: apps });
  fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: [PERMISSIONS.m_ai_employee.f_ai_employee_embed] }),
    [`GET ${EMPLOYEE}`]: record,
    [`POST ${EMPLOYEE}embed-apps/`]: ({ body }) => {
      // The server's id and client_id come after the spread, so they win over fields of the same
      // name in the body.
      apps.push({ ...(body as object), id: 8, client_id: 'yl-8' });
      return Response.json({}, { status: 504 });
    },
    [`POST ${EMPLOYEE}embed-apps/8/rotate-secret/`]: () => ({ client_secret: 'Movara-2026' }),
    'GET /api/yqt/user/simple_list/': () => [{ id: 7, name: '林清', username: 'linqing' }],
  });
  await fetchFeaturePermissions();
  const employee = record() as never;
  show(<DigitalEmployeeIntegrationModal employee={employee} onChanged={async () => {}} onClose={() => {}} />);
  await page.getByRole('button', { name: '新建嵌入应用' }).click();
  const dialog = page.getByRole('dialog').last();
  await dialog.getByRole('textbox', { name: '名称' }).fill('客户门户');
  await dialog.getByRole('combobox', { name: '执行用户' }).click();
  await page.getByText(/^林清/).last().click();
  await dialog.getByPlaceholder('https://portal.example.com').fill('https://a.cn');
  // The pattern allows a gap because antd puts a space between the two Chinese characters of a
  // button.
  const ok = page.getByRole('button', { name: /确\s?定/ });
  await ok.click();
  await expect.poll(() => apps.length).toBe(1);
  await expect.poll(() => document.querySelector('.ant-message-error')).not.toBeNull();
  // A loading antd button ignores clicks, so the second click has to wait until the first request
  // is over.
  await expect.poll(() => document.querySelector('.ant-btn-loading')).toBeNull();
  await ok.click();
  await expect.element(page.getByText('上次的内容已经保存').last()).toBeVisible();
  await page
    .getByRole('button', { name: /取\s?消/ })
    .last()
    .click();
  await expect.element(page.getByText('Movara-2026')).toBeVisible();
  // Two submits, one app: the second click did not post again.
  expect(apps).toHaveLength(1);
});
