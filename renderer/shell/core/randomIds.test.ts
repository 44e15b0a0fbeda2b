/*
 * Checks that importing `randomIds` gives `crypto` a working `randomUUID` where only
 * `getRandomValues` exists.
 */
import { expect, test, vi } from 'vitest';

test('a page without encryption makes ids, too', async () => {
  const { getRandomValues } = crypto;
  vi.stubGlobal('crypto', { getRandomValues: getRandomValues.bind(crypto) });
  // Imported after the stub, so that the module meets the reduced `crypto`.
  await import('./randomIds');
  const ids = Array.from({ length: 100 }, () => crypto.randomUUID());
  expect(new Set(ids).size).toBe(100);
  for (const id of ids) expect(id).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
});
