/**
 * What somebody has typed or designed when his login or the client ends waits for his next login, and for nobody else.
 *
 *   useEffect(() => leaveOnExpiry(place, () => (isChanged() ? values() : undefined)), [place]);
 *   const [begun] = useState(() => readLeftWork(place));
 *   useEffect(() => dropLeftWork(place), [place]);
 *
 * All windows close then. The one that hears of the end first tells the others, and lets them leave their work too.
 */
import { LEAVE_WORK } from '../../../bridge/leaveWork';
import { getPageServer } from './serverAddress';
import { onExpiry, onLogin, onLogout } from './session';
import { storage } from './storage';
import { holdShare, untilFree } from './windowLocks';

interface LeftWork {
  owner: string;
  work: unknown;
}

/** An entry for each place and window: several write at once, and the same record may be open in two of them. */
const KEY = 'leftWork ';
const WINDOW = ` #${crypto.randomUUID().slice(0, 8)}`;
const placeOf = (key: string) => key.slice(KEY.length, -WINDOW.length);
const open = new Map<string, () => unknown>();

function ownerNow(): string | undefined {
  const user = storage.getJSON<{ id?: unknown; username?: unknown }>('user');
  const id = user?.id ?? user?.username;
  return id === undefined ? undefined : [getPageServer()?.id, id, storage.getJSON('orgId')].join(' ');
}

const isOwn = (key: string): boolean => {
  const owner = storage.getJSON<LeftWork>(key)?.owner;
  return owner !== undefined && owner === ownerNow();
};

/** `read` gives what would be lost, or nothing. Returns the function that ends it. */
export function leaveOnExpiry(place: string, read: () => unknown): () => void {
  open.set(place, read);
  release ??= holdShare(LOCK);
  return () => {
    if (open.get(place) === read) open.delete(place);
    if (open.size === 0) letGo();
  };
}

/** Where the user has left something below this beginning of a place. */
export const leftPlaces = (beginning: string): string[] => [
  ...new Set(
    storage
      .keysFrom(KEY + beginning)
      .filter(isOwn)
      .map(placeOf),
  ),
];

/** What the next one who opens this place finds there; that of a second window comes after it. */
const nextAt = (place: string): string | undefined =>
  storage
    .keysFrom(`${KEY}${place} #`)
    .filter((key) => placeOf(key) === place && isOwn(key))
    .sort()[0];

/** It stays there until it is dropped: a page that waits for its texts may be made twice. */
export function readLeftWork(place: string): unknown {
  const key = nextAt(place);
  return key && storage.getJSON<LeftWork>(key)?.work;
}

export function dropLeftWork(place: string): void {
  const key = nextAt(place);
  if (key) storage.remove(key);
}

function leave(owner: string): void {
  for (const [place, read] of open) {
    const work = read();
    if (work !== undefined) storage.setJSON(KEY + place + WINDOW, { owner, work } satisfies LeftWork);
  }
}

const forget = (isGone: (key: string) => boolean): void => {
  for (const key of storage.keysFrom(KEY).filter(isGone)) storage.remove(key);
};

// Between the windows. Each holds a share of the lock while it has work, and so tells when it has left that.

const LOCK = 'leftWork';
const SLOWEST_WINDOW_MS = 2000;
let release: (() => void) | undefined;

function letGo(): void {
  release?.();
  release = undefined;
}

const windows = globalThis.window && 'BroadcastChannel' in window ? new BroadcastChannel(LOCK) : undefined;

let hasExpired = false;
windows?.addEventListener('message', ({ data: owner }) => {
  // The identity may be gone from this window already.
  if (open.size === 0 || (ownerNow() ?? owner) !== owner) return;
  hasExpired = true;
  leave(owner);
  letGo();
});
globalThis.window?.addEventListener(LEAVE_WORK, () => {
  const owner = ownerNow();
  if (owner) leave(owner);
});
onExpiry(async () => {
  hasExpired = true;
  const owner = ownerNow();
  if (!owner) return;
  leave(owner);
  letGo();
  windows?.postMessage(owner);
  await untilFree(LOCK, SLOWEST_WINDOW_MS);
});
onLogout(() => {
  if (!hasExpired) forget(() => true);
});
onLogin(() => {
  hasExpired = false;
  // In a browser the login begins before all is known of the user.
  if (ownerNow()) keepOwnWork();
});

/** What others have left goes, as soon as it is known who has logged in, and to which organisation. */
export function keepOwnWork(): void {
  forget((key) => !isOwn(key));
}
