import { useLocation } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useUnsavedChanges } from '../hooks/useUnsavedChanges';
import { showRoutes } from '../testUi';
import { UnsavedChangesGuard } from './UnsavedChangesGuard';

function Editor() {
  const { pathname } = useLocation();
  useUnsavedChanges(pathname === '/editor');
  return <h1>{pathname}</h1>;
}

test('an address that a notice sets is held like a link, and so is the way back to one', async () => {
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
  const waysOut = [
    { go: () => (location.hash = '#/notice'), to: '/notice' },
    { go: () => history.back(), to: '/before' },
  ];
  for (const { go, to } of waysOut) {
    location.hash = '#/before';
    await expect.element(heading).toHaveTextContent('/before');
    await router.navigate('/editor');
    await expect.element(heading).toHaveTextContent('/editor');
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
