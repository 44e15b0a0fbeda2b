import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { PushTaskRecord } from '../../../contracts/jobs';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { PushTask } from './PushTask';

test('an editor that stays open after a save knows again what is unsaved', async () => {
  const task: PushTaskRecord = {
    ...{ id: 7, type: 1, name: '日报', refresh_type: 2, content: '你好' },
    ...{ email_from: 6, email_to: ['managers@yunling.example'] },
  };
  const calls = fakeServer({
    'GET /api/yqt/push_task/7/': () => task,
    'PATCH /api/yqt/push_task/7/': () => ({}),
  });
  const told: boolean[] = [];
  show(<PushTask pushType={1} editId={7} embedded onDirtyChange={(isDirty) => told.push(isDirty)} />);
  const name = page.getByLabelText('名称');
  await name.fill('晨报');
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.poll(() => told).toEqual([false, true, false]);
  await name.fill('晚报');
  await expect.poll(() => told).toEqual([false, true, false, true]);
  expect(calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body)).toMatchObject([{ name: '晨报' }]);
});
