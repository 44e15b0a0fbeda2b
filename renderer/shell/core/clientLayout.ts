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

const layout = addSlice('clientLayout', { isSidebarVisible: true });

export const useClientLayout = (): ClientLayout => useAppStore((state) => state.clientLayout);

export function toggleSidebar(): void {
  const isSidebarVisible = !layout.get().isSidebarVisible;
  layout.set({ isSidebarVisible });
  storage.set(STORAGE_KEY, isSidebarVisible ? SHOWN : 'hidden');
}

/** At the start of a page: as the user left it. On a phone the page itself needs the room at first. */
export function restoreClientLayout(): void {
  const hasRoom = !!desktopBridge() || window.innerWidth >= PHONE_WIDTH;
  layout.set({ isSidebarVisible: (storage.get(STORAGE_KEY) ?? (hasRoom ? SHOWN : 'hidden')) === SHOWN });
}
