/*
 * Checks that the bare portal path leads to its contents each time it is chosen, also from the
 * contents themselves.
 */
import { expect, test, vi } from 'vitest';
import { fakeHost, fakeServer, showRoutes } from '../shell/ui/testUi';
import { portalRoutes } from './routes';

test('whoever chooses the portal once more while it is on its way gets there', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  fakeHost({});
  fakeServer({});
  const router = showRoutes([{ path: '/', children: [{ path: 'portal', children: portalRoutes.portal as never }] }]);
  await router.navigate('/portal');
  await expect.poll(() => router.state.location.pathname).toBe('/portal/contents');
  // The second visit starts where the first redirect ended, so the redirect has to work again and
  // not just once.
  await router.navigate('/portal');
  await expect.poll(() => router.state.location.pathname).toBe('/portal/contents');
});
