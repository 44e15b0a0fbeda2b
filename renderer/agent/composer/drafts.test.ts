import { afterEach, expect, test, vi } from 'vitest';
import '../../shell/core/testPage';
import { runSessionSteps } from '../../shell/core/session';
import { LOGIN_KEYS, storage } from '../../shell/core/storage';
import { Draft, getDraft } from './drafts';
import { editorText, joinTexts } from './templates';

vi.stubGlobal('requestIdleCallback', (callback: () => void) => callback());
const textOf = (conversation: string | null) => editorText(getDraft('page', conversation).content.text ?? []);
const write = (text: string) => getDraft('page', 'c-1').change({ text: joinTexts(text) });

async function logIn(id: number, orgId: number) {
  storage.setJSON('user', { id });
  storage.setJSON('orgId', orgId);
  await runSessionSteps('login');
}
async function logOut() {
  for (const key of LOGIN_KEYS) storage.remove(key);
  await runSessionSteps('logout');
}
async function expire() {
  await runSessionSteps('expiry');
  await logOut();
}
async function enter(orgId: number) {
  storage.setJSON('orgId', orgId);
  await runSessionSteps('organisation');
}
afterEach(logOut);

test('whose login ends in the midst of a message finds it at the next one, and nobody else does', async () => {
  await logIn(1, 7);
  write('写了很久');
  await expire();
  await expire(); // another call was refused, too
  expect(textOf('c-1')).toBe('');
  await logIn(1, 7);
  expect(textOf('c-1')).toBe('写了很久');
  await expire();
  await logIn(2, 7);
  expect(textOf('c-1')).toBe('');
  await logOut();
  await logIn(1, 7);
  expect(textOf('c-1')).toBe('');
});

test('each organisation has its own begun messages, until the logout', async () => {
  await logIn(1, 7);
  write('写给七号');
  await enter(8);
  expect(textOf('c-1')).toBe('');
  write('写给八号');
  await enter(7);
  expect(textOf('c-1')).toBe('写给七号');
  await logOut();
  await logIn(1, 8);
  expect(textOf('c-1')).toBe('');
});

test('the windows keep each other’s begun messages', async () => {
  await logIn(1, 7);
  write('这里');
  const other = { text: joinTexts('那里') };
  storage.setJSON('messageDrafts', { ...storage.getJSON<object>('messageDrafts'), 'page:c-2': other });
  write('这里接着写');
  await expire();
  await logIn(1, 7);
  expect([textOf('c-1'), textOf('c-2')]).toEqual(['这里接着写', '那里']);
});

test('a message that comes back stands before what was begun meanwhile, and after a restart, too', () => {
  const draft = getDraft('page', null);
  draft.change({ text: joinTexts('先发的'), conversationId: 'c-7' });
  const sent = draft.send('先发的', [{ id: 1, name: '台账.csv', ext: 'csv' }]);
  draft.clear();
  draft.change({ text: joinTexts('后写的') });
  const restarted = new Draft(JSON.parse(JSON.stringify(draft)));
  draft.fail(sent, false);
  for (const { content, attachments } of [draft, restarted]) {
    expect(editorText(content.text ?? [])).toBe('先发的\n后写的');
    expect(content.conversationId).toBe('c-7');
    expect(attachments.getSnapshot().files).toMatchObject([{ id: 1 }]);
  }
});

test('what failed beside a begun message comes back when its conversation is left, unless the user has gone on', () => {
  const draft = getDraft('page', 'c-5');
  const fail = (text: string) => draft.fail(draft.send(text, []), true);
  draft.change({ text: joinTexts('后写的') });
  fail('一');
  fail('二');
  expect(textOf('c-5')).toBe('后写的');
  draft.leave();
  expect(textOf('c-5')).toBe('一\n二\n后写的');
  fail('三');
  draft.settle(draft.send('四', []));
  draft.leave();
  expect(textOf('c-5')).toBe('一\n二\n后写的');
});
