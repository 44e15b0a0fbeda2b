/**
 * The pages' way to local and session storage.
 *
 *   storage.get('token')                      storage.setJSON('my_page_columns', ['name', 'owner'])
 *
 * The keys of the login identity follow the user's choice to stay logged in; every other key lives in local storage.
 * Tokens and some settings are also told to the host.
 */
import { desktopBridge } from './bridge';

/** What belongs to one login and goes with it. */
export const LOGIN_KEYS = ['token', 'user', 'userProfile', 'permissions', 'orgId', 'messageDrafts'];

const SESSION_AWARE = new Set([...LOGIN_KEYS, 'stafftoken']);

const SETTINGS_MIRROR: Record<string, { setting: string; convert: (text: string) => unknown }> = {
  theme_dark: { setting: 'theme_dark', convert: (text) => text === 'true' },
};

let persistent = false;

/** The login's values for which the browser had no room left; they last as long as the page. */
const unsaved = new Map<string, string>();

/** True: the login identity outlasts the window. Set it before the identity is stored. */
export function setAuthPersistence(persist: boolean): void {
  persistent = persist;
}

/**
 * Takes over the identity that the host keeps, without telling the host. What was stored for another token is dropped.
 */
export function adoptToken(token: string | undefined, persist: boolean): void {
  persistent = persist;
  if (!token || get('token') !== token) {
    for (const key of LOGIN_KEYS) drop(key);
  }
  if (token) write('token', token);
}

function get(key: string): string | null {
  if (!SESSION_AWARE.has(key)) return localStorage.getItem(key);
  return unsaved.get(key) ?? sessionStorage.getItem(key) ?? localStorage.getItem(key);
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
  if (!SESSION_AWARE.has(key)) return void localStorage.setItem(key, value);
  drop(key);
  try {
    (persistent ? localStorage : sessionStorage).setItem(key, value);
  } catch {
    unsaved.set(key, value);
  }
}

function drop(key: string): void {
  localStorage.removeItem(key);
  if (!SESSION_AWARE.has(key)) return;
  sessionStorage.removeItem(key);
  unsaved.delete(key);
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

// The window's own storage is what the pages go by; the host hears of it in the same order.
function unobserved(answer: Promise<unknown> | undefined): void {
  answer?.catch(() => {});
}

export const storage = { get, set, remove, getJSON, setJSON };
