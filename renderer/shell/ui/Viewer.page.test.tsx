/*
 * Checks in a browser that a viewer whose code fails to load offers a retry button, and that
 * pressing it loads the code again.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { show } from './testUi';
import { Viewer } from './Viewer';
import { registerViewer, type ViewerProps } from './viewers';

test('a viewer whose code could not be loaded comes at the next try', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const load = vi.fn(async () => ({ default: ({ id }: ViewerProps) => <p>报表{id}</p> }));
  // Used up by the first call; later calls reach the implementation above.
  load.mockRejectedValueOnce(new Error('offline'));
  registerViewer('html', load);
  show(<Viewer kind="html" id={7} />);
  await page.getByRole('button', { name: /重\s*试/ }).click();
  await expect.element(page.getByText('报表7')).toBeVisible();
});
