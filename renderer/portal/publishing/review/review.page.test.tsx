/*
 * Browser tests of the list of applications with its applicant filter, and of the dialog in which
 * a reviewer chooses a place. Each test fakes the server's answers before it shows the component,
 * then acts through roles and visible texts as a user would.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeServer, show } from '../../../shell/ui/testUi';
import PublishList from './PublishList';
import { ReviewDialog } from './ReviewDialog';

test('in a large organisation everybody can be looked for as an applicant', async () => {
  const calls = fakeServer({
    'GET /api/yqt/user/simple_list/': () =>
      Array.from({ length: 3000 }, (_, place) => ({
        id: place + 1,
        name: `员工${place + 1}`,
        username: `u${place + 1}`,
      })),
    'GET /api/yqt/publish_request/': () => ({ results: [], count: 0 }),
  });
  show(<PublishList />);
  await page.getByRole('combobox', { name: '申请人' }).click();
  // Typing narrows the 3000 people down, so that the one near the end needn't be scrolled to.
  await userEvent.keyboard('员工2999');
  await page.getByTitle('员工2999').click();
  // The button may put a space between its two characters, which the pattern allows for.
  await page.getByRole('button', { name: /查\s?询/ }).click();
  // Polled, because the request goes out some time after the click. The id is place 2998 plus 1,
  // as text in the query.
  await expect.poll(() => calls.at(-1)?.query).toMatchObject({ user: '2999' });
});

test('an application without a place says at once that the reviewer has to choose one', async () => {
  fakeServer({
    'GET /api/yqt/portal/folder/tree/': () => ({ id: 30, name: '', subs: [{ id: 31, name: '销售', items: [] }] }),
  });
  // No publish_info, hence no folder: the alert has to stand before anything is touched.
  const record = { id: 1, instance_name: '月报', instance_type: 1, instance_id: 5, type: 0 };
  show(<ReviewDialog record={record} onDone={() => {}} onRefused={() => {}} onCancel={() => {}} />);
  const missing = page.getByRole('alert').filter({ hasText: '请选择' });
  await expect.element(missing).toBeVisible();
  await expect.element(page.getByText('请选择', { exact: true })).toBeVisible();
  await page.getByRole('combobox', { name: '发布位置' }).click();
  await page.getByText('销售', { exact: true }).click();
  await expect.element(missing).not.toBeInTheDocument();
});
