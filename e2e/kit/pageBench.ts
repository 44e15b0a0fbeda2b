/** Figures of a page in the running client. */
import type { Page } from 'playwright-core';

/** Megabytes that the page's scripts hold after a clean-up. */
export async function heapSize(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  for (let turn = 0; turn < 3; turn++) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize / 1e6;
}

/** The longest that the page was busy at a stretch while something was done. */
export async function longestTask(page: Page, act: () => Promise<unknown>): Promise<string> {
  await page.evaluate(() => {
    const tasks: number[] = [];
    new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration))).observe({
      entryTypes: ['longtask'],
    });
    Object.assign(window, { tasks });
  });
  await act();
  await page.waitForTimeout(300);
  const longest = await page.evaluate(() => Math.max(0, ...(window as unknown as { tasks: number[] }).tasks));
  return longest === 0 ? 'below 50 ms' : `${Math.round(longest)} ms`;
}

interface Drawn {
  /** From the act until the bars of the dashboard that it opens are drawn. */
  all: number;
  /** In which the server had a question. */
  waited: number;
}

/** Opens an address and waits for the chart named `chart`. */
export const timeToDraw = (page: Page, address: string, chart: string): Promise<Drawn> =>
  page.evaluate(
    async ({ hash, name }) => {
      const frame = () => new Promise(requestAnimationFrame);
      performance.clearResourceTimings();
      const before = window.reportInstance;
      const start = performance.now();
      location.hash = hash;
      const isDrawn = () => {
        const running = window.reportInstance as { charts?: Record<string, { chart?: { getWidth?(): number } }> };
        return running !== before && running?.charts?.[name]?.chart?.getWidth?.();
      };
      while (!isDrawn()) await frame();
      await frame();
      const end = performance.now();
      const asked = performance
        .getEntriesByType('resource')
        .filter(({ name: url }) => url.includes('/api/'))
        .map(({ startTime, duration }) => [startTime, startTime + duration] as const)
        .sort(([one], [other]) => one - other);
      let waited = 0;
      let until = start;
      for (const [from, to] of asked) {
        waited += Math.max(0, Math.min(to, end) - Math.max(from, until));
        until = Math.max(until, to);
      }
      return { all: end - start, waited };
    },
    { hash: address, name: chart },
  );

export const readableDraw = ({ all, waited }: Drawn): string =>
  `${Math.round(all - waited)} ms, and ${Math.round(waited)} ms of the server`;
