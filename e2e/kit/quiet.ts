/** For page tests of what must not happen: they wait for the page, and then look. */
import { expect } from 'vitest';

/** Ends when the page has read and drawn all that has come. */
export const untilIdle = () => new Promise((resolve) => requestAnimationFrame(() => requestIdleCallback(resolve)));

/** Ends when a number, such as that of the calls, has stayed the same for ten frames. */
export async function untilSteady(read: () => number): Promise<void> {
  const change = async () => {
    const before = read();
    for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
    return read() - before;
  };
  await expect.poll(change).toBe(0);
}
