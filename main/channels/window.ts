import type { LoginPayload } from '../../bridge/records';
import type { ClientWindow } from '../platform/types';
import type { Handle } from './RequestTable';

export interface WindowCallbacks {
  /** Logs out and settles when the login window is shown. */
  openLoginWindow(): Promise<void>;
  completeLogin(loginWindow: ClientWindow, payload: LoginPayload): Promise<void>;
  isChildWindow(window: ClientWindow): boolean;
  hideWindow(window: ClientWindow): Promise<void>;
  openWindow(opener: ClientWindow, address: string, features: string): void;
  quit(): void;
}

export function registerWindowIpc(handle: Handle, host: WindowCallbacks): void {
  handle('window:minimize', (sender) => sender.minimize());
  handle('window:maximize', (sender) => (sender.isMaximized() ? sender.restore() : sender.maximize()));
  handle('window:close', (sender) => (host.isChildWindow(sender) ? sender.destroy() : host.hideWindow(sender)));
  handle('window:isMaximized', (sender) => sender.isMaximized());
  handle('window:goBack', (sender) => sender.goBack());
  handle('window:goForward', (sender) => sender.goForward());
  handle('window:reload', (sender) => sender.reload());
  handle('window:clearCacheAndReload', async (sender) => {
    await sender.clearCache();
    await sender.reload({ ignoreCache: true });
  });
  handle('window:openDevTools', (sender) => sender.openDevTools());
  handle('window:openLogin', () => host.openLoginWindow());
  handle('window:loginCompleted', (sender, payload) => {
    // The answer must be on its way before the login window closes.
    setImmediate(() => host.completeLogin(sender, payload));
    return true as const;
  });
  handle('window:quit', () => host.quit());
  handle('window:setBounds', (sender, bounds) => sender.setBounds(bounds));
  handle('window:open', (sender, address, features) => host.openWindow(sender, address, features));
}
