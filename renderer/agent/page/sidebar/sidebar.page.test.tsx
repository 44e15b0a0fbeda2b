/*
 * Runs the whole page in a browser against a fake service, first refusing the list of
 * conversations and then answering, to check the failure note and its button for another try.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../shell/ui/testUi';
import { fakeAgentService, refusal } from '../../chat/testAgent';
import AgentPage from '..';

test('a list of conversations that could not be read says so, and comes with another try', async () => {
  // Looked up at each request, so changing it later lets the second try succeed.
  let isBroken = true;
  fakeAgentService({
    'GET /conversations/': () => (isBroken ? refusal(500) : { count: 1, results: [{ id: 'c-1', title: '回款情况' }] }),
  });
  show(<AgentPage />);
  await expect.element(page.getByText('加载失败')).toBeVisible();
  isBroken = false;
  await page.getByRole('button', { name: '重试' }).click();
  await expect.element(page.getByRole('button', { name: '回款情况', exact: true })).toBeVisible();
});
