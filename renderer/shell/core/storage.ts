/**
 * The pages' way to local and session storage.
 *
 *   storage.get('token')                      storage.setJSON('my_page_columns', ['name', 'owner'])
 *
 * The keys of the login identity follow the user's choice to stay logged in; every other key lives in local storage.
 * Tokens and some settings are also told to the host.
 */
import { hashOf } from '../../kernel/hash';
import { desktopBridge } from './bridge';

/** What belongs to one login and goes with it. */
export const LOGIN_KEYS = [
  'token',
  'tokenMark',
  'user',
  'userProfile',
  'permissions',
  'orgId',
  'messageDrafts',
  'lastReport',
];

const SESSION_AWARE = new Set([...LOGIN_KEYS, 'stafftoken']);

const SETTINGS_MIRROR: Record<string, { setting: string; convert: (text: string) => unknown }> = {
  theme_dark: { setting: 'theme_dark', convert: (text) => text === 'true' },
};

let persistent = false;

/** Values that last only as long as this page: tokens that the host keeps, and those for which the browser had no room. */
const unsaved = new Map<string, string>();

/** The host keeps them encrypted and hands them to each page, so that the browser's profile never has them. */
const SECRETS = new Set(['token', 'stafftoken']);

/** True: the login identity outlasts the window. Set it before the identity is stored. */
export function setAuthPersistence(persist: boolean): void {
  persistent = persist;
}

/**
 * Takes over the identity that the host keeps, without telling the host. What was stored for another token is dropped.
 */
export function adoptToken(token: string | undefined, persist: boolean): void {
  persistent = persist;
  const isKnown = token && (get('token') === token || get('tokenMark') === hashOf(token));
  if (!isKnown) for (const key of LOGIN_KEYS) drop(key);
  if (token) write('token', token);
}

function get(key: string): string | null {
  const passing = SESSION_AWARE.has(key) ? sessionStorage.getItem(key) : null;
  return unsaved.get(key) ?? passing ?? localStorage.getItem(key);
}

function set(key: string, value: string): void {
  write(key, value);
  const { auth, settings } = desktopBridge() ?? {};
  if (key === 'stafftoken') unobserved(auth?.setStaffToken(value));
  if (key === 'token') unobserved(auth?.setToken(value, persistent));
  const mirror = SETTINGS_MIRROR[key];
  if (mirror) unobserved(settings?.set(mirror.setting, mirror.convert(value)));
}

function remove(key: string): void {
  drop(key);
  const auth = desktopBridge()?.auth;
  if (key === 'stafftoken') unobserved(auth?.removeStaffToken());
  if (key === 'token') unobserved(auth?.removeToken());
}

function write(key: string, value: string): void {
  if (SECRETS.has(key) && desktopBridge()) {
    drop(key);
    unsaved.set(key, value);
    if (key === 'token') write('tokenMark', hashOf(value));
    return;
  }
  const passing = SESSION_AWARE.has(key) && !persistent;
  unsaved.delete(key);
  try {
    (passing ? sessionStorage : localStorage).setItem(key, value);
    if (passing) localStorage.removeItem(key);
    else sessionStorage.removeItem(key);
  } catch (error) {
    console.warn(`[storage] "${key}" lasts only as long as this page:`, error);
    drop(key); // an older value must not come back later
    unsaved.set(key, value);
  }
}

function drop(key: string): void {
  unsaved.delete(key);
  localStorage.removeItem(key);
  if (SESSION_AWARE.has(key)) sessionStorage.removeItem(key);
}

/** Undefined for a text that is no JSON, null for a missing one. */
function getJSON<Value = unknown>(key: string): Value | null | undefined {
  const text = get(key);
  if (!text) return null;
  try {
    return JSON.parse(text) as Value;
  } catch {
    return undefined;
  }
}

function setJSON(key: string, value: unknown): void {
  set(key, JSON.stringify(value));
}

/** Lasting entries whose names begin so. */
const keysFrom = (beginning: string): string[] => Object.keys(localStorage).filter((key) => key.startsWith(beginning));

// The window's own storage is what the pages go by; the host hears of it in the same order.
function unobserved(answer: Promise<unknown> | undefined): void {
  answer?.catch(() => {});
}

export const storage = { get, set, remove, getJSON, setJSON, keysFrom };
