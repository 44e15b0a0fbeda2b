/*
 * Kills the browser and then the client, and checks that the first is replaced and the second
 * takes its browser along.
 */
import { expect } from 'vitest';
import { walk } from './kit/walk';

walk('a killed browser comes back with the window, and a killed client leaves none behind', async ({ client }) => {
  await client.start();
  await client.window('login', '/login');
  const [browser] = client.browserProcesses();
  if (browser) process.kill(browser, 'SIGKILL');
  // Without this wait, the window of the killed browser might still be found.
  await expect.poll(() => client.log).toContain('started again');
  await client.window('login', '/login');
  await client.kill();
  await expect.poll(() => client.browserProcesses()).toEqual([]);
});
