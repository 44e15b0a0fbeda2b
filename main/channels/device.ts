import type { SecureStore } from '../host/SecureStore';
import type { SettingsStore } from '../host/SettingsStore';
import type { Handle } from './RequestTable';

export function registerDeviceIpc(handle: Handle, secrets: SecureStore, settings: SettingsStore): void {
  handle('device:getIdentity', () => ({
    device_id: secrets.getDeviceId(),
    device_name: settings.getClientDeviceName(),
  }));
}
