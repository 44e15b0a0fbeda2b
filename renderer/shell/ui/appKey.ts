/** The application for which a page was opened, as its address names it. */
import { addressQuery } from '../core/addressQuery';
import { addSlice, useAppStore } from '../core/store';

declare module '../core/store' {
  interface AppState {
    appKey: { key?: string };
  }
}

/** The name of the query parameter. */
export const APPKEY = 'appkey';

const appKey = addSlice('appKey', {});

export const setAppKey = (key: string) => appKey.set({ key });

/** The key that an address brought last. @public */
export const useAppKey = () => useAppStore((state) => state.appKey.key);

/** The key in the present address, which is also remembered; undefined when there is none. */
export function getAppKey(): string | undefined {
  try {
    const query = addressQuery();
    const last = (name: string) => query.getAll(name).at(-1);
    const inParams = (JSON.parse(last('params') || '{}') as Record<string, unknown> | null)?.[APPKEY];
    const key = inParams || last(APPKEY);
    if (!key) return undefined;
    setAppKey(String(key));
    return String(key);
  } catch {
    return undefined;
  }
}

/** For list requests: `getList({ ...getAppKeyObj(), p: 1 })`. */
export function getAppKeyObj(): { [APPKEY]?: string } {
  const key = getAppKey();
  return key ? { [APPKEY]: key } : {};
}

/** For addresses: "?appkey=…", or the empty text. */
export function getAppKeyString(): string {
  const key = getAppKey();
  return key ? `?${new URLSearchParams({ [APPKEY]: key })}` : '';
}
