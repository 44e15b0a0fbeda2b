// biome-ignore-all lint/suspicious/noTemplateCurlyInString: the tokens of message texts
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { PushTaskRecord } from '../../../contracts/jobs';
import { runSessionSteps } from '../../../shell/core/session';
import { storage } from '../../../shell/core/storage';
import { closePages, fakeServer, show, showRoutes } from '../../../shell/ui/testUi';
import PushTaskPage, { PushTask } from './PushTask';

test('an editor that stays open after a save knows again what is unsaved', async () => {
  // Stands for the stored record; the save below answers with an empty object, so the editor
  // cannot take its new state from that answer.
  const task: PushTaskRecord = {
    ...{ id: 7, type: 1, name: '日报', refresh_type: 2, content: '你好' },
    ...{ email_from: 6, email_to: ['managers@yunling.example'] },
  };
  const calls = fakeServer({
    'GET /api/yqt/push_task/7/': () => task,
    'PATCH /api/yqt/push_task/7/': async () => {
      // Runs while the save is still unanswered, the one moment at which the form has to be
      // locked. It looks for an inert ancestor of the name field.
      canTypeMeanwhile = !name.element().closest('[inert]');
      return {};
    },
  });
  // May stand below the handler that sets it, because that handler runs only after the click on
  // save.
  let canTypeMeanwhile: boolean | undefined;
  const told: boolean[] = [];
  show(<PushTask pushType={1} editId={7} embedded onDirtyChange={(isDirty) => told.push(isDirty)} />);
  const name = page.getByLabelText('名称');
  await name.fill('晨报');
  // Ant Design puts a space between the two characters of such a button, hence the optional one in
  // the pattern.
  await page.getByRole('button', { name: /保\s?存/ }).click();
  // Clean after loading, unsaved after typing, clean again after the save.
  await expect.poll(() => told).toEqual([false, true, false]);
  expect(canTypeMeanwhile).toBe(false); // it would look saved
  await name.fill('晚报');
  await expect.poll(() => told).toEqual([false, true, false, true]);
  // Exactly one save with the first name: the second edit is only reported as unsaved and not
  // sent.
  expect(calls.filter(({ method }) => method === 'PATCH').map(({ body }) => body)).toMatchObject([{ name: '晨报' }]);
});

test('a message says which values its data sheet has no longer, before anybody gets it', async () => {
  // The sheet below has 客户, which the title uses, but not 大区 from the text. The date token needs
  // no column, so only 大区 may be reported.
  const task: PushTaskRecord = {
    ...{ id: 7, type: 1, name: '日报', refresh_type: 2, data_sheet: 3, title: '${column[客户]}' },
    ...{ content: '${column[大区]} ${date[1,%Y-%m-%d]}', email_from: 6, email_to: ['managers@yunling.example'] },
  };
  fakeServer({
    'GET /api/yqt/push_task/7/': () => task,
    'GET /api/yqt/datasheet/3/': () => ({ id: 3, name: '订单', columns: [{ o_name: '客户', name: '顾客' }] }),
  });
  show(<PushTask pushType={1} editId={7} />);
  await page.getByRole('button', { name: '没有数据可填入：大区' }).click();
  await expect.element(page.getByText('${数据.大区}')).toBeVisible();
});

test('what a new message lacks is marked as a mistake once somebody wants to save it', async () => {
  fakeServer({});
  show(<PushTask pushType={1} />);
  const missing = page.getByRole('complementary').getByRole('img').first();
  // Read anew at each call, so that polling sees the colour change.
  const colour = () => getComputedStyle(missing.element()).color;
  await expect.element(missing).toBeVisible();
  // Has to be read before the click, as the test compares with this colour and not with a fixed
  // one.
  const quiet = colour();
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.poll(colour).not.toBe(quiet);
});

test('what was typed for one message when the login ended comes back to no other one', async () => {
  storage.setJSON('user', { id: 7 });
  // The id is part of the name, so the field shows which message was loaded.
  const answer = (id: number) => ({ id, type: 1, name: `日报${id}`, refresh_type: 2, content: '', email_to: [] });
  fakeServer({
    'GET /api/yqt/push_task/7/': () => answer(7),
    'GET /api/yqt/push_task/8/': () => answer(8),
  });
  // Both messages share one path and differ in the id of the query alone, which is what the kept
  // draft has to be told apart by.
  const open = (id: number) =>
    showRoutes([{ path: '*', element: <PushTaskPage /> }], { at: `/push-task-detail?type=1&id=${id}`, byHash: true });
  const name = page.getByLabelText('名称');
  open(7);
  await name.fill('晨报');
  // dispatchEvent answers false once a listener has called preventDefault, which works only on a
  // cancelable event.
  const canLeave = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  await expect.poll(canLeave).toBe(false); // the editor knows of it
  // The steps run while the editor is still mounted, since they need its unsaved input; closing
  // the page first would take it away.
  await runSessionSteps('expiry');
  closePages();
  open(8);
  await expect.element(name).toHaveValue('日报8');
  closePages();
  // The draft of message 7 has outlived the visit to message 8 and wins over the stored name 日报7.
  open(7);
  await expect.element(name).toHaveValue('晨报');
});
