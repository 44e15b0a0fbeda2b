/** Whether the main window shows its sidebar. */
import { desktopBridge } from './bridge';
import { storage } from './storage';
import { addSlice, useAppStore } from './store';

export interface ClientLayout {
  isSidebarVisible: boolean;
}

declare module './store' {
  interface AppState {
    clientLayout: ClientLayout;
  }
}

const STORAGE_KEY = 'client_sidebar';
const SHOWN = 'shown';
const PHONE_WIDTH = 600;

/** On a phone a page needs all the room: what stands beside it elsewhere is closed at first. */
export const hasRoomBeside = (): boolean => !!desktopBridge() || window.innerWidth >= PHONE_WIDTH;

const layout = addSlice('clientLayout', { isSidebarVisible: true });

export const useClientLayout = (): ClientLayout => useAppStore((state) => state.clientLayout);

export const toggleSidebar = (): void => showSidebar(!layout.get().isSidebarVisible);

/** The page that was chosen there needs the room. */
export function closeSidebarOnPhone(): void {
  if (!hasRoomBeside()) showSidebar(false);
}

function showSidebar(isSidebarVisible: boolean): void {
  layout.set({ isSidebarVisible });
  storage.set(STORAGE_KEY, isSidebarVisible ? SHOWN : 'hidden');
}

/** At the start of a page: as the user left it. */
export function restoreClientLayout(): void {
  layout.set({ isSidebarVisible: (storage.get(STORAGE_KEY) ?? (hasRoomBeside() ? SHOWN : 'hidden')) === SHOWN });
}
