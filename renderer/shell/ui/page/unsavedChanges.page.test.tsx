/*
 * Checks that unsaved work holds up leaving, both by navigation and by logout. The navigation
 * tests draw the guard beside a component that reports unsaved changes, on a router that keeps its
 * address in the hash, then answer the dialog as a user would. The logout test needs no guard: it
 * takes the shared lock itself, as another window would.
 */
import { useState } from 'react';
import { useLocation } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { holdShare, isHeld } from '../../core/windowLocks';
import { confirmLogout, useUnsavedChanges } from '../hooks/useUnsavedChanges';
import { showRoutes } from '../testUi';
import { UnsavedChangesGuard } from './UnsavedChangesGuard';

function Editor() {
  const { pathname } = useLocation();
  // Only this address counts as changed, so once the user has left, the next round starts with
  // nothing unsaved.
  useUnsavedChanges(pathname === '/editor');
  return <h1>{pathname}</h1>;
}

test('an address that a notice sets is held like a link, and so is the way back to one', async () => {
  // The router warns when it is to hold a step back to an entry without its number. No warning by
  // the end means that addresses set through the hash were numbered.
  const warning = vi.spyOn(console, 'warn');
  const element = (
    <>
      <UnsavedChangesGuard />
      <Editor />
    </>
  );
  const router = showRoutes([{ path: '*', element }], { byHash: true });
  const heading = page.getByRole('heading');
  const isAnswered = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The first way sets the address past the router; the second goes back to an entry that was
  // itself set that way.
  const waysOut = [
    { go: () => (location.hash = '#/notice'), to: '/notice' },
    { go: () => history.back(), to: '/before' },
  ];
  for (const { go, to } of waysOut) {
    location.hash = '#/before';
    await expect.element(heading).toHaveTextContent('/before');
    await router.navigate('/editor');
    await expect.element(heading).toHaveTextContent('/editor');
    // Each way is taken twice from the same editor: staying has to restore the address, and only
    // then is leaving tried.
    go();
    await page.getByRole('button', { name: '继续编辑' }).click();
    await isAnswered();
    expect(location.hash).toBe('#/editor');
    go();
    await page.getByRole('button', { name: '放弃并退出' }).click();
    await expect.element(heading).toHaveTextContent(to);
    expect(location.hash).toBe(`#${to}`);
    await isAnswered();
  }
  expect(warning).not.toHaveBeenCalled();
});

test('the question goes when the editor is saved meanwhile, and holds nothing up', async () => {
  let save = () => {};
  function Saved() {
    const [isChanged, setChanged] = useState(false);
    // Set anew on each render, so that the test can save from outside the component.
    save = () => setChanged(false);
    useUnsavedChanges(isChanged);
    return (
      <button type="button" onClick={() => setChanged(true)}>
        {useLocation().pathname}
      </button>
    );
  }
  const element = (
    <>
      <UnsavedChangesGuard />
      <Saved />
    </>
  );
  const router = showRoutes([{ path: '*', element }], { at: '/editor', byHash: true });
  await page.getByRole('button', { name: '/editor' }).click();
  void router.navigate('/list');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  save();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The question is gone and nothing is unsaved, so this second attempt has to pass without a
  // dialog.
  await router.navigate('/list');
  await expect.element(page.getByRole('button')).toHaveTextContent('/list');
});

test('a logout asks when another window has something unsaved, and no more when it is saved', async () => {
  showRoutes([{ path: '*', element: <h1>Client</h1> }]);
  await expect.element(page.getByRole('heading')).toBeVisible();
  const save = holdShare('unsavedChanges');
  // The lock is granted asynchronously, so the test waits until it shows as held before it asks.
  await expect.poll(() => isHeld('unsavedChanges')).toBe(true);
  // Not awaited yet: the answer comes only after the click below, and waiting here would never
  // end.
  const answer = confirmLogout();
  await page.getByRole('button', { name: '继续编辑' }).click();
  expect(await answer).toBe(false);
  save();
  await expect.poll(() => isHeld('unsavedChanges')).toBe(false);
  expect(await confirmLogout()).toBe(true);
});
