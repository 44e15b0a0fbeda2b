/*
 * Clicks through the navigation of the settings page in a browser and waits after each click until
 * that same item is marked as the current one.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { fakeHost, show } from '../../ui/testUi';
import ClientSettings from '.';

test('each section can be brought to the top, the short ones at the end too', async () => {
  fakeHost({ 'settings:getLocalSpaces': () => [{ id: 's', name: '工作', path: '/w' }] });
  show(<ClientSettings />);
  for (const name of ['外观', '语言', '本地空间', '皮肤']) {
    const item = page.getByRole('navigation').getByRole('button', { name });
    await item.click();
    await expect.element(item).toHaveAttribute('aria-current', 'true');
  }
});
