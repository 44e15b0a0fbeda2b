/**
 * Reads what changes while it is read. Whoever asks after a change gets an answer from after it; an older one that was
 * on its way would undo the change on the screen, and is dropped.
 */
export function freshReader<Value>(read: () => Promise<Value | undefined>, take: (value: Value) => void) {
  let changes = 0;
  let running: Promise<void> | undefined;

  async function run(): Promise<void> {
    for (let own = -1; own !== changes; ) {
      own = changes;
      const value = await read();
      if (own === changes && value !== undefined) take(value);
    }
  }
  /** By the clock: joins what is on its way. */
  function poll(): Promise<void> {
    running ??= run().finally(() => {
      running = undefined;
    });
    return running;
  }
  function readAfterChange(): Promise<void> {
    changes += 1;
    return poll();
  }
  return { poll, readAfterChange };
}
