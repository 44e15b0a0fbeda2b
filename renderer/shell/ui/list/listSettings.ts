/** What a list page remembers on this device: its columns, their widths, and the density of all lists. */
import { storage } from '../../core/storage';
import { type Density, normalizeDensity } from '../../core/theme';

const DENSITY_KEY = 'modern_list_density';

function getStoredJSON(key: string | undefined): unknown {
  if (!key) return undefined;
  try {
    return storage.getJSON(key);
  } catch (error) {
    console.warn('Failed to read column settings', error);
    return undefined;
  }
}

/** The stored column keys; undefined when nothing usable is stored. */
export function getStoredVisibleKeys(storageKey: string | undefined): string[] | undefined {
  const stored = getStoredJSON(storageKey);
  return Array.isArray(stored) ? stored.map(String) : undefined;
}

/** The column widths that the user has dragged. */
export function getStoredWidths(key: string | undefined): Record<string, number> {
  const stored = getStoredJSON(key);
  const widths = Object.entries(stored && typeof stored === 'object' ? stored : {});
  return Object.fromEntries(widths.filter(([, width]) => typeof width === 'number' && width > 0));
}

export function safeSetJSON(key: string | undefined, value: unknown): void {
  if (!key) return;
  try {
    storage.setJSON(key, value);
  } catch (error) {
    console.warn('Failed to persist column settings', error);
  }
}

export function getStoredListDensity(): Density {
  const stored = storage.get(DENSITY_KEY);
  const density = normalizeDensity(stored);
  if (stored && stored !== density) storage.set(DENSITY_KEY, density);
  return density;
}

export const storeListDensity = (density: Density): void => storage.set(DENSITY_KEY, density);
