/**
 * What somebody has typed or designed when his login or the client ends waits for his next login, and for nobody else. It is
 * also stored each minute, since a killed client or a lost machine tells nobody. So does what he couldn't read any more, such
 * as which rows of an import have arrived.
 *
 *   useEffect(() => leaveOnExpiry(place, (isEnd) => (isChanged() ? values() : undefined)), [place]);
 *   const [begun] = useState(() => readLeftWork(place));
 *   useEffect(() => dropLeftWork(place), [place]);
 *
 * All windows close then. The one that hears of the end first tells the others, and lets them leave their work too.
 */
import { LEAVE_WORK } from '../../../bridge/leaveWork';
import { keepOwnConversations, ownerNow } from './owner';
import { onExpiry, onLogin, onLogout } from './session';
import { storage } from './storage';
import { heldNames, holdShare, untilFree } from './windowLocks';

interface LeftWork {
  owner: string;
  work: unknown;
  /** Its window goes on with it, as long as that is open. */
  isKept?: true;
}

/** Gives what would be lost, or nothing. Only at the end it may finish what is being typed: before, somebody goes on. */
type Read = (isEnd: boolean) => unknown;

/** An entry for each place and window: several write at once, and the same record may be open in two of them. */
const KEY = 'leftWork ';
const WINDOW = ` #${crypto.randomUUID().slice(0, 8)}`;
const placeOf = (key: string) => key.slice(KEY.length, -WINDOW.length);
const open = new Map<string, Read>();

const isOwn = (key: string): boolean => {
  const owner = storage.getJSON<LeftWork>(key)?.owner;
  return owner !== undefined && owner === ownerNow();
};

/** Whether nobody is at work on it in another window, or here. */
const isLeft = (key: string): boolean =>
  isOwn(key) && !(storage.getJSON<LeftWork>(key)?.isKept && openWindows.has(key.slice(-WINDOW.length)));

/** Returns the function that ends it: then the work is saved or given up. */
export function leaveOnExpiry(place: string, read: Read): () => void {
  open.set(place, read);
  release ??= holdShare(LOCK);
  timer ??= setInterval(keep, KEEP_MS);
  return () => {
    if (open.get(place) !== read) return;
    open.delete(place);
    const key = KEY + place + WINDOW;
    if (storage.getJSON<LeftWork>(key)?.isKept) storage.remove(key);
    if (open.size === 0) letGo();
  };
}

/** Where the user has left something below this beginning of a place. */
export const leftPlaces = (beginning: string): string[] => [
  ...new Set(
    storage
      .keysFrom(KEY + beginning)
      .filter(isLeft)
      .map(placeOf),
  ),
];

/** What the next one who opens this place finds there; that of a second window comes after it. */
const nextAt = (place: string): string | undefined =>
  storage
    .keysFrom(`${KEY}${place} #`)
    .filter((key) => placeOf(key) === place && isLeft(key))
    .sort()[0];

/** It stays there until it is dropped: a page that waits for its texts may be made twice. */
export function readLeftWork(place: string): unknown {
  const key = nextAt(place);
  return key && storage.getJSON<LeftWork>(key)?.work;
}

export function dropLeftWork(place: string): void {
  const key = nextAt(place);
  if (!key) return;
  storage.remove(key);
  keepSoon(); // by now it is the work of this window
}

/** The browser has no room for more. It takes seconds to read so much, which its author would feel each minute. */
const MOST_LETTERS = 5 * 1024 * 1024;
const AGAIN_MS = 30 * 60_000;
/** When such work is looked at again: it may have become less. */
const tooLarge = new WeakMap<Read, number>();

/** What each editor would lose, by the key under which that is stored. One that fails takes nothing from the others. */
const unsaved = (isEnd: boolean): [key: string, work: unknown, read: Read][] =>
  [...open].flatMap(([place, read]) => {
    if (!isEnd && Date.now() < (tooLarge.get(read) ?? 0)) return [];
    try {
      return [[KEY + place + WINDOW, read(isEnd), read]];
    } catch (error) {
      console.error(`[leftWork] ${place}:`, error);
      return [];
    }
  });

const KEEP_MS = 60_000;
const SOON_MS = 1000;
let timer: ReturnType<typeof setInterval> | undefined;
let soon: ReturnType<typeof setTimeout> | undefined;

/** Stores what is unsaved here as it stands now, and drops what has been saved. */
function keep(): void {
  const owner = ownerNow();
  if (!owner || hasExpired) return;
  for (const [key, work, read] of unsaved(false)) {
    const text = work === undefined ? '' : JSON.stringify({ owner, work, isKept: true } satisfies LeftWork);
    const isTooLarge = text.length > MOST_LETTERS;
    if (isTooLarge) tooLarge.set(read, Date.now() + AGAIN_MS);
    if (text === '' || isTooLarge) storage.remove(key);
    else if (text !== storage.get(key)) storage.set(key, text);
  }
  void findOpenWindows();
}

/** Called after a save, once its editor knows of it: what is stored of its work would bring an older state back. */
export function keepSoon(): void {
  clearTimeout(soon);
  soon = setTimeout(keep, SOON_MS);
}

function leave(owner: string): void {
  for (const [key, work] of unsaved(true)) {
    if (work !== undefined) storage.setJSON(key, { owner, work } satisfies LeftWork);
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
  clearInterval(timer);
  timer = undefined;
}

/** As the ends of their keys. The browser tells of a window that was killed, too. */
let openWindows: ReadonlySet<string> = new Set([WINDOW]);
if (globalThis.window) holdShare(LOCK + WINDOW);

/** Awaited before a page starts, which may find work in its first moment. */
export async function findOpenWindows(): Promise<void> {
  const names = await heldNames();
  openWindows = new Set([WINDOW, ...names.map((name) => name.slice(LOCK.length))]);
}
globalThis.window?.addEventListener('focus', () => void findOpenWindows());
globalThis.window?.addEventListener('storage', ({ key }) => {
  if (key?.startsWith(KEY)) openWindows = new Set([...openWindows, key.slice(-WINDOW.length)]);
});
// Browsers end hidden pages when they need the room.
globalThis.document?.addEventListener('visibilitychange', () => document.hidden && keep());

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
  keepOwnConversations();
}
