/**
 * What somebody has typed when his login ends by itself waits for his next one, and for nobody else.
 *
 *   useEffect(() => leaveOnExpiry(place, () => (isChanged() ? values() : undefined)), [place]);
 *   const begun = takeLeftWork(place);
 */
import { getPageServer } from './serverAddress';
import { onExpiry, onLogin, onLogout } from './session';
import { storage } from './storage';

interface LeftWork {
  owner: string;
  /** By the place where it belongs. */
  work: Record<string, unknown>;
}

const KEY = 'leftWork';
const open = new Map<string, () => unknown>();

function ownerNow(): string | undefined {
  const user = storage.getJSON<{ id?: unknown; username?: unknown }>('user');
  const id = user?.id ?? user?.username;
  return id === undefined ? undefined : [getPageServer()?.id, id, storage.getJSON('orgId')].join(' ');
}

const ownWork = (): Record<string, unknown> => {
  const left = storage.getJSON<LeftWork>(KEY);
  return left && left.owner === ownerNow() ? left.work : {};
};

/** `read` gives what would be lost, or nothing. Returns the function that ends it. */
export function leaveOnExpiry(place: string, read: () => unknown): () => void {
  open.set(place, read);
  return () => {
    if (open.get(place) === read) open.delete(place);
  };
}

/** Where the user has left something below this beginning of a place. */
export const leftPlaces = (beginning: string): string[] =>
  Object.keys(ownWork()).filter((place) => place.startsWith(beginning));

/** Gives it once. */
export function takeLeftWork(place: string): unknown {
  const { [place]: taken, ...others } = ownWork();
  if (taken !== undefined) storage.setJSON(KEY, { owner: ownerNow(), work: others });
  return taken;
}

let hasExpired = false;
onExpiry(() => {
  hasExpired = true;
  const owner = ownerNow();
  const begun = [...open].map(([place, read]) => [place, read()]).filter(([, work]) => work !== undefined);
  // Another window may have left first.
  if (owner && begun.length > 0) storage.setJSON(KEY, { owner, work: { ...ownWork(), ...Object.fromEntries(begun) } });
});
onLogout(() => {
  if (!hasExpired) storage.remove(KEY);
});
onLogin(() => {
  hasExpired = false;
  if (storage.getJSON<LeftWork>(KEY)?.owner !== ownerNow()) storage.remove(KEY);
});
