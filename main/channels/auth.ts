import type { SecureStore } from '../host/SecureStore';
import type { Handle } from './RequestTable';

export function registerAuthIpc(handle: Handle, secrets: SecureStore): void {
  handle('auth:getToken', () => secrets.getToken());
  handle('auth:setToken', (_sender, token, persist) => secrets.setToken(token, persist));
  handle('auth:isTokenPersistent', () => secrets.isTokenPersistent());
  handle('auth:removeToken', () => secrets.removeToken());
  handle('auth:getStaffToken', () => secrets.getStaffToken());
  handle('auth:setStaffToken', (_sender, token) => secrets.setStaffToken(token));
  handle('auth:removeStaffToken', () => secrets.removeStaffToken());
}
