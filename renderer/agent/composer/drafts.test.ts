/*
 * Checks what becomes of begun messages when a login expires, a user logs out, the organisation
 * changes, the client restarts or a send fails. The helpers at the top play the session events,
 * and the tests then read the text through getDraft, as the page would. Drafts live in module
 * state and in storage, so the order of login, writing and expiry matters in each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import '../../shell/core/testPage';
import { auth, clearIdentity, storeLogin, type User } from '../../shell/core/auth';
import { changeOrganisation } from '../../shell/core/organisation';
import { runSessionSteps } from '../../shell/core/session';
import { storage } from '../../shell/core/storage';
import { Draft, getDraft } from './drafts';
import { editorText, joinTexts, parseTemplateToEditorValue } from './templates';

// Storing normally waits for an idle moment. Here it happens at once, so storage is up to date
// right after a write.
vi.stubGlobal('requestIdleCallback', (callback: () => void) => callback());
const textOf = (conversation: string | null) => editorText(getDraft('page', conversation).content.text ?? []);
const write = (text: string) => getDraft('page', 'c-1').change({ text: joinTexts(text) });

async function logIn(id: number, organisation: number) {
  const user = { id, org: { id: organisation, name: '' } };
  storeLogin({ user });
  auth.set({ user });
  // The login steps come last, because taking up drafts needs to know the user and the
  // organisation.
  await runSessionSteps('login');
}
const logOut = () => clearIdentity();
async function expire() {
  // The expiry steps run while the user is still known, since the drafts are filed under their
  // owner.
  await runSessionSteps('expiry');
  await clearIdentity();
}
async function enter(organisation: number) {
  await changeOrganisation({ user: { ...auth.get().user, org: { id: organisation, name: '' } } }, async () => []);
}
// The map of drafts outlives a test, so without the logout one test would find the texts of
// another.
afterEach(logOut);

const ask = (text: string) => ({ text, before: 0, at: '' });

test('whose login ends in the midst of a message finds it at the next one, and nobody else does', async () => {
  await logIn(1, 7);
  write('写了很久');
  await expire();
  await expire(); // another call was refused, too
  expect(textOf('c-1')).toBe('');
  await logIn(1, 7);
  expect(textOf('c-1')).toBe('写了很久');
  await expire();
  // The login of user 2 drops what user 1 had left, because just the entries of the arriving user
  // are kept. That is why user 1 finds nothing at the end.
  await logIn(2, 7);
  expect(textOf('c-1')).toBe('');
  await logOut();
  await logIn(1, 7);
  expect(textOf('c-1')).toBe('');
});

test('after a restart what was begun is kept, and removed, also when nobody has opened the agents yet', async () => {
  const restart = async () => {
    // Fresh modules have no drafts in memory and no memory of an expiry, while storage stays as it
    // was.
    vi.resetModules();
    await import('../session');
    const page = { ...(await import('../../shell/core/session')), ...(await import('../../shell/core/auth')) };
    page.auth.set({ user: storage.getJSON<User>('user') ?? undefined });
    return page;
  };
  const isOnDisk = () => storage.get('leftMessageDrafts')?.includes('写了很久') ?? false;
  await logIn(1, 7);
  write('写了很久');
  const expired = await restart();
  await expired.runSessionSteps('expiry');
  await expired.clearIdentity();
  expect(isOnDisk()).toBe(true);
  // In the new modules hasExpired is false again, so this logout removes the drafts that the
  // expiry had set aside.
  const loggedOut = await restart();
  await loggedOut.clearIdentity();
  expect(isOnDisk()).toBe(false);
});

test('a begun message comes back with its open slots', async () => {
  await logIn(1, 7);
  const text = parseTemplateToEditorValue('分析{{大区}}的销售额');
  getDraft('page', 'c-1').change({ text });
  await expire();
  // This creates an empty draft under the same key. The login fills that very object, and since it
  // has no text, the stored value is taken as it is, slots included.
  getDraft('page', 'c-1'); // on show before it is known who has logged in
  await logIn(1, 7);
  expect(getDraft('page', 'c-1').content.text).toEqual(text);
});

test('each organisation has its own begun messages, until the logout', async () => {
  await logIn(1, 7);
  write('写给七号');
  // The switch files the text under organisation 7 and empties the drafts; the next getDraft takes
  // up what belongs to organisation 8.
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
  // Writes to storage directly, as another window would. The next write reads storage again and
  // replaces just its own changed draft, so 'page:c-2' survives.
  storage.setJSON('messageDrafts', { ...storage.getJSON<object>('messageDrafts'), 'page:c-2': other });
  write('这里接着写');
  await expire();
  await logIn(1, 7);
  expect([textOf('c-1'), textOf('c-2')]).toEqual(['这里接着写', '那里']);
});

test('a message that comes back stands before what was begun meanwhile, and after a restart, too', () => {
  const draft = getDraft('page', null);
  draft.change({ text: joinTexts('先发的'), conversationId: 'c-7' });
  const sent = draft.send(ask('先发的'), [{ id: 1, name: '台账.csv', ext: 'csv' }]);
  draft.clear();
  draft.change({ text: joinTexts('后写的') });
  // The copy is made while the message is still on its way, so it is stored under sent and the
  // constructor gives it back.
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
  const fail = (text: string) => draft.fail(draft.send(ask(text), []), true);
  draft.change({ text: joinTexts('后写的') });
  fail('一');
  fail('二');
  expect(textOf('c-5')).toBe('后写的');
  // Failed messages are given back from the last to the first, each before the text so far: '二'
  // goes before '后写的', then '一' before both.
  draft.leave();
  expect(textOf('c-5')).toBe('一\n二\n后写的');
  fail('三');
  // A later message that the server has taken clears the failed ones, so '三' doesn't come back on
  // leaving.
  draft.settle(draft.send(ask('四'), []));
  draft.leave();
  expect(textOf('c-5')).toBe('一\n二\n后写的');
});
