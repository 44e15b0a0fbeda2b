/*
 * Runs the management page in a browser against a fake server and turns a home page from a report
 * into a form, checking that the report chosen for phones disappears from the screen and from what
 * is saved.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { fetchFeaturePermissions } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { fakeServer, show } from '../../../shell/ui/testUi';
import DataPortalManagement from './DataPortalManagement';

test('a home page that becomes a form shows that on phones too', async () => {
  // Can be reassigned because the PATCH handler below stores the change, so the reload after
  // saving returns the new state.
  let entry = {
    ...{ id: 1, name: '集团首页', note: '早会', type: 1, is_homepage: true },
    ...{ pc_src: 5, pc_name: '总览', pc_show: true },
  };
  // The report 手机看板 and the form 报销单 are both given id 6, so an id without its kind would mix them
  // up.
  const published = (id: number, name: string) => ({ id, name, user: '陈明', type: 3 });
  const calls = fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: [PERMISSIONS.m_portal.f_portal_edit] }),
    'GET /api/yqt/portal/homepage/': () => [{ id: 1, name: '集团首页' }],
    'GET /api/yqt/portal/folder/tree/': () => ({ id: 30, name: '', subs: [], items: [] }),
    'GET /api/yqt/portal/1/': () => entry,
    'PATCH /api/yqt/portal/1/': ({ body }) => (entry = { ...entry, ...(body as object) }),
    'GET /api/yqt/report/public_list/': () => [published(5, '总览'), published(6, '手机看板')],
    'GET /api/yqt/form/public_list/': () => [published(6, '报销单')],
  });
  // Has to come before the page shows; only editing is granted, which is what enables the form.
  await fetchFeaturePermissions();
  show(<DataPortalManagement />);
  await page.getByRole('tree').getByText('集团首页').click();
  // The list of home pages has no note, so this also waits until the details are loaded.
  await expect.element(page.getByRole('textbox', { name: '描述信息' })).toHaveValue('早会');
  await page.getByRole('textbox', { name: '描述信息' }).fill('晨会');
  await page.getByRole('combobox', { name: '手机端内容' }).click();
  await page.getByText('手机看板', { exact: true }).click();
  await expect.element(page.getByTitle('陈明 / 手机看板')).toBeVisible();
  await page.getByRole('combobox', { name: '电脑端内容' }).click();
  await page.getByText('报销单', { exact: true }).click();
  await expect.element(page.getByTitle('陈明 / 手机看板')).not.toBeInTheDocument();
  // Ant Design puts a space between the two characters of such a button, hence the pattern.
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // The null has to be sent outright: a field left out of the request would keep its stored value.
  expect(calls.find(({ method }) => method === 'PATCH')?.body).toMatchObject({ type: 3, pc_src: 6, mobile_src: null });
});
