/** The portal's open tabs. They outlive the page: whoever comes back finds them. */
import { addSlice, useAppStore } from '../../shell/core/store';
import { NO_TABS, type PortalTabs } from './tabs';

interface KeptTabs extends PortalTabs {
  /** The one that was shown last. */
  activeId?: string;
}

declare module '../../shell/core/store' {
  interface AppState {
    portalTabs: KeptTabs;
  }
}

const NOTHING: KeptTabs = { ...NO_TABS, activeId: undefined };

export const portalTabs = addSlice('portalTabs', NOTHING);

export const usePortalTabs = () => useAppStore((state) => state.portalTabs);

/** Another organisation, or another user, has other entries. */
export const resetDataPortalTabStateCache = (): void => portalTabs.reset();
