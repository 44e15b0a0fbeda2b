/** What the shell shows around the pages: menu, header, layout and the chart theme. */
import { type AppState, addSlice } from './store';

type ChartTheme = 'dark' | 'light';

export interface ShellDisplay {
  loading: boolean;
  collapsed: boolean;
  setting?: boolean;
  showHeader?: boolean;
  showBreadcrumbs?: boolean;
  showFooter?: boolean;
  theme?: ChartTheme;
  systemTheme?: boolean;
  chartColors?: Record<string, string>;
  color?: string;
  layout?: string;
  isFullPage?: boolean;
  isDD?: boolean;
  isSecondary?: boolean;
  home?: boolean;
  projectHidden?: unknown;
}

/**
 * `addSlice` accepts only keys of `AppState`, which is empty by itself. This merge is what lets
 * the call below compile and gives the selector its type.
 */
declare module './store' {
  interface AppState {
    global: ShellDisplay;
  }
}

/**
 * In CSS pixels, and exclusive: a window 999 wide starts with the menu collapsed, one 1000 wide
 * with it open.
 */
const NARROW_WINDOW = 1000;

/**
 * The width is read once, when the module loads, so a later resize leaves the menu as it is.
 * Without a `window`, as in Node, the menu starts open.
 */
const display = addSlice('global', {
  loading: true,
  collapsed: typeof window !== 'undefined' && window.innerWidth < NARROW_WINDOW,
});

export const selectShellDisplay = (state: AppState) => state.global;

/** Null turns the menu over; any other value says whether it is collapsed. */
export function toggleMenu(collapsed?: unknown): void {
  display.set((state) => ({ collapsed: collapsed === null ? !state.collapsed : Boolean(collapsed) }));
}

/**
 * A field that was never set is undefined, so its first flip gives true.
 */
const flip = (name: 'setting' | 'showHeader' | 'showBreadcrumbs' | 'showFooter') => () =>
  display.set((state) => ({ [name]: !state[name] }));

export const toggleSetting = flip('setting');
export const toggleShowHeader = flip('showHeader');
export const toggleShowBreadcrumbs = flip('showBreadcrumbs');
export const toggleShowFooter = flip('showFooter');

export function switchTheme(theme: ChartTheme): void {
  applyChartTheme(theme, false);
}

/** Follows the colour scheme of the system. */
export function openSystemTheme(): void {
  applyChartTheme(matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light', true);
}

/**
 * `set` merges into the slice, so `chartColors` has to be emptied by name, or the colours of the
 * former theme would remain. `systemTheme` records whether the system or the user chose.
 */
function applyChartTheme(theme: ChartTheme, systemTheme: boolean): void {
  display.set({ theme, systemTheme, chartColors: {} });
  document.documentElement.setAttribute('theme-mode', theme);
}

export function switchColor(color?: string): void {
  if (!color) return;
  display.set({ color });
  document.documentElement.setAttribute('theme-color', '');
}

export function switchLayout(layout?: string): void {
  if (layout) display.set({ layout });
}

/**
 * Callers may pass anything: undefined, 0 and the empty text are stored as false.
 */
const truth = (name: 'isFullPage' | 'isDD' | 'isSecondary' | 'home') => (value: unknown) =>
  display.set({ [name]: Boolean(value) });

export const switchFullPage = truth('isFullPage');
export const switchIsDD = truth('isDD');
export const switchIsSecondary = truth('isSecondary');
export const switchHome = truth('home');

export function switchProjectHidden(projectHidden: unknown): void {
  display.set({ projectHidden });
}
