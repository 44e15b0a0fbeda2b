/*
 * Runs `saveChanges` against an account kept in memory, with colleagues played by writing to
 * `stored` between reading `known` and saving. The tests go through own changes beside those of
 * others, questions about the same member, joined lists, lost answers and records that are gone.
 * Each checks what `write` was given, what is stored, or what the caller gets back as its next
 * `known`. Questions are answered by clicking in the page, so a save that asks is started first
 * and awaited after the click.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { joinValues } from '../../../kernel/join';
import { RequestFailure } from '../../core/service';
import { show } from '../testUi';
import { saveChanges } from './saveChanges';

interface Account {
  roles: string[];
  name: string;
  phone: string;
  isActive: boolean;
}

let stored: Account;
/**
 * A copy, because `write` changes `stored` in place: otherwise `known` would change along with it
 * and no difference would be found.
 */
const read = async () => ({ ...stored });
/**
 * It answers nothing, so `saveChanges` reads the account once more after each write to learn how
 * it is kept.
 */
const write = vi.fn(async (changes: Partial<Account>) => void Object.assign(stored, changes));
/** What all saves of the account have in common. */
const account = { record: 'account 1', read, write, partsOf: (parts: Account): Account => parts };
const button = (name: string | RegExp) => page.getByRole('button', { name });

beforeEach(async () => {
  stored = { roles: ['a'], name: '王伟', phone: '1', isActive: true };
  write.mockClear();
  show(null);
  await vi.waitUntil(() => document.querySelector('.ant-app'));
});

test('what a colleague has changed beside it stays, and only the own change is sent', async () => {
  const known = await read();
  stored.isActive = false;
  const saved = await saveChanges({ known, value: { ...known, phone: '2' }, ...account });
  expect([write.mock.calls, stored]).toEqual([
    [[{ phone: '2' }]],
    { roles: ['a'], name: '王伟', phone: '2', isActive: false },
  ]);
  // The page still shows the active account: that is no change of its user, now or at the next save.
  await saveChanges({ known: saved!, value: { ...known, phone: '4' }, ...account });
  expect([write.mock.lastCall, stored.isActive]).toEqual([[{ phone: '4' }], false]);
});

test('where two have changed the same, the user decides', async () => {
  const known = await read();
  stored.phone = '3';
  const request = { known, value: { ...known, phone: '2' }, ...account, nameOf: { phone: '电话' } };
  const kept = saveChanges(request);
  await expect.element(page.getByText(/修改过：电话/)).toBeVisible();
  await button(/取\s?消/).click();
  // Nothing was written, so `stored.phone` is still '3' and the same request meets the same
  // question again below.
  expect([await kept, write.mock.calls]).toEqual([undefined, []]);
  const replaced = saveChanges(request);
  await button('覆盖并保存').click();
  expect((await replaced)?.phone).toBe('2');
});

test('entries that two have added are both there, and only those that both have changed are asked for', async () => {
  const known = await read();
  stored.roles = ['a', 'b'];
  const request = { known, value: { ...known, roles: ['a', 'c'] }, ...account, join: { roles: joinValues } };
  const saved = await saveChanges(request);
  // Both started from ['a'], one added 'b' and the other 'c'. `saved` has only ['a', 'c'], since
  // the page was never given 'b'.
  expect(stored.roles).toEqual(['a', 'b', 'c']);
  // The page doesn't show the one of the colleague, and takes nothing out that it doesn't show.
  await saveChanges({ ...request, known: saved!, value: { ...saved!, roles: ['c'] } });
  // From ['a', 'c'] to ['c'] only 'a' is taken out, so 'b' stays.
  expect(stored.roles).toEqual(['b', 'c']);
  stored.roles = ['a', 'b'];

  // Together they don't hold, so that the user decides.
  write.mockImplementationOnce(async () => {
    // 400 counts as a refusal, which `mayCollide` turns into a question when something was joined.
    // Other failures go on to the caller.
    const failure = new RequestFailure('', { url: '' });
    throw Object.assign(failure, { response: { status: 400, data: {}, headers: {} } });
  });
  const alone = saveChanges({ ...request, mayCollide: true, nameOf: { roles: '角色' } });
  await expect.element(page.getByText(/修改过：角色/)).toBeVisible();
  await button('覆盖并保存').click();
  // Replacing sends the own roles as typed, without the 'b' that had been joined in.
  expect((await alone)?.roles).toEqual(['a', 'c']);
});

