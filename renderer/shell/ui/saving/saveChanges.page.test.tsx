import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../testUi';
import { saveChanges } from './saveChanges';

interface Account {
  name: string;
  phone: string;
  isActive: boolean;
}

let stored: Account;
const read = async () => ({ ...stored });
const write = vi.fn(async (changes: Partial<Account>) => void Object.assign(stored, changes));
const button = (name: string | RegExp) => page.getByRole('button', { name });

beforeEach(async () => {
  stored = { name: '王伟', phone: '1', isActive: true };
  write.mockClear();
  show(null);
  await vi.waitUntil(() => document.querySelector('.ant-app'));
});

test('what a colleague has changed beside it stays, and only the own change is sent', async () => {
  const known = await read();
  stored.isActive = false;
  const saved = await saveChanges({ known, value: { ...known, phone: '2' }, read, write });
  expect([write.mock.calls, stored]).toEqual([[[{ phone: '2' }]], { name: '王伟', phone: '2', isActive: false }]);
  // The page still shows the active account: that is no change of its user, now or at the next save.
  await saveChanges({ known: saved!, value: { ...known, phone: '4' }, read, write });
  expect([write.mock.lastCall, stored.isActive]).toEqual([[{ phone: '4' }], false]);
});

test('where two have changed the same, the user decides', async () => {
  const known = await read();
  stored.phone = '3';
  const request = { known, value: { ...known, phone: '2' }, read, write, nameOf: { phone: '电话' } };
  const kept = saveChanges(request);
  await expect.element(page.getByText(/修改过：电话/)).toBeVisible();
  await button(/取\s?消/).click();
  expect([await kept, write.mock.calls]).toEqual([undefined, []]);
  const replaced = saveChanges(request);
  await button('覆盖并保存').click();
  expect((await replaced)?.phone).toBe('2');
});
