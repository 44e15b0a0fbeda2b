/** Opening and closing windows. */
import { desktopBridge } from './bridge';

const OAUTH_SIZE = { width: 800, height: 640 };

/**
 * Opens a provider's page in a window of its own that still knows this page, so that it can report back. Undefined when
 * no window could be opened; otherwise its `closed` tells when the user has closed it.
 */
export function openOAuth(address: string): Window | undefined {
  const { width, height } = OAUTH_SIZE;
  const left = Math.round(window.screenX + (window.outerWidth - width) / 2);
  const top = Math.round(window.screenY + (window.outerHeight - height) / 2);
  const features = `popup=yes,width=${width},height=${height},left=${left},top=${top}`;
  return window.open(address, '_blank', features) ?? undefined;
}

/** Closes the window in which the page stands. */
export function closeWindow(): void {
  const host = desktopBridge()?.window;
  if (host) void host.close();
  else window.close();
}
