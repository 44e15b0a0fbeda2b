import type { DesktopBridge } from '../../../bridge/desktopBridge';

/**
 * The way from a page to the host: `desktopBridge()?.server.getActive()`. It is absent in a plain browser (shared links,
 * the mobile pages), so callers say what they do without it.
 */
export function desktopBridge(): DesktopBridge | undefined {
  return (globalThis as { DesktopBridge?: DesktopBridge }).DesktopBridge;
}

/** True in this build; `desktopBridge()` tells whether a page really runs inside the desktop client. @public */
export const isDesktop = true;
