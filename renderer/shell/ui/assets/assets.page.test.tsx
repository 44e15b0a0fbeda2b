/*
 * Checks in a real browser how a list page scrolls in a high and in a low window. In both, the
 * last card must be reachable; the title stays in view in the high one and scrolls away in the low
 * one.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ModernListLayout } from '../list/ModernListLayout';
import { show } from '../testUi';
import { AssetGrid } from './AssetGrid';

test.each([
  [700, true],
  [350, false],
])('in a window of %s pixels the last card can be reached, and the title stays: %s', async (height, staysInView) => {
  await page.viewport(700, height);
  show(
    <div style={{ height: '100vh' }}>
      <ModernListLayout title="数字员工">
        <AssetGrid>
          {Array.from({ length: 20 }, (_, place) => (
            <li key={place} style={{ height: 150 }}>
              {`员工${place}`}
            </li>
          ))}
        </AssetGrid>
        <footer>共 20 条</footer>
      </ModernListLayout>
    </div>,
  );
  const last = page.getByText('员工19');
  await expect.element(last).toBeInTheDocument();
  // This scrolls whichever ancestors can scroll, so the title's position afterwards tells whether
  // the part that holds it moved too.
  last.element().scrollIntoView({ block: 'end' });
  await expect.element(last).toBeInViewport({ ratio: 0.95 });
  const title = page.getByRole('heading', { name: '数字员工' });
  if (staysInView) await expect.element(title).toBeInViewport();
  else await expect.element(title).not.toBeInViewport();
});
