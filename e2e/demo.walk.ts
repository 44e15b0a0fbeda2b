/*
 * Logs in to the English sample server with an English browser and opens a report, to see that
 * translation has changed no figure and left no Chinese text on the page.
 */
import { expect } from 'vitest';
import { buildWhatChanged } from '../scripts/lib/build.mjs';
import { startSampleServer } from '../scripts/lib/client.mjs';
import { walk } from './kit/walk';

walk('the demo in English has an English company with the same figures', async ({ openBrowser }) => {
  // Comes first, because the server started below runs this build.
  await buildWhatChanged(['sample-server-en']);
  const page = await openBrowser({ locale: 'en-US' });
  await page.goto(await startSampleServer({ part: 'sample-server-en' }));
  await page.getByPlaceholder('User name').fill('demo');
  await page.getByPlaceholder('Password').fill('movara2026');
  await page.getByRole('button', { name: 'Log in' }).click();
  await page.getByText('Lin Qing').waitFor();
  await page.evaluate(() => {
    location.hash = '#/report-preview?id=9001';
  });
  await page.getByText('5,527,454').waitFor(); // all amounts of a column whose formula, filter and name are translated
  // The range covers the common Chinese characters, so a single one left is enough to fail.
  expect(await page.locator('body').innerText()).not.toMatch(/[\u3400-\u9fff]/);
});
