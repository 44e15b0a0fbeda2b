/** Safari has no idle callbacks, and with it no browser of an iPhone: there the work waits for a moment instead. */
const SOON_MS = 50;
const SLICE_MS = 10;

if (typeof requestIdleCallback !== 'function') {
  globalThis.requestIdleCallback = (callback) =>
    setTimeout(() => {
      const end = performance.now() + SLICE_MS;
      callback({ didTimeout: false, timeRemaining: () => Math.max(0, end - performance.now()) });
    }, SOON_MS) as unknown as number;
  globalThis.cancelIdleCallback = clearTimeout;
}
