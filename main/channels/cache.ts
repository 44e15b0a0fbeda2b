import type { CacheManager } from '../host/CacheManager';
import type { Handle } from './RequestTable';

export function registerCacheIpc(handle: Handle, cache: CacheManager): void {
  handle('cache:get', (_sender, key) => cache.get(key));
  handle('cache:set', (_sender, key, value) => cache.set(key, value));
  handle('cache:remove', (_sender, key) => cache.remove(key));
  handle('cache:clear', () => cache.clear());
  handle('cache:getStats', () => cache.getStats());
}
