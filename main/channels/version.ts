import type { VersionChecker } from '../host/VersionChecker';
import type { Handle } from './RequestTable';

export function registerVersionIpc(handle: Handle, versions: VersionChecker): void {
  handle('version:checkForUpdates', () => versions.checkForUpdates());
}
