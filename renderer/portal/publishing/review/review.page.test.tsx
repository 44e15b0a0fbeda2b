import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeServer, show } from '../../../shell/ui/testUi';
import PublishList from './PublishList';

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
  await userEvent.keyboard('员工2999');
  await page.getByTitle('员工2999').click();
  await page.getByRole('button', { name: /查\s?询/ }).click();
  await expect.poll(() => calls.at(-1)?.query).toMatchObject({ user: '2999' });
});
