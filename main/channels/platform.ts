import type { VersionChecker } from '../host/VersionChecker';
import type { Handle } from './RequestTable';

export function registerPlatformIpc(handle: Handle, versions: VersionChecker): void {
  handle('platform:getOS', () => process.platform);
  handle('platform:getVersion', () => versions.getCurrentVersion());
}
