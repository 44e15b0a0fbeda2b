import type { LocalSpaces } from '../host/LocalSpaces';
import type { Platform } from '../platform/types';
import type { Handle } from './RequestTable';

export function registerLocalSpaceIpc(handle: Handle, platform: Platform, spaces: LocalSpaces): void {
  handle('localSpace:listTree', (_sender, path, depth) => spaces.listTree(path, depth));
  handle('localSpace:readBeginning', (_sender, path) => spaces.readBeginning(path));
  handle('localSpace:readFile', (_sender, path) => spaces.readFile(path));
  handle('localSpace:openFile', async (_sender, path) =>
    platform.openPath((await spaces.findSpaceForPath(path)).target),
  );
}
