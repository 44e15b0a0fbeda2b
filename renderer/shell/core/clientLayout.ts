/** Whether the main window shows its sidebar. */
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

const layout = addSlice('clientLayout', { isSidebarVisible: true });

export const useClientLayout = (): ClientLayout => useAppStore((state) => state.clientLayout);

export function toggleSidebar(): void {
  const isSidebarVisible = !layout.get().isSidebarVisible;
  layout.set({ isSidebarVisible });
  storage.set(STORAGE_KEY, isSidebarVisible ? 'shown' : 'hidden');
}

/** At the start of a page: as the user left it. */
export function restoreClientLayout(): void {
  layout.set({ isSidebarVisible: storage.get(STORAGE_KEY) !== 'hidden' });
}