describe('a save whose answer is lost', () => {
  // Makes one save fail without a response, after or before the change is stored, and gives the
  // request back with the `known` from before it, as an editor would still have it.
  const lost = async (changes: Partial<Account>, hasArrived: boolean, record = account.record) => {
    const known = await read();
    write.mockImplementationOnce(async () => {
      if (hasArrived) Object.assign(stored, changes);
      throw new RequestFailure('', { url: '' });
    });
    const join = { roles: joinValues };
    const request = { known, ...account, record, join, nameOf: { phone: '电话' } };
    await expect(saveChanges({ ...request, value: { ...known, ...changes } })).rejects.toThrow();
    return request;
  };

  test.each([true, false])('can be taken back, whether it has arrived: %s', async (hasArrived) => {
    const request = await lost({ phone: '2' }, hasArrived);
    await saveChanges({ ...request, value: request.known });
    // Value and `known` are equal here, yet '1' is sent, because the lost save had touched
    // `phone`. If '2' has arrived it counts as own work, so nobody is asked.
    expect([write.mock.lastCall, stored.phone]).toEqual([[{ phone: '1' }], '1']);
    write.mockClear();
    await saveChanges({ ...request, value: request.known });
    // The answer to the save before has cleared the memory of the lost one, so equal values again
    // mean nothing to send.
    expect(write).not.toHaveBeenCalled();
  });

  test('is nobody else when its author goes on, and the work of others in the same is', async () => {
    const request = await lost({ phone: '2', roles: ['a', 'b'] }, true);
    stored.roles = ['a', 'b', 'c'];
    await saveChanges({ ...request, value: { ...request.known, phone: '3' } });
    // The lost save had added 'b', which the value no longer has, so 'b' goes. The colleague's 'c'
    // was in neither and stays.
    expect([stored.phone, stored.roles]).toEqual(['3', ['a', 'c']]);

    // The question below is cancelled, so this lost answer stays remembered. A record name of its
    // own keeps it away from the saves of 'account 1'.
    const again = await lost({ phone: '4' }, true, 'account 2');
    stored.phone = '5';
    void saveChanges({ ...again, value: { ...again.known, phone: '6' } });
    await expect.element(page.getByText(/修改过：电话/)).toBeVisible();
    await button(/取\s?消/).click();
  });
});

test.each<[string, Account['phone'], boolean]>([
  ['a colleague has saved right after it', '3', true],
  ['the server writes it in its own way', '2', false],
])('the next save asks only if %s', async (_case, phone, isAsked) => {
  const known = await read();
  write.mockImplementationOnce(async () => {
    // Stores the phone of the case instead of the ' 2' that was sent. '2' differs only by the
    // space and is taken as own work, so it becomes known; '3' isn't, so ' 2' stays known and the
    // next save finds a difference.
    stored.phone = phone;
  });
  const saved = await saveChanges({ ...account, known, value: { ...known, phone: ' 2' } });
  const next = saveChanges({ ...account, known: saved!, value: { ...saved!, phone: '4' } });
  if (isAsked) await button('覆盖并保存').click();
  expect((await next)?.phone).toBe('4');
});

test('whoever thinks it over is asked again for what has come in that time', async () => {
  const known = await read();
  stored.phone = '3';
  const saved = saveChanges({
    known,
    value: { ...known, phone: '2', name: '王' },
    ...account,
    nameOf: { phone: '手机', name: '姓名' },
  });
  await expect.element(page.getByText(/修改过：手机。/)).toBeVisible();
  stored.name = '伟';
  await button('覆盖并保存').click();
  // Names come in the order of the value's members, where `name` stands before `phone`. The phone
  // is listed again, as the first consent doesn't count once the record has changed.
  await expect.element(page.getByText(/修改过：姓名、手机。/)).toBeVisible();
  expect(write).not.toHaveBeenCalled();
  await button('覆盖并保存').last().click();
  expect(await saved).toMatchObject({ phone: '2', name: '王' });
});

test.each([
  ['is no longer in its list', async () => undefined],
  [
    'is unknown to the server',
    async () => {
      // A read that fails with 404 ends the same way as one that gives nothing.
      throw Object.assign(new RequestFailure('', { url: '' }), { response: { status: 404, data: {}, headers: {} } });
    },
  ],
])('whoever edits a record that %s hears that, and keeps what he has typed', async (_case, lost) => {
  const known = await read();
  expect(await saveChanges({ known, value: { ...known, phone: '2' }, ...account, read: lost })).toBeUndefined();
  await expect.element(page.getByText(/其他人已删除这条记录/)).toBeVisible();
});
