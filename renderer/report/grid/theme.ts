import type { Release } from '../../widgets/base/events';

/** What the canvas takes of the page's theme. */
const LIGHT = {
  '--lm-report-sheet-header-text': '#585757',
  '--lm-report-sheet-header-border': '#e6e6e6',
  '--lm-report-sheet-header-hidden-line': '#c6c6c6',
  '--lm-report-sheet-header-bg': '#f4f5f8',
  '--lm-report-sheet-header-selected': '#4b89ff14',
};

const DARK: typeof LIGHT = {
  '--lm-report-sheet-header-text': '#c9c9c9',
  '--lm-report-sheet-header-border': '#3a3a3a',
  '--lm-report-sheet-header-hidden-line': '#6b6b6b',
  '--lm-report-sheet-header-bg': '#1f1f1f',
  '--lm-report-sheet-header-selected': '#4b89ff40',
};

export const getReportThemeVars = (isDark: boolean): Readonly<typeof LIGHT> => (isDark ? DARK : LIGHT);

/** Sets the report's variables on the page, and on an element that has a theme of its own. */
export function applyReportThemeVars(target?: HTMLElement | null, isDark = false): Readonly<typeof LIGHT> {
  const variables = getReportThemeVars(isDark);
  for (const element of [document.documentElement, target]) {
    for (const [name, value] of Object.entries(variables)) element?.style.setProperty(name, value);
  }
  return variables;
}

/** A canvas can't follow a variable: its colours are read once, and again after the page has changed its theme. */
const colors = new Map<string, string>();
const listeners = new Set<() => void>();
let observer: MutationObserver | undefined;

function forgetColors(): void {
  colors.clear();
  for (const listener of listeners) listener();
}

/** Calls back when the page has changed its theme. */
export function onThemeChange(callback: () => void): Release {
  if (!observer) {
    observer = new MutationObserver(forgetColors);
    observer.observe(document.documentElement, { attributeFilter: ['data-theme', 'class', 'style'] });
  }
  listeners.add(callback);
  return () => {
    listeners.delete(callback);
    if (listeners.size > 0) return;
    observer?.disconnect();
    observer = undefined;
    colors.clear();
  };
}

/** A colour of the page's theme. Where the page has set none, it is that of its light or dark mode. */
export function getCanvasThemeColor(name: keyof typeof LIGHT): string {
  let color = colors.get(name);
  if (color === undefined) {
    const root = document.documentElement;
    const value = getComputedStyle(root).getPropertyValue(name).trim();
    color = value && !value.startsWith('var(') ? value : getReportThemeVars(root.dataset.theme === 'dark')[name];
    if (observer) colors.set(name, color);
  }
  return color;
}
