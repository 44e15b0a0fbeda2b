import { onLogout } from '../../../shell/core/session';
import { addSlice } from '../../../shell/core/store';

export interface ConsoleTab {
  id: string;
  path: string;
}

declare module '../../../shell/core/store' {
  interface AppState {
    serverConsole: {
      tabs: readonly ConsoleTab[];
      /** A backup is being restored, whichever page shows. */
      isRestoring: boolean;
    };
  }
}

/** The pages of the console that are open, in the order of their opening. */
export const consoleTabs = addSlice('serverConsole', { tabs: [], isRestoring: false });
onLogout(consoleTabs.reset);

export const CONSOLE = '/admin';

export function openTab(path: string): void {
  const { tabs } = consoleTabs.get();
  if (!tabs.some((tab) => tab.path === path)) consoleTabs.set({ tabs: [...tabs, { id: path, path }] });
}

/** The tabs without one, and where to go when that was the page shown. */
export function removeTag(
  tabs: readonly ConsoleTab[],
  id: string,
  shownPath: string,
): { tabs: readonly ConsoleTab[]; next?: string } {
  const place = tabs.findIndex((tab) => tab.id === id);
  if (place < 0) return { tabs };
  const left = tabs.toSpliced(place, 1);
  if (tabs[place]?.path !== shownPath) return { tabs: left };
  return { tabs: left, next: (tabs[place - 1] ?? left[0])?.path ?? CONSOLE };
}
