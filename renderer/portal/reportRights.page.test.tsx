/*
 * Checks when a reader's own rights count and when those of the share do, by address and login.
 */
import { afterEach, expect, test } from 'vitest';
import { auth } from '../shell/core/auth';
import { refreshPermissionSummary } from '../shell/core/permissionSummary';
import { fakeServer, show } from '../shell/ui/testUi';
import { useViewerRights } from './reportRights';

afterEach(() => {
  location.hash = '';
  auth.set({ token: undefined });
});

// A sid alone does not make a share for someone logged in; the path "#/share" does.
test.each([
  ['#/report-preview?id=1&sid=1', 'token', { export: false, print: true }],
  ['#/report-preview?id=1&sid=1', undefined, 'as the share says'],
  ['#/share?sid=1', 'token', 'as the share says'],
])('at %s with the login %s a reader may: %j', async (address, token, expected) => {
  fakeServer({ 'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['f_report_view'] }) });
  // Must come first: while the summary is unknown the rights are null, which the "??" below would
  // turn into the same text as a share.
  await refreshPermissionSummary();
  location.hash = address;
  auth.set({ token });
  let rights: unknown;
  function Viewer() {
    rights = useViewerRights()({ type: 1 } as never) ?? 'as the share says';
    return <p>shown</p>;
  }
  show(<Viewer />);
  await expect.poll(() => rights).toEqual(expected);
});
