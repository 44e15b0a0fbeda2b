import type { ClientWindow } from '../platform/types';
import { maskValues } from './maskValues';

/**
 * What all windows with pages of the client have in common: the host's log shows the page's console and failed loads, and
 * the page learns when its window is maximised.
 */
export function connectPageWindow(window: ClientWindow, failedLoad: string): void {
  window.on('console', ({ level, text, source, line }) => {
    console.log(`[Renderer ${level.toUpperCase()}] ${maskValues(text)} (${maskValues(source)}:${line})`);
  });
  window.on('loadFailed', ({ code, description, address }) => {
    console.error(`${failedLoad}: ${code} ${description} for ${maskValues(address)}`);
  });
  window.on('maximizedChanged', (maximized) => window.send('window:maximizedChanged', maximized));
}

/** Loads the client's pages at a route such as "/login". */
export function loadAppRoute(window: ClientWindow, route: string): Promise<void> {
  return window.load(`/index.html#${route.startsWith('/') ? '' : '/'}${route}`);
}
