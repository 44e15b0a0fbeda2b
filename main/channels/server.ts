import type { ServerManager } from '../host/ServerManager';
import type { Handle } from './RequestTable';

export function registerServerIpc(handle: Handle, servers: ServerManager): void {
  handle('server:getList', () => servers.getList());
  handle('server:add', (_sender, entry) => servers.add(entry));
  handle('server:update', (_sender, id, fields) => servers.update(id, fields));
  handle('server:remove', (_sender, id) => servers.remove(id));
  handle('server:setActive', (_sender, id) => servers.setActive(id));
  handle('server:getActive', () => servers.getActive());
  handle('server:testConnect', (_sender, address) => servers.testConnect(address));
}
