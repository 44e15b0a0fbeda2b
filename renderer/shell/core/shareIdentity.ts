/** The share under which the present page is seen, for the `share_uid` of its data requests. */
import { addressQuery } from './addressQuery';
import { storage } from './storage';

export interface ShareIdentity {
  uid?: string;
  sid?: string;
}

/** Named records that stand in for browser cookies. */
export const CookieManager = {
  getCookie(name: string): unknown {
    const text = storage.get(`cookie_${name}`);
    if (!text) return null;
    try {
      return JSON.parse(text);
    } catch {
      return text;
    }
  },
  setCookie(name: string, value: unknown): void {
    storage.setJSON(`cookie_${name}`, value);
  },
};

/** The empty text outside shared views. */
export function getShareUID(): string {
  const query = addressQuery();
  const code = query.get('__code');
  const record = code ? (CookieManager.getCookie(code) as ShareIdentity | null) : null;
  if (record) return record.uid || record.sid || '';
  return ['share_uid', 'uid', 'sid'].map((name) => query.get(name)).find(Boolean) ?? '';
}
