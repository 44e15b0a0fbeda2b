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

/** Loads the client's pages at a route such as "/login", or where they begin. Settles when the page can be seen. */
export async function loadAppRoute(window: ClientWindow, route?: string): Promise<void> {
  const fragment = route === undefined ? '' : `#${route.startsWith('/') ? '' : '/'}${route}`;
  await window.load(`/index.html${fragment}`);
  await window.run(`(${waitForContent})()`).catch(() => {}); // the page has moved on by itself
}

/** Runs inside the page as text: a page has loaded some time before its parts and texts have, and would be seen empty. */
function waitForContent(): Promise<void> {
  const deadline = performance.now() + 3000;
  return new Promise((resolve) => {
    const look = () => {
      // Two frames later it has been drawn, too.
      if (document.getElementById('root')?.textContent || performance.now() > deadline) setTimeout(resolve, 32);
      else setTimeout(look, 20);
    };
    look();
  });
}
