import { vi } from 'vitest';
import { comeToRest } from './comeToRest';

// Waits of tests end as soon as they may. On a busy machine even a minute is not long enough to call them failed.
const PATIENCE_MS = 120_000;
const { waitFor, waitUntil } = vi;
const patient = (options: Parameters<typeof waitFor>[1]) =>
  typeof options === 'number' ? options : { timeout: PATIENCE_MS, ...options };
vi.waitFor = (callback, options) => waitFor(callback, patient(options));
vi.waitUntil = (callback, options) => waitUntil(callback, patient(options));

// Test files of one run share a browser: what one stored must not be another's language or login.
if (typeof localStorage !== 'undefined') {
  localStorage.clear();
  sessionStorage.clear();

  const { page } = await import('vitest/browser');
  const locator = Object.getPrototypeOf(page.getByRole('main'));
  for (const name of ['click', 'dblClick', 'tripleClick']) {
    const act = locator[name];
    locator[name] = async function (...options: unknown[]) {
      await comeToRest();
      return act.apply(this, options);
    };
  }
}
