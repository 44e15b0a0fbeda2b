import { useState } from 'react';
import { storage } from '../../core/storage';

export const ASSET_VIEW_MODES = ['grid', 'table'] as const;
export type AssetViewMode = (typeof ASSET_VIEW_MODES)[number];

export function normalizeAssetViewMode(value: unknown, fallback: AssetViewMode = 'grid'): AssetViewMode {
  return ASSET_VIEW_MODES.find((mode) => mode === value) ?? fallback;
}

/** Whether a page shows its assets as cards or as a table; kept on this device. */
export function usePersistentAssetView(storageKey: string, defaultMode: AssetViewMode = 'grid') {
  const [viewMode, setMode] = useState(() => {
    try {
      return normalizeAssetViewMode(storage.get(storageKey), normalizeAssetViewMode(defaultMode));
    } catch {
      return normalizeAssetViewMode(defaultMode);
    }
  });
  function setViewMode(next: string): void {
    const mode = normalizeAssetViewMode(next, defaultMode);
    setMode(mode);
    try {
      storage.set(storageKey, mode);
    } catch {
      // the choice holds while the page is open
    }
  }
  return [viewMode, setViewMode] as const;
}
