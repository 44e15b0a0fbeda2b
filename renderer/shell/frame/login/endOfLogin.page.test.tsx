/*
 * Checks that a request refused because the account is in use elsewhere opens a dialog, and that
 * the host is asked for the login window only after the dialog is dismissed.
 */
import { expect, test, vi } from 'vitest';
import { service } from '../../core/service';
import { storage } from '../../core/storage';
import { fakeHost, show } from '../../ui/testUi';

test('a user whose account is in use elsewhere hears so, and Escape leads to the login too', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const host = fakeHost({});
  vi.stubGlobal('fetch', async () => Response.json({ detail: '您的账号已在别处登录' }, { status: 401 }));
  storage.set('token', 'displaced');
  show(null);
  // The request is repeated until the dialog's text is there.
  await vi.waitFor(async () => {
    await service.get('/api/yqt/apps/').catch(() => {});
    expect(document.body.textContent).toContain('您的账号已在其他地方登录');
  });
  // The user has to see the reason first.
  expect(host.requests).not.toContainEqual(['window:openLogin']);
  const dialog = await vi.waitUntil(() => document.querySelector('.ant-modal'));
  dialog.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', keyCode: 27, bubbles: true }));
  await vi.waitFor(() => expect(host.requests).toContainEqual(['window:openLogin']));
});
