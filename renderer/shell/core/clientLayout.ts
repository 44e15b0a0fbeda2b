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
const HIDDEN = 'hidden';
const PHONE_WIDTH = 600;

/** On a phone a page needs all the room: what stands beside it elsewhere is closed at first. */
export const hasRoomBeside = (): boolean => !!desktopBridge() || window.innerWidth >= PHONE_WIDTH;

const layout = addSlice('clientLayout', { isSidebarVisible: true });

export const useClientLayout = (): ClientLayout => useAppStore((state) => state.clientLayout);

export function toggleSidebar(): void {
  const isSidebarVisible = !layout.get().isSidebarVisible;
  layout.set({ isSidebarVisible });
  storage.set(STORAGE_KEY, isSidebarVisible ? 'shown' : HIDDEN);
}

/** The page that was chosen there needs the room; wider windows keep what the user wants. */
export function closeSidebarOnPhone(): void {
  if (!hasRoomBeside()) layout.set({ isSidebarVisible: false });
}

/** Closes the sidebar for a page that needs its room, and returns how to open it again. What its user wants counts more. */
export function makeRoom(): () => void {
  const hasChosen = () => storage.get(STORAGE_KEY) !== null;
  if (hasChosen()) return () => {};
  layout.set({ isSidebarVisible: false });
  return () => hasChosen() || layout.set({ isSidebarVisible: hasRoomBeside() });
}

/** At the start of a page: as the user left it. */
export function restoreClientLayout(): void {
  layout.set({ isSidebarVisible: hasRoomBeside() && storage.get(STORAGE_KEY) !== HIDDEN });
}
