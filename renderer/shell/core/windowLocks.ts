/**
 * What one window has and others ask for. Each window holds a share of a lock for as long as it is so; the browser takes it
 * from one that closes or crashes. Pages on a phone may come over an unsafe connection, which knows no locks: they have one
 * window.
 */
const locks = globalThis.navigator?.locks as LockManager | undefined;

/** Returns the function that ends it. */
export function holdShare(name: string): () => void {
  let release = () => {};
  const end = new Promise<void>((resolve) => {
    release = resolve;
  });
  locks?.request(name, { mode: 'shared' }, () => end).catch(() => {});
  return release;
}

/** Settles when no window holds a share any more, or after that time. */
export const untilFree = async (name: string, longest: number): Promise<void> =>
  locks?.request(name, { signal: AbortSignal.timeout(longest) }, () => {}).catch(() => {});

/** Those of which any window holds a share. */
export async function heldNames(): Promise<string[]> {
  const { held = [] } = (await locks?.query()) ?? {};
  return held.flatMap(({ name }) => name ?? []);
}

/** Whether any window holds a share. */
export const isHeld = async (name: string): Promise<boolean> => (await heldNames()).includes(name);
