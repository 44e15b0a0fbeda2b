import type { ChildWindows } from '../host/ChildWindows';
import type { Platform } from '../platform/types';
import type { Handle } from './RequestTable';

export function registerShellIpc(handle: Handle, platform: Platform, windows: ChildWindows): void {
  handle('shell:openExternal', async (_sender, address) => {
    const outside = windows.outsideAddress(address);
    if (!outside) throw new Error('Only web addresses can be opened');
    await platform.openExternal(outside);
  });
}
