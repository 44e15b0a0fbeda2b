import type { NetworkMonitor } from '../host/NetworkMonitor';
import type { Handle } from './RequestTable';

export function registerNetworkIpc(handle: Handle, network: NetworkMonitor): void {
  handle('network:getStatus', () => network.isOnline());
  handle('network:forceCheck', () => network.check());
}
