import { isRecord } from '../../../kernel/records';
import { storage } from '../../../shell/core/storage';

export interface ExpireSettings {
  /** How many days before its end an authorisation is marked. */
  days: number;
}

const KEY = 'expire';
const DEFAULT: ExpireSettings = { days: 7 };

/** This device's settings. What can't be read, or says nothing, gives way to the usual ones. */
export function getExpireSettings(): ExpireSettings {
  try {
    const stored: unknown = JSON.parse(storage.get(KEY) || 'null');
    if (isRecord(stored)) return stored as unknown as ExpireSettings;
  } catch {
    // a broken record is replaced below
  }
  storage.setJSON(KEY, DEFAULT);
  return DEFAULT;
}

const DAY_MS = 86_400_000;

export function endsSoon(end: string | undefined, { days }: ExpireSettings, now = Date.now()): boolean {
  const left = Date.parse(end ?? '') - now;
  return left < (Number(days) || DEFAULT.days) * DAY_MS;
}
